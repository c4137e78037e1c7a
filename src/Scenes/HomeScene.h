#pragma once

// How to join the home scene, in a file of your own (`App/HomePages.h` lists what
// there is):
//
// A page with a tab: a function `void AddMapPage(const Engine::Ui& page)` that fills
// the empty page, and a line for it in `pages` in HomeScene.cpp. Pages are built once
// and shown or hidden: load in `OnEnabled` what may have changed.
//
// A panel over the pages (comments, a profile, sign-in): a function `void
// AddComments(const Engine::Ui& screen)` that adds it hidden, and a line in `panels`.
// It is shown when somebody asks for it:
//
//   Home& home = Home::Of(panel);
//   home.onShowComments.Add(panel, [&panel](const auto& game) { panel.Show(game); });
//
// `App/Home/Home.h` has what all of them share: the loading overlay, a sentence for
// the player, and the ways into play and editor.
namespace Engine {
class Scene;
}

namespace Kelbo::Scenes {

// Where the program starts: games to play, to make and to come back to.
void BuildHome(Engine::Scene& scene);
// Forgets the player on this device: `kelbo --scene Scenes/Reset`.
void BuildReset(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
