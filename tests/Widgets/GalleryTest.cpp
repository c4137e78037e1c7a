/*
 * Loads the gallery scene and has the layout check look at it untouched, then with its panel,
 * loading, inputs and menu opened. InAllShapes runs the given action anew for each screen size,
 * after the resize. One app serves all passes, so their order matters: what one action leaves open
 * is there for the next.
 */
#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Main/StartRuntime.h"
#include "Scenes/Catalogue.h"
#include "Tables/ColorLibrary.h"
#include "Widgets/ColorCreator.h"
#include "Widgets/TagsInput.h"
#include "Widgets/ToggleStrip.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

TEST(GalleryTest, EveryPieceFitsInEachShape) {
  Engine::App app;
  StartRuntime(app);
  Scenes::DeclareAll(app);
  app.scenes.Load(Scenes::Gallery);
  EXPECT_THAT(ScreenCheck(app, "gallery").InAllShapes(), testing::IsEmpty());
  const auto press = [&](const char* text) {
    return [&app, text] {
      for (Engine::Button* button : app.scenes.FindAll<Engine::Button>())
        if (const auto* label = button->Object().GetInChildren<Engine::Label>();
            label && label->Text() == text)
          return button->Click();
      // Reached only when no button matched, as a match returns from the lambda.
      FAIL() << text;
    };
  };
  EXPECT_THAT(ScreenCheck(app, "gallery-panel").InAllShapes(press("Open settings")), testing::IsEmpty());
  EXPECT_THAT(ScreenCheck(app, "gallery-loading").InAllShapes(press("Load")), testing::IsEmpty());
  const auto openInputs = [&] {
    auto* colors = app.scenes.FindFirst<ColorCreator>();
    // With n colors this passes n, one past the last library index.
    colors->OnColorSelected(int(colors->colorLibrary->colors.size()));
    auto* tags = app.scenes.FindFirst<TagsInput>();
    tags->SelectItem(int(tags->strip->Buttons().size()) - 1);
  };
  EXPECT_THAT(ScreenCheck(app, "gallery-inputs").InAllShapes(openInputs), testing::IsEmpty());
  EXPECT_THAT(ScreenCheck(app, "gallery-menu").InAllShapes(press("Open the menu")), testing::IsEmpty());
}

}  // namespace
}  // namespace Kelbo
