#pragma once

#include <array>
#include <functional>
#include <string>

#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class TextField;
class Ui;
}  // namespace Engine

namespace Kelbo {

// Three numbers that are typed.
class VectorInput final : public Engine::Component {
 public:
  // ---- Set by the scene: x, y and z
  std::array<Engine::Ref<Engine::TextField>, 3> fields;

  // With the whole vector, whenever one of the fields changes.
  std::function<void(Engine::Vector3)> onUpdated;

  static VectorInput& AddTo(const Engine::Ui& parent);

  // Silent.
  void SetVector(Engine::Vector3 vector);
  Engine::Vector3 GetVector() const { return _vector; }

  void OnCreated() override;

 private:
  void UpdateText() const;
  void OnTyped(size_t axis, const std::string& text);

  Engine::Vector3 _vector;
};

}  // namespace Kelbo
