#pragma once

namespace Engine {
class Ui;
}
namespace Kelbo {
class CommentsUI;
class LoadingUI;
}  // namespace Kelbo

namespace Kelbo::Scenes {

// Hidden, over the screen. Whoever shows it says of which game.
CommentsUI& AddCommentsPanel(const Engine::Ui& screen, LoadingUI& loadingUI);

}  // namespace Kelbo::Scenes
