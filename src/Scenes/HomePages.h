#pragma once

namespace Engine {
class Ui;
}

namespace Kelbo {
class UserProfileGameList;
class VerticalPageScrollElement;
}

// The pages and panels of the home scene; `Scenes/HomeScene.h` says how to add one.
namespace Kelbo::Scenes {

void AddFeedPage(const Engine::Ui& page);
void AddMakePage(const Engine::Ui& page);
void AddMinePage(const Engine::Ui& page);

// For profiles: the published games of the player whom `UserProfileData` names.
UserProfileGameList& AddProfileGames(const Engine::Ui& page);

void AddNotificationPrompt(const Engine::Ui& screen);
// Where the app has to be replaced or cannot be used.
void AddAppNotices(const Engine::Ui& screen);

// What only editors see: on the page of a game, and over all of them.
void AddAdminElements(const Engine::Ui& contents, VerticalPageScrollElement& page);
void AddAdminBar(const Engine::Ui& page);

}  // namespace Kelbo::Scenes
