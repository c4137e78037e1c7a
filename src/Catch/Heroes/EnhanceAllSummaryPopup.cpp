/*
 * Fills a popup with one hidden card for each entry and then shows them one by one, each with a
 * sound. SetData can be called again: it first stops the running reveal, which would otherwise go
 * on with cards that are being destroyed.
 */
#include "Catch/Heroes/EnhanceAllSummaryPopup.h"

#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Heroes/HeroCards.h"
#include "Catch/Heroes/HeroData.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

void EnhanceAllSummaryPopup::SetData(std::vector<EnhanceAllMetadata> lines) {
  StopRoutines();
  root->DestroyChildren();
  std::vector<Engine::Ref<Engine::SceneObject>> cards;
  for (const EnhanceAllMetadata& line : lines) {
    auto& card = prefab->Instantiate<HeroEnhanceSummary>(root.Get());
    card.Object().SetActive(false);
    card.Init(*line.hero, line.previous, line.current);
    cards.push_back(&card.Object());
  }
  StartRoutine(Reveal(std::move(cards)));
}

// Takes the list by value because the routine outlives the call that started it.
Engine::Routine EnhanceAllSummaryPopup::Reveal(std::vector<Engine::Ref<Engine::SceneObject>> cards) {
  co_await Engine::Wait::Seconds(cardRevealInterval);
  for (const auto& card : cards) {
    card->SetActive(true);
    AudioManager::Instance()->PlayOneShot(SFX::OnBuffWheelTick);
    co_await Engine::Wait::Seconds(cardRevealInterval);
  }
}

}  // namespace Kelbo
