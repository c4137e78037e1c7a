#include "Content/BindBonesAndPoses.h"

#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void BindBonesAndPoses::OnStart() {
  const auto* body =
      Object().Parent() ? Object().Parent()->GetInParents<Engine::SkinnedMeshRenderer>() : nullptr;
  if (!body) throw Engine::MissingObjectError("There is no character to wear " + Object().name);
  auto& clothes = Object().Require<Engine::SkinnedMeshRenderer>();
  clothes.bones = body->bones;
  clothes.rootBone = body->rootBone;
  clothes.mesh->bindPoses.clear();
  for (const auto& bone : body->bones) {
    clothes.mesh->bindPoses.push_back(bone->transform.WorldToLocal() * GetTransform().LocalToWorld());
    if (bone->name == rootBoneName) clothes.rootBone = bone;
  }
}

}  // namespace Kelbo
