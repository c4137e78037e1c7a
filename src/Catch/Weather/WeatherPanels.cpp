#include "Catch/Weather/WeatherPanels.h"

#include "Catch/Characters/EnemyData.h"
#include "Catch/Chests/Chest.h"
#include "Catch/Chests/PendingChest.h"
#include "Catch/Chests/QualityConfig.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Currency/CurrencyParticleInfo.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyFlight.h"
#include "Catch/Interface/FillRows.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/TimeUtility.h"
#include "Catch/Weather/WeatherController.h"
#include "Catch/Weather/WeatherData.h"
#include "Catch/Weather/WeatherSave.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/Layout.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Foundation/Collections.h"
#include "Widgets/ParticleAttractor.h"

namespace Kelbo {

static std::shared_ptr<const WeatherSave> Save() { return SaveLoadController::Get<WeatherSave>(); }
static std::shared_ptr<WeatherData> SpecialWeather() {
  const auto* weather = WeatherController::Instance();
  return weather ? weather->SpecialWeather() : nullptr;
}
static float Balance(const WeatherData& weather) {
  return StateOf<Bank>()->Get(weather.xpCurrency).ToFloat();
}

// ---- On the hub

void WeatherBar::OnEnabled() {
  _particles = Assets().Get<CurrencyParticleEvent>()->AddListener(
      *this, [this](const CurrencyParticleInfo& info) { OnCurrencyParticleEvent(info); });
}
void WeatherBar::OnDisabled() { Assets().Get<CurrencyParticleEvent>()->RemoveListener(_particles); }

void WeatherBar::OnUpdate() {
  auto weather = SpecialWeather();
  if (weather && !weather->xpCurrency) weather = nullptr;  // it has no pass
  group->alpha = weather ? 1 : 0;
  group->catchesPointers = bool(weather);
  auto& room = Object().GetOrAdd<Engine::LayoutElement>();
  if (room.IsIgnored() == bool(weather)) room.SetIgnored(!weather);
  if (weather) ShowLevel(*weather);
}

void WeatherBar::ShowLevel(const WeatherData& weather) const {
  const int next = Save()->GetCurrentLevel(weather) + 1, required = weather.GetXPRequiredForLevel(next);
  const IdleNum balance = StateOf<Bank>()->Get(weather.xpCurrency);
  icon->sprite = weather.xpCurrency->icon;
  icon->color = weather.xpCurrency->color;
  countText->SetText(std::to_string(next));
  xpText->SetText(required ? balance.ToString() + "/" + IdleNum(required).ToString() : "Max Level");
  xpFill->fillAmount = required ? balance.ToFloat() / float(required) : 1;
}

void WeatherBar::OnCurrencyParticleEvent(const CurrencyParticleInfo& info) const {
  const auto weather = SpecialWeather();
  if (weather && info.currency == weather->xpCurrency)
    ShowCurrencyFlight(info, *particleMover, *particlePoint);
}

void WeatherButtonContainer::OnUpdate() {
  HubButtonContainer::OnUpdate();
  if (const auto weather = StateOf<CurrentWeather>()->current) icon->sprite = weather->icon;
}

// ---- The forecast

void ShowCreaturesOfWeather(const Engine::SceneObject& root) {
  const auto creatures = WeatherController::Instance()->GetCreaturesForWeather();
  FillRows<Engine::Image>(root, creatures.size(),
                          [&](Engine::Image& image, size_t i) { image.sprite = creatures[i]->icon; });
}

void WeatherPanel::OnEnabled() {
  worldName->SetText(StateOf<CurrentCatchWorld>()->current()->title);
  _currentWeatherData = nullptr;
  OnUpdate();
}

void WeatherPanel::OnUpdate() {
  const auto& controller = *WeatherController::Instance();
  const auto weather = StateOf<CurrentWeather>()->current;
  weatherName->SetText(weather->title);
  weatherIcon->sprite = weather->icon;
  const float remaining = controller.GetTimeRemaining();
  timeRemaining->SetText(remaining == 0 ? ""
                                        : Engine::Format(weather->timeRemainingFormat,
                                                         TimeUtility::GetTimeString(remaining, 2)));
  if (std::exchange(_currentWeatherData, weather) != weather) {
    ShowCreaturesOfWeather(*creatureRoot);
    creatureRoot->SetActive(!controller.GetCreaturesForWeather().empty());
  }
  ShowForecast(controller);
}

void WeatherPanel::ShowForecast(const WeatherController& weather) const {
  const auto rows = Object().AllInChildren<DailyForecastPanel>(true);
  const auto forecast = weather.GetForecast(int(rows.size()));
  for (size_t i = 0; i < rows.size(); ++i) {
    rows[i]->dayName->SetText(forecast[i].day);
    rows[i]->description->SetText(forecast[i].weather->description);
    rows[i]->weatherIcon->sprite = forecast[i].weather->icon;
  }
}

// ---- The pass

void WeatherXPReward::SetData(const WeatherData& weather,
                              const std::shared_ptr<const WeatherLevelSaveData>& save, int level) {
  _save = save;
  _level = level;
  _reward = weather.GetFreeRewardForLevel(level);
  const bool isClaimed = Contains(save->claimedFreeRewards, level);
  claim->SetActive(save->level >= level && !isClaimed);
  claimed->SetActive(isClaimed);
  rewardUI->SetReward(_reward);
}

void WeatherXPReward::Claim() {
  if (Contains(_save->claimedFreeRewards, _level)) return;
  _save->Edit()->claimedFreeRewards.push_back(_level);
  StateOf<Bank>()->Add(_reward);
  claim->SetActive(false);
  claimed->SetActive(true);
}

// The way to a level begins in the middle of the one before.
static float FillOf(int level, int current, float experience, float half) {
  if (level == current) return experience >= half ? 1 : 0.5f + 0.5f * experience / half;
  if (level == current + 1) return experience <= half ? 0 : 0.5f * (experience - half) / half;
  return level < current ? 1 : 0;
}

void WeatherXPLevel::SetData(const WeatherData& weather,
                             const std::shared_ptr<const WeatherLevelSaveData>& save, int level) {
  icon->sprite = weather.xpCurrency->icon;
  icon->color = weather.xpCurrency->color;
  levelNumber->SetText(std::to_string(level + 1));
  const float half = float(weather.GetXPRequiredForLevel(save->level + 1)) * 0.5f;
  fill->fillAmount = FillOf(level, save->level, Balance(weather), half);
  freeReward->SetData(weather, save, level);
}

void WeatherXPPanel::OnEnabled() {
  _currentWeather = SpecialWeather();
  if (!_currentWeather) return CatchFSM::ChangeState(CatchState::Hub);
  const std::string& name = _currentWeather->title;
  title->SetText(Engine::Format("{0} XP", name));
  description->SetText(Engine::Format("collect {0} creatures to gain {1} xp and unlock rewards", name, name));
  const auto looks = Assets().Get<QualityConfig>();
  const Quality quality = _currentWeather->completionChest->quality;
  chestImage->sprite = looks->GetChestSprite(quality);
  chestImage->color = looks->GetUIBGColor(quality);
  Refresh();
}

void WeatherXPPanel::OnDisabled() { ClearLevels(); }

void WeatherXPPanel::ClearLevels() {
  for (const auto& level : std::exchange(_xpLevels, {}))
    if (level) level->Destroy();
}

void WeatherXPPanel::Refresh() {
  ClearLevels();
  const WeatherData& weather = *_currentWeather;
  const auto save = Save()->GetLevelData(weather);
  for (int level = 1; level < weather.maxLevel(); ++level) {
    auto& row = xpLevelPrefab->Instantiate<WeatherXPLevel>(contentRoot.Get());
    row.SetData(weather, save, level);
    _xpLevels.push_back(&row.Object());
  }
  header->SetSiblingIndex(0);
  footer->SetSiblingIndex(int(contentRoot->Children().size()) - 1);
  ShowCreaturesOfWeather(*creatureRoot);
  footer->SetActive(!save->claimedFinalReward);
  claimFinalRewardButton->SetActive(save->level >= weather.maxLevel() - 1);
  scroll->SetVerticalPosition(1);
}

void WeatherXPPanel::ClaimFinalReward() const {
  const auto pending = StateOf<PendingChest>();
  pending->Reload();
  pending->chest = _currentWeather->completionChest;
  pending->onPaid = [save = Save()->GetLevelData(*_currentWeather)] {
    save->Edit()->claimedFinalReward = true;
  };
  CatchFSM::ChangeState(CatchState::Chest);
}

}  // namespace Kelbo
