#include "Editor/Kits/KitManager.h"

#include <algorithm>

#include "Behaviours/ContentKinds.h"
#include "Behaviours/SpriteNames.h"
#include "Behaviours/WorldProperties.h"
#include "Builders/PaintedContentLoader.h"
#include "Builders/Voxel/BlockPalette.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataLoader.h"
#include "Editor/Companions.h"
#include "Editor/EditorEvents.h"
#include "Editor/GameEditor.h"
#include "Editor/Kits/KitEditing.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Foundation/Collections.h"
#include "RuleSystem/Rule.h"
#include "Runtime/EntitySpriteGenerator.h"
#include "Runtime/Instance.h"
#include "Runtime/KitDescriptor.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/Model.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Storage/GameData.h"
#include "Widgets/ButtonMenu.h"

namespace Kelbo {

using Engine::Task;

KitManager::KitManager()
    : _library(StateOf<RuntimeLibrary>()),
      _currentUser(StateOf<CurrentUser>()),
      _selectedInstance(StateOf<SelectedInstanceData>()),
      _playerTag(Assets().Get<PropertyTagPlayer>()),
      _cameraTag(Assets().Get<PropertyTagCamera>()),
      _gameTag(Assets().Get<PropertyTagGame>()),
      _worldProperty(Assets().Get<PropertyWorld>()) {}

// ---- Questions

bool KitManager::IsKittable(const Instance& instance) const {
  return !instance.GetEntity().HasAnyProperties(excludeProperties);
}

bool KitManager::CanDeleteKit(const KitDescriptor& kit) const {
  return kit.userId == _currentUser->user.guid || _currentUser->user.isAdmin;
}

bool KitManager::IsKitApplicable(const KitDescriptor& kit) const {
  return !_library->entities.GetByGuid(kit.guid);
}

bool KitManager::HasRole(const EntityData& entity, const Property& role) const {
  return std::ranges::find(entity.properties, role.guid, &PropertyData::guid) != entity.properties.end();
}

bool KitManager::KitAllowsAdditive(const KitContents& kit) const {
  return std::ranges::any_of(kit.entities, [this](const EntityData& entity) {
    return HasRole(entity, *_playerTag) || HasRole(entity, *_cameraTag) || HasRole(entity, *_gameTag) ||
           HasRole(entity, *_worldProperty);
  });
}

// ---- Packing

namespace {

std::vector<RuleData> GetRelatedCustomRules(const Entity& entity) {
  std::vector<RuleData> rules;
  for (const auto& state : entity.Properties())
    if (const auto* rule = dynamic_cast<const Rule*>(state->GetProperty().get()))
      rule->WriteTo(rules.emplace_back());
  return rules;
}

std::vector<ParameterTypeData> GetRelatedCustomParameters(const std::vector<RuleData>& rules,
                                                          const RuntimeLibrary& library) {
  std::vector<std::string> guids;
  for (const RuleData& rule : rules)
    for (const std::string& guid : rule.parameterTypes)
      if (std::ranges::find(guids, guid) == guids.end()) guids.push_back(guid);
  std::vector<ParameterTypeData> types;
  for (const std::string& guid : guids) {
    const auto type =
        std::dynamic_pointer_cast<StorableParameterType>(library.GetRuntime<ParameterType>(guid));
    if (type && type->HasPrototype()) type->WriteTo(types.emplace_back());
  }
  return types;
}

std::vector<ModelData> GetRelatedModels(const Entity& entity, const RuntimeLibrary& library) {
  std::vector<ModelData> models;
  for (const auto& state : entity.Properties()) {
    const auto* kind = dynamic_cast<const PropertyModel*>(state->GetProperty().get());
    // Nothing may be built yet.
    const std::string guid = kind ? kind->model.In(*state).Get() : "";
    if (!guid.empty()) library.GetRuntime<Model>(guid)->WriteTo(models.emplace_back());
  }
  return models;
}

std::vector<std::string> GetRelatedSprites(const KitContents& kit) {
  GameDataStore content;
  content.rules = kit.customRules;
  content.paramTypes = kit.customParameters;
  content.entities = kit.entities;
  return ListSprites(content, StateOf<CurrentGame>()->GetGameData()->sprites);
}

}  // namespace

Task<> KitManager::CreateKit(Engine::Ref<Instance> instance, std::string name, std::string description,
                             std::string category, bool isPublic) {
  const Entity& entity = instance->GetEntity();
  KitContents contents;
  EntityData& packed = contents.entities.emplace_back();
  entity.WriteTo(packed);
  packed.guid = Engine::NewGuid();

  KitDescriptor descriptor;
  descriptor.guid = packed.guid;
  descriptor.userId = _currentUser->user.guid;
  descriptor.name = std::move(name);
  descriptor.description = std::move(description);
  descriptor.category = std::move(category);
  descriptor.isPublic = isPublic;
  descriptor.isUI = entity.HasProperty<PropertyTagUI>();
  descriptor.icon = entity.GetRootPrototype().guid;
  KitData data;
  descriptor.WriteTo(data);
  // In other levels the numbers mean other pieces.
  if (StateOf<WorldPaletteData>()->HasOwnBlocks())
    data.blocks = StateOf<CurrentGame>()->GetGameData()->blocks;

  contents.customRules = GetRelatedCustomRules(entity);
  contents.customParameters = GetRelatedCustomParameters(contents.customRules, *_library);
  contents.models = GetRelatedModels(entity, *_library);
  data.sprites = GetRelatedSprites(contents);
  KitEditing::ReplaceReferences(contents, entity.guid, descriptor.guid, *_library);
  const Task<> storing = KitsDB::CreateKit(std::move(data), std::move(contents));
  co_await storing;
}

// ---- Unpacking

Task<ApplyKitResult> KitManager::ApplyKit(std::string kitGuid) {
  const Task<KitContents> reading = KitsDB::GetKitContents(kitGuid);
  KitContents contents = co_await reading;
  if (contents.entities.empty()) throw Engine::MissingObjectError("There is no kit " + kitGuid);
  // One from a newer app may be made from what is unknown here.
  for (const EntityData& entity : contents.entities) _library->GetRuntime<Entity>(entity.baseGuid);
  // Its paintings may be newer than this visit.
  GameData painted;
  painted.blocks = contents.blocks;
  painted.sprites = contents.sprites;
  const Task<> painting = LoadMissingPictures(painted);
  co_await painting;
  bool isAdded = true;
  if (KitAllowsAdditive(contents)) {
    const Task<int> choosing = applyOptionsMenu->SelectOption();
    const int choice = co_await choosing;
    if (choice > 1) co_return ApplyKitResult();
    isAdded = choice == 0;
  }

  BringBlocks(contents);
  // A name means the first one that the game lists.
  std::vector<std::string>& listed = StateOf<CurrentGame>()->GetGameData()->sprites;
  for (const std::string& sprite : contents.sprites)
    if (!Contains(listed, sprite)) listed.push_back(sprite);
  ApplyKitResult result{Engine::NewGuid(), {}};
  KitEditing::ChangeEntityGuid(contents, kitGuid, result.guid);
  const auto renamed = KitEditing::ClearExistingContent(contents, *_library);
  KitEditing::ReplaceReferences(contents, kitGuid, result.guid, *_library);
  // A counter of coins needs to know what a coin is.
  for (const auto& prototype : KitEditing::FindMissing(contents, *_library)) context->BringEntity(*prototype);
  if (isAdded) ProcessEntityDataAdditively(contents, renamed);
  // A hero who learns keeps his states, and the controls that his maker left him.
  const auto hero = _library->entities.GetFirstWithProperty<PropertyTagPlayer>();
  const Entity::States known = isAdded && hero ? hero->Properties() : Entity::States();
  const Entities entities = AddToGame(contents);
  for (const auto& entity : entities) BringControls(*entity, known);
  context->events->onInstanceChanged();

  const auto isOnScreen = [](const std::shared_ptr<Entity>& each) {
    return each->HasProperty<PropertyTagUI>();
  };
  if (std::ranges::any_of(entities, isOnScreen)) {
    result.uiInstance = &CreateUIInstance(entities.front());
  } else {
    const Task<> pictures = entitySpriteGenerator->GenerateEntitySprites(entities);
    co_await pictures;
  }
  co_return result;
}

void KitManager::BringBlocks(KitContents& kit) const {
  const auto game = StateOf<CurrentGame>()->GetGameData();
  if (!kit.blocks.empty()) VoxelLevelEditor::BlockPalette().Update();  // the usual ones come first
  const size_t count = game->blocks.size();
  KitEditing::UseBlocks(kit, game->blocks);
  if (game->blocks.size() == count) return;
  const RoomManager& rooms = *StateOf<RoomManagerReference>()->Reference();
  if (LevelBuilderBase* builder = rooms.CurrentBuilder()) builder->UpdateCustomPieceSets();
  StateOf<WorldPaletteData>()->onPaletteUpdated();
}

std::shared_ptr<Entity> KitManager::GetExistingEntity(const EntityData& entity) const {
  const auto& world = context->roomManager->CurrentWorld();
  if (HasRole(entity, *_worldProperty)) return world->WorldEntity();
  if (HasRole(entity, *_gameTag)) return _library->entities.GetFirstWithProperty<PropertyTagGame>();
  if (HasRole(entity, *_cameraTag)) return world->CameraEntity();
  if (HasRole(entity, *_playerTag)) return _library->entities.GetFirstWithProperty<PropertyTagPlayer>();
  return nullptr;
}

void KitManager::ProcessEntityDataAdditively(KitContents& kit, const KitEditing::Renamed& renamed) const {
  for (size_t i = kit.entities.size(); i-- > 0;) {
    const std::string guid = kit.entities[i].guid;
    if (const auto existing = GetExistingEntity(kit.entities[i]))
      KitEditing::UpdateEntityData(kit, *existing, guid, additiveUpdateProperties, renamed);
  }
}

std::shared_ptr<Entity> KitManager::ApplyEntityData(EntityData& data) const {
  std::shared_ptr<Entity> entity = GetExistingEntity(data);
  if (entity)
    data.guid = entity->guid;
  else
    entity = Entity::Create();
  entity->Initialize(data);
  EntityLibrary& known = _library->entities;
  if (known.GetByGuid(entity->guid)) return entity;
  // Whoever chooses it in a rule sees only its name.
  const auto isSame = [&](const auto& other) { return other.second->Title() == entity->Title(); };
  if (std::ranges::any_of(known, isSame))
    entity->entityName = Entity::GenerateName(entity->entityName, *entity->Prototype(), known);
  known.AddEntity(entity);
  return entity;
}

// As a game is loaded: everything is there before anything is read, since each may
// name any other.
KitManager::Entities KitManager::AddToGame(KitContents& kit) const {
  std::vector<std::shared_ptr<Model>> models;
  std::vector<std::shared_ptr<StorableParameterType>> types;
  std::vector<std::shared_ptr<Rule>> rules;
  Entities entities;
  StorageHelper::Initialize(models, kit.models);
  _library->AddCustomRuntimes(models);
  for (const ParameterTypeData& type : kit.customParameters)
    types.push_back(StorableParameterType::Create(type, *_library));
  _library->AddCustomRuntimes(types);
  StorageHelper::Initialize(rules, kit.customRules, [this] { return _library->rulePrototype->Clone(); });
  _library->AddCustomRuntimes(rules);
  for (EntityData& data : kit.entities) entities.push_back(ApplyEntityData(data));

  StorageHelper::ReadFromData(models, kit.models, *_library);
  StorageHelper::ReadFromData(rules, kit.customRules, *_library);
  StorageHelper::ReadFromData(types, kit.customParameters, *_library);
  StorageHelper::ReadFromData(entities, kit.entities, *_library);
  _library->entities.RebuildCache();
  for (const auto& entity : entities) {
    entity->ValidateParameterValues();
    if (!entity->HasProperty<PropertyTagPlayer>()) context->KeepOnWay(*entity);
    ShowAnew(entity);
  }
  return entities;
}

void KitManager::BringControls(Entity& entity, const Entity::States& known) const {
  const Entity::States states = entity.Properties();
  for (const auto& state : states)
    if (state->GetProperty() && !Contains(known, state))
      Companions::BringControls(*context, entity, *state->GetProperty());
}

// What stands in the world already looks and behaves like its entity again.
void KitManager::ShowAnew(const std::shared_ptr<Entity>& entity) const {
  Stage& stage = *context->stage;
  const Stage::InstanceList instances = stage.GetInstances(*entity);
  for (const auto& instance : instances) {
    if (instance.Get() == _selectedInstance->GetInstance()) _selectedInstance->Deselect();
    const InstanceDescriptor descriptor = context->GetDescriptorForInstance(*instance);
    stage.DestroyImmediate(*instance);
    Instance& made = stage.CreateInstance(entity, descriptor);
    if (context->tooltipManager) context->tooltipManager->AddTooltip(made, false);
  }
}

Instance& KitManager::CreateUIInstance(const std::shared_ptr<Entity>& entity) const {
  Instance& instance = context->SpawnInstance(entity, Engine::Vector3());
  _selectedInstance->SetInstance(instance, true);
  return instance;
}

}  // namespace Kelbo
