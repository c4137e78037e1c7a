/*
 * Runs the whole game for tests, with input, physics, navigation and a screen of 390 by 844, but
 * with a clock of its own. The constructor only prepares the app; Start then loads the first
 * scene, and ReachHub runs frames until the hub is open, skipping onboarding and tutorial on the
 * way. After that, tests look for elements by name or text and act on them. The time reached is
 * shared by all games of the process, so a later one goes on from there.
 */
#pragma once

#include "Catch/Buildings/Bridge.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/Start/CatchLoader.h"
#include "Catch/Start/InitialSave.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics2D/PhysicsWorld2D.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Foundation/Scenes.h"
#include "Main/LaunchProfile.h"
#include "Main/StartRuntime.h"
#include "Scenes/Catch/Scenes.h"
#include "tests/Catch/CatchGame.h"

namespace Kelbo {

// Corners 0 and 2 lie diagonally opposite, so these two are enough for the rectangle of an element
// that is not turned.
inline Engine::Rect AreaOnScreen(const Engine::SceneObject& object) {
  const Engine::RectTransform& element = *Engine::RectTransform::Of(object);
  const auto corners = element.WorldCorners();
  return Engine::Rect::FromMinMax(element.GetCanvas()->WorldToScreen(corners[0]),
                                  element.GetCanvas()->WorldToScreen(corners[2]));
}

// The whole game, from its first scene on.
struct FullGame {
  explicit FullGame(const std::string& folder) : app({"catching", folder, 1}) {
    app.scheduler.waitsForResults = true;
    app.AddSystem<Engine::Input>(app);
    app.AddSystem<Engine::PhysicsWorld>(app);
    app.AddSystem<Engine::PhysicsWorld2D>(app);
    app.AddSystem<Engine::NavigationWorld>();
    Engine::RenderWorld::Get().screenSize = {390, 844};
    StartRuntime(app);
    Scenes::DeclareCatch(app);
    app.scenes.SetBuildIndices(LaunchProfile::Named("catching").scenes);
    bank = app.assets.Get<Bank>();
    // On from where the last game ended, and never faster than the frames: a busy
    // machine must not make an offer end early.
    const auto start = std::max(latestTime, Engine::DateTime::FromIso("2024-05-01T10:00:00Z"));
    // Each reading also stores the time for the next game. One that begins at 10:00:00 and is read
    // after 90 seconds gives 10:01:30, and the next game starts there.
    TimeUtility::SetDeviceClock(
        [this, start] { return latestTime = start + Engine::TimeSpan::Seconds(app.clock.UnscaledTime()); });
  }
  void Start() {
    app.scenes.Load(0);
    ReachHub();
  }
  void ReachHub() {
    app.RunFrame();
    // Loading takes several frames, so the scene is looked at again after each. After 200 of them
    // an exception names the trouble, where later checks would fail with less to go by.
    for (int i = 0; i < 200 && app.scenes.Active().Path() != Scenes::Catch; ++i) {
      if (app.scenes.Active().Path() == Scenes::CatchOnboarding) SkipOnboarding();
      app.RunFrame();
    }
    if (app.scenes.Active().Path() != Scenes::Catch) throw Engine::Error("The hub did not open.");
    if (skipsTutorial && CatchFSM::currentState() == CatchState::InitialTutorial) SkipTutorial();
    // They were asked before whether they like the game.
    SaveLoadController::Get<PlayerMetaData>()->Edit()->reviewPromptsPresesnted = {"area-heights"};
    app.RunFrames(2);
  }
  // As if the player had been through them.
  static void SkipOnboarding() {
    const auto summary = SaveLoadController::Get<PlayerMetaData>();
    // ReachHub comes here in each frame that the onboarding scene is still active. The exchange
    // lets only the first call start loading.
    if (std::exchange(summary->Edit()->finishedOnboarding, true)) return;
    CatchLoader::Instance()->TryLoadScene().Detach();
  }
  void SkipTutorial() const {
    SaveLoadController::Get<PlayerMetaData>()->Edit()->completedTutorials.push_back(
        app.assets.Get<InitialSave>()->initialTutorialGuid);
    CatchFSM::ChangeState(CatchState::Hub);
  }
  // Gives the level that builds the bridge to the woods.
  void ReachTheWoods() {
    const auto levels = app.assets.Get<LevelManager>();
    // The level is forced to one below the required one, and the last step is earned with exactly
    // the experience it takes. So the rise goes through the game's own way of gaining a level.
    levels->ForceLevel(app.assets.Get<Bridge>("woods")->levelRequired - 1);
    bank->Add({levels->xpCurrency, levels->GetXPTotalForNextLevel()});
  }
  // The front element of that name or text; null if none shows.
  Engine::RectTransform* Find(std::string_view name) const {
    // An object's name counts more than a label's text, wherever the two stand in the list. Among
    // equals the last one found wins.
    Engine::RectTransform *named = nullptr, *labelled = nullptr;
    for (auto* element : app.scenes.FindAll<Engine::RectTransform>()) {
      const auto* label = element->Object().GetComponent<Engine::Label>();
      if (element->Object().name == name)
        named = element;
      else if (label && label->Text() == name)
        labelled = element;
    }
    return named ? named : labelled;
  }
  // In the list that holds it.
  void ScrollTo(std::string_view name) {
    // The element has to exist and to lie inside a scroll view, as neither is checked.
    const Engine::RectTransform& element = *Find(name);
    element.Object().GetInParents<Engine::ScrollView>()->ScrollTo(element);
    app.RunFrame();
  }
  inline static Engine::DateTime latestTime;
  // Set to false before Start, this leaves the game in the tutorial.
  bool skipsTutorial = true;
  Engine::App app;
  std::shared_ptr<Bank> bank;
};

}  // namespace Kelbo
