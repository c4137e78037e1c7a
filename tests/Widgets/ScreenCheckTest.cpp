#include <gmock/gmock.h>

#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Interface/Mask.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/SceneManager.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Engine::Ui;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

struct Mistake {
  const char* name;
  void (*make)(const Ui& screen);
  const char* message;
};

class ScreenCheckFinds : public testing::TestWithParam<Mistake> {
 protected:
  Engine::App app;
};

TEST_P(ScreenCheckFinds, TheMistake) {
  Engine::RenderWorld::Get().screenSize = {390, 844};
  GetParam().make(Ui::Screen(app.scenes.Active(), "Screen"));
  app.RunFrame();
  EXPECT_THAT(ScreenCheck::Now(), Contains(HasSubstr(GetParam().message)));
}

const Mistake mistakes[] = {
    {"NarrowText",
     [](const Ui& screen) {
       Ui(screen.AddText("Unbreakable")).At({0.5f, 0.5f}).Size(30, 20);
     },
     "Screen/Text (\"Unbreakable\") needs"},
    {"ShortenedText",
     [](const Ui& screen) { Ui(screen.AddButton("A button that says too much for its size")).Width(80); },
     "is cut short"},
    {"MaskedText",
     [](const Ui& screen) {
       const Ui window = screen.AddPanel("Window").At({0.5f, 0.5f}).Size(100, 100);
       window.Get<Engine::Mask>();
       Ui(window.AddText("Hello there")).At({0, 0.5f}, {60, 0}).Size(100, 20);
     },
     "(\"Hello there\") is cut off by Screen/Window"},
    {"SmallButton", [](const Ui& screen) { Ui(screen.AddIconButton("close")).Size(30, 44); },
     "is too small to touch: 30 x 44"},
    {"ButtonUnderTheNotch",
     [](const Ui& screen) {
       Engine::InterfaceSystem::Get().screen.safeArea = {{0, 0, 390, 800}};
       Ui(screen.AddButton("Back")).At({0, 1});
     },
     "Screen/Button lies outside the safe area"},
    {"ListBeyondTheEdge",
     [](const Ui& screen) {
       const Ui list = screen.AddScrollColumn();
       Ui(list.GetScrollView()).Fill({0, 0, -100, 0});
       list.AddButton("Play");
     },
     "Button lies outside the safe area"},
    {"HiddenButton",
     [](const Ui& screen) {
       screen.AddButton("Below");
       Ui(screen.AddButton("Above")).Named("Other");
     },
     "Screen/Button lies under Screen/Other"},
    {"HalfHiddenButton",
     [](const Ui& screen) {
       screen.AddButton("Below");
       screen.AddPanel("Panel").Background(Engine::Color::White).At({0, 0.5f}).Size(195, 100);
     },
     "Screen/Button lies under Screen/Panel"},
    {"TouchingButtons",
     [](const Ui& screen) {
       Ui(screen.AddButton("Left")).At({0.5f, 0.5f}, {-45, 0}).Size(100, 44);
       Ui(screen.AddButton("Right")).Named("Other").At({0.5f, 0.5f}, {45, 0}).Size(100, 44);
     },
     "Screen/Button overlaps Screen/Other"},
    {"TextUnderAStick",
     [](const Ui& screen) {
       screen.AddPanel("Stick")
           .Background(Engine::Color::White)
           .At({0, 0})
           .Size(180, 180)
           .Get<Engine::Joystick>();
       Ui(screen.AddText("Look out!")).At({0, 0}, {20, 140}).Size(80, 20);
     },
     "(\"Look out!\") lies under the thumb on Screen/Stick"},
};
INSTANTIATE_TEST_SUITE_P(Mistakes, ScreenCheckFinds, testing::ValuesIn(mistakes),
                         [](const auto& mistake) { return std::string(mistake.param.name); });

TEST(ScreenCheckTest, LeavesAloneWhatIsMeantToBe) {
  Engine::App app;
  Engine::InterfaceSystem::Get();
  const Ui screen = Ui::Screen(app.scenes.Active(), "Screen");
  // A row that holds a button, a long list that goes on below the edge, a picture
  // that can be tapped with a button on it, and a dialog over all of that.
  screen.AddPanel("Picture").Background(Engine::Color::White).Get<Engine::Button>();
  const Ui list = screen.AddScrollColumn();
  Ui(list.GetScrollView()).Fill({0, 0, 0, 200});
  for (int i = 0; i < 40; ++i) {
    const Ui row = list.AddRowButton();
    Ui(row.AddText("Row")).Grow();
    row.AddIconButton("close");
  }
  Ui(screen.AddButton("Over the picture")).At({0.5f, 1}, {0, -60});
  EXPECT_THAT(ScreenCheck(app, "fine").InAllShapes(), IsEmpty());
  screen.AddDialog().AddButton("OK");
  EXPECT_THAT(ScreenCheck(app, "fine-dialog").InAllShapes(), IsEmpty());
}

}  // namespace
}  // namespace Kelbo
