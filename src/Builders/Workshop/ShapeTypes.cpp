#include "Builders/Workshop/ShapeTypes.h"

#include "Builders/Meshing/MeshCache.h"
#include "Builders/Meshing/Model/Resizable.h"
#include "Builders/Workshop/ScaleConstraints.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {
namespace {

using Engine::SceneObject;
using Engine::Vector3;

class Registration {
 public:
  explicit Registration(Engine::AssetStore& assets)
      : _assets(assets), _meshCache(assets.Get<MeshCache>()), _white(std::make_shared<Engine::Material>()) {}

  // Stored models know it by its GUID, which never changes.
  template <class Primitive, class Collider>
  ShapeType& Add(const char* guid, const char* title, Vector3 defaultSize) {
    return *_assets.Declare<ShapeType>(title, [&](ShapeType& type) {
      type.guid = guid;
      type.displayName = title;
      type.defaultSize = defaultSize;
      type.model = std::make_shared<Engine::Template>(title, [*this](SceneObject& object) {
        auto& renderer = object.AddComponent<Engine::MeshRenderer>();
        renderer.materials = {_white};
        object.AddComponent<Collider>();
        object.AddComponentWith<Primitive>([&](Primitive& primitive) {
          primitive.meshFilter = &renderer;
          primitive.meshCache = _meshCache;
        });
      });
    });
  }

  // A ball keeps its mesh and is stretched.
  void AddBall(const char* guid, const char* title) {
    ShapeType& type = Add<Meshing::SimpleScale, Engine::MeshCollider>(guid, title, Vector3::One);
    type.model->builder = [build = type.model->builder, mesh = Engine::Mesh::Sphere()](SceneObject& object) {
      build(object);
      object.GetComponent<Engine::MeshRenderer>()->mesh = mesh;
      const auto& indices = mesh->subMeshes[0].indices;
      object.GetComponent<Engine::MeshCollider>()->SetMesh(mesh->positions, {indices.begin(), indices.end()});
    };
  }

 private:
  Engine::AssetStore& _assets;
  std::shared_ptr<MeshCache> _meshCache;
  std::shared_ptr<Engine::Material> _white;
};

// Round ends need an upright shape.
std::shared_ptr<ShapeScaleConstraint> NoWiderThanHigh(float depthLimit) {
  auto limit = std::make_shared<AspectLimitScale>();
  limit->aspect = {0, 1, depthLimit};
  return limit;
}

}  // namespace

void RegisterShapeTypes(Engine::AssetStore& assets) {
  using namespace Meshing;
  Registration shapes(assets);
  shapes.Add<RoundedBox, Engine::BoxCollider>("410a5927-fc02-4fc4-a4b0-29eaef382a40", "Box", Vector3::One);
  shapes.AddBall("6daddacf-893a-44f8-8457-37158f38b1f6", "Ball");
  shapes.Add<Capsule, Engine::MeshCollider>("28d1fcf3-36d9-4879-8cbd-b82461ba689e", "Pill", {0.5f, 1, 0.5f})
      .scaleConstraints = {NoWiderThanHigh(0)};
  // Its thickness is its own affair.
  shapes
      .Add<CapsuleExtruded, Engine::MeshCollider>("a380de69-5be7-4aae-94b7-1dc8357a4e26", "Slab",
                                                  {0.5f, 1, 0.25f})
      .scaleConstraints = {NoWiderThanHigh(-1)};
  auto round = std::make_shared<UniformScale>();
  round->isUniformX = round->isUniformZ = true;
  shapes.Add<Cone, Engine::MeshCollider>("bbc865c7-f00f-49c7-82d4-fb577b91094b", "Cone", Vector3::One)
      .scaleConstraints = {round};
}

}  // namespace Kelbo
