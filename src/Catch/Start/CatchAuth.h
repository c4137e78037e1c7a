#pragma once

#include <memory>
#include <optional>

#include "Engine/Core/Task.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

// One way of signing a player in. Tasks always end, also offline, and do not fail:
// whether somebody is signed in is for the services to say.
class ICatchAuthImpl {
 public:
  virtual ~ICatchAuthImpl() = default;
  virtual Engine::Task<> TryLoginCachedUser() = 0;
  virtual Engine::Task<> TryLogin() = 0;
  virtual void Logout() = 0;
};

// With the account that this device has.
class PlatformCatchAuth : public ICatchAuthImpl {
 public:
  Engine::Task<> TryLoginCachedUser() override;
  Engine::Task<> TryLogin() override;
  void Logout() override;
};

class CatchAuth : public Singleton<CatchAuth> {
 public:
  // Signs in whoever was signed in before.
  Engine::Task<> InitializeAsync();
  // These are the player's wishes. Where the cloud has the save of another game, the player is asked
  // first which one to keep; where it cannot be reached, nothing changes.
  Engine::Task<> DoManualLoginAsync();
  // Either the cloud gets all of the progress, or the game starts anew with what the cloud has.
  Engine::Task<> KeepInCloud();
  // The same, but here the game begins from the start.
  Engine::Task<> Logout();

  // The answers to that question.
  void ChooseLocal() { _prefersCloud = false; }
  void ChooseCloud() { _prefersCloud = true; }

 protected:
  void Initialize() override {}

 private:
  Engine::Task<bool> PrefersCloudCopy();
  static Engine::Task<> TakeCloudCopy();

  std::optional<bool> _prefersCloud;  // once the player has answered
  std::unique_ptr<ICatchAuthImpl> _auth;
};

}  // namespace Kelbo
