#include "Editor/Kits/KitEditing.h"

#include <algorithm>
#include <set>

#include "Behaviours/InstanceSkin.h"
#include "Editor/JoinedRules.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleTokens.h"
#include "Runtime/Entity.h"
#include "Runtime/Model.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/RuntimeLibrary.h"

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

void KitEditing::UseBlocks(KitContents& kit, std::vector<std::string>& blocks) {
  const auto findPlace = [&](const std::string& block) {
    const auto place = size_t(std::ranges::find(blocks, block) - blocks.begin());
    if (place == blocks.size()) blocks.push_back(block);
    return place;
  };
  TranslateBlocks(kit.customRules, Assets().Get<TokenDefinition>("BlockTypeTokenDefinition")->guid,
                  kit.blocks, findPlace);
}

void KitEditing::ChangeEntityGuid(KitContents& kit, std::string_view originalGuid,
                                  const std::string& newGuid) {
  for (EntityData& entity : kit.entities)
    if (entity.guid == originalGuid) entity.guid = newGuid;
}

// ---- What the game has already

namespace {

// Without the time at which it was stored.
Engine::Value ContentOf(const auto& record) { return Engine::ToValue(record); }
Engine::Value ContentOf(ModelData record) {
  record.publishedAt = {};
  return Engine::ToValue(record);
}
bool IsPlain(const TokenData& word) {
  const auto entry = StateOf<RuntimeLibrary>()->GetRuntimeWithoutException<RuntimeBase>(word.guid);
  const auto* definition = dynamic_cast<const TokenDefinition*>(entry.get());
  return definition && dynamic_cast<const SimpleToken*>(definition->CreateToken().get());
}
// Whatever its pages, lines and plain words are called.
Engine::Value ContentOf(RuleData record) {
  for (FunctionData& page : record.functions) {
    page.id.clear();
    for (ExpressionData& line : page.expressions) {
      line.id.clear();
      for (TokenData& word : line.tokens)
        if (IsPlain(word)) word.value = nullptr;
    }
  }
  return Engine::ToValue(record);
}

// The game's own is looked at as it would be packed.
template <class Runtime, class Record>
bool HasSame(const RuntimeLibrary& library, const Record& record, std::vector<Record> KitContents::*list) {
  const auto own = std::dynamic_pointer_cast<Runtime>(library.GetRuntime<RuntimeBase>(record.guid));
  if (!own) return false;
  KitContents packed;
  own->WriteTo((packed.*list).emplace_back());
  KitEditing::ReplaceReferences(packed, "", "", library);
  return ContentOf((packed.*list).front()) == ContentOf(record);
}

void Replace(Engine::Value& value, const std::string& old, const std::string& now) {
  switch (value.GetKind()) {
    case Engine::Value::Kind::Text:
      if (value.AsText() == old) value = now;
      break;
    case Engine::Value::Kind::List:
      for (Engine::Value& each : value.AsList()) Replace(each, old, now);
      break;
    case Engine::Value::Kind::Map:
      for (auto&& [key, each] : value.AsMap()) Replace(each, old, now);
      break;
    default:
      break;
  }
}

void Rename(KitContents& kit, const std::string& old, const std::string& now) {
  const auto rename = [&]<class Record>(std::vector<Record>& records) {
    for (Record& record : records) {
      Engine::Value document = Engine::ToValue(record);
      Replace(document, old, now);
      record = Record();
      Engine::FromValue(record, document);
    }
  };
  rename(kit.entities);
  rename(kit.customRules);
  rename(kit.customParameters);
  rename(kit.models);
}

}  // namespace

KitEditing::Renamed KitEditing::ClearExistingContent(KitContents& kit, const RuntimeLibrary& library) {
  Renamed renamed;
  const auto clear = [&]<class Runtime, class Record>(std::vector<Record> KitContents::*list, Runtime*) {
    std::vector<std::string> changed;
    std::erase_if(kit.*list, [&](const Record& record) {
      if (!library.ContainsRuntime(record.guid)) return false;
      if (HasSame<Runtime>(library, record, list)) return true;
      changed.push_back(record.guid);
      return false;
    });
    for (const std::string& old : changed) {
      const std::string now = Engine::NewGuid();
      Rename(kit, old, now);
      renamed[now] = old;
    }
  };
  // A rule is another one if its values are.
  clear(&KitContents::models, (Model*)nullptr);
  clear(&KitContents::customParameters, (StorableParameterType*)nullptr);
  clear(&KitContents::customRules, (Rule*)nullptr);
  return renamed;
}

void KitEditing::UpdateEntityData(KitContents& kit, const Entity& existing, std::string_view entityGuid,
                                  const std::vector<std::shared_ptr<Property>>& replaceable,
                                  const Renamed& renamed) {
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
  for (const PropertyData& property : own.properties) {
    if (!Has(kit.customRules, property.guid)) continue;
    const auto older = renamed.find(property.guid);
    if (older != renamed.end())
      std::erase_if(merged.properties, [&](const auto& each) { return each.guid == older->second; });
    merged.properties.push_back(property);
  }
  own = std::move(merged);
}

}  // namespace Kelbo
