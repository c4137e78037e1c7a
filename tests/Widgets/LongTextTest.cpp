/*
 * Puts a very long sentence into several widgets and has the layout check look at each in all
 * shapes. A Place pairs a name with a function that builds its widget; the test calls that
 * function once, so the same widget lives through every change of size.
 */
#include "Widgets/Effects.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/SidePanel.h"
#include "Widgets/SlideMenu.h"
#include "Widgets/StripItems.h"
#include "Widgets/ToggleStrip.h"
#include "tests/Engine/Interface/InterfaceTest.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

constexpr const char* Long =
    "You need twelve more stars before this gate opens, so play the games behind you";

Engine::Task<> Work(Engine::Ref<LoadingUI> overlay) {
  // A local of the coroutine, so the overlay keeps its hint for as long as the wait below lasts.
  const LoadingBlock block = overlay->CreateLoadingBlock(Long);
  co_await Engine::Wait::RealSeconds(100);
}

struct Place {
  const char* name;
  std::function<void(const Engine::Ui& screen)> show;
};

class LongText : public Engine::InterfaceTest, public testing::WithParamInterface<Place> {};

// Also when the phone is turned while it shows.
TEST_P(LongText, Fits) {
  GetParam().show(screen);
  EXPECT_THAT(ScreenCheck(app, std::string("long-") + GetParam().name).InAllShapes(), testing::IsEmpty());
}

const Place places[] = {
    {"Message", [](const Engine::Ui& screen) { FlashText::AddTo(screen).Show(Long, 100); }},
    {"Hint", [](const Engine::Ui& screen) { Work(&LoadingUI::AddTo(screen)).Detach(); }},
    {"Switches",
     [](const Engine::Ui& screen) {
       SidePanel& panel = SidePanel::AddTo(screen, "Hero");
       for (int i = 0; i < 4; ++i) panel.Content().AddSwitch(Long);
       panel.Content().AddCheckbox(Long);
       panel.Show();
     }},
    {"Menu",
     [](const Engine::Ui& screen) {
       const std::vector<SlideMenu::SlideMenuElementData> rows(12, {Engine::Color::Red, Long, Long, "W"});
       SlideMenu::AddTo(screen).ShowMenu({{"All", rows}});
     }},
    {"Tabs",
     [](const Engine::Ui& screen) {
       // Very unequal titles have to share one strip: a single letter, one without spaces to break
       // at, and the long sentence.
       const ToggleData little("x"), far("日本語のタイトル"), much(Long);
       ToggleStrip::AddTo(screen.AddColumn().Padding(16), StripItems::Tab())
           .Init(std::vector{&little, &far, &much});
     }},
};
// The names become part of the test names, so they must be unique and hold no spaces or dashes.
INSTANTIATE_TEST_SUITE_P(Places, LongText, testing::ValuesIn(places),
                         [](const auto& place) { return std::string(place.param.name); });

}  // namespace
}  // namespace Kelbo
