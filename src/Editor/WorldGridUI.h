#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Interface/Pointer.h"
#include "Engine/Math/Vector2Int.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Button;
class GridLayout;
class RectTransform;
class SceneObject;
class Toggle;
class Ui;
}  // namespace Engine

namespace Kelbo {

class CaptureWorldThumbnail;
class CurrentEditorState;
class CurrentGame;
class RoomManager;
class Thumbnail;
class World;
class WorldGrid;
class WorldGridUI;
class WorldTemplate;
class WorldTemplateList;

// Its element follows the finger until it is let go, and is then back in its place.
class DragGridUIItem final : public Engine::Component,
                             public Engine::PressHandler,
                             public Engine::DragHandler {
 public:
  Engine::Ref<Engine::SceneObject> dragged;  // set by the scene
  Engine::Event<Engine::Vector2> onDropped;  // in pixels

  void OnPointerDown(const Engine::Pointer&) override;
  void OnPointerUp(const Engine::Pointer& pointer) override;
  void OnDrag(const Engine::Pointer& pointer) override;

 private:
  Engine::Vector3 _startPosition;
};

// A world on the map.
class WorldGridItem final : public Engine::Component {
 public:
  using Cell = Engine::Vector2Int;
  static WorldGridItem& AddTo(const Engine::Ui& table, WorldGridUI& grid, const World& world, bool isCurrent);

  Cell Position() const { return _position; }
  // Worlds can be opened, or deleted and dragged.
  void ToggleManipulation(bool isOn);
  void HideDeleteButton();
  // The game begins there.
  void ShowStart(bool isStart);

 private:
  Cell _position;
  Engine::Ref<Engine::Button> _button;
  Engine::Ref<Engine::SceneObject> _deleteButton, _dragButton, _start;
};

// A free cell beside a world.
class WorldGridNeighborItem final : public Engine::Component {
 public:
  using Cell = Engine::Vector2Int;
  static WorldGridNeighborItem& AddTo(const Engine::Ui& table, WorldGridUI& grid, Cell position);

  Cell Position() const { return _position; }
  void ToggleManipulation(bool isOn);

 private:
  Cell _position;
  Engine::Ref<Engine::Button> _button;
};

// The map of a game's worlds: tap one to open it, or a free cell to add one.
class WorldGridUI final : public Engine::Component {
 public:
  using Cell = Engine::Vector2Int;

  // Fills its screen; hidden until its object is switched on.
  static WorldGridUI& AddTo(const Engine::Ui& screen);

  // ---- Set by the scene
  Engine::Ref<CaptureWorldThumbnail> captureWorldThumbnail;
  Engine::Ref<RoomManager> roomManager;
  Engine::Ref<WorldGrid> worldGrid;

  Engine::Event<> onWorldSelected;
  Engine::Event<> onShow;
  Engine::Event<> onHide;

  void Rebuild();
  // The same while it is shown.
  void Refresh();
  void Clear();
  void ShowEditToggle();
  void HideEditToggle();
  void ToggleManipulation(bool isOn);
  void ToggleItemsManipulation(bool isOn);

  // ---- From its cells
  void AddWorld(Cell position);
  void ChangeToWorld(Cell position);
  // It takes all that stands in the world along.
  void AskToDelete(WorldGridItem& item);
  void DeleteGridItem(WorldGridItem& item);
  void MoveGridItem(const WorldGridItem& item, Engine::Vector2 dropPoint);

  // ---- For the list of templates, too
  // Of a copied game's worlds, and of a friend's new one, there is none before they were open here: their
  // ground stands in.
  void ShowPicture(Thumbnail& picture, const World& world) const;

  // ---- From the list of templates
  void Create(const WorldTemplate& worldTemplate);
  void CloneWorld(const World& world);

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override { onHide(); }

 private:
  void ShowStart();
  std::optional<Cell> FindDropTarget(Engine::Vector2 dropPoint) const;
  void PlaceTable();
  void AddQuestion(const Engine::Ui& frame);

  SharedState<CurrentEditorState> _editorState;
  SharedState<CurrentGame> _currentGame;
  Engine::Ref<WorldTemplateList> _templateList;
  Engine::Ref<Engine::GridLayout> _gridLayoutGroup;
  Engine::Ref<Engine::RectTransform> _view;
  Engine::Ref<Engine::SceneObject> _itemsRoot;
  Engine::Ref<Engine::Toggle> _editToggle;
  Engine::Ref<Engine::SceneObject> _question;
  Engine::Ref<WorldGridItem> _asked;  // whether to delete it
  Cell _addPosition;
  int _rows = 1;
  std::vector<Engine::Ref<WorldGridItem>> _gridItems;
  std::vector<Engine::Ref<WorldGridNeighborItem>> _neighborItems;
};

}  // namespace Kelbo
