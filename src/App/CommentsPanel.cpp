#include "App/CommentsPanel.h"

#include "App/Comments/CommentsUI.h"
#include "App/Comments/Mentions.h"
#include "Database/Loader.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Mask.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Scene/Template.h"
#include "Foundation/OpenPanels.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/SidePanel.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Align;
using Engine::Color;
using Engine::InterfaceTheme;
using Engine::Ui;

void BuildComment(Engine::SceneObject& object) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui card(object);
  card.Get<Engine::ColumnLayout>();
  card.Padding({14, 12, 14, 8}).Spacing(4).Background(look.field, look.surfaceRadius);
  card.Get<Engine::Image>().catchesPointers = false;
  auto& row = card.Get<CommentElement>();

  Engine::Label& name = card.AddText("");
  name.color = look.accent;
  name.SetBold(true);
  const Ui button = card.AddRowButton([&row] { row.OnUsernameClicked(); }).Padding(0);
  Engine::Label& link = button.AddText("");
  link.color = look.accent;
  link.SetBold(true);
  row.username = &name;
  row.usernameClickable = &link;
  row.usernameButton = &button.Object();
  row.text = &card.AddText("");

  Thumbnail& picture = Thumbnail::AddTo(card, {0, 150});
  Ui(picture).Get<Engine::LayoutElement>().preferred.x = -1;  // as wide as the card
  picture.type = ThumbnailType::Comment;
  picture.button = &Ui(picture).Get<Engine::Button>();
  Ui(picture).Get<Engine::Image>().catchesPointers = true;
  row.thumbnail = &picture;
}

void BuildMention(Engine::SceneObject& object) {
  const Ui row(object);
  row.Get<Engine::RowLayout>();
  row.Padding({12, 0})
      .Height(InterfaceTheme::Get().controlHeight)
      .Background(Color::Clear, InterfaceTheme::Get().radius);
  auto& element = row.Get<MentionsElement>();
  row.Get<Engine::Button>().onClick.Add([&element] { element.OnClicked(); });
  Engine::Label& name = row.AddText("");
  name.color = InterfaceTheme::Get().accent;
  name.SetBold(true);
  element.textfield = &name;
}

// Names to choose from, right above the field.
MentionsUI& AddMentions(const Ui& column) {
  const Ui list = column.AddScrollColumn().Spacing(0).Padding(4);
  const Ui view(list.GetScrollView());
  view.Background(InterfaceTheme::Get().paleAccent, InterfaceTheme::Get().radius).Height(104).Hidden();
  view.Get<Engine::LayoutElement>().flexible = {1, 0};
  auto& mentions = view.Get<MentionsUI>();
  mentions.container = &list.Object();
  mentions.prefab = std::make_shared<Engine::Template>("Name", BuildMention);
  return mentions;
}

CommentsScreenshotUI& AddScreenshot(const Ui& column, CommentsUI& comments) {
  const Ui row = column.AddRow().Spacing(12).Aligned(Align::Start).Hidden();
  auto& picture = row.Get<CommentsScreenshotUI>();
  auto& preview = row.AddPanel("Preview").Size(112, 72).Get<Engine::RawImage>();
  preview.radius = InterfaceTheme::Get().radius;
  picture.preview = &preview;
  Ui(preview).Get<Engine::PressEffect>();
  Ui(preview).Get<Engine::Button>().onClick.Add(
      [&picture, &comments] { comments.screenshotViewer->Show(picture.Screenshot()); });
  Ui(row.AddSmallText("Your picture of the game")).Grow();
  row.AddIconButton("trash", [&picture] { picture.Clear(); });
  return picture;
}

CommentsInput& AddInput(const Ui& column, CommentsUI& comments) {
  const Ui area = column.AddColumn().Spacing(8);
  auto& input = area.Get<CommentsInput>();
  input.mentions = &AddMentions(area);
  comments.screenshot = &AddScreenshot(area, comments);
  const Ui row = area.AddRow().Spacing(8);
  Engine::TextField& text = row.AddInput("Say something nice");
  text.characterLimit = 500;
  input.textInput = &text;
  input.sendButton = &row.AddIconButton("send", {}, Engine::ButtonLook::Primary);
  input.Initialize([&comments](const std::string& said, const auto& mentioned) {
    comments.OnInputSubmitted(said, mentioned);
  });
  return input;
}

ScreenshotViewer& AddViewer(const Ui& screen) {
  const Ui cover = screen.AddPanel("Picture").Background(Color(0.05f, 0.04f, 0.1f)).Hidden();
  auto& viewer = cover.Get<ScreenshotViewer>();
  cover.Get<Engine::Button>().onClick.Add([&viewer] { viewer.Hide(); });
  Cover::AddTo(cover, [&viewer] { viewer.Hide(); });
  auto& picture = cover.AddPanel("Screenshot").Get<Engine::RawImage>();
  picture.catchesPointers = false;
  viewer.screenshot = &picture;
  Ui(Kit::AddGlassButton(cover, "close", [&viewer] { viewer.Hide(); })).At({1, 1}, {-12, -12});
  return viewer;
}

}  // namespace

CommentsUI& AddCommentsPanel(const Ui& screen, LoadingUI& loadingUI) {
  const Ui whole = screen.AddPanel("Comments").Hidden();
  auto& comments = whole.Get<CommentsUI>();
  comments.loadingUI = &loadingUI;
  // A tap beside the panel closes it.
  const Ui around = whole.AddPanel("Around").Background(Color(InterfaceTheme::Get().shade).WithAlpha(0.3f));
  around.Get<Engine::Button>().onClick.Add([&comments] { comments.Hide(); });

  SidePanel& panel = SidePanel::AddTo(whole, "Comments");
  panel.heightShare = 0.7f;
  panel.onHidden.Add([&comments] { comments.OnHidden(); });
  comments.panel = &panel;
  const Ui rows = panel.Content();
  comments.container = &rows.Object();
  comments.commentPrefab = std::make_shared<Engine::Template>("Comment", BuildComment);

  const Ui column(*rows.GetScrollView().Object().Parent());
  const Ui none = column.AddColumn().Padding(24).Hidden();
  none.AddText("Nobody has said anything yet. Be the first!").SetAlign(Engine::TextAlign::Center);
  none.Object().SetSiblingIndex(1);  // below the title
  comments.noCommentsLabel = &none.Object();
  const Ui failed = column.AddColumn().Padding(24).Spacing(12).Hidden();
  failed.AddText("The comments can't get here. Are you online?").SetAlign(Engine::TextAlign::Center);
  failed.AddButton("refresh", "Try again", [&comments] { comments.TryAgain(); });
  failed.Object().SetSiblingIndex(1);
  comments.failedPanel = &failed.Object();
  const Ui foot = column.AddColumn().Padding({16, 12}).Spacing(6);
  Engine::Label& notSent =
      foot.AddSmallText("Your comment could not be sent. Are you offline, or is the game gone?");
  notSent.color = InterfaceTheme::Get().danger;
  Ui(notSent).Hidden();
  comments.notSentHint = &notSent.Object();
  comments.input = &AddInput(foot, comments);
  // An app about one game has no "Me".
  std::string who = "Players with a name can write here.";
  if (StateOf<SelectedBuildTarget>()->target != KelboBuildTarget::Single) who += " Get one under \"Me\".";
  Engine::Label& hint = foot.AddSmallText(who);
  hint.SetAlign(Engine::TextAlign::Center);
  comments.signInHint = &hint.Object();
  comments.screenshotViewer = &AddViewer(screen);
  return comments;
}

}  // namespace Kelbo::Scenes
