/*
 * Checks the resizable shapes from their bare meshes up to the objects made of them. The first
 * test calls GenerateMesh directly; the next two instantiate the models of registered shape types
 * and resize them through IResizable, then look at the renderer's mesh and the collider. The last
 * one covers the arithmetic of sizes alone: snapping to the grid and the rules that adjust the
 * other axes after an edit.
 */
#include <gtest/gtest.h>

#include "Builders/Meshing/Model/Resizable.h"
#include "Builders/Workshop/ScaleConstraints.h"
#include "Builders/Workshop/ShapeTypes.h"
#include "Builders/Workshop/WorkshopGrid.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"

namespace Kelbo::Meshing {
namespace {

using Engine::Mesh;
using Engine::Vector3;

TEST(ShapesTest, PrimitivesFillTheirSizeAndFaceOutwards) {
  const Engine::App app;
  const RoundedBox box;
  const Capsule capsule;
  const CapsuleExtruded slab;
  const Cone cone;
  const struct {
    const char* name;
    // Holds a reference, so the primitives above have to outlive the table.
    const Resizable& primitive;
    // These counts hold for each of the sizes below: a size moves vertices but adds none.
    size_t vertices, triangles;
  } cases[] = {{"box", box, 384, 588},
               {"capsule", capsule, 272, 416},
               {"slab", slab, 152, 296},
               {"cone", cone, 12, 18}};
  for (const auto& [name, primitive, vertices, triangles] : cases)
    for (const Vector3 size : {Vector3(1, 2, 1), Vector3(0.1f, 0.1f, 0.1f), Vector3(2, 1, 2)}) {
      SCOPED_TRACE(std::string(name) + " " + std::to_string(size.x));
      const auto mesh = primitive.GenerateMesh(size);
      ASSERT_EQ(mesh->subMeshes.size(), 1u);
      const auto& indices = mesh->subMeshes[0].indices;
      EXPECT_EQ(mesh->positions.size(), vertices);
      // Extents are half of the size, hence the doubling.
      EXPECT_EQ(indices.size(), triangles * 3);
      // A cone's ring has its corners where it can.
      EXPECT_LT(Vector3::Distance(mesh->GetBounds().extents * 2, size),
                name == std::string("cone") ? 0.2f : 1e-3f);
      for (size_t i = 0; i < indices.size(); i += 3) {
        const Vector3 a = mesh->positions[indices[i]], b = mesh->positions[indices[i + 1]],
                      c = mesh->positions[indices[i + 2]];
        // The cross product of two edges gives the side a triangle faces. The shapes lie around
        // the origin, so the direction to the triangle's middle points outwards and the two must
        // not oppose each other; the small negative bound leaves room for rounding.
        const Vector3 outward = Vector3::Cross(b - a, c - a).Normalized();
        EXPECT_GE(Vector3::Dot(outward, (a + b + c).Normalized()), -1e-3f) << i / 3;
      }
    }
}

TEST(ShapesTest, StrangeSizesBreakNothing) {
  Engine::App app;
  // Both the physics world and the shape types have to be there before a model is instantiated.
  app.AddSystem<Engine::PhysicsWorld>(app);
  RegisterShapeTypes(app.assets);
  for (const auto& type : app.assets.All<ShapeType>())
    for (const float length : {0.0f, -1.0f, std::nanf(""), std::numeric_limits<float>::infinity()}) {
      Engine::SceneObject& object = type->model->Instantiate();
      object.GetComponent<IResizable>()->SetSize({1, length, 1}, Vector3::One, "");
      const auto mesh = object.GetComponent<Engine::MeshRenderer>()->mesh;
      // One infinite or NaN coordinate spoils the sum, so a single check covers three.
      for (const Vector3& position : mesh->positions)
        EXPECT_TRUE(std::isfinite(position.x + position.y + position.z)) << type->displayName << length;
    }
}

TEST(ShapesTest, CopiesOfAShapeShareAMesh) {
  Engine::App app;
  app.AddSystem<Engine::PhysicsWorld>(app);
  RegisterShapeTypes(app.assets);
  const auto type = app.assets.Get<ShapeType>("Box");
  Engine::SceneObject& first = type->model->Instantiate();
  Engine::SceneObject& second = type->model->Instantiate();
  const auto mesh = [](Engine::SceneObject& object) {
    return object.GetComponent<Engine::MeshRenderer>()->mesh;
  };
  const auto resize = [](Engine::SceneObject& object, Vector3 size, const char* guid) {
    object.GetComponent<IResizable>()->SetSize(size, Vector3::One, guid);
  };
  resize(first, {2, 1, 1}, "shape");
  resize(second, {2, 1, 1}, "shape");
  // Compares pointers: equal GUID and equal size lead to the very same mesh, not just to an equal
  // one.
  EXPECT_EQ(mesh(first), mesh(second));
  EXPECT_EQ(first.GetComponent<Engine::BoxCollider>()->Size(), Vector3(2, 1, 1));
  // Another model may have kept an older form of the same shape.
  resize(second, {3, 1, 1}, "shape");
  EXPECT_FLOAT_EQ(mesh(second)->GetBounds().extents.x, 1.5f);
  // Still half of 2. Resizing the second object must give it another mesh rather than change the
  // shared one under the first.
  EXPECT_FLOAT_EQ(mesh(first)->GetBounds().extents.x, 1);
  resize(first, {3, 1, 1}, "");
  EXPECT_NE(mesh(first), mesh(second)) << "without a GUID it is always its own";
}

TEST(ShapesTest, SizesSnapAndKeepTheirRules) {
  // Halves go to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4.
  EXPECT_EQ(WorkshopGrid::SnapToStride(2.5f, 1), 2);
  EXPECT_EQ(WorkshopGrid::SnapToStride(3.5f, 1), 4);
  // A size of zero is raised to 0.25, so a shape cannot vanish.
  EXPECT_EQ(WorkshopGrid().SnapSize(0), 0.25f);

  AspectLimitScale tall;
  tall.aspect = {0, 1, 0};
  UniformScale round;
  round.isUniformX = round.isUniformZ = true;
  const struct {
    const ShapeScaleConstraint& rule;
    Vector3 size;
    // The axis that was changed, 0 for x and 1 for y. The rule keeps that one and adjusts others.
    int edited;
    Vector3 expected;
  } cases[] = {
      {tall, {3, 2, 1}, 0, {3, 3, 1}},  // height follows width
      {tall, {2, 1, 4}, 1, {1, 1, 2}},  // width and depth follow height
      {tall, {1, 2, 1}, 1, {1, 2, 1}}, {round, {3, 2, 1}, 0, {3, 2, 3}}, {round, {3, 5, 1}, 1, {3, 5, 1}},
  };
  for (const auto& [rule, size, edited, expected] : cases) {
    Shape shape;
    shape.size = size;
    rule.Validate(shape, edited);
    EXPECT_EQ(shape.size, expected);
  }
}

}  // namespace
}  // namespace Kelbo::Meshing
