#include "Engine/Rendering/Material.h"

namespace Engine {

void ShaderValues::Set(std::string_view name, const Vector4& value) {
  for (auto& [known, old] : _values)
    if (known == name) {
      old = value;
      return;
    }
  _values.emplace_back(name, value);
}

const Vector4* ShaderValues::Find(std::string_view name) const {
  for (const auto& [known, value] : _values)
    if (known == name) return &value;
  return nullptr;
}

Color ShaderValues::GetColor(std::string_view name, const Color& otherwise) const {
  const Vector4* value = Find(name);
  return value ? Color(value->x, value->y, value->z, value->w) : otherwise;
}

float ShaderValues::GetFloat(std::string_view name, float otherwise) const {
  const Vector4* value = Find(name);
  return value ? value->x : otherwise;
}

Material::Material(const Color& mainColor, Shader materialShader) {
  color = mainColor;
  shader = materialShader;
}

std::shared_ptr<Material> Material::Copy() const {
  auto copy = std::make_shared<Material>();
  static_cast<MaterialData&>(*copy) = *this;
  copy->name = name;
  return copy;
}

void Material::SetColor(std::string_view valueName, const Color& value) {
  if (valueName == colorName)
    color = value;
  else
    values.Set(valueName, value);
}

Color Material::GetColor(std::string_view valueName) const {
  return valueName == colorName ? color : values.GetColor(valueName);
}

}  // namespace Engine
