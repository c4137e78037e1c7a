/*
 * Small components that turn game state into what is seen, mostly at the moment they are enabled.
 * A balance also listens to the bank while it is enabled and decides anew at each change. The
 * level animation builds one sequence of tweens and reports when it ends, and a world in the list
 * compares itself with the player's progress and present place. Setters such as those for enemy
 * counts and level steps are driven from outside and keep no state beyond the widgets.
 */
#include "Catch/Interface/SmallPieces.h"

#include "Catch/Characters/EnemyData.h"
#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Start/CatchWorldLoader.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Animation/Tween.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTweens.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

using Engine::Tween;

static std::shared_ptr<Bank> TheBank() { return StateOf<Bank>(); }

void CurrencyBarShow::OnEnabled() {
  _subscription =
      TheBank()->AddListener(currency, *this, [this](const auto&, const auto&, const auto&) { Check(); });
  // The listener tells only of later changes, so the present balance is looked at once here.
  Check();
}

void CurrencyBarShow::OnDisabled() { TheBank()->RemoveListener(currency, _subscription); }

void CurrencyBarShow::Check() const {
  const auto weather = StateOf<CurrentWeather>()->current;
  const bool isShown =
      TheBank()->Get(currency) > IdleNum::zero && (!requiredWeather || weather == requiredWeather);
  // Hidden by layout and opacity while the object stays active: switching it off would end the
  // subscription, and a balance that rises from zero again would go unnoticed.
  Object().GetOrAdd<Engine::LayoutElement>().SetIgnored(!isShown);
  auto& group = Object().GetOrAdd<Engine::OpacityGroup>();
  group.alpha = isShown;
  group.catchesPointers = isShown;
}

void EnemyCountUI::SetEnemy(const EnemyData& data, int count) {
  icon->sprite = data.icon;
  text->SetText(std::to_string(count));
}

void LevelToLevel::SetLevels(int one, int two) {
  // From 0 to 1 shows the lock and hides the first level; from 3 to 4 does the opposite. Both
  // texts are set either way.
  locked->SetActive(one == 0);
  levelOne->SetActive(one > 0);
  levelOneText->SetText(std::to_string(one));
  levelTwoText->SetText(std::to_string(two));
}

void LevelToLevel::OverrideLevelIcons(const std::shared_ptr<Engine::Sprite>& sprite) {
  for (const auto& icon : levelIcons) icon->sprite = sprite;
}

void LevelBarAnim::Animate() {
  xpFill->fillAmount = 0;
  const int level = StateOf<LevelManager>()->currentLevel();
  const auto scale = [this](float to, Engine::Ease ease) {
    return Tween::Scale(*icon, to, iconScaleDuration).SetEase(ease);
  };
  // With the default times the steps take 0.2 + 0.6 + 0.2 + 0.15 + 0.15 + 0.2 = 1.5 seconds, and
  // the last interval adds nothing.
  Engine::Sequence steps(*this);
  steps.AppendInterval(delayInterval);
  steps.Append(Engine::RectTweens::Fill(*xpFill, 1, fillDuration));
  steps.AppendInterval(delayInterval);
  steps.Append(scale(iconScaleAmount, Engine::Ease::OutQuad));
  steps.Append(scale(1, Engine::Ease::InQuad));
  // The cast cuts off the fraction, so on reaching level 5 the text stays at 4 while the number
  // runs and turns to 5 at its end.
  steps.Append(
      Tween::Number(*this, float(level - 1), float(level), numberIncrementDuration, [this](float at) {
        xpCount->SetText(std::to_string(int(at)));
      }).SetEase(Engine::Ease::Linear));
  // Fills the counting up to one delayInterval; a count that takes longer gets no pause, not a
  // negative one.
  steps.AppendInterval(std::max(0.0f, delayInterval - numberIncrementDuration));
  steps.OnComplete([this] {
    if (audioClip) AudioManager::Instance()->PlayOneShot(audioClip);
    onAnimationCompleted();
  });
}

void LevelBarAnim::OnEnabled() {
  if (triggerOnEnable) Animate();
}

void LevelBarAnim::OnDisabled() {
  Tween::KillAll(*this);
  // A sequence cut off halfway could leave the icon enlarged, and the next run would start from
  // there.
  icon->transform.SetLocalScale(Engine::Vector3::One);
  xpCount->SetText("");
}

void ChatBubble::OnEnabled() { Tween::PunchRotation(Object(), {0, 0, rotation}, duration, 2, 1); }

static bool IsLocked(int index) {
  // The highest tier itself is open: with tier 1, worlds 0 and 1 can be entered and 2 is locked.
  return index > int(SaveLoadController::Get<PlayerMetaData>()->highestWorldTier);
}

void WorldItem::ChangeWorld(int index) {
  auto* worlds = CatchWorldLoader::Instance();
  const auto here = StateOf<CurrentCatchWorld>()->current();
  // Does nothing without a loader, for a locked world or for the one the player is in. With no
  // current world, an unlocked one will do.
  if (worlds && !IsLocked(index) && (!here || int(here->index) != index)) worlds->ChangeWorld(index);
}

void WorldItem::OnEnabled() {
  const bool isLocked = IsLocked(int(data->index));
  // Either that the player is here, or what a tap does.
  const bool isHere = StateOf<CurrentCatchWorld>()->current() == data;
  here->SetActive(!isLocked);
  auto& note = here->Require<Engine::Label>();
  note.SetText(isHere ? "You are here" : "Sail there");
  note.SetBold(!isHere);
  title->SetText(data->title);
  icon->sprite = data->icon;
  icon->color = isLocked ? lockedColor : unlockedColor;
  locked->SetActive(isLocked);
}

}  // namespace Kelbo
