#include "App/LevelMenu.h"

#include <algorithm>

#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Foundation/Scenes.h"
#include "Runtime/GameController.h"
#include "Runtime/RoomManager.h"
#include "Storage/GameValues.h"

namespace Kelbo {

// Begins anew.
static void Open(CurrentGame& game, const std::string& worldGuid) {
  GameToOpen next = game.Opened();
  next.world = worldGuid;
  next.quest.clear();
  next.startsAtFirstWorld = false;
  game.Open(std::move(next));
  Engine::App::Current().scenes.Load(Scenes::PlayLevel).Detach();
}

static void AddItem(const Engine::Template& item, Engine::SceneObject& container, const std::string& caption,
                    std::function<void()> onTapped) {
  const Engine::SceneObject& made = item.Instantiate(&container);
  made.GetInChildren<Engine::Label>(true)->SetText(caption);
  made.GetInChildren<Engine::Button>(true)->onClick.Add(std::move(onTapped));
}

// ---- Levels

void LevelMenu::UpdateLevelList() {
  _levels.clear();
  for (const auto& world : _roomManagerRef->Reference()->GetWorlds())
    if (world->Position().y == 0 && world->Position().x >= 0) _levels.push_back(world);
  std::ranges::stable_sort(_levels, {}, [](const auto& world) { return world->Position().x; });
}

std::string LevelMenu::Caption(int position) const { return Engine::Format(captionTextFormat, position + 1); }

// A portal may have led on.
int LevelMenu::CurrentPosition() const { return _roomManagerRef->Reference()->CurrentWorld()->Position().x; }

void LevelMenu::OnStart() {
  UpdateLevelList();
  for (const auto& level : _levels)
    AddItem(*item, *container, Caption(level->Position().x),
            [this, guid = level->Guid()] { LoadLevel(guid); });
}

void LevelMenu::Show() {
  UpdateLevelList();
  const bool hasOthers = _levels.size() > 1;
  Object().SetActive(hasOthers);
  if (!hasOthers) return;
  currentLevelText->SetText(Caption(CurrentPosition()));
  buttonNextLevel->SetActive(CurrentPosition() < _levels.back()->Position().x);
  buttonAllLevels->SetActive(true);
  list->SetActive(false);
}

void LevelMenu::Hide() {
  Object().SetActive(false);
  buttonNextLevel->SetActive(false);
  buttonAllLevels->SetActive(false);
}

void LevelMenu::ShowAllLevels() {
  list->SetActive(true);
  buttonAllLevels->SetActive(false);
}

// What was reached comes along, but not what led to a loss.
void LevelMenu::NextLevel() {
  const auto next = std::ranges::find_if(
      _levels, [this](const auto& level) { return level->Position().x > CurrentPosition(); });
  if (next == _levels.end()) return;
  if (_gameController->Reference()->GetResult() != Result::Lose)
    StateOf<GameValues>()->KeepForNextLevel(_currentGame->Guid());
  LoadLevel((*next)->Guid());
}

void LevelMenu::LoadLevel(const std::string& worldGuid) { Open(*_currentGame, worldGuid); }

// ---- Worlds

std::string WorldMenu::Caption(Engine::Vector2Int position) const {
  return Engine::Format(captionTextFormat, position.x, position.y);
}

void WorldMenu::OnEnabled() {
  currentWorldText->SetText(Caption(_roomManagerRef->Reference()->CurrentWorld()->Position()));
}

void WorldMenu::OnStart() {
  auto worlds = _roomManagerRef->Reference()->GetWorlds();
  std::ranges::stable_sort(
      worlds, {}, [](const auto& world) { return std::pair(world->Position().x, world->Position().y); });
  for (const auto& world : worlds)
    AddItem(*item, *container, Caption(world->Position()), [this, guid = world->Guid()] { LoadWorld(guid); });
}

void WorldMenu::LoadWorld(const std::string& worldGuid) { Open(*_currentGame, worldGuid); }

}  // namespace Kelbo
