/*
 * Lets a test play the whole game through its screens and replace what stands behind them. A tap
 * looks up an element by name, goes through scripted input at the element's centre, and is
 * followed by two frames in which the screens can react. FakePlayer and FakeQuests have public
 * fields: tests set them, the screens read them through the interfaces, and the counters tell what
 * the screens called. FakeQuests registers itself when it is created, while FakePlayer has to be
 * handed to whoever shows it.
 */
#pragma once

#include "Catch/Core/CurrentQuests.h"
#include "Catch/Core/IPlayerStatus.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Interface/Popups.h"
#include "Catch/Quests/CatchQuest.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/Sprite.h"
#include "tests/Catch/FullGame.h"

namespace Kelbo {

// The whole game, played by touches on what its screens show.
struct ScreenGame : FullGame {
  using FullGame::FullGame;

  bool Shows(std::string_view name) const { return Find(name) != nullptr; }
  bool ShowsText(std::string_view text) const {
    for (const auto* label : app.scenes.FindAll<Engine::Label>())
      if (label->Text() == text) return true;
    return false;
  }
  void Tap(std::string_view name, int times = 1) {
    const Engine::RectTransform* element = Find(name);
    if (!element) throw Engine::Error("There is no \"" + std::string(name) + "\" to tap.");
    if (app.scenes.FindFirst<SimplePopup>()) app.RunFrames(20);  // who reads it first
    Engine::ScriptedInput player(app.System<Engine::Input>());
    // Taken once, before the first tap, so that further taps hit the same spot even if the first
    // one removed the element.
    const Engine::Vector2 place = element->ScreenCenter();
    for (int i = 0; i < times; ++i) player.Tap(place);
    player.Finish();
    app.RunFrames(2);
  }
  // One of several, as they stand in their list.
  void TapNth(std::string_view name, int index) {
    // The index falls only at elements with the right name, as && skips the rest otherwise: 2
    // becomes 1, then 0, and the third match is tapped.
    for (const auto* element : app.scenes.FindAll<Engine::RectTransform>())
      if (element->Object().name == name && index-- == 0) {
        Engine::ScriptedInput(app.System<Engine::Input>()).Tap(element->ScreenCenter()).Finish();
        return app.RunFrames(2);
      }
    throw Engine::Error("There are not so many of \"" + std::string(name) + "\".");
  }
  void Go(CatchState state) {
    CatchFSM::ChangeState(state);
    app.RunFrames(2);
  }
  IdleNum Coins() const { return bank->Get(bank->softCurrency); }
};

// Stands in for the player in the world.
class FakePlayer : public Engine::Component, public IPlayerStatus {
 public:
  // Measured against the fixed limits below, 10 for health and 200 for cargo.
  float hp = 10, weight = 0;
  bool isFull = false, isTooHeavy = false;
  IPlayer::Cargo cargo;
  int unstuck = 0;

  float currHP() const override { return hp; }
  float maxHP() const override { return 10; }
  float totalCargo() const override { return weight; }
  float capacity() const override { return 200; }
  const IPlayer::Cargo& currentCargo() const override { return cargo; }
  bool showNotEnoughSpace() const override { return isFull; }
  bool showNotEnoughCapacity() const override { return isTooHeavy; }
  void Unstick() override { ++unstuck; }
};

// A quest without anybody who counts.
class FakeQuests : public Engine::Component, public ICatchQuests {
 public:
  QuestState questState = QuestState::InProgress;
  std::shared_ptr<CatchQuest> quest;
  std::shared_ptr<CatchQuestChain> chain, ended;
  std::vector<std::shared_ptr<CatchQuestChain>> completed;
  float done = 0;
  std::vector<GuidValuePair> remaining;
  Engine::Ref<Engine::SceneObject> place;  // which it is about
  int claimed = 0, skipped = 0, cancelled = 0;

  // The screens find their quests through this shared asset, so adding the component is enough to
  // replace those of the game.
  void OnCreated() override { Engine::App::Current().assets.Get<CurrentQuests>()->quests = this; }

  QuestState state() const override { return questState; }
  std::shared_ptr<CatchQuest> currentQuest() const override { return quest; }
  std::shared_ptr<CatchQuestChain> currentQuestChain() const override { return chain; }
  float progress() const override { return done; }
  float threshold() const override { return quest->threshold; }
  std::vector<GuidValuePair> GetRemainingRequirements() const override { return remaining; }
  Engine::SceneObject* GetPreviewTransform() const override { return place.Get(); }
  Engine::SceneObject* GetGoal() const override { return nullptr; }
  // The quest stays but is no longer Complete, so a second tap on the claim button should not
  // raise the count.
  void ClaimCurrentQuest() override {
    ++claimed;
    questState = QuestState::InProgress;
  }
  void ForceSkipQuest() override { ++skipped; }
  void BeginQuestChain(const std::shared_ptr<CatchQuestChain>& begun) override { chain = begun; }
  std::shared_ptr<CatchQuestChain> endedQuestChain() const override { return ended; }
  // Here done is the chain passed in, not the progress above.
  void MarkCompleted(const std::shared_ptr<CatchQuestChain>& done) override { completed.push_back(done); }
  void CancelQuestChain() override {
    ++cancelled;
    chain = nullptr;
  }
};

}  // namespace Kelbo
