#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Label;
}  // namespace Engine

// Small pieces of the home screens.
namespace Kelbo {

class CurrentUser;
class Entity;
class EntitySpriteGenerator;

class PersonalProfileUsernameUI final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> usernameText;
  void OnStart() override { Show().Detach(); }

 private:
  Engine::Task<> Show();
};

// The character that the player is in most games, as a still picture.
class MainUIAvatarControl final : public Engine::Component {
 public:
  std::shared_ptr<Entity> playerEntity;
  Engine::Ref<Engine::Image> picture;
  Engine::Ref<EntitySpriteGenerator> camera;
  void OnStart() override { LoadAvatar().Detach(); }

 private:
  Engine::Task<> LoadAvatar();
};

class CurrencyCountUI final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> countText;
  void UpdateCount();
  void OnEnabled() override { UpdateCount(); }
};

// Some settings are for players with an account, others for those without.
class SettingsUI final : public Engine::Component {
 public:
  std::vector<Engine::Ref<Engine::SceneObject>> anonymousButtons, loggedInButtons;
  void SetButtonVisibility();
  void OnStart() override { FollowSignIn().Detach(); }

 private:
  Engine::Task<> FollowSignIn();
};

// Stands only while the player has no account.
class SignInButton final : public Engine::Component {
 public:
  SignInButton();
  Engine::Ref<Engine::SceneObject> contents;
  void OnUpdate() override;

 private:
  std::shared_ptr<CurrentUser> _currentUser;
};

// May be shown over the pages.
class UIScreen : public Engine::Component {
 public:
  virtual void Show();
  virtual bool CanBeShown() const { return true; }
};

// Pages that each device shows once.
class IntroScreen final : public UIScreen {
 public:
  std::vector<Engine::Ref<Engine::SceneObject>> pages;
  std::string playerPrefsKey = "intro_seen";
  Engine::Event<> onFinished;

  void Show() override;
  bool CanBeShown() const override;
  void ShowPage(int index);
  void OnNextTapped();

 private:
  Engine::Routine Leave();
  int _currentPageindex = 0;
};

// Asks once on each device whether it may tell about new games.
class NotificationPermissionRequest final : public Engine::Component {
 public:
  std::string permissionKey = "notifications_asked";
  Engine::Event<> onFinished;

  void TryRequestPermission();
  bool WasPermissionRequested() const;
  void SetPermissionRequested() const;
  void RequestPermission() { Request().Detach(); }
  void Dismiss() { HideAndFinish(); }
  void HideAndFinish();

 private:
  Engine::Task<> Request();
};

// For players whose account is closed on this device though they did not leave it, maybe
// because of a new password.
class ComeBackInvitation final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> panel;
  // The player left on purpose.
  static void Forget();
  void OnStart() override { Check().Detach(); }

 private:
  Engine::Task<> Check();
};

// Forgets everything on this device and starts anew.
class Cleaner final : public Engine::Component {
 public:
  void OnStart() override;
};

}  // namespace Kelbo
