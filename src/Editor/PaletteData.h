#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Event.h"
#include "Foundation/ScriptableReference.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/LevelBuilderBase.h"

// What the next tap places.
namespace Kelbo {

class Rule;
class RuntimeLibrary;

// The game's things. The first entry is the eraser.
class EntityPaletteData final : public StatefulObject {
 public:
  using Entities = std::vector<std::shared_ptr<Entity>>;

  // An entity with none of these is not offered.
  std::vector<std::shared_ptr<Property>> requiredProperties;
  std::shared_ptr<Entity> deleteEntityPlaceholder;

  Engine::Event<> onPaletteUpdated;
  // The chosen entity is to be edited though it may have no placed instance.
  Engine::Event<> onEditEntity;

  // Made anew each time. Copies of one prototype stand together.
  Entities PossibleEntities() const;
  // -1 for none.
  int SelectedEntityIndex() const { return _selectedEntityIndex; }
  bool IsEraserSelected() const { return _selectedEntityIndex == 0; }
  bool IsEntitySelected() const { return _selectedEntityIndex > 0; }
  std::shared_ptr<Entity> SelectedEntity() const;

  // Tells the palette, also where the entity is not in it.
  void SelectEntity(const Entity& entity);
  void SelectEntity(int index);
  void EditEntity(int index);
  void Deselect() { SelectEntity(-1); }
  // Finds what was chosen in a list that has changed.
  void Refresh();

 private:
  SharedState<RuntimeLibrary> _library;
  int _selectedEntityIndex = -1;
  std::weak_ptr<Entity> _selectedEntity;
};

// The pieces of the current kind of level. There must be a current world.
class WorldPaletteData final : public StatefulObject {
 public:
  Engine::Event<> onPaletteUpdated;

  const LevelBuilderBase::PieceSets& PieceSets() const { return Builder().GetPieceSets(); }
  // -1 for none.
  int CurrentPieceSetIndex() const { return Builder().SelectedPieceIndex(); }
  std::shared_ptr<IPieceSet> CurrentPieceSet() const {
    return PieceSets().at(size_t(CurrentPieceSetIndex()));
  }
  bool IsPieceSelected() const { return CurrentPieceSetIndex() >= 0; }
  bool HasOwnBlocks() const;

  void SetPieceIndex(int index) { Builder().SelectPiece(index); }
  void Deselect() { Builder().Deselect(); }

 private:
  LevelBuilderBase& Builder() const;
  SharedState<RoomManagerReference> _roomManager;
};

// The custom rule that is open for writing.
class SelectedCustomRule final : public StatefulObject {
 public:
  Engine::Event<> onRuleSelected;

  // Null for none.
  const std::shared_ptr<Rule>& SelectedRule() const { return _selectedRule; }
  void SelectRule(std::shared_ptr<Rule> rule) {
    _selectedRule = std::move(rule);
    onRuleSelected();
  }
  void Deselect() { _selectedRule = nullptr; }

 private:
  std::shared_ptr<Rule> _selectedRule;
};

}  // namespace Kelbo
