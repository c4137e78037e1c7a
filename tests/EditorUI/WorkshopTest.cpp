#include <gmock/gmock.h>

#include "Behaviours/ContentKinds.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/LegacyCombat.h"
#include "Behaviours/LegacyPhysics.h"
#include "Behaviours/SkinKinds.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataDbCommon.h"
#include "Database/GameDataLoader.h"
#include "Database/ThumbnailCache.h"
#include "Editor/EditorLoader.h"
#include "Editor/EditorLoaderActions.h"
#include "Editor/VectorInput.h"
#include "EditorUI/Workshop/WorkshopCameraManager.h"
#include "EditorUI/Workshop/WorkshopPanel.h"
#include "EditorUI/Workshop/WorkshopStage.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Json.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CreationState.h"
#include "Foundation/Scenes.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Runtime/Entity.h"
#include "Runtime/GameController.h"
#include "Runtime/Model.h"
#include "Runtime/ModelFactory.h"
#include "Runtime/PlayObjects.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Runtime/ShapeInstance.h"
#include "Runtime/Stage.h"
#include "Runtime/World.h"
#include "Scenes/Catalogue.h"
#include "Storage/GameData.h"
#include "Tables/ColorLibrary.h"
#include "Widgets/ToggleStrip.h"
#include "tests/Services/TestHost.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Services::StorePath;

using Engine::SceneObject;
using Engine::Vector2;
using Engine::Vector3;

// An edited game whose only thing shows a model; the player builds it.
class WorkshopTest : public Services::ServiceTest {
 protected:
  WorkshopTest()
      : host(Services::ServiceHost::AddTo(app, {folder.string()})),
        fingers((AddPlatform(app, true), app.System<Engine::Input>())) {
    StartRuntime(app);
    Scenes::DeclareAll(app);
    app.scenes.Declare("Game", [this](Engine::Scene& scene) {
      game = PlayObjects::Add(scene);
      scene.Create("Actions").AddComponent<EditorLoaderActionHandler>().stage = game.stage;
    });
    app.scenes.Load("Game").Detach();
    app.RunFrame();
    SignIn();
    OpenGame();
  }

  // The player's own draft.
  void OpenGame() {
    const GameData draft = GameDataDbCommon::CreateGameDraft(app.assets.Get<CurrentUser>()->user.guid, "");
    WriteOnlyTransaction batch;
    GameDataDbCommon::SaveGameDataToDb(batch, draft, "drafts");
    Wait(batch.CommitAsync());
    app.assets.Get<CurrentGame>()->Open({draft.guid, "drafts"});
  }

  void SignIn() {
    UserData user;
    user.guid = Wait(host.accounts.SignInAnonymously()).id;
    app.assets.Get<CurrentUser>()->Initialize(user, true);
  }

  std::shared_ptr<Model> AddModel() {
    auto model = std::make_shared<Model>();
    model->guid = Engine::NewGuid();
    Library().AddCustomRuntime(model);
    return model;
  }
  // As the editor does it where a model is chosen.
  std::shared_ptr<Model> Open(const std::string& guid = "") {
    const std::string opened = OpenWorkshop(guid);
    EXPECT_TRUE(RunUntil([&] { return IsOpen(); }));
    Settle();
    return Library().GetRuntime<Model>(opened);
  }
  bool IsOpen() const { return app.scenes.Find(Scenes::Workshop) != nullptr; }
  void Settle(float seconds = 0.5f) {
    for (float time = 0; time < seconds; time += 1 / 60.0f) app.RunFrame(1 / 60.0f);
  }

  RuntimeLibrary& Library() { return *app.assets.Get<RuntimeLibrary>(); }
  template <class T>
  T& Find() {
    return *app.scenes.FindFirst<T>();
  }
  WorkshopStage& Stage() { return Find<WorkshopStage>(); }
  const std::vector<std::shared_ptr<Shape>>& Shapes() { return Stage().GetModel()->Shapes(); }

  Vector2 PlaceOf(std::string_view name) {
    for (const auto* element : app.scenes.FindAll<Engine::RectTransform>())
      if (element->Object().name == name) return element->ScreenCenter();
    throw Engine::MissingKeyError(std::string(name));
  }
  Vector2 PlaceOfText(std::string_view text) {
    for (const auto* label : app.scenes.FindAll<Engine::Label>())
      if (label->Text() == text) return Engine::RectTransform::Of(label->Object())->ScreenCenter();
    throw Engine::MissingKeyError(std::string(text));
  }
  Vector2 OnScreen(Vector3 point) { return Stage().mainCamera->WorldToScreen(point).XY(); }
  void Tap(Vector2 point) {
    fingers.Wait(0.5f).Tap(point).Finish();
    Settle(0.1f);
  }
  void Drag(Vector2 from, Vector2 to) {
    fingers.Wait(0.5f).Down(1, from);
    for (float part = 0.1f; part < 1.05f; part += 0.1f)
      fingers.Wait(0.03f).Move(1, Vector2::Lerp(from, to, part));
    fingers.Wait(0.1f).Up(1).Finish();
    Settle(0.1f);
  }
  void AddShape(std::string_view name, Vector3 place) { Drag(PlaceOf(name), OnScreen(place)); }
  // The bin is there while something can be dropped.
  void ThrowAway(const Shape& shape) {
    for (const auto* each : app.scenes.FindAll<Engine::RectTransform>(true))
      if (each->Object().name == "Bin") return Drag(OnScreen(shape.position), each->ScreenCenter());
  }

  Services::ServiceHost& host;
  Engine::ScriptedInput fingers;
  PlayObjects game;
};

TEST_F(WorkshopTest, AModelOfTenShapesReachesTheGameAndOtherPlayers) {
  const auto model = AddModel();
  auto entity = Entity::Create();
  entity->guid = entity->entityName = "Robot";
  entity->AddProperty(app.assets.Get<SkinPropertyModel>());
  entity->AddProperty(app.assets.Get<PropertyModel>());
  Library().entities.AddEntity(entity);
  for (const auto& value : entity->GetPropertyState<PropertyModel>()->ParametersValues())
    if (value->Name() == "Model") value->SetValue(RuleValue::Create(model->guid));
  Instance& placed = game.stage->CreateInstance(entity, Vector3());

  const auto shownShapes = [&] { return placed.Object().AllInChildren<IResizable>().size(); };
  EXPECT_EQ(shownShapes(), 0u);

  Open(model->guid);
  const char* names[] = {"Box", "Ball", "Pill", "Slab", "Cone"};
  for (int i = 0; i < 10; ++i) AddShape(names[i % 5], {float(i % 4) - 1.5f, float(i / 4), 0});
  ASSERT_EQ(Shapes().size(), 10u);
  EXPECT_EQ(Shapes()[5]->position, Vector3(-0.5f, 1, 0));
  // An hour's work is safe before it is done.
  const StorePath draft{"drafts", app.assets.Get<CurrentGame>()->Guid(), "models", model->guid};
  const auto stored = [&] { return Wait(host.documents.Get(draft)).Find("shapes")->AsList().size(); };
  Tap(PlaceOfText("Save"));
  const auto saysSo = [&] {
    const auto labels = app.scenes.FindAll<Engine::Label>();
    return std::ranges::any_of(labels, [](auto* each) { return each->Text() == "Your model is saved."; });
  };
  EXPECT_TRUE(RunUntil(saysSo));
  EXPECT_EQ(stored(), 10u);
  Drag(OnScreen(Shapes()[9]->position), OnScreen(Shapes()[9]->position + Vector3(0, 1, 0)));
  EXPECT_FALSE(saysSo()) << "no longer";
  AddShape("Box", {0, 3, 0});
  Tap(PlaceOf("Leave"));
  Tap(PlaceOfText("Throw the changes away"));
  ASSERT_TRUE(RunUntil([&] { return !IsOpen(); }));
  Settle(0.1f);
  EXPECT_EQ(shownShapes(), 10u) << "the game shows it at once";
  EXPECT_TRUE(app.assets.Get<ThumbnailCache>()->TryGetThumbnail(model->guid));
  EXPECT_EQ(stored(), 10u);

  // Somebody else finds it and makes a model of their own out of it.
  host.accounts.SignOut();
  SignIn();
  OpenGame();
  const auto other = Open();
  Tap(PlaceOf("Library button"));
  auto& library = Find<WorkshopLibrary>();
  ASSERT_TRUE(RunUntil([&] { return !Find<ToggleStrip>().Buttons().empty(); }));
  Settle();
  EXPECT_THAT(ScreenCheck(app, "workshop-models").InAllShapes(), testing::IsEmpty());
  Tap(PlaceOf("Tile"));
  EXPECT_FALSE(library.Object().IsActive());
  ASSERT_EQ(Shapes().size(), 10u);
  EXPECT_NE(Shapes()[0]->guid, model->Shapes()[0]->guid);
  EXPECT_EQ(Shapes()[5]->position, Vector3(-0.5f, 1, 0));
  EXPECT_EQ(Stage().GetModel(), other);
  Tap(PlaceOfText("Done"));
  ASSERT_TRUE(RunUntil([&] { return !IsOpen(); }));

  // A remixed game has the models of the first one. Changed, they stand beside those.
  const auto sizeOf = [&](const std::string& guid) {
    return Wait(host.documents.Get(StorePath{"models", guid})).Find("shapes")->AsList().size();
  };
  for (size_t count = 11; count < 13; ++count) {
    Open(model->guid);
    AddShape("Box", {0, 3, 0});
    Tap(PlaceOfText("Done"));
    ASSERT_TRUE(RunUntil([&] { return !IsOpen(); }));
    EXPECT_EQ(sizeOf(model->guid), 10u);
    EXPECT_EQ(sizeOf(RuntimeBase::DeriveGuid(model->guid, app.assets.Get<CurrentUser>()->user.guid)), count);
  }
}

TEST_F(WorkshopTest, FingersMoveTurnResizeColourCopyAndDeleteShapes) {
  Open();
  AddShape("Box", {0, 1, 0});
  const auto box = Shapes().at(0);
  ASSERT_EQ(Stage().Selected()->GetShape(), box) << "what is new is selected";
  EXPECT_EQ(Stage().GetShapeInstance(*box), Stage().Selected());
  EXPECT_EQ(Stage().GetShapeInstance(Shape()), nullptr);
  const auto expect = [&](Vector3 position, Vector3 size) {
    EXPECT_EQ(box->position, position);
    EXPECT_EQ(box->size, size);
  };
  Drag(OnScreen({0, 1, 0}), OnScreen({1.1f, 0.6f, 0}));
  expect({1, 0.5f, 0}, {1, 1, 1});
  Tap(PlaceOf("Numbers button"));
  Drag(OnScreen({1, 0.5f, 0}), OnScreen({2, 0.5f, 0}));
  EXPECT_EQ(Find<VectorInput>().fields[0]->Text(), "2") << "the exact number";
  Drag(OnScreen({2, 0.5f, 0}), OnScreen({1, 0.5f, 0}));
  Tap(PlaceOf("Numbers button"));
  // Nobody would find it behind the palette.
  Drag(OnScreen({1, 0.5f, 0}), PlaceOf("Ball"));
  expect({1, 0.5f, 0}, {1, 1, 1});
  Drag(PlaceOf("Ball"), PlaceOf("Cone"));
  ASSERT_EQ(Shapes().size(), 1u);
  Tap(OnScreen({1, 0.5f, 0}));

  // Its right side; the left one stays.
  Drag(OnScreen({1.5f, 0.5f, 0}), OnScreen({2.6f, 0.5f, 0}));
  expect({1.5f, 0.5f, 0}, {2, 1, 1});
  // Held by its other end, it is still seen when the finger is over the palette.
  Drag(OnScreen({0.8f, 0.5f, 0}), OnScreen({-4.95f, 0.5f, 0}));
  expect({-4.25f, 0.5f, 0}, {2, 1, 1});
  Drag(OnScreen({-4.25f, 0.5f, 0}), OnScreen({1.5f, 0.5f, 0}));
  expect({1.5f, 0.5f, 0}, {2, 1, 1});

  fingers.Wait(0.5f).Pinch(OnScreen({0, 2, 0}), 200, 200, 0.5f, 47).Finish();
  EXPECT_EQ(std::lround(box->rotation.z), 45);
  const float zoom = Find<WorkshopCameraManager>().Zoom();

  // Wherever it is dropped on the shape, also beside its middle, where the handles are.
  Tap(PlaceOfText("Colours"));
  for (float x = -0.9f; x < 1; x += 0.3f)
    for (float y = -0.4f; y < 0.5f; y += 0.2f) {
      Tap(PlaceOf("Red"));
      Drag(PlaceOf("Teal"), OnScreen(Stage().Selected()->GetShapeTransform().MultiplyPoint({x, y, 0})));
      EXPECT_EQ(box->color->displayName, "Teal") << x << " " << y;
    }
  Tap(PlaceOf("Red"));
  EXPECT_EQ(box->color->displayName, "Red");

  fingers.Wait(0.5f).Tap(OnScreen(box->position)).Wait(0.1f).Tap(OnScreen(box->position)).Finish();
  Settle(0.1f);
  ASSERT_EQ(Shapes().size(), 2u);
  EXPECT_EQ(Stage().Selected()->GetShape(), Shapes()[1]);
  EXPECT_EQ(Shapes()[1]->position, box->position + Vector3(0.5f, 0.5f, 0));

  ThrowAway(*Shapes()[1]);
  ASSERT_EQ(Shapes().size(), 1u);
  EXPECT_FALSE(Stage().Selected());
  for (const Vector3& place : {box->position, Vector3(-2, 1, 0)}) {
    fingers.Wait(0.5f).Down(1, OnScreen(place)).Wait(0.7f).Up(1).Finish();
    EXPECT_EQ(Stage().Selected() != nullptr, place == box->position) << "however long one presses";
  }

  // Without a selected shape fingers move the view.
  Drag(OnScreen({-2, 1, 0}), OnScreen({-1, 1, 0}));
  EXPECT_NEAR(Find<WorkshopCameraManager>().ActiveView()->GetTransform().Position().x, -1, 0.2f);
  fingers.Wait(0.5f).Pinch(OnScreen({-1, 2, 0}), 100, 200).Finish();
  EXPECT_LT(Find<WorkshopCameraManager>().Zoom(), zoom * 0.7f);
  Tap(PlaceOfText("Side"));
  Tap(PlaceOfText("Front"));
  EXPECT_EQ(Find<WorkshopCameraManager>().Zoom(), zoom) << "each view begins anew";
}

TEST_F(WorkshopTest, OnlyTheLastWayToAnotherViewFinishes) {
  Open();
  auto& cameras = Find<WorkshopCameraManager>();
  std::string told;
  const Engine::Trackable listener;
  cameras.onTransitionStarted.Add(listener, [&] { told += "<"; });
  cameras.onTransitionFinished.Add(listener, [&] { told += ">"; });
  cameras.SetViewActive(WorkshopCameraManager::ViewType::Side);
  Settle(0.2f);
  cameras.SetViewActive(WorkshopCameraManager::ViewType::Top);
  Settle(0.2f);
  EXPECT_EQ(told, "<<");
  Settle();
  EXPECT_EQ(told, "<<>");
}

TEST_F(WorkshopTest, LeavingInTheMiddleHarmsNothing) {
  const auto model = Open();
  AddShape("Cone", {0, 1, 0});
  Tap(PlaceOfText("Done"));
  ASSERT_TRUE(RunUntil([&] { return !IsOpen(); }));

  Open(model->guid);
  Tap(OnScreen({0, 1, 0}));
  Drag(OnScreen({0, 1, 0}), OnScreen({0, 2, 0}));
  Drag(OnScreen({0.5f, 2, 0}), OnScreen({1.4f, 2, 0}));
  ASSERT_EQ(model->Shapes()[0]->size.x, 2);
  ThrowAway(*model->Shapes()[0]);
  ASSERT_TRUE(model->Shapes().empty());
  AddShape("Box", {0, 1, 0});
  Tap(PlaceOf("Leave"));
  Tap(PlaceOfText("Throw the changes away"));
  ASSERT_TRUE(RunUntil([&] { return !IsOpen(); }));
  ASSERT_EQ(model->Shapes().size(), 1u);
  EXPECT_EQ(model->Shapes()[0]->position, Vector3(0, 1, 0));
  SceneObject& shown = app.scenes.Active().Create("Shown");
  ModelFactory::Render(*model, shown);
  EXPECT_NEAR(shown.GetInChildren<Engine::MeshRenderer>()->mesh->GetBounds().extents.x, 0.5f, 0.1f);
}

// Documents by GUID.
std::map<std::string, std::string> ToTexts(const GameDataStore& content) {
  std::map<std::string, std::string> texts;
  const auto add = [&](const auto& records) {
    for (const auto& record : records)
      texts[record.guid] = Engine::Json::Write(Engine::ToValue(record), true);
  };
  add(content.entities);
  add(content.models);
  add(content.rules);
  return texts;
}

TEST_F(WorkshopTest, AStoredGameWithAModelAndOlderKindsPlaysAndIsSavedUnchanged) {
  constexpr auto starGarden = "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01";
  CurrentGame& current = *app.assets.Get<CurrentGame>();
  const auto play = [&]() -> GameController& {
    app.scenes.Load(Scenes::Play).Detach();
    app.RunFrame();
    EXPECT_TRUE(RunUntil([&] { return Find<GameController>().IsRunning(); }));
    return Find<GameController>();
  };
  current.Open({starGarden, "public"});
  GameController& controller = play();
  World& world = *controller.roomManager->CurrentWorld();

  const auto model = AddModel();
  for (const auto& type : Library().GetRuntimes<ShapeType>()) {
    auto shape = std::make_shared<Shape>();
    shape->guid = Engine::NewGuid();
    shape->shapeType = type;
    shape->color = Library().colorLibrary->colors[3];
    shape->size = type->defaultSize;
    shape->scale = Vector3::One;
    model->AddShape(shape);
  }
  const auto place = [&](std::vector<std::shared_ptr<Property>> kinds) {
    const auto entity = Library().entities.begin()->second->Clone("Older");
    while (!entity->Properties().empty()) entity->RemoveProperty(*entity->Properties().back());
    for (const auto& kind : kinds) entity->AddProperty(kind);
    for (const auto& state : entity->Properties())
      for (const auto& value : state->ParametersValues())
        if (value->Name() == "Model") value->SetValue(RuleValue::Create(model->guid));
    Library().entities.AddEntity(entity);
    world.AddOrUpdateInfo(controller.stage->CreateInstance(entity, Vector3(2, 3, 2)));
  };
  const auto skin = app.assets.Get<SkinPropertyModel>();
  const auto shown = app.assets.Get<PropertyModel>();
  const auto collisions = app.assets.Get<CollisionsProperty>();
  place({skin, shown, collisions, app.assets.Get<LegacyPhysicsPropertyDynamic>(),
         app.assets.Get<LegacyPropertyPushable>()});
  place({skin, shown, collisions, app.assets.Get<LegacyPhysicsPropertyKinematic>(),
         app.assets.Get<LegacyPropertyTurret>()});

  auto draft = std::make_shared<GameData>(*current.GetGameData());
  draft->guid = Engine::NewGuid();
  draft->userId = app.assets.Get<CurrentUser>()->user.guid;
  const GameDataStore content = SaveManager::CopyContent(Library(), *controller.roomManager);
  const auto saved = ToTexts(content);
  ASSERT_TRUE(saved.contains(model->guid));
  Wait(SaveManager::SaveEverything(draft, content, "drafts"));

  current.Open({draft->guid, "drafts"});
  GameController& again = play();
  Settle(2);
  EXPECT_GE(app.scenes.FindAll<IResizable>().size(), 10u) << "both models show";
  EXPECT_FALSE(app.scenes.FindAll<LegacyProjectileController>().empty());
  EXPECT_EQ(ToTexts(SaveManager::CopyContent(Library(), *again.roomManager)), saved);
}

TEST_F(WorkshopTest, LooksGoodInEachShape) {
  Open();
  EXPECT_THAT(ScreenCheck(app, "workshop-empty").InAllShapes(), testing::IsEmpty());
  const char* names[] = {"Box", "Ball", "Pill", "Slab", "Cone"};
  const auto& colors = Library().colorLibrary->colors;
  app.RunFrame(1);
  for (int i = 0; i < 5; ++i) {
    const auto type = Library().GetRuntimes<ShapeType>()[size_t(i)];
    EXPECT_EQ(type->displayName, names[i]);
    Stage().CreateShape(type->guid, {float(i % 3) - 1, 0.5f + float(i / 3), 0});
    Stage().Selected()->GetShape()->color = colors[size_t(i * 4 + 3)];
    Stage().Selected()->Validate();
  }
  EXPECT_THAT(ScreenCheck(app, "workshop").InAllShapes(), testing::IsEmpty());
  Tap(PlaceOfText("Colours"));
  EXPECT_THAT(ScreenCheck(app, "workshop-colours").InAllShapes(), testing::IsEmpty());
  Tap(PlaceOfText("Mix"));
  EXPECT_THAT(ScreenCheck(app, "workshop-mix").InAllShapes(), testing::IsEmpty());
  Tap(PlaceOfText("Shapes"));
  Stage().Selected()->GetShape()->rotation = {337.5f, 0, -12.3456f};
  Tap(PlaceOf("Numbers button"));
  EXPECT_THAT(ScreenCheck(app, "workshop-numbers").InAllShapes(), testing::IsEmpty());
  Tap(PlaceOf("Numbers button"));
  Tap(PlaceOf("Preview"));
  EXPECT_THAT(ScreenCheck(app, "workshop-around").InAllShapes(), testing::IsEmpty());
  Tap(PlaceOf("Close view"));
  Tap(PlaceOf("Leave"));
  EXPECT_THAT(ScreenCheck(app, "workshop-leave").InAllShapes(), testing::IsEmpty());
  Tap(PlaceOfText("Go on building"));
  host.SetOffline(true);
  Tap(PlaceOf("Library button"));
  Settle();
  EXPECT_THAT(ScreenCheck(app, "workshop-offline").InAllShapes(), testing::IsEmpty());
  host.SetOffline(false);
  Tap(PlaceOfText("Try again"));
  Settle();
  EXPECT_THAT(ScreenCheck(app, "workshop-library").InAllShapes(), testing::IsEmpty());
}

}  // namespace
}  // namespace Kelbo
