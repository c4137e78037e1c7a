#include "App/Map/NodeEditor.h"

#include <algorithm>

#include "Database/Auth.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataDbCommon.h"
#include "Database/QuestDB.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Dropdown.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Foundation/Scenes.h"
#include "Storage/GameData.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

using Engine::Task;

// ---- What can be chosen

void NodeEditorData::Describe(Engine::Fields<NodeEditorData>& f) {
  f.Field("gamesLimit", &NodeEditorData::gamesLimit);
}

std::string NodeEditorData::GetFormattedPosition(Engine::Vector2Int position) {
  return Engine::Format("[{0}, {1}]", position.x, position.y);
}

Task<> NodeEditorData::Initialize() {
  constexpr const char* collection = "public";
  const auto search = GameDataDbCommon::GetMostRecentGames(gamesLimit, collection);
  const std::vector<GameData> games = co_await search;
  std::vector<Task<std::vector<WorldData>>> worldLoads;
  std::vector<Task<std::vector<QuestData>>> questLoads;
  for (const GameData& game : games) {
    worldLoads.push_back(GameDataDbCommon::GetWorlds(game.guid, collection));
    questLoads.push_back(QuestDB::LoadQuests(game.guid, collection));
  }
  const Task<> allWorlds = Engine::WhenAll(worldLoads), allQuests = Engine::WhenAll(questLoads);
  co_await allWorlds;
  co_await allQuests;

  _games.Clear();
  _gameColors.Clear();
  _quests.Clear();
  _worlds.Clear();
  size_t questCount = 0, worldCount = 0;
  for (size_t i = 0; i < games.size(); ++i) {
    const std::string& guid = games[i].guid;
    _games.Set(guid, games[i].title);
    _gameColors.Set(guid, games[i].color);
    auto& quests = _quests[guid];
    for (const QuestData& quest : questLoads[i].Result()) quests.Set(quest.guid, quest);
    auto& worlds = _worlds[guid];
    for (const WorldData& world : worldLoads[i].Result())
      worlds.Set(world.guid, GetFormattedPosition(world.position));
    questCount += quests.Size();
    worldCount += worlds.Size();
  }
  Engine::Log::Info(Engine::Format("Read {0} games", games.size()));
  Engine::Log::Info(Engine::Format("Read {0} quests", questCount));
  Engine::Log::Info(Engine::Format("Read {0} worlds", worldCount));
}

NodeEditorData::Names NodeEditorData::GetGames() const {
  Names names;
  for (const auto& [guid, title] : _games) names.emplace_back(title, guid);
  return names;
}

NodeEditorData::Names NodeEditorData::GetQuests(const std::string& game) const {
  Names names;
  if (const auto* quests = _quests.Find(game))
    for (const auto& [guid, quest] : *quests) names.emplace_back(quest.name, guid);
  return names;
}

NodeEditorData::Names NodeEditorData::GetWorlds(const std::string& game) const {
  Names names;
  if (const auto* worlds = _worlds.Find(game))
    for (const auto& [guid, position] : *worlds) names.emplace_back(position, guid);
  return names;
}

// ---- Rows

void BaseEditorNodeUI::Initialize(Node node, Action onDelete, Action onPlay,
                                  std::function<void()> onChanged) {
  _node = std::move(node);
  _onDelete = std::move(onDelete);
  _onPlay = std::move(onPlay);
  _onChanged = std::move(onChanged);
}

void EditorNodeUI::Initialize(Node node, Action onDelete, Action onPlay, std::function<void()> onChanged) {
  BaseEditorNodeUI::Initialize(std::move(node), std::move(onDelete), std::move(onPlay), std::move(onChanged));
  gameGuid->SetTextSilently(_node->GameGuid());
  worldGuid->SetTextSilently(_node->WorldGuid());
}

void NamedEditorNodeUI::Initialize(Node node, Action onDelete, Action onPlay,
                                   std::function<void()> onChanged) {
  BaseEditorNodeUI::Initialize(std::move(node), std::move(onDelete), std::move(onPlay), std::move(onChanged));
  _games = data->GetGames();
  const std::string& game = _node->GameGuid();
  SetupDropdown(*gamesDropdown, _games, data->HasGame(game) ? data->GetGameName(game) : "");
  SetupContents();
}

void NamedEditorNodeUI::SetupDropdown(Engine::Dropdown& dropdown, const NodeEditorData::Names& names,
                                      const std::string& currentName) {
  std::vector<std::string> options{_none};
  for (const auto& [name, guid] : names) options.push_back(name);
  const auto current = std::find(options.begin() + 1, options.end(), currentName);
  const int index = current == options.end() ? 0 : int(current - options.begin());
  dropdown.SetOptions(std::move(options));
  dropdown.SetIndexSilently(index);
}

void NamedEditorNodeUI::SetupContents() {
  const std::string& game = _node->GameGuid();
  _quests = data->GetQuests(game);
  _worlds = data->GetWorlds(game);
  const auto world =
      std::ranges::find(_worlds, _node->WorldGuid(), [](const auto& each) { return each.second; });
  SetupDropdown(*questsDropdown, _quests, "");
  SetupDropdown(*worldsDropdown, _worlds, world == _worlds.end() ? "" : world->first);
}

void NamedEditorNodeUI::SetGame(int value) {
  if (value <= 0) return;
  const std::string game = _games.at(size_t(value - 1)).second;
  _node->SetGameGuid(game);
  _node->SetWorldGuid("");
  colorInput->SetText(data->GetGameColor(game));
  SetupContents();
  _onChanged();
}

void NamedEditorNodeUI::SetWorld(int value) {
  if (value <= 0) return;
  _node->SetWorldGuid(_worlds.at(size_t(value - 1)).second);
  _onChanged();
}

void NamedEditorNodeUI::SetQuest(int value) {
  if (value <= 0) return;
  const QuestData& quest = data->GetQuest(_node->GameGuid(), _quests.at(size_t(value - 1)).second);
  iconInput->SetText(quest.icon);
  flavorInput->SetText(quest.flavour);
  _onChanged();
}

// ---- The list

Task<> NodeEditorUI::Load() {
  const LoadingBlock block = loadingUI->CreateLoadingBlock("Loading Games...");
  StateOf<Auth>()->Initialize();
  const Task<> signedIn = _currentUser->SignedIn();
  co_await signedIn;
  const Task<> loading = _data->Initialize();
  co_await loading;
  RefreshNodes();
}

void NodeEditorUI::RefreshNodes() {
  content->DestroyChildren();
  for (const auto& node : nodeCollection->GetNodes())
    nodeUIPrefab->Instantiate<BaseEditorNodeUI>(content.Get())
        .Initialize(
            node, [this](const auto& gone) { DeleteNode(gone); },
            [this](const auto& chosen) { Play(chosen); }, [] {});
}

void NodeEditorUI::AddNewNode() {
  nodeCollection->AddNode(std::make_shared<NodeData>());
  RefreshNodes();
}

void NodeEditorUI::DeleteNode(const std::shared_ptr<NodeData>& node) {
  nodeCollection->RemoveNode(*node);
  RefreshNodes();
}

void NodeEditorUI::Play(const std::shared_ptr<NodeData>& node) {
  const LoadingBlock block = loadingUI->CreateLoadingBlock("Playing...");
  _currentGame->Open({node->GameGuid(), "public", node->WorldGuid()});
  Engine::App::Current().scenes.Load(Scenes::Play).Detach();
}

}  // namespace Kelbo
