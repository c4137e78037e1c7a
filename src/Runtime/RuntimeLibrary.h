#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "Engine/Core/Task.h"
#include "Foundation/RuntimeBase.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/EntityLibrary.h"
#include "Storage/RuntimeErrors.h"
#include "Storage/UnreadRecord.h"

namespace Kelbo {

class ColorLibrary;
class FunctionParser;
class IToken;
class Rule;
class RuntimeLibrary;
class StorableParameterType;
class TokenDefinition;

// Compiles the rules; made ready when everything built in is registered.
class IRuleProcessor {
 public:
  virtual ~IRuleProcessor() = default;
  virtual void Initialize(RuntimeLibrary& library) = 0;
  // Compiles all rules of the open game.
  virtual void ProcessRules(RuntimeLibrary&) {}
};

// Something that a stored game may still name, but that is gone.
struct DeprecatedRuntimeData {
  static void Describe(Engine::Fields<DeprecatedRuntimeData>& f);
  std::string name;
  std::string guid;
};

// Turns GUIDs back into objects: what is built in, and what the open game brings.
class RuntimeLibrary : public StatefulObject {
 public:
  // Entries of GUID and object, in the order of registration.
  using Runtimes = Engine::OrderedMap<std::string, std::shared_ptr<RuntimeBase>>;
  static void Describe(Engine::Fields<RuntimeLibrary>& f);

  std::shared_ptr<IRuleProcessor> ruleProcessor;
  std::shared_ptr<Rule> rulePrototype;
  std::shared_ptr<FunctionParser> functionParser;
  std::shared_ptr<ColorLibrary> colorLibrary;
  std::vector<std::shared_ptr<Entity>> prototypes;
  std::vector<std::shared_ptr<Entity>> defaultWorldPrototypes;
  std::vector<std::shared_ptr<Entity>> defaultUIPrototypes;
  std::vector<std::shared_ptr<StorableParameterType>> parameterTypePrototypes;
  std::shared_ptr<TokenDefinition> deprecatedToken;

  // The open game's entities.
  EntityLibrary entities;
  // What nothing could be made of in the open game.
  UnreadRecords unread;

  // Registers all built-in objects anew, then makes parsers, vocabulary and rules
  // ready. The custom objects go.
  void Initialize();
  // Ends with the first `Initialize`.
  Engine::Task<> Ready() const { return _ready.GetTask(); }

  // The object with this GUID, or with the one that replaces it. An object of
  // another class throws CastError.
  template <class T>
  std::shared_ptr<T> GetRuntimeWithoutException(std::string_view guid) const {
    const std::shared_ptr<RuntimeBase>* found = Find(guid);
    if (!found) return nullptr;
    auto object = std::dynamic_pointer_cast<T>(*found);
    if (!object) ThrowOtherClass(**found, Engine::Class::Of<T>());
    return object;
  }
  // Throws MissingRuntimeElementException where there is none.
  template <class T>
  std::shared_ptr<T> GetRuntime(std::string_view guid) const {
    if (auto object = GetRuntimeWithoutException<T>(guid)) return object;
    throw MissingRuntimeElementException(Engine::Class::Of<T>(), guid);
  }
  // In the order of registration.
  template <class T>
  std::vector<std::shared_ptr<T>> GetRuntimes() const {
    std::vector<std::shared_ptr<T>> found;
    for (const Runtimes* runtimes : {&_builtIn, &_custom})
      for (const auto& [guid, object] : *runtimes)
        if (auto match = std::dynamic_pointer_cast<T>(object)) found.push_back(std::move(match));
    return found;
  }
  // Exactly this GUID, whatever replaces it.
  bool ContainsRuntime(std::string_view guid) const {
    return _builtIn.Contains(guid) || _custom.Contains(guid);
  }
  bool IsDeprecated(std::string_view guid) const { return FindDeprecated(guid) != nullptr; }

  // For a retired GUID the placeholder, whose token keeps the retired entry's name.
  const TokenDefinition& GetTokenDefinition(std::string_view guid) const;
  std::shared_ptr<IToken> CreateToken(std::string_view guid) const;

  // The open game's own objects. A GUID that is taken throws ArgumentError.
  const Runtimes& Custom() const { return _custom; }
  void AddCustomRuntime(std::shared_ptr<RuntimeBase> object);
  // Those of a stored game: one whose GUID is taken is logged and left out.
  template <class T>
  void AddCustomRuntimes(const std::vector<std::shared_ptr<T>>& objects) {
    for (const auto& object : objects) TryAddCustomRuntime(object);
  }
  // Whether there was one with this GUID.
  bool RemoveCustomRuntime(std::string_view guid) { return _custom.Erase(guid) || _builtIn.Erase(guid); }
  void ClearCustomRuntimes() {
    _custom.Clear();
    unread.clear();
  }

 private:
  void Register(const std::shared_ptr<RuntimeBase>& object);
  template <class T>
  void RegisterAll(const std::vector<std::shared_ptr<T>>& objects) {
    for (const auto& object : objects) Register(object);
  }
  void InitializeRuntimes();
  void TryAddCustomRuntime(std::shared_ptr<RuntimeBase> object);
  const std::shared_ptr<RuntimeBase>* Find(std::string_view guid) const;
  const DeprecatedRuntimeData* FindDeprecated(std::string_view guid) const;
  [[noreturn]] static void ThrowOtherClass(const RuntimeBase& found, Engine::Class wanted);

  Engine::OrderedMap<std::string, std::string> _guidReplacements;
  std::vector<DeprecatedRuntimeData> _deprecatedRuntimes;
  Runtimes _builtIn;
  Runtimes _custom;
  Engine::CompletionSource<> _ready;
};

}  // namespace Kelbo
