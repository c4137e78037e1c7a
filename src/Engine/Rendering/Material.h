#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "Engine/Assets/Asset.h"
#include "Engine/Math/Color.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Rendering/ShaderValues.h"

namespace Engine {

enum class Shader : uint8_t {
  Lit,    // lights, ambient colours, shadows, fog
  Unlit,  // colour and texture as they are
  Sky     // a gradient from "_Bottom" to "_Top", or the main texture around the camera
};

struct MaterialData {
  Shader shader = Shader::Lit;
  BlendMode blend = BlendMode::Opaque;
  bool doubleSided = false;
  // Shows through whatever stands before it.
  bool ignoresDepth = false;

  // The main colour, and the name by which renderers override it.
  Color color = Color::White;
  std::string colorName = "_BaseColor";
  std::shared_ptr<Texture> mainTexture;
  Vector2 textureOffset;
  Vector2 textureScale = Vector2::One;
  ShaderValues values;
};

// How a surface looks. Shared by all that use it; a copy is its own.
class Material : public Asset, public MaterialData {
 public:
  Material() = default;
  explicit Material(const Color& color, Shader shader = Shader::Lit);

  std::shared_ptr<Material> Copy() const;

  // By name, the main colour included.
  void SetColor(std::string_view valueName, const Color& value);
  Color GetColor(std::string_view valueName) const;

  bool IsTransparent() const { return blend != BlendMode::Opaque; }
};

}  // namespace Engine
