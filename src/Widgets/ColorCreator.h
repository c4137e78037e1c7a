#pragma once

#include <memory>

#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Sprite;
class Ui;
struct Color;
}  // namespace Engine

namespace Kelbo {

class ColorData;
class ColorInput;
class ColorLibrary;
class ToggleStrip;

// Offers the palette, and behind its last item a colour of one's own.
class ColorCreator final : public Engine::Component {
 public:
  Engine::Ref<ColorInput> colorInput;
  std::shared_ptr<ColorLibrary> colorLibrary;
  Engine::Ref<ToggleStrip> strip;
  std::shared_ptr<Engine::Sprite> addIcon;
  // One of the two shows at a time; the close button belongs to the second.
  Engine::Ref<Engine::SceneObject> colorGrid, customInput, closeCustomInputButton;
  Engine::Event<const std::shared_ptr<ColorData>&> onColorChanged;

  static ColorCreator& AddTo(const Engine::Ui& parent, bool alphaEnabled = false);

  // Shows the colour as chosen; null chooses nothing.
  void Initialize(const std::shared_ptr<const ColorData>& chosen);
  void OnColorSelected(int index);
  void CustomColorUpdated(const Engine::Color& color);
  void SetCustomInputVisible(bool visible);
  // Back to the palette, with the colour that is there.
  void CloseCustomInput();

 private:
  bool SelectInPalette();
  void ShowMixer();
  void Choose(const std::shared_ptr<ColorData>& color);

  std::shared_ptr<const ColorData> _chosen;
};

}  // namespace Kelbo
