#include "Editor/TakeIn.h"

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <set>

#include "Behaviours/ContentKinds.h"
#include "Behaviours/InstanceSkin.h"
#include "Builders/PaintedContentLoader.h"
#include "Database/CurrentGame.h"
#include "Editor/Differences.h"
#include "Editor/EditorEvents.h"
#include "Editor/EditorLoaderActions.h"
#include "Editor/EditorParts.h"
#include "Editor/EditorStateController.h"
#include "Editor/GameCopy.h"
#include "Editor/GameEditor.h"
#include "Editor/OpenGame.h"
#include "Editor/PaletteData.h"
#include "Editor/PlayController.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/StageUpdate.h"
#include "Editor/ViewControllers.h"
#include "Editor/WorldGridUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Input/Input.h"
#include "Foundation/Collections.h"
#include "RuleSystem/Rule.h"
#include "Runtime/EntitySpriteGenerator.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBase.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/Model.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuleBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/CloudCollections.h"

namespace Kelbo::Scenes {

using namespace CloudCollections;
using Engine::Task;
using Engine::Value;

namespace {

// One odd record must not keep the others from coming.
template <class Call>
void Attempt(Call call) {
  try {
    call();
  } catch (const Engine::Error& error) {
    Engine::Log::Error(std::string("Something that others built does not show: ") + error.what());
  }
}

class Taking {
 public:
  Taking(const EditorObjects& editor, const GameCopy& here, const GameCopy& joined)
      : _editor(editor), _here(here), _joined(joined) {}

  void Run() {
    TakeWords();
    RemoveGone();
    AnnounceRecords();
    // A record may name any other, so all of them are there by now.
    for (const auto& read : _reads) Attempt(read);
    _library.entities.RebuildCache();
    TakeWorlds();
    ShowWorlds();
    ShowKinds();
    ShowThings();
  }

 private:
  using Guids = std::set<std::string>;
  struct Versions {
    const Value *before, *now;
    bool AreSame() const { return before && now && *before == *now; }
  };

  const EditorObjects& _editor;
  const GameCopy &_here, &_joined;
  RoomManager& _rooms = *_editor.play.rooms;
  RuntimeLibrary& _library = *_editor.editor->library;
  const std::shared_ptr<SelectedInstanceData> _selection = StateOf<SelectedInstanceData>();

  std::vector<std::function<void()>> _reads;
  std::vector<std::shared_ptr<Entity>> _goneKinds;
  std::map<std::shared_ptr<Entity>, Guids> _changedKinds;  // and their abilities
  std::vector<std::string> _changedModels;
  bool _hasNewMap = false;

  Versions Find(Name part, const std::string& guid) const {
    const GameCopy::Key key(part, guid);
    return {_here.Find(key), _joined.Find(key)};
  }

  // Nobody writes into a rule that is open for writing, or takes it from its thing.
  static bool IsOpen(const std::string& guid) {
    const auto& open = StateOf<SelectedCustomRule>()->SelectedRule();
    return open && open->guid == guid;
  }
  static bool LosesOpenRule(const Entity& kind, const EntityData& record) {
    const auto& open = StateOf<SelectedCustomRule>()->SelectedRule();
    return open && kind.HasProperty(*open) &&
           std::ranges::none_of(record.properties, IsOpen, &PropertyData::guid);
  }

  // ---- What the game says of itself

  void TakeWords() {
    const Value news = _joined.FindNewWords(_here);
    Attempt([&] { Engine::FromValue(*StateOf<CurrentGame>()->GetGameData(), news); });
    if (!news.Find("blocks")) return;
    if (LevelBuilderBase* builder = _rooms.CurrentBuilder()) builder->UpdateCustomPieceSets();
    StateOf<WorldPaletteData>()->onPaletteUpdated();
  }

  // ---- Records of which the library holds the objects

  void RemoveGone() {
    for (const auto& [key, document] : _here.documents) {
      const auto& [part, guid] = key;
      if (_joined.documents.contains(key) || IsOpen(guid)) continue;
      if (part != EntityCollection) {
        if (_library.Custom().Contains(guid)) _library.RemoveCustomRuntime(guid);
      } else if (const auto kind = _library.entities.GetByGuid(guid)) {
        // Things of it still stand there.
        _goneKinds.push_back(kind);
        _library.entities.Remove(*kind);
      }
    }
    _library.unread = _joined.content.unread;
    // What others have damaged stays sound here.
    std::erase_if(_library.unread, [this](const UnreadRecord& record) {
      return _here.Find({record.part, record.guid}) &&
             std::ranges::none_of(_here.content.unread, [&](const UnreadRecord& old) {
               return old.part == record.part && old.guid == record.guid;
             });
    });
  }

  // The objects are there from now on, and are read later. `take` tells of each that it differs.
  template <class T, class Record, class Make, class Take>
  void Announce(Name part, const std::vector<Record>& records, Make make, Take take) {
    for (const Record& record : records)
      Attempt([&] {
        if (Find(part, record.guid).AreSame()) return;
        std::shared_ptr<T> object = _library.GetRuntimeWithoutException<T>(record.guid);
        const bool isNew = !object;
        if (IsOpen(record.guid)) return;
        if (isNew) object = make(record);
        object->Initialize(record);
        if (isNew) _library.AddCustomRuntime(object);
        _reads.push_back([this, object, &record] { object->ReadFrom(record, _library); });
        take(record.guid);
      });
  }

  void AnnounceRecords() {
    const GameDataStore& content = _joined.content;
    const auto takeNothing = [](const std::string&) {};
    Guids rules;
    Announce<Rule>(
        RulesCollection, content.rules, [this](const RuleData&) { return _library.rulePrototype->Clone(); },
        [&](const std::string& guid) { rules.insert(guid); });
    Announce<StorableParameterType>(
        ParameterTypeCollection, content.paramTypes,
        [this](const ParameterTypeData& type) { return StorableParameterType::Create(type, _library); },
        takeNothing);
    for (const EntityData& record : content.entities) Attempt([&] { Announce(record); });
    Announce<Model>(
        ModelsCollection, content.models, [](const ModelData&) { return std::make_shared<Model>(); },
        [&](const std::string& guid) { _changedModels.push_back(guid); });
    for (const auto& [guid, kind] : _library.entities)
      for (const auto& state : kind->Properties())
        if (rules.contains(state->Guid())) {
          _changedKinds[kind].insert(state->Guid());
          _reads.push_back([state = state] { state->ValidateParameters(); });
        }
  }

  void Announce(const EntityData& record) {
    const Versions versions = Find(EntityCollection, record.guid);
    if (versions.AreSame()) return;
    std::shared_ptr<Entity> kind = _library.entities.GetByGuid(record.guid);
    const bool isNew = !kind;
    if (isNew) kind = Entity::Create();
    if (LosesOpenRule(*kind, record)) return;
    kind->Initialize(record);
    if (isNew) _library.entities.AddEntity(kind);
    _changedKinds[kind] = Differences::FindEntries(versions.before, versions.now, "properties");
    _reads.push_back([this, kind, &record] {
      kind->ReadFrom(record, _library);
      if (!kind->GetIcon() && kind->Prototype()) kind->UpdateGeneratedIcon(kind->Prototype()->GetIcon());
    });
  }

  // ---- Worlds

  void TakeWorlds() {
    for (const auto& level : _joined.content.levels) Attempt([&] { TakeLevel(*level); });
    RoomManager::Worlds worlds;
    const auto places = PlacesOfWorlds();
    for (const WorldData& record : _joined.content.worlds) {
      std::shared_ptr<World> world = _rooms.GetWorld(record.guid);
      if (!world || !Find(RoomCollection, record.guid).AreSame())
        Attempt([&] {
          const auto read = world ? world : std::make_shared<World>();
          read->Initialize(record);
          read->ReadFrom(record, _library);
          world = read;
        });
      if (world) worlds.push_back(world);
    }
    // The editor always shows a world.
    if (!worlds.empty()) _rooms.ReplaceWorlds(std::move(worlds));
    _hasNewMap = PlacesOfWorlds() != places;
    const ViewData view = _joined.content.view.value_or(ViewData());
    if (Find(ViewCollection, std::string(ViewGuid)).AreSame()) return;
    _rooms.CreateView(view);
    _rooms.ReadFrom(view, _library);
  }

  void TakeLevel(LevelData& now) {
    const auto level = _library.GetRuntimeWithoutException<LevelBase>(now.guid);
    if (!level) return _library.AddCustomRuntime(_rooms.CreateLevel(now, _library));
    const GameCopy::Key key(LevelCollection, now.guid);
    if (_here.HasSame(key, _joined)) return;
    const auto& world = _rooms.CurrentWorld();
    const bool isShown = world && world->Level() == level;
    const auto before = _here.FindLevel(key);
    const bool hasSameSettings = before && Find(LevelCollection, now.guid).AreSame();
    if (isShown && hasSameSettings)
      for (const auto& [cell, type] : Differences::FindCells(*before, now))
        _rooms.CurrentBuilder()->SetCell(cell, type.now);
    // The order of its cells, too.
    level->RestoreFromCache(now, _library);
    if (isShown && !hasSameSettings) _rooms.RenderWorld(world);
  }

  std::vector<std::pair<std::string, Engine::Vector2Int>> PlacesOfWorlds() const {
    std::vector<std::pair<std::string, Engine::Vector2Int>> places;
    for (const auto& world : _rooms.GetWorlds()) places.emplace_back(world->Guid(), world->Position());
    return places;
  }

  // ---- What the player sees of it

  // His next tap was meant for something else.
  void TellOfLoss(const std::string& sentence) const {
    StateOf<EntityPaletteData>()->Deselect();
    StateOf<WorldPaletteData>()->Deselect();
    StateOf<WorldPaletteData>()->onPaletteUpdated();
    _editor.editor->events->onHint(sentence);
  }

  void ShowWorlds() {
    const auto first = _rooms.GetFirstWorld();
    if (!_rooms.CurrentWorld() && first) {
      if (_selection->GetInstance()) _editor.editor->events->onBack();
      _editor.worldGrid->ChangeToWorld(first->Position());
      TellOfLoss("A friend has deleted this world.");
    }
    if (_hasNewMap && _editor.worldGrid->Object().IsActive()) _editor.worldGrid->Refresh();
  }

  void ShowKinds() {
    for (const auto& [kind, abilities] : _changedKinds)
      Attempt([&] { StageUpdate::ShowAbilities(*_editor.editor, *kind, abilities); });
    auto& handler = _editor.editor->Object().Require<EditorLoaderActionHandler>();
    const auto action = StateOf<UpdateModelInstancesEditorAction>();
    for (const std::string& model : _changedModels) {
      action->SetUpdatedModel(model);
      action->Run(handler);
    }
    if (_changedKinds.empty() && _goneKinds.empty() && _changedModels.empty()) return;
    const auto palette = StateOf<EntityPaletteData>();
    palette->Refresh();
    palette->onPaletteUpdated();
    std::vector<std::shared_ptr<Entity>> pictured;
    for (const auto& [guid, kind] : _library.entities)
      if ((_changedKinds.contains(kind) || WearsChangedModel(*kind)) && !kind->IsHidden() &&
          kind->HasProperty<SkinProperty>())
        pictured.push_back(kind);
    ShowIcons(_editor.loader->helpers.spriteGenerator, std::move(pictured)).Detach();
  }

  bool WearsChangedModel(const Entity& kind) const {
    const PropertyState* state = kind.GetPropertyState<PropertyModel>();
    return state && Contains(_changedModels, state->GetProperty<PropertyModel>()->model.In(*state).Get());
  }

  void ShowThings() {
    GameEditor& editor = *_editor.editor;
    const std::string open = _selection->GetInstance() ? _selection->GetEntity().Title() : "";
    const auto ability = open.empty() ? nullptr : _selection->SelectedAbility();
    const World& world = *_rooms.CurrentWorld();
    const Versions ofWorld = Find(RoomCollection, world.Guid());
    const Versions ofScreen = Find(ViewCollection, std::string(ViewGuid));
    Guids things = Differences::FindEntries(ofWorld.before, ofWorld.now, "instances");
    const Guids elements = Differences::FindEntries(ofScreen.before, ofScreen.now, "instances");
    StageUpdate::ShowThings(editor, world, things);
    StageUpdate::ShowThings(editor, _rooms.GetView(), elements);
    if (!ofWorld.AreSame()) {
      _rooms.UpdateAudio(world);
      _rooms.UpdateFilter(world);
    }
    _rooms.ToggleShadows(false);  // the editor does without, whatever the sun has brought
    auto& views = *_editor.states->Object().GetInChildren<ViewSelectionController>(true);
    views.ShowView(views.CurrentView());
    things.insert(elements.begin(), elements.end());
    const Instance* selected = _selection->GetInstance();
    const auto kind = selected ? _library.entities.GetByGuid(selected->GetEntity().guid) : nullptr;
    if (selected && !kind)
      _editor.editor->events->onBack();
    else if (selected && (things.contains(selected->Guid()) || _changedKinds.contains(kind)))
      _selection->Renew();
    if (!open.empty() && !_selection->GetInstance())
      TellOfLoss("A friend has deleted “" + open + "”.");
    else if (ability && !_selection->SelectedAbility())
      TellOfLoss("A friend has taken “" + ability->Title() + "” away.");
  }
};

// Blocks and sprites come after their pictures. What lacks one then has none.
class PaintedByOthers final : public StatefulObject {
 public:
  // Else they are fetched, and the game is told again.
  bool AreHere(const GameData& game) {
    if (_isFetching) return false;
    std::set<std::string> missing = FindMissingPictures(game);
    if (std::ranges::includes(_asked, missing)) return true;
    _asked.merge(missing);
    _isFetching = true;
    Fetch(game).Detach();
    return false;
  }

 private:
  static Task<> Fetch(GameData game) {
    const Task<> loading = LoadMissingPictures(std::move(game));
    const Engine::TaskEnd end{loading.State()};
    co_await end;
    co_await Engine::Wait::Frame();
    StateOf<PaintedByOthers>()->_isFetching = false;
    StateOf<OpenGame>()->ShowNews();
  }

  std::set<std::string> _asked;
  bool _isFetching = false;
};

// A rule names blocks by their places in the game's list, also the one that is open.
bool MovesBlocksOfOpenRule(const GameData& here, const GameData& joined) {
  return StateOf<SelectedCustomRule>()->SelectedRule() &&
         std::ranges::mismatch(here.blocks, joined.blocks).in1 != here.blocks.end();
}

// Its page would close in the middle of a word.
bool LosesThingOfOpenRule(const GameDataStore& here, const GameDataStore& joined) {
  const Instance* thing = StateOf<SelectedInstanceData>()->GetInstance();
  if (!thing || !StateOf<SelectedCustomRule>()->SelectedRule()) return false;
  const auto isIn = [thing](const GameDataStore& game) {
    const auto holds = [thing](const auto& place) {
      return std::ranges::count(place.instances, thing->Guid(), &InstanceData::guid) > 0;
    };
    return std::ranges::any_of(game.worlds, holds) || (game.view && holds(*game.view));
  };
  return isIn(here) && !isIn(joined);
}

}  // namespace

bool IsBusy(const EditorObjects& editor) {
  return editor.playtest->IsPlaytesting() || !editor.editor->Object().IsActiveInHierarchy() ||
         !Engine::App::Current().System<Engine::Input>().Fingers().empty();
}

Task<> ShowIcons(Engine::Ref<EntitySpriteGenerator> camera, std::vector<std::shared_ptr<Entity>> kinds) {
  const Task<> pictures = camera->GenerateEntitySprites(std::move(kinds));
  pictures.Detach();
  const Engine::TaskEnd end{pictures.State()};
  co_await end;
  StateOf<EntityPaletteData>()->onPaletteUpdated();
}

void TakeIn(const EditorObjects& editor, const GameCopy& here, const GameCopy& joined) {
  if (IsBusy(editor) || MovesBlocksOfOpenRule(here.game, joined.game) ||
      LosesThingOfOpenRule(here.content, joined.content))
    return;
  if (StateOf<PaintedByOthers>()->AreHere(joined.game)) Taking(editor, here, joined).Run();
}

}  // namespace Kelbo::Scenes
