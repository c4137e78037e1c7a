/*
 * Builds a mesh of walkable polygons from triangles with Recast and answers questions about it
 * with Detour. Build turns the settings into whole cells and layers, rasterizes the triangles,
 * fills the closed solids, filters out what is too narrow or low and hands the polygons to Detour.
 * Nearest then puts a point on a polygon, FindRoute links two such places by polygons, and
 * FindCorners turns those into points to walk to. The last two write to buffers that the mesh
 * keeps, so a later call overwrites an earlier result.
 */
#include "Engine/Navigation/NavigationMesh.h"

#include <recastnavigation/DetourCommon.h>
#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourNavMeshQuery.h>
#include <recastnavigation/Recast.h>

#include <algorithm>
#include <cfloat>
#include <climits>
#include <cmath>

namespace Engine {
namespace {

// A level may be of any size, a mesh may not: larger ones get coarser.
constexpr float mostCells = 1024;
// Recast keeps the bottom and top of a span in 13 bits, so no more than 8191 layers would fit.
constexpr float mostLayers = 8000;
// Joining triangles to larger polygons would take longer than all the rest.
constexpr int cornersPerPolygon = 3;
// In polygons. A longer route is cut off here and counts as incomplete.
constexpr int longestRoute = 2048;

template <auto Free>
struct Freer {
  template <class T>
  void operator()(T* object) const {
    Free(object);
  }
};
template <class T, auto Free>
using Owned = std::unique_ptr<T, Freer<Free>>;

rcConfig Configure(const Bounds& volume, const NavigationSettings& settings) {
  rcConfig config{};
  Vector3 low = volume.Min(), high = volume.Max(), size = volume.Size();
  rcVcopy(config.bmin, &low.x);
  rcVcopy(config.bmax, &high.x);
  // With a radius of 0.33 a cell is 0.11 wide, three to a radius. In a box 200 wide it grows to
  // 200 / 1024, about 0.195, and the radius below becomes two cells.
  config.cs = std::max({settings.agentRadius / 3, 0.05f, std::max(size.x, size.z) / mostCells});
  config.ch = std::max(0.05f, size.y / mostLayers);
  config.walkableSlopeAngle = settings.maxSlope;
  // A hair less: the quotient may lie just above a whole number.
  config.walkableHeight = std::max(3, int(std::ceil(settings.agentHeight / config.ch - 0.01f)));
  // Rounded down, since one layer more would allow too high a step. The small addition keeps a
  // quotient just below 8 from becoming 7.
  config.walkableClimb = int(settings.maxStep / config.ch + 0.01f);
  config.walkableRadius = int(std::ceil(settings.agentRadius / config.cs - 0.01f));
  config.maxSimplificationError = 1;
  config.minRegionArea = 2;
  config.mergeRegionArea = 400;
  config.maxVertsPerPoly = cornersPerPolygon;
  rcCalcGridSize(config.bmin, config.bmax, config.cs, &config.width, &config.height);
  return config;
}

// Where a vertical line runs within a convex shape, if it meets it.
std::optional<std::pair<float, float>> Column(std::span<const std::pair<Vector3, float>> planes, float x,
                                              float z) {
  // Each plane keeps the points where Dot(normal, point) <= distance. With x and z given, only a
  // limit for y is left: for a box from 0 to 2, the top gives 2 / 1 as the highest y and the
  // bottom 0 / -1 as the lowest.
  float low = -FLT_MAX, high = FLT_MAX;
  for (const auto& [normal, distance] : planes) {
    float room = distance - normal.x * x - normal.z * z;
    if (std::abs(normal.y) < 1e-4f) {
      if (room < 0) return std::nullopt;
    } else if (normal.y > 0) {
      high = std::min(high, room / normal.y);
    } else {
      low = std::max(low, room / normal.y);
    }
  }
  return low < high ? std::optional(std::pair(low, high)) : std::nullopt;
}

// The rasterizer knows only surfaces: agents could stand within large boxes.
void FillSolids(const TriangleList& triangles, const rcConfig& config, rcHeightfield& field) {
  rcContext context(false);
  auto cellAt = [&](float place, int axis, int count) {
    return int(std::clamp((place - config.bmin[axis]) / config.cs, 0.0f, float(count)));
  };
  auto layerAt = [&](float height) {
    float top = (config.bmax[1] - config.bmin[1]) / config.ch;
    return int(std::clamp((height - config.bmin[1]) / config.ch, 0.0f, top));
  };
  std::vector<std::pair<Vector3, float>> planes;
  for (auto [start, end] : triangles.solids) {
    planes.clear();
    Vector3 low = triangles.vertices[size_t(triangles.indices[start])], high = low;
    for (size_t i = start; i < end; i += 3) {
      Vector3 corners[3];
      for (size_t c = 0; c < 3; ++c) {
        corners[c] = triangles.vertices[size_t(triangles.indices[i + c])];
        low = Vector3::Min(low, corners[c]);
        high = Vector3::Max(high, corners[c]);
      }
      // Points outward, as corners run clockwise in left-handed space. Column relies on that to
      // tell tops from bottoms.
      Vector3 normal = Vector3::Cross(corners[1] - corners[0], corners[2] - corners[0]).Normalized();
      if (normal != Vector3::Zero) planes.emplace_back(normal, Vector3::Dot(normal, corners[0]));
    }
    int endX = cellAt(high.x, 0, config.width), endZ = cellAt(high.z, 2, config.height);
    for (int x = cellAt(low.x, 0, config.width); x < endX; ++x)
      for (int z = cellAt(low.z, 2, config.height); z < endZ; ++z) {
        auto column = Column(planes, config.bmin[0] + (float(x) + 0.5f) * config.cs,
                             config.bmin[2] + (float(z) + 0.5f) * config.cs);
        if (!column) continue;
        // A solid thinner than a layer may fill none. The others are added as not walkable, but
        // where their top lies within walkableClimb of a rasterized surface, merging keeps the
        // walkable mark, so one can still stand on a box.
        int from = layerAt(column->first), to = layerAt(column->second);
        if (from < to)
          rcAddSpan(&context, field, x, z, (unsigned short)from, (unsigned short)to, RC_NULL_AREA,
                    config.walkableClimb);
      }
  }
}

Owned<rcPolyMesh, rcFreePolyMesh> BuildPolygons(const TriangleList& triangles, const rcConfig& config) {
  rcContext context(false);
  int count = int(triangles.indices.size() / 3);
  const float* vertices = &triangles.vertices[0].x;
  std::vector<unsigned char> areas(size_t(count), 0);
  rcMarkWalkableTriangles(&context, config.walkableSlopeAngle, vertices, int(triangles.vertices.size()),
                          triangles.indices.data(), count, areas.data());
  Owned<rcHeightfield, rcFreeHeightField> solid(rcAllocHeightfield());
  if (!rcCreateHeightfield(&context, *solid, config.width, config.height, config.bmin, config.bmax, config.cs,
                           config.ch) ||
      !rcRasterizeTriangles(&context, vertices, int(triangles.vertices.size()), triangles.indices.data(),
                            areas.data(), count, *solid, config.walkableClimb))
    return nullptr;
  // Before the filters, as they measure the free height above each span, which the solids change.
  FillSolids(triangles, config, *solid);
  // This one marks spans as walkable and the next two take marks away. Run later, it could bring
  // back ledges and low places.
  rcFilterLowHangingWalkableObstacles(&context, config.walkableClimb, *solid);
  rcFilterLedgeSpans(&context, config.walkableHeight, config.walkableClimb, *solid);
  rcFilterWalkableLowHeightSpans(&context, config.walkableHeight, *solid);

  Owned<rcCompactHeightfield, rcFreeCompactHeightfield> open(rcAllocCompactHeightfield());
  Owned<rcContourSet, rcFreeContourSet> contours(rcAllocContourSet());
  Owned<rcPolyMesh, rcFreePolyMesh> polygons(rcAllocPolyMesh());
  // The first failure ends the chain. Eroding by the radius leaves only ground where the middle of
  // an agent fits.
  bool isBuilt =
      rcBuildCompactHeightfield(&context, config.walkableHeight, config.walkableClimb, *solid, *open) &&
      rcErodeWalkableArea(&context, config.walkableRadius, *open) &&
      // Small regions without holes: one large region takes very long to cut up.
      rcBuildRegionsMonotone(&context, *open, 0, config.minRegionArea, config.mergeRegionArea) &&
      rcBuildContours(&context, *open, config.maxSimplificationError, config.maxEdgeLen, *contours) &&
      rcBuildPolyMesh(&context, *contours, config.maxVertsPerPoly, *polygons);
  if (!isBuilt || polygons->npolys == 0) return nullptr;
  // A dtQueryFilter passes only polygons that have a flag set; with 0 every query would find
  // nothing.
  std::fill_n(polygons->flags, polygons->npolys, 1);
  return polygons;
}

}  // namespace

std::unique_ptr<NavigationMesh> NavigationMesh::Build(const TriangleList& triangles, const Bounds& volume,
                                                      const NavigationSettings& settings) {
  float extent = volume.Size().x + volume.Size().y + volume.Size().z + volume.center.SquaredLength();
  if (triangles.indices.empty() || !std::isfinite(extent)) return nullptr;
  rcConfig config = Configure(volume, settings);
  // A level without blocks is flat; the rasterizer would write beside its field.
  if (config.width <= 0 || config.height <= 0) return nullptr;
  auto polygons = BuildPolygons(triangles, config);
  if (!polygons) return nullptr;

  dtNavMeshCreateParams params{};
  params.verts = polygons->verts;
  params.vertCount = polygons->nverts;
  params.polys = polygons->polys;
  params.polyAreas = polygons->areas;
  params.polyFlags = polygons->flags;
  params.polyCount = polygons->npolys;
  params.nvp = polygons->nvp;
  params.walkableHeight = settings.agentHeight;
  params.walkableRadius = settings.agentRadius;
  params.walkableClimb = settings.maxStep;
  dtVcopy(params.bmin, polygons->bmin);
  dtVcopy(params.bmax, polygons->bmax);
  params.cs = config.cs;
  params.ch = config.ch;
  params.buildBvTree = true;
  unsigned char* data = nullptr;
  int size = 0;
  if (!dtCreateNavMeshData(&params, &data, &size)) return nullptr;

  std::unique_ptr<NavigationMesh> mesh(new NavigationMesh(settings));
  mesh->_mesh = dtAllocNavMesh();
  // With this flag the mesh owns the data once init succeeds. After a failure it still belongs to
  // this method.
  if (dtStatusFailed(mesh->_mesh->init(data, size, DT_TILE_FREE_DATA))) {
    dtFree(data);
    return nullptr;
  }
  mesh->_query = dtAllocNavMeshQuery();
  // Search nodes, two for each polygon within limits: 100 polygons get 512 and 40000 get 65535,
  // the most that Detour's 16-bit node indices allow.
  if (dtStatusFailed(mesh->_query->init(mesh->_mesh, std::clamp(polygons->npolys * 2, 512, 65535))))
    return nullptr;
  return mesh;
}

NavigationMesh::~NavigationMesh() {
  // The query refers to the mesh, so it goes first. Both calls accept null, which a half-built
  // mesh may hold.
  dtFreeNavMeshQuery(_query);
  dtFreeNavMesh(_mesh);
}

std::optional<NavigationMesh::Place> NavigationMesh::Nearest(const Vector3& point) const {
  if (!std::isfinite(point.x + point.y + point.z)) return std::nullopt;
  float reach = std::max(_settings.agentRadius * 2, 1.0f);
  // Half sizes, so the search goes this far both ways: with the default settings 1 sideways and
  // 1.5 up and down.
  Vector3 extents{reach, _settings.agentHeight, reach};
  dtQueryFilter filter;
  Place place{};
  _query->findNearestPoly(&point.x, &extents.x, &filter, &place.polygon, &place.point.x);
  return place.polygon ? std::optional(place) : std::nullopt;
}

const NavigationMesh::Route& NavigationMesh::FindRoute(const Place& from, const Place& to,
                                                       bool isShort) const {
  dtQueryFilter filter;
  Route& route = _route;
  route.polygons.resize(longestRoute);
  route.end = to.point;
  int count = 0;
  if (isShort) {
    _query->initSlicedFindPath(from.polygon, to.polygon, &from.point.x, &to.point.x, &filter,
                               DT_FINDPATH_ANY_ANGLE);
    _query->updateSlicedFindPath(INT_MAX, nullptr);
    _query->finalizeSlicedFindPath(route.polygons.data(), &count, longestRoute);
  } else {
    _query->findPath(from.polygon, to.polygon, &from.point.x, &to.point.x, &filter, route.polygons.data(),
                     &count, longestRoute);
  }
  route.polygons.resize(size_t(count));
  route.isComplete = count > 0 && route.polygons.back() == to.polygon;
  // The route then ends short of the target, at the point of its last polygon that is closest to
  // it. With no polygons at all, end keeps the target and isComplete is false.
  if (count > 0 && !route.isComplete)
    _query->closestPointOnPoly(route.polygons.back(), &to.point.x, &route.end.x, nullptr);
  return route;
}

const std::vector<Vector3>& NavigationMesh::FindCorners(const Vector3& from, const Vector3& to,
                                                        std::span<const uint32_t> polygons) const {
  constexpr int mostCorners = 256;
  std::vector<Vector3>& corners = _corners;
  // The start takes a place too, so at most 255 corners come back. A way with more turns ends
  // early.
  corners.resize(mostCorners);
  int count = 0;
  _query->findStraightPath(&from.x, &to.x, polygons.data(), int(polygons.size()), &corners[0].x, nullptr,
                           nullptr, &count, mostCorners);
  corners.resize(size_t(count));
  // The first one is the start.
  if (!corners.empty()) corners.erase(corners.begin());
  return corners;
}

bool NavigationMesh::IsClear(const Place& from, const Vector3& to) const {
  dtQueryFilter filter;
  // The raycast gives the part of the way up to the first wall, or a huge number if there is none.
  // A wall halfway gives 0.5, hence false; a start on no polygon gives 0, also false.
  float reached = 0;
  Vector3 normal;
  int count = 0;
  _query->raycast(from.polygon, &from.point.x, &to.x, &filter, &reached, &normal.x, nullptr, &count, 0);
  return reached >= 1;
}

}  // namespace Engine
