/*
 * Tests meshes from their triangles up to what is drawn of them: the winding and size of the
 * built-in shapes, joining, the choice of a simpler mesh, checks on the lists, and bending by
 * bones. Most of it works on the mesh data alone; where transforms or the render world take part,
 * an App comes first. One further test checks that a grading table offers a matrix just when the
 * settings can be written as one.
 */
#include <gtest/gtest.h>

#include "Engine/Core/App.h"
#include "Engine/Core/Errors.h"
#include "Engine/Rendering/DrawList.h"
#include "Engine/Rendering/Grading.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

// How many triangles run clockwise for whoever looks at them from outside.
int CountOutward(const Mesh& mesh) {
  // The sum of the corners points from the origin to the triangle's middle, so this works for
  // shapes that bulge around the origin. The small tolerance also lets triangles without area
  // pass, whose cross product is zero.
  int count = 0;
  for (const SubMesh& subMesh : mesh.subMeshes)
    for (size_t i = 0; i < subMesh.indices.size(); i += 3) {
      const Vector3 a = mesh.positions[subMesh.indices[i]], b = mesh.positions[subMesh.indices[i + 1]],
                    c = mesh.positions[subMesh.indices[i + 2]];
      const Vector3 normal = Vector3::Cross(b - a, c - a);
      count += Vector3::Dot(normal, a + b + c) >= -1e-6f &&
               Vector3::Dot(normal, mesh.normals[subMesh.indices[i]]) >= -1e-6f;
    }
  return count;
}

TEST(MeshTest, ShapesFaceOutwardsAndHaveSizeOne) {
  for (const auto& mesh :
       {Mesh::Box(), Mesh::Sphere(), Mesh::Cylinder(), Mesh::RoundedBox(Vector3::One, 0.2f)}) {
    EXPECT_EQ(CountOutward(*mesh), int(mesh->subMeshes[0].indices.size() / 3));
    EXPECT_TRUE(Approximately(mesh->GetBounds().Size(), Vector3::One));
  }
}

TEST(MeshTest, CombineMovesMirrorsAndFillsWhatIsMissing) {
  const auto box = Mesh::Box();
  Mesh plain;
  // Wound so that the face looks up: (0, 0, 1) x (1, 0, 0) = (0, 1, 0). It has no normals and no
  // texture coordinates, which Combine must supply.
  plain.positions = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}};
  plain.subMeshes = {{{0, 1, 2}}};
  plain.colors = {{9, 9, 9, 255}, {9, 9, 9, 255}, {9, 9, 9, 255}};
  // Takes the box from -0.5..0.5 to 4.5..5.5 in x and to -1..1 in y. Together with the plain
  // triangle, which reaches 1 in x and z, that gives the bounds expected below.
  const Matrix4 mirror = Matrix4::TRS({5, 0, 0}, Quaternion::Identity, {-1, 2, 1});

  Mesh combined;
  combined.Combine(std::vector<Mesh::Part>{{box.get(), 0, mirror}, {&plain, 0, Matrix4::Identity}}, true,
                   true);
  ASSERT_EQ(combined.subMeshes.size(), 1u);
  EXPECT_EQ(combined.GetBounds(), Bounds::FromMinMax({0, -1, -0.5f}, {5.5f, 1, 1}));
  EXPECT_EQ(combined.normals.back(), Vector3::Up) << "the normal of its face";
  EXPECT_EQ(combined.colors.front(), (Color32{255, 255, 255, 255}));
  EXPECT_EQ(combined.texCoords[0].size(), combined.positions.size());
  // The mirrored box still shows its outside.
  for (size_t i = 0; i < 36; i += 3) {
    // A mirroring matrix turns the winding round, so Combine has to swap corners or the box would
    // show its inside. The box came first, so its 12 triangles are the first 36 indices.
    const auto& indices = combined.subMeshes[0].indices;
    const Vector3 a = combined.positions[indices[i]];
    const Vector3 normal =
        Vector3::Cross(combined.positions[indices[i + 1]] - a, combined.positions[indices[i + 2]] - a);
    EXPECT_GT(Vector3::Dot(normal, combined.normals[indices[i]]), 0);
  }

  // Combining again replaces the old contents: two submeshes are left, not three.
  combined.Combine(std::vector<Mesh::Part>{{box.get()}, {&plain}}, false, false);
  EXPECT_EQ(combined.subMeshes.size(), 2u);
}

TEST(MeshTest, PlainOnesShowFromAfarAndThrowShadows) {
  App app;
  const auto fine = Mesh::RoundedBox(Vector3::One, 0.05f);
  fine->plain = Mesh::Box();
  const auto joined = std::make_shared<Mesh>();
  // The quad's pointer is a temporary that lives until the end of this statement, long enough for
  // Combine to read the mesh.
  joined->Combine(std::vector<Mesh::Part>{{fine.get()}, {Mesh::Quad().get()}}, true, true);
  ASSERT_TRUE(joined->plain);
  // The plain box gives 36 indices, and the quad adds its own 6.
  EXPECT_EQ(joined->plain->subMeshes[0].indices.size(), 36u + 6);

  auto& object = app.scenes.Active().Create("box");
  auto& renderer = object.AddComponent<MeshRenderer>();
  renderer.mesh = fine;
  renderer.materials = {std::make_shared<Material>()};
  const RenderView view(Matrix4::Identity, Matrix4::Perspective(60, 1, 0.1f, 1000), 720, false);
  const auto& world = RenderWorld::Get();
  DrawList list;
  // Moves and scales the one object, collects anew and returns the mesh that was picked for it.
  const auto shownAt = [&](float distance, float size) {
    object.transform.SetLocalPosition({0, 0, distance});
    object.transform.SetLocalScale(Vector3::One * size);
    list.Collect(world, view, world.Visuals());
    return list.Opaque().at(0).mesh;
  };
  EXPECT_EQ(shownAt(5, 1), fine.get());
  EXPECT_EQ(shownAt(50, 1), fine->plain.get());
  // Size 10 at distance 50 looks as large as size 1 at distance 5, so the choice is the same.
  EXPECT_EQ(shownAt(50, 10), fine.get()) << "its details are as large as it is";
  // The object still stands where the view gets the fine mesh, yet its shadow is thrown by the
  // plain one.
  list.CollectCasters(view, world.Visuals());
  EXPECT_EQ(list.Opaque().at(0).mesh, fine->plain.get());
}

TEST(GradingTest, AMatrixStandsForATableThatItEquals) {
  App app;
  RenderWorld& world = RenderWorld::Get();
  GradingTable table;
  table.Update(world);
  EXPECT_TRUE(table.IsNeutral());
  world.grading.adjusts = true;
  world.grading.saturation = -40;
  world.grading.filter = {0.5f, 0.6f, 0.95f};
  EXPECT_TRUE(table.Update(world));
  ASSERT_TRUE(table.matrix);
  const Vector3 color = table.matrix->MultiplyPoint({0.8f, 0.3f, 0.1f});
  const Color wanted = Grade(world, {0.8f, 0.3f, 0.1f});
  EXPECT_TRUE(Approximately(color, {wanted.r, wanted.g, wanted.b}));
  // No matrix turns hues and cuts off colours on the way.
  world.grading.hueShift = 60;
  world.grading.contrast = 50;
  // The matrix of the earlier settings must go too, or colours would still be graded by it.
  EXPECT_TRUE(table.Update(world));
  EXPECT_FALSE(table.matrix);
}

TEST(MeshTest, RefusesListsThatDoNotFit) {
  Mesh mesh;
  mesh.positions = {{0, 0, 0}, {0, 1, 0}};
  // Index 2 points past the two positions.
  mesh.subMeshes = {{{0, 1, 2}}};
  EXPECT_THROW(mesh.Apply(), IndexError);
  // Without submeshes, the single normal for two positions is what is left to refuse.
  mesh.subMeshes.clear();
  mesh.normals = {Vector3::Up};
  EXPECT_THROW(mesh.Apply(), IndexError);
}

TEST(MeshTest, BonesBendTheMesh) {
  App app;
  Scene& scene = app.scenes.Active();
  SceneObject& body = scene.Create("Body");
  body.transform.SetPosition({10, 0, 0});
  SceneObject& arm = body.AddChild("Arm");
  arm.transform.SetLocalPosition({1, 0, 0});
  auto& shown = body.AddComponent<SkinnedMeshRenderer>();
  shown.mesh = std::make_shared<Mesh>();
  shown.mesh->positions = {{0, 0, 0}, {2, 0, 0}, {2, 0, 0}};
  // The second corner hangs on the arm alone, the third half on the body and half on the arm.
  shown.mesh->boneWeights = {{}, {{1}, {1}}, {{0, 1}, {0.5f, 0.5f}}};
  shown.bones = {&body, &arm};
  // A bind pose takes a point from the mesh into the bone's space as they stand now, so this must
  // come before the arm turns. For the arm, (2, 0, 0) becomes (1, 0, 0).
  for (const auto& bone : shown.bones)
    shown.mesh->bindPoses.push_back(bone->transform.WorldToLocal() * body.transform.LocalToWorld());
  shown.mesh->Apply();
  EXPECT_TRUE(Approximately(shown.ShownMesh()->positions[1], {2, 0, 0})) << "as it was made";
  // The turn takes (1, 0, 0) to (0, 1, 0) in the arm's space, which is (1, 1, 0) in the body's.
  // The third corner lands halfway between that and (2, 0, 0).
  arm.transform.SetLocalEuler({0, 0, 90});
  EXPECT_TRUE(Approximately(shown.ShownMesh()->positions[1], {1, 1, 0}));
  EXPECT_TRUE(Approximately(shown.ShownMesh()->positions[2], {1.5f, 0.5f, 0}));
  // The bent corners reach 1.5 in x and 1 in y, and the body stands at x = 10.
  EXPECT_TRUE(Approximately(shown.WorldBounds().Max(), {11.5f, 1, 0}));
}

}  // namespace
}  // namespace Engine
