/*
 * Builds the shapes that Bullet collides with and answers rays against them, by its own arithmetic
 * for boxes, spheres and capsules and with Bullet's triangle test for meshes. The Make functions
 * return null for input that is not finite or leaves nothing to touch, and the constructors rely
 * on that. Raycasts expect a direction of length 1 and an origin in the shape's own space, and
 * HitFrom decides whether a distance counts. Mesh surfaces share trianglesLeft, an allowance they
 * draw on as their triangles are visited.
 */
#include "Engine/Physics/ColliderShape.h"

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <algorithm>
#include <cmath>

#include "Engine/Core/Limits.h"

namespace Engine {
namespace {

// A resting body sinks in this deep; a probe from its lowest point still finds
// the ground.
constexpr float surfaceDepth = 0.005f;
// Thinner than this, shapes are unsound to calculate with.
constexpr float leastExtent = 0.0005f;
// Rounds off what others touch, so it must not be seen.
constexpr float meshMargin = 0.005f;

bool IsFinite(const Vector3& v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }

// A start slightly beneath the surface still counts: -0.003 gives a hit at 0, -0.02 none. The
// negated comparison also turns away a distance that is not a number.
std::optional<ShapeHit> HitFrom(float distance, const Vector3& normal) {
  if (!(distance >= -surfaceDepth)) return std::nullopt;
  return ShapeHit{std::max(distance, 0.0f), normal};
}

// From (0, 0, -5) along +z with radius 1, along is -5 and inside is 1, so the ray enters at 5 - 1
// = 4. A start well inside, or a ray that leads away, gives a negative distance, which HitFrom
// refuses.
std::optional<ShapeHit> RaycastSphere(const Vector3& origin, const Vector3& direction, float radius) {
  float along = Vector3::Dot(origin, direction);
  // From the nearest point of the ray, which stays exact far away.
  float inside = radius * radius - (origin - direction * along).SquaredLength();
  if (inside < 0) return std::nullopt;
  float distance = -along - std::sqrt(inside);
  return HitFrom(distance, (origin + direction * distance).Normalized());
}

struct BoxShape : ColliderShape {
  BoxShape(const Vector3& half, const Vector3& center)
      : ColliderShape(std::make_unique<btBoxShape>(ToBullet(half)), center), half(half) {}

  // Cuts the ray with the two sides of each axis; it is in the box between the last entry and the
  // first exit. With half 1, from (-3, 0, 0) along +x, it enters at 2 with normal (-1, 0, 0) and
  // leaves at 4.
  std::optional<ShapeHit> Raycast(const Vector3& origin, const Vector3& direction) const override {
    float enter = -INFINITY, leave = INFINITY;
    Vector3 normal;
    for (int axis = 0; axis < 3; ++axis) {
      if (direction[axis] == 0) {
        // Of boxes that stand side by side, just one has the side between them.
        if (origin[axis] < -half[axis] || origin[axis] >= half[axis]) return std::nullopt;
        continue;
      }
      float side = direction[axis] > 0 ? -1.0f : 1.0f;
      float in = (side * half[axis] - origin[axis]) / direction[axis];
      leave = std::min(leave, (-side * half[axis] - origin[axis]) / direction[axis]);
      if (in <= enter) continue;
      enter = in;
      normal = {};
      normal[axis] = side;
    }
    if (enter > leave || leave < 0) return std::nullopt;
    return HitFrom(enter, normal);
  }

  Vector3 half;
};

struct SphereShape : ColliderShape {
  SphereShape(float radius, const Vector3& center)
      : ColliderShape(std::make_unique<btSphereShape>(radius), center), radius(radius) {}
  std::optional<ShapeHit> Raycast(const Vector3& origin, const Vector3& direction) const override {
    return RaycastSphere(origin, direction, radius);
  }
  float radius;
};

struct CapsuleShape : ColliderShape {
  CapsuleShape(float radius, float half, const Vector3& center)
      : ColliderShape(std::make_unique<btCapsuleShape>(radius, half * 2), center),
        radius(radius),
        half(half) {}

  std::optional<ShapeHit> Raycast(const Vector3& origin, const Vector3& direction) const override {
    Vector3 onAxis{0, std::clamp(origin.y, -half, half), 0};
    // Has to come first: from the middle of a capsule with half 1 and radius 0.5, a ray straight
    // up would otherwise hit the hidden underside of the upper sphere at 0.5.
    if (Vector3::Distance(origin, onAxis) < radius - surfaceDepth) return std::nullopt;
    std::optional<ShapeHit> nearest = RaycastSide(origin, direction);
    for (float end : {-half, half}) {
      auto hit = RaycastSphere(origin - Vector3{0, end, 0}, direction, radius);
      if (hit && (!nearest || hit->distance < nearest->distance)) nearest = hit;
    }
    return nearest;
  }

  // The tube between the two end spheres.
  std::optional<ShapeHit> RaycastSide(const Vector3& origin, const Vector3& direction) const {
    // Seen from above the tube is a circle, so the sphere test serves with y left out. Its
    // distance is flat and must be divided by slope: along (0.6, 0.8, 0), 3 across are 5 along the
    // ray. Hits beyond the tube's ends are left to the end spheres.
    Vector3 flatDirection{direction.x, 0, direction.z};
    float slope = flatDirection.Length();
    if (slope < 1e-6f) return std::nullopt;
    auto hit = RaycastSphere({origin.x, 0, origin.z}, flatDirection / slope, radius);
    if (!hit) return std::nullopt;
    hit->distance /= slope;
    if (std::abs(origin.y + direction.y * hit->distance) > half) return std::nullopt;
    return hit;
  }

  float radius, half;
};

// Meets the outsides of triangles only.
struct TriangleHit : btTriangleRaycastCallback {
  TriangleHit(const btVector3& from, const btVector3& to)
      : btTriangleRaycastCallback(from, to, kF_FilterBackfaces) {}
  // The returned fraction becomes the new limit, so later triangles report only if they are
  // nearer, and the normal that remains is the nearest one's.
  btScalar reportHit(const btVector3& hitNormal, btScalar fraction, int, int) override {
    normal = hitNormal;
    return fraction;
  }
  btVector3 normal{0, 0, 0};
};

// The triangles, laid out for Bullet.
struct Mesh {
  // Bullet keeps pointers into the two vectors, so a Mesh must stay where it is, with both
  // unchanged, while a shape uses it.
  Mesh(std::vector<btVector3> meshVertices, std::vector<int> meshIndices)
      : vertices(std::move(meshVertices)), indices(std::move(meshIndices)) {
    btIndexedMesh mesh;
    mesh.m_numTriangles = int(indices.size() / 3);
    mesh.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(indices.data());
    mesh.m_triangleIndexStride = 3 * sizeof(int);
    mesh.m_numVertices = int(vertices.size());
    mesh.m_vertexBase = reinterpret_cast<const unsigned char*>(vertices.data());
    mesh.m_vertexStride = sizeof(btVector3);
    arrays.addIndexedMesh(mesh);
  }

  std::vector<btVector3> vertices;
  std::vector<int> indices;
  btTriangleIndexVertexArray arrays;
};

// Huge bodies may meet thousands of its triangles.
struct Surface : btBvhTriangleMeshShape {
  using btBvhTriangleMeshShape::btBvhTriangleMeshShape;
  void processAllTriangles(btTriangleCallback* meet, const btVector3& low,
                           const btVector3& high) const override {
    struct Counter : btTriangleCallback {
      void processTriangle(btVector3* corners, int part, int index) override {
        if (count++ < most) meet->processTriangle(corners, part, index);
      }
      btTriangleCallback* meet;
      int most, count = 0;
    } counter;
    counter.meet = meet;
    // Even with the allowance used up, one call may pass on trianglesOfOne. Triangles past the
    // limit are counted but not handed over, and the allowance stops at zero: 100 left and 250 met
    // make 0. The largest int stands for no limit and is not lowered.
    counter.most = std::max(trianglesLeft, Limits::trianglesOfOne);
    btBvhTriangleMeshShape::processAllTriangles(&counter, low, high);
    if (trianglesLeft != std::numeric_limits<int>::max())
      trianglesLeft -= std::min(counter.count, trianglesLeft);
  }
};

struct MeshShape : ColliderShape {
  // Both kinds need the triangle surface for rays. Without a hull it is also what others touch,
  // and touched owns it; with one, spare does. The pointer in triangles owns nothing.
  MeshShape(std::unique_ptr<Mesh> ownMesh, bool asHull)
      : ColliderShape(nullptr, {}), mesh(std::move(ownMesh)) {
    auto surface = std::make_unique<Surface>(&mesh->arrays, true);
    surface->setMargin(meshMargin);
    triangles = surface.get();
    if (!asHull) {
      btGenerateInternalEdgeInfo(triangles, &edges);
      touched = std::move(surface);
      return;
    }
    spare = std::move(surface);
    auto hull = std::make_unique<btConvexHullShape>(&mesh->vertices[0].x(), int(mesh->vertices.size()));
    hull->optimizeConvexHull();
    hull->setMargin(meshMargin);
    touched = std::move(hull);
  }
  // The shapes read the mesh while they go.
  ~MeshShape() override { touched.reset(); }

  std::optional<ShapeHit> Raycast(const Vector3& origin, const Vector3& direction) const override {
    const btVector3& low = triangles->getLocalAabbMin();
    const btVector3& high = triangles->getLocalAabbMax();
    // Bullet needs an end point, and the way to the middle of the bounds plus their whole diagonal
    // lies past every triangle. The start moves back by surfaceDepth, which the result makes good:
    // reach 10 and fraction 0.5 give 0.5 * 10.005 - 0.005 = 4.9975.
    float reach = Vector3::Distance(origin, FromBullet((low + high) / 2)) + (high - low).length();
    btVector3 from = ToBullet(origin - direction * surfaceDepth);
    TriangleHit hit(from, ToBullet(origin + direction * reach));
    triangles->performRaycast(&hit, from, hit.m_to);
    if (hit.m_hitFraction >= 1) return std::nullopt;
    return HitFrom(hit.m_hitFraction * (reach + surfaceDepth) - surfaceDepth, FromBullet(hit.normal));
  }

  // Declared before spare, so it is destroyed after it. What touched holds belongs to the base and
  // would go last, hence the reset in the destructor.
  std::unique_ptr<Mesh> mesh;
  btBvhTriangleMeshShape* triangles;
  btTriangleInfoMap edges;  // for `SmoothSeam`
  // Holds the triangles where others touch the hull.
  std::unique_ptr<btCollisionShape> spare;
};

}  // namespace

// Flat boxes are allowed: size (1, 0, 1) has its middle half raised from 0 to leastExtent. Only
// one that is tiny along all axes gives null.
std::unique_ptr<ColliderShape> MakeBoxShape(const Vector3& size, const Vector3& center) {
  Vector3 half{std::abs(size.x) / 2, std::abs(size.y) / 2, std::abs(size.z) / 2};
  if (!IsFinite(half) || !IsFinite(center) || half.Length() < leastExtent) return nullptr;
  return std::make_unique<BoxShape>(Vector3::Max(half, Vector3::One * leastExtent), center);
}

std::unique_ptr<ColliderShape> MakeSphereShape(float radius, const Vector3& center) {
  radius = std::abs(radius);
  if (!std::isfinite(radius) || !IsFinite(center) || radius < leastExtent) return nullptr;
  return std::make_unique<SphereShape>(radius, center);
}

// Height 0.6 with radius 0.5 would leave -0.2 for the tube, which becomes 0 and makes a sphere.
std::unique_ptr<ColliderShape> MakeCapsuleShape(float radius, float height, const Vector3& center) {
  radius = std::abs(radius);
  float half = std::max(std::abs(height) / 2 - radius, 0.0f);
  if (!std::isfinite(radius + half) || !IsFinite(center) || radius < leastExtent) return nullptr;
  return std::make_unique<CapsuleShape>(radius, half, center);
}

std::unique_ptr<ColliderShape> MakeMeshShape(const std::vector<Vector3>& vertices,
                                             const std::vector<int>& indices, const Vector3& scale,
                                             const Vector3& center, bool asHull) {
  std::vector<btVector3> scaled;
  for (const Vector3& vertex : vertices) {
    // The center goes into the vertices here, so MeshShape passes none to its base.
    Vector3 place = Vector3::Scale(vertex, scale) + center;
    if (!IsFinite(place)) return nullptr;
    scaled.push_back(ToBullet(place));
  }
  if (indices.empty()) return nullptr;
  std::vector<int> turned = indices;
  // A mirrored mesh would show its insides.
  if (scale.x * scale.y * scale.z < 0)
    for (size_t i = 0; i < turned.size(); i += 3) std::swap(turned[i], turned[i + 1]);
  return std::make_unique<MeshShape>(std::make_unique<Mesh>(std::move(scaled), std::move(turned)), asHull);
}

}  // namespace Engine
