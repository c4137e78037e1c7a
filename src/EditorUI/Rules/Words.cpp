/*
 * Turns a token of a rule into a coloured word button and gives it a place among its neighbours.
 * `WordLook::Of` picks the family and sign from the token's definition, `TokenUIData` keeps the
 * title, colour and picture, and `WordButton` draws from that data alone. `WordFlow::Show` hands
 * the data to a strip, which must make its buttons first, and then places each in rows.
 * `WordFlow::Add` calculates widths before anything is drawn, so it and
 * `WordButton::UpdateContents` have to agree on the paddings, the picture size and the text size.
 */
#include "EditorUI/Rules/Words.h"

#include <algorithm>
#include <cmath>

#include "Engine/Interface/Build.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Rendering/TextLayout.h"
#include "Engine/Scene/Template.h"
#include "Foundation/ObjectID.h"
#include "RuleSystem/LiteralTokens.h"
#include "RuleSystem/Token.h"

namespace Kelbo {
namespace {

using Engine::Color;
using Engine::Image;
using Engine::InterfaceTheme;
using Engine::Label;
using Engine::Rect;
using Engine::RectTransform;
using Engine::Ui;
using Family = WordFamily;

// Ties the shown name of a category to the look that its words start from.
struct CategoryLook {
  std::string_view category;
  WordLook look;
};

// `WordLook::Of` compares these names with the category's `displayName` letter for letter, so
// renaming a category there needs the same change here. A category without an entry keeps the
// default look: `Notes` without a sign.
constexpr CategoryLook Looks[] = {
    {"Control", {Family::Flow, "branch"}},
    {"Waiting", {Family::Flow, "clock"}},
    {"Time", {Family::Values, "clock"}},
    {"Values", {Family::Values, ""}},
    {"Things", {Family::Things, "block"}},
    {"Properties", {Family::Settings, "settings"}},
    {"Operators", {Family::Values, ""}},
    {"Math", {Family::Values, "number"}},
    {"Text", {Family::Notes, "text"}},
    {"Vectors", {Family::Values, "arrow"}},
    {"Animated numbers", {Family::Values, "play"}},
    {"Lists", {Family::Values, "list"}},
    {"Tags", {Family::Things, "tag"}},
    {"Colors", {Family::Settings, "paint"}},
    {"Variables", {Family::Values, "bookmark"}},
    {"Game", {Family::Actions, "controller"}},
    {"Random", {Family::Values, "dice"}},
    {"Worlds", {Family::Actions, "world"}},
    {"Screen", {Family::Actions, "comment"}},
    {"Sounds and effects", {Family::Actions, "sound"}},
    {"Vibration", {Family::Actions, "bell"}},
    {"In this world", {Family::Things, "search"}},
    {"Change objects", {Family::Actions, "edit"}},
    {"Move objects", {Family::Actions, "move"}},
    {"Instances", {Family::Settings, "info"}},
    {"Touching", {Family::Questions, "target"}},
    {"Rays", {Family::Values, "send"}},
    {"Screens", {Family::Actions, "image"}},
    {"Push", {Family::Actions, "arrow"}},
    {"Move", {Family::Actions, "move"}},
    {"Walk", {Family::Actions, "people"}},
    {"Touch", {Family::Questions, "controller"}},
    {"Messages", {Family::Notes, "comment"}},
};

// Words that stand for something with a picture of its own.
constexpr std::pair<std::string_view, std::string_view> Signs[] = {
    {"CurrentInstanceTokenDefinition", "user"},
    {"GameTokenDefinition", "controller"},
    {"InputTokenDefinition", "target"},
    {"MathTokenDefinition", "number"},
    {"HapticsTokenDefinition", "bell"},
    {"DebugTokenDefinition", "robot"},
    {"CurrentWorldTokenDefinition", "world"},
    {"WorldTokenDefinition", "world"},
    {"CurrentCameraTokenDefinition", "camera"},
    {"AudioTokenDefinition", "sound"},
    {"VisualEffectTokenDefinition", "magic"},
    {"ScreenEffectTokenDefinition", "image"},
    {"MaterialDataTokenDefinition", "paint"},
    {"NullInstanceTokenDefinition", "close"},
    {"NumberTokenDefinition", "number"},
    {"BooleanTokenDefinition", "check"},
    {"IdentifierTokenDefinition", "bookmark"},
    {"RuleEventTokenDefinition", "flag"},
    {"VectorTokenDefinition", "pin"},
    {"ColorTokenDefinition", "paint"},
    {"TagsTokenDefinition", "tag"},
    {"EaseTokenDefinition", "up"},
    {"BlockTypeTokenDefinition", "block"},
    {"AddEventAction", "send"},
    {"HasEventFunction", "flag"},
    {"OnceifyTokenDefinition", "check"},
    {"BreakLoopTokenDefinition", "leave"},
    {"BreakTokenDefinition", "stop"},
};

// What stands around the text: the edges, and a picture with its gap.
constexpr float Padding = 12, PictureSize = 20, PictureGap = 6;

// With a picture the text starts at 12 - 2 + 20 + 6 = 36, without one at 12. `UpdateContents` puts
// the picture at `Padding - 2`, so both must change together.
float TextStart(const TokenUIData& word) {
  return word.HasPicture() ? Padding - 2 + PictureSize + PictureGap : Padding;
}

// `WordFlow::Add` uses this twice: without a width to learn how long the title is, and with one to
// learn how high it gets when wrapped.
Engine::Vector2 MeasureText(const std::string& text, float width = 0) {
  Engine::TextOptions options;
  options.width = width;
  return Engine::TextLayout(text, WordButton::textSize, options).Size();
}

// Anchor and pivot both lie at the middle of the left edge, so `left` counts from that edge and
// the part stays centred vertically. `width` is used for both sides, which makes it a square.
void PlaceIn(RectTransform& part, float left, float width) {
  part.SetAnchors({0, 0.5f});
  part.SetPivot({0, 0.5f});
  part.SetSizeDelta({width, width});
  part.SetAnchoredPosition({left, 0});
}

// On a line these are drawn without a ground and without a gap after them; in the library they
// look like other words.
bool IsBracket(const TokenDefinition& definition) {
  return definition.name == "OpenParenthesisDefinition" ||
         definition.name == "ConsumableTokenDefinition.CloseParenthesis";
}

// The word that changes a setting has the same name as the one that asks for it.
bool ChangesSetting(const TokenDefinition& definition) {
  return definition.name == "SetParameterTokenDefinition" ||
         definition.name == "SetLocalParameterTokenDefinition";
}

// What players typed is told from the words around it.
std::string TitleOf(const Token& token, TokenUIData::Place place) {
  // Comes before the check of the place, so that a word that changes "Speed" reads "set Speed"
  // both in the library and on a line.
  if (ChangesSetting(token.Definition())) return "set " + token.Name();
  if (place == TokenUIData::Place::Library) return token.Name();
  const std::string value = token.ValueString();
  // Quotes are added before the test for an empty value, so an empty text still shows as a pair of
  // quotes, while other tokens without a value fall back to their name.
  if (dynamic_cast<const StringTokenDefinition*>(&token.Definition())) return "“" + value + "”";
  return value.empty() ? token.Name() : value;
}

}  // namespace

// ---- Families

WordLook WordLook::Of(const TokenDefinition& definition) {
  // Goes from general to particular: the category gives a first look, the definition's name may
  // replace the sign, and the result type may replace the family. Texts skip all of this.
  WordLook look;
  if (dynamic_cast<const StringTokenDefinition*>(&definition)) return {Family::Notes, "text"};
  if (definition.categoryId)
    for (const CategoryLook& each : Looks)
      if (each.category == definition.categoryId->displayName) look = each.look;
  // Replaces only the sign. The colour still follows the family, so two words of one category can
  // differ in picture and yet share a colour.
  const auto sign = std::ranges::find(Signs, definition.name, [](const auto& each) { return each.first; });
  if (sign != std::end(Signs)) look.icon = sign->second;
  // These two families outrank the result type: a word from "Control" that returns nothing stays
  // `Flow` and does not become an action.
  if (look.family == Family::Flow || look.family == Family::Settings) return look;
  if (const auto* typed = dynamic_cast<const StaticTypeTokenDefinition*>(&definition);
      typed && !typed->Signatures().empty()) {
    // The first signature speaks for all overloads; the check for an empty list above is what
    // makes `front()` valid.
    const RuleType& result = typed->Signatures().front().result;
    if (result == RuleType::Bool) look.family = Family::Questions;
    // Notes keep their family when they return nothing, but not when they return a Bool: of the
    // "Messages", one with a Void result stays a note, while one that answers yes or no becomes a
    // question.
    if (result == RuleType::Void && look.family != Family::Notes) look.family = Family::Actions;
  }
  return look;
}

// Reads the theme at the time of the call. `TokenUIData` stores the result, so words that exist
// already keep their colour if the theme changes.
Color WordLook::ColorOf(Family family) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  switch (family) {
    case Family::Things:
      return look.thingWord;
    case Family::Settings:
      return look.settingWord;
    case Family::Actions:
      return look.actionWord;
    case Family::Values:
      return look.valueWord;
    case Family::Questions:
      return look.conditionWord;
    case Family::Flow:
      return look.flowWord;
    case Family::Notes:
      break;
  }
  return look.noteWord;
}

// The headings differ from the names in the code: `Values` is listed as "Numbers" and `Notes` as
// "Texts".
const char* WordLook::TitleOf(Family family) {
  switch (family) {
    case Family::Things:
      return "Things";
    case Family::Settings:
      return "Settings";
    case Family::Actions:
      return "Actions";
    case Family::Values:
      return "Numbers";
    case Family::Questions:
      return "Questions";
    case Family::Flow:
      return "Flow";
    case Family::Notes:
      break;
  }
  return "Texts";
}

// ---- What a button shows

TokenUIData::TokenUIData(const Token& token, Place place)
    : _title(TitleOf(token, place)),
      _button(place == Place::Line ? token.LineButton() : token.LibraryButton()),
      _isQuiet(place == Place::Line && IsBracket(token.Definition())) {
  // Stays empty for constants and where it would repeat the title; `TellApartFrom` then leaves the
  // title alone.
  if (!token.Constant() && token.Definition().displayName != _title) _kind = token.Definition().displayName;
  // The sign of its family is drawn anew, as sharp as the screen.
  if (token.Icon() != token.Definition().icon) _picture = ThumbnailData(token.Icon(), token.IconColor());
  const WordLook look = WordLook::Of(token.Definition());
  // The first kind of block is the missing one.
  if (place == Place::Library && token.Definition().name == "BlockTypeTokenDefinition") _picture = {};
  _color = WordLook::ColorOf(look.family);
  // A constant value on a line, such as a number, goes without a sign and takes less room. In the
  // library it keeps the sign.
  const bool isPlainValue = place == Place::Line && look.family == WordFamily::Values && token.Constant();
  // A picture wins over a sign, so a word has at most one of them. `_sign` only views its
  // characters, which here belong to the literals in the tables above.
  if (!_picture.sprite && !isPlainValue) _sign = look.icon;
}

// Makes a word without a token: it has no template and no kind. The characters behind `icon` must
// outlive the object, because only a view of them is kept.
TokenUIData::TokenUIData(std::string title, std::string_view icon, const Engine::Color& color)
    : _title(std::move(title)), _sign(icon), _color(color) {}

// ---- Buttons

std::shared_ptr<Engine::Template> WordButton::Make() {
  return std::make_shared<Engine::Template>("Word", [](Engine::SceneObject& object) {
    const Ui item(object);
    item.Element();
    item.Background(InterfaceTheme::Get().surface, 10);
    item.Get<Engine::PressEffect>();
    auto& toggle = item.Get<Engine::Toggle>();
    auto& made = item.Get<WordButton>();
    made.toggle = &toggle;
    made.ground = &item.Get<Image>();
    // The button is captured by reference, which works because it and the toggle sit on the same
    // object. It repaints itself before it passes the choice on.
    toggle.onChanged.Add([&made](bool isOn) {
      made.ShowChosen(isOn);
      made.SelectToggle(isOn);
    });
  });
}

void WordButton::Init(int index, const IDataProvider& data, ToggleStrip& strip) {
  ZuboToggle::Init(index, data, strip);
  // Comes last because the ground depends on the colour and the flags that `UpdateContents` takes
  // from the data.
  ShowChosen(false);
}

void WordButton::UpdateContents(const IDataProvider& data) {
  // Throws `std::bad_cast` if the strip was filled with data of another type.
  const auto& word = dynamic_cast<const TokenUIData&>(data);
  _color = word.Color();
  _isQuiet = word.IsQuiet();
  _isMarked = word.IsMarked();
  if (word.HasPicture()) {
    Engine::SceneObject& picture = Object().AddChild("Picture");
    auto& place = picture.AddComponent<RectTransform>();
    // A picture without a title is centred in the square button: (44 - 20) / 2 = 12. Beside a
    // title it starts at 10.
    PlaceIn(place, word.Title().empty() ? (height - PictureSize) / 2 : Padding - 2, PictureSize);
    if (const auto shown = word.Icon(); shown.sprite) {
      auto& image = picture.AddComponent<Image>();
      image.sprite = shown.sprite;
      image.color = shown.color;
      image.keepsAspect = true;
      image.catchesPointers = false;
    } else {
      auto& icon = picture.AddComponent<Engine::Icon>();
      icon.Show(word.Sign());
      icon.size = PictureSize;
      // Signs take the family's colour, whereas pictures above keep the one that came with them.
      icon.color = _color;
    }
  }
  if (word.Title().empty()) return;
  Engine::SceneObject& title = Object().AddChild("Title");
  // `Add` reserved a full `Padding` at the end. Using one less here gives the label slightly more
  // room than its measured text needs.
  title.AddComponent<RectTransform>().Fill(TextStart(word), 0, Padding - 1, 0);
  auto& label = title.AddComponent<Label>();
  Engine::LabelStyle style;
  style.size = textSize;
  style.align = word.HasPicture() ? Engine::TextAlign::Left : Engine::TextAlign::Center;
  label.SetStyle(style);
  label.color = InterfaceTheme::Get().text;
  label.SetText(word.Title());
  text = &label;
}

void WordButton::ShowChosen(bool isChosen) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  // Being chosen outranks both flags, and being marked outranks being quiet, so a bracket that no
  // longer fits still gets its warning border.
  if (_isMarked && !isChosen) {
    ground->color = look.surface;
    ground->borderColor = look.warning;
    ground->borderWidth = 2;
    return;
  }
  if (_isQuiet && !isChosen) {
    ground->color = Color::Clear;
    ground->borderWidth = 0;
    return;
  }
  // The family's colour tints the ground by a fifth and the border by three fifths, which leaves
  // the text readable on a ground close to the surface colour.
  ground->color = isChosen ? Color(look.paleAccent) : Color::Lerp(look.surface, _color, 0.2f);
  ground->borderColor = isChosen ? Color(look.accent) : Color::Lerp(look.surface, _color, 0.6f);
  ground->borderWidth = isChosen ? 2.5f : look.lineWidth;
}

void WordButton::Place(const Rect& place) {
  RectTransform& element = *RectTransform::Of(Object());
  element.SetInset(0, place.x, place.width);
  element.SetInset(1, place.y, place.height);
}

// Places one word and moves the position on, so words must be added in reading order. In a width
// of 300, a word of 180 leaves `_x` at 188; one of 120 would then end at 308, so it goes to the
// next row, at y = 44 + 8 = 52.
Rect WordFlow::Add(const TokenUIData& word) {
  const float around = TextStart(word) + Padding;
  float width = word.Title().empty() ? WordButton::height : std::ceil(MeasureText(word.Title()).x) + around;
  width = std::max(width, WordButton::height);
  // A word at the very start of a row never wraps, as that would only leave an empty row above it.
  if (_x > 0 && _x + width > _width) {
    _x = 0;
    _y += _rowHeight + spacing;
    _rowHeight = WordButton::height;
  }
  float height = WordButton::height;
  // A long text fills rows of its own.
  if (width > _width) {
    // Such a word is at x = 0 by now, since the check above has wrapped it if needed. Its text is
    // wrapped within what the paddings leave, and 16 is added for the space above and below: text
    // 60 high makes a button of 76.
    width = _width;
    height = std::max(height, std::ceil(MeasureText(word.Title(), width - around).y) + 16);
    // Lets the next row begin below the tall button.
    _rowHeight = std::max(_rowHeight, height);
  }
  const Rect place(_x, _y, width, height);
  // Only the gap after a quiet word is dropped; the one before it was added by the word before.
  _x += width + (word.IsQuiet() ? 0 : spacing);
  return place;
}

// The position is kept between calls, so a second call continues after the words of the first. The
// returned height covers both.
float WordFlow::Show(TokenToggleStrip& strip, const std::vector<TokenUIData>& words) {
  ToggleStrip::Items items;
  for (const TokenUIData& word : words) items.push_back(&word);
  // The items point into `words` and are not copies. The buttons exist only after this call, and
  // the loop below relies on button `i` belonging to word `i`.
  strip.Init(items);
  for (size_t i = 0; i < words.size(); ++i)
    dynamic_cast<WordButton&>(*strip.Buttons()[i]).Place(Add(words[i]));
  return Height();
}

}  // namespace Kelbo
