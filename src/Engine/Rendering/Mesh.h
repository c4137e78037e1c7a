#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Math/Bounds.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Matrix4.h"

namespace Engine {

class GpuMesh;

enum class Topology : uint8_t { Triangles, Quads, Lines, LineStrip, Points };

// "Triangles", "LineStrip", …
const char* NameOf(Topology topology);

struct SubMesh {
  std::vector<uint32_t> indices;
  Topology topology = Topology::Triangles;
};

// The box around a transformed box.
Bounds TransformBounds(const Bounds& bounds, const Matrix4& matrix);

// The bones that a vertex follows, by their place in the renderer's list.
struct BoneWeights {
  std::array<uint16_t, 4> bones{};
  std::array<float, 4> weights{1, 0, 0, 0};
};

// Geometry that stays readable. A list of attributes is empty or has one entry
// for each position. Faces show on the side from which they run clockwise.
// What is drawn changes with `Apply`.
class Mesh : public Asset {
 public:
  Mesh();
  ~Mesh() override;

  std::vector<Vector3> positions;
  std::vector<Vector3> normals;
  std::vector<Color32> colors;
  // Channel 0 places the main texture; the others are the makers' own.
  std::array<std::vector<Vector2>, 8> texCoords;
  std::vector<SubMesh> subMeshes;
  // Only of meshes that a skeleton moves; a bind pose takes the mesh's
  // coordinates to the bone's, as they were when the mesh was made.
  std::vector<BoneWeights> boneWeights;
  std::vector<Matrix4> bindPoses;
  // The same, with as many sub-meshes, but without details smaller than
  // `FineDetail`; or null. Shows where nobody would see those, and in shadows.
  std::shared_ptr<const Mesh> plain;
  static constexpr float FineDetail = 0.05f;

  // Recalculates the bounds and shows the geometry as it is now. Throws an
  // IndexError, and shows nothing, if lists do not fit.
  void Apply();
  void Clear();
  // Grows with each `Apply`.
  uint32_t Version() const { return _version; }
  const Bounds& GetBounds() const { return _bounds; }
  void RecalculateBounds();
  // Smooth where faces share a vertex.
  void RecalculateNormals();

  struct Part {
    const Mesh* mesh;
    int subMesh = 0;
    Matrix4 transform;
  };
  // Replaces the content by the parts, as one sub-mesh or one for each. What
  // some parts lack is filled: white, normals of their faces, zeros.
  void Combine(std::span<const Part> parts, bool merge, bool applyTransforms);

  // Ready shapes with a size of 1, around the origin.
  static std::shared_ptr<Mesh> Box();
  // With round edges, for a toy-like look.
  static std::shared_ptr<Mesh> RoundedBox(const Vector3& size, float radius);
  static std::shared_ptr<Mesh> Sphere();
  static std::shared_ptr<Mesh> Cylinder();
  // Upright, facing back to whoever looks forward. A wide one needs parts, since
  // light and fog are found at its vertices.
  static std::shared_ptr<Mesh> Quad(int partsPerSide = 1);

 private:
  friend class GpuDevice;
  void Check() const;
  void Append(const Part& part, bool applyTransform);
  void Fill(bool withNormals, bool withColors, const std::array<bool, 8>& channels);

  Bounds _bounds;
  uint32_t _version = 0;
  mutable std::shared_ptr<GpuMesh> _gpu;
};

}  // namespace Engine
