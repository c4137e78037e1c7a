#pragma once

#include <memory>

namespace Engine {
class Ui;
}  // namespace Engine

namespace Kelbo {
class GameList;
class QueryObject;
class UserProfileGameList;
class VerticalPageScrollElement;
}  // namespace Kelbo

// The pages and panels of the home scene; `Scenes/HomeScene.h` says how to add one.
namespace Kelbo::Scenes {

void AddFeedPage(const Engine::Ui& page);
void AddMakePage(const Engine::Ui& page);
void AddMinePage(const Engine::Ui& page);
void AddMapPage(const Engine::Ui& page);
void AddMePage(const Engine::Ui& page);

// For profiles: the published games of the player whom `UserProfileData` names.
UserProfileGameList& AddProfileGames(const Engine::Ui& page);
// Those that the query finds. It has to stand in a `Home`.
GameList& AddGameList(const Engine::Ui& page, std::shared_ptr<QueryObject> query);

void AddComments(const Engine::Ui& screen);
void AddProfile(const Engine::Ui& screen);
// For a game on the map that was won.
void AddReward(const Engine::Ui& screen);
void AddNotificationPrompt(const Engine::Ui& screen);
// At the first start on a device.
void AddIntro(const Engine::Ui& screen);
// For players who lost their account without leaving it.
void AddComeBackInvitation(const Engine::Ui& screen);

// What only editors see: on the page of a game, and over all of them.
void AddAdminElements(const Engine::Ui& contents, VerticalPageScrollElement& page);
void AddAdminBar(const Engine::Ui& page);

// Its contents stand in the middle of a wide page, and its title above them. The way back, if
// there is one, hangs out at the left.
void KeepColumn(const Engine::Ui& page, const Engine::Ui& bar, const Engine::Ui& contents, float widest);

}  // namespace Kelbo::Scenes
