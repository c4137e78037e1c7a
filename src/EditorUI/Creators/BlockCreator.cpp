#include "EditorUI/Creators/BlockCreator.h"

#include <algorithm>

#include "Builders/CustomPieceLibrary.h"
#include "Builders/Voxel/BlockPalette.h"
#include "Builders/Voxel/PieceSet.h"
#include "Database/AssetDocuments.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "EditorUI/Creators/GridPainter.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Math/Quaternion.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/Texture.h"
#include "Foundation/CreationState.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Task;
using Engine::Ui;

// ---- The preview

void BlockPreview::Show(const CustomBlock& block) {
  _pieceSet = CustomPieceLibrary::MakePieceSet(block);
  Render();
}

void BlockPreview::OnDrag(const Engine::Pointer& pointer) {
  const auto& view = Engine::RectTransform::GetOrAdd(Object());
  const auto to = view.ScreenToLocal(pointer.position),
             from = view.ScreenToLocal(pointer.position - pointer.delta);
  if (!to || !from) return;
  const Engine::Vector2 turn = (*to - *from) * dragSensitivity;
  _yaw += turn.x;
  _pitch = Engine::Clamp(_pitch - turn.y, -80, 80);
  Render();
}

void BlockPreview::Render() {
  const auto turn = Engine::Quaternion::Euler({_pitch, _yaw, 0});
  image->texture = _pieceSet->TakePhoto({turn * Engine::Vector3::Forward, 256})->texture;
}

// ---- The block

BlockCreator::BlockCreator() {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  _currentBlock = assets.Get<CurrentCustomBlock>();
  _customPieceLibrary = assets.Get<CustomPieceLibrary>();
  _currentGame = assets.Get<CurrentGame>();
  _currentUser = assets.Get<CurrentUser>();
}

static Task<bool> FetchTexture(std::shared_ptr<CustomBlock> block) {
  const auto library = StateOf<CustomPieceLibrary>();
  CustomBlockData data;
  data.author = block->author;
  block->WriteTo(data);
  const Task<> loading = library->LoadMoreBlocks({data});
  co_await loading;
  if (!library->GetCustomBlock(data.guid)->isStandIn) co_return true;
  const Task<bool> search = CustomTextureUtils::IsGone(data.guid, CustomTextureType::Block);
  const bool isGone = co_await search;
  co_return isGone;
}

void BlockCreator::OnStart() {
  _screen->onLeave.Add(*this, [this] { Exit(); });
  const auto* known = _customPieceLibrary->GetCustomBlocks().Find(_currentBlock->currentBlockGuid);
  if (!known || !(*known)->isStandIn) return Open();
  _screen->FetchAndOpen([block = *known] { return FetchTexture(block); }, [this] { Open(); }).Detach();
}

void BlockCreator::Open() {
  if (_currentBlock->currentBlockGuid.empty()) {
    _block = std::make_shared<CustomBlock>(Engine::NewGuid());
    _block->SetFace(Face::Side, *_painter->Picture());
    _currentBlock->blockData = _block;
    _blockPreview->Show(*_block);
  } else {
    Show(*_customPieceLibrary->GetCustomBlock(_currentBlock->currentBlockGuid),
         _currentBlock->shouldCloneCurrentBlock);
  }
  _screen->onPageLeft.Add(*this, [this] { StorePainter(); });
  _painter->onPainted.Add(*this, [this] { StorePainter(); });
  _screen->KeepWork(
      BegunPainting::NameOf("block", _currentBlock->currentBlockGuid, _block->guid),
      [this] { return Work(); },
      [this](const BegunPainting& begun) {
        CustomBlockData data;
        Engine::FromValue(data, begun.document);
        CustomBlock block(data.guid);
        block.Initialize(data);
        block.blockTexture = begun.picture;
        Show(block, false);
      });
}

void BlockCreator::Show(const CustomBlock& chosen, bool onCopy) {
  // Only its author may change it; everybody else paints one of their own.
  const bool isForeign = !chosen.author.empty() && chosen.author != _currentUser->user.guid;
  _block = onCopy || isForeign ? chosen.Clone() : chosen.Copy();
  _currentBlock->blockData = _block;
  _painter->ReadTexture(*_block->GetFace(_currentFace));
  _blockPreview->Show(*_block);
}

BegunPainting BlockCreator::Work() {
  _block->SetFace(_currentFace, *_painter->Picture());
  CustomBlockData data;
  data.author = _block->author;
  _block->WriteTo(data);
  return {Engine::ToValue(data), _block->Copy()->blockTexture};
}

void BlockCreator::StorePainter() {
  _block->SetFace(_currentFace, *_painter->Picture());
  _blockPreview->Show(*_block);
}

void BlockCreator::OnFaceSelected(Face face) {
  StorePainter();
  _currentFace = face;
  _painter->Clear();
  if (_block->HasFace(face))
    _painter->ReadTexture(*_block->GetFace(face));
  else
    StorePainter();
}

void BlockCreator::Exit() {
  _currentBlock->Clear();
  onLeft();
}

// ---- Saving

void BlockCreator::ShowForm() {
  _form.title->SetTextSilently(_block->title);
  _form.category->SetTextSilently(_block->category);
  _form.subcategory->SetTextSilently(_block->subcategory);
  _form.picture->texture = _blockPreview->image->texture;
}

void BlockCreator::Publish() {
  PublishForm::Save(_form, _screen->loadingUI, [this] { return DoPublish(); }).Detach();
}

Task<> BlockCreator::DoPublish() {
  _block->SetMetadata(_form.title->Text(), _form.category->Text(), _form.subcategory->Text());
  CustomBlockData data;
  data.author = _currentUser->user.guid;
  data.paintedAt = Engine::DateTime::UtcNow();
  _block->WriteTo(data);
  const auto texture = _block->blockTexture;
  const Task<> upload = CustomTextureUtils::Upload(texture, data.guid, CustomTextureType::Block);
  co_await upload;
  const Task<> write = BlocksDB::CreateOrUpdateBlockData(data);
  co_await write;
  _customPieceLibrary->AddOrUpdateLocalBlock(data, texture);
  AddToGame();
  _screen->ForgetWork();
  _currentBlock->Clear();
  onPublished(data, texture);
}

void BlockCreator::AddToGame() {
  const auto game = _currentGame->GetGameData();
  if (!game) return;
  // A game that has no palette yet gets the usual blocks first.
  VoxelLevelEditor::BlockPalette().Update();
  if (std::ranges::find(game->blocks, _block->guid) == game->blocks.end())
    game->blocks.push_back(_block->guid);
}

// ---- The screen

BlockCreator& BlockCreator::AddTo(const Ui& screen) {
  return screen.Object().AddComponentWith<BlockCreator>([&](BlockCreator& made) { made.Build(screen); });
}

void BlockCreator::Build(const Ui& screen) {
  _screen = &CreatorScreen::AddTo(screen);
  const PainterPage page = AddPainter(_screen->AddPage("Draw"), {.gridSize = CustomBlock::faceDimension,
                                                                 .defaultColor = Engine::Color::White,
                                                                 .headHeight = 148,
                                                                 .windowHeadHeight = 300});
  _painter = page.painter;

  const Ui head = page.head.AddRow().Spacing(16);
  const Ui view = head.AddPanel("Block");
  page.head.Element().onResized.Add(
      view.Element(), [view, &room = page.head.Element()] { view.Size(room.Height(), room.Height()); });
  _blockPreview = &view.Get<BlockPreview>();
  _blockPreview->image = &view.Get<Engine::RawImage>();
  const Ui faces = head.AddColumn().Spacing(8).Aligned(Engine::Align::Center).Grow().Named("Faces");
  auto& group = faces.Get<Engine::ToggleGroup>();
  const auto add = [&](const char* name, Face face) {
    Engine::Toggle& tab = faces.AddTab(name, &group, [this, face](bool isOn) {
      if (isOn && face != _currentFace) OnFaceSelected(face);
    });
    tab.SetOnSilently(face == Face::Side);
  };
  add("Side", Face::Side);
  add("Top", Face::Top);
  add("Bottom", Face::Bottom);

  _form = PublishForm::AddTo(_screen->AddPage("Save", [this] { ShowForm(); }), true, [this] { Publish(); });
}

}  // namespace Kelbo
