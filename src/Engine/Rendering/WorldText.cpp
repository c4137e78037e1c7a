/*
 * Lays the text out afresh at each call, so that changed fields count at once, for a box in the
 * world or for quads.
 */
#include "Engine/Rendering/WorldText.h"

#include "Engine/Rendering/Mesh.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

TextLayout WorldText::Layout() const { return {text, size, {.width = width, .align = align}, style}; }

Bounds WorldText::WorldBounds() const {
  const Vector2 extent = Layout().Size();
  const float reach = std::max(extent.x, width);
  // A text that turns to its viewer may stretch as far in depth as sideways; a fixed one is flat.
  return TransformBounds({Vector3::Zero, {reach, extent.y, facesViewer ? reach : 0}},
                         GetTransform().LocalToWorld());
}

void WorldText::Draw(QuadBatch& batch) {
  const TextLayout layout = Layout();
  Matrix4 pose = GetTransform().LocalToWorld();
  if (facesViewer)
    pose = Matrix4::TRS(GetTransform().Position(),
                        Quaternion::LookRotation(batch.View().forward, batch.View().up),
                        GetTransform().WorldScale());
  batch.SetTransform(pose);
  // With width 4 the left edge lies at -2, which keeps the box centred.
  const float boxWidth = width > 0 ? width : layout.Size().x;
  batch.AddText(layout, {-boxWidth / 2, layout.Size().y / 2}, color * overrides.GetColor("_BaseColor"));
}

}  // namespace Engine
