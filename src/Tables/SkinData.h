#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "Engine/Math/Color.h"
#include "Foundation/RuleObject.h"

namespace Engine {
template <class T>
class Fields;
class Material;
class Sprite;
}  // namespace Engine

// How entities look: what skin templates offer, and what was chosen.
namespace Kelbo {

// A look that one part of a skin can have.
struct SubmeshMaterial {
  static void Describe(Engine::Fields<SubmeshMaterial>& f);
  std::string name;
  std::string guid;
  std::shared_ptr<Engine::Material> material;
  std::shared_ptr<Engine::Sprite> icon;
  // With any, it takes every colour of the palette.
  std::vector<Engine::Color> colors;

  bool HasColors() const { return !colors.empty(); }
  // White beyond the last one.
  Engine::Color GetColor(int index) const;
};

// A part of a skin that can be dressed.
struct Submesh {
  static void Describe(Engine::Fields<Submesh>& f);
  std::string name;
  std::string guid;
  int submeshIndex = 0;  // of the renderer's materials
  std::vector<SubmeshMaterial> availableMaterials;

  // -1 for an unknown one.
  int GetSubmeshMaterialIndex(std::string_view materialGuid) const;
};

// What was chosen for one part.
struct SubmeshData {
  static void Describe(Engine::Fields<SubmeshData>& f);
  std::string materialName;
  std::string materialGuid;
  std::string colorGuid;
  bool operator==(const SubmeshData&) const = default;
};

class SimpleSkinData final : public RuleObject {
 public:
  static void Describe(Engine::Fields<SimpleSkinData>& f);
  std::string prefabAddress;                                 // of the skin's template
  Engine::OrderedMap<std::string, SubmeshData> submeshData;  // by the parts' GUIDs

  std::shared_ptr<RuleObject> Clone() const override { return std::make_shared<SimpleSkinData>(*this); }
};

class CharacterSkinData final : public RuleObject {
 public:
  static void Describe(Engine::Fields<CharacterSkinData>& f);
  std::string prefabAddress;
  std::string thumbnailUrl;

  // The picture does not matter.
  bool Equals(const RuleObject& other) const override;
  size_t Hash() const override { return std::hash<std::string>()(prefabAddress); }
  std::string ToText() const override { return "prefabAddress '" + prefabAddress + "'"; }
  std::shared_ptr<RuleObject> Clone() const override { return std::make_shared<CharacterSkinData>(*this); }
};

}  // namespace Kelbo
