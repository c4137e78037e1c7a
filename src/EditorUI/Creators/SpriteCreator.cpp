#include "EditorUI/Creators/SpriteCreator.h"

#include "Behaviours/SpriteNames.h"
#include "Content/CustomSprite.h"
#include "Content/SpritePlayer.h"
#include "Database/AssetDocuments.h"
#include "Database/CurrentUser.h"
#include "EditorUI/Creators/GridPainter.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Rendering/Texture.h"
#include "Foundation/CreationState.h"
#include "Widgets/Kit.h"
#include "Widgets/StripItems.h"
#include "Widgets/ToggleStrip.h"

namespace Kelbo {

using Engine::Align;
using Engine::Task;
using Engine::Ui;

static constexpr int NewFrameSize = 16;

SpriteCreator::SpriteCreator() {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  _currentSprite = assets.Get<CurrentCustomSprite>();
  _customSpriteLibrary = assets.Get<CustomSpriteLibrary>();
  _currentUser = assets.Get<CurrentUser>();
}

// ---- The sprite

static Task<bool> FetchSheet(CustomSpriteData data) {
  const auto library = StateOf<CustomSpriteLibrary>();
  const Task<> loading = library->LoadSprites({data});
  co_await loading;
  if (library->GetCustomSprite(data.guid)->spriteSheet) co_return true;
  const Task<bool> search = CustomTextureUtils::IsGone(data.guid, CustomTextureType::Sprite);
  const bool isGone = co_await search;
  co_return isGone;
}

void SpriteCreator::OnStart() {
  _screen->onLeave.Add(*this, [this] { Exit(); });
  const auto known = _customSpriteLibrary->GetCustomSprite(_currentSprite->currentSpriteGuid);
  if (!known || known->spriteSheet) return Open();
  _screen->FetchAndOpen([data = known->data] { return FetchSheet(data); }, [this] { Open(); }).Detach();
}

void SpriteCreator::Open() {
  Show(*ChosenSprite());
  _painter->onFrameNeeded.Add(*this, [this](int frame) { ChangeFrame(frame - _currentFrame); });
  _screen->onPageLeft.Add(*this, [this] { StorePainter(); });
  _screen->KeepWork(
      BegunPainting::NameOf("sprite", _currentSprite->currentSpriteGuid, _sprite->data.guid),
      [this] { return Work(); },
      [this](const BegunPainting& begun) {
        CustomSprite sprite({}, begun.picture);
        Engine::FromValue(sprite.data, begun.document);
        Show(sprite);
      });
}

std::shared_ptr<const CustomSprite> SpriteCreator::ChosenSprite() const {
  const std::string& guid = _currentSprite->currentSpriteGuid;
  const auto chosen =
      _currentSprite->spriteData ? _currentSprite->spriteData : _customSpriteLibrary->GetCustomSprite(guid);
  return guid.empty() || !chosen ? CustomSprite::Create(_painter->Size()) : chosen;
}

void SpriteCreator::Show(const CustomSprite& chosen) {
  // Only its author may change it; everybody else paints one of their own.
  const bool isForeign = !chosen.data.author.empty() && chosen.data.author != _currentUser->user.guid;
  _sprite = isForeign ? chosen.Clone() : chosen.Copy();
  _sprite->RepairSheet(NewFrameSize);
  _currentSprite->spriteData = _sprite;
  _painter->ClearAndSetSize(_sprite->FrameSize());
  LoadFrame(0);
}

BegunPainting SpriteCreator::Work() {
  StorePainter();
  return {Engine::ToValue(_sprite->data), _sprite->Copy()->spriteSheet};
}

void SpriteCreator::Exit() {
  _currentSprite->Clear();
  onLeft();
}

// ---- Its pictures

void SpriteCreator::StorePainter() { _sprite->SetFrame(_currentFrame, *_painter->Picture()); }

void SpriteCreator::LoadFrame(int index) {
  _currentFrame = index;
  _currentFrameText->SetText(std::to_string(index));
  _painter->ReadTexture(*_sprite->GetFrame(index), index);
  const bool hasRoom = _sprite->TotalFrames() < maxFrames;
  _addButton->SetInteractable(hasRoom);
  _copyButton->SetInteractable(hasRoom);
}

void SpriteCreator::ChangeFrame(int step) {
  StorePainter();
  const int count = _sprite->TotalFrames();
  LoadFrame((_currentFrame + step + count) % count);
}

void SpriteCreator::AddFrame(bool copyPrevious) {
  StorePainter();
  _sprite->AddFrame();
  if (!copyPrevious) _painter->Clear();
  _currentFrame = _sprite->TotalFrames() - 1;
  StorePainter();
  LoadFrame(_currentFrame);
}

void SpriteCreator::ResizeFrames(bool isUp) {
  StorePainter();
  _sprite->ResizeFrames(isUp ? _painter->Size() * 2 : _painter->Size() / 2);
  _painter->ClearAndSetSize(_sprite->FrameSize());
  LoadFrame(_currentFrame);
}

void SpriteCreator::OverrideSpriteSheet(std::shared_ptr<Engine::Texture> texture, int frameCount) {
  _sprite->spriteSheet = std::move(texture);
  _sprite->data.frameCount = frameCount;
  _sprite->RepairSheet(NewFrameSize);
  _painter->ClearAndSetSize(_sprite->FrameSize());
  LoadFrame(0);
}

// ---- Saving

void SpriteCreator::ShowForm() {
  _form.title->SetTextSilently(_sprite->data.title);
  _form.category->SetTextSilently(_sprite->data.category);
  _form.picture->texture = _sprite->spriteSheet;
  const float size = 1 / float(_sprite->FramesPerAxis());
  _form.picture->texCoords = {0, 0, size, size};
}

void SpriteCreator::Publish() {
  PublishForm::Save(_form, _screen->loadingUI, [this] { return DoPublish(); }).Detach();
}

Task<> SpriteCreator::DoPublish() {
  _sprite->SetMetadata(_form.title->Text(), _form.category->Text());
  CustomSpriteData data = _sprite->data;
  data.author = _currentUser->user.guid;
  data.paintedAt = Engine::DateTime::UtcNow();
  const auto sheet = _sprite->spriteSheet;
  const Task<> upload = CustomTextureUtils::Upload(sheet, data.guid, CustomTextureType::Sprite);
  co_await upload;
  const Task<> write = SpriteDB::CreateOrUpdateSpriteData(data);
  co_await write;
  GiveTitle(data);
  _customSpriteLibrary->AddOrUpdateLocalSprite(data, sheet);
  _screen->ForgetWork();
  _currentSprite->Clear();
  onPublished(data, sheet);
}

// ---- The screen

SpriteCreator& SpriteCreator::AddTo(const Ui& screen) {
  return screen.Object().AddComponentWith<SpriteCreator>([&](SpriteCreator& made) { made.Build(screen); });
}

void SpriteCreator::Build(const Ui& screen) {
  _screen = &CreatorScreen::AddTo(screen);
  const PainterPage page =
      AddPainter(_screen->AddPage("Draw"),
                 {.gridSize = NewFrameSize, .onResize = [this](bool isUp) { ResizeFrames(isUp); }});
  _painter = page.painter;
  AddFrameBar(page.head);

  const Ui moves = _screen->AddPage("Moves", [this] { RefreshAnims(); });
  const Ui anims = moves.AddScrollColumn().Padding(16);
  Kit::OnShape(moves, [list = Ui(anims.GetScrollView())](ScreenShape shape) {
    // Long fields would be hard to read.
    if (shape == ScreenShape::Upright) return void(list.Fill());
    list.Element().SetAnchors({0.5f, 0}, {0.5f, 1});
    list.Element().SetSizeDelta({560, 0});
  });
  _animRoot = &anims.AddColumn().Named("Animations").Object();
  anims.AddButton("plus", "New move", [this] { AddAnim(); });

  const Ui watch = _screen->AddPage("Watch", [this] { ShowPreview(); });
  const Ui preview = watch.AddColumn().Padding(16).Spacing(12).Named("Preview");
  const Ui stage = preview.AddPanel("Stage").Grow();
  const Ui picture = stage.AddPanel("Picture").At({0.5f, 0.5f});
  stage.Element().onResized.Add(picture.Element(), [picture, &room = stage.Element()] {
    const float size = std::min({room.Width(), room.Height(), 480.0f});
    picture.Size(size, size);
  });
  _spritePlayer = &picture.Object().AddComponentWith<SpritePlayerUI>(
      [&](SpritePlayerUI& player) { player.image = &picture.Get<Engine::RawImage>(); });
  _animSelection = &ToggleStrip::AddTo(preview, StripItems::Tab());
  _animSelection->onSelectionChanged.Add(*_animSelection, [this](int index) { OnAnimSelected(index); });
  const Ui still = preview.AddColumn().Spacing(12);
  still.AddText("Your picture does not move yet.").SetAlign(Engine::TextAlign::Center);
  still.AddButton(
      "video", "Make a move", [this] { _screen->ShowPage(1); }, Engine::ButtonLook::Primary);
  _noAnims = &still.Object();

  _form = PublishForm::AddTo(_screen->AddPage("Save", [this] { ShowForm(); }), false, [this] { Publish(); });
}

void SpriteCreator::AddFrameBar(const Ui& head) {
  const Ui bar = head.AddRow().Spacing(4);
  bar.AddIconButton("back", [this] { PrevFrame(); });
  _currentFrameText = &bar.AddTitle("0");
  _currentFrameText->SetAlign(Engine::TextAlign::Center);
  Ui(*_currentFrameText).Width(32);
  bar.AddIconButton("forward", [this] { NextFrame(); });
  bar.AddSpace();
  _addButton = &bar.AddButton("plus", "New", [this] { AddFrame(false); });
  _copyButton = &bar.AddButton("copy", "Copy", [this] { AddFrame(true); });
  // Beside the canvas of a small screen there is room for their words alone.
  head.Element().onResized.Add(*this, [this, &room = head.Element()] {
    for (const auto& button : {_addButton, _copyButton}) {
      Ui(*button).Padding({8, 0});
      button->Object().GetInChildren<Engine::Icon>(true)->Object().SetActive(room.Width() > 320);
    }
  });
}

}  // namespace Kelbo
