#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "Engine/Math/Bounds.h"
#include "Engine/Math/Matrix4.h"
#include "Engine/Math/Plane.h"
#include "Engine/Rendering/QuadBatch.h"

namespace Engine {

class Camera;
class Material;
class Mesh;
class MeshRenderer;
class RenderWorld;
class SceneObject;
class SortingGroup;
class Visual;

// One look at the world.
struct RenderView {
  RenderView() = default;
  explicit RenderView(const Camera& camera);
  RenderView(const Matrix4& pose, const Matrix4& projection, float pixelHeight, bool orthographic,
             uint32_t layers = ~0u);

  Matrix4 projection, viewProjection;
  // Inwards: left, right, bottom, top, near, far.
  std::array<Plane, 6> frustum;
  QuadView quads;
  uint32_t layers = ~0u;

  bool Sees(const Bounds& bounds) const;
  // For sorting: what is further away is larger.
  float DepthOf(const Vector3& point) const;
};

// What a shader needs to know of one object.
struct MeshInstance {
  float rows[12];  // of its world matrix, without the last
  Color32 color;
  uint8_t grey, wash, unused[2];
};

// Objects that one draw call shows.
struct MeshBatch {
  const Mesh* mesh;
  const Material* material;
  int subMesh;
  bool mirrored;
  bool hasLook;  // grey or washed out
  uint32_t firstInstance, count;
};

// What one view shows, in the order in which it is to be drawn. Needs no
// display.
class DrawList {
 public:
  // Either quads of the batch or one mesh batch.
  struct Step {
    size_t firstRange, endRange;
    int mesh = -1;  // in `Blended`
  };

  void Collect(const RenderWorld& world, const RenderView& view, std::span<Visual* const> visuals);
  // Only what throws shadows into the view of a light.
  void CollectCasters(const RenderView& light, std::span<Visual* const> visuals);
  // Meshes and quads with one material in place of their own.
  void CollectWithMaterial(const RenderView& view, std::span<Visual* const> visuals, const Material& material,
                           bool allSubMeshes);
  // Overlays of the screen.
  void CollectOverlays(const QuadView& screen, std::span<Visual* const> visuals);

  const std::vector<MeshInstance>& Instances() const { return _instances; }
  const std::vector<MeshBatch>& Opaque() const { return _opaque; }
  const std::vector<MeshBatch>& Blended() const { return _blended; }
  std::span<const Step> Steps() const { return _steps; }
  // Those that begin with the first thing to be read, and with all that stands before it.
  std::span<const Step> SharpSteps() const { return Steps().subspan(std::min(_firstSharp, _steps.size())); }
  const QuadBatch& Quads() const { return _quads; }

 private:
  struct OpaqueItem {
    uint64_t key;  // the same for what is drawn together
    float depth;
    const MeshRenderer* renderer;
    const Mesh* mesh;
    int subMesh;
  };
  struct SortKey {
    int layer, order;
    float depth;
    uint32_t serial;
    bool operator<(const SortKey& other) const;
  };
  struct BlendedItem {
    SortKey outer, inner;
    Visual* visual;
    int subMesh;  // -1: quads
    bool operator<(const BlendedItem& other) const;
  };

  struct Group {
    const SceneObject* object;
    const SortingGroup* group;
    uint32_t serial;
  };

  void Clear(const QuadView& view);
  void AddMesh(const MeshRenderer& renderer, const RenderView& view);
  void AddBlended(Visual& visual, int subMesh, const RenderView& view);
  const Group* GroupOf(const SceneObject& object) const;
  uint64_t StepOf(float depth) const;
  void FillOpaque();
  void SortByDepth();
  void FillBlended();
  void AddInstance(std::vector<MeshBatch>& batches, const MeshRenderer& renderer, const Mesh& mesh,
                   int subMesh, const Material& material);
  void DrawQuads(Visual& visual);
  QuadBatch::Look LookOf(const Visual& visual) const;

  std::vector<OpaqueItem> _opaqueItems;
  std::vector<BlendedItem> _blendedItems;
  std::vector<Group> _groups;  // by object
  uint32_t _greyLayers = 0, _washedLayers = 0;
  bool _isShadow = false;
  // In place of the visuals' own, or null.
  const Material* _material = nullptr;

  std::vector<MeshInstance> _instances;
  std::vector<MeshBatch> _opaque, _blended;
  std::vector<Step> _steps;
  static constexpr size_t NoStep = size_t(-1);
  size_t _firstSharp = NoStep;
  QuadBatch _quads;
};

}  // namespace Engine
