#pragma once

#include <memory>
#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/ScriptableReference.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class LineRenderer;
}

namespace Kelbo {

class WorldRay;

// Draws the lines that rules ask for, each for one frame.
class BatchedLineRenderer final : public Engine::Component {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::Lines;
  struct LineInfo {
    Engine::Vector3 start, end;
    Engine::Color color;
    float width;
  };

  void AddLine(const LineInfo& line);
  void AddLine(const WorldRay& ray);
  void Clear();

  void OnLateUpdate() override;

 private:
  void HideLines();

  SharedState<GameControllerReference> _gameController;
  std::vector<Engine::Ref<Engine::LineRenderer>> _renderers;
  std::vector<LineInfo> _pendingLines;
};

}  // namespace Kelbo
