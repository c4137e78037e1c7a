#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "Engine/Assets/AssetStore.h"
#include "RuleSystem/Entry.h"

namespace Kelbo {

// Who an entry is. Stored games know it by its GUID (a fresh one from `uuidgen`), which never changes.
struct Word {
  std::string_view guid;
  std::string_view name;     // of the asset; each only once
  std::string_view display;  // what players read
};

// Declares entries. Their order is the one in which players find them.
class Vocabulary {
 public:
  explicit Vocabulary(Engine::AssetStore& assetStore) : assets(assetStore) {}
  Engine::AssetStore& assets;

  // The heading of the entries that follow.
  void Category(std::string_view name);

  // A function, or an action where the lambda gives nothing. One that gives something and does something,
  // too, adds `.AlsoActs()`, or the editor says that a line with it does nothing. One that waits adds
  // `.Waits()`: it is asked again in each frame for as long as it sets `context.flowControlCommand` to
  // `FlowControlCommand::YieldStatement`. It gets the operands that it had, so it reads itself what it
  // waits for. One that counts time is a class, like `WaitForSecondsTokenDefinition`.
  template <class F>
  FunctionTokenDefinition& Function(const Word& word, F call) {
    return Add<FunctionTokenDefinition>(
        word, [&](FunctionTokenDefinition& entry) { entry.SetCall(std::move(call)); });
  }
  OperatorTokenDefinition& Operator(const Word& word, Precedence precedence) {
    return Add<OperatorTokenDefinition>(word,
                                        [&](OperatorTokenDefinition& entry) { entry.Binds(precedence); });
  }
  // Of a class of its own.
  template <class T>
  T& Add(const Word& word, const std::function<void(T&)>& setUp = nullptr) {
    return *assets.Declare<T>(word.name, [&](T& entry) {
      SetUp(entry, word);
      if (setUp) setUp(entry);
    });
  }

 private:
  void SetUp(TokenDefinition& entry, const Word& word) const;
  std::shared_ptr<TokenCategoryID> _category;
};

// The whole vocabulary; families in the order in which players find them.
void RegisterVocabulary(Engine::AssetStore& assets);

// ---- The families, each beside its entries
void RegisterControlTokens(Vocabulary& words);
void RegisterWaitingTokens(Vocabulary& words);
void RegisterLiteralTokens(Vocabulary& words);
void RegisterReferenceTokens(Vocabulary& words);
void RegisterPropertyTokens(Vocabulary& words);
void RegisterOperators(Vocabulary& words);
void RegisterMathTokens(Vocabulary& words);
void RegisterTextTokens(Vocabulary& words);
void RegisterVectorTokens(Vocabulary& words);
void RegisterAnimationTokens(Vocabulary& words);
void RegisterListTokens(Vocabulary& words);
void RegisterSpriteTokens(Vocabulary& words);
void RegisterStateTokens(Vocabulary& words);
void RegisterGameTokens(Vocabulary& words);
void RegisterStageTokens(Vocabulary& words);
void RegisterInstanceTokens(Vocabulary& words);
void RegisterCollisionTokens(Vocabulary& words);
void RegisterRayTokens(Vocabulary& words);
void RegisterViewTokens(Vocabulary& words);
void RegisterMovementTokens(Vocabulary& words);
void RegisterInputTokens(Vocabulary& words);
void RegisterPrintTokens(Vocabulary& words);
void RegisterLegacyTokens(Vocabulary& words);

}  // namespace Kelbo
