#include "Editor/GameEditor.h"

#include <algorithm>
#include <array>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/InstanceSkin.h"
#include "Behaviours/SkinKinds.h"
#include "Editor/Companions.h"
#include "Editor/Differences.h"
#include "Editor/EditorAudio.h"
#include "Editor/EditorEvents.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/WinningFlag.h"
#include "Editor/WorldGrid.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Physics/Collider.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Runtime/TagProperties.h"
#include "Runtime/WorldRaycaster.h"
#include "Storage/WorldData.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;

static constexpr const char* Floating = "It hangs in the air. Begin on the ground!";

void GameEditor::OnCreated() {
  roomManager->onWorldDeleted.Add(*this, [this](const World& world) {
    for (const auto& [guid, entity] : library->entities)
      if (world.HasInstance(guid)) WinningFlag::Replace(*this, *entity);
  });
}

LevelBuilderBase* GameEditor::Builder() const { return roomManager->CurrentBuilder(); }

// ---- Level pieces

std::optional<Vector3> GameEditor::Aim(Vector2 point) const {
  const auto touched = Builder()->RaycastLevel(point, *raycaster);
  if (!touched || _stroke.empty() || !Builder()->KeepsStrokesLevel()) return touched;
  const auto storey = raycaster->RaycastPlane(point, {Vector3::Up, _stroke.front().position});
  return storey ? std::optional(storey->position) : std::nullopt;
}

void GameEditor::PlacePiece(Vector2 point, int selectedPieceIndex) {
  const auto position = Aim(point);
  if (!position) return;
  const bool isTap = !_isInStroke;
  if (isTap) BeginStroke();
  PlacePiece(*position, selectedPieceIndex);
  if (isTap) EndStroke();
}

void GameEditor::PlacePiece(Vector3 position, int selectedPieceIndex) {
  LevelBuilderBase& builder = *Builder();
  const int previous = builder.GetPiece(position);
  if (!builder.SetPiece(position, selectedPieceIndex)) return;
  _stroke.push_back({position, previous});
  events->onLevelChanged();
  // What is taken away sounds like itself.
  const int heard = selectedPieceIndex != 0 ? selectedPieceIndex : previous;
  editorAudio->PlaySound(builder.GetPieceSets().at(size_t(heard))->AudioClip());
}

void GameEditor::Fill(Vector2 start, Vector2 end) {
  LevelBuilderBase& builder = *Builder();
  const auto before = roomManager->CurrentWorld()->Level()->Serialize();
  const Engine::Bounds box = builder.GetFillPreview(start, end, *raycaster);
  if (builder.OnFillEnd(start, end, *raycaster) <= 0) return;
  editorAudio->PlaySound(builder.GetPieceSets().at(size_t(builder.SelectedPieceIndex()))->AudioClip());
  const Vector3 corner = box.center - box.extents + Vector3::One * 0.5f;
  std::vector<Vector3> lowest;
  for (int x = 0; x < int(2 * box.extents.x); ++x)
    for (int z = 0; z < int(2 * box.extents.z); ++z)
      lowest.push_back(corner + Vector3(float(x), 0, float(z)));
  OfferBack(*before, AnyFloats(lowest) ? Floating : "The ground has changed.");
}

void GameEditor::ReplacePieces(Vector2 point) {
  const auto before = roomManager->CurrentWorld()->Level()->Serialize();
  if (Builder()->Replace(point, *raycaster) > 0) OfferBack(*before, "The ground has changed.");
}

// ---- Strokes

void GameEditor::BeginStroke() {
  _stroke.clear();
  _isInStroke = true;
  _beforeStroke = roomManager->CurrentWorld()->Level()->Serialize();
}

// A stroke stays as high as where it began: on top of a wall, say. Beside the ground
// there is nothing to hang above.
bool GameEditor::AnyFloats(const std::vector<Vector3>& cells) const {
  const LevelBuilderBase& builder = *Builder();
  const bool isFlat = StateOf<WorldPaletteData>()->HasOwnBlocks() &&
                      StateOf<PaintPlaneState>()->CurrentDirection() == PlaneDirection::Up;
  if (!isFlat) return false;
  const float bottom = float(builder.Bounds().Min().y);  // looks at the whole level
  return std::ranges::any_of(cells, [&](Vector3 cell) {
    if (builder.GetPiece(cell) == 0 || builder.GetPiece(cell + Vector3::Down) != 0) return false;
    for (cell.y -= 2; cell.y >= bottom; --cell.y)
      if (builder.GetPiece(cell) != 0) return true;
    return false;
  });
}

const Instance* GameEditor::FindBuiltOver(const std::vector<ChangedCell>& stroke) const {
  const LevelBuilderBase& builder = *Builder();
  for (const auto& thing : stage->Instances()) {
    if (!thing || !thing->GetEntity().HasProperty<SkinProperty>()) continue;
    const auto place = builder.CalculatePaintCell(thing->GetTransform().Position() + Vector3::Up * 0.1f);
    for (const ChangedCell& cell : stroke)
      if (cell.before == 0 && builder.CalculatePaintCell(cell.position) == place) return thing.Get();
  }
  return nullptr;
}

void GameEditor::EndStroke() {
  const auto stroke = std::exchange(_stroke, {});
  const std::shared_ptr<LevelData> before = std::exchange(_beforeStroke, nullptr);
  if (!std::exchange(_isInStroke, false) || stroke.empty()) return;
  const Instance* hidden = FindBuiltOver(stroke);
  if (hidden) return OfferBack(*before, "“" + hidden->GetEntity().Title() + "” stood there.");
  // One new piece is as quickly erased.
  if (stroke.size() == 1 && stroke.front().before == 0) return;
  std::vector<Vector3> added;
  for (const ChangedCell& cell : stroke)
    if (cell.before == 0) added.push_back(cell.position);
  OfferBack(*before, AnyFloats(added) ? Floating : "");
}

// What a friend has built there since stays.
void GameEditor::OfferBack(LevelData& before, const std::string& sentence) const {
  struct Change {
    Engine::Vector3Int cell;
    std::shared_ptr<IPieceSet> before, now;
  };
  std::vector<Change> changes;
  const auto& pieces = Builder()->GetPieceSets();
  const auto level = roomManager->CurrentWorld()->Level();
  for (const auto& [cell, piece] : Differences::FindCells(before, *level->Serialize()))
    if (size_t(piece.before) < pieces.size())
      changes.push_back({cell, pieces[size_t(piece.before)], pieces.at(size_t(piece.now))});
  const auto restore = [editor = Engine::Ref(this), level = level->guid, changes] {
    const auto world = editor ? editor->roomManager->CurrentWorld() : nullptr;
    if (!world || world->Level()->guid != level) return;
    LevelBuilderBase& builder = *editor->Builder();
    for (const Change& change : changes)
      if (builder.GetCell(change.cell) == builder.FindPiece(*change.now))
        builder.SetCell(change.cell, builder.FindPiece(*change.before));
  };
  events->onLevelChanged();
  events->onDoubted(sentence, restore);
}

// ---- Instances

RuntimeInstanceList& GameEditor::ListFor(const Entity& entity) const {
  if (entity.HasProperty<PropertyTagUI>()) return roomManager->GetView();
  return *roomManager->CurrentWorld();
}

Instance& GameEditor::SpawnInstance(std::shared_ptr<Entity> entity, Vector3 position) {
  Instance& instance = stage->CreateInstance(entity, position);
  ListFor(*entity).AddOrUpdateInfo(instance);
  for (const auto& state : entity->Properties())
    if (state->GetProperty()) AddParameterOverrides(*state->GetProperty(), instance);
  editorAudio->PlaySound(entity->spawnClip);
  if (tooltipManager) tooltipManager->AddTooltip(instance, true);
  KeepOnWay(instance);
  TurnAlongWay(instance);
  WinningFlag::Offer(*this, *entity);
  events->onInstanceChanged();
  return instance;
}

void GameEditor::SpawnInstanceOnGrid(std::shared_ptr<Entity> entity, Vector3 position, float radius) {
  if (!IsNearOther(*entity, position, radius)) SpawnInstance(std::move(entity), position);
}

bool GameEditor::IsNearOther(const Entity& entity, Vector3 position, float radius) const {
  const Vector3 place = stage->GetTransform().InverseTransformPoint(position);
  return std::ranges::any_of(stage->GetInstances(entity), [&](const auto& other) {
    return other && (place - other->GetTransform().LocalPosition()).SquaredLength() < radius * radius;
  });
}

bool GameEditor::HasGroundBelow(Vector3 position) const {
  return raycaster->RaycastLevel(Engine::Ray(position + Vector3::Up * 0.5f, Vector3::Down)).has_value();
}

Vector3 GameEditor::OnWay(Vector3 position) const {
  // Seen from the side, a finger hardly meets the edge on which a thing is to stand.
  if (Builder()->levelType->traits.isUpright) {
    const bool isAlmostOnGround =
        Builder()->GetPiece(position) == 0 && Builder()->GetPiece(position + Vector3::Down * 0.5f) != 0;
    return isAlmostOnGround ? Vector3(position.x, std::floor(position.y), position.z) : position;
  }
  const auto isOnWay = [](const auto& each) {
    return each->GetEntity().template HasProperty<PropertyTagPlayer>() ||
           each->GetEntity().template HasProperty<PropertyTagPortal>();
  };
  const auto walker = std::ranges::find_if(stage->Instances(), isOnWay);
  if (!StateOf<WorldPaletteData>()->HasOwnBlocks() || !IsSeenFromSide() || walker == stage->Instances().end())
    return position;
  const auto isGround = [this](Vector3 point) {
    return Builder()->GetPiece(point + Vector3::Up * 0.1f) != 0;
  };
  const bool lay = isGround(position + Vector3::Down);
  position.z = (*walker)->GetTransform().Position().z;
  // There the ground may be higher or lower.
  while (isGround(position)) position.y = std::floor(position.y + 0.1f) + 1;
  while (lay && !isGround(position + Vector3::Down) && HasGroundBelow(position)) --position.y;
  return position;
}

Instance* GameEditor::FindTouched(Vector2 point) const {
  Instance* signedOne = tooltipManager ? tooltipManager->FindSigned(point) : nullptr;
  return signedOne ? signedOne : raycaster->FindUnder(point);
}

Instance* GameEditor::FindNear(Vector2 point) const {
  const auto near = raycaster->RayOrSphereCastAllInstances(point);
  if (!near.empty()) return near.front().Get();
  Instance* signedOne = tooltipManager ? tooltipManager->FindSigned(point) : nullptr;
  return signedOne && !signedOne->Object().GetInChildren<Engine::Collider>() ? signedOne : nullptr;
}

void GameEditor::Doubt(Instance& made, const std::string& why) {
  events->onDoubted(why, [editor = Engine::Ref(this), made = Engine::Ref(&made)] {
    if (editor && made) editor->RemoveInstance(*made);
  });
}

// A game needs a hero, and who has put up several needs a way back.
bool GameEditor::CanDelete(const Instance& instance) const {
  const Entity& kind = instance.GetEntity();
  if (kind.HasProperty<PropertyTagPlayer>() && CountPlaced(kind) > 1) return true;
  return !kind.HasAnyProperties(blockDeleteProperties);
}

int GameEditor::CountPlaced(const Entity& entity) const {
  int count = 0;
  for (const auto& world : roomManager->GetWorlds()) count += world->GetInstanceCount(entity);
  return count;
}

// Where it was and as it was; the world on the screen is still the same.
void GameEditor::OfferBack(std::shared_ptr<Entity> entity, InstanceDescriptor descriptor,
                           std::function<void()> restoreGoal) const {
  const std::string sentence = "“" + entity->Title() + "” is gone.";
  const auto isBack = [editor = Engine::Ref(this), entity, guid = descriptor.Guid()] {
    return editor && editor->ListFor(*entity).TryGetInstance(guid);
  };
  const auto restore = [editor = Engine::Ref(this), entity = std::move(entity),
                        descriptor = std::move(descriptor), restoreGoal = std::move(restoreGoal)] {
    if (!editor) return;
    editor->PutBack(entity, descriptor);
    if (restoreGoal) restoreGoal();
    editor->events->onInstanceChanged();
  };
  events->onDeleted({sentence, restore, isBack});
}

// A friend may have deleted an ability's rule since.
static void KeepRule(RuntimeLibrary& library, const PropertyState& state) {
  const auto& property = state.GetProperty();
  if (property && !library.ContainsRuntime(property->guid)) library.AddCustomRuntime(property);
}

// A friend may have deleted or renewed its kind since, or have changed the thing itself, which then
// is there again.
void GameEditor::PutBack(const std::shared_ptr<Entity>& entity, const InstanceDescriptor& descriptor) const {
  if (!library->entities.GetByGuid(entity->guid)) {
    for (const auto& state : entity->Properties()) KeepRule(*library, *state);
    library->entities.AddEntity(entity);
  }
  const std::shared_ptr<Entity> kind = library->entities.GetByGuid(entity->guid);
  if (ListFor(*kind).TryGetInstance(descriptor.Guid())) return;
  ListFor(*kind).AddOrUpdateInstance(descriptor);
  Instance& instance = stage->CreateInstance(kind, descriptor);
  editorAudio->PlaySound(kind->spawnClip);
  if (tooltipManager) tooltipManager->AddTooltip(instance, true);
}

void GameEditor::DeleteInstance(Instance& instance) {
  const auto entity = library->entities.GetByGuid(instance.GetEntity().guid);
  const InstanceDescriptor descriptor = GetDescriptorForInstance(instance);
  const auto restoreGoal = RemoveInstance(instance);
  if (entity) OfferBack(entity, descriptor, restoreGoal);
}

void GameEditor::LeavePageOf(const Instance& instance) const {
  if (StateOf<SelectedInstanceData>()->GetInstance() == &instance) events->onBack();
}

std::function<void()> GameEditor::RemoveInstance(Instance& instance) {
  LeavePageOf(instance);
  const Entity& entity = instance.GetEntity();
  roomManager->CurrentWorld()->RemoveInstance(instance);
  stage->DestroyImmediate(instance);
  const auto restoreGoal = WinningFlag::Replace(*this, entity);
  editorAudio->PlayDeleteSound();
  events->onInstanceChanged();
  return restoreGoal;
}

void GameEditor::DeleteViewInstance(Instance& instance) {
  const Entity& entity = instance.GetEntity();
  const std::shared_ptr<Entity> kept = library->entities.GetByGuid(entity.guid);
  const InstanceDescriptor descriptor = GetDescriptorForInstance(instance);
  LeavePageOf(instance);
  library->entities.Remove(entity);
  roomManager->GetView().RemoveInstance(instance);
  stage->DestroyImmediate(instance);
  events->onInstanceChanged();
  if (kept) OfferBack(kept, descriptor);
}

void GameEditor::DeleteAnyInstance(Instance& instance) {
  if (instance.GetEntity().HasProperty<PropertyTagUI>())
    DeleteViewInstance(instance);
  else
    DeleteInstance(instance);
}

// ---- Entities and their properties

std::shared_ptr<Entity> GameEditor::AddEntity(const Entity& prototype) {
  auto entity = SaveManager::CloneEntity(prototype, *library);
  entity->UpdateGeneratedIcon(prototype.GetIcon());
  KeepOnWay(*entity);
  // It may stand before the chosen one.
  _entityPaletteData->Refresh();
  return entity;
}

std::shared_ptr<Entity> GameEditor::BringEntity(const Entity& prototype) {
  auto entity = AddEntity(prototype);
  _brought.push_back(entity->guid);
  return entity;
}

std::shared_ptr<Entity> GameEditor::TakeBrought(const Entity& prototype) {
  for (const std::string& guid : _brought) {
    const auto entity = library->entities.GetByGuid(guid);
    if (!entity || entity->Prototype().get() != &prototype) continue;
    std::erase(_brought, std::string(guid));
    return entity;
  }
  return nullptr;
}

std::shared_ptr<Entity> GameEditor::CreateEntity(const Entity& prototype) {
  auto entity = TakeBrought(prototype);
  if (!entity) entity = AddEntity(prototype);
  Companions::BringWhatOpens(*this, *entity);
  _entityPaletteData->SelectEntity(*entity);
  return entity;
}

bool GameEditor::IsSeenFromSide() const {
  const auto& world = roomManager->CurrentWorld();
  return world && WorldGrid::IsSeenFromSide(*world);
}

// Whoever walks about by himself would soon leave the narrow way.
void GameEditor::KeepOnWay(Entity& entity) const {
  const PropertyState* walking = entity.GetPropertyState(*EntitySettings::FindKind("Controllable"));
  if (walking && !entity.HasProperty<PropertyTagPlayer>() && IsSeenFromSide())
    walking->GetParameter(*EntitySettings::FindType("Controllable.constrainZ"))
        ->SetValue(RuleValue::Create(true));
}

// One of a kind that came into the game in another world. The hero would take it along to all.
void GameEditor::KeepOnWay(Instance& instance) const {
  const PropertyState* walking =
      instance.GetEntity().GetPropertyState(*EntitySettings::FindKind("Controllable"));
  if (!walking || !IsSeenFromSide() || instance.GetEntity().HasProperty<PropertyTagPlayer>()) return;
  const auto own =
      ParameterUtils::Clone(*walking->GetParameter(*EntitySettings::FindType("Controllable.constrainZ")));
  if (own->Get<bool>()) return;
  own->SetValue(RuleValue::Create(true));
  InstanceDescriptor descriptor = GetDescriptorForInstance(instance);
  descriptor.overrides.emplace_back(walking->Guid(), own);
  instance.SetOverrides(descriptor.overrides);
  ListFor(instance.GetEntity()).AddOrUpdateInstance(descriptor);
}

static bool GoesForward(const Entity& entity) {
  return std::ranges::any_of(std::array{"Turret", "MoveForward", "Controllable"}, [&](const char* ability) {
    return entity.HasProperty(*EntitySettings::FindKind(ability));
  });
}

// What it shoots would fly out of the picture, and so would it. Others would show their backs.
void GameEditor::TurnAlongWay(Instance& instance) const {
  const Entity& entity = instance.GetEntity();
  if (!GoesForward(entity) || !IsSeenFromSide() || instance.GetTransform().LocalEuler() != Vector3()) return;
  instance.SetRotation({0, 90, 0});
  ListFor(entity).AddOrUpdateInfo(instance);
}

GameEditor::Forgotten GameEditor::Forget(Entity& entity, std::shared_ptr<PropertyState> state) {
  const auto place = std::ranges::find(entity.Properties(), state) - entity.Properties().begin();
  Forgotten ability{state, size_t(place), OwnValuesOf(entity, *state)};
  DeleteRule(entity, state);
  return ability;
}

std::vector<GameEditor::Forgotten> GameEditor::ForgetSkin(Entity& entity) {
  std::vector<Forgotten> forgotten;
  const auto skin = entity.GetProperty<SkinProperty>();
  if (!skin) return forgotten;
  // What needs the skin goes before it.
  const Entity::States states = entity.Properties();
  for (const auto& state : states)
    if (state->GetProperty() && state->GetProperty()->DependsOn(*skin))
      forgotten.push_back(Forget(entity, state));
  for (const auto& state : states)
    if (state->GetProperty() == skin) forgotten.push_back(Forget(entity, state));
  return forgotten;
}

Engine::Task<> GameEditor::AddProperty(std::shared_ptr<Property> property,
                                       Engine::Ref<Instance> targetInstance) {
  return Teach(library->entities.GetByGuid(targetInstance->GetEntity().guid), std::move(property));
}

Engine::Task<> GameEditor::Teach(std::shared_ptr<Entity> entity, std::shared_ptr<Property> property) {
  events->onInstanceChanged();
  const bool hadLooks = !entity->HasProperty<SkinPropertyEditor>(), wentForward = GoesForward(*entity);
  std::vector<Forgotten> replaced;
  if (std::dynamic_pointer_cast<SkinProperty>(property)) replaced = ForgetSkin(*entity);
  Companions::BringThings(*this, *property);
  for (const auto& each : Companions::WithNeeded(*entity, property)) {
    const auto state = std::make_shared<PropertyState>(each);
    entity->AddPropertyState(state);
    if (each == EntitySettings::FindKind("Controllable")) KeepOnWay(*entity);
    const Engine::Task<> learning = Learn(entity, state);
    co_await learning;
  }
  if (!wentForward)
    for (const auto& instance : stage->GetInstances(*entity))
      if (instance) TurnAlongWay(*instance);
  Companions::BringControls(*this, *entity, *property);
  if (hadLooks) OfferBack(*entity, replaced);
}

Engine::Task<> GameEditor::Learn(std::shared_ptr<Entity> entity, std::shared_ptr<PropertyState> state) {
  const std::shared_ptr<Property> property = state->GetProperty();
  // Where it means a prototype, it now means the game's own.
  state->ValidateParameters();
  const Stage::InstanceList instances = StateOf<SelectedInstanceData>()->InstancesOf(*entity, *stage);
  const size_t placed = stage->GetInstances(*entity).size();
  for (size_t i = 0; i < instances.size(); ++i) {
    const Engine::Ref<Instance> instance = instances[i];
    if (!instance) continue;
    property->Apply(*instance, *state);
    std::vector<Engine::Task<>> reloads;
    for (const auto* reloaded : instance->GetProperties<IPropertyRequiresReload>())
      if (const Engine::Task<> task = reloaded->ReloadTask(); task.IsSet()) reloads.push_back(task);
    const Engine::Task<> all = Engine::WhenAll(reloads);
    co_await all;
    if (!instance) continue;
    instance->ReloadInstance();
    if (i < placed) AddParameterOverrides(*property, *instance);
  }
  if (std::dynamic_pointer_cast<Rule>(property) && !library->ContainsRuntime(property->guid))
    library->AddCustomRuntime(property);
}

void GameEditor::DeleteRule(Entity& entity, std::shared_ptr<PropertyState> state) {
  const std::string guid = state->Guid();
  if (const auto& property = state->GetProperty())
    property->RemoveProperty(StateOf<SelectedInstanceData>()->InstancesOf(entity, *stage));
  entity.RemoveProperty(*state);
  if (entity.HasProperty<PropertyTagUI>()) return;
  SetOwnValues(entity, guid, {});
}

void GameEditor::SetOwnValues(const Entity& entity, const std::string& ability, const OwnValues& values) {
  // In their order: else a friend who deletes their world would find it changed.
  for (const auto& world : roomManager->GetWorlds()) {
    std::vector<InstanceDescriptor> things = world->GetAllInstances();
    for (InstanceDescriptor& thing : things) {
      if (thing.EntityGuid() != entity.guid) continue;
      std::erase_if(thing.overrides, [&](const auto& each) { return each.PropertyGuid() == ability; });
      for (const auto& [guid, value] : values)
        if (guid == thing.Guid()) thing.overrides.push_back(value);
    }
    world->ReplaceInstances(std::move(things));
  }
}

GameEditor::OwnValues GameEditor::OwnValuesOf(const Entity& entity, const PropertyState& state) const {
  OwnValues values;
  for (const auto& world : roomManager->GetWorlds())
    for (const InstanceDescriptor& descriptor : world->GetAllInstances(entity))
      for (const ParameterOverride& each : descriptor.overrides)
        if (each.PropertyGuid() == state.Guid()) values.emplace_back(descriptor.Guid(), each);
  return values;
}

void GameEditor::ForgetAbility(std::shared_ptr<Entity> entity, std::shared_ptr<PropertyState> state) {
  const auto skin = entity->GetProperty<SkinProperty>();
  // A look that shows only what the ability says, such as a text, would show nothing.
  const bool isAllThatShows = skin && state->GetProperty() && state->GetProperty()->DependsOn(*skin);
  const auto forgotten = isAllThatShows ? ForgetSkin(*entity) : std::vector{Forget(*entity, state)};
  if (skin && !entity->HasProperty<SkinProperty>()) {
    const auto standIn = std::make_shared<PropertyState>(EntitySettings::FindKind("SkinEditor"));
    entity->AddPropertyState(standIn);
    Learn(entity, standIn).Detach();
  }
  OfferBack(*entity, forgotten);
}

void GameEditor::OfferBack(const Entity& entity, const std::vector<Forgotten>& abilities) {
  const auto property = abilities.empty() ? nullptr : abilities.front().state->GetProperty();
  if (!property) return;
  const auto find = [editor = Engine::Ref(this), kind = entity.guid] {
    return editor ? editor->library->entities.GetByGuid(kind) : nullptr;
  };
  const auto restore = [editor = Engine::Ref(this), find, abilities] {
    if (const auto learner = find()) editor->LearnAgain(learner, abilities).Detach();
  };
  const auto isBack = [find, property] {
    const auto learner = find();
    return learner && learner->HasProperty(*property);
  };
  events->onDeleted({"“" + property->Title() + "” is gone.", restore, isBack});
}

// Each comes after what it needs, which was forgotten after it.
Engine::Task<> GameEditor::LearnAgain(std::shared_ptr<Entity> entity, std::vector<Forgotten> abilities) {
  for (; !abilities.empty(); abilities.pop_back()) {
    const Engine::Task<> learning = LearnAgain(entity, abilities.back());
    co_await learning;
  }
}

Engine::Task<> GameEditor::LearnAgain(std::shared_ptr<Entity> entity, Forgotten ability) {
  if (entity->HasProperty(*ability.state->GetProperty())) co_return;
  KeepRule(*library, *ability.state);
  // Or written it anew: it is read as it is now.
  PropertyData stored;
  ability.state->WriteTo(stored);
  const auto state = std::make_shared<PropertyState>();
  state->InitializeAndReadFrom(stored, *library);
  if (std::dynamic_pointer_cast<SkinProperty>(state->GetProperty())) ForgetSkin(*entity);
  // Where it was: what stood behind it comes again.
  Entity::States behind = entity->Properties();
  behind.erase(behind.begin(), behind.begin() + ptrdiff_t(std::min(ability.place, behind.size())));
  for (const auto& each : behind) entity->RemoveProperty(*each);
  entity->AddPropertyState(state);
  for (const auto& each : behind) entity->AddPropertyState(each);
  const Engine::Task<> learning = Learn(entity, state);
  co_await learning;
  SetOwnValues(*entity, state->Guid(), ability.values);
  for (const auto& [guid, value] : ability.values)
    if (Instance* instance = stage->GetInstanceByGuid(guid)) instance->SetOverrides({value});
  const auto selection = StateOf<SelectedInstanceData>();
  if (selection->GetInstance() && &selection->GetEntity() == entity.get()) selection->Reload(true, false);
}

InstanceDescriptor GameEditor::GetDescriptorForInstance(const Instance& instance) const {
  if (auto found = roomManager->CurrentWorld()->TryGetInstance(instance.Guid())) return *std::move(found);
  if (auto found = roomManager->GetView().TryGetInstance(instance.Guid())) return *std::move(found);
  throw Engine::MissingObjectError("Could Not Find Instance Data " + instance.Guid());
}

void GameEditor::AddParameterOverrides(const Property& property, Instance& instance) {
  const Entity& entity = instance.GetEntity();
  InstanceDescriptor descriptor = GetDescriptorForInstance(instance);
  const auto* rule = dynamic_cast<const Rule*>(&property);
  const PropertyState* state = entity.GetPropertyState(property);
  if (!rule || !state) return;
  const size_t before = descriptor.overrides.size();
  for (const auto& type : rule->PublicParameterTypes()) {
    if (!type->isPerInstance || !type->isOverriddenByDefault) continue;
    if (const IParameter* value = state->GetParameter(*type))
      descriptor.overrides.emplace_back(property.guid, ParameterUtils::Clone(*value));
  }
  if (descriptor.overrides.size() == before) return;
  instance.SetOverrides(descriptor.overrides);
  ListFor(entity).AddOrUpdateInstance(descriptor);
}

}  // namespace Kelbo
