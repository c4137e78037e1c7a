#include "App/Home/FeedPageElement.h"
#include "App/Home/GameList.h"
#include "App/Home/Home.h"
#include "App/Home/HomeWidgets.h"
#include "App/Home/MainUI.h"
#include "App/HomePages.h"
#include "Database/GamesQuery.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Scenes.h"
#include "Widgets/FitText.h"
#include "Widgets/HomeState.h"
#include "Widgets/Kit.h"
#include "Widgets/ScreenLayout.h"
#include "Widgets/SmallWidgets.h"
#include "Widgets/StripItems.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/ToggleStrip.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Align;
using Engine::InterfaceTheme;
using Engine::Ui;

// ---- A row

// What is rare: behind the three dots.
Engine::Button& AddAction(const Ui& grid, const char* icon, const char* text, Ui::Action onClick = {}) {
  Engine::Button& button = grid.AddButton(icon, text, std::move(onClick), Engine::ButtonLook::Quiet);
  Ui(button).Aligned(Align::Start);
  return button;
}

template <class T>
T& AddElement(const Ui& grid, const char* icon, const char* text, void (T::*action)()) {
  Engine::Button& button = AddAction(grid, icon, text);
  T& element = button.Object().AddComponent<T>();
  button.onClick.Add([&element, action] { (element.*action)(); });
  return element;
}

void AddFriends(const Ui& column, GameListElement& item) {
  Engine::Toggle& toggle = column.AddSwitch("Make it with friends");
  const Ui invitation = column.AddColumn().Spacing(4).Hidden();
  const Ui code = invitation.AddRow().Background(InterfaceTheme::Get().paleAccent, 12).Padding({12, 0});
  Engine::Label& text = code.AddTitle("");
  Ui(text).Grow();
  auto& copy = code.Get<CopyText>();
  copy.text = &text;
  code.AddIconButton("copy", [&copy] {
    copy.Copy();
    Home::Of(copy).Say("Copied!");
  });
  invitation.AddSmallText("Your friend types it under \"Make\", on the last card.");
  auto& collab = toggle.Object().AddComponent<CollabButton>();
  collab.toggle = &toggle;
  collab.inviteCodePanel = &invitation.Object();
  collab.inviteCodeText = &text;
  toggle.onChanged.Add([&collab](bool isOn) { collab.OnShareGame(isOn); });
  item.collabButton = &collab;
  item.draftOnly.push_back(&toggle.Object());
  item.ownOnly.push_back(&toggle.Object());
}

void AddDeletion(const Ui& column, GameListElement& item) {
  const Ui box =
      column.AddColumn().Spacing(8).Padding(12).Background(InterfaceTheme::Get().field, 12).Hidden();
  item.draftOnly.push_back(&box.AddText("Delete it? Nobody can bring it back.").Object());
  item.publishedOnly.push_back(
      &box.AddText("Delete it for everybody? You keep your own under \"Making\".").Object());
  const Ui choice = box.AddRow().Spacing(8);
  Ui(choice.AddButton("Keep it", [box] { box.Hidden(); })).Grow();
  Ui(choice.AddButton(
         "Yes, delete", [&item] { item.OnDeleteClicked(); }, Engine::ButtonLook::Danger))
      .Grow();
  item.confirmationBox = &box.Object();
  box.Get<ScrollsIntoView>();
}

void AddMore(const Ui& card, GameListElement& item, Engine::Toggle& opener) {
  const Ui more = card.AddColumn().Spacing(4).Hidden();
  more.Get<ScrollsIntoView>();
  opener.onChanged.Add([more](bool isOn) { more.Hidden(!isOn); });
  const Ui first = more.AddGrid({100, InterfaceTheme::Get().controlHeight}, 2).Spacing(4);
  first.Get<Engine::GridLayout>().stretches = true;
  ShareButton& share = AddElement(first, "share", "Share", &ShareButton::OnShareDeepLink);
  CloneButton& copy = AddElement(first, "copy", "Copy", &CloneButton::OnClone);
  item.buttons = {&share, &copy};
  item.publishedOnly.push_back(&share.Object());
  AddAction(first, "comment", "Talk", [&item] { item.OnCommentsClicked(); });
  Engine::Button& change = AddAction(first, "edit", "Change it", [&item] { item.OnEditClicked(); });
  item.publishedOnly.push_back(&change.Object());
  item.ownOnly.push_back(&change.Object());
  Engine::Button& bin =
      AddAction(first, "trash", "Delete", [&item] { item.confirmationBox->SetActive(true); });
  bin.Object().GetInChildren<Engine::Icon>(true)->color = InterfaceTheme::Get().danger;
  bin.Object().GetInChildren<Engine::Label>(true)->color = InterfaceTheme::Get().danger;
  item.ownOnly.push_back(&bin.Object());
  AddFriends(more, item);
  AddDeletion(more, item);
}

// What a tap does.
Engine::SceneObject& AddSign(const Ui& picture, const char* icon, const Engine::Color& color) {
  const Ui circle = picture.AddPanel("Sign").Background(color, 15).Size(30, 30).At({1, 0}, {-5, 5});
  circle.Get<Engine::Image>().catchesPointers = false;
  Engine::Icon& sign = circle.AddIcon(icon);
  sign.size = 18;
  sign.color = InterfaceTheme::Get().onAccent;
  Ui(sign).At({0.5f, 0.5f});
  return circle;
}

// Only others count: drafts have none.
template <class T>
void AddCount(const Ui& facts, const char* icon, GameListElement& item) {
  const Ui place = facts.AddRow().Spacing(4);
  place.AddIcon(icon).size = 16;
  T& count = place.Get<T>();
  count.title = &place.AddSmallText("");
  count.defaultText = "0";
  item.buttons.push_back(&count);
  item.publishedOnly.push_back(&place.Object());
}

void BuildRow(Engine::SceneObject& object) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui card(object);
  card.Get<Engine::ColumnLayout>();
  card.Padding(12).Spacing(8).Background(look.surface, look.surfaceRadius).Floating(4);
  auto& item = card.Get<GameListElement>();
  const Ui row = card.AddRow().Spacing(12).Background(Engine::Color::Clear);
  row.Get<Engine::Button>().onClick.Add([&item] { item.OnTapped(); });
  Thumbnail& picture = Thumbnail::AddTo(row, {88, 88});
  picture.type = ThumbnailType::Draft;
  picture.focus = Thumbnail::CloseUp;
  item.thumbnail = &picture;

  const Ui words = row.AddColumn().Spacing(2).Grow();
  item.titleText = &words.AddTitle("");
  SetLines(*item.titleText, 2);
  item.descriptionText = &words.AddSmallText("");
  SetLines(*item.descriptionText, 2);
  const Ui facts = words.AddRow().Spacing(6);
  item.createdText = &facts.AddSmallText("");

  item.draftOnly = {&AddSign(Ui(picture), "edit", look.accent)};
  item.publishedOnly = {&AddSign(Ui(picture), "play", look.play)};
  const Ui dots = row.AddPanel("More").Size(44, 44).Background(Engine::Color::Clear, look.radius);
  dots.Get<Engine::PressEffect>();
  Ui(dots.AddIcon("more")).At({0.5f, 0.5f});
  AddMore(card, item, dots.Get<Engine::Toggle>());
  AddCount<PlayButton>(facts, "controller", item);
  AddCount<CommentButton>(facts, "comment", item);
}

void BuildPagination(Engine::SceneObject& object) {
  const Ui row(object);
  row.Get<Engine::RowLayout>();
  row.Spacing(12).Aligned(Align::Center);
  auto& control = row.Get<PaginationControl>();
  control.prevButton = &row.AddButton("back", "Newer", [&control] { control.OnPrevClicked(); });
  control.nextButton = &row.AddButton("forward", "Older", [&control] { control.OnNextClicked(); });
}

// ---- A list

template <class T>
std::shared_ptr<T> QueryOf(const char* name) {
  const auto known = Assets().Find<T>(name);
  return known ? known : Assets().Declare<T>(name);
}

template <class T>
T& AddList(const Ui& page, std::shared_ptr<QueryObject> query, const char* emptyText) {
  const Ui column = page.AddColumn().Spacing(0);
  const Ui rows = column.AddScrollColumn().Padding({16, 12});
  T& list = page.Object().AddComponent<T>();
  page.Element().onResized.Add([page, rows] {
    rows.Padding({std::max(16.0f, (page.Element().Width() - widestList) / 2), 12});
    rows.Get<Engine::ColumnLayout>().MarkChanged();
  });
  list.query = std::move(query);
  list.content = &rows.Object();
  list.scrollRect = &rows.GetScrollView();
  list.row = std::make_shared<Engine::Template>("Game", BuildRow);
  list.paginationElement = std::make_shared<Engine::Template>("Pages", BuildPagination);

  const Ui empty = page.AddPanel("None").Hidden();
  Kit::AddEmpty(empty, "controller", emptyText, "Make a game", [&list] { Home::Of(list).ShowPage("make"); });
  list.emptyPanel = &empty.Object();
  const Ui failed = page.AddPanel("Offline").Hidden();
  const Ui reason = Kit::AddEmpty(failed, "cloud", "Your games can't get here. Are you online?");
  Kit::AddNextStep(reason, "refresh", "Try again", [&list] { list.Reload(); });
  list.failedPanel = &failed.Object();
  return list;
}

void AddSignIn(const Ui& column) {
  const Ui foot = column.AddColumn();
  const Ui row = foot.AddRow().Padding({16, 8}).Spacing(12).Background(InterfaceTheme::Get().surface);
  Ui(row.AddSmallText("With a name you find your games on every device.")).Grow();
  row.AddButton("user", "Get a name",
                [] { Engine::App::Current().scenes.Load(Scenes::EmailLogin).Detach(); });
  foot.Get<SignInButton>().contents = &row.Object();
}

MainUIPage& AddTabPage(const Ui& holder, const char* name, const char* title) {
  MainUIPage& page = holder.AddPanel(title).Hidden().Get<MainUIPage>();
  page.id = PageId(name, title);
  return page;
}

}  // namespace

void AddMinePage(const Ui& page) {
  const Ui column = page.AddColumn().Spacing(0);
  const Ui bar = Kit::AddTopBar(column, "My games");
  page.Element().onResized.Add([page, bar] {
    const float side = std::max((page.Element().Width() - widestList) / 2, 16.0f);
    bar.Padding({side, 6, 8, 6});
    bar.Get<Engine::RowLayout>().MarkChanged();
  });
  Ui(*bar.Object().GetInChildren<Engine::Label>(true)).Grow(0).Width(104);
  ToggleStrip& tabs = ToggleStrip::AddTo(bar, StripItems::Tab());
  const Ui holder = column.AddPanel("Lists");
  holder.Get<Engine::LayoutElement>().flexible = {1, 1};
  AddSignIn(column);
  MainUIPage& drafts = AddTabPage(holder, "mine/drafts", "Making");
  MainUIPage& published = AddTabPage(holder, "mine/published", "Shared");
  AddList<GameList>(Ui(drafts), QueryOf<DraftsQuery>("Drafts"),
                    "The games that you make stand here until you share them.");
  AddList<GameList>(Ui(published), QueryOf<GamesQuery>("Published"),
                    "Games that you share with everybody will stand here.");
  auto& panel = page.Get<MainUIPanel>();
  panel.pages = {&drafts, &published};
  panel.navigation = &tabs;
  panel.panelPage = page.Object().GetComponent<MainUIPage>();
  panel.data = StateOf<MainUIPanelData>();
}

GameList& AddGameList(const Ui& page, std::shared_ptr<QueryObject> query) {
  return AddList<GameList>(page, std::move(query), "No games yet.");
}

UserProfileGameList& AddProfileGames(const Ui& page) {
  return AddList<UserProfileGameList>(page, QueryOf<GamesQuery>("Published"), "No games yet.");
}

}  // namespace Kelbo::Scenes
