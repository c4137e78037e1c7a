#include "EditorUI/Parameters/ParameterUI.h"

#include "EditorUI/Parameters/ParameterViews.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

void ParameterUI::Offer(ToggleStrip& strip, const Items& items, int chosen,
                        std::function<void(int)> onChosen) {
  strip.onSelectionChanged.Remove(*this);
  strip.Init(items);
  if (chosen >= 0 && chosen < int(items.size())) strip.Select(chosen);
  strip.onSelectionChanged.Add(*this, std::move(onChosen));
}

void ParameterUIFactory::DisplayHeader(const ToggleStrip::Items& items, int initialSelection,
                                       const std::string& subject) {
  headerStrip->onSelectionChanged.Remove(*this);
  headerStrip->Refill(items, initialSelection, subject);
  headerStrip->onSelectionChanged.Add(*this, [this](int index) { onHeaderElementSelected(index); });
}

void ParameterUIFactory::ShowParameterValue(std::shared_ptr<IParameter> value) {
  Clear();
  const auto view = Engine::App::Current().assets.Get<ParameterViews>()->For(*value);
  if (!view) return;
  _parameterValueUI = &view->Instantiate<ParameterUI>(content.Get());
  _parameterValueUI->ShowParameter(std::move(value));
}

void ParameterUIFactory::Clear() {
  if (_parameterValueUI) _parameterValueUI->Object().Destroy();
  _parameterValueUI = nullptr;
}

}  // namespace Kelbo
