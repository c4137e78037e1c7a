/*
 * Renders pictures of objects or of quads into textures. Both Render methods pass a drawing
 * function to Paint, which puts the scene's special looks aside, lets the function draw into an
 * oversized target, reads that back and shrinks it. For objects, the view is fitted to what they
 * show: TurnOf finds the angle, Measure the extent along the viewer's axes, and ViewOf the
 * distance and the lens.
 */
#include "Engine/Rendering/PreviewRenderer.h"

#include <algorithm>
#include <vector>

#include "Engine/Core/App.h"
#include "Engine/Rendering/DrawList.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/PreviewTags.h"
#include "Engine/Rendering/RenderTarget.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Visual.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// Drawn larger than asked for, which makes smooth edges.
constexpr int Oversize = 2;
// The full angle in degrees; ViewOf uses half of it for its triangle.
constexpr float FieldOfView = 30;

std::vector<Visual*> ShownIn(const std::vector<SceneObject*>& objects) {
  std::vector<Visual*> visuals;
  for (const SceneObject* object : objects) object->Collect(visuals, false);
  // Leaves out visuals that are not live and those with the ignoring tag on their object or above
  // it.
  std::erase_if(visuals, [](const Visual* visual) {
    return !visual->IsLive() || visual->Object().GetInParents<IgnoreRuntimePreviewGeneratorTag>();
  });
  return visuals;
}

// The viewer turns where the object has to.
Quaternion TurnOf(const SceneObject& object, const Vector3& direction) {
  const Quaternion turn = Quaternion::LookRotation(direction);
  const auto* pose = object.GetComponent<RuntimePreviewRotationOverride>();
  // Turning the viewer has the same effect as giving the object the override's rotation, without
  // touching the scene. If the object already has that rotation, the first two factors cancel out
  // and the plain direction remains.
  return pose ? object.transform.Rotation() * pose->Rotation().Inverse() * turn : turn;
}

// What shows of the object, measured along the viewer's axes. Meshes count by
// their own points, since a box around a ball is too large.
Bounds Measure(const SceneObject& object, const std::vector<Visual*>& visuals, const Quaternion& turn) {
  // Only turned, not moved: the results stay relative to the world's origin, and ViewOf can turn
  // the centre back into the world.
  const Matrix4 toView = Matrix4::TRS(Vector3::Zero, turn, Vector3::One).Inverse();
  std::optional<Bounds> all;
  const auto add = [&](const Bounds& bounds) {
    if (all)
      all->Encapsulate(bounds);
    else
      all = bounds;
  };
  for (const Visual* visual : visuals) {
    const auto* renderer = dynamic_cast<const MeshRenderer*>(visual);
    const Mesh* mesh = renderer ? renderer->ShownMesh() : nullptr;
    // Visuals without a mesh to measure count by their world box, whose corners are turned along.
    if (!mesh) {
      add(TransformBounds(visual->WorldBounds(), toView));
      continue;
    }
    const Matrix4 place = toView * renderer->GetTransform().LocalToWorld();
    for (const Vector3& position : mesh->positions) add({place.MultiplyPoint(position), Vector3::Zero});
  }
  // With nothing to show, a box at the object's position still gives the view something to fit.
  return all.value_or(Bounds(toView.MultiplyPoint(object.transform.Position()), Vector3::One));
}

RenderView ViewOf(const SceneObject& object, const std::vector<Visual*>& visuals,
                  const PreviewRenderer& settings, int pixels) {
  const Quaternion turn = TurnOf(object, settings.direction);
  const Bounds shown = Measure(object, visuals, turn);
  const Vector3& reach = shown.extents;
  // The margin is a share of the picture on each side. With a reach of 1 and a margin of 0.1, half
  // the view is 1 / 0.8 = 1.25, so the object fills 80 percent. The limits keep flat objects and
  // large margins from dividing by zero or giving an empty view.
  const float half = std::max({reach.x, reach.y, 1e-3f}) / std::max(1 - 2 * settings.margin, 0.1f);
  const float slope = std::tan(FieldOfView / 2 * RadiansPerDegree);
  // In perspective, the front of the box is what must fit, as everything behind it looks smaller.
  // A half of 1.25 puts the viewer about 4.67 before that front.
  const float distance = reach.z + (settings.orthographic ? half : half / slope);
  // The near plane lies halfway between the viewer and the box, the far one behind its back, so
  // neither cuts into it.
  const float near = (distance - reach.z) * 0.5f, far = distance + reach.z + half;
  const Matrix4 pose = Matrix4::TRS(turn * (shown.center - Vector3(0, 0, distance)), turn, Vector3::One);
  const Matrix4 lens = settings.orthographic ? Matrix4::Orthographic(-half, half, -half, half, near, far)
                                             : Matrix4::Perspective(FieldOfView, 1, near, far);
  return {pose, lens, float(pixels), settings.orthographic};
}

// The greys, outlines, lights and filters of the scene's view are not the object's own.
class PlainLooks {
 public:
  // The constructor swaps plain values in and the destructor swaps the scene's own back, even if
  // drawing throws. What is set on these fields in between is lost. A copy would swap once more at
  // its end, hence none is allowed.
  explicit PlainLooks(bool daylight) : _daylight(daylight) { Swap(); }
  PlainLooks(const PlainLooks&) = delete;
  ~PlainLooks() { Swap(); }

 private:
  void Swap() {
    RenderWorld& world = RenderWorld::Get();
    std::swap(world.blockoutLayers, _blockoutLayers);
    std::swap(world.outlineLayers, _outlineLayers);
    std::swap(world.worldGreyscale, _worldGreyscale);
    std::swap(world.instanceGreyscale, _instanceGreyscale);
    std::swap(world.grading, _grading);
    if (!_daylight) return;
    std::swap(world.environment, _environment);
    if (Light* sun = world.Sun()) {
      std::swap(sun->color, _sunColor);
      std::swap(sun->intensity, _sunIntensity);
    }
  }
  // Constant, so that both swaps cover the same fields.
  const bool _daylight;
  uint32_t _blockoutLayers = 0, _outlineLayers = 0;
  GreyscaleOverlay _worldGreyscale, _instanceGreyscale;
  ColorGrading _grading;
  Environment _environment;
  Color _sunColor{1, 0.96f, 0.88f};
  float _sunIntensity = 1;
};

// Averages blocks of pixels. Colours were multiplied with their alpha when they
// were laid over a clear background.
std::shared_ptr<Texture> Shrink(const Texture& large, int size, bool isClear) {
  auto small = std::make_shared<Texture>(size, size);
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      Color sum(0, 0, 0, 0);
      // Pixel 3 of the small picture averages columns 6 and 7 of the large one, and likewise for
      // rows. The large one must therefore measure exactly size times Oversize.
      for (int i = 0; i < Oversize * Oversize; ++i)
        sum = sum + Color(large.GetPixel(x * Oversize + i % Oversize, y * Oversize + i / Oversize));
      sum = sum * (1.0f / (Oversize * Oversize));
      // Divides the alpha out again. One opaque white pixel among three clear ones averages to
      // 0.25 in every channel; this makes it white with an alpha of 0.25 instead of a dark grey
      // edge.
      if (isClear && sum.a > 0) sum = (sum * (1 / sum.a)).WithAlpha(sum.a);
      small->SetPixel(x, y, sum.ToColor32());
    }
  small->Apply();
  return small;
}

}  // namespace

PreviewRenderer& PreviewRenderer::Get() {
  App& app = App::Current();
  PreviewRenderer* preview = app.FindSystem<PreviewRenderer>();
  return preview ? *preview : app.AddSystem<PreviewRenderer>();
}

std::shared_ptr<Texture> PreviewRenderer::Render(const std::vector<SceneObject*>& objects, int size) {
  return Paint(size, [&](Renderer& renderer, RenderTarget& target) {
    const std::vector<Visual*> visuals = ShownIn(objects);
    // The first object sets the angle for all of them, so the list must not be empty when
    // something can draw.
    renderer.DrawOnly(visuals, ViewOf(*objects.front(), visuals, *this, target.Width()), target, background);
  });
}

std::shared_ptr<Texture> PreviewRenderer::Render(const std::function<void(QuadBatch&)>& draw,
                                                 const Rect& area, int size) {
  // The longer side decides, and the square around the area's centre keeps its proportions. An
  // area of 4 by 2 with a margin of 0.1 is shown in a square of 5.
  const float side = std::max(area.width, area.height) / std::max(1 - 2 * margin, 0.1f);
  const Vector2 extent(side, side);
  return Paint(size, [&](Renderer& renderer, RenderTarget& target) {
    renderer.DrawQuads(draw, {area.Center() - extent / 2, extent}, target, background);
  });
}

std::shared_ptr<Texture> PreviewRenderer::Paint(
    int size, const std::function<void(Renderer&, RenderTarget&)>& paint) const {
  Renderer* renderer = App::Current().FindSystem<Renderer>();
  // Without a renderer that can draw, callers still get a texture of the right size, filled with
  // the background, and the drawing function is not called.
  if (!renderer || !renderer->CanDraw()) return std::make_shared<Texture>(size, size, background.ToColor32());
  // Must live until the drawing is done, since its end brings the scene's looks back.
  const PlainLooks plain(daylight);
  RenderTarget target(size * Oversize, size * Oversize);
  paint(*renderer, target);
  // Has to come before Shrink, which takes the pixels from the target one by one.
  target.Read();
  return Shrink(target, size, background.a == 0);
}

}  // namespace Engine
