#include "Engine/Rendering/Mesh.h"

#include <algorithm>

#include "Engine/Core/Errors.h"
#include "Engine/Rendering/GpuDevice.h"

namespace Engine {
namespace {

// Calls `use` with the three corners of each triangle.
template <class Use>
void ForEachTriangle(const SubMesh& subMesh, Use use) {
  const auto& indices = subMesh.indices;
  const size_t corners = subMesh.topology == Topology::Triangles ? 3
                         : subMesh.topology == Topology::Quads   ? 4
                                                                 : 0;
  if (corners == 0) return;
  for (size_t i = 0; i + corners <= indices.size(); i += corners)
    for (size_t corner = 2; corner < corners; ++corner)
      use(indices[i], indices[i + corner - 1], indices[i + corner]);
}

template <class T>
void CheckLength(const char* what, const std::vector<T>& list, size_t count) {
  if (!list.empty() && list.size() != count)
    throw IndexError("A mesh has " + std::to_string(count) + " positions, but " +
                     std::to_string(list.size()) + " " + what + ".");
}

}  // namespace

const char* NameOf(Topology topology) {
  static constexpr const char* Names[] = {"Triangles", "Quads", "Lines", "LineStrip", "Points"};
  return Names[size_t(topology)];
}

Bounds TransformBounds(const Bounds& bounds, const Matrix4& matrix) {
  Vector3 extents;
  for (int axis = 0; axis < 3; ++axis)
    extents[axis] = std::abs(matrix.At(axis, 0)) * bounds.extents.x +
                    std::abs(matrix.At(axis, 1)) * bounds.extents.y +
                    std::abs(matrix.At(axis, 2)) * bounds.extents.z;
  Bounds result;
  result.center = matrix.MultiplyPoint(bounds.center);
  result.extents = extents;
  return result;
}

Mesh::Mesh() = default;
Mesh::~Mesh() = default;

void Mesh::Check() const {
  CheckLength("normals", normals, positions.size());
  CheckLength("colours", colors, positions.size());
  CheckLength("bone weights", boneWeights, positions.size());
  for (const auto& channel : texCoords) CheckLength("texture coordinates", channel, positions.size());
  for (const SubMesh& subMesh : subMeshes)
    for (uint32_t index : subMesh.indices)
      if (index >= positions.size())
        throw IndexError("A mesh has no position " + std::to_string(index) + ".");
}

void Mesh::Apply() {
  Check();
  RecalculateBounds();
  ++_version;
}

void Mesh::Clear() {
  positions.clear();
  normals.clear();
  colors.clear();
  for (auto& channel : texCoords) channel.clear();
  subMeshes.clear();
  boneWeights.clear();
  bindPoses.clear();
  plain.reset();
  Apply();
}

void Mesh::RecalculateBounds() {
  if (positions.empty()) {
    _bounds = {};
    return;
  }
  Vector3 low = positions[0], high = positions[0];
  for (const Vector3& position : positions) {
    low = Vector3::Min(low, position);
    high = Vector3::Max(high, position);
  }
  _bounds = Bounds::FromMinMax(low, high);
}

void Mesh::RecalculateNormals() {
  Check();
  normals.assign(positions.size(), Vector3::Zero);
  for (const SubMesh& subMesh : subMeshes)
    ForEachTriangle(subMesh, [&](uint32_t a, uint32_t b, uint32_t c) {
      // Its length is the face's area, so large faces count more.
      const Vector3 normal = Vector3::Cross(positions[b] - positions[a], positions[c] - positions[a]);
      for (uint32_t corner : {a, b, c}) normals[corner] += normal;
    });
  for (Vector3& normal : normals) {
    const float length = normal.Length();
    normal = length > 0 ? normal / length : Vector3::Up;
  }
}

void Mesh::Combine(std::span<const Part> parts, bool merge, bool applyTransforms) {
  Mesh result;
  bool withNormals = false, withColors = false;
  std::array<bool, 8> channels{};
  for (const Part& part : parts) {
    withNormals |= !part.mesh->normals.empty();
    withColors |= !part.mesh->colors.empty();
    for (size_t i = 0; i < channels.size(); ++i) channels[i] |= !part.mesh->texCoords[i].empty();
  }
  if (std::any_of(parts.begin(), parts.end(), [](const Part& part) { return part.mesh->plain; })) {
    std::vector<Part> plainParts(parts.begin(), parts.end());
    for (Part& part : plainParts)
      if (part.mesh->plain) part.mesh = part.mesh->plain.get();
    auto combined = std::make_shared<Mesh>();
    combined->Combine(plainParts, merge, applyTransforms);
    result.plain = std::move(combined);
  }
  if (merge) result.subMeshes.resize(1);
  for (const Part& part : parts) {
    if (!merge) result.subMeshes.emplace_back();
    result.Append(part, applyTransforms);
    result.Fill(withNormals, withColors, channels);
  }
  positions = std::move(result.positions);
  normals = std::move(result.normals);
  colors = std::move(result.colors);
  texCoords = std::move(result.texCoords);
  subMeshes = std::move(result.subMeshes);
  plain = std::move(result.plain);
  boneWeights.clear();
  bindPoses.clear();
  Apply();
}

// Adds one sub-mesh's own vertices to the last sub-mesh.
void Mesh::Append(const Part& part, bool applyTransform) {
  const Mesh& source = *part.mesh;
  const SubMesh& from = source.subMeshes.at(part.subMesh);
  SubMesh& to = subMeshes.back();
  if (to.indices.empty()) to.topology = from.topology;
  if (to.topology != from.topology)
    throw ArgumentError(std::string("Cannot merge ") + NameOf(from.topology) + " with " +
                        NameOf(to.topology) + ".");

  constexpr uint32_t Unused = ~0u;
  std::vector<uint32_t> placeOf(source.positions.size(), Unused);
  const Matrix4 matrix = applyTransform ? part.transform : Matrix4::Identity;
  const Matrix4 forNormals = matrix.Inverse().Transposed();
  const bool mirrored = Vector3::Dot(matrix.Column(0).XYZ(),
                                     Vector3::Cross(matrix.Column(1).XYZ(), matrix.Column(2).XYZ())) < 0;
  const size_t firstIndex = to.indices.size();
  for (uint32_t index : from.indices) {
    uint32_t& place = placeOf[index];
    if (place == Unused) {
      place = uint32_t(positions.size());
      positions.push_back(matrix.MultiplyPoint(source.positions[index]));
      if (!source.normals.empty())
        normals.push_back(forNormals.MultiplyVector(source.normals[index]).Normalized());
      if (!source.colors.empty()) colors.push_back(source.colors[index]);
      for (size_t i = 0; i < texCoords.size(); ++i)
        if (!source.texCoords[i].empty()) texCoords[i].push_back(source.texCoords[i][index]);
    }
    to.indices.push_back(place);
  }
  // A mirrored face would run the wrong way round.
  const size_t corners = to.topology == Topology::Triangles ? 3 : to.topology == Topology::Quads ? 4 : 0;
  if (mirrored && corners)
    for (size_t i = firstIndex; i + corners <= to.indices.size(); i += corners)
      std::reverse(to.indices.begin() + i, to.indices.begin() + i + corners);
}

// Gives the last part's vertices what only other parts have.
void Mesh::Fill(bool withNormals, bool withColors, const std::array<bool, 8>& channels) {
  const size_t count = positions.size();
  if (withNormals && normals.size() < count) {
    const size_t first = normals.size();
    normals.resize(count, Vector3::Zero);
    ForEachTriangle(subMeshes.back(), [&](uint32_t a, uint32_t b, uint32_t c) {
      if (a < first) return;
      const Vector3 normal = Vector3::Cross(positions[b] - positions[a], positions[c] - positions[a]);
      for (uint32_t corner : {a, b, c}) normals[corner] += normal;
    });
    for (size_t i = first; i < count; ++i) normals[i] = normals[i].Normalized();
  }
  if (withColors) colors.resize(count, {255, 255, 255, 255});
  for (size_t i = 0; i < channels.size(); ++i)
    if (channels[i]) texCoords[i].resize(count);
}

}  // namespace Engine
