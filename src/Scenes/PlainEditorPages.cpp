#include "Scenes/PlainEditorPages.h"

#include "Editor/EditorEvents.h"
#include "Editor/EditorKeys.h"
#include "Editor/EditorLoader.h"
#include "Editor/ExitEditor.h"
#include "Editor/GameEditor.h"
#include "Editor/PaintModeController.h"
#include "Editor/PaintTools.h"
#include "Editor/PaletteData.h"
#include "Editor/PlayController.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/WorldGridUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Template.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Scenes/EditorScene.h"
#include "Widgets/Kit.h"
#include "Widgets/StripItems.h"
#include "Widgets/ToggleStrip.h"

namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::Ui;
using State = GameEditorStateType;

template <class T>
std::shared_ptr<T> Asset() {
  return Engine::App::Current().assets.Get<T>();
}

// Selects an instance under a finger that stays.
class HoldToSelect final : public Engine::Component, public IInstanceTooltipManager {
 public:
  static constexpr float seconds = 0.5f;

  void AddTooltip(Instance&, bool) override {}
  void ActivateTooltip(Instance& instance, bool startSelection) override {
    DeactivateTooltip();
    if (startSelection) _waiting = StartRoutine(Select(&instance));
  }
  void DeactivateTooltip() override { _waiting.Stop(); }
  void SpawnTooltips() override {}
  void ClearAllTooltips() override { DeactivateTooltip(); }

 private:
  Engine::Routine Select(Engine::Ref<Instance> instance) {
    co_await Engine::Wait::RealSeconds(seconds);
    if (instance) Asset<SelectedInstanceData>()->SetInstance(*instance, true);
  }
  Engine::Routine _waiting;
};

class PlainPages final : public Engine::Component {
 public:
  EditorObjects made;
  Engine::Ref<Engine::SceneObject> edit, bar, palette, paintTools, selected, test, lost;
  Engine::Ref<ToggleStrip> strip;
  Engine::Ref<Engine::Label> selectedName, result;
  Engine::Ref<Engine::Button> deleteButton, paintButton;

  void Open(State page) {
    _page = page;
    _selection->Deselect();
    _state->SetState(page);
    constexpr auto none = EntityHighlightMode::None;
    if (page == State::World) _state->SetFocusState(EntityFocusMode::World, none);
    if (page == State::Objects) _state->SetFocusState(EntityFocusMode::Objects, none);
    if (page == State::View) _state->SetFocusState(EntityFocusMode::View, none);
    Show(*palette);
    FillStrip();
  }

  void Select(int index) {
    if (_page == State::World) return _ground->SetPieceIndex(index);
    if (_page != State::Objects) return;
    const int count = int(_things->PossibleEntities().size());
    if (index < count) return _things->SelectEntity(index);
    // The rest of the strip is what the game does not have yet.
    made.editor->CreateEntity(*_offered.at(size_t(index - count)));
  }

  void Deselect(int) {
    if (_page == State::World) _ground->Deselect();
    if (_page == State::Objects) _things->Deselect();
  }

  void ShowSelected() {
    selectedName->SetText(_selection->GetEntity().entityName);
    deleteButton->Object().SetActive(_selection->IsDeletable() &&
                                     !_selection->GetEntity().HasProperty<PropertyTagPlayer>());
    Show(*selected);
    _state->SetState(_selection->EditState());
    _state->SetFocusState(_selection->GetInstance(), _selection->FocusMode(), EntityHighlightMode::Instance);
  }

  void Delete() {
    Instance* instance = _selection->GetInstance();
    if (!instance || !deleteButton->Object().IsLive()) return;
    const Engine::Ref<Instance> deleted = instance;
    Open(_page);
    made.editor->DeleteAnyInstance(*deleted);
  }

  void Try() {
    result->SetText("");
    edit->SetActive(false);
    test->SetActive(true);
    _state->SetState(State::Play);
    _state->SetFocusState(EntityFocusMode::None, EntityHighlightMode::None);
  }

  // A block or a picture of one's own.
  void PaintOne() {
    if (_page != State::World) return made.exit->GoToSpriteCreator();
    _blocksBefore = _ground->PieceSets().size();
    made.exit->GoToBlockCreator();
  }

  // A new block is in the player's hand.
  void ShowWhatWasMade() {
    const bool hasNew = _page == State::World && _ground->PieceSets().size() > _blocksBefore;
    if (hasNew) _ground->SetPieceIndex(int(_blocksBefore));
    Open(_page);
    if (hasNew) strip->MoveTo(int(_blocksBefore));
  }

  void StopTrying() {
    test->SetActive(false);
    edit->SetActive(true);
    _selection->GetInstance() ? _state->SetState(_selection->EditState()) : _state->SetState(_page);
  }

  void Back() {
    if (made.worldGrid->Object().IsActive()) return made.worldGrid->Object().SetActive(false);
    if (made.playtest->IsPlaytesting()) return StopTrying();
    if (_selection->GetInstance()) return Open(_page);
    made.exit->Exit();
  }

  void OnCreated() override {
    strip->onSelectionChanged.Add(*this, [this](int index) { Select(index); });
    strip->onToggleDeselected.Add(*this, [this](int index) { Deselect(index); });
    _selection->onInstanceSelected.Add(*this, [this] { ShowSelected(); });
    _things->onPaletteUpdated.Add(*this, [this] {
      if (_page == State::Objects) FillStrip();
    });
    made.editor->events->onBack.Add(*this, [this] {
      if (_selection->GetInstance()) Open(_page);
    });
    // The map of worlds has the focus until it closes, maybe with another world open.
    made.worldGrid->onHide.Add(*this, [this] {
      if (edit->IsActive()) Open(_page);
    });
    made.keys->onEscape.Add(*this, [this] { Back(); });
    made.keys->onDelete.Add(*this, [this] { Delete(); });
    made.play.controller->onGameLost.Add(*this, [this] { result->SetText("Lost. Try again?"); });
    made.play.controller->onGameWon.Add(*this, [this] { result->SetText("You won!"); });
    made.exit->onSaveFailed.Add(*this, [this] { lost->SetActive(true); });
    Asset<EditorLoader>()->onSceneUnloaded.Add(*this, [this] { ShowWhatWasMade(); });
    made.loader->onDataProcessed.Add(*this, [this] {
      edit->SetActive(true);
      Open(State::World);
    });
  }

 private:
  void Show(Engine::SceneObject& contents) {
    palette->SetActive(&contents == palette.Get());
    selected->SetActive(&contents == selected.Get());
    paintTools->SetActive(&contents == palette.Get() && _page != State::View);
    // The game's own buttons stand at the lower edge, where they must be within reach.
    const bool isInMiddle = &contents == selected.Get() ? _selection->IsViewElement() : _page == State::View;
    paintButton->Object().SetActive(_page != State::View);
    auto& place = Engine::RectTransform::GetOrAdd(*bar);
    const float height = isInMiddle ? 0.5f : 0;
    place.SetAnchors({isInMiddle ? 0.5f : 0, height}, {isInMiddle ? 0.5f : 1, height});
    place.SetPivot({0.5f, height});
    place.SetSizeDelta({isInMiddle ? 340.0f : 0, place.SizeDelta().y});
  }

  void FillStrip() {
    ToggleStrip::Items items;
    int chosen = -1;
    const auto things = _things->PossibleEntities();
    if (_page == State::World) {
      for (const auto& piece : _ground->PieceSets()) items.push_back(piece.get());
      chosen = _ground->CurrentPieceSetIndex();
    } else if (_page == State::Objects) {
      for (const auto& thing : things) items.push_back(thing.get());
      chosen = _things->SelectedEntityIndex();
      _offered.clear();
      for (const auto& prototype : made.editor->library->prototypes)
        if (prototype->HasAnyProperties(_things->requiredProperties) && !IsInGame(*prototype))
          _offered.push_back(prototype);
      for (const auto& prototype : _offered) items.push_back(prototype.get());
    }
    strip->Init(items);
    strip->Object().SetActive(!items.empty());
    if (chosen >= 0 && chosen < int(items.size())) strip->Select(chosen);
  }

  bool IsInGame(const Entity& prototype) const {
    return !made.editor->library->entities.GetByPrototype(prototype).empty();
  }

  std::shared_ptr<CurrentEditorState> _state = Asset<CurrentEditorState>();
  std::shared_ptr<SelectedInstanceData> _selection = Asset<SelectedInstanceData>();
  std::shared_ptr<WorldPaletteData> _ground = Asset<WorldPaletteData>();
  std::shared_ptr<EntityPaletteData> _things = Asset<EntityPaletteData>();
  std::vector<std::shared_ptr<Entity>> _offered;
  State _page = State::World;
  size_t _blocksBefore = 0;  // before the player went to paint one
};

// ---- What stands on the screen

void AddTools(const Ui& page, PlainPages& pages) {
  Ui(Kit::AddGlassButton(page, "back", [&pages] { pages.Back(); })).At({0, 1}, {16, -16});
  Engine::Button& play = page.AddButton(
      "play", "Try it", [&pages] { pages.Try(); }, ButtonLook::Play);
  Ui(play).Width(120).At({1, 1}, {-16, -16});

  const Ui tools = page.AddPanel("Paint");
  pages.paintTools = &tools.Object();
  Ui(Kit::AddGlassButton(tools, "map", [map = pages.made.worldGrid] {
    map->Object().SetActive(true);
  })).At({0, 1}, {68, -16});
  PaintTools::AddTo(tools, *pages.made.paintMode);
}

void AddPalette(const Ui& bar, PlainPages& pages) {
  const Ui column = bar.AddColumn().Spacing(8).Named("Palette");
  pages.palette = &column.Object();
  const Ui tabs = column.AddRow().Spacing(8);
  auto& group = tabs.Get<Engine::ToggleGroup>();
  const auto add = [&](const char* name, State page) {
    Engine::Toggle& tab = tabs.AddTab(name, &group, [&pages, page](bool isOn) {
      if (isOn) pages.Open(page);
    });
    Ui(tab).Grow();
    return &tab;
  };
  add("Ground", State::World)->SetOnSilently(true);
  add("Things", State::Objects);
  add("Screen", State::View);
  pages.paintButton = &tabs.AddIconButton("plus", [&pages] { pages.PaintOne(); });
  pages.strip = &ToggleStrip::AddTo(column, StripItems::Tile(), StripChoice::OneOrNone);
}

void AddSelected(const Ui& bar, PlainPages& pages) {
  const Ui row = bar.AddRow().Spacing(8).Named("Selected").Hidden();
  pages.selected = &row.Object();
  pages.selectedName = &row.AddTitle("");
  Ui(*pages.selectedName).Grow();
  pages.deleteButton = &row.AddIconButton(
      "trash", [&pages] { pages.Delete(); }, ButtonLook::Danger);
  row.AddButton("Done", [&pages] { pages.Back(); });
}

void AddTest(const Ui& screen, PlainPages& pages) {
  const Ui page = screen.AddPanel("Test").Hidden();
  pages.test = &page.Object();
  Ui(Kit::AddGlassButton(page, "edit", [&pages] { pages.StopTrying(); })).At({1, 1}, {-16, -16});
  pages.result = &page.AddTitle("");
  pages.result->SetAlign(Engine::TextAlign::Center);
  Ui(*pages.result).Width(260).At({0.5f, 0.75f});
}

void AddSaveFailed(const Ui& screen, PlainPages& pages) {
  const Ui card = screen.AddDialog();
  const Engine::Ref<Engine::SceneObject> dialog = card.Object().Parent();
  pages.lost = dialog;
  dialog->SetActive(false);
  card.AddTitle("Your game is not saved yet");
  card.AddText("There seems to be no connection. Your game is still open here.");
  const Engine::Ref<ExitEditor> exit = pages.made.exit;
  const auto add = [&](const char* text, auto action, ButtonLook look) {
    card.AddButton(
        text,
        [dialog, action] {
          dialog->SetActive(false);
          action();
        },
        look);
  };
  add(
      "Try again", [exit] { exit->Exit(); }, ButtonLook::Primary);
  add(
      "Keep editing", [] {}, ButtonLook::Normal);
  add(
      "Leave without saving", [exit] { exit->LeaveWithoutSaving(); }, ButtonLook::Danger);
}

}  // namespace

void AddPlainEditorPages(Engine::Scene&, const EditorObjects& editor) {
  const Ui screen(*editor.screen);
  auto& pages = screen.Get<PlainPages>();
  pages.made = editor;
  pages.made.editor->tooltipManager = &screen.Get<HoldToSelect>();
  const Ui page = screen.AddPanel("Edit").Hidden();
  pages.edit = &page.Object();
  AddTools(page, pages);
  const Ui bar = page.AddColumn().Padding(12).Background(Engine::Theme::Get().surface, 16).Named("Bar");
  bar.Floating().FitContents();
  pages.bar = &bar.Object();
  AddPalette(bar, pages);
  AddSelected(bar, pages);
  AddTest(screen, pages);
  AddSaveFailed(screen, pages);
}

}  // namespace Kelbo::Scenes
