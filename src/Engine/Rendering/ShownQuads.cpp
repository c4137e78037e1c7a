/*
 * Finds where a new list of quads looks different from the last one. Change() copies the batch,
 * swaps it with the list kept before and compares both triangle by triangle: vertices, texture
 * stamp, blend mode and look. It trims what is equal at both ends and encloses the old and new
 * places of the rest.
 */
#include "Engine/Rendering/ShownQuads.h"

#include <algorithm>
#include <cstring>

namespace Engine {
namespace {

template <class T>
bool HoldsSame(const std::vector<T>& a, const std::vector<T>& b) {
  // memcmp must not get null pointers, which empty vectors may give.
  return a.size() == b.size() && (a.empty() || !std::memcmp(a.data(), b.data(), a.size() * sizeof(T)));
}

}  // namespace

std::vector<const ShownQuads::Paint*> ShownQuads::List::PaintOfTriangles() const {
  std::vector<const Paint*> all;
  all.reserve(indices.size() / 3);
  // A range of 6 indices gives two entries that point to the same paint; they hold until paints is
  // changed.
  for (const Paint& paint : paints) all.insert(all.end(), paint.indexCount / 3, &paint);
  return all;
}

void ShownQuads::List::Enclose(size_t first, size_t end, Vector2& low, Vector2& high) const {
  for (size_t i = first * 3; i < end * 3; ++i) {
    const Vector2 point = vertices[indices[i]].position.XY();
    low = {std::min(low.x, point.x), std::min(low.y, point.y)};
    high = {std::max(high.x, point.x), std::max(high.y, point.y)};
  }
}

Rect ShownQuads::Change(const QuadBatch& quads, const std::function<uint64_t(const Texture*)>& stampOf) {
  _next.vertices = quads.Vertices();
  _next.indices = quads.Indices();
  _next.paints.clear();
  for (const QuadBatch::Range& range : quads.Ranges())
    _next.paints.push_back(
        {range.texture ? stampOf(range.texture.get()) : 0, range.blend, range.look, range.indexCount});
  // The swap comes before any return, so the next call compares with these quads.
  std::swap(_shown, _next);
  const List &now = _shown, &before = _next;
  if (HoldsSame(now.vertices, before.vertices) && now.indices == before.indices &&
      now.paints == before.paints)
    return {};

  // What is the same from the bottom up, and from the top down, stays.
  const auto paintsNow = now.PaintOfTriangles(), paintsBefore = before.PaintOfTriangles();
  // indexCount is left out: the same triangles, split into other ranges, look the same.
  const auto isSame = [&](size_t i, size_t j) {
    const Paint &a = *paintsNow[i], &b = *paintsBefore[j];
    if (a.stamp != b.stamp || a.blend != b.blend || !(a.look == b.look)) return false;
    for (size_t corner = 0; corner < 3; ++corner)
      if (std::memcmp(&now.vertices[now.indices[i * 3 + corner]],
                      &before.vertices[before.indices[j * 3 + corner]], sizeof(QuadVertex)))
        return false;
    return true;
  };
  const size_t countNow = paintsNow.size(), countBefore = paintsBefore.size();
  const size_t least = std::min(countNow, countBefore);
  // If 5 triangles become 6 by one unlike the others at place 2, below is 2 and above 3, so only
  // the new one is enclosed.
  size_t below = 0, above = 0;
  while (below < least && isSame(below, below)) ++below;
  while (above < least - below && isSame(countNow - 1 - above, countBefore - 1 - above)) ++above;
  Vector2 low(1e9f, 1e9f), high(-1e9f, -1e9f);
  const auto enclose = [&](size_t first, size_t endNow, size_t endBefore) {
    now.Enclose(first, endNow, low, high);
    before.Enclose(first, endBefore, low, high);
  };
  if (countNow != countBefore) enclose(below, countNow - above, countBefore - above);
  // Where none came or went, much between two that moved stays, too.
  for (size_t i = below; countNow == countBefore && i < countNow - above; ++i)
    if (!isSame(i, i)) enclose(i, i + 1, i + 1);
  return low.x <= high.x ? Rect::FromMinMax(low, high) : Rect();
}

}  // namespace Engine
