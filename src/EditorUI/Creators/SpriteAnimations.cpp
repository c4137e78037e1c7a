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

std::optional<int> ReadInt(std::string_view text) {
  while (text.starts_with(' ')) text.remove_prefix(1);
  while (text.ends_with(' ')) text.remove_suffix(1);
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return number;
}

// "0,1, 2"; nothing if any of them is no number.
std::optional<std::vector<int>> ReadFrames(std::string_view text) {
  std::vector<int> frames;
  while (!text.empty()) {
    const size_t comma = std::min(text.find(','), text.size());
    const std::string_view piece = text.substr(0, comma);
    text.remove_prefix(std::min(comma + 1, text.size()));
    if (piece.empty()) continue;
    const auto frame = ReadInt(piece);
    if (!frame) return {};
    frames.push_back(*frame);
  }
  return frames;
}

std::string ToText(const std::vector<int>& frames) {
  std::string text;
  for (const int frame : frames) text += (text.empty() ? "" : ",") + std::to_string(frame);
  return text;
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
  anim.name = "Move " + std::to_string(_sprite->Anims().size());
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
  TextField& frames = card.AddInput("Which pictures? 0,1,2", [this, guid](const auto& text) {
    if (auto numbers = ReadFrames(text)) Anim(guid).frames = std::move(*numbers);
  });
  frames.SetTextSilently(ToText(anim.frames));
  const Ui bottom = card.AddRow().Spacing(8);
  TextField& fps = bottom.AddInput("6", [this, guid](const auto& text) {
    if (const auto number = ReadInt(text)) Anim(guid).fps = *number;
  });
  fps.SetTextSilently(std::to_string(anim.fps));
  Ui(fps).Width(64).Grow(0);
  Ui(bottom.AddText("pictures a second")).Grow();
  card.AddSwitch("Over and over", anim.shouldLoop, [this, guid](bool isOn) { Anim(guid).shouldLoop = isOn; });
}

void SpriteCreator::ShowPreview() {
  const auto& anims = _sprite->Anims();
  _noAnims->SetActive(anims.empty());
  _preview->SetActive(!anims.empty());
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
