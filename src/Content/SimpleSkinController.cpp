#include "Content/SimpleSkinController.h"

#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Tables/ColorLibrary.h"

namespace Kelbo {

std::shared_ptr<Engine::Material> SimpleSkinController::CreateMaterial(const Engine::Material* material,
                                                                       const Engine::Color& color) {
  if (!material) return nullptr;
  auto copy = material->Copy();
  copy->color = color;
  return copy;
}

void SimpleSkinController::ApplySubmeshValues(const Engine::OrderedMap<std::string, SubmeshData>& values,
                                              const ColorLibrary& colors) {
  auto materials = renderer->materials;
  for (const Submesh& submesh : *submeshes) {
    const SubmeshData* value = values.Find(submesh.guid);
    const int choice = value ? submesh.GetSubmeshMaterialIndex(value->materialGuid) : -1;
    if (choice < 0 || !submesh.availableMaterials[choice].material) continue;
    const SubmeshMaterial& chosen = submesh.availableMaterials[choice];
    materials.at(submesh.submeshIndex) =
        chosen.HasColors()
            ? CreateMaterial(chosen.material.get(), colors.GetColorData(value->colorGuid)->color)
            : chosen.material;
  }
  renderer->materials = std::move(materials);
}

void SimpleSkinController::OverrideColor(const ColorData& color) {
  if (_overrideColor && Engine::Approximately(*_overrideColor, color.color)) return;
  _overrideColor = color.color;
  renderer->overrides.Set("_BaseColor", color.color);
}

void ParticleColorController::SetColor(const Engine::Color& color) {
  for (const auto& system : particleSystems) system->startColor = color.WithAlpha(system->startColor.a);
}

}  // namespace Kelbo
