#pragma once

#include <memory>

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
  // On the player's wish. Where the cloud has a save, too, the player chooses one.
  Engine::Task<> DoManualLoginAsync();

  // The answers to that: the local save replaces the other, or the game starts anew
  // with the one of the cloud.
  void ChooseLocal();
  void ChooseCloud();
  // The cloud gets all of the progress; here the game begins from the start. Where the cloud
  // cannot be reached, nothing changes.
  Engine::Task<> Logout();

 protected:
  void Initialize() override {}

 private:
  static Engine::Task<bool> JoinCloud();
  static Engine::Task<> TakeCloudCopy();
  // Ends the choice between two saves. After a failure the local one goes on.
  Engine::Task<> Settle(Engine::Task<> choice, bool isOfCloud);
  static void Leave();

  std::unique_ptr<ICatchAuthImpl> _auth;
};

}  // namespace Kelbo
