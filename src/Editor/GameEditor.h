#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Editor/EditorWidgets.h"
#include "Engine/Core/Task.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class EditorAudio;
class EditorEvents;
class EntityPaletteData;
class InstanceDescriptor;
class LevelBuilderBase;
struct LevelData;
class ParameterOverride;
class PropertyState;
class RoomManager;
class RuntimeInstanceList;
class RuntimeLibrary;
class WorldRaycaster;

// The one place through which gestures and pages change the edited game. It plays
// the sounds and tells everyone (`EditorEvents::onInstanceChanged`).
//
//   Instance& coin = editor.SpawnInstance(entity, point);
//   editor.DeleteInstance(coin);
class GameEditor final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<Stage> stage;  // the edited one, not that of the test play
  Engine::Ref<RoomManager> roomManager;
  Engine::Ref<EditorAudio> editorAudio;
  Engine::Ref<IInstanceTooltipManager> tooltipManager;  // may be absent
  // What has one of these stays: each game needs its player, and portals come and go
  // with the worlds that they join.
  std::vector<std::shared_ptr<Property>> blockDeleteProperties;

  // ---- Shared by the whole app
  SharedState<RuntimeLibrary> library;
  SharedState<WorldRaycaster> raycaster;
  SharedState<EditorEvents> events;

  // Null before there is a world.
  LevelBuilderBase* Builder() const;

  // ---- Level pieces; points are on the screen
  void PlacePiece(Engine::Vector2 point, int selectedPieceIndex);
  // The box between the two points, with the piece that the player has chosen.
  void Fill(Engine::Vector2 start, Engine::Vector2 end);
  void ReplacePieces(Engine::Vector2 point);
  // What is placed between these two belongs together.
  void BeginStroke();
  void EndStroke();

  // ---- Instances; positions are in the world
  Instance& SpawnInstance(std::shared_ptr<Entity> entity, Engine::Vector3 position);
  // Not nearer than the radius to another one of the entity.
  void SpawnInstanceOnGrid(std::shared_ptr<Entity> entity, Engine::Vector3 position, float radius);
  bool IsNearOther(const Entity& entity, Engine::Vector3 position, float radius) const;
  bool HasGroundBelow(Engine::Vector3 position) const;
  // Where something stands that is placed here: in a world of blocks that one sees from the
  // side, on the hero's way, who would never get to it elsewhere.
  Engine::Vector3 OnWay(Engine::Vector3 position) const;
  // What a touch means: whose sign is under the finger, or the thing itself. Null for none.
  Instance* FindTouched(Engine::Vector2 point) const;
  // The thing there or nearby; by its sign only what has no body.
  Instance* FindNear(Engine::Vector2 point) const;
  // It may not be meant so: players read why, and can take it away at once.
  void Doubt(Instance& made, const std::string& why);
  // Whether players may.
  bool CanDelete(const Instance& instance) const;
  // How many stand in all worlds.
  int CountPlaced(const Entity& entity) const;
  // The entity stays.
  void DeleteInstance(Instance& instance);
  // Of the interface, where each has an entity of its own, which goes too.
  void DeleteViewInstance(Instance& instance);
  // Whichever of the two fits.
  void DeleteAnyInstance(Instance& instance);

  // ---- Entities and their properties
  // A copy for this game.
  std::shared_ptr<Entity> AddEntity(const Entity& prototype);
  // The same, because something else needs it. Who then takes the same from the
  // library gets this one.
  std::shared_ptr<Entity> BringEntity(const Entity& prototype);
  // The same, chosen in the palette.
  std::shared_ptr<Entity> CreateEntity(const Entity& prototype);
  // Of what is new in the game, while a world is edited that one sees from the side.
  void KeepOnWay(Entity& entity) const;
  // With all that it needs. Ends when all instances show it. A new skin takes the place of
  // the old one.
  Engine::Task<> AddProperty(std::shared_ptr<Property> property, Engine::Ref<Instance> targetInstance);
  // The same, also for a kind of which nothing stands in the open world.
  Engine::Task<> Teach(std::shared_ptr<Entity> entity, std::shared_ptr<Property> property);
  // Any ability.
  void DeleteRule(Entity& entity, std::shared_ptr<PropertyState> state);
  // The same, as players do it: nothing in the world loses its looks altogether, and it
  // can come back with all its settings.
  void ForgetAbility(std::shared_ptr<Entity> entity, std::shared_ptr<PropertyState> state);
  // The values that a custom rule wants each instance to have for itself.
  void AddParameterOverrides(const Property& property, Instance& instance);
  // Throws MissingObjectError where neither world nor view has it.
  InstanceDescriptor GetDescriptorForInstance(const Instance& instance) const;
  // Where instances of the entity are stored: the view or the current world.
  RuntimeInstanceList& ListFor(const Entity& entity) const;

  void OnCreated() override;

 private:
  std::shared_ptr<Entity> TakeBrought(const Entity& prototype);
  // Gives back what undoes its effect on the game's goal.
  std::function<void()> RemoveInstance(Instance& instance);
  // It would show what is gone.
  void LeavePageOf(const Instance& instance) const;
  std::optional<Engine::Vector3> Aim(Engine::Vector2 point) const;
  void PlacePiece(Engine::Vector3 position, int selectedPieceIndex);
  // There is room between one of these pieces and the ground.
  bool AnyFloats(const std::vector<Engine::Vector3>& cells) const;
  // What instances of an entity have set for themselves, by their GUIDs.
  using OwnValues = std::vector<std::pair<std::string, ParameterOverride>>;
  struct Forgotten {
    std::shared_ptr<PropertyState> state;
    size_t place;  // among the others
    OwnValues values;
  };
  OwnValues OwnValuesOf(const Entity& entity, const PropertyState& state) const;
  void SetOwnValues(const Entity& entity, const std::string& ability, const OwnValues& values);
  Forgotten Forget(Entity& entity, std::shared_ptr<PropertyState> state);
  // With what needs it, which comes first.
  std::vector<Forgotten> ForgetSkin(Entity& entity);
  void OfferBack(const Entity& entity, const std::vector<Forgotten>& abilities);
  // All instances get an ability that the entity has now.
  Engine::Task<> Learn(std::shared_ptr<Entity> entity, std::shared_ptr<PropertyState> state);
  Engine::Task<> LearnAgain(std::shared_ptr<Entity> entity, std::vector<Forgotten> abilities);
  Engine::Task<> LearnAgain(std::shared_ptr<Entity> entity, Forgotten ability);
  void OfferBack(std::shared_ptr<Entity> entity, InstanceDescriptor descriptor,
                 std::function<void()> restoreGoal = {}) const;
  void PutBack(const std::shared_ptr<Entity>& entity, const InstanceDescriptor& descriptor) const;
  // What the level was.
  void OfferBack(LevelData& before, const std::string& sentence) const;
  // On a way that one sees from the side.
  bool IsSeenFromSide() const;
  void KeepOnWay(Instance& instance) const;
  void TurnAlongWay(Instance& instance) const;

  SharedState<EntityPaletteData> _entityPaletteData;
  std::vector<std::string> _brought;  // GUIDs
  struct ChangedCell {
    Engine::Vector3 position;
    int before;
  };
  // What stands where there was nothing else: in a house or a block nobody sees it any more.
  const Instance* FindBuiltOver(const std::vector<ChangedCell>& stroke) const;
  std::vector<ChangedCell> _stroke;
  std::shared_ptr<LevelData> _beforeStroke;
  bool _isInStroke = false;
};

}  // namespace Kelbo
