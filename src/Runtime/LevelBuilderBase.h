#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"
#include "Foundation/CellUtils.h"
#include "Foundation/IDataProvider.h"
#include "Runtime/Entity.h"

namespace Engine {
class AudioClip;
class MeshRenderer;
class Sprite;
}  // namespace Engine

namespace Kelbo {

enum class PlaneDirection;
class ITranslationManipulator;
class LevelType;
class World;
class WorldRaycaster;
struct HorizonSettings;

// What fills a cell. A cell's type is the place of its piece set in the palette;
// type 0 is the empty cell.
class IPieceSet : public IDataProvider {
 public:
  virtual const std::string& Guid() const = 0;
  virtual const std::string& Author() const = 0;
  // When a piece is placed or removed; may be null.
  virtual std::shared_ptr<Engine::AudioClip> AudioClip() const = 0;
  // Made by a player.
  virtual bool IsCustom() const = 0;

  std::shared_ptr<Engine::Sprite> icon;  // none: a photo, taken when first asked for
};

// The first pieces of all kinds of levels, which take others away. The editor draws them.
class ErasingPieces final : public Engine::Asset {
 public:
  using StartsEmpty = void;
  std::vector<std::shared_ptr<IPieceSet>> pieces;
};

class NotImplementedError : public Engine::Error {
 public:
  NotImplementedError() : Error("This kind of level cannot do that.") {}
};

// Shows the levels of one kind and edits them. What a kind cannot do throws
// NotImplementedError. Points are on the screen, positions in the world; no
// result means that the level was missed.
class LevelBuilderBase : public Engine::Component {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::LevelRebuild;
  using PieceSets = std::vector<std::shared_ptr<IPieceSet>>;

  // ---- Set by the scene
  std::shared_ptr<LevelType> levelType;
  ManipulationType allowedManipulationTypes = ManipulationType::All;
  int maxFillBound = 50;  // cells on each axis beside the first one

  // After each rebuild.
  Engine::Event<> onRebuild;

  // ---- The level
  // Binds the world's level; shows nothing yet.
  virtual void Initialize(World& world) = 0;
  // Makes all anew and raises `onRebuild`.
  virtual void Rebuild() = 0;
  virtual void Clear() = 0;
  // The smallest box around the level, in world units.
  virtual BoundsInt Bounds() const = 0;
  // By cell type.
  virtual const PieceSets& GetPieceSets() const = 0;
  // Its place among them, which changes where friends paint blocks; -1 for none.
  int FindPiece(const IPieceSet& piece) const;
  // Cells are those of the stored level; tile (x, y) is (x, y, 0). `SetCell` says whether that has
  // changed it.
  virtual int GetCell(Engine::Vector3Int cell) const = 0;
  virtual bool SetCell(Engine::Vector3Int cell, int pieceIndex) = 0;
  // The one around the position.
  virtual Engine::Vector3Int CalculatePaintCell(Engine::Vector3 position) const = 0;
  int GetPiece(Engine::Vector3 position) const { return GetCell(CalculatePaintCell(position)); }
  bool SetPiece(Engine::Vector3 position, int pieceIndex) {
    return SetCell(CalculatePaintCell(position), pieceIndex);
  }
  // After blocks were painted or chosen. What is in hand stays so.
  virtual void UpdateCustomPieceSets() {}

  // `SetPiece` for rules, which may add only so many (PlayLimits); says whether there was room.
  bool RequestPiece(Engine::Vector3 position, int pieceIndex);

  // A level of very many corners takes several frames, and one of far more is never built whole.
  bool IsComing() const { return _isComing; }
  bool IsCutShort() const { return _isCutShort; }

  void OnLateUpdate() final {
    _isComing = false;
    ShowChanges();
  }

  // ---- Where a touch means
  // For a new instance; for one that is painted on the grid; for a piece.
  virtual std::optional<Engine::Vector3> Raycast(Engine::Vector2 point, const WorldRaycaster&) const = 0;
  virtual std::optional<Engine::Vector3> RaycastGrid(Engine::Vector2 point, const WorldRaycaster&) const = 0;
  virtual std::optional<Engine::Vector3> RaycastLevel(Engine::Vector2 point, const WorldRaycaster&) const = 0;
  virtual std::unique_ptr<ITranslationManipulator> CreateTranslationManipulator(
      const WorldRaycaster& raycaster, Instance& instance, std::vector<Engine::Ref<Instance>> otherInstances,
      bool modifyAll) = 0;

  // ---- Painting
  // Makes a hidden plane of cells, of which one has a corner there.
  using MakeGrid = std::function<Engine::MeshRenderer&(PlaneDirection direction, Engine::Vector3 corner)>;
  // For the editor, which shows them while somebody paints.
  virtual void AddGrids(const MakeGrid&) {}
  virtual bool CanFill() const { return true; }
  virtual bool CanReplace() const { return false; }
  // What grows under the finger would be climbed by a stroke that follows what it touches.
  virtual bool KeepsStrokesLevel() const { return false; }
  // Shows the grid.
  virtual void SetPaintModeActive(bool isActive) = 0;
  virtual void StartPaintingWorld(Engine::Vector2, const WorldRaycaster&) { _isPainting = true; }
  virtual void StartPaintingObjects(Engine::Vector2, const WorldRaycaster&) { _isPainting = true; }
  virtual void StopPainting() { _isPainting = false; }
  bool IsPainting() const { return _isPainting; }
  // The connected region of one type under the point; returns how many cells changed.
  virtual int Replace(Engine::Vector2, const WorldRaycaster&) { throw NotImplementedError(); }

  // -1 while nothing is selected.
  int SelectedPieceIndex() const { return _selectedPieceIndex; }
  void SelectPiece(int index) { _selectedPieceIndex = index; }
  void Deselect() { _selectedPieceIndex = -1; }
  // Aims at the cell behind the surface that was hit, not at the one before it.
  void SetRaycastInto(bool into) { _forceRaycastInto = into; }

  // ---- Filling from one corner to the other
  // All zero where the level was missed.
  Engine::Bounds GetFillPreview(Engine::Vector2 begin, Engine::Vector2 current,
                                const WorldRaycaster& raycaster) const;
  // Returns how many cells changed. One cell alone is not filled.
  int OnFillEnd(Engine::Vector2 begin, Engine::Vector2 end, const WorldRaycaster& raycaster);

 protected:
  using CellPair = std::pair<Engine::Vector3Int, Engine::Vector3Int>;
  // The lowest and the highest corner.
  virtual CellPair GetRange(Engine::Vector3Int, Engine::Vector3Int) const { throw NotImplementedError(); }
  virtual Engine::Bounds GetFillBounds(Engine::Vector3Int, Engine::Vector3Int) const {
    throw NotImplementedError();
  }
  // Writes the selected type; returns how many cells changed.
  int DoFill(const std::vector<Engine::Vector3Int>& cells);
  void NotifyRebuild() { onRebuild(); }
  // At the end of each frame, for what has changed in it.
  virtual void ShowChanges() {}
  // Another level begins.
  void ForgetRequests() { _addedPieces = 0; }

  bool _isComing = false, _isCutShort = false;
  bool _isPainting = false;
  bool _forceRaycastInto = false;
  int _selectedPieceIndex = -1;

 private:
  std::optional<CellPair> FindFillRange(Engine::Vector2 begin, Engine::Vector2 end,
                                        const WorldRaycaster& raycaster) const;

  size_t _addedPieces = 0;  // to what the level had
};

// The plane below and around a level.
class HorizonBuilder : public Engine::Component {
 public:
  Engine::Ref<Engine::MeshRenderer> renderer;

  void Clear();
  // Hidden without a material.
  void Rebuild(const HorizonSettings& settings);
};

}  // namespace Kelbo
