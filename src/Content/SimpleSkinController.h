#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"
#include "Tables/SkinData.h"

namespace Engine {
class MeshRenderer;
class ParticleSystem;
}  // namespace Engine

namespace Kelbo {

class ColorData;
class ColorLibrary;

// Stands on the templates of simple skins and dresses their parts.
class SimpleSkinController : public Engine::Component {
 public:
  // Shared by all copies of the template.
  std::shared_ptr<const std::vector<Submesh>> submeshes;
  Engine::Ref<Engine::MeshRenderer> renderer;

  // Choices for parts or materials that the skin does not have change nothing.
  void ApplySubmeshValues(const Engine::OrderedMap<std::string, SubmeshData>& values,
                          const ColorLibrary& colors);
  // Over all materials.
  void OverrideColor(const ColorData& color);
  // None for none.
  static std::shared_ptr<Engine::Material> CreateMaterial(const Engine::Material* material,
                                                          const Engine::Color& color);

 private:
  std::optional<Engine::Color> _overrideColor;
};

// Stands on skins with particles, which take one colour and keep their alpha.
class ParticleColorController : public Engine::Component {
 public:
  std::vector<Engine::Ref<Engine::ParticleSystem>> particleSystems;
  void SetColor(const Engine::Color& color);
};

}  // namespace Kelbo
