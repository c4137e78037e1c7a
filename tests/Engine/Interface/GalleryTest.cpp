#include <cstdlib>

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
    RenderWorld::Get().screenSize = size;
    app.scenes.Declare("Gallery", Gallery::Build);
    app.scenes.Load("Gallery");
    app.RunFrames(3);
    auto labels = app.scenes.FindAll<Label>();
    EXPECT_GT(labels.size(), 20u);
    for (Label* label : labels) {
      Rect room = RectTransform::Of(label->Object())->GetRect(), text = label->TextBounds();
      EXPECT_LE(text.width, room.width + 0.5f) << label->Text();
      EXPECT_LE(text.height, room.height + 0.5f) << label->Text();
    }
    const char* folder = std::getenv("KELBO_PICTURES");
    if (!folder) continue;
    Renderer& renderer = app.AddSystem<Renderer>(RendererOptions{size});
    for (int part = 0; part < 3; ++part) {
      for (ScrollView* view : app.scenes.FindAll<ScrollView>())
        if (view->vertical) view->SetVerticalPosition(1 - float(part) / 2);
      app.RunFrames(2);
      auto picture = renderer.Capture();
      ImageFile::SavePng(*picture, std::string(folder) + "/gallery" + std::to_string(size.x) + "-" +
                                       std::to_string(part) + ".png");
    }
  }
}

}  // namespace
}  // namespace Engine
