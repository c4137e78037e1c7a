/*
 * Shows the state of built buildings on their signs, read from the slot's asset and save. Icons
 * and colours are set once on creation, while animator flags and the bar are refreshed on each
 * update. The casts are unchecked, so each component has to be on a slot with its own kind of
 * building.
 */
#include "Catch/Buildings/BuildingSigns.h"

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Buildings/InWorldRewardedAd.h"
#include "Catch/Buildings/ResourceConverter.h"
#include "Catch/Currency/Currency.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Rendering/SpriteRenderer.h"

namespace Kelbo {

void GeneratorAnimation::OnUpdate() {
  const auto& generator = static_cast<const Generator&>(*slot->building);
  const BuildingSave& save = *slot->buildingSave();
  // The capacity depends on the node, so a higher node can clear the flag without anything being
  // collected.
  animator->SetBool("full", generator.GetGenerated(save) >= generator.GetCapacity(save.node));
}

void ConverterProgress::OnCreated() {
  const auto made = slot->building->generatedCurrency();
  icon->sprite = made->icon;
  icon->color = made->color;
}

void ConverterProgress::OnUpdate() {
  const auto& converter = static_cast<const ResourceConverter&>(*slot->building);
  const BuildingSave& save = *slot->buildingSave();
  const bool isConverting = save.conversionCount > 0;
  animator->SetBool("converting", isConverting);
  Engine::Transform& bar = fill->GetTransform();
  const Engine::Vector3 size = bar.LocalScale();
  // Only the width changes: a share of 0.25 gives an x scale of 0.25, and no conversion gives 0.
  bar.SetLocalScale({isConverting ? converter.ProgressToNextConversion(save) : 0, size.y, size.z});
}

void InWorldRewardedAdVisuals::OnCreated() {
  const Currency& reward = *static_cast<const InWorldRewardedAd&>(*slot->building).rewardCurrency();
  rewardSprite->sprite = reward.icon;
  fillSprite->color = reward.color;
}

}  // namespace Kelbo
