/*
 * Lays out the dialog in which a maker names, colours and shares a game. It only builds: the
 * widgets go into fields of PublishUI, which fills them and decides when sharing is possible, and
 * taps and typing lead back there. AddPublishDialog makes a hidden panel, then the card with its
 * scrolled fields and the share steps below the scroll, and last the confetti and the blocker that
 * lie over it.
 */
#include "Content/ToyShape.h"
#include "Database/CurrentGame.h"
#include "Editor/ExitEditor.h"
#include "EditorUI/EditorPages.h"
#include "EditorUI/EditorScreen.h"
#include "EditorUI/PublishUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Template.h"
#include "Runtime/RoomManager.h"
#include "Storage/GameData.h"
#include "Widgets/FallingPieces.h"
#include "Widgets/HomeState.h"
#include "Widgets/Kit.h"
#include "Widgets/MenuButton.h"
#include "Widgets/StripItems.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/ToggleStrip.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Ui;

// PublishUI instantiates this for each button of its library. The option is made before the switch
// because the switch's handler refers to it.
std::shared_ptr<Engine::Template> MenuOption() {
  return std::make_shared<Engine::Template>("Menu button", [](Engine::SceneObject& object) {
    const Ui root(object);
    root.Get<Engine::ColumnLayout>();
    auto& option = root.Get<MenuButtonOption>();
    Engine::Toggle& toggle = root.AddSwitch("Button", false, [&option](bool isOn) { option.Toggle(isOn); });
    option.toggle = &toggle;
    option.label = toggle.Object().GetInChildren<Engine::Label>(true);
  });
}

// Only hexadecimal digits, so that exactly six of them are a colour.
char32_t TakeHexDigit(const std::string&, int, char32_t typed) {
  // Gives 0 for a refused character. The bound comes first because std::isxdigit is defined only
  // for the values of an unsigned char and EOF, and typed can be far larger. Case is kept: f stays
  // f.
  return typed < 128 && std::isxdigit(int(typed)) ? typed : 0;
}

void AddFace(const Ui& column, PublishUI& dialog) {
  auto& picture = Thumbnail::AddTo(column, {240, 150}, 16);
  picture.type = ThumbnailType::Draft;
  // Both sizes have the same proportions: 240 by 150 and 144 by 90 are each 8 to 5.
  Kit::OnShape(Ui(picture), [face = Ui(picture)](ScreenShape shape) {
    shape == ScreenShape::Sideways ? face.Size(144, 90) : face.Size(240, 150);
  });
  dialog.thumbnail = &picture;
  const auto watch = [&](Engine::TextField& field) {
    field.onChanged.Add([&dialog](const std::string&) { dialog.OnInputChanged(); });
    return &field;
  };
  column.AddSmallText("Name");
  dialog.gameTitle = watch(column.AddInput("What is it called?"));
  // It still has the name of what it was made from: what is typed takes its place.
  Ui(*dialog.gameTitle)
      .Get<Engine::PressEvents>()
      .onClick.Add([&dialog, isFirst = true](const Engine::Pointer&) mutable {
        // exchange gives true once, so only the first tap selects the whole name and later ones
        // can place the cursor. The flag lives in the handler and is not reset when the dialog
        // opens again.
        if (std::exchange(isFirst, false)) dialog.gameTitle->SelectAll();
      });
  column.AddSmallText("What one does in it");
  dialog.gameDescription = watch(column.AddTextArea("Jump over the spikes and ...", 88));
  // The service takes no more.
  dialog.gameTitle->characterLimit = 100;
  dialog.gameDescription->characterLimit = 2000;
}

void AddColors(const Ui& column, PublishUI& dialog) {
  column.AddSmallText("Its colour");
  dialog.colorGrid = &ToggleStrip::In(column.AddGrid({44, 44}).Spacing(8), StripItems::Swatch());
}

// What few makers need waits behind a tap.
void AddMore(const Ui& column, PublishUI& dialog) {
  const Ui more = column.AddColumn().Spacing(8);
  const Ui opener = Ui(column.AddButton("down", "More", {}, Engine::ButtonLook::Quiet));
  // The column is made first but has to stand below its opener, so the opener takes over its
  // place. The handler is added afterwards because it needs both.
  opener.Object().SetSiblingIndex(more.Object().SiblingIndex());
  more.Hidden();
  opener.Get<Engine::Button>().onClick.Add([more, opener] {
    // This is the state before the tap: an open column gets its "down" icon back and is hidden.
    const bool isOpen = more.Object().IsActive();
    opener.Object().GetInChildren<Engine::Icon>(true)->Show(isOpen ? "down" : "up");
    more.Hidden(isOpen);
  });
  more.AddSmallText("A line that makes curious, for the map");
  dialog.teaserText = &more.AddInput("Can you catch the ghost?");
  dialog.teaserText->characterLimit = 200;
  more.AddSmallText("Its colour, mixed by yourself");
  Engine::TextField& hex = more.AddInput("FF8800");
  hex.characterLimit = 6;
  hex.filter = TakeHexDigit;
  hex.onChanged.Add([&dialog](const std::string&) { dialog.OnInputChanged(); });
  dialog.gameColor = &hex;
  // The heading and the list share a column, so PublishUI can hide both through the list's parent
  // when there are no buttons.
  const Ui menus = more.AddColumn().Spacing(8);
  menus.AddSmallText("Buttons for the pause of your game. Each sends an event: your rules say what it does.");
  dialog.menuButtonRoot = &menus.AddColumn().Spacing(4).Object();
  dialog.menuButtonPrefab = MenuOption();
}

void AddSteps(const Ui& column, PublishUI& dialog, const EditorObjects& editor) {
  dialog.hint = &column.AddSmallText("");
  dialog.hint->SetAlign(Engine::TextAlign::Center);
  Engine::Button& share = Kit::AddNextStep(column, "share", "", [&dialog] { dialog.OnPublishConfirmed(); });
  dialog.publishButtonText = share.Object().GetInChildren<Engine::Label>(true);
  dialog.publishButtonCanvas = &Ui(share).Get<Engine::OpacityGroup>();
  // exit is copied because editor is only a reference to the caller's object. What was typed is
  // stored before the editor is left, along with the game it belongs to.
  const auto signUp = [&dialog, exit = editor.exit] {
    dialog.KeepFields();
    auto& assets = Engine::App::Current().assets;
    assets.Get<SharingData>()->gameGuid = assets.Get<CurrentGame>()->Guid();
    exit->GoToEmailLogin();
  };
  dialog.signupButton = &Kit::AddNextStep(column, "user", "Get a name to share it", signUp).Object();
}

}  // namespace

PublishUI& AddPublishDialog(const Ui& screen, const EditorObjects& editor) {
  const auto& look = Engine::InterfaceTheme::Get();
  // Hidden before the component is added: PublishUI runs Show when it is enabled, and Show uses
  // widgets that are set only further down.
  const Ui whole = screen.AddPanel("Publish").Hidden();
  auto& dialog = whole.Get<PublishUI>();
  dialog.roomManager = editor.play.rooms;
  dialog.pictures = editor.exit->pictures;
  // The player wants to see it where others will.
  dialog.onPublish.Add(dialog, [](const GameData& game) {
    // PublishUI calls this before it loads the next scene, so the pages are already chosen when
    // that scene comes.
    auto& assets = Engine::App::Current().assets;
    assets.Get<MainUIPanelData>()->SetPageForPanel(PageId("home", "Home"), 0);
    assets.Get<FeedUIData>()->currentIndex = 0;
    assets.Get<FeedUIData>()->game = game.guid;
    assets.Get<MainUIPanelData>()->SetPageForPanel(PageId("home/mine", "Mine"), 1);
  });

  // A tap beside the dialog closes it.
  const Ui shade = whole.AddPanel("Shade").Background(look.shade);
  shade.Get<Engine::PressEvents>().onClick.Add([&dialog](const Engine::Pointer&) { dialog.Hide(); });
  const Ui card = whole.AddColumn().Spacing(0).Background(look.surface).Named("Card");
  dialog.rect = &card.Element();
  Kit::OnShape(card, [card](ScreenShape shape) {
    // Upright, the anchors span the full width and nothing is added to it. Otherwise both lie on
    // the right edge, so the card is 420 wide and, with its pivot there too, reaches to the left.
    const bool isNarrow = shape == ScreenShape::Upright;
    Engine::RectTransform& place = card.Element();
    place.SetAnchors({isNarrow ? 0.0f : 1.0f, 0}, {1, 1});
    place.SetPivot({1, 0.5f});
    place.SetSizeDelta({isNarrow ? 0.0f : 420.0f, 0});
  });
  Kit::AddTopBar(card, "Share your game", [&dialog] { dialog.Hide(); });
  const Ui column = card.AddScrollColumn().Padding({16, 4, 16, 16}).Spacing(8);
  dialog.scroll = &column.GetScrollView();
  AddFace(column, dialog);
  AddColors(column, dialog);
  AddMore(column, dialog);
  AddSteps(card.AddColumn().Padding({16, 8, 16, 16}).Spacing(8), dialog, editor);

  const Ui confetti = whole.AddPanel("Confetti").Hidden();
  for (const char* color : {"#FFD54A", "#F4645F", "#57A5F2", "#6CC364", "#A57BEA"})
    confetti.Get<FallingPieces>().colors.push_back(ToyColor(color));
  dialog.confetti = &confetti.Object();
  // Added last so that it covers the rest. While it is active, PublishUI::Hide does nothing.
  dialog.clickBlocker = &whole.AddPanel("Blocker").Background(Engine::Color::Clear).Hidden().Object();
  return dialog;
}

}  // namespace Kelbo::Scenes
