/*
 * Shows level, experience and progress, drawn anew from the level manager and the bank whenever
 * the experience balance changes. While enabled it also listens for currency particles and lets
 * those of experience fly to the bar. A tap's explanation is worked out from the same two numbers.
 */
#include "Catch/Level/LevelBar.h"

#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Currency/CurrencyParticleInfo.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Interface/CurrencyFlight.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/PopupHandler.h"
#include "Catch/Interface/Popups.h"
#include "Catch/Level/LevelManager.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Widgets/ParticleAttractor.h"

namespace Kelbo {

static std::shared_ptr<Currency> Experience() { return StateOf<LevelManager>()->xpCurrency; }

void LevelBar::OnEnabled() {
  _balance = StateOf<Bank>()->AddListener(
      Experience(), *this, [this](const auto&, const IdleNum&, const IdleNum&) { UpdateCount(); });
  _particles = Assets().Get<CurrencyParticleEvent>()->AddListener(
      *this, [this](const CurrencyParticleInfo& info) { OnCurrencyParticleEvent(info); });
  // Both listeners report only what comes later, so the first values are drawn by hand.
  UpdateCount();
}

void LevelBar::OnDisabled() {
  StateOf<Bank>()->RemoveListener(Experience(), _balance);
  Assets().Get<CurrencyParticleEvent>()->RemoveListener(_particles);
}

void LevelBar::UpdateCount() const {
  const auto levels = StateOf<LevelManager>();
  const IdleNum next = levels->GetXPTotalForNextLevel(), balance = StateOf<Bank>()->Get(Experience());
  countText->SetText(std::to_string(levels->currentLevel()));
  // A next total of 0 means there is no further level: the text says so and the bar is full, which
  // also avoids dividing by zero. Otherwise 30 of 120 fills a quarter.
  xpText->SetText(next > 0 ? balance.ToString() + "/" + next.ToString() : "WORLD MAX");
  xpFill->fillAmount = next > 0 ? (balance / next).ToFloat() : 1;
}

void LevelBar::Explain() const {
  const auto levels = StateOf<LevelManager>();
  const IdleNum next = levels->GetXPTotalForNextLevel(), balance = StateOf<Bank>()->Get(Experience());
  auto& popup = PopupHandler::Instance()->RequestPopup<CurrencyInfoPopup>(Experience()->popupData);
  // The text takes the place of {0} in the popup's body. With 30 of 120 at level 4 it asks for 90
  // more and names level 5.
  popup.FormatBody({next > 0 ? (next - balance).ToString() + " more stars, and you reach level " +
                                   std::to_string(levels->currentLevel() + 1) + "."
                             : "That is the highest one in this world."});
}

void LevelBar::OnCurrencyParticleEvent(const CurrencyParticleInfo& info) const {
  // The event carries particles of other currencies too; without a mover nothing flies.
  if (info.currency == Experience() && particleMover)
    ShowCurrencyFlight(info, *particleMover, *particlePoint);
}

}  // namespace Kelbo
