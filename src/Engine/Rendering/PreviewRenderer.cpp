#include "Engine/Rendering/PreviewRenderer.h"

#include <algorithm>
#include <vector>

#include "Engine/Core/App.h"
#include "Engine/Rendering/DrawList.h"
#include "Engine/Rendering/RenderTarget.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Visual.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// Drawn larger than asked for, which makes smooth edges.
constexpr int Oversize = 2;
constexpr float FieldOfView = 30;

RenderView ViewOf(const Bounds& bounds, const PreviewRenderer& settings, int pixels) {
  const Quaternion turn = Quaternion::LookRotation(settings.direction);
  // The box's own outline as the viewer sees it, so flat objects fill the picture, too.
  Vector3 reach;
  const Vector3 axes[] = {turn * Vector3::Right, turn * Vector3::Up, turn * Vector3::Forward};
  for (int i = 0; i < 3; ++i)
    reach[i] = std::abs(axes[i].x) * bounds.extents.x + std::abs(axes[i].y) * bounds.extents.y +
               std::abs(axes[i].z) * bounds.extents.z;
  const float half = std::max({reach.x, reach.y, 1e-3f}) / std::max(1 - 2 * settings.margin, 0.1f);
  const float slope = std::tan(FieldOfView / 2 * RadiansPerDegree);
  const float distance = settings.orthographic ? reach.z + half : reach.z + half / slope;
  const float near = std::max(distance - reach.z * 1.1f, distance * 0.01f),
              far = distance + reach.z * 1.1f + half;
  const Matrix4 pose = Matrix4::TRS(bounds.center - axes[2] * distance, turn, Vector3::One);
  const Matrix4 lens = settings.orthographic
                           ? Matrix4::Orthographic(-half, half, -half, half, near * 0.5f, far)
                           : Matrix4::Perspective(FieldOfView, 1, near * 0.5f, far);
  return {pose, lens, float(pixels), settings.orthographic};
}

// Averages blocks of pixels. Colours were multiplied with their alpha when they
// were laid over a clear background.
std::shared_ptr<Texture> Shrink(const Texture& large, int size, bool isClear) {
  auto small = std::make_shared<Texture>(size, size);
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      Color sum(0, 0, 0, 0);
      for (int i = 0; i < Oversize * Oversize; ++i)
        sum = sum + Color(large.GetPixel(x * Oversize + i % Oversize, y * Oversize + i / Oversize));
      sum = sum * (1.0f / (Oversize * Oversize));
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

Bounds PreviewRenderer::VisibleBounds(const SceneObject& object) {
  std::optional<Bounds> all;
  for (const Visual* visual : object.AllInChildren<Visual>()) {
    if (!visual->IsLive()) continue;
    const Bounds bounds = visual->WorldBounds();
    if (all)
      all->Encapsulate(bounds);
    else
      all = bounds;
  }
  return all.value_or(Bounds(object.transform.Position(), Vector3::One));
}

std::shared_ptr<Texture> PreviewRenderer::Render(SceneObject& object, int size) {
  return Paint(size, [&](Renderer& renderer, RenderTarget& target) {
    renderer.DrawOnly(object, ViewOf(VisibleBounds(object), *this, target.Width()), target, background);
  });
}

std::shared_ptr<Texture> PreviewRenderer::Render(const std::function<void(QuadBatch&)>& draw,
                                                 const Rect& area, int size) {
  const float side = std::max(area.width, area.height) / std::max(1 - 2 * margin, 0.1f);
  const Vector2 extent(side, side);
  return Paint(size, [&](Renderer& renderer, RenderTarget& target) {
    renderer.DrawQuads(draw, {area.Center() - extent / 2, extent}, target, background);
  });
}

std::shared_ptr<Texture> PreviewRenderer::Paint(
    int size, const std::function<void(Renderer&, RenderTarget&)>& paint) const {
  Renderer* renderer = App::Current().FindSystem<Renderer>();
  if (!renderer || !renderer->CanDraw()) return std::make_shared<Texture>(size, size, background.ToColor32());
  RenderTarget target(size * Oversize, size * Oversize);
  paint(*renderer, target);
  target.Read();
  return Shrink(target, size, background.a == 0);
}

}  // namespace Engine
