#include "Runtime/BatchedLineRenderer.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Runtime/GameController.h"
#include "Runtime/PlayLimits.h"
#include "Runtime/WorldRay.h"

namespace Kelbo {

void BatchedLineRenderer::AddLine(const LineInfo& line) {
  if (_pendingLines.size() < PlayLimits::lines)
    _pendingLines.push_back(line);
  else if (const auto& controller = _gameController->Reference())
    controller->TellOfLimit("There are too many lines at once. Some are left out.");
}

void BatchedLineRenderer::AddLine(const WorldRay& ray) {
  AddLine({ray.ray.origin, ray.ray.At(ray.length), ray.color, ray.width});
}

void BatchedLineRenderer::Clear() {
  HideLines();
  _pendingLines.clear();
}

void BatchedLineRenderer::HideLines() {
  for (const auto& renderer : _renderers) renderer->SetEnabled(false);
}

void BatchedLineRenderer::OnLateUpdate() {
  const GameController* controller = _gameController->Reference().Get();
  if (controller && controller->GetState() == RunState::Paused) return;
  HideLines();
  for (size_t i = 0; i < _pendingLines.size(); ++i) {
    if (i == _renderers.size())
      _renderers.emplace_back(&Object().AddChild("Line").AddComponent<Engine::LineRenderer>());
    const LineInfo& line = _pendingLines[i];
    Engine::LineRenderer& renderer = *_renderers[i];
    renderer.points = {line.start, line.end};
    renderer.SetColor(line.color);
    renderer.SetWidth(line.width);
    renderer.SetEnabled(true);
  }
  _pendingLines.clear();
}

}  // namespace Kelbo
