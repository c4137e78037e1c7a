#include "Editor/Kits/KitEditing.h"

#include <algorithm>
#include <set>

#include "Entity/InstanceSkin.h"
#include "Runtime/Entity.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/ParameterKinds.h"

namespace Kelbo {
namespace {

template <class T>
bool Has(const std::vector<T>& items, std::string_view guid) {
  return std::ranges::any_of(items, [guid](const T& item) { return item.guid == guid; });
}

// Walks through all that a kit holds and changes the entities that are meant.
class References {
 public:
  References(KitContents& kit, std::string_view originalGuid, std::string_view newGuid,
             const RuntimeLibrary& library)
      : _kit(kit), _originalGuid(originalGuid), _newGuid(newGuid), _library(library) {
    for (const auto& type : library.GetRuntimes<ParameterType>())
      if (dynamic_cast<EntityParameterType*>(type.get()) ||
          dynamic_cast<EntityListParameterType*>(type.get()))
        _entityTypes.insert(type->guid);
    // The game may not know the kit's own types yet.
    for (const ParameterTypeData& type : kit.customParameters)
      if (_entityTypes.contains(type.prototypeGuid)) _entityTypes.insert(type.guid);
  }

  void Replace() {
    for (EntityData& entity : _kit.entities)
      for (PropertyData& property : entity.properties)
        for (ParameterData& parameter : property.parameters)
          if (_entityTypes.contains(parameter.guid)) Replace(parameter.value);
    for (ParameterTypeData& type : _kit.customParameters)
      if (_entityTypes.contains(type.guid)) Replace(type.value);
    for (RuleData& rule : _kit.customRules) {
      for (StatementData& statement : rule.statements) {
        Replace(statement.when);
        Replace(statement.actions);
      }
      for (FunctionData& page : rule.functions) Replace(page.expressions);
    }
  }

 private:
  void Replace(std::vector<ExpressionData>& lines) const {
    for (ExpressionData& line : lines)
      for (TokenData& token : line.tokens) Replace(token.value);
  }

  // Lists of entities are GUIDs with bars between them.
  void Replace(Engine::Value& value) const {
    if (value.GetKind() != Engine::Value::Kind::Text) return;
    const std::string& old = value.AsText();
    std::string text;
    for (size_t start = 0, end = 0; end != std::string::npos; start = end + 1) {
      end = old.find('|', start);
      if (start > 0) text += '|';
      text += NewNameOf(std::string_view(old).substr(start, end - start));
    }
    value = std::move(text);
  }

  std::string NewNameOf(std::string_view guid) const {
    if (guid == _originalGuid) return std::string(_newGuid);
    if (Has(_kit.entities, guid)) return std::string(guid);
    const auto entity = _library.entities.GetByGuid(guid);
    return std::string(entity && entity->Prototype() ? entity->Prototype()->guid : guid);
  }

  KitContents& _kit;
  const std::string_view _originalGuid, _newGuid;
  const RuntimeLibrary& _library;
  std::set<std::string, std::less<>> _entityTypes;
};

}  // namespace

void KitEditing::ReplaceReferences(KitContents& kit, std::string_view originalGuid, std::string_view newGuid,
                                   const RuntimeLibrary& library) {
  References(kit, originalGuid, newGuid, library).Replace();
}

std::vector<std::shared_ptr<Entity>> KitEditing::FindMissing(const KitContents& kit,
                                                             const RuntimeLibrary& library) {
  std::set<std::string> named;
  for (const RuleData& rule : kit.customRules)
    for (const FunctionData& page : rule.functions)
      for (const ExpressionData& line : page.expressions)
        for (const TokenData& token : line.tokens)
          if (token.value.GetKind() == Engine::Value::Kind::Text) named.insert(token.value.AsText());
  std::vector<std::shared_ptr<Entity>> missing;
  for (const auto& prototype : library.prototypes)
    if (named.contains(prototype->guid) && !library.entities.GetByPrototypeGuid(prototype->guid))
      missing.push_back(prototype);
  return missing;
}

void KitEditing::ChangeEntityGuid(KitContents& kit, std::string_view originalGuid,
                                  const std::string& newGuid) {
  for (EntityData& entity : kit.entities)
    if (entity.guid == originalGuid) entity.guid = newGuid;
}

void KitEditing::ClearExistingContent(KitContents& kit, const RuntimeLibrary& library) {
  const auto isKnown = [&library](const auto& item) { return library.ContainsRuntime(item.guid); };
  std::erase_if(kit.customRules, isKnown);
  std::erase_if(kit.customParameters, isKnown);
  std::erase_if(kit.models, isKnown);
}

void KitEditing::UpdateEntityData(KitContents& kit, const Entity& existing, std::string_view entityGuid,
                                  const std::vector<std::shared_ptr<Property>>& replaceable) {
  EntityData& own = *std::ranges::find(kit.entities, entityGuid, &EntityData::guid);
  EntityData merged;
  existing.WriteTo(merged);
  for (const PropertyData& property : own.properties) {
    const auto kind = std::ranges::find_if(
        replaceable, [&property](const auto& each) { return each->guid == property.guid; });
    if (kind == replaceable.end()) continue;
    const auto same = std::ranges::find(merged.properties, property.guid, &PropertyData::guid);
    if (same != merged.properties.end()) *same = property;
    // What the game's entity cannot do yet, it learns; but it wears one skin.
    else if (!std::dynamic_pointer_cast<SkinProperty>(*kind))
      merged.properties.push_back(property);
  }
  for (const PropertyData& property : own.properties)
    if (Has(kit.customRules, property.guid)) merged.properties.push_back(property);
  own = std::move(merged);
}

}  // namespace Kelbo
