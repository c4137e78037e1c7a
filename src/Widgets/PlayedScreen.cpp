#include "Widgets/PlayedScreen.h"

#include <algorithm>
#include <utility>

#include "Behaviours/GameControls.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/Stage.h"

namespace Kelbo {

// Speech keeps its size, which says whether there is room.
void PlayedScreen::Update(bool isPlayed, bool hidesSpeech) {
  ShowControls(isPlayed);
  if (const auto& speech = stage->dialogueRoot)
    speech->GetOrAdd<Engine::OpacityGroup>().alpha = hidesSpeech || (!isPlayed && CoversSpeech()) ? 0 : 1;
}

// Nobody steers a game that waits or is over, and its stick would stand beside the panel.
// Some come only while a panel is there.
void PlayedScreen::ShowControls(bool shows) {
  if (shows) {
    for (const auto& control : std::exchange(_hiddenControls, {}))
      if (control) control->SetActive(true);
    return;
  }
  const auto hide = [this](const auto& controls) {
    for (auto* control : controls) {
      _hiddenControls.emplace_back(&control->Object());
      control->Object().SetActive(false);
    }
  };
  hide(stage->canvas->AllInChildren<GameJoystick>());
  hide(stage->canvas->AllInChildren<ViewUIButton>());
}

static float Edge(const Engine::SceneObject& element, bool upper) {
  return Engine::RectTransform::Of(element)->WorldCorners()[upper].y;
}

// What the game says stands above the panels, where there is room.
bool PlayedScreen::CoversSpeech() const {
  const auto& bubbles = stage->dialogueRoot->Children();
  return std::ranges::any_of(cards, [&](const auto& card) {
    return card->IsLive() && std::ranges::any_of(bubbles, [&](const auto* bubble) {
             return Edge(*bubble, false) < Edge(*card, true);
           });
  });
}

}  // namespace Kelbo
