#include "tests/Games/Bot.h"

#include <cstdlib>
#include <filesystem>
#include <map>
#include <queue>

#include "Engine/Assets/AssetStore.h"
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
#include "Entity/ControllableProperty.h"
#include "Foundation/CurrentGame.h"
#include "Foundation/Scenes.h"
#include "Foundation/ScriptableReference.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/Levels.h"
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

int Cell(float position) { return int(std::floor(position)); }

}  // namespace

Bot::Bot(const std::string& gameGuid, const std::string& name)
    : app({.dataFolder = std::filesystem::temp_directory_path() / ("kelbo-" + name), .randomSeed = 1}),
      _name(name) {
  AddPlatform(app, true);
  StartRuntime(app);
  Scenes::DeclareAll(app);
  app.assets.Get<CurrentGame>()->SetGuid(gameGuid, "public");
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
  for (int tries = 1; tries < 3 && HasLost(); ++tries) {
    Wait(1.5f);
    Tap("Play again");
    Wait(0.5f);
    Play(seconds, think, framesPerThought);
  }
}

void Bot::Wait(float seconds) { app.RunFrames(int(seconds / frameSeconds), frameSeconds); }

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

// Seen from the storey on which the player is: there may be a way through below a roof.
static std::optional<int> FindStorey(const EdificeLevel& level, int x, int z, float height) {
  constexpr int size = EdificeLevel::blockSize, hall = 3;
  const int column = x / size, row = z / size;
  if (x < 0 || z < 0 || column >= level.size.x || row >= level.size.y) return {};
  const auto blockAt = [&](int storey) { return level.blocks.Get({column, storey, row}); };
  int storey = std::max(int((height + 0.5f) / float(size)), 0);
  const bool isPillar = (x % size == 0 || x % size == size - 1) && (z % size == 0 || z % size == size - 1);
  if (blockAt(storey) && (blockAt(storey) != hall || isPillar)) return (storey + 1) * size;
  while (storey > 0 && !blockAt(storey - 1)) --storey;
  return storey * size;
}

std::optional<int> Bot::GroundAt(int x, int z) const {
  const auto& level = Controller().roomManager->CurrentWorld()->Level();
  auto& tops = _tops[level->guid];
  // Trees, rocks and the like take their place away.
  const auto forEachObstacle = [](auto action) {
    for (const auto& instance : GetStage().Instances())
      if (instance && instance->GetEntity().HasProperty<PropertyTagDecor>())
        if (const auto* collider = instance->Object().GetInChildren<Engine::Collider>();
            collider && !collider->IsTrigger())
          action(std::pair(Cell(PlaceOf(*instance).x), Cell(PlaceOf(*instance).z)));
  };
  if (const auto town = std::dynamic_pointer_cast<EdificeLevel>(level)) {
    if (tops.empty()) forEachObstacle([&](const auto& cell) { tops[cell] = -1; });
    return tops.contains({x, z}) ? std::nullopt : FindStorey(*town, x, z, Place().y);
  }
  if (tops.empty()) {
    const auto& blocks = Controller().roomManager->CurrentBuilder()->GetPieceSets();
    const auto& voxels = std::dynamic_pointer_cast<VoxelLevel>(level)->voxels;
    for (const auto& cell : voxels.GetCells())
      if (blocks[size_t(voxels.Get(cell))]->Title() != "Water") {
        int& top = tops.try_emplace({cell.x, cell.z}, cell.y + 1).first->second;
        top = std::max(top, cell.y + 1);
      }
    forEachObstacle([&](const auto& cell) { tops.erase(cell); });
  }
  const auto found = tops.find({x, z});
  // Under water.
  if (found == tops.end() || found->second < 0) return {};
  return found->second;
}

// ---- Acting

Vector2 Bot::PlaceOnScreen(std::string_view element) const {
  const auto found = All(element);
  if (found.empty()) throw Engine::MissingObjectError("The screen has no " + std::string(element));
  return Engine::RectTransform::Of(found[0]->Object())->ScreenCenter();
}

void Bot::Walk(Vector3 direction) {
  auto& input = app.System<Engine::Input>();
  const Vector2 middle = PlaceOnScreen("Joystick");
  const Vector2 way = Vector2(direction.x, direction.z).Normalized();
  if (!std::exchange(_isSteering, true))
    input.Push(Engine::PointerEvent{1, Engine::PointerPhase::Down, middle});
  input.Push(Engine::PointerEvent{1, Engine::PointerPhase::Move, middle + way * 80});
}

void Bot::Jump() {
  if (!GetStage().player->GetProperty<InstancePropertyControllable>()->IsGrounded()) return;
  auto& input = app.System<Engine::Input>();
  const Vector2 button = PlaceOnScreen("Jump");
  input.Push(Engine::PointerEvent{2, Engine::PointerPhase::Down, button});
  input.Push(Engine::PointerEvent{2, Engine::PointerPhase::Up, button}, frameSeconds);
}

void Bot::WalkTo(Vector3 goal, const std::vector<std::string>& dangers) {
  using Place = std::pair<int, int>;
  std::map<Place, float> costs;  // what stands or hurts there
  for (const auto& instance : GetStage().Instances()) {
    if (!instance || instance == GetStage().player) continue;
    const Vector3 at = PlaceOf(*instance);
    const bool isDanger = std::ranges::count(dangers, instance->GetEntity().entityName) > 0;
    if (isDanger)
      for (int x = -4; x <= 4; ++x)
        for (int z = -4; z <= 4; ++z)
          costs[{Cell(at.x) + x, Cell(at.z) + z}] += 60.0f / float(1 + x * x + z * z);
  }
  // From the goal back to where it stands, so that the first step is known at once.
  const Place start{Cell(Bot::Place().x), Cell(Bot::Place().z)}, end{Cell(goal.x), Cell(goal.z)};
  std::map<Place, std::pair<float, Place>> known{{end, {0, end}}};
  std::priority_queue<std::pair<float, Place>, std::vector<std::pair<float, Place>>, std::greater<>> open;
  open.push({0, end});
  while (!open.empty() && open.top().second != start) {
    const auto [cost, cell] = open.top();
    open.pop();
    const auto top = GroundAt(cell.first, cell.second);
    for (const auto& [x, z] : {Place{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
      const Place next{cell.first + x, cell.second + z};
      const auto ground = GroundAt(next.first, next.second);
      // It can jump one block high.
      if (!ground || !top || *top - *ground > 1) continue;
      const float total = cost + 1 + costs[next] + (*top > *ground ? 2 : 0);
      const auto found = known.find(next);
      if (found != known.end() && found->second.first <= total) continue;
      known[next] = {total, cell};
      open.push({total, next});
    }
  }
  const auto found = known.find(start);
  if (found == known.end()) Jump();  // out of the water
  if (found == known.end() || found->second.second == start) return Walk(goal - Bot::Place());
  const Place next = found->second.second;
  const Vector3 step{float(next.first) + 0.5f, 0, float(next.second) + 0.5f};
  if (GroundAt(next.first, next.second).value_or(0) > GroundAt(start.first, start.second).value_or(0)) Jump();
  Walk(step - Bot::Place());
}

void Bot::Tap(std::string_view text) {
  for (const Engine::SceneObject* root : app.scenes.Active().Roots())
    for (const auto* button : root->AllInChildren<Engine::Button>())
      if (const auto* label = button->Object().GetInChildren<Engine::Label>(); label && label->Text() == text)
        return Engine::ScriptedInput(app.System<Engine::Input>())
            .Tap(Engine::RectTransform::Of(button->Object())->ScreenCenter())
            .Finish();
  throw Engine::MissingObjectError("There is no button " + std::string(text));
}

void Bot::TakePicture(const std::string& moment) {
  if (const char* folder = std::getenv("KELBO_SCREENSHOTS"))
    Engine::SaveScreenshot(std::string(folder) + "/" + _name + "-" + moment + ".png");
}

}  // namespace Kelbo
