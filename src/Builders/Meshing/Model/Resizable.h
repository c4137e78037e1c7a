#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"
#include "Runtime/ModelFactory.h"

namespace Engine {
class Mesh;
class MeshRenderer;
}  // namespace Engine

namespace Kelbo {
class MeshCache;
}

// The primitives that players build models of. Each stands on the template of a type
// of shape and makes its mesh for the size that is asked for: round edges stay round.
namespace Kelbo::Meshing {

class Resizable : public Engine::Component, public IResizable {
 public:
  // ---- Set by the template
  Engine::Ref<Engine::MeshRenderer> meshFilter;
  std::shared_ptr<MeshCache> meshCache;

  // All copies of one shape share a mesh for each size.
  void SetSize(Engine::Vector3 size, Engine::Vector3 scale, const std::string& shapeGuid) override;

  // Whether it makes a mesh of its own.
  virtual bool HasResizableMesh() const { return false; }
  // Around the origin, half the size to each side.
  virtual std::shared_ptr<Engine::Mesh> GenerateMesh(Engine::Vector3) const { return nullptr; }
  virtual void Resize(Engine::Vector3 size, Engine::Vector3 scale);

 private:
  // The object's own collider follows, if it has one.
  void UpdateColliderSize();

  Engine::Vector3 _size, _scale;  // applied last
};

class RoundedBox final : public Resizable {
 public:
  float radius = 0.1f;
  int divisions = 3;  // of each rounded edge

  bool HasResizableMesh() const override { return true; }
  std::shared_ptr<Engine::Mesh> GenerateMesh(Engine::Vector3 size) const override;
};

// Upright, with round ends.
class Capsule final : public Resizable {
 public:
  bool HasResizableMesh() const override { return true; }
  std::shared_ptr<Engine::Mesh> GenerateMesh(Engine::Vector3 size) const override;
};

// A flat slab whose outline has round ends.
class CapsuleExtruded final : public Resizable {
 public:
  bool HasResizableMesh() const override { return true; }
  std::shared_ptr<Engine::Mesh> GenerateMesh(Engine::Vector3 size) const override;
};

// As deep as it is wide.
class Cone final : public Resizable {
 public:
  int subdivisions = 10;  // points around the ground

  bool HasResizableMesh() const override { return true; }
  std::shared_ptr<Engine::Mesh> GenerateMesh(Engine::Vector3 size) const override;
};

// Keeps its mesh, which is so large, and stretches it.
class SimpleScale final : public Resizable {
 public:
  Engine::Vector3 customScale = Engine::Vector3::One;

  void Resize(Engine::Vector3 size, Engine::Vector3 scale) override;
};

}  // namespace Kelbo::Meshing
