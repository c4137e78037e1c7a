/*
 * Gives tests a running App with two currencies, a bank and a device clock that reads the member
 * now. Time on that clock moves through Pass, while frames run through app.RunFrame or Finish, so
 * a test controls the two separately. Saves need a manager in the scene, which Load adds and waits
 * for.
 */
#pragma once

#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/RegisterCatch.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo {

// The catching game's ground without scenes and designer data, and with a clock
// that the test moves.
struct CatchGame {
  explicit CatchGame(const std::string& folder = "") : app({"catching", folder, 1}) {
    app.scheduler.waitsForResults = true;
    // The clock holds a pointer to this object, so the object must not be copied or moved while
    // the clock is in use.
    TimeUtility::SetDeviceClock([this] { return now; });
    RegisterCatch(app);
    app.assets.Link();
    coin = AddCurrency("coin");
    gem = AddCurrency("gem");
    bank = app.assets.Get<Bank>();
    bank->softCurrency = coin;
    bank->hardCurrency = gem;
  }

  std::shared_ptr<Currency> AddCurrency(const std::string& name) {
    return app.assets.Declare<Currency>(name,
                                        [&](Currency& currency) { currency.guid = currency.title = name; });
  }
  template <class T>
  T& AddManager() {
    return app.scenes.Active().Create("Manager").AddComponent<T>();
  }
  SaveLoadController& Load() {
    auto& saves = AddManager<SaveLoadController>();
    Finish(saves.InitializeAsync());
    return saves;
  }
  template <class T>
  T Finish(const Engine::Task<T>& task) {
    // A task that does not end stops the wait after 2000 frames instead of hanging the test.
    for (int i = 0; i < 2000 && !task.IsDone(); ++i) app.RunFrame();
    return task.Result();
  }
  void Pass(double seconds) { now = now + Engine::TimeSpan::Seconds(seconds); }
  // As if the game had been closed meanwhile.
  void SetClockBack(double seconds) {
    Pass(-seconds);
    TimeUtility::SetDeviceClock([this] { return now; });
  }

  // Declared before app and so destroyed after it: the clock can still be read while the app goes
  // down.
  Engine::DateTime now = Engine::DateTime::FromIso("2024-05-01T10:00:00Z");
  Engine::App app;
  std::shared_ptr<Currency> coin, gem;
  std::shared_ptr<Bank> bank;
};

}  // namespace Kelbo
