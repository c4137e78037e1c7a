#include "Editor/WorldGrid.h"

#include <algorithm>
#include <map>

#include "Behaviours/EntitySettings.h"
#include "Builders/WalkableGround.h"
#include "Editor/PaintModeController.h"
#include "Editor/PaletteData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Foundation/Collections.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceFactory.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Runtime/WorldSettings.h"
#include "Runtime/WorldTemplate.h"

namespace Kelbo {

WorldGrid::WorldPointer WorldGrid::GetWorld(Cell position) const {
  return Find(roomManager->GetWorlds(), [&](const auto& world) { return world->Position() == position; });
}

std::vector<WorldGrid::WorldPointer> WorldGrid::GetNeighbors(Cell position) const {
  std::vector<WorldPointer> found;
  for (const auto& world : roomManager->GetWorlds())
    if (IsNeighbor(position, world->Position())) found.push_back(world);
  return found;
}

bool WorldGrid::IsNeighbor(Cell a, Cell b) {
  const Cell way = b - a;
  return way.x * way.x + way.y * way.y == 1;
}

bool WorldGrid::IsSeenFromSide(const World& world) {
  const auto& camera = world.CameraEntity();
  const PropertyState* view =
      camera ? camera->GetPropertyState(*EntitySettings::FindKind("CameraConfig")) : nullptr;
  return view && view->GetParameter(*EntitySettings::FindType("CameraConfig.type"))->Get<CameraType>() ==
                     CameraType::SideScrolling;
}

// ---- Changing it

bool WorldGrid::AddWorld(Cell position, const WorldTemplate& worldTemplate) {
  if (GetWorld(position)) return false;
  const WorldPointer world = worldTemplate.CreateWorld(position, *_library);
  // What is new in the game may stand before the chosen thing.
  StateOf<EntityPaletteData>()->Refresh();
  AddLinks(world);
  roomManager->AddWorld(world);
  FreeHero(*roomManager, _library->entities);
  return true;
}

void WorldGrid::CloneWorld(Cell position, const World& world) {
  const bool canHaveBlocks = dynamic_cast<const IConvertableToVoxelLevel*>(world.Level().get());
  const auto clone = canHaveBlocks ? SaveManager::CloneWorldToVoxelWorld : SaveManager::CloneWorld;
  const WorldPointer copy = clone(world, *roomManager, *_library);
  copy->MoveTo(position);
  for (const auto& portal : _library->entities.GetByProperty<PropertyTagPortal>())
    copy->RemoveInstances(*portal);
  // New ones stand where the player gets to, who stays behind only then.
  AddLinks(copy);
  if (const auto player = _library->entities.GetFirstWithProperty<PropertyTagPlayer>())
    copy->RemoveInstances(*player);
  roomManager->AddWorld(copy);
}

bool WorldGrid::RemoveWorld(Cell position) {
  const WorldPointer world = GetWorld(position);
  if (!world || roomManager->GetWorlds().size() == 1) return false;
  RemoveLinks(*world);
  const bool isCurrent = world == roomManager->CurrentWorld();
  for (const auto& entity : world->GetPerWorldEntities()) _library->entities.Remove(*entity);
  roomManager->RemoveWorld(world);
  _library->RemoveCustomRuntime(world->Level()->guid);
  // The editor always shows a world.
  if (isCurrent) ChangeToWorld(roomManager->GetFirstWorld()->Position());
  EnsurePlayer();
  return true;
}

void WorldGrid::EnsurePlayer() const {
  const auto player = _library->entities.GetFirstWithProperty<PropertyTagPlayer>();
  const auto& worlds = roomManager->GetWorlds();
  if (!player ||
      std::ranges::any_of(worlds, [&](const auto& world) { return world->HasInstance(player->guid); }))
    return;
  const WorldPointer first = roomManager->GetFirstWorld();
  CreateInstance(*first, player, WalkableGround(*first->Level()).FindNear({}), Engine::NewGuid());
}

bool WorldGrid::MoveWorld(Cell oldPosition, Cell newPosition, bool allowSwap) {
  const WorldPointer source = GetWorld(oldPosition), target = GetWorld(newPosition);
  if (!source || source == target || (target && !allowSwap)) return false;
  if (target) RemoveLinks(*target);
  RemoveLinks(*source);
  source->MoveTo(newPosition);
  if (target) target->MoveTo(oldPosition);
  AddLinks(source);
  if (target) AddLinks(target);
  return true;
}

bool WorldGrid::ChangeToWorld(Cell position) {
  const WorldPointer world = GetWorld(position);
  if (!world) return false;
  // The level builder may be another one, which has to know of it.
  const bool wasPainting = paintModeController->IsPaintModeActive();
  paintModeController->SetPaintModeActive(false);
  roomManager->ChangeWorld(world);
  paintModeController->SetPaintModeActive(wasPainting);
  stage->Clear();
  stage->LoadWorld(*world, roomManager->GetView(), _library->entities);
  return true;
}

// ---- Portals

std::shared_ptr<Entity> WorldGrid::GetPortalEntity() {
  const auto portals = _library->entities.GetByPrototype(*portalPrototype);
  return portals.empty() ? SaveManager::CloneEntity(*portalPrototype, *_library) : portals.front();
}

PortalLinks& WorldGrid::GetPortalLinks() { return *PortalLinks::Of(*GetPortalEntity()); }

PortalLinks::Link WorldGrid::GetLink(std::string_view entryWorldGuid, std::string_view exitWorldGuid) {
  return GetPortalLinks().GetByWorlds(entryWorldGuid, exitWorldGuid);
}

void WorldGrid::AddLinks(const WorldPointer& world) {
  for (const auto& neighbor : GetNeighbors(world->Position())) AddLink(neighbor, world, true);
}

void WorldGrid::LinkNeighbors() {
  if (roomManager->GetWorlds().size() < 2) return;
  const auto links = GetPortalLinks().links;
  for (const auto& link : links) {
    const WorldPointer entry = roomManager->GetWorld(link->entryRoomGuid),
                       exit = roomManager->GetWorld(link->exitRoomGuid);
    if (entry && exit && !IsNeighbor(entry->Position(), exit->Position())) RemoveLink(link);
  }
  for (const auto& world : roomManager->GetWorlds()) AddLinks(world);
  PartPortals();
}

// Of two worlds that were put in one place, one has moved, but not the portal that leads there.
void WorldGrid::PartPortals() {
  struct Way {
    WorldPointer world, exit;
    InstanceDescriptor portal;
  };
  std::vector<Way> close;
  for (const auto& link : GetPortalLinks().links) {
    const WorldPointer world = roomManager->GetWorld(link->entryRoomGuid),
                       exit = roomManager->GetWorld(link->exitRoomGuid);
    const auto portal = world && exit ? world->TryGetInstance(link->entryPortalGuid) : std::nullopt;
    const auto isThere = [&](const InstanceDescriptor& each) {
      return each.EntityGuid() == portal->EntityGuid() && each.info.position == portal->info.position;
    };
    if (portal && std::ranges::count_if(world->Descriptors(), isThere) > 1)
      close.push_back({world, exit, *portal});
  }
  for (const Way& way : close) way.world->RemoveAnyInstance(way.portal.Guid());
  for (Way& way : close) {
    way.portal.info.position = FindPlaceForPortal(*way.world, *way.exit);
    way.world->AddOrUpdateInstance(way.portal);
    // Its page may be open.
    if (Instance* live = stage->GetInstanceByGuid(way.portal.Guid()))
      live->SetLocalPosition(way.portal.info.position);
  }
}

bool WorldGrid::AddLink(const WorldPointer& entry, const WorldPointer& exit, bool twoWay) {
  if (!entry || !exit || GetLink(entry->Guid(), exit->Guid())) return false;
  const auto link = std::make_shared<PortalLinkData>();
  const auto& [first, second] = std::minmax(entry->Guid(), exit->Guid());
  link->guid = RuntimeBase::DeriveGuid(first, second);
  link->entryRoomGuid = entry->Guid();
  link->entryPortalGuid = CreatePortal(*entry, *exit).Guid();
  link->exitRoomGuid = exit->Guid();
  link->exitPortalGuid = CreatePortal(*exit, *entry).Guid();
  link->twoWay = twoWay;
  GetPortalLinks().Add(link);
  return true;
}

// Of a world that is seen from the side: the hero's, or that on which most things stand.
static float FindLine(const World& world, const InstanceDescriptor* hero) {
  if (hero) return hero->info.position.z;
  std::map<float, int> lines{{0.5f, 0}};
  for (const InstanceDescriptor& each : world.Descriptors()) ++lines[each.info.position.z];
  return std::ranges::max_element(lines, {}, [](const auto& line) { return line.second; })->first;
}

// The view itself keeps heroes on their line. A lock, which games that begin in such a world had
// before, would do so in all worlds.
void WorldGrid::FreeHero(const RoomManager& rooms, const EntityLibrary& entities) {
  const auto hero = entities.GetFirstWithProperty<PropertyTagPlayer>();
  const auto& worlds = rooms.GetWorlds();
  if (hero && hero->HasProperty(*EntitySettings::FindKind("Controllable")) &&
      !std::ranges::all_of(worlds, [](const auto& world) { return IsSeenFromSide(*world); }) &&
      std::ranges::any_of(worlds, [&](const auto& world) {
        return IsSeenFromSide(*world) && world->HasInstance(hero->guid);
      }))
    EntitySettings::Apply({{"Controllable.constrainZ", false}}, *hero);
}

std::vector<Engine::Vector3> WorldGrid::FindDoorsThatWaitFor(const World& exit, const World& world) const {
  const auto waits = [&](const std::shared_ptr<PropertyState>& state) {
    const auto* kind = dynamic_cast<const IObjectives*>(state->GetProperty().get());
    return kind && std::ranges::any_of(_library->entities, [&](const auto& each) {
             return kind->WantsAllOf(*each.second, *state) && exit.HasInstance(each.first);
           });
  };
  std::vector<Engine::Vector3> doors;
  for (const auto& [guid, entity] : _library->entities)
    if (!entity->HasProperty<PropertyTagGame>() && std::ranges::any_of(entity->Properties(), waits))
      for (const InstanceDescriptor& door : world.GetAllInstances(*entity))
        doors.push_back(door.info.position);
  return doors;
}

Engine::Vector3 WorldGrid::FindPlaceForPortal(const World& world, const World& exit) const {
  std::vector<Engine::Vector3> taken;
  for (const InstanceDescriptor& instance : world.GetAllInstances()) taken.push_back(instance.info.position);
  const auto player = _library->entities.GetFirstWithProperty<PropertyTagPlayer>();
  const InstanceDescriptor* hero = player ? world.GetFirstInstance(*player) : nullptr;
  const Engine::Vector3 start = hero ? hero->info.position : Engine::Vector3();
  const Cell way = exit.Position() - world.Position();
  WalkableGround ground(*world.Level(),
                        IsSeenFromSide(world) ? std::optional(FindLine(world, hero)) : std::nullopt);
  for (const Engine::Vector3& door : FindDoorsThatWaitFor(exit, world)) ground.Close(door);
  for (const auto& kind : _library->entities.GetByProperty(*EntitySettings::FindKind("Damager")))
    for (const InstanceDescriptor& danger : world.GetAllInstances(*kind)) ground.Avoid(danger.info.position);
  return ground.CalculatePortalPosition(way, start, taken);
}

InstanceDescriptor WorldGrid::CreatePortal(World& world, const World& exit) {
  constexpr float lowEnough = 0.7f;  // to jump over it: on a line it stands in the way
  return CreateInstance(world, GetPortalEntity(), FindPlaceForPortal(world, exit),
                        RuntimeBase::DeriveGuid(world.Guid(), exit.Guid()),
                        IsSeenFromSide(world) ? lowEnough : 1);
}

InstanceDescriptor WorldGrid::CreateInstance(World& world, const std::shared_ptr<Entity>& entity,
                                             Engine::Vector3 point, const std::string& guid,
                                             float size) const {
  InstanceDescriptor made =
      stage->instanceFactory->CreateInstanceDescriptor(*entity, point, *stage->instanceRoot);
  made.info.guid = guid;
  made.info.scale *= size;
  if (&world == roomManager->CurrentWorld().get())
    made = stage->CreateInstance(entity, made).ToEditModeDescriptor();
  world.AddOrUpdateInstance(made);
  return made;
}

void WorldGrid::RemoveLinks(const World& world) {
  for (const auto& link : GetPortalLinks().GetByWorld(world.Guid())) RemoveLink(link);
}

void WorldGrid::RemoveLink(const PortalLinks::Link& link) {
  RemovePortal(link->entryRoomGuid, link->entryPortalGuid);
  RemovePortal(link->exitRoomGuid, link->exitPortalGuid);
  GetPortalLinks().Remove(link);
}

void WorldGrid::RemovePortal(std::string_view worldGuid, const std::string& portalGuid) const {
  if (const auto world = roomManager->GetWorld(worldGuid)) world->RemoveAnyInstance(portalGuid);
  // One that still stood there would be stored again when it is dragged.
  if (Instance* live = stage->GetInstanceByGuid(portalGuid)) stage->DestroyImmediate(*live);
}

}  // namespace Kelbo
