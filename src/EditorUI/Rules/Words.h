#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Math/Rect.h"
#include "Foundation/IDataProvider.h"
#include "Widgets/ToggleStrip.h"
#include "Widgets/ZuboButton.h"

namespace Engine {
class Icon;
class Image;
class Label;
}  // namespace Engine

// How the words of rules look: each has the colour and the sign of its family.
namespace Kelbo {

class Token;
class TokenDefinition;

enum class WordFamily { Things, Settings, Actions, Values, Questions, Flow, Notes };

struct WordLook {
  WordFamily family = WordFamily::Notes;
  std::string_view icon;  // may be empty

  static WordLook Of(const TokenDefinition& definition);
  static Engine::Color ColorOf(WordFamily family);
  // The heading under which the picker lists a family.
  static const char* TitleOf(WordFamily family);
};

// A word button: of a token, or of what one can do with words.
class TokenUIData final : public IDataProvider, public ITokenItem {
 public:
  // A placed word shows its value, an offered one its name.
  enum class Place { Line, Library };
  TokenUIData(const Token& token, Place place);
  TokenUIData(std::string title, std::string_view icon, const Engine::Color& color);

  std::string Title() const override { return _title; }
  ThumbnailData Icon() const override { return _picture; }
  std::shared_ptr<Engine::Template> ButtonTemplate() const override { return _button; }
  std::string_view Sign() const { return _sign; }
  const Engine::Color& Color() const { return _color; }
  // Without a ground, for what belongs to the words around it.
  bool IsQuiet() const { return _isQuiet; }
  TokenUIData& Quiet(bool isQuiet = true) {
    _isQuiet = isQuiet;
    return *this;
  }
  // A thing, its ability and a value of that may share a name: beside a word that reads the
  // same it says what it is, such as "setting Speed".
  void TellApartFrom(const TokenUIData& other) {
    if (_title == other._title && !_kind.empty()) _title = _kind + " " + _title;
  }
  // No longer fits in its line.
  bool IsMarked() const { return _isMarked; }
  void Mark() { _isMarked = true; }
  // A sign or a picture before the text.
  bool HasPicture() const { return _picture.sprite || !_sign.empty(); }

 private:
  std::string _title;
  std::string _kind;  // where that says more than the title
  ThumbnailData _picture;
  std::shared_ptr<Engine::Template> _button;
  std::string_view _sign;
  Engine::Color _color;
  bool _isQuiet = false;
  bool _isMarked = false;
};

class WordButton final : public ZuboToggle {
 public:
  static constexpr float height = 44;
  static constexpr float textSize = 16;
  static std::shared_ptr<Engine::Template> Make();

  Engine::Ref<Engine::Image> ground;

  void Init(int index, const IDataProvider& data, ToggleStrip& strip) override;
  void UpdateContents(const IDataProvider& data) override;
  // Where `WordFlow` wants it.
  void Place(const Engine::Rect& place);

 private:
  void ShowChosen(bool isChosen);
  Engine::Color _color;
  bool _isQuiet = false;
  bool _isMarked = false;
};

// Places words one after the other, in as many rows as they need. Rectangles count
// from the top left corner, y down.
class WordFlow {
 public:
  static constexpr float spacing = 8;
  // The first row may begin further right.
  explicit WordFlow(float width, float start = 0) : _width(width), _x(start) {}

  Engine::Rect Add(const TokenUIData& word);
  // Fills the strip with words, places all of them, and tells how high they are.
  float Show(TokenToggleStrip& strip, const std::vector<TokenUIData>& words);
  float Height() const { return _y + _rowHeight; }

 private:
  float _width;
  float _x, _y = 0;
  float _rowHeight = WordButton::height;
};

}  // namespace Kelbo
