#pragma once

#include <memory>

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Ui;
}

namespace Kelbo {

class Entity;
class NumberParameterUI;
class PropertyExecutionOrder;
class ToggleStrip;

// Shows in which order the things of a game act, while the number is set that decides it.
class ExecutionOrderView final : public Engine::Component {
 public:
  static ExecutionOrderView& AddTo(const Engine::Ui& parent, NumberParameterUI& number);

  void UpdateContents();
  // 0 for things that have no place of their own.
  int GetEntityExecutionOrder(const Entity& entity) const;

 private:
  std::shared_ptr<PropertyExecutionOrder> _property;
  Engine::Ref<ToggleStrip> _toggleStrip;
};

}  // namespace Kelbo
