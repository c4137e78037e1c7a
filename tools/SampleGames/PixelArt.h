#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Content/CustomSprite.h"

namespace Kelbo {

// An animation of a painted picture.
struct PixelMove {
  std::string name;
  int picturesPerSecond;
  std::vector<int> pictures;
};

// Paints as players do in the workshop, from drawings of 16 rows with a character for
// each pixel:
//
//   . nothing   k ink      w white   r red    p pink   o orange   y yellow
//   g green     t teal     b blue    s sky    v violet l lilac    n brown   c cream
//
// Throws FormatError for any other character or size.
std::shared_ptr<CustomSprite> PaintPixels(const std::vector<std::string>& drawings);

}  // namespace Kelbo
