#pragma once

#include <functional>
#include <string>

#include "Engine/Input/InputEvents.h"
#include "Engine/Interface/Control.h"
#include "Engine/Interface/Graphic.h"

namespace Engine {

class Label;

enum class TextContent : uint8_t { Standard, Password };

// Text that the player types. Positions count UTF-16 units.
class TextField final : public Control, public ClickHandler, public DragHandler {
 public:
  // Shows the text; its parent is the part of the field that clips it.
  Ref<Label> label;
  // Shown while there is none.
  Ref<SceneObject> placeholder;
  // Shown while the player types into it.
  Ref<SceneObject> focusLook;

  const std::string& Text() const { return _text; }
  void SetText(std::string text) { Set(std::move(text), true); }
  void SetTextSilently(std::string text) { Set(std::move(text), false); }
  // With each edit, and when the player leaves the field or presses Enter.
  Event<const std::string&> onChanged, onEndEdit;

  // Sees each typed or pasted character with the text so far and the place where
  // it would go. Returns what to put there; 0 refuses it.
  std::function<char32_t(const std::string& text, int position, char32_t character)> filter;
  // 0: any length.
  int characterLimit = 0;
  bool isMultiline = false;

  TextContent Content() const { return _content; }
  void SetContent(TextContent content);

  bool IsFocused() const;
  // Opens it for typing, as a tap does.
  void Focus();
  // The next one on the screen, or with -1 the one before it.
  void FocusNeighbour(int step);
  void Unfocus();

  int Caret() const;
  void SetCaret(int position) { Select(position, position); }
  // The caret stands at the end of the selection.
  void Select(int from, int to);
  void SelectAll();
  std::string SelectedText() const;

  // For the interface system.
  void Take(const InputEvent& event);
  void OnFocused();
  void OnUnfocused();

  void OnPointerDown(const Pointer& pointer) override;
  void OnPointerClick(const Pointer& pointer) override;
  void OnDrag(const Pointer& pointer) override;
  void OnCreated() override { Show(); }
  void OnDisabled() override;

 private:
  friend class TextCaret;
  void Set(std::string text, bool loud);
  void Insert(std::string_view typed);
  void TakeKey(const KeyEvent& event);
  void EraseSelection();
  // Erases up to there, or what is selected.
  void EraseTo(size_t byte);
  void MoveCaret(size_t byte, bool selects);
  size_t Next(size_t byte) const;
  size_t Previous(size_t byte) const;
  size_t NextLine(bool up) const;
  void Changed();
  void Show();
  void ScrollToCaret();
  size_t ByteAt(const Pointer& pointer) const;
  // Between the text and what shows, which is longer for a hidden password.
  int ShownByte(size_t byte) const;

  std::string _text;
  TextContent _content = TextContent::Standard;
  // In bytes.
  size_t _caret = 0, _anchor = 0;
  double _caretShownSince = 0;
};

// Draws the caret and the selection of a field; stands on the label's object.
class TextCaret final : public Graphic {
 public:
  Ref<TextField> field;
  Color selectionColor{0.4f, 0.5f, 1, 0.35f};
  Rect DrawnArea(const Rect& rect) const override;
  void Draw(QuadBatch& batch, const Rect& rect, const QuadColors& colors) override;
};

}  // namespace Engine
