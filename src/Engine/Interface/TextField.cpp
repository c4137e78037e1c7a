#include "Engine/Interface/TextField.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Input/InputEvents.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Text/Letters.h"
#include "Engine/Text/Utf.h"

namespace Engine {
namespace {

constexpr std::string_view Dot = "\u2022";
constexpr double BlinkSeconds = 0.55;

// The one around this byte.
std::string_view Paragraph(std::string_view text, size_t byte) {
  const size_t end = std::min(text.find('\n', byte), text.size());
  const size_t before = byte > 0 ? text.rfind('\n', byte - 1) : text.npos;
  return text.substr(0, end).substr(before == text.npos ? 0 : before + 1);
}

}  // namespace

// --- Text

void TextField::Set(std::string text, bool loud) {
  if (!isMultiline) std::erase_if(text, [](char c) { return c == '\n' || c == '\r'; });
  if (characterLimit > 0) text = Truncate(text, characterLimit);
  if (text == _text) return;
  _text = std::move(text);
  _caret = IsFocused() ? LetterAround(_text, _caret) : _text.size();
  _anchor = _caret;
  Show();
  if (loud) onChanged(_text);
}

void TextField::Changed() {
  Show();
  std::string text = _text;
  onChanged(text);
}

void TextField::Insert(std::string_view typed) {
  const std::string before = _text;
  const size_t caret = _caret, anchor = _anchor;
  EraseSelection();
  LetterScanner scanner;
  size_t letter = _caret;
  for (char32_t character : CodePoints(typed)) {
    if (character == '\r' || (character == '\n' && !isMultiline)) continue;
    if (scanner.Begins(character)) letter = _caret;
    if (filter) character = filter(_text, Utf16OfByte(_text, _caret), character);
    if (character == 0) continue;
    std::string piece;
    AppendCodePoint(piece, character);
    if (characterLimit > 0 && Utf16Length(_text) + Utf16Length(piece) > characterLimit) {
      // No half of a flag or a family.
      _text.erase(letter, _caret - letter);
      _caret = _anchor = letter;
      break;
    }
    _text.insert(_caret, piece);
    _caret += piece.size();
    _anchor = _caret;
  }
  // What the filter refuses takes the place of nothing.
  if (filter && _caret == std::min(caret, anchor)) {
    _text = before;
    _caret = caret;
    _anchor = anchor;
  }
  if (_text != before) Changed();
}

void TextField::EraseSelection() {
  size_t from = std::min(_caret, _anchor), to = std::max(_caret, _anchor);
  _text.erase(from, to - from);
  _caret = _anchor = from;
}

void TextField::EraseTo(size_t byte) {
  if (_caret == _anchor) _caret = byte;
  if (_caret == _anchor) return;
  EraseSelection();
  Changed();
}

void TextField::SetContent(TextContent content) {
  _content = content;
  Show();
}

// --- Caret and selection

int TextField::Caret() const { return Utf16OfByte(_text, _caret); }

void TextField::Select(int from, int to) {
  _anchor = ByteOfUtf16(_text, from);
  MoveCaret(ByteOfUtf16(_text, to), true);
}

void TextField::SelectAll() {
  _anchor = 0;
  MoveCaret(_text.size(), true);
}

std::string TextField::SelectedText() const {
  return _text.substr(std::min(_caret, _anchor), std::max(_caret, _anchor) - std::min(_caret, _anchor));
}

void TextField::MoveCaret(size_t byte, bool selects) {
  _caret = std::min(byte, _text.size());
  if (!selects) _anchor = _caret;
  _caretShownSince = App::Current().clock.UnscaledTime();
  ScrollToCaret();
}

size_t TextField::Next(size_t byte) const { return NextLetter(_text, byte); }

size_t TextField::Previous(size_t byte) const { return PreviousLetter(_text, byte); }

size_t TextField::NextLine(bool up) const {
  if (!label || _content == TextContent::Password) return up ? 0 : _text.size();
  const TextLayout& layout = label->GetLayout();
  Vector2 at = layout.CaretAt(int(_caret));
  const auto& lines = layout.Lines();
  for (size_t i = 0; i < lines.size(); ++i) {
    if (std::abs(lines[i].baseline - at.y) > 0.01f) continue;
    if (up ? i == 0 : i + 1 == lines.size()) break;
    return size_t(layout.ByteAt({at.x, lines[up ? i - 1 : i + 1].baseline}));
  }
  return up ? 0 : _text.size();
}

// --- Keys

void TextField::Take(const InputEvent& event) {
  if (!IsLive() || !IsInteractable()) return;
  if (const auto* text = std::get_if<TextEvent>(&event)) Insert(text->text);
  if (const auto* key = std::get_if<KeyEvent>(&event); key && key->down) TakeKey(*key);
}

void TextField::TakeKey(const KeyEvent& event) {
  Clipboard& clipboard = InterfaceSystem::Get().clipboard;
  bool selects = event.withShift;
  if (event.withControl) {
    // A hidden password does not leave its field.
    bool copies = (event.key == Key::C || event.key == Key::X) && _content != TextContent::Password;
    if (copies && _caret != _anchor) clipboard.Set(SelectedText());
    if (event.key == Key::X && copies && _caret != _anchor) EraseTo(_caret);
    if (event.key == Key::V) Insert(clipboard.Get());
    if (event.key == Key::A) SelectAll();
    return;
  }
  size_t from = std::min(_caret, _anchor), to = std::max(_caret, _anchor);
  bool collapses = from != to && !selects;
  switch (event.key) {
    case Key::Backspace:
      return EraseTo(Previous(_caret));
    case Key::Delete:
      return EraseTo(Next(_caret));
    case Key::Left:
    case Key::Right:
      if ((event.key == Key::Right) !=
          (_content != TextContent::Password && RunsRightToLeft(Paragraph(_text, _caret))))
        return MoveCaret(collapses ? to : Next(_caret), selects);
      return MoveCaret(collapses ? from : Previous(_caret), selects);
    case Key::Up:
    case Key::Down:
      return MoveCaret(NextLine(event.key == Key::Up), selects);
    case Key::Home:
      return MoveCaret(0, selects);
    case Key::End:
      return MoveCaret(_text.size(), selects);
    case Key::Enter:
      return isMultiline ? Insert("\n") : Unfocus();
    case Key::Escape:
      return Unfocus();
    case Key::Tab:
      return FocusNeighbour(event.withShift ? -1 : 1);
    default:
      return;
  }
}

// --- Focus

bool TextField::IsFocused() const { return InterfaceSystem::Get().Focused() == this; }

void TextField::Focus() {
  if (IsLive() && IsInteractable()) InterfaceSystem::Get().SetFocused(this);
}

void TextField::FocusNeighbour(int step) {
  SceneObject* screen = &Object();
  while (screen->Parent()) screen = screen->Parent();
  std::vector<TextField*> fields = screen->AllInChildren<TextField>(false);
  std::erase_if(fields, [this](const TextField* field) { return field != this && !field->IsInteractable(); });
  const int count = int(fields.size()), place = int(std::ranges::find(fields, this) - fields.begin());
  fields[size_t((place + step + count) % count)]->Focus();
}

void TextField::Unfocus() {
  if (IsFocused()) InterfaceSystem::Get().SetFocused(nullptr);
}

void TextField::OnFocused() {
  MoveCaret(_caret, true);
  Show();
  // One that opens as soon as it is made has no room yet; a screen may also be turned.
  auto* clip = label ? RectTransform::Of(*label->Object().Parent()) : nullptr;
  if (!clip) return;
  clip->onResized.Remove(*this);
  clip->onResized.Add(*this, [this] { ScrollToCaret(); });
}

void TextField::OnUnfocused() {
  // Whoever listens to a screen that is going may be gone already.
  if (IsDying()) return;
  _anchor = _caret;
  Show();
  std::string text = _text;
  onEndEdit(text);
}

void TextField::OnDisabled() {
  Unfocus();
  Control::OnDisabled();
}

void TextField::OnPointerDown(const Pointer& pointer) {
  Control::OnPointerDown(pointer);
  if (IsFocused()) MoveCaret(ByteAt(pointer), false);
}

void TextField::OnPointerClick(const Pointer& pointer) {
  if (IsFocused()) return;
  Focus();
  if (!IsFocused()) return;
  // Nobody wants to lengthen a number: what is typed takes its place.
  const bool isNumber = !_text.empty() && _text.find_first_not_of("0123456789.-") == std::string::npos;
  isNumber ? SelectAll() : MoveCaret(ByteAt(pointer), false);
}

void TextField::OnDrag(const Pointer& pointer) {
  if (IsFocused()) MoveCaret(ByteAt(pointer), true);
}

size_t TextField::ByteAt(const Pointer& pointer) const {
  if (!label || _text.empty()) return _text.size();
  auto point = RectTransform::Of(label->Object())->ScreenToLocal(pointer.position);
  if (!point) return _text.size();
  int shown = label->GetLayout().ByteAt(*point - label->TopLeft());
  if (_content != TextContent::Password) return std::min(size_t(shown), _text.size());
  size_t byte = 0;
  for (int i = 0; i < shown / int(Dot.size()); ++i) byte = Next(byte);
  return byte;
}

// --- Look

int TextField::ShownByte(size_t byte) const {
  if (_content != TextContent::Password) return int(byte);
  int characters = 0;
  for (size_t at = 0; at < byte; at = Next(at)) ++characters;
  return characters * int(Dot.size());
}

void TextField::Show() {
  if (placeholder) placeholder->SetActive(_text.empty());
  if (focusLook) focusLook->SetActive(IsFocused());
  if (!label) return;
  std::string shown = _text;
  if (_content == TextContent::Password) {
    shown.clear();
    for (size_t at = 0; at < _text.size(); at = Next(at)) shown += Dot;
  }
  label->SetText(std::move(shown));
  ScrollToCaret();
}

// A text that is longer than the field moves with the caret.
void TextField::ScrollToCaret() {
  SceneObject* clip = label ? label->Object().Parent() : nullptr;
  if (!clip || !RectTransform::Of(*clip)) return;
  Vector2 room = RectTransform::Of(*clip)->Size();
  const TextLayout& layout = label->GetLayout();
  Vector2 caret = layout.CaretAt(ShownByte(_caret));
  // How far the text is moved back so that the stretch around the caret is seen.
  auto shift = [&](float now, float from, float to, float length, float space) {
    if (!IsFocused() || length <= space) return 0.0f;
    if (from < now) now = from;
    if (to > now + space) now = to - space;
    return Clamp(now, 0, length - space);
  };
  RectTransform& text = *RectTransform::Of(label->Object());
  Vector2 moved = text.AnchoredPosition();
  float size = label->Style().size;
  if (isMultiline) {
    moved.y = shift(moved.y, -caret.y - size, -caret.y + size * 0.4f, layout.Size().y, room.y);
  } else {
    // Blanks at the end count, too. Where they run to the left, they lie before the text's left edge.
    const float left = IsFocused() ? std::min(caret.x, 0.0f) : 0;
    const float right = std::max(caret.x, layout.Size().x) + 2;
    moved.x = -left - shift(-moved.x - left, caret.x - left, caret.x - left + 2, right - left, room.x);
  }
  text.SetAnchoredPosition(moved);
}

Rect TextCaret::DrawnArea(const Rect& rect) const {
  return field && field->label ? field->label->DrawnArea(rect) : rect;
}

void TextCaret::Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) {
  if (!field || !field->IsFocused() || !field->label) return;
  const Label& label = *field->label;
  const TextLayout& layout = label.GetLayout();
  float size = label.Style().size;
  auto area = [&](const Vector2& from, float width) {
    return Rect(from.x, from.y - size * 0.28f, width, size * 1.3f);
  };
  size_t from = std::min(field->_caret, field->_anchor), to = std::max(field->_caret, field->_anchor);
  int first = field->ShownByte(from), end = field->ShownByte(to);
  for (const auto& glyph : layout.Glyphs())
    if (glyph.byte >= first && glyph.byte < end)
      batch.AddRect(area(label.TopLeft() + glyph.position, glyph.advance), selectionColor);
  double shown = App::Current().clock.UnscaledTime() - field->_caretShownSince;
  if (int(shown / BlinkSeconds) % 2 != 0) return;
  Vector2 caret = label.TopLeft() + layout.CaretAt(field->ShownByte(field->_caret));
  // Blanks at the end of a broken line have no room of their own.
  if (field->isMultiline) caret.x = Clamp(caret.x, rect.x, rect.Max().x - 2);
  batch.AddRect(area(caret, 2), colors);
}

}  // namespace Engine
