/*
 * Builds two cards: one for being knocked out, one for a feature that an area has opened. AddNews
 * makes a panel tied to a game state with a card inside, and the two public functions fill the
 * card and put the component that runs it on the panel. The first card's text is fixed when it is
 * built, while the second reads the pending unlock whenever it is enabled. Leaving the second
 * clears that unlock, calls the camera back and returns to the hub state.
 */
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Player/DeadPanel.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Util/Shortcuts.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Foundation/Events/Events.h"
#include "Foundation/OpenPanels.h"
#include "Scenes/Catch/Hub.h"
#include "Scenes/Catch/ViewParts.h"
#include "Widgets/Kit.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::SceneObject;
using Engine::Ui;

// A card in the middle that tells one thing.
Ui AddNews(const Ui& canvas, const char* name, CatchState state, const char* icon) {
  // Callers get only the card and reach this panel as its parent, so the card has to stay a direct
  // child.
  const Ui panel = canvas.AddPanel(name);
  CatchKit::ShowIn(panel, state);
  const Ui card =
      panel.AddColumn().Padding(20).Spacing(12).Background(CatchNight.WithAlpha(0.94f), 20).Width(300);
  card.At({0.5f, 0.5f}).FitContents().Aligned(Engine::Align::Center);
  if (icon) card.AddIcon(icon).color = CatchGold;
  return card;
}

Engine::Label& AddLine(const Ui& card, const char* text, bool isTitle) {
  Engine::Label& line = isTitle ? card.AddHeading(text) : card.AddText(text);
  line.color = isTitle ? Color::White : Color::White.WithAlpha(0.85f);
  line.SetAlign(Engine::TextAlign::Center);
  return line;
}

// Tells which feature an area has opened.
class AreaUnlockPanel final : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon;
  Engine::Ref<Engine::Label> title, description;
  Engine::Ref<SceneObject> continueButton;
  float continueDelay = 0.8f;  // seconds

  // Uses the refs unchecked, so they must be filled before the panel first opens. With no unlock
  // pending it still opens, with empty texts and no picture.
  void OnEnabled() override {
    const auto feature = StateOf<AreaUnlocks>()->pendingUnlock;
    icon->sprite = feature ? feature->icon : nullptr;
    title->SetText(feature ? feature->title : "");
    description->SetText(feature ? feature->description : "");
    description->Object().SetActive(!description->Text().empty());
    StartRoutine(Show());
  }
  static void Exit() {
    // Cleared before the state changes, so whatever reacts to the change no longer finds the old
    // feature.
    StateOf<AreaUnlocks>()->pendingUnlock = nullptr;
    Engine::App::Current().assets.Get<VoidEvent>(CatchChannels::CameraReturnToPlayer)->Invoke();
    CatchFSM::ChangeState(CatchState::Hub);
  }

 private:
  Engine::Routine Show() const {
    // Also hides the button that an earlier opening left active, so the delay holds each time.
    continueButton->SetActive(false);
    PlaySound(SFX::OnLevelUp);
    co_await Engine::Wait::Seconds(double(continueDelay));
    continueButton->SetActive(true);
  }
};

}  // namespace

void AddDeadPanel(const Ui& canvas) {
  const Ui card = AddNews(canvas, "Dead", CatchState::Dead, "heart");
  card.At({0.5f, 0.28f});  // below whoever lies there
  AddLine(card, "Knocked out!", true);
  AddLine(card, "Your catch got away. Rest at the ship and try again.", false);
  Kit::AddNextStep(card, "refresh", "Back to the ship", [] { DeadPanel::Exit(); });
  card.Object().Parent()->AddComponent<DeadPanel>();
}

void AddAreaUnlockPanel(const Ui& canvas) {
  // No fixed icon: the image added next stays empty until OnEnabled gives it the feature's sprite.
  const Ui card = AddNews(canvas, "New feature", CatchState::AreaUnlock, nullptr);
  Engine::Image& icon = card.AddImage(nullptr, {48, 48});
  auto& panel = card.Object().Parent()->AddComponent<AreaUnlockPanel>();
  // Clear of the new bridge.
  Kit::OnShape(card, [card](ScreenShape shape) {
    // Replaces the middle place from AddNews. The card is captured by copy, so the callback does
    // not depend on this function's local variable.
    card.At(shape == ScreenShape::Upright ? Engine::Vector2(0.5f, 0.2f) : Engine::Vector2(0.94f, 0.5f));
  });
  panel.title = &AddLine(card, "", true);
  panel.description = &AddLine(card, "", false);
  panel.icon = &icon;
  panel.continueButton = &Kit::AddNextStep(card, "check", "Great", [] { AreaUnlockPanel::Exit(); }).Object();
  // The cover and the button lead to the same Exit, which is static and so needs no panel
  // captured.
  Cover::AddTo(*panel.continueButton, [] { AreaUnlockPanel::Exit(); });
}

}  // namespace Kelbo::Scenes
