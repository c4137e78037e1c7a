#include "Scenes/HomeScene.h"

#include <algorithm>

#include "App/Home/Home.h"
#include "App/Home/MainUI.h"
#include "App/HomePages.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/Scene.h"
#include "Foundation/BatterySaver.h"
#include "Foundation/ObjectID.h"
#include "Widgets/Effects.h"
#include "Widgets/HomeState.h"
#include "Widgets/IconNames.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/ScreenLayout.h"
#include "Widgets/ScreenSounds.h"
#include "Widgets/ToggleStrip.h"
#include "Widgets/UnsavedNotice.h"
#include "Widgets/ZuboButton.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::HtmlColor;
using Engine::InterfaceTheme;
using Engine::Ui;

// In the order of their tabs.
struct Page {
  const char* name;  // for `Home::ShowPage`
  const char* title;
  const char* icon;
  HtmlColor InterfaceTheme::*color;
  void (*build)(const Ui& page);
};
constexpr Page pages[] = {
    {"feed", "Play", "controller", &InterfaceTheme::play, AddFeedPage},
    {"map", "Map", "map", &InterfaceTheme::flowWord, AddMapPage},
    {"make", "Make", "plus", &InterfaceTheme::accent, AddMakePage},
    {"mine", "Mine", "folder", &InterfaceTheme::thingWord, AddMinePage},
    {"me", "Me", "user", &InterfaceTheme::settingWord, AddMePage},
};
constexpr int pageCount = int(std::size(pages));

// Over the pages, in the order in which they may cover each other.
constexpr std::initializer_list<void (*)(const Ui& screen)> panels = {
    AddProfile, AddComments, AddNotificationPrompt, AddReward, AddComeBackInvitation, AddIntro};

constexpr float barHeight = 64, railWidth = 80, tabHeight = 72;

// ---- Tabs

// How a tab looks in one of its states; making a game is always the violet one.
Engine::SceneObject& AddTabLook(const Ui& tab, const Page& page, bool isOn) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui column = tab.AddColumn().Spacing(2).Aligned(Engine::Align::Center, Engine::Align::Center);
  column.Get<Engine::ColumnLayout>().stretches = false;
  const bool isMake = page.build == AddMakePage;
  const Color tone = isMake || isOn ? look.accent : look.mutedText;
  const Color ground = isMake ? Color(look.accent) : isOn ? Color(look.paleAccent) : Color::Clear;
  const Ui capsule = column.AddPanel("Capsule").Background(ground, 15).Size(52, 30);
  capsule.Get<Engine::Image>().catchesPointers = false;
  Engine::Icon& icon = capsule.AddIcon(page.icon);
  icon.color = isMake ? look.onAccent : look.accent;
  if (!isMake && !isOn) icon.color = look.mutedText;
  Ui(icon).At({0.5f, 0.5f});
  Engine::Label& title = column.AddSmallText(page.title);
  title.color = tone;
  title.SetBold(isOn);
  return column;
}

ZuboToggle& AddTab(const Ui& bar, const Page& page, Engine::ToggleGroup& group) {
  const Ui tab = bar.AddPanel(page.title).Background(Color::Clear);
  tab.Get<Engine::PressEffect>();
  auto& toggle = tab.Get<Engine::Toggle>();
  toggle.onLook = &AddTabLook(tab, page, true);
  toggle.offLook = &AddTabLook(tab, page, false);
  toggle.SetGroup(&group);
  auto& made = tab.Get<ZuboToggle>();
  made.toggle = &toggle;
  toggle.onChanged.Add([&made](bool isOn) { made.SelectToggle(isOn); });
  return made;
}

// A bar below the pages, or a rail beside them.
void PlaceTabs(const Ui& bar, const Ui& holder, Engine::RectTransform& edge, ScreenShape shape) {
  const bool isRail = shape != ScreenShape::Upright;
  const auto& tabs = bar.Object().GetComponent<SimpleToggleStrip>()->toggles;
  holder.Element().Fill(isRail ? railWidth : 0, isRail ? 0 : barHeight);
  Engine::RectTransform& rect = bar.Element();
  rect.SetAnchors({0, 0}, isRail ? Engine::Vector2(0, 1) : Engine::Vector2(1, 0));
  rect.SetOffsets({}, isRail ? Engine::Vector2(railWidth, 0) : Engine::Vector2(0, barHeight));
  edge.SetAnchors(isRail ? Engine::Vector2(1, 0) : Engine::Vector2(0, 1), {1, 1});
  edge.SetOffsets(isRail ? Engine::Vector2(-3, 0) : Engine::Vector2(0, -3), {});
  const float count = float(tabs.size());
  for (size_t i = 0; i < tabs.size(); ++i) {
    Engine::RectTransform& tab = *Engine::RectTransform::Of(tabs[i]->Object());
    const float place = float(i);
    if (isRail) {
      tab.SetAnchors({0, 0.5f}, {1, 0.5f});
      const float top = (count / 2 - place) * tabHeight;
      tab.SetOffsets({0, top - tabHeight}, {0, top});
    } else {
      tab.SetAnchors({place / count, 0}, {(place + 1) / count, 1});
      tab.SetOffsets({}, {});
    }
  }
}

void AddTabBar(const Ui& screen, const Ui& holder, MainUI& mainUI) {
  const Ui bar = screen.AddPanel("Tabs").Background(InterfaceTheme::Get().surface);
  auto& edge = bar.AddPanel("Edge").Background(Color::White).Get<Engine::Image>();
  edge.catchesPointers = false;
  auto& colors = bar.Get<MainTabBarColorControl>();
  colors.graphics = {&edge};
  auto& strip = bar.Get<SimpleToggleStrip>();
  auto& group = bar.Get<Engine::ToggleGroup>();
  for (const Page& page : pages) {
    strip.Add(AddTab(bar, page, group));
    colors.colors.push_back(InterfaceTheme::Get().*page.color);
  }
  strip.onToggleSelected.Add(mainUI, [&mainUI](int index) { mainUI.ShowPage(index); });
  mainUI.navigation = &strip;
  mainUI.colorControl = &colors;
  Kit::OnShape(bar, [bar, holder, &edge](ScreenShape shape) {
    PlaceTabs(bar, holder, *Engine::RectTransform::Of(edge.Object()), shape);
  });
}

void AddPages(const Ui& holder, MainUI& mainUI) {
  mainUI.pageId = PageId("home", "Home");
  for (const Page& page : pages) {
    const Ui made = holder.AddPanel(page.name).Hidden(mainUI.pages.size() != size_t(mainUI.startIndex));
    auto& shown = made.Get<MainUIPage>();
    shown.id = PageId(std::string("home/") + page.name, page.title);
    mainUI.pages.push_back(&shown);
    page.build(made);
  }
}

}  // namespace

void KeepColumn(const Ui& page, const Ui& bar, const Ui& contents, float widest) {
  page.Element().onResized.Add([=] {
    constexpr float edge = 16, wayBack = 48;
    const float side = std::max((page.Element().Width() - widest) / 2, edge);
    contents.Padding({side, 12});
    contents.Get<Engine::ColumnLayout>().MarkChanged();
    const bool hasWayBack = bar.Object().GetInChildren<Engine::Button>(true);
    bar.Padding({hasWayBack ? std::max(side - wayBack, 8.0f) : side, 6, side - 8, 6});
    bar.Get<Engine::RowLayout>().MarkChanged();
  });
}

void BuildHome(Engine::Scene& scene) {
  scene.Create("Camera").AddComponent<Engine::Camera>().orthographic = true;
  ScreenSounds::AddTo(scene, "At home");
  const Ui canvas = Ui::Screen(scene, "Home");
  canvas.AddPanel("Ground").Background(InterfaceTheme::Get().background);
  const Ui screen = canvas.AddPanel("Screen");
  screen.Get<SafeArea>();
  auto& home = screen.Get<Home>();
  auto& mainUI = screen.Get<MainUI>();
  home.mainUI = &mainUI;
  home.loadingUI = &LoadingUI::AddTo(canvas);
  const Ui holder = screen.AddPanel("Pages");
  AddPages(holder, mainUI);
  AddTabBar(screen, holder, mainUI);
  for (const auto& build : panels) build(screen);
  home.message = &FlashText::AddTo(screen);
  screen.Get<BatterySaver>();
  UnsavedNotice::AddTo(scene);
  IconNames::AddTo(scene);
}

}  // namespace Kelbo::Scenes
