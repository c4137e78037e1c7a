#include "EditorUI/EditorScreen.h"

#include <algorithm>

#include "Behaviours/InstanceSkinSprite.h"
#include "Behaviours/WorldProperties.h"
#include "Database/CurrentGame.h"
#include "Database/GameDataDbCommon.h"
#include "Editor/EditorEvents.h"
#include "Editor/EditorKeys.h"
#include "Editor/EditorLoader.h"
#include "Editor/EditorStateController.h"
#include "Editor/EntityProxyController.h"
#include "Editor/ExitEditor.h"
#include "Editor/GameEditor.h"
#include "Editor/OpenGame.h"
#include "Editor/PaintModeController.h"
#include "Editor/PaintTools.h"
#include "Editor/PlayController.h"
#include "Editor/TakeIn.h"
#include "Editor/ViewControllers.h"
#include "Editor/WorldController.h"
#include "Editor/WorldGridUI.h"
#include "EditorUI/BringBack.h"
#include "EditorUI/EditorBar.h"
#include "EditorUI/EditorPages.h"
#include "EditorUI/EditorPanel.h"
#include "EditorUI/EditorUI.h"
#include "EditorUI/EditorUIEvents.h"
#include "EditorUI/InstanceTooltips.h"
#include "EditorUI/Libraries/LibraryPages.h"
#include "EditorUI/Parameters/ParameterPage.h"
#include "EditorUI/PlaytestTools.h"
#include "EditorUI/PublishUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/ObjectID.h"
#include "Foundation/OpenPanels.h"
#include "Foundation/Scenes.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/RuleBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Storage/GameData.h"
#include "Widgets/Effects.h"
#include "Widgets/FitText.h"
#include "Widgets/HomeState.h"
#include "Widgets/IconNames.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/StripItems.h"

namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::Ui;
using Mode = EntityFocusMode;

// The ways between the pages, and out of the editor.
class EditorWays final : public Engine::Component {
 public:
  EditorObjects made;
  Engine::Ref<EditorUI> ui;
  Engine::Ref<RulesPage> thing;
  Engine::Ref<PlayPage> test;
  Engine::Ref<PublishUI> publish;
  // Questions above all pages.
  Engine::Ref<Engine::SceneObject> notOpened, notSaved, shutOut;
  Engine::Ref<Engine::Label> whyNotOpened, whyNotSaved, whyShutOut;
  Engine::Ref<TestResult> result;

  bool IsOn(std::initializer_list<PageName> pages) const {
    return std::ranges::any_of(pages,
                               [&](PageName page) { return ui->CurrentPageId() == EditorPageId(page); });
  }
  bool IsOnWork() const { return IsOn({PageName::Ground, PageName::Things, PageName::Screen}); }

  // The page from which things are selected.
  void BackToWork() {
    _selection->Deselect();
    while (!IsOnWork() && ui->CanGoBack()) ui->Back();
  }

  void Back() {
    if (made.worldGrid->Object().IsActive()) return made.worldGrid->Object().SetActive(false);
    if (publish->Object().IsActive()) return publish->Hide();
    if (IsOnWork()) return made.exit->Exit();
    if (IsOn({PageName::Abilities})) return BackToWork();
    ui->Back();
    // What stood in for the game, or for a thing that is nowhere, went when the test began.
    if (!IsOn({PageName::Abilities}) || _selection->GetInstance()) return;
    if (_stoodFor)
      made.proxies->Edit(_stoodFor);
    else
      BackToWork();
  }

  // A test pauses, as a shared game does: who pressed it again would else leave the editor. Once
  // it is over there is nothing to pause.
  void OnEscape() {
    if (!IsOn({PageName::Test}) || !made.play.controller->IsGameInProgress() || result->IsShown())
      return Back();
    Object().GetInChildren<DebugToolsUI>(true)->TogglePause();
  }

  void Stay() {
    notSaved->SetActive(false);
    made.exit->Stay();
  }

  static void Open() { Engine::App::Current().scenes.Load(Edit).Detach(); }

  void Try() {
    // Afterwards the player sees the thing, not a setting that the test may have changed.
    while (!IsOnWork() && !IsOn({PageName::Abilities}) && ui->CanGoBack()) ui->Back();
    const bool isStandIn = _selection->GetInstance() && !_selection->IsOverrideAllowed();
    _stoodFor = isStandIn ? made.editor->library->entities.GetByGuid(_selection->GetEntity().guid) : nullptr;
    ui->ShowPage(*EditorPageId(PageName::Test));
  }

  void Delete() {
    if (!_selection->GetInstance() || !thing->Object().IsActiveInHierarchy() ||
        !thing->deleteButton->IsActive())
      return;
    thing->DeleteInstance();
  }

  // Worlds, their cameras and games have no shape that one could touch, and a game stands
  // nowhere.
  template <class Role>
  void Select() {
    for (const auto& instance : made.stage->Instances())
      if (instance && instance->GetEntity().HasProperty<Role>())
        return _selection->SetInstance(*instance, true);
  }
  void SelectGame() {
    const auto games = made.editor->library->entities.GetByProperty<PropertyTagGame>();
    if (!games.empty()) made.proxies->Edit(games.front());
  }

  void OnCreated() override {
    _selection->onInstanceSelected.Add(*this, [this] {
      const bool isAbilityOpen = _selection->SelectedAbilityIndex() >= 0;
      if (!isAbilityOpen && !IsOn({PageName::Test})) ui->ShowPage(*EditorPageId(PageName::Abilities));
    });
    _selection->onAbilitySelected.Add(*this, [this] {
      if (IsOn({PageName::Abilities}) && _selection->SelectedAbility())
        ui->ShowPage(*EditorPageId(PageName::Settings));
    });
    // A friend may have taken it away.
    _selection->onRenewed.Add(*this, [this] {
      if (IsOn({PageName::Settings}) && !_selection->SelectedAbility())
        ui->ShowPage(*EditorPageId(PageName::Abilities));
    });
    ui->onPageChanged.Add(*this, [this] {
      made.proxies->OnPageChanged(ui->CurrentPageId());
      // Half of them would lie below the panel.
      made.handles->SetActive(!IsOn({PageName::Settings}));
    });
    made.editor->events->onBack.Add(*this, [this] {
      if (_selection->GetInstance()) BackToWork();
    });
    // The map of worlds has the focus until it closes, maybe with another world open.
    made.worldGrid->onHide.Add(*this, [this] {
      if (IsOnWork()) ui->ShowPage(*ui->CurrentPageId());
    });
    made.keys->onEscape.Add(*this, [this] { OnEscape(); });
    made.keys->onDelete.Add(*this, [this] { Delete(); });
    StateOf<EditorLoader>()->onSceneUnloaded.Add(*this, [this] { ShowWhatWasMade(); });
    made.exit->onSaveFailed.Add(*this, [this] {
      whyNotSaved->SetText(StateOf<OpenGame>()->Problem() + " Your game is still open here.");
      notSaved->SetActive(true);
    });
    StateOf<OpenGame>()->onShutOut.Add(*this, [this] { TellOfShutOut(); });
    StateOf<OpenGame>()->onJoined.Add(
        *this, [this](const GameCopy& here, const GameCopy& joined) { TakeIn(made, here, joined); });
    for (auto* begun : {&made.play.controller->onPlay, &made.play.controller->onStartFailed})
      begun->Add(*this, [this] { test->OnPlay(); });
    made.loader->onDataProcessed.Add(*this, [this] {
      ui->ShowPage(*EditorPageId(PageName::Ground));
      const std::string shared = std::exchange(StateOf<SharingData>()->gameGuid, "");
      if (shared != StateOf<CurrentGame>()->Guid()) return;
      publish->hasPicture = true;
      publish->Object().SetActive(true);
    });
    _opening = made.loading->CreateLoadingBlock("Opening your game");
    made.loader->onDataProcessed.Add(*this, [this] { _opening.Dispose(); });
    made.loader->onLoadFailed.Add(*this, [this](const std::exception_ptr& failure) {
      _opening.Dispose();
      whyNotOpened->SetText(
          GameDataDbCommon::WhyNotOpened(failure, "Is there a connection? Nothing of your game is lost."));
      notOpened->SetActive(true);
    });
    ListenToPages();
  }

 private:
  void ListenToPages() {
    const auto events = StateOf<EditorUIEvents>();
    events->onLibraryDone.Add(*this, [this] { ui->Back(); });
    events->onChooseSprite.Add(*this, [this] { ui->ShowPage(*EditorPageId(PageName::SpriteLibrary)); });
    events->onGoToBlockCreator.Add(*this, [this] {
      _blocksBefore = int(StateOf<WorldPaletteData>()->PieceSets().size());
      made.exit->GoToBlockCreator();
    });
    events->onGoToSpriteCreator.Add(*this, [this] { made.exit->GoToSpriteCreator(); });
    events->onSpritePainted.Add(*this, [this](const std::string& guid) { _paintedSprite = guid; });
    events->onSpriteSelected.Add(*this, [this](const std::string& guid) {
      const auto look = std::dynamic_pointer_cast<SkinProperty>(SelectedProperty());
      if (look && look != _painting) Wear(guid).Detach();
    });
  }

  std::shared_ptr<Property> SelectedProperty() const {
    const auto ability = std::dynamic_pointer_cast<PropertyRule>(_selection->SelectedAbility());
    return ability ? ability->State()->GetProperty() : nullptr;
  }

  // A picture was chosen among other looks. Its thing learns to look like one.
  Engine::Task<> Wear(std::string picture) {
    co_await Engine::Wait::Frame();  // first the player comes back from the pictures
    if (!_selection->GetInstance()) co_return;
    const std::string wearer = _selection->GetInstance()->Guid();
    ui->ShowPage(*EditorPageId(PageName::Abilities));
    auto& abilities =
        ui->GetPage(*EditorPageId(PageName::AbilityLibrary))->Object().Require<RuleLibraryPage>();
    const Engine::Task<> learning = abilities.AddProperty(_painting);
    co_await learning;
    const Instance* selected = _selection->GetInstance();
    if (selected && selected->Guid() == wearer && SelectedProperty() == _painting)
      StateOf<EditorUIEvents>()->onSpriteSelected(picture);
  }

  void TellOfShutOut() const {
    const std::string& game = StateOf<CurrentGame>()->Guid();
    whyShutOut->SetText(
        "Its maker has shared it with everybody, deleted it, or makes it alone now. What you made is a game "
        "of your own: \"" +
        StateOf<CurrentGame>()->GetGameData()->title + "\".");
    publish->Object().SetActive(false);
    // By which the player finds it.
    if (const auto pictures = made.exit->pictures) pictures->CaptureDraft(game).Detach();
    shutOut->SetActive(true);
  }

  // What was painted or built meanwhile shows. A new block is in the player's hand, a
  // picture on the thing for which it was painted.
  void ShowWhatWasMade() {
    if (const std::string sprite = std::exchange(_paintedSprite, ""); !sprite.empty()) {
      StateOf<EditorUIEvents>()->onSpriteSelected(sprite);
      if (IsOn({PageName::SpriteLibrary})) return ui->Back();
    }
    const auto blocks = StateOf<WorldPaletteData>();
    const bool hasNew = _blocksBefore >= 0 && int(blocks->PieceSets().size()) > _blocksBefore;
    if (hasNew) blocks->SetPieceIndex(_blocksBefore);
    _blocksBefore = -1;
    if (const auto page = hasNew ? EditorPageId(PageName::Ground) : ui->CurrentPageId()) ui->ShowPage(*page);
  }

  std::shared_ptr<SelectedInstanceData> _selection = StateOf<SelectedInstanceData>();
  std::shared_ptr<SkinPropertySprite> _painting = Assets().Get<SkinPropertySprite>();
  std::shared_ptr<Entity> _stoodFor;  // when the test began
  LoadingBlock _opening;
  int _blocksBefore = -1;  // when the player went to paint one
  std::string _paintedSprite;
};

// ---- The bars at the lower edge

Ui AddStripPage(const Ui& pages, EditorPanel& panel, PageName name) {
  const Ui row = pages.AddRow().Spacing(8).Grow();
  EditorPage& page = AddEditorPage(row, panel, name);
  const auto item = StripItems::Tile({.longPress = true});
  page.strip = &AnchoredToggleStrip::AddTo(row, item);
  Ui(*page.strip).Grow();
  return row;
}

void AddGround(const Ui& pages, EditorPanel& panel, EditorUI& ui) {
  const Ui row = AddStripPage(pages, panel, PageName::Ground);
  auto& page = row.Get<WorldPage>();
  page.editorPage = row.Object().GetComponent<EditorPage>();
  const auto add = [&](const char* icon, const char* name, std::function<void()> action) {
    Engine::Button& button = row.AddIconButton(icon, std::move(action), ButtonLook::Normal);
    IconName::Set(button, name);
    return &button.Object();
  };
  page.editButton = add("edit", "Paint on this block", [&page] { page.EditPiece(); });
  page.cloneButton = add("copy", "Paint a copy", [&page] { page.ClonePiece(); });
  page.libraryButton =
      add("plus", "Painted blocks", [&ui] { ui.ShowPage(*EditorPageId(PageName::BlockLibrary)); });
}

void AddThings(const Ui& pages, EditorPanel& panel, EditorUI& ui) {
  const Ui row = AddStripPage(pages, panel, PageName::Things);
  auto& page = row.Get<ObjectsPage>();
  page.editorPage = row.Object().GetComponent<EditorPage>();
  StateOf<EntityPaletteData>()->onPaletteUpdated.Add(page, [&page] {
    if (page.IsLive()) page.Reload();
  });
  row.AddButton(
      "plus", "More", [&ui] { ui.ShowPage(*EditorPageId(PageName::EntityLibrary)); }, ButtonLook::Primary);
}

void AddScreen(const Ui& pages, EditorPanel& panel, EditorUI& ui, EditorWays& ways) {
  const Ui row = pages.AddRow().Spacing(8).Grow();
  AddEditorPage(row, panel, PageName::Screen);
  row.Get<ViewPage>();
  auto* views = ways.made.states->Object().GetInChildren<ViewSelectionController>(true);
  row.AddText("Screen");
  views->viewIndicator = &row.AddText("0");
  IconName::Set(row.AddIconButton(
                    "forward", [views] { views->ToggleNextView(); }, ButtonLook::Normal),
                "Next screen");
  row.AddSpace();
  IconName::Set(row.AddIconButton(
                    "play", [&ways] { ways.Try(); }, ButtonLook::Play),
                "Try it");
  row.AddButton(
      "plus", "More", [&ui] { ui.ShowPage(*EditorPageId(PageName::ElementLibrary)); }, ButtonLook::Primary);
}

void AddWork(const Ui& screen, EditorUI& ui, EditorWays& ways) {
  const EditorBar& lines = EditorBar::AddTo(screen, "Work", ui, ways.made);
  auto& panel = lines.Object().Require<EditorPanel>();
  const Ui bar(*lines.secondLine);
  panel.navigation = &ToggleStrip::In(Ui(*lines.firstLine), StripItems::Tab());
  panel.navigation->onSelectionChanged.Add(panel, [&panel](int tab) { panel.OnNavigationChanged(tab); });
  panel.onPageSelected.Add(ui, [&ui](EditorPage& page) { ui.ShowPage(*page.id); });
  AddGround(bar, panel, ui);
  AddThings(bar, panel, ui);
  AddScreen(bar, panel, ui, ways);
  panel.navigationPages = panel.pages;
}

// What the selected thing can do.
void AddThing(const Ui& screen, EditorUI& ui, EditorWays& ways) {
  EditorBar& lines = EditorBar::AddTo(screen, "Thing", ui, ways.made);
  auto& panel = lines.Object().Require<EditorPanel>();
  const Ui head(*lines.firstLine), row = Ui(*lines.secondLine).AddRow().Spacing(8).Grow();
  EditorPage& page = AddEditorPage(row, panel, PageName::Abilities);
  auto& abilities = row.Get<RulesPage>();
  abilities.editorPage = &page;
  abilities.gameEditor = ways.made.editor;
  ways.thing = &abilities;
  abilities.title = &head.AddTitle("");
  SetLines(*abilities.title, 2);
  lines.title = &abilities.title->Object();
  lines.Place();
  // Each thing has one of these or none. The buttons beside them stay where they are: else who taps
  // "Done" or "Add" without looking would delete the next thing.
  const Ui own = head.AddRow().Named("Own").Width(Engine::InterfaceTheme::Get().controlHeight);
  Engine::Button& pack = own.AddIconButton("gift", {}, ButtonLook::Normal);
  IconName::Set(pack, "Take it along");
  abilities.kitButton = &pack.Object();
  Engine::Button& bin = own.AddIconButton(
      "trash", [&ways] { ways.Delete(); }, ButtonLook::Danger);
  IconName::Set(bin, "Delete it");
  abilities.deleteButton = &bin.Object();
  head.AddButton("Done", [&ways] { ways.BackToWork(); });
  row.AddButton(
      "plus", "Add", [&ui] { ui.ShowPage(*EditorPageId(PageName::AbilityLibrary)); }, ButtonLook::Primary);
  abilities.hint = &row.AddText("What can it do? Add the first thing.").Object();
  page.strip = &ToggleStrip::AddTo(row, StripItems::Wide(StripItems::Deletable(), 124), StripChoice::Any);
  Ui(*page.strip).Grow();
}

// ---- Over the game

// Where the editor looks while these show.
void ShowIn(const Ui& element, std::vector<Mode> modes) {
  auto& shown = element.Get<FocusDependantUI>();
  shown.focusMode = std::move(modes);
  shown.highlightMode = {EntityHighlightMode::None, EntityHighlightMode::Instance};
  StateOf<CurrentEditorState>()->onFocusStateChanged.Add(
      shown, [&shown](const EditorFocusState& state) { shown.SetFocus(state); });
}

void AddPaintTools(const Ui& screen, const EditorObjects& editor) {
  const Ui tools = screen.AddPanel("Paint").Hidden();
  ShowIn(tools, {Mode::World, Mode::Objects});
  PaintTools::AddTo(tools, *editor.paintMode);
}

void AddTop(const Ui& screen, EditorWays& ways) {
  const Ui top = screen.AddPanel("Top").Hidden();
  // Elements of the game's screen stand here as well, so these go while they are edited.
  ShowIn(top, {Mode::World, Mode::Objects, Mode::Entity, Mode::WorldEntity});
  const auto addTo = [](const Ui& parent, const char* icon, const char* name, std::function<void()> action) {
    Engine::Button& button = Kit::AddGlassButton(parent, icon, std::move(action));
    IconName::Set(button, name);
    return Ui(button);
  };
  addTo(top, "back", "Back", [&ways] { ways.Back(); }).At({0, 1}, {16, -16});
  Ui(top.AddButton(
         "play", "Try it", [&ways] { ways.Try(); }, ButtonLook::Play))
      .Width(120)
      .At({1, 1}, {-16, -16});
  const Ui tools = top.AddPanel("Of the game");
  ShowIn(tools, {Mode::World, Mode::Objects});
  addTo(tools, "share", "Share your game", [&ways] {
    ways.publish->Object().SetActive(true);
  }).At({1, 1}, {-148, -16});
  addTo(tools, "map", "Worlds", [&ways] {
    ways.made.worldGrid->Object().SetActive(true);
  }).At({0, 1}, {68, -16});
  // What has no shape that one could tap.
  const auto add = [&](const char* icon, const char* name, const char* word, float down,
                       std::function<void()> action) {
    constexpr float width = 104, side = 44;
    Ui face = addTo(tools, icon, name, std::move(action));
    face.Size(width, side).Padding({width - side, 0, 0, 0}).At({1, 1}, {-16, -down});
    Engine::Label& label = tools.AddSmallText(word);
    label.color = Engine::InterfaceTheme::Get().onGlass;
    label.SetAlign(Engine::TextAlign::Right);
    Ui(label).Size(width - side - 8, 18).At({1, 1}, {-16 - side, -down - 13});
  };
  add("trophy", "How one wins, and all else about the game", "Game", 76, [&ways] { ways.SelectGame(); });
  add("cloud", "Sky, light and sound", "Sky", 128, [&ways] { ways.Select<PropertyWorld>(); });
  add("camera", "What players see", "Camera", 180, [&ways] { ways.Select<PropertyTagCamera>(); });
}

void AddTest(const Ui& screen, EditorUI& ui, EditorWays& ways) {
  const Ui whole = screen.AddPanel("Test");
  auto& panel = whole.Get<EditorPanel>();
  ui.panels.emplace_back(&panel);
  const Ui page = whole.AddPanel();
  AddEditorPage(page, panel, PageName::Test);
  auto& test = page.Get<PlayPage>();
  ways.test = &test;
  Engine::Button& stop = Kit::AddGlassButton(page, "edit", [&ways] { ways.Back(); });
  IconName::Set(stop, "Build on", "The game is still loading.");
  Ui(stop).At({1, 1}, {-16, -16});
  test.stopButton = &stop;
  AddTestTools(page, ways.made);
  ways.result = &TestResult::AddTo(page, *ways.made.play.controller, [&ways] {
    ways.Back();
    ways.Try();
  });
}

void AddQuestions(const Ui& screen, EditorWays& ways) {
  const Engine::Ref<ExitEditor> exit = ways.made.exit;
  ways.whyNotOpened = &AddQuestion(screen, ways.notOpened, "Your game did not open", "",
                                   {{"Try again", ButtonLook::Primary, [] { EditorWays::Open(); }},
                                    {"Leave", ButtonLook::Normal, [exit] { exit->Exit(); }}},
                                   [exit] { exit->Exit(); });
  ways.whyNotSaved =
      &AddQuestion(screen, ways.notSaved, "Your game is not saved yet", "",
                   {{"Try again", ButtonLook::Primary, [exit] { exit->TryAgain(); }},
                    {"Keep editing", ButtonLook::Normal, [exit] { exit->Stay(); }},
                    {"Leave without saving", ButtonLook::Danger, [exit] { exit->LeaveWithoutSaving(); }}},
                   [&ways] { ways.Stay(); });
  ways.whyShutOut = &AddQuestion(screen, ways.shutOut, "You can't change this game any more", "",
                                 {{"Go on with mine", ButtonLook::Primary, [exit] { exit->Stay(); }}});
}

void AddTooltips(Engine::Scene& scene, const EditorObjects& editor) {
  auto& tooltips = scene.Create("Tooltip manager").AddComponent<InstanceTooltipManager>();
  // Like the handles, they are in no picture of the game.
  tooltips.tooltipRoot = &Ui(*editor.handles).AddPanel("Signs").Object();
  tooltips.camera = editor.camera;
  tooltips.stage = editor.stage;
  tooltips.focusModes = {Mode::Objects};
  // These have no looks that a sign could stand above.
  for (const char* name : {"Game", "World", "Camera"})
    tooltips.ignoreTooltips.push_back(Engine::App::Current().assets.Get<Entity>(name));
  editor.editor->tooltipManager = &tooltips;
  // Of the game, and of each further world that is opened.
  editor.stage->onRoomInstancesLoaded.Add(tooltips, [&tooltips] { tooltips.SpawnTooltips(); });
  StateOf<CurrentEditorState>()->onFocusStateChanged.Add(
      tooltips, [&tooltips](const EditorFocusState& state) { tooltips.SetFocus(state); });
}

}  // namespace

std::shared_ptr<ObjectID> EditorPageId(PageName name) {
  // In the order of `PageName`. Players read the first three, on their tabs.
  static constexpr const char* titles[] = {
      "Ground", "Things",        "Screen",         "Abilities",      "Settings",        "Writing",
      "Test",   "Block library", "Sprite library", "Entity library", "Element library", "Ability library"};
  const std::string title = titles[int(name)];
  return PageId("editor/" + title, title);
}

Engine::Label& AddQuestion(const Ui& screen, Engine::Ref<Engine::SceneObject>& dialog, const char* title,
                           const char* text, std::vector<Choice> choices, std::function<void()> close) {
  const Ui card = screen.AddDialog();
  dialog = card.Object().Parent();
  dialog->SetActive(false);
  Cover::AddTo(*dialog, std::move(close));
  card.AddTitle(title);
  Engine::Label& reason = card.AddText(text);
  for (const Choice& choice : choices)
    card.AddButton(
        choice.text,
        [dialog, action = choice.action] {
          dialog->SetActive(false);
          action();
        },
        choice.look);
  return reason;
}

EditorPage& AddEditorPage(const Ui& object, EditorPanel& panel, PageName name) {
  auto& page = object.Get<EditorPage>();
  page.id = EditorPageId(name);
  object.Named(page.id->displayName);
  panel.pages.emplace_back(&page);
  return page;
}

void AddEditorPages(Engine::Scene& scene, const EditorObjects& editor) {
  const Ui screen(*editor.screen);
  auto& ui = screen.Get<EditorUI>();
  auto& ways = screen.Get<EditorWays>();
  ways.made = editor;
  ways.ui = &ui;
  AddTooltips(scene, editor);
  AddTop(screen, ways);
  AddPaintTools(screen, editor);
  AddWork(screen, ui, ways);
  AddThing(screen, ui, ways);
  ParameterPage& settings = AddSettingsPanel(screen, editor, ui);
  AddRuleEditor(screen, ui, settings);
  AddLibraries(screen, editor, ui);
  AddKitPages(screen, editor, ui);
  AddTest(screen, ui, ways);
  BringBack& back = BringBack::AddTo(screen);
  ways.publish = &AddPublishDialog(screen, editor);
  AddQuestions(screen, ways);
  ui.onPageChanged.Add(back, [&back, &ways] {
    back.Show(ways.IsOnWork() || ways.IsOn({PageName::Abilities, PageName::Settings}));
    const bool isElement = StateOf<SelectedInstanceData>()->IsViewElement();
    back.LeaveRoom(ways.IsOn({PageName::Settings}), ways.IsOn({PageName::Abilities}) && !isElement);
    // Whoever writes a rule has gone on.
    if (ways.IsOn({PageName::Writing})) back.Forget();
  });
  editor.keys->onUndo.Add(back, [&back] { back.Restore(); });
  editor.stage->onRoomInstancesLoaded.Add(back, [&back] { back.Forget(); });
  IconNames::AddTo(scene);
  FlashText& message = FlashText::AddTo(screen);
  StateOf<EditorUIEvents>()->onNotice.Add(message,
                                          [&message](const std::string& text) { message.Show(text, 4); });
  message.panel->SetParent(editor.notices.Get(), false);
  editor.editor->events->onHint.Add(message, [&message](const std::string& text) { message.Show(text, 4); });
  for (PageName page : {PageName::Abilities, PageName::Settings, PageName::AbilityLibrary,
                        PageName::SpriteLibrary, PageName::Writing})
    editor.proxies->proxyAllowedPages.push_back(EditorPageId(page));
  for (PageName page : {PageName::AbilityLibrary, PageName::SpriteLibrary, PageName::Writing})
    editor.proxies->proxyStageHiddenPages.push_back(EditorPageId(page));
}

}  // namespace Kelbo::Scenes
