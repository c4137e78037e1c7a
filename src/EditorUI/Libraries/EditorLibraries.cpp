#include "Editor/EditorStateController.h"
#include "Editor/PaletteData.h"
#include "Editor/ViewControllers.h"
#include "EditorUI/EditorPanel.h"
#include "EditorUI/EditorScreen.h"
#include "EditorUI/EditorUI.h"
#include "EditorUI/Libraries/LibraryPages.h"
#include "EditorUI/Parameters/ParameterPage.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/IconPicture.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/ObjectID.h"
#include "RuleSystem/Rule.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Widgets/Kit.h"
#include "Widgets/SidePanel.h"
#include "Widgets/StripItems.h"
#include "Widgets/UiAnimation.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Ui;

struct Shelf {
  PageName name;
  const char *title, *empty;
};

// A whole screen with the way back.
template <class Page>
Page& AddLibrary(EditorPanel& panel, EditorUI& ui, const Shelf& shelf, bool descriptions) {
  const Ui object = Ui(panel).AddPanel();
  AddEditorPage(object, panel, shelf.name);
  const Ui page = Kit::AddPage(object, shelf.title, [&ui] { ui.Back(); }).Padding(0);
  Page& made = object.Get<Page>();
  if constexpr (std::is_same_v<Page, RuleLibraryPage>)
    made.tabs = &ToggleStrip::In(page.AddRow().Padding({16, 4}).Spacing(8), StripItems::Tab());
  const Ui list = page.AddPanel("List").Grow();
  made.libraryUI = &LibraryUI::AddTo(list, descriptions);
  const Ui sign = Kit::AddEmpty(list, "gift", shelf.empty);
  made.libraryUI->emptySign = &sign.Object();
  if constexpr (std::is_same_v<Page, RuleLibraryPage>) {
    const Ui way = page.AddRow().Padding(16).Aligned(Engine::Align::Center);
    Kit::AddNextStep(way, "star", "See what is ready-made", [&made] {
      made.tabs->Select(1);
      made.OnOptionChanged(1);
    });
    made.wayToReadyMade = &way.Object();
  }
  if constexpr (std::derived_from<Page, PaintedLibraryPage>) {
    const Ui rows(*made.libraryUI->loadingPanel->Parent());
    const Ui failed =
        Kit::AddEmpty(rows, "cloud", std::string(shelf.title) + " can't get here. Are you online?");
    Kit::AddNextStep(failed, "refresh", "Try again", [&made] { made.Load().Detach(); });
    made.failedSign = &failed.Hidden().Object();
  }
  return made;
}

std::shared_ptr<Engine::Sprite> NewIcon() {
  const auto& look = Engine::InterfaceTheme::Get();
  return Engine::PaintIcon("plus", look.onAccent, look.accent);
}

}  // namespace

void AddLibraries(const Ui& screen, const EditorObjects& editor, EditorUI& ui) {
  const Ui whole = screen.AddPanel("Libraries");
  auto& panel = whole.Get<EditorPanel>();
  ui.panels.emplace_back(&panel);

  auto& things = AddLibrary<EntityLibraryPage>(
      panel, ui, {PageName::EntityLibrary, "Things for your game", "No more things."}, false);
  things.context = editor.editor;
  things.entityProperties = StateOf<EntityPaletteData>()->requiredProperties;

  auto& elements = AddLibrary<ViewEntityLibraryPage>(
      panel, ui, {PageName::ElementLibrary, "For the screen", "No more elements."}, false);
  elements.context = editor.editor;
  elements.entityProperties = {Assets().Get<PropertyTagUI>()};
  elements.createInstance = true;
  elements.viewSelectionController = editor.states->Object().GetInChildren<ViewSelectionController>(true);

  auto& abilities = AddLibrary<RuleLibraryPage>(
      panel, ui, {PageName::AbilityLibrary, "What can it do?", "It can do all of this already."}, true);
  abilities.context = editor.editor;
  abilities.customRule = StateOf<RuntimeLibrary>()->rulePrototype;
  for (const char* first :
       {"shelf/Moves", "shelf/Health and danger", "shelf/Treasures", "shelf/Surprises", "shelf/Another look"})
    abilities.initialCategories.push_back(Assets().Get<LibraryCategoryID>(first));
  for (const char* any : {"shelf/Game", "shelf/Touch and words"})
    abilities.bodilessCategories.push_back(Assets().Get<LibraryCategoryID>(any));

  AddLibrary<BlockLibraryPage>(panel, ui, {PageName::BlockLibrary, "Painted blocks", ""}, false)
      .newBlockSprite = NewIcon();
  AddLibrary<SpriteLibraryPage>(panel, ui, {PageName::SpriteLibrary, "Painted pictures", ""}, false)
      .newSprite = NewIcon();
}

ParameterPage& AddSettingsPanel(const Ui& screen, const EditorObjects& editor, EditorUI& ui) {
  SidePanel& side = SidePanel::AddTo(screen, "Settings");
  side.onHidden.Add(ui, [&ui] {
    if (ui.CurrentPageId() == EditorPageId(PageName::Settings)) ui.Back();
  });
  EditorPanel& panel = side.Object().AddComponent<EditorPanel>();
  panel.uiAnimation = side.Object().GetComponent<UiAnimation>();
  ui.panels.emplace_back(&panel);

  const Ui column = side.Content().AddColumn();
  AddEditorPage(column, panel, PageName::Settings);
  auto& page = column.Get<ParameterPage>();
  auto& factory = column.Get<ParameterUIFactory>();
  factory.headerStrip = &ToggleStrip::AddTo(column, StripItems::Wide(StripItems::Tile({.lines = 2}), 116));
  page.factory = &factory;
  page.parametersStrip = &ToggleStrip::AddTo(column, StripItems::Overridable());
  factory.content = &column.AddColumn().Named("Value").Object();
  page.ownValue = &column.AddSwitch("Only this one");
  page.ownHint = &column.AddSmallText("What is struck out above, this one has for itself.").Object();
  page.editRulesButton = &Kit::AddNextStep(column, "edit", "Write the rule", [&page] {
                            page.controller->EditCurrentRule();
                          }).Object();
  page.hint = &column.AddText("");
  // It is switched on last: it fills the others.
  auto& controller = column.Get<ParameterController>();
  controller.stage = editor.stage;
  controller.panel = &page;
  page.controller = &controller;
  return page;
}

}  // namespace Kelbo::Scenes
