#pragma once

#include <memory>

#include "Builders/CustomBlock.h"
#include "EditorUI/Creators/CreatorScreen.h"
#include "Engine/Core/Task.h"
#include "Engine/Interface/Pointer.h"

namespace Kelbo {

class CurrentCustomBlock;
class CurrentGame;
class CurrentUser;
class CustomPieceLibrary;
namespace VoxelLevelEditor {
class PieceSet;
}

// Shows a block as it will stand in the level. A finger turns it.
class BlockPreview final : public Engine::Component, public Engine::DragHandler {
 public:
  Engine::Ref<Engine::RawImage> image;
  float dragSensitivity = 0.6f;  // degrees for each unit of the canvas

  void Show(const CustomBlock& block);
  void OnDrag(const Engine::Pointer& pointer) override;

 private:
  void Render();
  std::shared_ptr<VoxelLevelEditor::PieceSet> _pieceSet;
  float _pitch = 32, _yaw = -45;
};

// Paints the block that `CurrentCustomBlock` names, side by side; a new one where that
// is empty. It works on a copy, so whoever leaves in the middle changes nothing, and can go on later.
class BlockCreator final : public Engine::Component {
 public:
  using Face = CustomBlock::Face;

  BlockCreator();
  static BlockCreator& AddTo(const Engine::Ui& screen);

  // The player left without publishing.
  Engine::Event<> onLeft;
  // It is in the cloud, in the library, and among the current game's blocks.
  Engine::Event<const CustomBlockData&, const std::shared_ptr<Engine::Texture>&> onPublished;

  const std::shared_ptr<CustomBlock>& Block() const { return _block; }

  void OnFaceSelected(Face face);
  void Publish();
  void Exit();

  void OnStart() override;

 private:
  void Build(const Engine::Ui& screen);
  void Open();
  void Show(const CustomBlock& chosen, bool onCopy);
  BegunPainting Work();
  void StorePainter();
  void AddToGame();
  void ShowForm();
  Engine::Task<> DoPublish();

  std::shared_ptr<CurrentCustomBlock> _currentBlock;
  std::shared_ptr<CustomPieceLibrary> _customPieceLibrary;
  std::shared_ptr<CurrentGame> _currentGame;
  std::shared_ptr<CurrentUser> _currentUser;
  std::shared_ptr<CustomBlock> _block;
  Face _currentFace = Face::Side;

  Engine::Ref<CreatorScreen> _screen;
  Engine::Ref<GridPainter> _painter;
  Engine::Ref<BlockPreview> _blockPreview;
  PublishForm _form;
};

}  // namespace Kelbo
