#include <gtest/gtest.h>

#include <algorithm>

#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Texture.h"
#include "tests/Editor/EditorGame.h"

namespace Kelbo {
namespace {

// The window draws only what has changed. After each step of a player's way it has to show
// what a picture shows that was drawn from nothing.
TEST(PicturesTest, TheWindowIsNeverBehind) {
  EditorGame game({}, "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01");
  auto& renderer = game.app.System<Engine::Renderer>();
  if (!renderer.CanDraw()) GTEST_SKIP() << "OpenGL ES 3 is missing: nothing can be drawn here.";
  game.app.frame.Add(Engine::FramePhase::Draw, [&] { renderer.Show(); });
  for (const char* button :
       {"Things", "trophy", "Add", "My own rules", "New rule", "Write the rule", "more"}) {
    game.TapButton(button);
    game.Run(0.3f);
    const auto shown = renderer.Shown();
    EXPECT_TRUE(std::ranges::equal(shown->Pixels(), renderer.Capture()->Pixels())) << button;
  }
}

}  // namespace
}  // namespace Kelbo
