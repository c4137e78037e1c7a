/*
 * Describes what skins offer and what was chosen, and looks up colours and materials in the offer.
 * A Submesh lists SubmeshMaterials; a choice is kept as GUIDs in SubmeshData, which SimpleSkinData
 * files under the part's GUID. Submesh::GetSubmeshMaterialIndex leads from a chosen material's
 * GUID back to the offer.
 */
#include "Tables/SkinData.h"

#include "Engine/Core/Fields.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void SubmeshMaterial::Describe(Engine::Fields<SubmeshMaterial>& f) {
  f.Field("name", &SubmeshMaterial::name)
      .Field("guid", &SubmeshMaterial::guid)
      .Field("material", &SubmeshMaterial::material)
      .Field("icon", &SubmeshMaterial::icon)
      .Field("colors", &SubmeshMaterial::colors);
}

void Submesh::Describe(Engine::Fields<Submesh>& f) {
  f.Field("name", &Submesh::name)
      .Field("guid", &Submesh::guid)
      .Field("submeshIndex", &Submesh::submeshIndex)
      .Field("availableMaterials", &Submesh::availableMaterials);
}

void SubmeshData::Describe(Engine::Fields<SubmeshData>& f) {
  f.Field("colorGuid", &SubmeshData::colorGuid)
      .Field("materialGuid", &SubmeshData::materialGuid)
      .Field("materialName", &SubmeshData::materialName);
}

void SimpleSkinData::Describe(Engine::Fields<SimpleSkinData>& f) {
  f.Field("prefabAddress", &SimpleSkinData::prefabAddress).Field("submeshData", &SimpleSkinData::submeshData);
}

void CharacterSkinData::Describe(Engine::Fields<CharacterSkinData>& f) {
  f.Field("prefabAddress", &CharacterSkinData::prefabAddress)
      .Field("thumbnailUrl", &CharacterSkinData::thumbnailUrl);
}

Engine::Color SubmeshMaterial::GetColor(int index) const {
  // The index is checked before the cast, since a negative int would turn into a huge size_t. With
  // two colours, 1 gives the second and 2 gives white.
  return HasIndex(colors, index) ? colors[size_t(index)] : Engine::Color::White;
}

int Submesh::GetSubmeshMaterialIndex(std::string_view materialGuid) const {
  // The result is a position in availableMaterials, not to be confused with submeshIndex.
  return FindIndex(availableMaterials, [&](const SubmeshMaterial& m) { return m.guid == materialGuid; });
}

bool CharacterSkinData::Equals(const RuleObject& other) const {
  const auto* skin = dynamic_cast<const CharacterSkinData*>(&other);
  // A rule object of another class fails the cast and is unequal. Hash uses the same single field;
  // the two must change together, or equal skins could hash differently.
  return skin && skin->prefabAddress == prefabAddress;
}

}  // namespace Kelbo
