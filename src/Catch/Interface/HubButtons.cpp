#include "Catch/Interface/HubButtons.h"

#include "Catch/Core/AIBlackboard.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/PlayerDataConfig.h"
#include "Catch/Player/Skill.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/Layout.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

bool HubButtonContainer::ShowButton() const {
  return requiredFeature == Feature::None ||
         FeatureController::Instance()->IsFeatureUnlocked(requiredFeature);
}

void HubButtonContainer::OnCreated() {
  _buttonComponent = button->GetInChildren<Engine::Button>(true);
  notification->SetActive(false);
  Show(false);
}

void HubButtonContainer::OnUpdate() {
  Show(ShowButton());
  notification->SetActive(ShowNotification());
}

void HubButtonContainer::Show(bool isOpen) const {
  if (_buttonComponent->IsInteractable() != isOpen) _buttonComponent->SetInteractable(isOpen);
  if (title) title->color = isOpen ? textEnabledColor : textDisabledColor;
  if (!hideObject) return;
  button->SetActive(isOpen);
  auto& room = Object().GetOrAdd<Engine::LayoutElement>();
  if (room.IsIgnored() == isOpen) room.SetIgnored(!isOpen);
}

bool UpgradesButtonContainer::ShowNotification() const {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  const auto bank = assets.Get<Bank>();
  const auto player = SaveLoadController::Get<PlayerData>();
  for (const auto& skill : assets.Get<PlayerDataConfig>()->allSkills) {
    const int level = player->GetSkillIdx(*skill);
    if (PlayerData::HasLevelAfter(*skill, level) && bank->CanSpend(skill->GetCost(level))) return true;
  }
  return false;
}

}  // namespace Kelbo
