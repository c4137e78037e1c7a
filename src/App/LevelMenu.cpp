#include "App/LevelMenu.h"

#include <algorithm>
#include <set>

#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Foundation/Scenes.h"
#include "Runtime/PortalLinks.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/GameValues.h"

namespace Kelbo {

static void Open(CurrentGame& game, const std::string& worldGuid) {
  GameToOpen next = game.Opened();
  next.world = worldGuid;
  next.quest.clear();
  next.startsAtFirstWorld = false;
  game.Open(std::move(next));
  StateOf<GameValues>()->KeepForNextLevel(game.Guid());
  Engine::App::Current().scenes.Load(Scenes::PlayLevel).Detach();
}

static void AddItem(const Engine::Template& item, Engine::SceneObject& container, const std::string& caption,
                    std::function<void()> onTapped) {
  const Engine::SceneObject& made = item.Instantiate(&container);
  made.GetInChildren<Engine::Label>(true)->SetText(caption);
  made.GetInChildren<Engine::Button>(true)->onClick.Add(std::move(onTapped));
}

// ---- Levels

// All worlds that portals join with this one, itself included.
static std::set<std::string> FindJoined(const std::string& worldGuid) {
  std::vector<std::shared_ptr<PortalLinks>> ways;
  for (const auto& [guid, entity] : StateOf<RuntimeLibrary>()->entities)
    if (auto links = PortalLinks::Of(*entity)) ways.push_back(std::move(links));
  std::set<std::string> joined{worldGuid};
  std::vector<std::string> left{worldGuid};
  while (!left.empty()) {
    const std::string world = std::move(left.back());
    left.pop_back();
    for (const auto& links : ways)
      for (const auto& link : links->GetByWorld(world))
        for (const std::string& end : {link->entryRoomGuid, link->exitRoomGuid})
          if (joined.insert(end).second) left.push_back(end);
  }
  return joined;
}

void LevelMenu::UpdateLevelList() {
  Levels row;
  for (const auto& world : _roomManagerRef->Reference()->GetWorlds())
    if (world->Position().y == 0 && world->Position().x >= 0) row.push_back(world);
  std::ranges::stable_sort(row, {}, [](const auto& world) { return world->Position().x; });
  _levels.clear();
  std::set<std::string> known;
  for (const auto& world : row) {
    if (known.contains(world->Guid())) continue;
    known.merge(FindJoined(world->Guid()));
    _levels.push_back(world);
  }
}

std::string LevelMenu::Caption(size_t level) const { return Engine::Format(captionTextFormat, level + 1); }

size_t LevelMenu::FindCurrentLevel() const {
  const auto joined = FindJoined(_roomManagerRef->Reference()->CurrentWorld()->Guid());
  return size_t(
      std::ranges::find_if(_levels, [&](const auto& world) { return joined.contains(world->Guid()); }) -
      _levels.begin());
}

void LevelMenu::OnStart() {
  UpdateLevelList();
  for (size_t i = 0; i < _levels.size(); ++i)
    AddItem(*item, *container, Caption(i), [this, guid = _levels[i]->Guid()] { LoadLevel(guid); });
}

void LevelMenu::Show() {
  UpdateLevelList();
  const bool hasOthers = _levels.size() > 1;
  Object().SetActive(hasOthers);
  if (!hasOthers) return;
  // A portal may have led on.
  const size_t current = FindCurrentLevel();
  currentLevelText->SetText(current < _levels.size() ? Caption(current) : "");
  buttonNextLevel->SetActive(current + 1 < _levels.size());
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

void LevelMenu::NextLevel() {
  const size_t next = FindCurrentLevel() + 1;
  if (next < _levels.size()) LoadLevel(_levels[next]->Guid());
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
