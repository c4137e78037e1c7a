#include "EditorUI/Rules/RuleEditing.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleProcessor.h"
#include "Runtime/Instance.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {
namespace {

template <class T>
std::shared_ptr<T> Asset() {
  return Engine::App::Current().assets.Get<T>();
}

std::shared_ptr<Parser> MakeParser(const RuntimeLibrary& library) {
  TokenDefinitions definitions;
  for (const auto& definition : library.GetRuntimes<TokenDefinition>()) definitions.push_back(definition.get());
  return std::make_shared<Parser>(definitions);
}

}  // namespace

RuleEditing::RuleEditing(std::shared_ptr<Rule> openRule, Engine::Ref<Instance> instance)
    : rule(std::move(openRule)),
      library(Asset<RuntimeLibrary>()),
      processor(Asset<RuleProcessor>()),
      parser(MakeParser(*library)),
      factory(rule, *processor, instance),
      autocompleter(parser, factory) {}

}  // namespace Kelbo
