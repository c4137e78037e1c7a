#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Content/ToyOutline.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

// A shape that is pressed onto a picture, whose sides run from -0.5 to 0.5.
struct ToyStamp {
  ToyOutline outline;
  Engine::Vector2 at, size{1, 1};
  float turn = 0;  // degrees, counter-clockwise
  // Takes away what is there.
  bool cuts = false;
};

// White on clear, with smooth edges, so that it takes any tint.
std::shared_ptr<Engine::Sprite> PaintToyPicture(std::span<const ToyStamp> stamps, int size = 64);

struct ToyIcon {
  std::string key;  // stored games hold it: it may not change
  std::string title;
  std::vector<ToyStamp> stamps;
};

std::vector<ToyIcon> DescribeToyIcons();

}  // namespace Kelbo
