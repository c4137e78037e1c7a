/*
 * Checks how meshes are cut, triangulated and combined. A small hand-made MeshData passes through
 * the clipper, which changes it in place, while box meshes pass through the clipping helpers and
 * the combiners. The expected counts follow from the geometry, so another input needs other
 * numbers.
 */
#include <gtest/gtest.h>

#include "Builders/Meshing/MeshClipper.h"
#include "Builders/Meshing/MeshCombiner.h"
#include "Builders/Meshing/MeshUtils.h"
#include "Engine/Core/Errors.h"
#include "Engine/Rendering/Material.h"

namespace Kelbo::Meshing {
namespace {

using Engine::Mesh;
using Engine::Vector3;

// Two squares beside each other in the plane z = 0, from x = 0 to 1 and y = 0 to 2.
MeshData TwoSquares() {
  MeshData data;
  data.vertices = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}, {0, 2, 0}, {1, 2, 0}};
  data.colors = {{0, 0, 0, 255}, {255, 0, 0, 255}, {0, 0, 0, 255}, {255, 0, 0, 255}, {}, {}};
  data.texCoords.resize(8);
  // Vertices 2 and 3 belong to both polygons, so the cut at x = 0.5 comes upon their common edge
  // twice but may add only one vertex there.
  data.subMeshes = {{{{{0, 2, 3, 1}}, {{2, 4, 5, 3}}}}};
  return data;
}

TEST(MeshClipperTest, NeighboursShareTheVerticesOfACut) {
  MeshData data = TwoSquares();
  MeshClipper().Clip(data, {Vector3::Right, Vector3(0.5f, 0, 0)});
  EXPECT_EQ(data.vertices.size(), 6u + 3) << "one for each edge that is cut";
  // Halfway between red 0 and red 255 lies 127.5, which becomes 127.
  EXPECT_EQ(data.colors[6].r, 127);
  // Until this call the three corners at x = 0 are still stored, though no polygon uses them: 9 -
  // 3 leaves 6.
  data.RemoveUnusedVertices();
  EXPECT_EQ(data.vertices.size(), 6u);
  EXPECT_EQ(data.colors.size(), 6u);
  for (const PolygonData& polygon : data.subMeshes[0].polygons) {
    ASSERT_EQ(polygon.indices.size(), 4u);
    for (uint32_t index : polygon.indices) EXPECT_GE(data.vertices.at(index).x, 0.5f);
  }
  // What lies on the plane is outside.
  MeshClipper().Clip(data, {Vector3::Forward, Vector3()});
  EXPECT_TRUE(data.subMeshes[0].polygons[0].indices.empty());
}

TEST(MeshClipperTest, PolygonsBecomeFans) {
  std::vector<uint32_t> triangles;
  PolygonData{{4, 5, 6, 7, 8}}.Triangulate(triangles);
  // Five corners give three triangles around corner 4, the last one first.
  EXPECT_EQ(triangles, (std::vector<uint32_t>{4, 7, 8, 4, 6, 7, 4, 5, 6}));
  // Two corners make no triangle, and the nine indices from before stay.
  PolygonData{{1, 2}}.Triangulate(triangles);
  EXPECT_EQ(triangles.size(), 9u);
}

TEST(MeshUtilsTest, BoxesCutWithOrWithoutHeight) {
  const auto mesh = Mesh::Box();
  const Vector3 low(0, 0, 0), high(0.25f, 0.25f, 0.25f);
  EXPECT_TRUE(MeshUtils::Clip(*mesh, low, high)->positions.empty()) << "the surface lies outside";
  // Height does not count here, so the column keeps the box's y range from -0.5 to 0.5.
  const auto column = MeshUtils::ClipTopDown(*mesh, low, high);
  EXPECT_EQ(column->GetBounds(), Engine::Bounds::FromMinMax({0, -0.5f, 0}, {0.25f, 0.5f, 0.25f}));
  Mesh lines;
  lines.subMeshes = {{{}, Engine::Topology::Lines}};
  EXPECT_THROW(MeshUtils::CreateMeshDataFromMesh(lines), Engine::ArgumentError);
}

TEST(MeshCombinerTest, EachMaterialGetsASubMesh) {
  auto a = std::make_shared<Engine::Material>(), b = std::make_shared<Engine::Material>();
  a->name = "A";
  b->name = "B";
  const auto box = Mesh::Box();
  const auto move = Engine::Matrix4::TRS({10, 0, 0}, {}, Vector3::One);
  MeshCombiner combiner;
  combiner.Add(*box, {}, {b});
  combiner.Add(*box, move, {a});
  combiner.Add(*box, move, {b});
  Mesh combined;
  // The result names a before b although b was added first. Sub-mesh 0 then holds one box and
  // sub-mesh 1 two.
  EXPECT_EQ(combiner.Combine(combined, true), (MeshCombiner::Materials{a, b}));
  ASSERT_EQ(combined.subMeshes.size(), 2u);
  EXPECT_EQ(combined.subMeshes[1].indices.size(), 2 * combined.subMeshes[0].indices.size());
  EXPECT_FLOAT_EQ(combined.GetBounds().Max().x, 10.5f);
  EXPECT_TRUE(combiner.Combine(combined, true).empty()) << "it starts anew";
  EXPECT_THROW(combiner.Add(*box, {}, {}), Engine::IndexError);

  CollisionMeshCombiner colliders;
  colliders.Add(*box, {});
  colliders.Add(*box, move);
  colliders.Combine(combined, true);
  EXPECT_EQ(combined.subMeshes.size(), 1u);
  EXPECT_EQ(combined.positions.size(), 2 * box->positions.size());
}

}  // namespace
}  // namespace Kelbo::Meshing
