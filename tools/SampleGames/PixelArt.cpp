#include "tools/SampleGames/PixelArt.h"

#include <map>
#include <sstream>

#include "Engine/Core/Errors.h"
#include "Engine/Rendering/Texture.h"

namespace Kelbo {
namespace {

using Engine::Color32;

constexpr int Size = 16;

const std::map<char, Color32> Palette = {
    {'.', {0, 0, 0, 0}},         {'k', {58, 51, 72, 255}},    {'w', {255, 255, 255, 255}},
    {'r', {244, 100, 95, 255}},  {'p', {255, 143, 186, 255}}, {'o', {255, 155, 69, 255}},
    {'y', {255, 213, 74, 255}},  {'g', {108, 195, 100, 255}}, {'t', {63, 191, 178, 255}},
    {'b', {87, 165, 242, 255}},  {'s', {143, 211, 244, 255}}, {'v', {165, 123, 234, 255}},
    {'l', {205, 180, 246, 255}}, {'n', {168, 105, 63, 255}},  {'c', {255, 236, 205, 255}}};

std::shared_ptr<Engine::Texture> Paint(const std::string& drawing) {
  auto picture = std::make_shared<Engine::Texture>(Size, Size, Color32{0, 0, 0, 0});
  std::istringstream lines(drawing);
  int y = Size;
  for (std::string row; std::getline(lines, row);) {
    if (row.empty()) continue;
    if (row.size() != Size || --y < 0) throw Engine::FormatError("Not 16 by 16 pixels: " + row);
    for (int x = 0; x < Size; ++x) {
      const auto color = Palette.find(row[size_t(x)]);
      if (color == Palette.end()) throw Engine::FormatError("No such colour: " + row);
      picture->SetPixel(x, y, color->second);
    }
  }
  if (y != 0) throw Engine::FormatError("A picture has too few rows.");
  return picture;
}

}  // namespace

std::shared_ptr<CustomSprite> PaintPixels(const std::vector<std::string>& drawings) {
  auto sprite = CustomSprite::Create(Size);
  for (size_t i = 0; i < drawings.size(); ++i) {
    if (i > 0) sprite->AddFrame();
    sprite->SetFrame(int(i), *Paint(drawings[i]));
  }
  return sprite;
}

}  // namespace Kelbo
