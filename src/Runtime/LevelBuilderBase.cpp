#include "Runtime/LevelBuilderBase.h"

#include <algorithm>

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

int LevelBuilderBase::FindPiece(const IPieceSet& piece) const {
  const PieceSets& all = GetPieceSets();
  const auto found = std::ranges::find_if(all, [&](const auto& each) {
    return each.get() == &piece || (!piece.Guid().empty() && each->Guid() == piece.Guid());
  });
  return found == all.end() ? -1 : int(found - all.begin());
}

int LevelBuilderBase::DoFill(const std::vector<Engine::Vector3Int>& cells) {
  if (_selectedPieceIndex < 0) return 0;
  return int(std::ranges::count_if(
      cells, [this](const Engine::Vector3Int& cell) { return SetCell(cell, _selectedPieceIndex); }));
}

bool LevelBuilderBase::RequestPiece(Engine::Vector3 position, int pieceIndex) {
  const bool isNew = pieceIndex && !GetPiece(position);
  if (isNew && _addedPieces >= PlayLimits::addedBlocks) return false;
  if (!SetPiece(position, pieceIndex)) return true;
  if (isNew) ++_addedPieces;
  if (!pieceIndex && _addedPieces) --_addedPieces;
  return true;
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
