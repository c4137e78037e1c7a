#include "Runtime/LevelBuilderBase.h"

#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/LevelBase.h"
#include "Runtime/PlayLimits.h"
#include "Tables/MaterialData.h"

namespace Kelbo {

std::optional<LevelBuilderBase::CellPair> LevelBuilderBase::FindFillRange(
    Engine::Vector2 begin, Engine::Vector2 end, const WorldRaycaster& raycaster) const {
  const auto first = RaycastLevel(begin, raycaster);
  const auto last = RaycastLevel(end, raycaster);
  if (!first || !last) return std::nullopt;
  auto [low, high] = GetRange(CalculatePaintCell(*first), CalculatePaintCell(*last));
  // In 64 bits: cells may lie at the end of their range.
  const auto clamp = [&](int from, int to) {
    return int(std::clamp<int64_t>(to, from, int64_t(from) + maxFillBound));
  };
  return CellPair(low, {clamp(low.x, high.x), clamp(low.y, high.y), clamp(low.z, high.z)});
}

Engine::Bounds LevelBuilderBase::GetFillPreview(Engine::Vector2 begin, Engine::Vector2 current,
                                                const WorldRaycaster& raycaster) const {
  const auto range = FindFillRange(begin, current, raycaster);
  return range ? GetFillBounds(range->first, range->second) : Engine::Bounds();
}

int LevelBuilderBase::OnFillEnd(Engine::Vector2 begin, Engine::Vector2 end, const WorldRaycaster& raycaster) {
  const auto range = FindFillRange(begin, end, raycaster);
  if (!range || range->first == range->second) return 0;
  std::vector<Engine::Vector3Int> cells;
  for (Engine::Vector3Int cell : Vector3IntUtils::Range(range->first, range->second)) cells.push_back(cell);
  return DoFill(cells);
}

// ---- For rules

void LevelBuilderBase::ForgetRequests() {
  _waiting.clear();
  _addedPieces = 0;
}

int LevelBuilderBase::GetRequestedPiece(Engine::Vector3 position) const {
  const auto waiting = _waiting.empty() ? _waiting.end() : _waiting.find(CalculatePaintCell(position));
  return waiting == _waiting.end() ? GetPiece(position) : waiting->second.pieceIndex;
}

void LevelBuilderBase::RequestPiece(Engine::Vector3 position, int pieceIndex) {
  const int previous = GetRequestedPiece(position);
  const bool isNew = pieceIndex && !previous;
  if (previous == pieceIndex || (isNew && _addedPieces + _waiting.size() >= PlayLimits::addedBlocks)) return;
  const Engine::Vector3Int cell = CalculatePaintCell(position);
  if (_requestsThisFrame >= PlayLimits::blocksAFrame || _waiting.contains(cell))
    _waiting[cell] = {position, pieceIndex};
  else
    WriteRequest(position, pieceIndex);
}

void LevelBuilderBase::WriteRequest(Engine::Vector3 position, int pieceIndex) {
  ++_requestsThisFrame;
  const int previous = GetPiece(position);
  if (!SetPiece(position, pieceIndex)) return;
  if (pieceIndex && !previous) ++_addedPieces;
  if (!pieceIndex && _addedPieces) --_addedPieces;
}

void LevelBuilderBase::OnLateUpdate() {
  while (!_waiting.empty() && _requestsThisFrame < PlayLimits::blocksAFrame) {
    const Request next = _waiting.begin()->second;
    _waiting.erase(_waiting.begin());
    WriteRequest(next.position, next.pieceIndex);
  }
  _requestsThisFrame = 0;
  ShowChanges();
}

void HorizonBuilder::Clear() {
  if (renderer) renderer->SetEnabled(false);
}

void HorizonBuilder::Rebuild(const HorizonSettings& settings) {
  std::shared_ptr<Engine::Material> material = settings.horizon ? settings.horizon->material : nullptr;
  // Islands in the air would throw dark shapes on what lies far below them.
  constexpr float deep = -10;
  if (material && settings.height <= deep) {
    material = material->Copy();
    material->values.Set("_Shadows", 0.0f);
  }
  renderer->SetEnabled(material != nullptr);
  renderer->materials = {material};
  renderer->GetTransform().SetLocalPosition({0, settings.height, 0});
}

}  // namespace Kelbo
