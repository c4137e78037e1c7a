#include <algorithm>
#include <charconv>
#include <numeric>

#include "Content/CustomSprite.h"
#include "Content/SpritePlayer.h"
#include "EditorUI/Creators/SpriteCreator.h"
#include "Engine/Core/Errors.h"
#include "Widgets/ToggleStrip.h"

// The pages on which a sprite gets its animations and shows them.
namespace Kelbo {
namespace {

using Engine::TextField;
using Engine::Ui;

constexpr float frameTile = 52;

std::optional<int> ReadInt(std::string_view text) {
  while (text.starts_with(' ')) text.remove_prefix(1);
  while (text.ends_with(' ')) text.remove_suffix(1);
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return number;
}

}  // namespace

SpriteAnimData& SpriteCreator::Anim(const std::string& guid) {
  for (SpriteAnimData& anim : _sprite->data.anims)
    if (anim.guid == guid) return anim;
  throw Engine::MissingKeyError("The sprite has no animation " + guid);
}

void SpriteCreator::RefreshAnims() {
  _animRoot->DestroyChildren();
  for (const SpriteAnimData& anim : _sprite->Anims()) AddAnimRow(anim.guid);
}

// Moves at once, as players expect: all pictures, over and over.
void SpriteCreator::AddAnim() {
  SpriteAnimData& anim = _sprite->AddAnim();
  // Earlier ones may have gone, and copies of the sprite find theirs by name.
  size_t number = _sprite->Anims().size();
  while (_sprite->GetSpriteAnimByName("Move " + std::to_string(number))) ++number;
  anim.name = "Move " + std::to_string(number);
  anim.fps = 6;
  anim.shouldLoop = true;
  anim.frames.resize(size_t(_sprite->TotalFrames()));
  std::iota(anim.frames.begin(), anim.frames.end(), 0);
  AddAnimRow(anim.guid);
}

void SpriteCreator::AddAnimRow(const std::string& guid) {
  const SpriteAnimData& anim = Anim(guid);
  const Ui card = Ui(*_animRoot).AddCard();
  const Ui top = card.AddRow().Spacing(8);
  TextField& title = top.AddInput("Its name", [this, guid](const auto& text) { Anim(guid).name = text; });
  title.SetTextSilently(anim.name);
  title.characterLimit = 40;
  top.AddIconButton("trash", [this, guid] {
    _sprite->RemoveAnim(guid);
    RefreshAnims();
  });
  card.AddSmallText("Its pictures in this order. Tap one to take it out:");
  const Ui order = card.AddScrollRow().Spacing(4).Named("Order");
  card.AddSmallText("Tap to put one at the end:");
  const Ui choice = card.AddScrollRow().Spacing(4).Named("Choice");
  for (int frame = 0; frame < _sprite->TotalFrames(); ++frame)
    AddFrameTile(choice, frame, [this, guid, order, frame] {
      Anim(guid).frames.push_back(frame);
      ShowOrder(order, guid);
    });
  for (const Ui& row : {order, choice}) Ui(row.GetScrollView()).Height(frameTile + 4);
  ShowOrder(order, guid);
  const Ui bottom = card.AddRow().Spacing(8);
  TextField& fps = bottom.AddInput("6", [this, guid](const auto& text) {
    if (const auto number = ReadInt(text)) Anim(guid).fps = *number;
  });
  fps.SetTextSilently(std::to_string(anim.fps));
  Ui(fps).Width(64).Grow(0);
  Ui(bottom.AddText("pictures a second")).Grow();
  card.AddSwitch("Over and over", anim.shouldLoop, [this, guid](bool isOn) { Anim(guid).shouldLoop = isOn; });
}

void SpriteCreator::AddFrameTile(const Ui& row, int frame, std::function<void()> onTapped) {
  const Ui tile = row.AddPanel("Picture " + std::to_string(frame)).Size(frameTile, frameTile);
  tile.Background(Engine::InterfaceTheme::Get().background, 8);
  auto& picture = tile.AddPanel("Pixels").Get<Engine::RawImage>();
  picture.catchesPointers = false;
  picture.texture = _sprite->spriteSheet;
  const int side = _sprite->FramesPerAxis();
  const float size = 1 / float(side);
  picture.texCoords = {float(frame % side) * size, float(frame / side) * size, size, size};
  tile.Get<Engine::Button>().onClick.Add(std::move(onTapped));
}

void SpriteCreator::ShowOrder(const Ui& row, const std::string& guid) {
  constexpr size_t most = 100;  // stored ones may be of any length
  row.Object().DestroyChildren();
  const std::vector<int>& frames = Anim(guid).frames;
  for (size_t i = 0; i < std::min(frames.size(), most); ++i)
    AddFrameTile(row, std::clamp(frames[i], 0, _sprite->TotalFrames() - 1), [this, row, guid, i] {
      std::vector<int>& shown = Anim(guid).frames;
      if (i < shown.size()) shown.erase(shown.begin() + std::ptrdiff_t(i));
      ShowOrder(row, guid);
    });
}

void SpriteCreator::ShowPreview() {
  const auto& anims = _sprite->Anims();
  _noAnims->SetActive(anims.empty());
  _spritePlayer->SetData(_sprite);
  std::vector<ToggleData> names;
  for (const SpriteAnimData& anim : anims) names.emplace_back(anim.name);
  std::vector<const ToggleData*> items;
  for (const ToggleData& name : names) items.push_back(&name);
  _animSelection->Init(items);
  if (!anims.empty()) _animSelection->Select(0);
}

void SpriteCreator::OnAnimSelected(int index) {
  // One without pictures stands still.
  _spritePlayer->SetStaticFrame(0);
  _spritePlayer->TryPlayAnim(_sprite->Anims().at(size_t(index)).guid);
}

}  // namespace Kelbo
