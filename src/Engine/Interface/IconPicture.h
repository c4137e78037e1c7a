#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string_view>

#include "Engine/Math/Color.h"

namespace Engine {

class Sprite;

// An icon of the built-in set as a picture, for lists that show pictures: drawn in the
// middle of a ground that fills it.
std::shared_ptr<Sprite> PaintIcon(std::string_view name, const Color& ink, const Color& ground,
                                  int size = 96);

// The shapes of an icon, each with its letter and numbers; `Icon.cpp` tells what they
// mean. Throws MissingKeyError for a name that the set lacks.
using ReadIconShape = std::function<void(char kind, std::span<const float> numbers)>;
void ReadIcon(std::string_view name, const ReadIconShape& read);

}  // namespace Engine
