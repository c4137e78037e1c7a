#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "App/Map/NodeProvider.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Math/Vector2Int.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"
#include "Storage/UserData.h"

namespace Engine {
class Dropdown;
class Template;
class TextField;
}  // namespace Engine

// Where the authors of the map arrange its nodes. What they change lasts until the app
// closes.
namespace Kelbo {

class CurrentGame;
class CurrentUser;
class LoadingUI;

// The newest published games, with their worlds and quests.
class NodeEditorData final : public StatefulObject {
 public:
  template <class T>
  using ByGuid = Engine::OrderedMap<std::string, T>;
  using Names = std::vector<std::pair<std::string, std::string>>;  // name and GUID
  static void Describe(Engine::Fields<NodeEditorData>& f);
  int gamesLimit = 50;

  Engine::Task<> Initialize();
  Names GetGames() const;
  Names GetQuests(const std::string& game) const;
  Names GetWorlds(const std::string& game) const;
  bool HasGame(const std::string& game) const { return _games.Contains(game); }
  // These throw for what was not loaded.
  const std::string& GetGameName(const std::string& game) const { return At(_games, game); }
  const std::string& GetGameColor(const std::string& game) const { return At(_gameColors, game); }
  const std::string& GetWorldName(const std::string& game, const std::string& world) const {
    return At(At(_worlds, game), world);
  }
  const QuestData& GetQuest(const std::string& game, const std::string& quest) const {
    return At(At(_quests, game), quest);
  }
  static std::string GetFormattedPosition(Engine::Vector2Int position);

 private:
  template <class T>
  static const T& At(const ByGuid<T>& map, const std::string& guid) {
    if (const T* found = map.Find(guid)) return *found;
    throw Engine::MissingKeyError("\"" + guid + "\" was not loaded.");
  }
  ByGuid<std::string> _games, _gameColors;
  ByGuid<ByGuid<QuestData>> _quests;
  ByGuid<ByGuid<std::string>> _worlds;
};

class BaseEditorNodeUI : public Engine::Component {
 public:
  using Node = std::shared_ptr<NodeData>;
  using Action = std::function<void(const Node&)>;

  virtual void Initialize(Node node, Action onDelete, Action onPlay, std::function<void()> onChanged);
  void Delete() const { _onDelete(_node); }
  void Play() const { _onPlay(_node); }

 protected:
  Node _node;
  std::function<void()> _onChanged;

 private:
  Action _onDelete, _onPlay;
};

// For GUIDs that are typed.
class EditorNodeUI final : public BaseEditorNodeUI {
 public:
  Engine::Ref<Engine::TextField> gameGuid, worldGuid;

  void Initialize(Node node, Action onDelete, Action onPlay, std::function<void()> onChanged) override;
  void SetGameGuid(const std::string& guid) const { _node->SetGameGuid(guid); }
  void SetWorldGuid(const std::string& guid) const { _node->SetWorldGuid(guid); }
};

// For names that are chosen.
class NamedEditorNodeUI final : public BaseEditorNodeUI {
 public:
  Engine::Ref<Engine::Dropdown> gamesDropdown, worldsDropdown, questsDropdown;
  Engine::Ref<Engine::TextField> iconInput, flavorInput, colorInput;
  std::shared_ptr<NodeEditorData> data;

  void Initialize(Node node, Action onDelete, Action onPlay, std::function<void()> onChanged) override;
  void SetGame(int value);
  void SetWorld(int value);
  void SetQuest(int value);

 private:
  static constexpr const char* _none = "<none>";
  static void SetupDropdown(Engine::Dropdown& dropdown, const NodeEditorData::Names& names,
                            const std::string& currentName);
  void SetupContents();

  NodeEditorData::Names _games, _quests, _worlds;
};

class NodeEditorUI final : public Engine::Component {
 public:
  std::shared_ptr<NodeDataCollectionAdapter> nodeCollection;
  std::shared_ptr<Engine::Template> nodeUIPrefab;
  Engine::Ref<Engine::SceneObject> content;
  Engine::Ref<LoadingUI> loadingUI;

  void AddNewNode();
  void DeleteNode(const std::shared_ptr<NodeData>& node);
  void Play(const std::shared_ptr<NodeData>& node);
  void RefreshNodes();

  void OnStart() override { Load().Detach(); }

 private:
  Engine::Task<> Load();

  SharedState<CurrentGame> _currentGame;
  SharedState<CurrentUser> _currentUser;
  SharedState<NodeEditorData> _data;
};

}  // namespace Kelbo
