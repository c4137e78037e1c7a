/*
 * Checks the parts that surround a running game in a scene: rays into the level and at instances,
 * the paint plane, dragging, short-lived lines, navigation, cameras, screen effects and the look
 * of a world. The fixture registers the assets and adds the physics system; the tests create the
 * objects they need and ask the components directly. LookDown ties pixels to world positions for
 * the rays and drags, and FlatBuilder does so for the fills, so the expected values can be worked
 * out by hand. Components that act once a frame show their result only after app.RunFrame.
 */
#include "Behaviours/InstanceCollisions.h"
#include "Builders/RegisterLevels.h"
#include "Content/WorldLooks.h"
#include "Engine/Animation/CameraRig.h"
#include "Engine/Interface/Build.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Grading.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/Template.h"
#include "Runtime/BatchedLineRenderer.h"
#include "Runtime/CameraManager.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/InputListener.h"
#include "Runtime/InstanceTransform.h"
#include "Runtime/LayerData.h"
#include "Runtime/LevelBase.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/NavigationRebuilder.h"
#include "Runtime/RegisterRuntime.h"
#include "Runtime/RoomManager.h"
#include "Runtime/ScreenEffects.h"
#include "Runtime/TagProperties.h"
#include "Runtime/TranslationManipulator.h"
#include "Runtime/WorldRaycaster.h"
#include "Tables/MaterialData.h"
#include "tests/Runtime/TestKinds.h"

namespace Kelbo {
namespace {

using Engine::Vector2;
using Engine::Vector3;
using Engine::Vector3Int;
using testing::ElementsAre;

// One screen point is one unit of the ground; points left of 0 miss it.
class FlatBuilder final : public LevelBuilderBase {
 public:
  void Initialize(World&) override {}
  // Nothing has to be built, so the listeners are told before this returns.
  void Rebuild() override { NotifyRebuild(); }
  void Clear() override {}
  // A position and a size, not two corners: x goes from -2 to 2, y from -1 to 2 and z from -4 to
  // 4. The navigation test relies on these numbers.
  BoundsInt Bounds() const override { return {{-2, -1, -4}, {4, 3, 8}}; }
  const PieceSets& GetPieceSets() const override { return pieces; }
  int GetCell(Vector3Int) const override { return 0; }
  // Accepts whatever cell it gets and keeps the sequence, so a test sees both which cells a fill
  // set and in what order.
  bool SetCell(Vector3Int cell, int) override {
    filled.push_back(cell);
    return true;
  }
  // This and RaycastGrid give the answer of RaycastLevel, so a point means the same place
  // whichever of the three is asked.
  std::optional<Vector3> Raycast(Vector2 p, const WorldRaycaster& r) const override {
    return RaycastLevel(p, r);
  }
  std::optional<Vector3> RaycastGrid(Vector2 p, const WorldRaycaster& r) const override {
    return RaycastLevel(p, r);
  }
  std::optional<Vector3> RaycastLevel(Vector2 point, const WorldRaycaster&) const override {
    // The y of the screen becomes z on the ground: point (2, 1) gives (2, 0, 1).
    return point.x < 0 ? std::nullopt : std::optional(Vector3(point.x, 0, point.y));
  }
  std::unique_ptr<ITranslationManipulator> CreateTranslationManipulator(const WorldRaycaster&, Instance&,
                                                                        std::vector<Engine::Ref<Instance>>,
                                                                        bool) override {
    return nullptr;
  }
  void SetPaintModeActive(bool) override {}

  PieceSets pieces;
  std::vector<Vector3Int> filled;

 protected:
  // Rounds down, so (1.5, 0, 1.5) falls into the same cell as (1, 0, 1).
  Vector3Int CalculatePaintCell(Vector3 position) const override { return Vector3Int::Floor(position); }
  CellPair GetRange(Vector3Int a, Vector3Int b) const override {
    // Sorted for each axis by itself, as a drag may go up on one and down on another: from (2, 0,
    // 1) to (1, 0, 2) the range runs from (1, 0, 1) to (2, 0, 2).
    return {{std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)},
            {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)}};
  }
  Engine::Bounds GetFillBounds(Vector3Int low, Vector3Int high) const override {
    // The high cell is included, hence one more on each axis: the single cell (1, 0, 1) has the
    // box from (1, 0, 1) to (2, 1, 2).
    return Engine::Bounds::FromMinMax(Vector3(low), Vector3(high + Vector3Int::One));
  }
};

class PlaySceneTest : public ModelTest {
 protected:
  PlaySceneTest() {
    RegisterRuntime(app.assets);
    RegisterLevelTypes(app.assets);
  }

  Engine::SceneObject& Create(const char* name) { return app.scenes.Active().Create(name); }
  template <class T>
  T& Create(const char* name) {
    return Create(name).AddComponent<T>();
  }
  // A cube of one unit.
  Engine::SceneObject& Block(Vector3 position, int layer) {
    Engine::SceneObject& object = Create("Block");
    object.SetLayer(layer);
    object.transform.SetPosition(position);
    object.AddComponent<Engine::BoxCollider>();
    return object;
  }
  // Looks down from 10 units above the origin; 10 pixels are a unit.
  Engine::Camera& LookDown() {
    Engine::RenderWorld::Get().screenSize = {100, 100};
    auto& camera = Create<Engine::Camera>("Camera");
    // All rays go straight down, so the height of a thing doesn't shift it on the screen: pixel
    // (50, 50) is x 0, (70, 50) is x 2 and (30, 50) is x -2.
    camera.orthographic = true;
    camera.GetTransform().SetPosition({0, 10, 0});
    camera.GetTransform().SetEuler({90, 0, 0});
    return camera;
  }

  // Both members are initialised before the body of the constructor runs, so neither can count on
  // what is registered there.
  Engine::PhysicsWorld& physics = app.AddSystem<Engine::PhysicsWorld>(app);
  WorldRaycaster& raycaster = *app.assets.Get<WorldRaycaster>();
};

TEST_F(PlaySceneTest, FillsReachSoManyCells) {
  auto& builder = Create<FlatBuilder>("Builder");
  builder.SelectPiece(1);
  // The bound is how far the highest cell may lie from the lowest on an axis, which allows three
  // cells in a row. In the last preview x from 1 to 9 is cut to 1 to 3, so its box ends at 4.
  builder.maxFillBound = 2;
  // Both points fall into cell (1, 0, 1), and a fill of a single cell sets nothing.
  EXPECT_EQ(builder.OnFillEnd({1, 1}, {1.5f, 1.5f}, raycaster), 0) << "one cell";
  EXPECT_EQ(builder.OnFillEnd({1, 1}, {-1, 1}, raycaster), 0) << "a miss";
  // With an end that misses the ground there is no range, and the preview is the default box.
  EXPECT_EQ(builder.GetFillPreview({1, 1}, {-1, 1}, raycaster), Engine::Bounds());
  EXPECT_EQ(builder.OnFillEnd({2, 1}, {1, 2}, raycaster), 4);
  EXPECT_THAT(builder.filled, ElementsAre(Vector3Int(1, 0, 1), Vector3Int(1, 0, 2), Vector3Int(2, 0, 1),
                                          Vector3Int(2, 0, 2)));
  // Cut from the lowest corner on.
  EXPECT_EQ(builder.GetFillPreview({9, 9}, {1, 9}, raycaster),
            Engine::Bounds::FromMinMax({1, 0, 9}, {4, 1, 10}));
}

TEST_F(PlaySceneTest, RaysFindTheLevelOrThePlaneBehindIt) {
  LookDown();
  Block({0, 0, 0}, LayerData::Terrain);
  Block({2, 0, 0}, LayerData::Instances);
  raycaster.UpdateVoidPlaneSettings(PlaneDirection::Up, 2);  // at height -2

  // The cube reaches half a unit from its centre, so its top is at 0.5.
  EXPECT_EQ(raycaster.RaycastLevel(Vector2(50, 50))->position.y, 0.5f);
  EXPECT_FALSE(raycaster.RaycastLevel(Vector2(70, 50)));
  // RaycastFilterLevel gives the terrain where the ray meets it, nothing where an instance is in
  // the way, and otherwise the point on the void plane.
  EXPECT_EQ(raycaster.RaycastFilterLevel({50, 50})->y, 0.5f);
  EXPECT_FALSE(raycaster.RaycastFilterLevel({70, 50})) << "an instance stands there";
  EXPECT_NEAR(raycaster.RaycastFilterLevel({30, 50})->y, -2, 1e-4f);

  const Engine::Ray down({0, 5, 0}, Vector3::Down);
  EXPECT_EQ(raycaster.RaycastLevelOrVoid(down)->position.y, 0.5f);
  // The distance counts against the direction: 2 put the upward plane at height -2, and -1 puts it
  // at height 1. There it lies above the top of the cube, so a ray from height 5 meets the plane
  // first.
  raycaster.UpdateVoidPlaneSettings(PlaneDirection::Up, -1);
  EXPECT_EQ(raycaster.RaycastLevelOrVoid(down)->position.y, 1);
  // The plane lies behind it, or beside it.
  EXPECT_FALSE(raycaster.RaycastLevelOrVoid(Engine::Ray({5, 0, 0}, Vector3::Down)));
  EXPECT_FALSE(raycaster.RaycastLevelOrVoid(Engine::Ray({5, 0, 0}, Vector3::Right)));

  // A WorldRay ends at its second point. The one to height 0 passes the top of the cube at 0.5,
  // the one to height 1 stops half a unit above it.
  EXPECT_TRUE(raycaster.RaycastLevel(WorldRay({0, 5, 0}, {0, 0, 0})));
  EXPECT_FALSE(raycaster.RaycastLevel(WorldRay({0, 5, 0}, {0, 1, 0}))) << "too short";
  EXPECT_FALSE(raycaster.RaycastLevel(WorldRay({0, 5, 0}, {0, 5, 0}))) << "no direction";
}

TEST_F(PlaySceneTest, RaysFindInstances) {
  LookDown();
  const auto place = [&](Vector3 position, const std::shared_ptr<Entity>& entity) {
    Instance& instance = Place(entity);
    instance.SetPosition(position);
    // One collider for itself, one for a part of it.
    for (Engine::SceneObject* object : {&instance.Object(), &instance.Object().AddChild("Part")}) {
      object->AddComponent<Engine::BoxCollider>();
      // The detector ties a collider to its instance. The lone block below has none, so a hit on
      // it is no hit on an instance.
      object->AddComponent<InstanceCollisionDetector>().instance = &instance;
    }
    instance.Object().SetLayer(LayerData::Instances);
    return &instance;
  };
  // A clone, so that the tags stay off the prototype from which the upper instance is placed.
  const auto tagged = prototype->Clone();
  const auto tags = app.assets.Declare<PropertyTags>("Tags");
  IParameter& value = *tagged->AddProperty(tags).ParametersValues().front();
  value.SetValue(Tags::Parse("enemy"));
  Instance* upper = place({0, 3, 0}, prototype);
  Instance* lower = place({0, 0, 0}, tagged);
  Block({0, 6, 0}, LayerData::Instances);  // belongs to none

  // Starts at height 5, below the lone block at 6, and so meets only the instances. Rays from the
  // camera start at 10 and meet that block first.
  const WorldRay ray({0, 5, 0}, {0, -5, 0});
  EXPECT_EQ(raycaster.RaycastInstances(ray).instance, upper);
  EXPECT_EQ(raycaster.RaycastInstances(ray).hitLocation.y, 3.5f);
  // Two colliders for each of the two instances: hits are not merged by instance.
  EXPECT_EQ(raycaster.RaycastAllInstances(ray).size(), 4u);
  // The upper instance is in the way but lacks the tag, so the search goes on to the lower one.
  EXPECT_EQ(raycaster.RaycastTaggedInstances(ray, *Tags::Parse("enemy")).instance, lower);
  EXPECT_EQ(raycaster.RaycastTaggedInstances(ray, *Tags::Parse("!enemy")).instance, upper);
  EXPECT_FALSE(raycaster.RaycastTaggedInstances(ray, *Tags::Parse("friend")).hit);
  EXPECT_FALSE(raycaster.RaycastInstances(WorldRay({0, 5, 0}, {0, 4, 0})).hit) << "too short";

  EXPECT_FALSE(raycaster.RayOrSphereCastInstances({50, 50})) << "what it hits first is no instance";
  place({3, 0, 0}, prototype);
  // Pixel 80 is x 3, the middle of the new instance, whose edge is at 3.5. Pixel 87 is x 3.7,
  // where a thin ray would miss by 0.2 and the sphere still touches it. At pixel 95 the gap is a
  // whole unit, which is too much.
  EXPECT_EQ(raycaster.RayOrSphereCastInstances({80, 50})->position.y, 0.5f);
  EXPECT_TRUE(raycaster.RayOrSphereCastInstances({87, 50})) << "near it";
  EXPECT_FALSE(raycaster.RayOrSphereCastInstances({95, 50}));
  // Unlike the single cast, this one passes over the block that belongs to no instance.
  EXPECT_EQ(raycaster.RayOrSphereCastAllInstances({50, 50}).front(), upper);
}

TEST_F(PlaySceneTest, EachDirectionOfThePaintPlaneHasItsDistance) {
  PaintPlaneState& plane = *app.assets.Get<PaintPlaneState>();
  int updates = 0;
  plane.onPlaneUpdated.Add([&] { ++updates; });
  // This call and the next set what is already there, and so raise no update.
  plane.SetPlaneDistance(0);
  plane.SetPlaneDirection(PlaneDirection::Up);
  EXPECT_EQ(updates, 0);
  // The three updates are this step, the change to the right and the change back. The last one
  // brings back the -1 that was kept for Up, while Right still had its 0.
  plane.DecrementDistance();
  plane.SetPlaneDirection(PlaneDirection::Right);
  EXPECT_EQ(plane.CurrentDistance(), 0);
  plane.SetPlaneDirection(PlaneDirection::Up);
  EXPECT_EQ(updates, 3);
  // The raycaster follows the paint plane without a call from the test: distance -1 upwards is
  // height 1.
  EXPECT_EQ(raycaster.voidPlane.ClosestPoint({}), Vector3(0, 1, 0));
}

TEST_F(PlaySceneTest, OthersMoveAlongWithTheDraggedInstance) {
  LookDown();
  Instance& dragged = Place(prototype);
  Instance& other = Place(prototype);
  dragged.SetPosition({1, 3, 1});
  other.SetPosition({-2, 0, 0});
  // The last argument decides whether the others come along.
  TranslationManipulator alone(raycaster, dragged, {&other}, false);
  EXPECT_TRUE(alone.ProcessGesture({.type = InputGesture::Press, .position = {50, 50}}).empty());
  // Pixel (50, 50) is the origin. The instance follows the pointer in x and z and keeps its height
  // of 3.
  EXPECT_EQ(alone.ProcessGesture({.type = InputGesture::Drag, .position = {50, 50}}).size(), 1u);
  EXPECT_NEAR((dragged.GetInstanceTransform().Position() - Vector3(0, 3, 0)).Length(), 0, 1e-4f);
  // Made after the first drag, so the dragged instance now starts from (0, 3, 0). Pixel 60 is x 1,
  // a shift of 1, which takes the other from -2 to -1.
  TranslationManipulator all(raycaster, dragged, {&other}, true);
  EXPECT_THAT(all.ProcessGesture({.type = InputGesture::Drag, .position = {60, 50}}),
              ElementsAre(&other, &dragged));
  EXPECT_NEAR((other.GetInstanceTransform().Position() - Vector3(-1, 0, 0)).Length(), 0, 1e-4f);
}

TEST_F(PlaySceneTest, WhatIsDraggedStandsOnTheGroundThere) {
  LookDown();
  auto& terrain = Create<Engine::BoxCollider>("Hill");
  terrain.Object().SetLayer(LayerData::Terrain);
  terrain.SetSize({20, 4, 20});
  terrain.SetCenter({10, 0, 0});  // its top at 2, from the middle to the right
  Instance& dragged = Place(prototype);
  for (const float lift : {-0.5f, 0.0f, 3.0f}) {
    // Starts at x -1, beside the hill, and is dragged to x 1, where the ground is at 2. A height
    // above the ground is carried along, so 3 becomes 5; one below it is not, so -0.5 ends at 2.
    dragged.SetPosition({-1, lift, 0});
    TranslationManipulator hand(raycaster, dragged, {}, false);
    hand.ProcessGesture({.type = InputGesture::Drag, .position = {60, 50}});
    EXPECT_NEAR(dragged.GetInstanceTransform().Position().y, 2 + std::max(lift, 0.0f), 1e-3f);
  }
}

TEST_F(PlaySceneTest, LinesShowForOneFrame) {
  auto& lines = Create<BatchedLineRenderer>("Lines");
  // Counts only enabled renderers, so one that is merely kept for later use is no line.
  const auto shown = [&] {
    int count = 0;
    for (auto* line : lines.Object().AllInChildren<Engine::LineRenderer>()) count += line->IsEnabled();
    return count;
  };
  // The first of these has no length, and it is counted too.
  for (int i = 0; i < 17; ++i) lines.AddLine(WorldRay({}, {0, float(i), 0}));
  app.RunFrame();
  EXPECT_EQ(shown(), 17);
  lines.AddLine({{1, 0, 0}, {0, 1, 0}, Engine::Color::White, 0.5f});
  app.RunFrame();
  EXPECT_EQ(shown(), 1);
  EXPECT_EQ(lines.Object().GetInChildren<Engine::LineRenderer>()->points[0], Vector3(1, 0, 0));
  app.RunFrame();
  EXPECT_EQ(shown(), 0);
}

TEST_F(PlaySceneTest, NavigationIsRebuiltOnceAFrameAroundTheLevel) {
  app.AddSystem<Engine::NavigationWorld>();
  auto& rooms = Create<RoomManager>("Rooms");
  auto& rebuilder = Create<NavigationRebuilder>("Navigation");
  rebuilder.surface = &rebuilder.Object().AddComponent<Engine::NavigationSurface>();
  rebuilder.roomManager = &rooms;
  int rebuilds = 0;
  rebuilder.onRebuild.Add([&] { ++rebuilds; });
  rebuilder.RequestNavigationRebuild();
  app.RunFrame();
  EXPECT_EQ(rebuilds, 0) << "no level yet";

  rooms.defaultLevelBuilder = &Create<FlatBuilder>("Builder");
  VoxelLevelData level;
  // The strings have to agree: the level goes into the library under this guid, and the world data
  // below refers to it by the same one.
  level.guid = "level";
  level.typeGuid = VoxelConversionStatics::VoxelLevelTypeGuid;
  library.AddCustomRuntime(rooms.CreateLevel(level, library));
  WorldData world;
  world.levelGuid = "level";
  rooms.CreateWorlds({world});
  rooms.ReadFrom({world}, library, "");
  // While this is off, no frame rebuilds, although a world has just been read.
  rebuilder.SetRebuildEnabled(false);
  app.RunFrame();
  EXPECT_EQ(rebuilds, 0);
  rebuilder.SetRebuildEnabled(true);
  rebuilder.RequestNavigationRebuild();
  app.RunFrames(2);
  EXPECT_EQ(rebuilds, 1);
  // The bounds of the builder go from height -1 to 2. The surface reaches 4 further up, from -1 to
  // 6, which gives the height of 7 and the centre at 2.5.
  EXPECT_EQ(rebuilder.surface->center, Vector3(0, 2.5f, 0));
  EXPECT_EQ(rebuilder.surface->size, Vector3(4, 7, 8));
}

TEST_F(PlaySceneTest, ThePresetRulesTheCamera) {
  auto& cameras = Create<CameraManager>("Cameras");
  auto& eye = Create<Engine::Camera>("Eye");
  cameras.cameraMain = &eye;
  for (auto& rig : cameras.rigs) rig = &Create<Engine::CameraRig>("Rig");
  auto& topDown = *cameras.rigs[size_t(CameraType::TopDown)];
  topDown.framing.emplace();
  // The distances for the near end, zoom 0 and the far end. Zoom -17.5 is halfway from 20 to 10,
  // so 15, and 17.5 is halfway from 20 to 40, so 30. Zooms beyond the range, such as -50 and 99,
  // stop at its ends.
  cameras.parameters[size_t(CameraType::TopDown)].cameraDistance = {10, 20, 40};
  app.RunFrame();
  EXPECT_FALSE(eye.IsEnabled());
  EXPECT_FALSE(topDown.IsLive());

  cameras.SetCameraEnabled(true);
  cameras.SetCameraType(CameraType::TopDown);
  cameras.SetCameraOrthographic(true);
  // The setters alone don't switch the rig; UpdateFromSettings applies them.
  EXPECT_FALSE(topDown.IsLive());
  for (const auto& [zoom, distance] :
       std::map<float, float>{{-50, 10}, {-17.5f, 15}, {0, 20}, {17.5f, 30}, {99, 40}}) {
    cameras.SetCameraZoom(zoom);
    cameras.UpdateFromSettings();
    EXPECT_FLOAT_EQ(topDown.framing->distance, distance);
  }
  EXPECT_TRUE(topDown.IsLive());
  EXPECT_FALSE(cameras.rigs[0]->IsLive());
  EXPECT_TRUE(eye.orthographic);

  // Half a second is exactly two frames of 0.25: the shake still holds after them and is gone with
  // the next frame.
  cameras.SetShake(0.5f, 3, 2);
  app.RunFrames(2, 0.25f);
  EXPECT_EQ(topDown.noise->amplitudeGain, 3);
  app.RunFrame();
  EXPECT_EQ(topDown.noise->amplitudeGain, 0);
  // A negative duration doesn't run out: after 2.25 seconds the camera still shakes.
  cameras.SetShake(-1, 3, 2);
  app.RunFrames(9, 0.25f);
  EXPECT_EQ(topDown.noise->amplitudeGain, 3);
}

TEST_F(PlaySceneTest, ScreenEffectsRunByTheTimeOfTheGame) {
  auto& controller = Create<GameController>("Game");
  auto& manager = Create<ScreenEffectsManager>("Effects");
  manager.game = &controller;
  manager.overlayContainer = &Create("Overlays");
  const auto make = [&](const char* guid, float duration) {
    auto asset = app.assets.Declare<ScreenEffectAsset>(guid);
    asset->guid = guid;
    asset->effectTemplate = std::make_shared<Engine::Template>(guid, [=](Engine::SceneObject& object) {
      object.AddComponent<ScreenEffectSpeedlines>().duration = duration;
    });
    return asset;
  };
  // Runs a frame first, since effects that are over are removed there.
  const auto running = [&] {
    app.RunFrame();
    std::vector<float> starts;
    for (auto* effect : manager.overlayContainer->AllInChildren<ScreenEffect>())
      starts.push_back(effect->StartTime());
    return starts;
  };
  // A duration of 0 means that the effect doesn't end by itself.
  const auto lines = make("lines", 10), endless = make("endless", 0);
  const Engine::ScreenPass& pass = *Engine::RenderWorld::Get().FindScreenPass("AnimeSpeedLines");
  float& time = controller.GetGame().elapsedTime;
  manager.ApplyEffect(*lines);
  time = 4;
  // At 4 of its 10 seconds, a second application leaves the running effect alone. At 6 it starts
  // anew instead, and there is still just one of its kind.
  manager.ApplyEffect(*lines);
  EXPECT_THAT(running(), ElementsAre(0));
  time = 6;
  manager.ApplyEffect(*lines);
  manager.ApplyEffect(*endless);
  EXPECT_THAT(running(), ElementsAre(6, 6));
  EXPECT_TRUE(pass.enabled);
  // The lines began at 6 and lasted until 16, so at 17 just the endless effect is left.
  time = 17;
  EXPECT_THAT(running(), ElementsAre(6));
  manager.ApplyEffect(*lines);
  EXPECT_THAT(running(), ElementsAre(6, 17));
  manager.Clear();
  EXPECT_THAT(running(), ElementsAre());
  EXPECT_FALSE(pass.enabled);
}

TEST_F(PlaySceneTest, LooksOfWorldsAreReady) {
  RegisterWorldLooks(app.assets);
  library.Initialize();
  auto& effects = Create<CameraEffects>("Room");
  auto& world = Engine::RenderWorld::Get();
  const Engine::Color color(0.8f, 0.4f, 0.2f);
  for (const CameraFilterPreset& preset : effects.filterPresets->presets) {
    effects.ApplyEffect({.filter = preset.guid});
    EXPECT_NE(Engine::Grade(world, color), color) << preset.name;
  }
  // An unknown filter counts as none: the filter of the last preset has to be gone, or the red
  // below would not be exactly half.
  effects.ApplyEffect({.filter = "gone"});
  effects.ApplyColorAdjustments({.postExposure = -1});
  // Exposure works in powers of two, so -1 halves 0.8 to 0.4.
  EXPECT_FLOAT_EQ(Engine::Grade(world, color).r, 0.4f);
  effects.ClearColorAdjustments();
  EXPECT_EQ(Engine::Grade(world, color), color);

  auto& horizon = Create<HorizonBuilder>("Horizon");
  horizon.renderer = &horizon.Object().AddComponent<Engine::MeshRenderer>();
  horizon.Rebuild({app.assets.Get<MaterialData>("horizon/grass"), -3});
  EXPECT_TRUE(horizon.renderer->IsEnabled());
  EXPECT_EQ(horizon.GetTransform().Position().y, -3);
  const auto shadows = [&] { return horizon.renderer->materials[0]->values.GetFloat("_Shadows", 1); };
  EXPECT_EQ(shadows(), 1);
  horizon.Rebuild({app.assets.Get<MaterialData>("horizon/grass"), -20});
  EXPECT_EQ(shadows(), 0) << "islands in the air are too far away";
  horizon.Rebuild({app.assets.Get<MaterialData>("horizon/none"), -3});
  EXPECT_FALSE(horizon.renderer->IsEnabled());

  auto& controller = Create<GameController>("Game");
  auto& manager = Create<ScreenEffectsManager>("Effects");
  manager.game = &controller;
  manager.overlayContainer = &Engine::Ui::Screen(app.scenes.Active(), "Overlays").Object();
  const auto& all = app.assets.Get<ScreenEffectsLibrary>()->effects;
  for (const auto& effect : all) manager.ApplyEffect(*effect);
  // No frame has run since the effects were applied, so each one in the library has to be there
  // once.
  EXPECT_EQ(manager.overlayContainer->AllInChildren<ScreenEffect>().size(), all.size());
  // The check below holds only as long as no effect in the library is endless or lasts longer than
  // this minute.
  controller.GetGame().elapsedTime = 60;
  app.RunFrame();
  EXPECT_TRUE(manager.overlayContainer->AllInChildren<ScreenEffect>().empty());
}

}  // namespace
}  // namespace Kelbo
