#include <algorithm>

#include "Editor/EditorParts.h"
#include "Editor/EditorStateController.h"
#include "Editor/Kits/KitManager.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/TransformWidget.h"
#include "Editor/ViewControllers.h"
#include "EditorUI/EditorPages.h"
#include "EditorUI/EditorScreen.h"
#include "EditorUI/EditorUI.h"
#include "EditorUI/Kits/CreateKitUI.h"
#include "EditorUI/Kits/KitLibrary.h"
#include "EditorUI/Libraries/LibraryPages.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/Template.h"
#include "Foundation/OpenPanels.h"
#include "Runtime/EntitySpriteGenerator.h"
#include "Runtime/Instance.h"
#include "Runtime/TagProperties.h"
#include "Widgets/ButtonMenu.h"
#include "Widgets/Effects.h"
#include "Widgets/FitText.h"
#include "Widgets/IconNames.h"
#include "Widgets/Kit.h"
#include "Widgets/ScreenLayout.h"
#include "Widgets/SidePanel.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::InterfaceTheme;
using Engine::Ui;

// ---- Unpacking

// Above the overlay that holds off touches while a kit is on its way.
ButtonMenu& AddQuestion(const Ui& above) {
  const Ui card = above.AddDialog();
  const Ui dialog(*card.Object().Parent());
  dialog.Named("How to use the kit").Hidden();
  auto& menu = dialog.Get<ButtonMenu>();
  Cover::AddTo(dialog, [&menu] { menu.OnButtonClicked(2); });
  card.AddTitle("Your game has one already");
  card.AddText("Shall yours learn what this one can do, or go?");
  card.AddButton(
      "plus", "Mine learns it", [&menu] { menu.OnButtonClicked(0); }, ButtonLook::Primary);
  card.AddButton("refresh", "Take this one", [&menu] { menu.OnButtonClicked(1); });
  card.AddButton(
      "Leave mine as it is", [&menu] { menu.OnButtonClicked(2); }, ButtonLook::Quiet);
  return menu;
}

// What a player sees as the abilities and looks of a thing, of a world or of a camera.
std::vector<std::shared_ptr<Property>> Abilities() {
  std::vector<std::shared_ptr<Property>> found;
  for (const auto& property : Assets().All<Property>())
    if (property->HasCategory()) found.push_back(property);
  for (const char* name : {"WorldSky", "WorldLight", "WorldAudio", "WorldTheme", "WorldHorizon", "WorldWalls",
                           "WorldFilter", "CameraConfig", "CameraFollow"})
    found.push_back(Assets().Get<Property>(name));
  return found;
}

// ---- The list

void AddDeletion(const Ui& card, KitLibraryElement& made, const Ui& bin) {
  const Ui question = card.AddColumn().Spacing(8).Hidden();
  question.AddText("Delete it? Nobody can bring it back.");
  const Ui choice = question.AddRow().Spacing(8);
  Ui(choice.AddButton("Keep it", [question] { question.Hidden(); })).Grow();
  Ui(choice.AddButton(
         "Yes, delete", [&made] { made.OnDeleteYesClicked(); }, ButtonLook::Danger))
      .Grow();
  bin.Get<Engine::Button>().onClick.Add([question] { question.Hidden(false); });
}

void BuildRow(Engine::SceneObject& object) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui card(object);
  card.Get<Engine::ColumnLayout>();
  card.Padding(8).Spacing(8).Background(look.surface, look.surfaceRadius).Floating(4);
  auto& made = card.Get<KitLibraryElement>();
  const Ui line = card.AddRow().Spacing(4);
  const Ui face = line.AddRow().Spacing(12).Background(Engine::Color::Clear).Grow();
  face.Get<Engine::PressEffect>();
  made.button = &face.Get<Engine::Button>();
  made.button->onClick.Add([&made] { made.OnClicked(); });
  IconName::Set(*made.button, "", "Your game has this one already.");
  made.icon = &Thumbnail::AddTo(face, {56, 56}, 10);
  const Ui words = face.AddColumn().Spacing(2).Grow();
  made.textName = &words.AddText("");
  made.textName->SetBold(true);
  SetLines(*made.textName, 1);
  made.textDescription = &words.AddSmallText("");
  SetLines(*made.textDescription, 2);
  const Ui bin(line.AddIconButton("trash"));
  made.deleteButton = &bin.Object();
  AddDeletion(card, made, bin);
}

void BuildHeader(Engine::SceneObject& object) {
  const Ui row(object);
  row.Get<Engine::RowLayout>();
  row.Height(InterfaceTheme::Get().controlHeight).Background(Engine::Color::Clear);
  auto& made = row.Get<KitCategory>();
  row.Get<Engine::Button>().onClick.Add([&made] { made.Toggle(); });
  made.textName = &row.AddText("");
  made.textName->SetBold(true);
  made.sign = &row.AddIcon("down");
  made.sign->size = 14;
  row.AddSpace();
}

KitLibrary& AddList(const Ui& page, const EditorObjects& editor, bool arePublic) {
  const Ui list = page.AddPanel("Kits").Grow().Hidden();
  auto& library = list.Get<KitLibrary>();
  library.areKitsPublic = arePublic;
  const Ui rows = list.AddScrollColumn().Padding({16, 8, 16, 8}).Spacing(8);
  library.content = &rows.Object();
  // Under the tabs, and no wider than one can read.
  list.Element().onResized.Add([list, rows] {
    rows.Padding({16, 8, std::max(list.Element().Width() - widestList - 16, 16.0f), 8});
    rows.Get<Engine::ColumnLayout>().MarkChanged();
  });
  library.rowTemplate = std::make_shared<Engine::Template>("Kit", BuildRow);
  library.headerTemplate = std::make_shared<Engine::Template>("Category", BuildHeader);
  library.emptyNotification =
      &Kit::AddEmpty(list, "gift",
                     arePublic ? "Nobody has shared anything yet."
                               : "Tap a thing in your game, then the gift beside it, to take it along.")
           .Object();
  library.loadingUI = editor.loading;
  library.kitManager = editor.kits;
  library.viewSelectionController = editor.states->Object().GetInChildren<ViewSelectionController>(true);
  return library;
}

// Three lists in one library: what comes with the app, what others share, one's own.
std::vector<KitLibrary*> AddTabs(EntityLibraryPage& library, const EditorObjects& editor) {
  Engine::SceneObject& readyMade = library.libraryUI->Object();
  const Ui page(*readyMade.Parent());
  const Ui tabs = page.AddRow().Padding({16, 4}).Spacing(8).Named("Tabs");
  tabs.Object().SetSiblingIndex(0);
  auto& group = tabs.Get<Engine::ToggleGroup>();
  const auto add = [&](const char* title, Engine::SceneObject& list) {
    return &tabs.AddTab(title, &group, [&list](bool isOn) { list.SetActive(isOn); });
  };
  KitLibrary& shared = AddList(page, editor, true);
  KitLibrary& own = AddList(page, editor, false);
  add("Ready-made", readyMade)->SetOn(true);
  add("From others", shared.Object());
  add("My kits", own.Object());
  return {&shared, &own};
}

// ---- Packing

void AddMaker(const Ui& screen, const EditorObjects& editor, EditorUI& ui, FlashText& message) {
  SidePanel& side = SidePanel::AddTo(screen, "Take it along");
  const Ui column = side.Content();
  auto& maker = side.Object().AddComponent<CreateKitUI>();
  maker.panel = &side;
  maker.loadingUI = editor.loading;
  maker.kitManager = editor.kits;
  maker.flashText = &message;
  column.AddText("With all that it can do, for your other games.");
  const auto add = [&](const char* question) {
    auto& field =
        column.AddInput(question, [&maker](const std::string& text) { maker.OnInputUpdated(text); });
    field.characterLimit = 100;
    return &field;
  };
  maker.nameInput = add("What is it called?");
  maker.categoryInput = add("What kind is it? A car, a monster ...");
  maker.descriptionInput = add("What does it do?");
  maker.publicToggle = &column.AddSwitch("For everybody");
  maker.hint = &column.AddSmallText("");
  maker.hint->SetAlign(Engine::TextAlign::Center);
  maker.createButton = &Kit::AddNextStep(column, "gift", "Pack it", [&maker] { maker.OnCreateClicked(); });
  ui.onPageChanged.Add(side, [&side] { side.Hide(); });
  const auto open = [&side](Engine::SceneObject& button) {
    button.Require<Engine::Button>().onClick.Add(side, [&side] { side.Show(); });
  };
  for (auto* widget : editor.handles->AllInChildren<TransformWidget>(true)) open(*widget->createKitButton);
  // Worlds and games have no handles.
  auto& thing = ui.GetPage(*EditorPageId(PageName::Abilities))->Object().Require<RulesPage>();
  thing.kits = editor.kits;
  open(*thing.kitButton);
}

}  // namespace

void AddKits(Engine::Scene& scene, EditorObjects& editor) {
  Engine::SceneObject& object = scene.Create("Kits");
  auto& kits = object.AddComponent<KitManager>();
  kits.context = editor.editor;
  auto& pictures = object.AddComponent<EntitySpriteGenerator>();
  pictures.instanceFactory = editor.stage->instanceFactory;
  kits.entitySpriteGenerator = &pictures;
  // Portals lead to worlds of their own game.
  kits.excludeProperties = {Assets().Get<PropertyTagPortal>()};
  kits.additiveUpdateProperties = Abilities();
  for (auto* widget : editor.handles->AllInChildren<TransformWidget>(true))
    widget->isKittable = [&kits](const Instance& instance) { return kits.IsKittable(instance); };
  editor.kits = &kits;
}

void AddKitPages(const Ui& screen, const EditorObjects& editor, EditorUI& ui) {
  // Touches reach it while the loading overlay is up.
  const Ui above = Ui::Screen(screen.Object().GetScene(), "Above kits", 101);
  editor.kits->applyOptionsMenu = &AddQuestion(above);
  FlashText& message = FlashText::AddTo(above);
  const auto selection = StateOf<SelectedInstanceData>();

  auto& things = ui.GetPage(*EditorPageId(PageName::EntityLibrary))->Object().Require<EntityLibraryPage>();
  for (KitLibrary* library : AddTabs(things, editor)) {
    library->flashText = &message;
    library->afterKitApplied.Add([&things, &ui](const std::string& guid) {
      things.SelectKit(guid);
      ui.Back();
    });
  }
  auto& elements = ui.GetPage(*EditorPageId(PageName::ElementLibrary))->Object().Require<EntityLibraryPage>();
  for (KitLibrary* library : AddTabs(elements, editor)) {
    library->flashText = &message;
    library->allowUIKits = true;
    // It is selected, but shown over the library.
    library->afterKitApplied.Add([&ui, selection](const std::string&) {
      const Engine::Ref<Instance> made = selection->GetInstance();
      while (ui.CanGoBack()) ui.Back();
      if (made) selection->SetInstance(*made, true);
    });
  }
  AddMaker(screen, editor, ui, message);
}

}  // namespace Kelbo::Scenes
