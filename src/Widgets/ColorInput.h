#pragma once

#include <string>

#include "Engine/Core/Event.h"
#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class TextField;
class Ui;
}  // namespace Engine

namespace Kelbo {

// Mixes a colour from numbers, 0 to 255, or takes its hexadecimal text.
class ColorInput final : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> customPreview;
  bool alphaEnabled = false;
  Engine::Ref<Engine::TextField> textR, textG, textB, textA, textHex;
  // Owners may set it and then call `UpdateCustomColor`.
  Engine::Color customColor = Engine::Color::White;
  Engine::Event<const Engine::Color&> onColorUpdated;

  static ColorInput& AddTo(const Engine::Ui& parent, bool alphaEnabled = false);

  void SetColor(const Engine::Color& color);
  // Tells everybody first, then shows it.
  void UpdateCustomColor();

  // At the end of typing. What cannot be read changes nothing.
  void SetValueR(const std::string& text) { SetChannel(&Engine::Color::r, text); }
  void SetValueG(const std::string& text) { SetChannel(&Engine::Color::g, text); }
  void SetValueB(const std::string& text) { SetChannel(&Engine::Color::b, text); }
  void SetValueA(const std::string& text) { SetChannel(&Engine::Color::a, text); }
  void SetValueHex(const std::string& text);

  std::string ColorToString(const Engine::Color& color) const;

  void OnCreated() override;
  void OnEnabled() override { UpdateCustomColor(); }

 private:
  void SetChannel(float Engine::Color::*channel, const std::string& text);
  // With its "#".
  size_t AllowedLength() const { return alphaEnabled ? 9 : 7; }
};

}  // namespace Kelbo
