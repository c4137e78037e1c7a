#pragma once

#include <memory>
#include <optional>
#include <string>

#include "Engine/Core/Routine.h"
#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class ColorGradient;
class Image;
class Label;
class Shadow;
}  // namespace Engine

namespace Kelbo {

class CurrentGame;
struct GameData;

// Gives an element a shade of a game's colour. A colour that cannot be read changes
// nothing.
class ApplyGameColor final : public Engine::Component {
 public:
  enum class Shade { None, Original, Darker, Lighter, Gradient, Complementary };

  Shade shade = Shade::Original;
  // Each optional.
  Engine::Ref<Engine::Image> image;
  Engine::Ref<Engine::Label> text;
  Engine::Ref<Engine::ColorGradient> gradient;
  Engine::Ref<Engine::Shadow> shadow;
  std::shared_ptr<CurrentGame> currentGame;  // its colour is taken as soon as it is loaded

  void ApplyColor(const GameData& game);

  // "#RRGGBB", "#RRGGBBAA" or the name of a colour.
  static std::optional<Engine::Color> Parse(const std::string& text);
  static Engine::Color GetColorShade(Shade shade, const Engine::Color& color);
  static Engine::Color GetColorWithChangedValue(const Engine::Color& color, float change);
  static Engine::Color GetColorWithChangedSaturation(const Engine::Color& color, float change);
  static Engine::Color GetComplementaryColor(const Engine::Color& color);

  void OnStart() override;

 private:
  Engine::Routine ApplyWhenLoaded();
};

}  // namespace Kelbo
