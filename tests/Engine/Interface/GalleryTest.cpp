/*
 * Loads the gallery at a phone's and a desktop's size and checks that each label's text fits into
 * its rectangle. With a folder given, the first test also saves pictures of the scrolled columns,
 * an open list, a text field in use and a dialog. The second test runs the gallery in a window and
 * is skipped unless asked for.
 */
#include <SDL.h>

#include <cstdlib>

#include "Engine/Input/SdlInput.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Rendering/Renderer.h"
#include "tests/Engine/Interface/Gallery.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Engine {
namespace {

// Set KELBO_PICTURES to a folder to get the pictures.
TEST(GalleryTest, EverythingFitsOnPhonesAndDesktops) {
  for (Vector2Int size : {Vector2Int(390, 844), Vector2Int(1280, 720)}) {
    App app;
    // Set before loading, because the gallery chooses its columns from the width while it is
    // built.
    RenderWorld::Get().screenSize = size;
    app.scenes.Declare("Gallery", Gallery::Build);
    app.scenes.Load("Gallery");
    app.RunFrames(3);
    auto labels = app.scenes.FindAll<Label>();
    // Guards against passing with hardly a label to check.
    EXPECT_GT(labels.size(), 20u);
    for (Label* label : labels) {
      Rect room = RectTransform::Of(label->Object())->GetRect(), text = label->TextBounds();
      // Half a pixel is allowed for rounding.
      EXPECT_LE(text.width, room.width + 0.5f) << label->Text();
      EXPECT_LE(text.height, room.height + 0.5f) << label->Text();
    }
    const char* folder = std::getenv("KELBO_PICTURES");
    if (!folder) continue;
    Renderer& renderer = app.AddSystem<Renderer>(RendererOptions{size});
    auto save = [&](const std::string& part) {
      // Gives the changes made just before time to reach the layout, and then captures. A name
      // looks like gallery390-0.png.
      app.RunFrames(2);
      std::string name = "/gallery" + std::to_string(size.x) + "-" + part + ".png";
      ImageFile::SavePng(*renderer.Capture(), folder + name);
    };
    for (int part = 0; part < 3; ++part) {
      // The three parts are at positions 1, 0.5 and 0.
      for (ScrollView* view : app.scenes.FindAll<ScrollView>())
        if (view->vertical) view->SetVerticalPosition(1 - float(part) / 2);
      save(std::to_string(part));
    }
    ScrollView* view = app.scenes.FindFirst<ScrollView>();
    Dropdown* dropdown = app.scenes.FindFirst<Dropdown>();
    // The dropdown may lie outside the visible part, so it is scrolled into view before it opens.
    dropdown->Object().GetInParents<ScrollView>()->ScrollTo(*RectTransform::Of(dropdown->Object()));
    app.RunFrames(2);
    dropdown->Open();
    save("list");
    dropdown->Close();
    TextField* field = app.scenes.FindAll<TextField>()[1];
    field->Object().GetInParents<ScrollView>()->ScrollTo(*RectTransform::Of(field->Object()));
    field->SetText("A name that is much longer than its field could ever be on a phone, or here");
    field->Focus();
    // The selection lies near the end of the 75 characters, so the picture shows how the field
    // deals with text wider than itself.
    field->Select(60, 72);
    save("typing");
    Ui dialog = Ui(*RectTransform::Of(view->Object())->GetCanvas()).AddDialog();
    dialog.AddTitle("Delete this game?");
    dialog.AddText("Nobody will be able to play it any more.");
    Ui row = dialog.AddRow();
    Ui(row.AddButton("Cancel")).Grow();
    Ui(row.AddButton("Delete", {}, ButtonLook::Danger)).Grow();
    save("dialog");
  }
}

// Set KELBO_WINDOW to try the gallery by hand; its value is the number of frames.
TEST(GalleryTest, WorksInAWindow) {
  const char* frames = std::getenv("KELBO_WINDOW");
  if (!frames) GTEST_SKIP() << "only by hand";
  App app;
  app.AddSystem<Renderer>(RendererOptions{{1280, 720}, true, "Gallery"});
  SdlInput window(app.AddSystem<Input>(app));
  InterfaceSystem::Get().clipboard.UseSystem();
  app.scenes.Declare("Gallery", Gallery::Build);
  app.scenes.Load("Gallery");
  // Ends after the given number of frames or when the window is closed. A value that is no number
  // counts as 0, so no frame runs.
  for (int i = std::atoi(frames); i > 0 && window.Poll(); --i) {
    app.RunFrame();
    // A pause of 16 milliseconds keeps the rate at no more than about 60 frames a second.
    SDL_Delay(16);
  }
}

}  // namespace
}  // namespace Engine
