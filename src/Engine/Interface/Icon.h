#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Engine/Interface/Graphic.h"
#include "Engine/Interface/Layout.h"

namespace Engine {

// A small drawing from the built-in set, sharp at any size.
class Icon final : public Graphic, public LayoutPart {
 public:
  // "close", "plus", … Throws MissingKeyError for a name that the set lacks.
  void Show(std::string_view name);
  const std::string& Name() const { return _name; }
  static std::vector<std::string> Names();

  float size = 22;

  void AddWish(int axis, LayoutWish& wish) override;
  void Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) override;

 private:
  std::string _name;
  std::string_view _drawing;
};

}  // namespace Engine
