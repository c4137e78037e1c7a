/*
 * Finds which geometry a renderer shows and how much room it takes in the world. WorldBounds asks
 * the virtual ShownMesh, so a skinned renderer is measured in its current pose. That pose is
 * calculated here, vertex by vertex, into a mesh of the renderer's own. Both the pose and the
 * world box are kept until the versions, pointers or bounds they came from change.
 */
#include "Engine/Rendering/MeshRenderer.h"

#include "Engine/Core/Errors.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

Material& MeshRenderer::OwnMaterial(int slot) {
  auto& shown = materials.at(slot);
  if (!shown) throw MissingObjectError("The renderer has no material to copy.");
  _own.resize(materials.size());
  // A copy that is still in its slot is handed out again. If another material was put there since,
  // the pointers differ and that one is copied in turn.
  if (_own[slot] != shown) shown = _own[slot] = shown->Copy();
  return *shown;
}

Bounds MeshRenderer::WorldBounds() const {
  const Transform& transform = GetTransform();
  const Mesh* shown = ShownMesh();
  if (!shown) return {transform.Position(), Vector3::Zero};
  const uint32_t pose = transform.Version();
  const Bounds& local = shown->GetBounds();
  if (pose == _seenPose && local == _seenBounds) return _worldBounds;
  _seenPose = pose;
  _seenBounds = local;
  return _worldBounds = TransformBounds(local, transform.LocalToWorld());
}

// Another number whenever a bone, the object or the mesh changes.
uint64_t SkinnedMeshRenderer::PoseStamp() const {
  uint64_t stamp = 0;
  // Multiplying after each value makes the order count, so two bones that trade places give
  // another stamp.
  const auto add = [&](uint64_t value) { stamp = (stamp ^ value) * 0x9E3779B97F4A7C15u; };
  add(reinterpret_cast<uintptr_t>(mesh.get()));
  add(mesh->Version());
  add(GetTransform().Version());
  for (const auto& bone : bones)
    if (const SceneObject* object = bone.Get()) {
      add(reinterpret_cast<uintptr_t>(object));
      add(object->transform.Version());
    }
  return stamp;
}

const Mesh* SkinnedMeshRenderer::ShownMesh() const {
  if (!mesh || mesh->boneWeights.empty()) return mesh.get();
  const uint64_t stamp = PoseStamp();
  if (_posed && stamp == _posedStamp) return _posed.get();
  if (!_posed || _posed->positions.size() != mesh->positions.size()) _posed = std::make_unique<Mesh>();
  _posedStamp = stamp;

  // Read from the right, each product below takes a point from the mesh to its bone, on to the
  // world and back into this object's coordinates, where callers expect it.
  const Matrix4 toLocal = GetTransform().WorldToLocal();
  std::vector<Matrix4> moves(std::max(bones.size(), mesh->bindPoses.size()));
  for (size_t i = 0; i < moves.size(); ++i)
    if (const SceneObject* bone = i < bones.size() ? bones[i].Get() : nullptr;
        bone && i < mesh->bindPoses.size())
      moves[i] = toLocal * bone->transform.LocalToWorld() * mesh->bindPoses[i];
  Mesh& posed = *_posed;
  posed.normals = mesh->normals;
  posed.colors = mesh->colors;
  posed.texCoords = mesh->texCoords;
  posed.subMeshes = mesh->subMeshes;
  posed.positions.assign(mesh->positions.size(), Vector3::Zero);
  for (size_t i = 0; i < posed.positions.size(); ++i) {
    const BoneWeights& follows = mesh->boneWeights[i];
    Vector3 normal;
    for (int n = 0; n < 4; ++n) {
      const float weight = follows.weights[n];
      if (weight == 0) continue;
      const Matrix4& move = follows.bones[n] < moves.size() ? moves[follows.bones[n]] : Matrix4::Identity;
      // Weights should add up to 1, as nothing divides by their sum: with 0.75 on a bone that
      // moved by 4 and 0.25 on a resting one, the vertex moves by 3.
      posed.positions[i] += move.MultiplyPoint(mesh->positions[i]) * weight;
      if (!mesh->normals.empty()) normal += move.MultiplyVector(mesh->normals[i]) * weight;
    }
    if (!mesh->normals.empty()) posed.normals[i] = normal.Normalized();
  }
  // Also renews the bounds, which WorldBounds reads from the posed mesh.
  posed.Apply();
  return _posed.get();
}

}  // namespace Engine
