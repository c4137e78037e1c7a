#pragma once

#include <memory>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"
#include "RuleSystem/RuleTokens.h"
#include "RuleSystem/Segment.h"

namespace Engine {
class AssetStore;
}

// How players set the values of literals. An input changes its token directly.
namespace Kelbo {

class TokenFactory;

class TokenInputUIBase : public Engine::Component {
 public:
  TokenFactory* tokenFactory = nullptr;
  // Throws CastError for a token of another kind.
  virtual void Initialize(const std::shared_ptr<UserValueTokenBase>& token,
                          const Tokens& currentSubExpression) = 0;
  // Whether there is a value that a line can use.
  virtual bool IsSet() const { return true; }
  // Whether it is one text, which Enter completes.
  virtual bool IsOneText() const { return false; }
};

template <class T>
class TokenInputUI : public TokenInputUIBase {
 public:
  void Initialize(const std::shared_ptr<UserValueTokenBase>& token,
                  const Tokens& currentSubExpression) final {
    _token = std::dynamic_pointer_cast<UserValueToken<T>>(token);
    if (token && !_token) throw Engine::CastError("This input is for other values.");
    _currentSubExpression = currentSubExpression;
    OnInitialize();
  }

 protected:
  virtual void OnInitialize() = 0;
  std::shared_ptr<UserValueToken<T>> _token;
  Tokens _currentSubExpression;
};

// Gives each kind of literal its input.
void RegisterTokenInputs(const Engine::AssetStore& assets);

}  // namespace Kelbo
