#include "Editor/WorldGridUI.h"

#include <algorithm>

#include "Database/CurrentGame.h"
#include "Editor/EditorState.h"
#include "Editor/ScreenshotCapture.h"
#include "Editor/WorldGrid.h"
#include "Editor/WorldTemplateList.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Mask.h"
#include "Engine/Text/Format.h"
#include "Foundation/OpenPanels.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RoomManager.h"
#include "Widgets/IconNames.h"
#include "Widgets/Kit.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {

using Engine::RectTransform;
using Engine::Ui;
using Engine::Vector2;

namespace {

constexpr float spacing = 8;
// Two buttons fit in the corners of the smallest.
constexpr float smallestCell = 104, largestCell = 132;

}  // namespace

// ---- DragGridUIItem

void DragGridUIItem::OnPointerDown(const Engine::Pointer&) { _startPosition = dragged->transform.Position(); }

void DragGridUIItem::OnDrag(const Engine::Pointer& pointer) {
  dragged->transform.SetPosition({pointer.position.x, pointer.position.y, _startPosition.z});
}

void DragGridUIItem::OnPointerUp(const Engine::Pointer& pointer) {
  dragged->transform.SetPosition(_startPosition);
  onDropped(pointer.position);
}

// ---- WorldGridItem

WorldGridItem& WorldGridItem::AddTo(const Ui& table, WorldGridUI& grid, const World& world, bool isCurrent) {
  const Engine::InterfaceTheme& theme = Engine::InterfaceTheme::Get();
  const Ui cell = table.AddPanel("World");
  auto& item = cell.Get<WorldGridItem>();
  item._position = world.Position();

  const Ui face = cell.AddRowButton([&grid, position = item._position] { grid.ChangeToWorld(position); });
  face.Fill().Background(theme.field, theme.radius);
  item._button = face.Object().GetInChildren<Engine::Button>(true);
  Thumbnail& picture = Thumbnail::AddTo(face, {smallestCell, smallestCell});
  Ui(picture).Fill(4);
  grid.ShowPicture(picture, world);
  if (isCurrent) {
    const Ui frame = cell.AddPanel("Highlight").Background(Engine::Color::Clear, theme.radius);
    auto& border = frame.Get<Engine::Image>();
    border.catchesPointers = false;
    border.borderWidth = 4;
    border.borderColor = theme.accent;
  }
  Engine::Label& caption = cell.AddSmallText(Engine::Format("{0}, {1}", item._position.x, item._position.y));
  caption.SetAlign(Engine::TextAlign::Right);
  Ui(caption).Size(44, 16).At({1, 0}, {-10, 8});

  const Ui start = cell.AddRow().Padding({8, 3}).Named("Start").Background(theme.play, 11);
  start.Get<Engine::Image>().catchesPointers = false;
  start.AddSmallText("Start").color = theme.onAccent;
  item._start = &start.FitContents(true, true).At({0, 1}, {8, -8}).Hidden().Object();

  Engine::Button& remove = cell.AddIconButton(
      "trash", [&grid, &item] { grid.AskToDelete(item); }, Engine::ButtonLook::Danger);
  IconName::Set(remove, "Delete this world");
  item._deleteButton = &Ui(remove).At({1, 1}).Hidden().Object();
  const Ui handle(Kit::AddGlassButton(cell, "move", {}));
  IconName::Set(handle.Get<Engine::Button>(), "Pull it to another place");
  item._dragButton = &handle.At({0, 0}).Hidden().Object();
  auto& drag = handle.Get<DragGridUIItem>();
  drag.dragged = &cell.Object();
  drag.onDropped.Add([&grid, &item](Vector2 point) { grid.MoveGridItem(item, point); });
  return item;
}

void WorldGridItem::ToggleManipulation(bool isOn) {
  _button->SetEnabled(!isOn);
  _deleteButton->SetActive(isOn);
  _dragButton->SetActive(isOn);
}

void WorldGridItem::HideDeleteButton() { _deleteButton->SetActive(false); }
void WorldGridItem::ShowStart(bool isStart) { _start->SetActive(isStart); }

// ---- WorldGridNeighborItem

WorldGridNeighborItem& WorldGridNeighborItem::AddTo(const Ui& table, WorldGridUI& grid, Cell position) {
  const Engine::InterfaceTheme& theme = Engine::InterfaceTheme::Get();
  const Ui cell = table.AddPanel("Free");
  auto& item = cell.Get<WorldGridNeighborItem>();
  item._position = position;
  Engine::Button& button = cell.AddIconButton("plus", [&grid, position] { grid.AddWorld(position); });
  Ui(button).Fill().Background(theme.paleAccent, theme.radius);
  IconName::Set(button, "A new world", "Tap \"Change\" again, then you can add worlds.");
  item._button = &button;
  return item;
}

void WorldGridNeighborItem::ToggleManipulation(bool isOn) { _button->SetInteractable(isOn); }

// ---- WorldGridUI

WorldGridUI& WorldGridUI::AddTo(const Ui& screen) {
  const Ui frame = screen.AddPanel("Worlds").Hidden();
  auto& map = frame.Get<WorldGridUI>();
  const Ui page =
      frame.AddColumn().Spacing(0).Background(Engine::InterfaceTheme::Get().background).Named("Page");
  const Ui bar = Kit::AddTopBar(page, "Worlds", [&map] { map.Object().SetActive(false); });
  map._editToggle = &bar.AddTab("Change", nullptr, [&map](bool isOn) { map.ToggleManipulation(isOn); });
  Ui(*map._editToggle).Width(104);

  // Large games go beyond the screen in both directions.
  const Ui content = page.AddScrollColumn().FitContents(true, true);
  content.GetScrollView().horizontal = true;
  content.Element().SetAnchors({0, 1});
  content.Element().SetPivot({0, 1});
  map._view = RectTransform::Of(content.GetScrollView().Object());
  const Ui table = content.AddGrid({smallestCell, smallestCell}, 1);
  map._itemsRoot = &table.Object();
  map._gridLayoutGroup = &table.Get<Engine::GridLayout>();
  map._gridLayoutGroup->spacing = {spacing, spacing};
  map._templateList = &WorldTemplateList::AddTo(frame, map);
  map.AddQuestion(frame);
  return map;
}

void WorldGridUI::AddQuestion(const Ui& frame) {
  const Ui card = frame.AddDialog();
  _question = card.Object().Parent();
  _question->SetActive(false);
  Cover::AddTo(*_question, [this] { _question->SetActive(false); });
  card.AddTitle("Delete this world?");
  card.AddText("All that stands in it goes, too. Nobody can bring it back.");
  card.AddButton("Keep it", [this] { _question->SetActive(false); });
  card.AddButton(
      "Yes, delete",
      [this] {
        _question->SetActive(false);
        if (_asked) DeleteGridItem(*_asked);
      },
      Engine::ButtonLook::Danger);
}

void WorldGridUI::AskToDelete(WorldGridItem& item) {
  _asked = &item;
  _question->SetActive(true);
}

void WorldGridUI::OnCreated() {
  _view->onResized.Add(*this, [this] { PlaceTable(); });
}

void WorldGridUI::OnEnabled() {
  captureWorldThumbnail->Capture();
  _editorState->SetFocusState(EntityFocusMode::Popup, EntityHighlightMode::None);
  _editToggle->SetOnSilently(false);
  _templateList->Object().SetActive(false);
  _question->SetActive(false);
  Rebuild();
  onShow();
}

void WorldGridUI::Clear() {
  _gridItems.clear();
  _neighborItems.clear();
  _itemsRoot->DestroyChildren();
}

void WorldGridUI::Rebuild() {
  Clear();
  ShowEditToggle();
  // The middle always shows, and a cell more on each side.
  Cell low, high;
  for (const auto& world : roomManager->GetWorlds()) {
    const Cell position = world->Position();
    low = {std::min(low.x, position.x), std::min(low.y, position.y)};
    high = {std::max(high.x, position.x), std::max(high.y, position.y)};
  }
  low -= Cell::One;
  high += Cell::One;
  _gridLayoutGroup->columns = high.x - low.x + 1;
  _rows = high.y - low.y + 1;
  const Ui table(*_itemsRoot);
  // Layouts begin above, where what lies further ahead belongs.
  for (int y = high.y; y >= low.y; --y)
    for (int x = low.x; x <= high.x; ++x) {
      const Cell cell(x, y);
      if (const auto world = worldGrid->GetWorld(cell))
        _gridItems.emplace_back(
            &WorldGridItem::AddTo(table, *this, *world, world == roomManager->CurrentWorld()));
      else if (!worldGrid->GetNeighbors(cell).empty())
        _neighborItems.emplace_back(&WorldGridNeighborItem::AddTo(table, *this, cell));
      else
        table.AddPanel("Empty");
    }
  ShowStart();
  PlaceTable();
}

void WorldGridUI::Refresh() {
  const std::optional asked = _asked ? std::optional(_asked->Position()) : std::nullopt;
  Rebuild();
  for (const auto& item : _gridItems)
    if (item->Position() == asked) _asked = item;
  if (_editToggle->IsOn() && _gridItems.size() > 1) ToggleItemsManipulation(true);
}

// Of one world alone it goes without saying.
void WorldGridUI::ShowStart() {
  const auto first = roomManager->GetFirstWorld();
  for (const auto& item : _gridItems)
    item->ShowStart(_gridItems.size() > 1 && item->Position() == first->Position());
}

// As large as fits, and in the middle.
void WorldGridUI::PlaceTable() {
  const int columns = _gridLayoutGroup->columns;
  const float room = _view->Width() - 2 * Engine::InterfaceTheme::Get().padding + spacing;
  const float side = Engine::Clamp(room / float(columns) - spacing, smallestCell, largestCell);
  _gridLayoutGroup->cellSize = {side, side};
  const Vector2 size = Vector2(float(columns), float(_rows)) * (side + spacing) - Vector2(spacing, spacing);
  const Vector2 margin =
      Vector2::Max((_view->Size() - size) / 2, Vector2::One * Engine::InterfaceTheme::Get().padding);
  _gridLayoutGroup->padding = {margin.x, margin.y};
  _gridLayoutGroup->MarkChanged();
}

void WorldGridUI::ShowPicture(Thumbnail& picture, const World& world) const {
  picture.type = ThumbnailType::Room;
  picture.gameGuid = _currentGame->Guid();
  picture.assetGuid = world.Guid();
  picture.onLoadFailed = [camera = captureWorldThumbnail, &picture, level = world.Level()] {
    if (const auto ground = camera->CaptureLevel(level)) picture.LoadTexture(ground, ThumbnailType::Room);
  };
}

// ---- Changing the map

void WorldGridUI::ShowEditToggle() { _editToggle->Object().SetActive(roomManager->GetWorlds().size() > 1); }
void WorldGridUI::HideEditToggle() { _editToggle->Object().SetActive(false); }

void WorldGridUI::ToggleManipulation(bool isOn) {
  ToggleItemsManipulation(isOn);
  if (!isOn) Rebuild();
}

void WorldGridUI::ToggleItemsManipulation(bool isOn) {
  for (const auto& item : _gridItems) item->ToggleManipulation(isOn);
  for (const auto& item : _neighborItems) item->ToggleManipulation(!isOn);
}

void WorldGridUI::DeleteGridItem(WorldGridItem& item) {
  const Cell position = item.Position();
  if (!worldGrid->RemoveWorld(position)) return;
  std::erase(_gridItems, &item);
  if (_gridItems.size() == 1) _gridItems.front()->HideDeleteButton();
  const int place = item.Object().SiblingIndex();
  item.Object().Destroy();
  auto& free = WorldGridNeighborItem::AddTo(Ui(*_itemsRoot), *this, position);
  free.Object().SetSiblingIndex(place);
  free.ToggleManipulation(false);
  _neighborItems.emplace_back(&free);
  ShowStart();
}

std::optional<WorldGridUI::Cell> WorldGridUI::FindDropTarget(Vector2 dropPoint) const {
  // Half a cell, in pixels.
  const float swapThreshold = _gridLayoutGroup->cellSize.x / 2 * _view->GetCanvas()->Root().ScaleFactor();
  std::optional<Cell> target;
  const auto look = [&](const auto& items) {
    for (const auto& item : items)
      if ((RectTransform::Of(item->Object())->ScreenCenter() - dropPoint).Length() < swapThreshold) {
        target = item->Position();
        return;
      }
  };
  look(_gridItems);
  look(_neighborItems);
  return target;
}

void WorldGridUI::MoveGridItem(const WorldGridItem& item, Vector2 dropPoint) {
  const auto target = FindDropTarget(dropPoint);
  if (!target || !worldGrid->MoveWorld(item.Position(), *target, true)) return;
  Rebuild();
  if (roomManager->GetWorlds().size() > 1) ToggleItemsManipulation(true);
}

// ---- Opening and adding

void WorldGridUI::ChangeToWorld(Cell position) {
  worldGrid->ChangeToWorld(position);
  _templateList->Hide();
  Clear();
  roomManager->ToggleShadows(false);
  onWorldSelected();
}

void WorldGridUI::AddWorld(Cell position) {
  _addPosition = position;
  _templateList->Show(roomManager->GetWorlds());
  HideEditToggle();
}

void WorldGridUI::Create(const WorldTemplate& worldTemplate) {
  _templateList->Hide();
  worldGrid->AddWorld(_addPosition, worldTemplate);
  ChangeToWorld(_addPosition);
}

void WorldGridUI::CloneWorld(const World& world) {
  _templateList->Hide();
  worldGrid->CloneWorld(_addPosition, world);
  ChangeToWorld(_addPosition);
}

}  // namespace Kelbo
