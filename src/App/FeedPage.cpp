#include "App/Home/FeedPageElement.h"
#include "App/Home/FeedUI.h"
#include "App/Home/GameActionsPanel.h"
#include "App/Home/Home.h"
#include "App/Home/VerticalPageScroll.h"
#include "App/HomePages.h"
#include "Database/FeedDataProvider.h"
#include "Database/ThumbnailCache.h"
#include "Database/UserCaches.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Mask.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/OpenPanels.h"
#include "Storage/GameData.h"
#include "Widgets/FitText.h"
#include "Widgets/HomeState.h"
#include "Widgets/Kit.h"
#include "Widgets/LongPressListener.h"
#include "Widgets/SmallWidgets.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/UserPictures.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::InterfaceTheme;
using Engine::Ui;

constexpr Color night{0.09f, 0.07f, 0.17f};
constexpr float actionSize = 60, panelWidth = 268;

// Leads to the author.
class AuthorLink final : public Engine::Component {
 public:
  Engine::Ref<UserProfileThumbnail> author;

  void OnStart() override {
    Home& home = Home::Of(*this);
    const Ui row = Ui(*this).Height(InterfaceTheme::Get().controlHeight).Background(Color::Clear);
    row.Get<Engine::Button>().onClick.Add([this, &home] {
      author->OnClicked();
      home.onShowProfile();
    });
  }
};

// ---- What stands on the picture

// An icon above a word, on glass.
Ui AddAction(const Ui& parent, const char* icon, const char* text, Ui::Action onClick) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui tile = parent.AddColumn().Spacing(1).Aligned(Engine::Align::Center).Size(actionSize, actionSize);
  tile.Background(look.glass, look.surfaceRadius).Named(text);
  tile.Get<Engine::ColumnLayout>().stretches = false;
  if (onClick) {
    tile.Get<Engine::PressEffect>();
    tile.Get<Engine::Button>().onClick.Add(std::move(onClick));
  } else {
    tile.Get<Engine::Image>().catchesPointers = false;
  }
  tile.AddIcon(icon).color = look.onGlass;
  tile.AddSmallText(text).color = look.onGlass;
  return tile;
}

template <class T>
T& AddElement(const Ui& actions, const char* icon, const char* text, void (T::*action)() = nullptr) {
  const Ui tile = AddAction(actions, icon, text, {});
  T& element = tile.Get<T>();
  if (action) {
    tile.Get<Engine::Image>().catchesPointers = true;
    tile.Get<Engine::PressEffect>();
    tile.Get<Engine::Button>().onClick.Add([&element, action] { (element.*action)(); });
  }
  return element;
}

void AddActions(const Ui& actions, VerticalPageScrollElement& page) {
  const auto labelOf = [](const Engine::Component& element) {
    return element.Object().GetInChildren<Engine::Label>(true);
  };
  CommentButton& comments = AddElement<CommentButton>(actions, "comment", "Talk");
  comments.title = labelOf(comments);
  comments.Object().GetOrAdd<Engine::Image>().catchesPointers = true;
  Ui(comments).Get<Engine::PressEffect>();
  Ui(comments).Get<Engine::Button>().onClick.Add(
      [&page] { Home::Of(page).onShowComments(page.ElementData()); });
  ShareButton& share = AddElement(actions, "share", "Share", &ShareButton::OnShareDeepLink);
  CloneButton& remix = AddElement(actions, "edit", "Remix", &CloneButton::OnClone);
  for (FeedPageElement* element : std::initializer_list<FeedPageElement*>{&comments, &share, &remix})
    page.feedPageElements.push_back(element);
}

void AddAuthor(const Ui& parent, VerticalPageScrollElement& page) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui row = parent.AddRow().Spacing(8);
  const Ui frame = row.AddPanel("Author").Background(look.accent, 14).Size(28, 28);
  frame.Get<Engine::Image>().catchesPointers = false;
  Engine::Image& face = frame.AddImage(nullptr, {24, 24});
  face.catchesPointers = false;
  Ui(face).At({0.5f, 0.5f});
  Engine::Label& name = row.AddSmallText("");
  name.color = look.onGlass;
  SetLines(name, 1);
  Ui(name).Grow();
  Engine::Icon& played = row.AddIcon("controller");
  played.size = 18;
  played.color = look.onGlass;
  Engine::Label& count = row.AddSmallText("");
  count.color = look.onGlass;
  auto& plays = count.Object().AddComponent<PlayButton>();
  plays.title = &count;
  page.feedPageElements.push_back(&plays);
  page.userThumbnail = &frame.Object().AddComponentWith<UserProfileThumbnail>([&](auto& author) {
    author.userProfileData = StateOf<UserProfileData>();
    author.userDataCache = StateOf<UserDataCache>();
    author.userThumbnailCache = StateOf<UserThumbnailCache>();
    author.image = &face;
    author.usernameText = &name;
    author.defaultProfileSprite = Assets().Find<Engine::Sprite>("icon/player");
  });
  row.Get<AuthorLink>().author = page.userThumbnail;
}

// Who made it and what it is; a tap shows the whole text.
Ui AddInfo(const Ui& parent, VerticalPageScrollElement& page) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui info = parent.AddColumn().Spacing(4).Padding({14, 12}).Background(look.glass, look.surfaceRadius);
  info.Named("Info").FitContents();
  Engine::Label& title = info.AddTitle("");
  title.color = look.onGlass;
  SetLines(title, 2);
  Engine::Label& text = info.AddText("");
  text.color = look.onGlass;
  SetLines(text, 4);
  AddAuthor(info, page);
  auto& more = info.Get<Engine::Toggle>();
  more.onChanged.Add([&text](bool isOn) { SetLines(text, isOn ? 10 : 4); });
  page.title = &title;
  page.description = &text;
  page.moreToggle = &more;
  return info;
}

void AddPlaySign(const Ui& tap) {
  const Ui circle =
      tap.AddPanel("Play").Background(InterfaceTheme::Get().play, 42).Size(84, 84).At({0.5f, 0.34f});
  circle.Get<Engine::Image>().catchesPointers = false;
  circle.Floating(8);
  Engine::Icon& sign = circle.AddIcon("play");
  sign.size = 44;
  sign.color = Color::White;
  Ui(sign).Size(44, 44).At({0.5f, 0.5f}, {2, 0});
}

void AddEnd(const Ui& view, VerticalPageScrollElement& page) {
  const Ui end = view.AddPanel("End of the feed").Background(InterfaceTheme::Get().background).Hidden();
  Kit::AddEmpty(end, "trophy", "You are all caught up. Go ahead, create and share your own game!",
                "Make a game", [&page] { Home::Of(page).ShowPage("make"); });
  page.endOfFeed = &end.Object();
}

// Texts and buttons below the picture's middle, or in a column beside it.
void PlaceOnPicture(const Ui& info, const Ui& actions, ScreenShape shape) {
  const bool isUpright = shape == ScreenShape::Upright;
  Engine::RectTransform &text = info.Element(), &buttons = actions.Element();
  const float side = isUpright ? 12 : 16;
  text.SetAnchors(isUpright ? Engine::Vector2(0, 0) : Engine::Vector2(1, 1), {1, isUpright ? 0.0f : 1.0f});
  text.SetPivot(isUpright ? Engine::Vector2(0, 0) : Engine::Vector2(1, 1));
  text.SetSizeDelta({isUpright ? -actionSize - side * 3 : panelWidth - side * 2, text.SizeDelta().y});
  text.SetAnchoredPosition(isUpright ? Engine::Vector2(side, side) : Engine::Vector2(-side, -side));
  // One below the other in reach of the thumb, or side by side.
  auto& grid = actions.Get<Engine::GridLayout>();
  grid.columns = isUpright ? 1 : 3;
  grid.cellSize = {isUpright ? actionSize : (panelWidth - side * 2 - 16) / 3, actionSize};
  grid.align = Engine::Align::End;
  grid.MarkChanged();
  buttons.SetAnchors({1, 0});
  buttons.SetPivot({1, 0});
  buttons.SetAnchoredPosition({-side, side});
  buttons.SetWidth(isUpright ? actionSize : panelWidth - side * 2);
}

VerticalPageScrollElement& AddView(const Ui& pages, FeedUI& feed) {
  const Ui view = pages.AddPanel("Game").Background(night);
  view.Get<Engine::Image>().catchesPointers = false;
  auto& page = view.Get<VerticalPageScrollElement>();
  const Ui picture = view.AddPanel("Picture");
  picture.Get<Engine::Mask>();
  auto& shown = picture.AddPanel("Image").Get<Engine::RawImage>();
  shown.color = night;
  page.thumbnail = &picture.Object().AddComponentWith<Thumbnail>([&](Thumbnail& made) {
    made.image = &shown;
    made.fixAspect = true;
    made.type = ThumbnailType::Game;
    made.thumbnailCache = StateOf<ThumbnailCache>();
  });
  auto& tap = picture.Get<Engine::Button>();
  tap.onClick.Add([&page] { page.OnTapped(); });
  page.button = &tap;
  page.onScrollElementClicked.Add([&feed](const auto& game) { feed.PlayGame(game, "public"); });

  const Ui contents = view.AddPanel("Contents");
  page.contents = &contents.Object();
  AddPlaySign(contents);
  const Ui info = AddInfo(contents, page);
  const Ui actions = contents.AddGrid({actionSize, actionSize}, 1).Spacing(8).FitContents();
  AddActions(actions, page);
  AddAdminElements(contents, page);
  AddEnd(view, page);
  Kit::OnShape(view, [=](ScreenShape shape) { PlaceOnPicture(info, actions, shape); });
  return page;
}

// ---- Around the pages

Ui AddLoading(const Ui& page) {
  const Ui panel = page.AddPanel("Loading").Background(night);
  Engine::Icon& wheel = panel.AddIcon("refresh");
  wheel.size = 40;
  wheel.color = InterfaceTheme::Get().onGlass;
  Ui(wheel).Size(40, 40).At({0.5f, 0.5f}).Get<Spinner>();
  return panel;
}

Ui AddFailed(const Ui& page, FeedUI& feed) {
  const Ui panel = page.AddPanel("No games").Background(InterfaceTheme::Get().background).Hidden();
  Kit::AddEmpty(panel, "cloud", "The games can't get here. Are you online?");
  const Ui column(*panel.Object().Children().front());
  Kit::AddNextStep(column, "refresh", "Try again", [&feed] { feed.Reload(); });
  return panel;
}

Ui AddHint(const Ui& page) {
  const Ui hint = Kit::AddGlass(page).Named("Hint").Hidden();
  Kit::OnShape(page, [hint](ScreenShape shape) {
    hint.At({0.5f, 1}, {shape == ScreenShape::Upright ? 0 : -panelWidth / 2, -16});
  });
  hint.AddIcon("up").color = InterfaceTheme::Get().onGlass;
  hint.AddText("Swipe for more games").color = InterfaceTheme::Get().onGlass;
  return hint;
}

// For a finger that stays on the picture.
GameActionsPanel& AddActionsPanel(const Ui& page, FeedUI& feed) {
  const Ui picture = page.AddPanel("Over the picture");
  const Ui around = picture.AddPanel("Around").Background(Color::Clear).Hidden();
  const Ui panel = picture.AddPanel("Game actions").Hidden();
  // On a wide screen it leaves the game's own buttons free.
  Kit::OnShape(picture, [picture](ScreenShape shape) {
    picture.Fill({0, 0, shape == ScreenShape::Upright ? 0 : panelWidth, 0});
  });
  panel.Height(216).At({0.5f, 0});
  const auto fit = [panel, &room = picture.Element()] { panel.Width(std::min(room.Width(), 420.0f)); };
  picture.Element().onResized.Add(fit);
  panel.Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().surfaceRadius).Floating(24);
  auto& actions = panel.Get<GameActionsPanel>();
  actions.feedUI = &feed;
  actions.around = &around.Object();
  around.Get<Engine::Button>().onClick.Add([&actions] { actions.Hide(); });
  Cover::AddTo(panel, [&actions] { actions.Hide(); });
  const Ui column = panel.AddColumn().Padding({16, 24, 16, 20}).Spacing(16);
  const Ui bar = column.AddRow();
  Ui(bar.AddTitle("Do your friends know this game?")).Grow();
  bar.AddIconButton("close", [&actions] { actions.OnCloseButtonPress(); });
  column.AddText("They get a link that opens it.");
  Kit::AddNextStep(column, "share", "Show it to them", [&actions] { actions.OnShareDeepLinkButtonPress(); });
  return actions;
}

void ListenForLongPress(VerticalPageScrollElement& page, const VerticalPageScroll& scroll,
                        GameActionsPanel& actions) {
  auto& listener = page.button->Object().AddComponent<LongPressListener>();
  listener.toggle = page.button.Get();
  listener.onLongPress.Add([&page, &scroll, &actions] {
    const bool isGame = page.ElementData() && !page.ElementData()->guid.empty();
    // A slow swipe is no long press.
    if (isGame && !scroll.IsDragging()) actions.Show();
  });
}

}  // namespace

void AddFeedPage(const Ui& page) {
  auto& feed = page.Get<FeedUI>();
  feed.provider = Assets().Get<HomeFeedDataProvider>();
  const Ui pages = page.AddPanel("Games").Background(night);
  pages.Get<Engine::Mask>();
  auto& scroll = pages.Get<VerticalPageScroll>();
  scroll.UpperPage = &AddView(pages, feed);
  scroll.MiddlePage = &AddView(pages, feed);
  scroll.LowerPage = &AddView(pages, feed);
  feed.scroll = &scroll;
  feed.helperText = &AddHint(page).Object();
  feed.loadingPanel = &AddLoading(page).Object();
  feed.failedPanel = &AddFailed(page, feed).Object();
  AddAdminBar(page);
  GameActionsPanel& actions = AddActionsPanel(page, feed);
  for (const auto& view : {scroll.UpperPage, scroll.MiddlePage, scroll.LowerPage})
    ListenForLongPress(*view, scroll, actions);
}

}  // namespace Kelbo::Scenes
