#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Math/Color.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

// A colour of the palette, or one that a player mixed: that has no GUID.
class ColorData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<ColorData>& f);
  ColorData() = default;
  // Named by its digits, "FF8000".
  explicit ColorData(Engine::Color mixed);

  std::string displayName;
  std::string guid;
  Engine::Color color;
  std::shared_ptr<Engine::Sprite> icon;
};

// The palette that games pick from.
class ColorLibrary : public Engine::Asset {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<ColorLibrary>& f);
  ColorLibrary();

  std::vector<std::shared_ptr<ColorData>> colors;
  // White. Stands for every GUID that the palette lacks, and for no choice.
  std::shared_ptr<ColorData> noColor;

  const std::shared_ptr<ColorData>& GetColorData(std::string_view guid) const;
  bool IsValid(const ColorData& colorData) const { return colorData.guid != noColor->guid; }
};

}  // namespace Kelbo
