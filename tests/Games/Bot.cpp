#include "tests/Games/Bot.h"

#include <cstdlib>
#include <map>
#include <queue>

#include "App/Cards/Plome.h"
#include "Behaviours/ControllableProperty.h"
#include "Behaviours/HealthProperties.h"
#include "Builders/Edifice/EdificeLevel.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Database/CurrentGame.h"
#include "Database/StartCloud.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Paths.h"
#include "Engine/Input/Input.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Foundation/ScriptableReference.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Runtime/CameraManager.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/GameLibrary.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Scenes/Catalogue.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;

namespace {

constexpr float frameSeconds = 1 / 30.0f;

GameController& Controller() {
  return *Engine::App::Current().assets.Get<GameControllerReference>()->Reference();
}
Stage& GetStage() { return *Controller().stage; }

}  // namespace

Bot::Bot(const std::string& gameGuid, const std::string& name, const char* library,
         const std::string& worldGuid)
    : _ownApp(std::make_unique<Engine::App>(Engine::AppOptions{.dataFolder = _folder.path, .randomSeed = 1})),
      app(*_ownApp),
      _name(name) {
  AddPlatform(app, true);
  StartRuntime(app);
  // The panel at the end asks for comments and pictures.
  StartCloud(app, (app.options.dataFolder / "cloud").string(), "creator");
  Scenes::DeclareAll(app);
  app.assets.Get<GameLibrary>()->folder = Engine::Paths::DataFolder() + "/" + library;
  GameToOpen game{gameGuid, "public", worldGuid};
  game.hasWorldMenu = true;
  app.assets.Get<CurrentGame>()->Open(game);
  app.scenes.Load(Scenes::PlayLevel).Detach();
  for (int frame = 0; frame < 30; ++frame) app.RunFrame(frameSeconds);
  if (!Controller().IsRunning()) throw Engine::Error("The game did not start.");
}

void Bot::Play(float seconds, const std::function<void()>& think, int framesPerThought) {
  const int frames = int(seconds / frameSeconds);
  for (int frame = 0; frame < frames && Controller().GetResult() == Result::InProgress; ++frame) {
    if (frame % framesPerThought == 0) think();
    app.RunFrame(frameSeconds);
  }
}

void Bot::PlayToWin(float seconds, const std::function<void()>& think, int framesPerThought) {
  Play(seconds, think, framesPerThought);
  for (int tries = 1; tries < 5 && HasLost(); ++tries) {
    Wait(1.5f);
    Tap("Play again");
    Wait(0.5f);
    Play(seconds, think, framesPerThought);
  }
}

void Bot::Wait(float seconds) { app.RunFrames(int(seconds / frameSeconds), frameSeconds); }

void Bot::StartAgain() {
  Controller().SetEndOfFrameAction(EndOfFrameAction::Restart);
  app.RunFrames(10, frameSeconds);
}

bool Bot::HasWon() const { return Controller().GetResult() == Result::Win; }
bool Bot::HasLost() const { return Controller().GetResult() == Result::Lose; }

// ---- Seeing

std::vector<Instance*> Bot::All(std::string_view entity) const {
  std::vector<Instance*> found;
  for (const auto& instance : GetStage().Instances())
    if (instance && instance->Object().IsLive() && !GetStage().IsDestroyed(instance.Get()) &&
        instance->GetEntity().entityName == entity)
      found.push_back(instance.Get());
  return found;
}

Instance* Bot::Nearest(std::string_view entity) const {
  Instance* nearest = nullptr;
  for (Instance* each : All(entity))
    if (!nearest ||
        Vector3::Distance(PlaceOf(*each), Place()) < Vector3::Distance(PlaceOf(*nearest), Place()))
      nearest = each;
  return nearest;
}

Vector3 Bot::PlaceOf(const Instance& instance) { return instance.GetTransform().Position(); }
Vector3 Bot::Place() const { return PlaceOf(*GetStage().player); }
bool Bot::IsFalling() const {
  // Or about to.
  return GetStage().player->Object().GetComponent<Engine::RigidBody>()->Velocity().y < 1.5f;
}

bool Bot::IsSeenFromSide() const {
  return StateOf<CameraManagerReference>()->Reference()->GetPreset().type == CameraType::SideScrolling;
}

// Seen from the storey on which the player is: there may be a way through below a roof.
static std::optional<int> FindStorey(const EdificeLevel& level, std::pair<int, int> cell, float height) {
  constexpr int size = EdificeLevel::blockSize, hall = 3;
  const auto [x, z] = cell;
  const int column = x / size, row = z / size;
  if (x < 0 || z < 0 || column >= level.size.x || row >= level.size.y) return {};
  const auto blockAt = [&](int storey) { return level.blocks.Get({column, storey, row}); };
  int storey = std::max(int((height + 0.5f) / float(size)), 0);
  const bool isPillar = (x % size == 0 || x % size == size - 1) && (z % size == 0 || z % size == size - 1);
  if (blockAt(storey) && (blockAt(storey) != hall || isPillar)) return (storey + 1) * size;
  while (storey > 0 && !blockAt(storey - 1)) --storey;
  return storey * size;
}

float Bot::TileOffset() const {
  const auto& level = Controller().roomManager->CurrentWorld()->Level();
  const auto* tiles = dynamic_cast<const IConvertableToVoxelLevel*>(level.get());
  return tiles ? tiles->VoxelInstanceOffset().x : 0;
}

Bot::Column Bot::ColumnOf(Vector3 point) const {
  return {int(std::floor(point.x + TileOffset())), int(std::floor(point.z + TileOffset()))};
}

std::optional<int> Bot::GroundAt(Vector3 point) const { return GroundAt(ColumnOf(point)); }

std::optional<int> Bot::GroundAt(Column column) const {
  const auto& level = Controller().roomManager->CurrentWorld()->Level();
  auto& tops = _tops[level->guid];
  // Trees, rocks and the like take their place away.
  const auto forEachObstacle = [this](auto action) {
    for (const auto& instance : GetStage().Instances())
      if (instance && instance->GetEntity().HasProperty<PropertyTagDecor>())
        if (const auto* collider = instance->Object().GetInChildren<Engine::Collider>();
            collider && !collider->IsTrigger())
          action(ColumnOf(PlaceOf(*instance)));
  };
  if (const auto town = std::dynamic_pointer_cast<EdificeLevel>(level)) {
    if (tops.empty()) forEachObstacle([&](const auto& cell) { tops[cell] = -1; });
    return tops.contains(column) ? std::nullopt : FindStorey(*town, column, Place().y);
  }
  if (tops.empty()) {
    const auto& blocks = Controller().roomManager->CurrentBuilder()->GetPieceSets();
    VoxelLevelData data;
    if (const auto* tiles = dynamic_cast<const IConvertableToVoxelLevel*>(level.get()))
      tiles->WriteTo(data);
    else
      std::dynamic_pointer_cast<VoxelLevel>(level)->voxels.WriteTo(data.voxels.voxels);
    for (const auto& voxel : data.voxels.voxels)
      if (blocks[size_t(voxel.type)]->Title() != "Water") {
        const Engine::Vector3Int cell = voxel.position;
        int& top = tops.try_emplace({cell.x, cell.z}, cell.y + 1).first->second;
        top = std::max(top, cell.y + 1);
      }
    forEachObstacle([&](const auto& cell) { tops.erase(cell); });
  }
  const auto found = tops.find(column);
  // Under water.
  if (found == tops.end() || found->second < 0) return {};
  return found->second;
}

Vector3 Bot::MiddleOfCell(Vector3 point) const {
  const auto [x, z] = ColumnOf(point);
  const float middle = 0.5f - TileOffset();
  return {float(x) + middle, point.y, float(z) + middle};
}

int Bot::PieceAt(Vector3 point) const { return Controller().roomManager->CurrentBuilder()->GetPiece(point); }

// ---- Acting

Vector2 Bot::PlaceOnScreen(std::string_view element) const {
  const auto found = All(element);
  if (found.empty()) throw Engine::MissingObjectError("The screen has no " + std::string(element));
  return Engine::RectTransform::Of(found[0]->Object())->ScreenCenter();
}

// Who sees with the hero's eyes turns first.
static Vector2 StickFor(Vector3 direction) {
  const Vector2 way = Vector2(direction.x, direction.z).Normalized();
  if (StateOf<CameraManagerReference>()->Reference()->GetPreset().type != CameraType::FirstPerson) return way;
  if (way == Vector2()) return {};
  const float turn =
      Vector3::SignedAngle(GetStage().player->GetTransform().Forward(), {way.x, 0, way.y}, Vector3::Up);
  return std::abs(turn) > 25 ? Vector2(turn > 0 ? 1 : -1, 0) : Vector2(turn / 60, 1).Normalized();
}

void Bot::Walk(Vector3 direction) {
  auto& input = app.System<Engine::Input>();
  const Vector2 middle = PlaceOnScreen("Joystick");
  const Vector2 way = StickFor(direction);
  if (!std::exchange(_isSteering, true))
    input.Push(Engine::PointerEvent{1, Engine::PointerPhase::Down, middle});
  input.Push(Engine::PointerEvent{1, Engine::PointerPhase::Move, middle + way * 80});
}

void Bot::Jump() {
  if (GetStage().player->GetProperty<InstancePropertyControllable>()->IsGrounded()) Press("Jump");
}

void Bot::Press(std::string_view element) {
  auto& input = app.System<Engine::Input>();
  const Vector2 button = PlaceOnScreen(element);
  input.Push(Engine::PointerEvent{2, Engine::PointerPhase::Down, button});
  input.Push(Engine::PointerEvent{2, Engine::PointerPhase::Up, button}, frameSeconds);
}

void Bot::WalkTo(Vector3 goal, const std::vector<std::string>& dangers) {
  std::map<Column, float> costs;  // what stands or hurts there
  for (const auto& instance : GetStage().Instances()) {
    if (!instance || instance == GetStage().player) continue;
    const Column column = ColumnOf(PlaceOf(*instance));
    const bool isDanger = std::ranges::count(dangers, instance->GetEntity().entityName) > 0;
    if (isDanger)
      for (int x = -4; x <= 4; ++x)
        for (int z = -4; z <= 4; ++z)
          costs[{column.first + x, column.second + z}] += 60.0f / float(1 + x * x + z * z);
  }
  const bool canJump = !All("Jump").empty();
  // From the goal back to where it stands, so that the first step is known at once.
  const Column start = ColumnOf(Place()), end = ColumnOf(goal);
  std::map<Column, std::pair<float, Column>> known{{end, {0, end}}};
  std::priority_queue<std::pair<float, Column>, std::vector<std::pair<float, Column>>, std::greater<>> open;
  open.push({0, end});
  while (!open.empty() && open.top().second != start) {
    const auto [cost, cell] = open.top();
    open.pop();
    const auto top = GroundAt(cell);
    for (const auto& [x, z] : {Column{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
      const Column next{cell.first + x, cell.second + z};
      const auto ground = GroundAt(next);
      // It can jump one block high.
      if (!ground || !top || *top - *ground > (canJump ? 1 : 0)) continue;
      const float total = cost + 1 + costs[next] + (*top > *ground ? 2 : 0);
      const auto found = known.find(next);
      if (found != known.end() && found->second.first <= total) continue;
      known[next] = {total, cell};
      open.push({total, next});
    }
  }
  const auto found = known.find(start);
  if (found == known.end() && canJump) Jump();  // out of the water
  if (found == known.end() || found->second.second == start) return Walk(goal - Place());
  const Column next = found->second.second;
  const float middle = 0.5f - TileOffset();
  const Vector3 step{float(next.first) + middle, 0, float(next.second) + middle};
  if (GroundAt(next).value_or(0) > GroundAt(start).value_or(0)) Jump();
  Walk(step - Place());
}

void Bot::Tap(std::string_view text) {
  const auto tap = [this](const Engine::SceneObject& element) {
    Engine::ScriptedInput(app.System<Engine::Input>())
        .Tap(Engine::RectTransform::Of(element)->ScreenCenter())
        .Finish();
  };
  if (const auto* card = app.scenes.FindFirst<GameCollectedScreen>()) tap(card->Object());
  for (const Engine::SceneObject* root : app.scenes.Active().Roots())
    for (const auto* button : root->AllInChildren<Engine::Button>())
      if (const auto* label = button->Object().GetInChildren<Engine::Label>(); label && label->Text() == text)
        return tap(button->Object());
  throw Engine::MissingObjectError("There is no button " + std::string(text));
}

void Bot::Put(Vector3 place) {
  if (IsSeenFromSide()) place.z = Place().z;
  GetStage().player->SetPosition(place);
}

void Bot::Heal() {
  if (auto* health = GetStage().player->GetProperty<InstancePropertyHealth>()) health->SetHealth(3);
}

void Bot::TakePicture(const std::string& moment) {
  if (const char* folder = std::getenv("KELBO_SCREENSHOTS"))
    Engine::SaveScreenshot(std::string(folder) + "/" + _name + "-" + moment + ".png");
}

}  // namespace Kelbo
