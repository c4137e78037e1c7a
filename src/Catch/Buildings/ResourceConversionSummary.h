#pragma once

#include "Catch/Buildings/BuildingPanel.h"

namespace Engine {
class Button;
class Slider;
}  // namespace Engine

namespace Kelbo {

class ResourceConverter;

// Fills a converter's queue and takes out what is ready.
class ResourceConversionSummary : public BuildingPanel {
 public:
  Engine::Ref<Engine::Image> sourceIcon, producedIcon, collectFill;
  Engine::Ref<Engine::Label> sourceQuantity, producedQuantity, collectText, noResources;
  Engine::Ref<Engine::Slider> slider;
  Engine::Ref<Engine::Button> convertButton, takeButton;
  Engine::Ref<Engine::SceneObject> collectButton, sliderHelperText;  // the first one with what it is about

  void Convert();
  void Collect();
  void OnEnabled() override;
  void OnUpdate() override;

 private:
  void ResetSlider();
  CostIdleNum Price() const;
  bool CanConvert() const;

  std::shared_ptr<ResourceConverter> _converter;
  IdleNum _maxGenerated;
  int _amountToGenerate = 0;
};

}  // namespace Kelbo
