/*
 * Keeps the player's position and cargo across scene changes and restarts. The position goes as
 * JSON text into the preferences, written by a timed routine and on the exit event, and is checked
 * against the ground of the loaded scene when it is read back. The cargo takes another path: it is
 * copied into CarriedSave while the catch world is active and injected into the player when that
 * scene becomes active again. Both act on the player of the catch scene only.
 */
#include "Catch/Player/PlayerPositionSaver.h"

#include "Catch/Core/AIBlackboard.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Player/CarriedSave.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Scenes.h"

namespace Kelbo {

static constexpr const char* positionKey = "player_position";

void PlayerPositionSaver::SavePosition(const Engine::Vector3& position) {
  // NaN or infinity in one coordinate rejects the whole position, so the text stored before stays
  // as it was.
  const bool isPlace = std::isfinite(position.x) && std::isfinite(position.y) && std::isfinite(position.z);
  if (!isPlace) return Engine::Log::Error("The player is nowhere.");
  const Engine::Value stored = Engine::Value::Map{{"x", position.x}, {"y", position.y}, {"z", position.z}};
  Engine::App::Current().preferences.SetText(positionKey, Engine::Json::Write(stored));
}

void PlayerPositionSaver::SaveStartOfWorld(uint32_t world) {
  const auto data = CatchWorldData::WithIndex(world);
  // A world index without data stores the origin.
  SavePosition(data ? data->playerSpawnPosition : Engine::Vector3());
}

// False for what is no number, too.
static bool IsInWorld(const Engine::Vector3& place) {
  // The ground is centred on its own position: with size.x 200 and its centre at x = 50, x may run
  // from -50 to 150. Its size.z bounds y, while z need only be finite. Without a surface the
  // limits are the largest float, so finite places pass. Comparisons with NaN are false, which
  // rejects it.
  const auto* ground = Engine::App::Current().scenes.FindFirst<Engine::NavigationSurface>();
  const Engine::Vector3 way = ground ? place - ground->GetTransform().Position() : place;
  const float width = ground ? ground->size.x / 2 : std::numeric_limits<float>::max(),
              height = ground ? ground->size.z / 2 : width;
  return std::abs(way.x) <= width && std::abs(way.y) <= height && std::isfinite(place.z);
}

static Engine::Vector3 StartOfWorld() {
  const auto world = StateOf<CurrentCatchWorld>()->current();
  return world ? world->playerSpawnPosition : Engine::Vector3();
}

Engine::Vector3 PlayerPositionSaver::GetSavedPosition() {
  Engine::App& app = Engine::App::Current();
  const std::string text = app.preferences.GetText(positionKey);
  if (app.scenes.Active().BuildIndex() != Scenes::CatchSceneIndex || text.empty()) return {};
  // Two failures end differently: text that can't be read gives the origin, while a readable place
  // outside the ground gives the spawn point of the current world.
  try {
    const Engine::Value stored = Engine::Json::Parse(text);
    auto number = [&](const char* key) { return float(stored.AsMap().At(key).AsDouble()); };
    const Engine::Vector3 place(number("x"), number("y"), number("z"));
    if (IsInWorld(place)) return place;
    Engine::Log::Error("The player's saved place is not in this world.");
    return StartOfWorld();
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
    return {};
  }
}

// Whoever leaves for a game comes back to the same place.
void PlayerPositionSaver::OnStart() {
  Engine::App::Current()
      .assets.Get<VoidEvent>(CatchChannels::ExitScene)
      ->AddListener(*this, &PlayerPositionSaver::Save);
  StartRoutine(Autosave());
}

void PlayerPositionSaver::Save() {
  const auto blackboard = StateOf<AIBlackboard>();
  // Without a player the last stored place is kept, but the preferences are still flushed.
  if (blackboard->player) SavePosition(blackboard->playerPosition);
  Engine::App::Current().preferences.Flush();
}

Engine::Routine PlayerPositionSaver::Autosave() const {
  while (true) {
    // The wait comes first, so the stored place isn't overwritten as soon as the scene starts. The
    // loop has no end of its own; OnChangeWorld stops it.
    co_await Engine::Wait::Seconds(double(saveInterval));
    Save();
  }
}

void PlayerCargoPersister::Initialize() {
  Engine::App::Current().scenes.onActiveSceneChanged.Add(*this, [this](const auto&, const auto& next) {
    // The cached player belongs to the scene that was left. It must be dropped before Restore,
    // which then looks for the new one.
    _player = nullptr;
    if (next.buildIndex == Scenes::CatchSceneIndex) Restore();
  });
}

// Boss fights and raids have holds of their own.
IPlayer* PlayerCargoPersister::PlayerInWorld() {
  const Engine::SceneManager& scenes = Engine::App::Current().scenes;
  if (scenes.Active().BuildIndex() != Scenes::CatchSceneIndex) return nullptr;
  if (!_player) _player = scenes.FindFirst<IPlayer>();
  return _player.Get();
}

void PlayerCargoPersister::StoreCargo() {
  const auto* player = PlayerInWorld();
  const auto save = SaveLoadController::Get<CarriedSave>();
  // This runs every frame, so the comparison keeps Edit for frames in which the cargo has really
  // changed.
  if (player && !(save->cargo == player->currentCargo())) save->Edit()->cargo = player->currentCargo();
}

void PlayerCargoPersister::Restore() {
  if (auto* player = PlayerInWorld()) player->InjectCargo(SaveLoadController::Get<CarriedSave>()->cargo);
}

}  // namespace Kelbo
