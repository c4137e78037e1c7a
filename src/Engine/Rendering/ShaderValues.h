#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Math/Vector4.h"

namespace Engine {

// Values that a shader reads by name: "_BaseColor", "_Top", …
class ShaderValues {
 public:
  void Set(std::string_view name, const Vector4& value);
  void Set(std::string_view name, const Color& value) {
    Set(name, Vector4(value.r, value.g, value.b, value.a));
  }
  void Set(std::string_view name, float value) { Set(name, Vector4(value, 0, 0, 0)); }
  void Clear() { _values.clear(); }
  bool IsEmpty() const { return _values.empty(); }

  const Vector4* Find(std::string_view name) const;
  // The given value where none is set.
  Color GetColor(std::string_view name, const Color& otherwise = Color::White) const;
  float GetFloat(std::string_view name, float otherwise = 0) const;

 private:
  std::vector<std::pair<std::string, Vector4>> _values;
};

}  // namespace Engine
