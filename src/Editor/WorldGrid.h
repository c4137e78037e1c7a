#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "Engine/Math/Vector2Int.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/PortalLinks.h"

namespace Kelbo {

class EntityLibrary;
class InstanceDescriptor;
class PaintModeController;
class RoomManager;
class RuntimeLibrary;
class Stage;
class World;
class WorldTemplate;

// The game's worlds on their grid. Worlds on cells side by side are always joined, by
// a portal in each and one link for both.
class WorldGrid final : public Engine::Component {
 public:
  using Cell = Engine::Vector2Int;
  using WorldPointer = std::shared_ptr<World>;

  // ---- Set by the scene
  Engine::Ref<RoomManager> roomManager;
  Engine::Ref<PaintModeController> paintModeController;
  Engine::Ref<Stage> stage;
  std::shared_ptr<Entity> portalPrototype;

  // Null where there is none.
  WorldPointer GetWorld(Cell position) const;
  std::vector<WorldPointer> GetNeighbors(Cell position) const;
  static bool IsNeighbor(Cell a, Cell b);
  static bool IsSeenFromSide(const World& world);

  // ---- Changing it; each says whether it did
  bool AddWorld(Cell position, const WorldTemplate& worldTemplate);
  // The player and the portals stay behind. The cell must be free.
  void CloneWorld(Cell position, const World& world);
  // Never the last one. Its documents go too.
  bool RemoveWorld(Cell position);
  // With `allowSwap` a world that stands there comes here.
  bool MoveWorld(Cell oldPosition, Cell newPosition, bool allowSwap);
  // Heroes of games that begin in a side view could once not leave its line in any world.
  static void FreeHero(const RoomManager& rooms, const EntityLibrary& entities);
  // Opens it in the editor.
  bool ChangeToWorld(Cell position);

  // ---- Portals
  void AddLinks(const WorldPointer& world);
  // Friends may have put two worlds side by side, each without knowing of the other's. All who see that
  // make the same portals.
  void LinkNeighbors();
  bool AddLink(const WorldPointer& entry, const WorldPointer& exit, bool twoWay);
  void RemoveLinks(const World& world);
  void RemoveLink(const PortalLinks::Link& link);
  // Null where there is none.
  PortalLinks::Link GetLink(std::string_view entryWorldGuid, std::string_view exitWorldGuid);
  // Those of the game's portal entity, which is made if it is missing.
  PortalLinks& GetPortalLinks();

 private:
  void PartPortals();
  std::shared_ptr<Entity> GetPortalEntity();
  Engine::Vector3 FindPlaceForPortal(const World& world, const World& exit) const;
  // It leads to the exit.
  InstanceDescriptor CreatePortal(World& world, const World& exit);
  // The world's doors that open only when something is done at the exit. The portal stands before them.
  std::vector<Engine::Vector3> FindDoorsThatWaitFor(const World& exit, const World& world) const;
  // In the current world it shows at once.
  InstanceDescriptor CreateInstance(World& world, const std::shared_ptr<Entity>& entity,
                                    Engine::Vector3 point, const std::string& guid, float size = 1) const;
  void RemovePortal(std::string_view worldGuid, const std::string& portalGuid) const;
  void EnsurePlayer() const;

  SharedState<RuntimeLibrary> _library;
};

}  // namespace Kelbo
