#include "App/Home/HomeWidgets.h"

#include "App/Home/Home.h"
#include "Database/ABTest.h"
#include "Database/Auth.h"
#include "Database/CurrentUser.h"
#include "Database/PlayedGames.h"
#include "Database/UserCaches.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/Entity.h"
#include "Runtime/EntitySpriteGenerator.h"

namespace Kelbo {

using Engine::Task;

static std::shared_ptr<CurrentUser> Player() { return StateOf<CurrentUser>(); }
static Engine::Preferences& ThisDevice() { return Engine::App::Current().preferences; }

// ---- The player

Task<> PersonalProfileUsernameUI::Show() {
  const auto player = Player();
  const Task<> signedIn = player->SignedIn();
  co_await signedIn;
  usernameText->SetText(player->user.username);
}

Task<> MainUIAvatarControl::LoadAvatar() {
  const Task<> signedIn = Player()->SignedIn();
  co_await signedIn;
  if (!playerEntity->GetIcon()) {
    const Task<> posing = camera->GenerateEntitySprite(playerEntity);
    co_await posing;
  }
  picture->sprite = playerEntity->GetIcon();
  picture->Object().SetActive(picture->sprite != nullptr);
}

void CurrencyCountUI::UpdateCount() {
  const auto played = StateOf<PlayedGames>();
  countText->SetText(std::to_string(played->GetCurrency()));
}

Task<> SettingsUI::FollowSignIn() {
  SetButtonVisibility();
  const Task<> signedIn = Player()->SignedIn();
  co_await signedIn;
  SetButtonVisibility();
}

void SettingsUI::SetButtonVisibility() {
  const bool isAnonymous = Player()->isAnonymous;
  for (const auto& button : anonymousButtons) button->SetActive(isAnonymous);
  for (const auto& button : loggedInButtons) button->SetActive(!isAnonymous);
}

SignInButton::SignInButton() : _currentUser(Player()) {}

void SignInButton::OnUpdate() {
  if (contents->IsActive() != _currentUser->isAnonymous) contents->SetActive(_currentUser->isAnonymous);
}

// ---- Shown once

void UIScreen::Show() { Object().SetActive(true); }

bool IntroScreen::CanBeShown() const { return !ThisDevice().Has(playerPrefsKey); }

void IntroScreen::Show() {
  UIScreen::Show();
  ShowPage(0);
}

void IntroScreen::ShowPage(int index) {
  _currentPageindex = index;
  for (size_t i = 0; i < pages.size(); ++i) pages[i]->SetActive(int(i) == index);
}

void IntroScreen::OnNextTapped() {
  if (_currentPageindex + 1 < int(pages.size())) return ShowPage(_currentPageindex + 1);
  if (!pages.back()->IsActive()) return;
  pages.back()->SetActive(false);
  ThisDevice().SetInt(playerPrefsKey, 1);
  StartRoutine(Leave());
}

// A second tap at the same place must not start the game behind it.
Engine::Routine IntroScreen::Leave() {
  constexpr double doubleTap = 0.35;
  co_await Engine::Wait::RealSeconds(doubleTap);
  onFinished();
  Object().SetActive(false);
}

bool NotificationPermissionRequest::WasPermissionRequested() const { return ThisDevice().Has(permissionKey); }

void NotificationPermissionRequest::SetPermissionRequested() const {
  ThisDevice().SetInt(permissionKey, 1);
  ThisDevice().Flush();
}

void NotificationPermissionRequest::TryRequestPermission() {
  if (WasPermissionRequested()) return HideAndFinish();
  // Whatever the answer will be.
  SetPermissionRequested();
  Object().SetActive(true);
}

Task<> NotificationPermissionRequest::Request() {
  try {
    const Task<> token = NotificationsHelper::UpdateNotificationsToken();
    co_await token;
    const Task<> topics = NotificationsHelper::SubscribeToTopics();
    co_await topics;
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (const Engine::Error& error) {
    // The question stays open.
    Engine::Log::Exception(error, this);
    Home::Of(*this).Say("That did not work. Are you online?");
    co_return;
  }
  HideAndFinish();
}

void NotificationPermissionRequest::HideAndFinish() {
  Object().SetActive(false);
  onFinished();
}

// ---- A lost account

constexpr const char* hadAccountKey = "had_account";

void ComeBackInvitation::Forget() { ThisDevice().Delete(hadAccountKey); }

Task<> ComeBackInvitation::Check() {
  const auto player = Player();
  const Task<> signedIn = player->SignedIn();
  co_await signedIn;
  if (!player->isAnonymous) {
    ThisDevice().SetInt(hadAccountKey, 1);
  } else if (ThisDevice().Has(hadAccountKey)) {
    Forget();
    panel->SetActive(true);
  }
}

// ---- All of it

void Cleaner::OnStart() {
  Engine::App& app = Engine::App::Current();
  ThisDevice().DeleteAll();
  app.assets.Get<ABTestManager>()->OnLoaded();
  app.assets.Get<Auth>()->Signout();
  app.scenes.Load(0).Detach();
}

}  // namespace Kelbo
