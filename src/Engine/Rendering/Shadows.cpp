/*
 * Keeps two results for sun shadows from one call to the next and tells when they change.
 * SunView::Fit() lays an orthographic view around what needs shadows, with room to spare, so that
 * small movements still fit. StillCasters::Update() compares a stamp of each mesh seen by the
 * light with its last one and sorts the visuals; Choose() decides anew which count as still.
 * Waiting times are counted in updates, not in seconds.
 */
#include "Engine/Rendering/Shadows.h"

#include <algorithm>

#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

bool Holds(const Vector3& low, const Vector3& high, const Vector3& innerLow, const Vector3& innerHigh) {
  return Vector3::Min(low, innerLow) == low && Vector3::Max(high, innerHigh) == high;
}

// Another number whenever the thing throws another shadow.
uint64_t ShadowStamp(const MeshRenderer& renderer, const Mesh& mesh) {
  uint64_t stamp = renderer.Serial();
  const auto add = [&](uint64_t value) { stamp = (stamp ^ value) * 0x9E3779B97F4A7C15u; };
  add(renderer.GetTransform().Version());
  add(reinterpret_cast<uintptr_t>(&mesh));
  add(mesh.Version());
  for (const auto& material : renderer.materials)
    add(material ? 1 + material->IsTransparent() + 2 * material->doubleSided : 0);
  return stamp;
}

}  // namespace

bool SunView::Fit(const Quaternion& sun, const Vector3& low, const Vector3& high, uint32_t layers,
                  int pixels) {
  const float wanted = std::max({high.x - low.x, high.y - low.y, 1.0f});
  // Larger views make coarser shadows.
  constexpr float Margin = 1.16f, Largest = 1.4f;
  const bool hasRightSize = _size >= wanted && _size <= wanted * Largest;
  // _size starts at 0 and wanted is at least 1, so the first call cannot stop here. Later, for a
  // wanted 100, sizes from 100 to 140 may stay.
  if (sun == _sun && layers == _view.layers && hasRightSize && Holds(_low, _high, low, high)) return false;
  // For a wanted 100, a size from 106 to 130 is kept and others become 116. Both lie well within
  // what the check above accepts, so the next small change needs no new fit.
  _sun = sun;
  // With the same size and whole steps nobody sees the change.
  if (_size < wanted * 1.06f || _size > wanted * 1.3f) _size = wanted * Margin;
  const float texel = _size / float(pixels);
  const auto snap = [&](float value) { return std::round(value / texel) * texel; };
  // What throws a shadow may stand far before what the camera sees.
  constexpr float Before = 150, Depth = 10;
  // With low.z at 0 and high.z at 50 the view starts at -160, _high.z is 60 and the far plane lies
  // 221 away.
  const Vector3 center(snap((low.x + high.x) / 2), snap((low.y + high.y) / 2), low.z - Depth - Before);
  const float reach = _size / 2 - 2 * texel;
  _low = {center.x - reach, center.y - reach, low.z - Depth};
  _high = {center.x + reach, center.y + reach, high.z + Depth};
  const Matrix4 pose = Matrix4::TRS(sun * center, sun, Vector3::One);
  const float half = _size / 2;
  _view = {pose, Matrix4::Orthographic(-half, half, -half, half, 0, _high.z - center.z + 1), float(pixels),
           true, layers};
  return true;
}

StillCasters::Caster& StillCasters::Look(const MeshRenderer& renderer, const Mesh& mesh) {
  Caster& caster = _casters[renderer.Serial()];
  const uint64_t stamp = ShadowStamp(renderer, mesh);
  // What is seen for the first time counts as still until it moves.
  if (caster.seenAt && stamp != caster.stamp) caster.movedAt = _time;
  caster.stamp = stamp;
  caster.seenAt = _time;
  return caster;
}

bool StillCasters::Rests(const Caster& caster) const {
  constexpr uint32_t Enough = 30;
  // What moved in update 100 rests from update 130 on; 0 stands for never moved.
  return !caster.movedAt || _time - caster.movedAt >= Enough;
}

bool StillCasters::Update(const RenderView& light, std::span<Visual* const> visuals, bool isNew) {
  ++_time;
  _still.clear();
  _moving.clear();
  uint64_t stamp = 0;
  size_t resting = 0;
  for (Visual* visual : visuals) {
    if (visual->GetKind() != Visual::Kind::Mesh || !visual->IsLive()) continue;
    const auto& renderer = static_cast<const MeshRenderer&>(*visual);
    const Mesh* mesh = renderer.castsShadow ? renderer.ShownMesh() : nullptr;
    if (!mesh || !light.Sees(renderer.WorldBounds())) continue;
    const Caster& caster = Look(renderer, *mesh);
    (caster.isChosen ? _still : _moving).push_back(visual);
    // A sum does not depend on the order of the visuals. It no longer matches _stamp once a chosen
    // one changes or leaves the view, which leads to a new choice.
    if (caster.isChosen)
      stamp += caster.stamp;
    else
      resting += Rests(caster);
  }
  // A new choice costs as much as drawing all, so a few more still things can wait.
  constexpr size_t Few = 8;
  constexpr uint32_t Patience = 120;
  // After a choice in update 200, nine resting things can bring about the next one in update 321
  // at the earliest.
  const bool isWorthIt = resting > Few && _time - _chosenAt > Patience;
  if (!isNew && !isWorthIt && stamp == _stamp) return false;
  Choose();
  return true;
}

void StillCasters::Choose() {
  _chosenAt = _time;
  _stamp = 0;
  // Serials not met in this update are forgotten: if they come back, they count as still again.
  std::erase_if(_casters, [&](const auto& entry) { return entry.second.seenAt != _time; });
  std::vector<Visual*> all = std::move(_moving);
  all.insert(all.end(), _still.begin(), _still.end());
  _still.clear();
  _moving.clear();
  for (Visual* visual : all) {
    Caster& caster = _casters[visual->Serial()];
    caster.isChosen = Rests(caster);
    if (caster.isChosen) _stamp += caster.stamp;
    (caster.isChosen ? _still : _moving).push_back(visual);
  }
}

}  // namespace Engine
