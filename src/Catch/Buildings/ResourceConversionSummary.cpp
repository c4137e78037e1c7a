/*
 * Lets the player choose an amount with a slider, pay for it and collect the finished units.
 * OnUpdate copies the slider into _amountToGenerate, from which price, labels and Convert all
 * work. The queue itself is just a count and a begin time in the save, and ResetSlider measures
 * anew what the bank can pay for after either of them was changed here.
 */
#include "Catch/Buildings/ResourceConversionSummary.h"

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/ResourceConverter.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/Slider.h"
#include "Engine/Math/Functions.h"

namespace Kelbo {

static void Show(Engine::Image& image, const Currency& currency) {
  image.sprite = currency.icon;
  image.color = currency.color;
}

void ResourceConversionSummary::OnEnabled() {
  _converter = Enter<ResourceConverter>();
  if (!_converter) return;
  currencies = {_converter->sourceCurrency, _converter->producedCurrency};
  SetupCurrencies();
  Show(*sourceIcon, *_converter->sourceCurrency);
  Show(*producedIcon, *_converter->producedCurrency);
  noResources->SetText("! Not enough " + _converter->sourceCurrency->title + " left to convert !");
  ResetSlider();
  OnUpdate();
}

void ResourceConversionSummary::ResetSlider() {
  _maxGenerated = _bank->Get(_converter->sourceCurrency) / _converter->sourcePerGenerated;
  // With too little in the bank the maximum would fall below the minimum of 1, so it is held at 1;
  // CanConvert still refuses by the real _maxGenerated.
  slider->SetRange(1, float(std::max(_maxGenerated.ToInt(), 1)));
  slider->SetValueSilently(0);
}

CostIdleNum ResourceConversionSummary::Price() const {
  return {_converter->sourceCurrency, IdleNum(_amountToGenerate) * _converter->sourcePerGenerated};
}
// _maxGenerated dates from the last ResetSlider, so the bank is asked again about the present
// price.
bool ResourceConversionSummary::CanConvert() const {
  return _maxGenerated > 0 && _amountToGenerate > 0 && _bank->CanSpend(Price());
}

void ResourceConversionSummary::OnUpdate() {
  if (!_converter) return;
  // A queue has an end, too.
  _amountToGenerate = std::min(Engine::RoundToInt(double(slider->Value())),
                               std::numeric_limits<int>::max() - _save->conversionCount);
  producedQuantity->SetText(std::to_string(_amountToGenerate));
  sourceQuantity->SetText(Price().amount.ToString());
  const bool canConvert = CanConvert(), isBusy = _save->conversionCount > 0;
  convertButton->SetInteractable(canConvert);
  collectButton->SetActive(isBusy);
  sliderHelperText->SetActive(canConvert);
  noResources->Object().SetActive(!canConvert && !isBusy);
  if (!isBusy) return;
  const int ready = _converter->GetConverted(*_save);
  takeButton->SetInteractable(ready > 0);
  collectText->SetText(std::to_string(ready) + "/" + std::to_string(_save->conversionCount));
  collectFill->fillAmount = _converter->ProgressToNextConversion(*_save);
}

void ResourceConversionSummary::Convert() {
  if (!_converter || !CanConvert()) return;
  // Finished units have to leave before new ones join. With 10 seconds a unit, 3 queued and 100
  // seconds gone, 5 more on the old begin time would be ready at once. If Collect empties the
  // queue, time starts now; otherwise the unit in progress keeps its time.
  if (_converter->GetConverted(*_save) > 0) Collect();
  if (_save->conversionCount == 0) _save->Edit()->conversionBeginTime = TimeUtility::GetTime();
  _bank->Spend(Price());
  // OnUpdate held the amount to what still fits an int beside the queue, and collecting can just
  // shrink the queue, so this sum does not overflow.
  _save->Edit()->conversionCount += _amountToGenerate;
  ResetSlider();
}

void ResourceConversionSummary::Collect() {
  if (!_converter) return;
  const int ready = _converter->GetConverted(*_save);
  _save->Edit()->conversionCount -= ready;
  // The begin time moves by the collected units, not to now. At 10 seconds a unit, 25 seconds
  // yield 2 units and move it by 20, which leaves 5 seconds for the third.
  _save->Edit()->conversionBeginTime += double(_converter->timePerGeneration) * ready;
  if (ready > 0) PlaySound(_converter->collectSFX);
  BuildingPanel::Collect({_converter->producedCurrency, ready}, CurrencyParticleEvent::converterSpeed,
                         *collectFill);
  ResetSlider();
}

}  // namespace Kelbo
