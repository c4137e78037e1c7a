/*
 * Draws the health bar and the blinking sign for a missing skill. The bar keeps no state and is
 * set anew from the ratio and hit time it is given. The signs know of each other only through the
 * LockedShown event: Show raises it, and the others then end their own blinking.
 */
#include "Catch/Characters/SuckableDisplays.h"

#include "Catch/Characters/ISuckable.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Player/Skill.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTweens.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/WorldText.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Text/Format.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

void SuckableHealthBar::SetData(float healthRatio, double lastHitTime) {
  hpBarFill->color = hpBarColorGradient.Evaluate(healthRatio);
  Engine::Transform& fill = hpBarFill->GetTransform();
  fill.SetLocalScale({healthRatio, fill.LocalScale().y, fill.LocalScale().z});
  // Rounded to whole percent, so 0.456 reads "46%".
  hpBarText->text = std::to_string(Engine::RoundToInt(double(healthRatio * 100))) + "%";
  const float scale = hpBarHitScale.Evaluate(float(TimeUtility::GetTime() - lastHitTime));
  hpBarScale->transform.SetLocalScale(Engine::Vector3::One * scale);
}

static std::shared_ptr<ComponentEvent> LockedShown() {
  return Engine::App::Current().assets.Get<ComponentEvent>(CatchChannels::LockedShown);
}

void SuckableLocked::OnCreated() {
  LockedShown()->AddListener(*this, [this](const Engine::Ref<Engine::Component>& shown) {
    // The sign hears its own event too and must not close itself on it.
    if (shown != this) CompleteSequence();
  });
}

void SuckableLocked::SetData(const ISuckable& suckable) {
  const auto skill = suckable.skillRequired();
  // Where no skill is required, the icon and text stay as they are.
  if (!skill) return;
  icon->sprite = skill->icon;
  // Levels count from 0 in the data and from 1 on the screen.
  levelRequired->SetText(Engine::Format(lockedStringFormat, suckable.skillRequiredLevel() + 1));
}

void SuckableLocked::Show() {
  // Further calls while it blinks change nothing, so repeated attempts do not start the fade over.
  if (_blinkSequence.IsActive()) return;
  Object().SetActive(true);
  Engine::Sequence blink(*this);
  blink.Append(Engine::RectTweens::Fade(*group, 1, 0.3f))
      .AppendInterval(1)
      .Append(Engine::RectTweens::Fade(*group, 0, 0.3f))
      .OnComplete([this] { CompleteSequence(); });
  _blinkSequence = blink;
  // Comes after the sequence is stored, so this sign already counts as blinking while the
  // listeners run.
  LockedShown()->Invoke(Engine::Ref<Engine::Component>(this));
}

void SuckableLocked::CompleteSequence() {
  // Also runs for signs that are not blinking, whenever another one is shown; their tween is then
  // an empty one.
  _blinkSequence.Kill();
  _blinkSequence = {};
  Object().SetActive(false);
}

}  // namespace Kelbo
