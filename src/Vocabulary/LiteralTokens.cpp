/*
 * Defines the tokens that hold a literal value in a rule and registers them in the vocabulary
 * together with the two parentheses. For most of them, Write turns the value into an Engine::Value
 * for storage and Read rebuilds it, so the two methods of a class must agree on the stored form.
 * ToText and the icon methods only affect how a token is shown. Definitions that need shared
 * assets, such as colours, eases or the current level builder, fetch them from the running app at
 * the moment of the call.
 */
#include "RuleSystem/LiteralTokens.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/ScriptableReference.h"
#include "RuleSystem/EasingData.h"
#include "RuleSystem/Tags.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Tables/ColorLibrary.h"
#include "Tables/ColorUtils.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

// Looks the asset up in the current app on every call, because IconOf and Write are handed no
// library of their own. The result of Get is dereferenced at once, so an app must be running and
// must already hold a T.
template <class T>
const T& AppLibrary() {
  return *Engine::App::Current().assets.Get<T>();
}

// A stored null counts as empty text, so callers need no null test of their own.
std::string ReadText(const Engine::Value& stored) { return stored.IsNull() ? "" : stored.AsText(); }
// Takes a pointer so that the result of Find can be passed straight in: an absent entry and a
// stored null both become 0.
float ReadFloat(const Engine::Value* stored) {
  return stored && !stored->IsNull() ? float(stored->AsDouble()) : 0;
}

// The place of a block set among those of the level.
class BlockTypeTokenDefinition final : public NumberTokenDefinition {
 public:
  std::shared_ptr<Engine::Sprite> IconOf(const Number& value) const override {
    RoomManager* rooms = AppLibrary<RoomManagerReference>().Reference().Get();
    LevelBuilderBase* builder = rooms ? rooms->CurrentBuilder() : nullptr;
    // Without a running level, or with no block sets in it, the definition's own icon is used. The
    // test for an empty list is also what makes the fallback to set 0 below valid.
    if (!builder || builder->GetPieceSets().empty()) return icon;
    const auto& sets = builder->GetPieceSets();
    // A negative number becomes a huge size_t here and so fails the range test like any number
    // that is too large. With 4 sets, 2 picks the third set, while 7 and -1 both pick the first.
    const size_t index = size_t(value.ToInt());
    return sets[index < sets.size() ? index : 0]->Icon().sprite;
  }
};

// Stores an event as its bare ID and wraps that text in a RuleEvent again when reading.
class RuleEventTokenDefinition final : public ValueTokenDefinition<RuleEvent> {
 public:
  Engine::Value Write(const RuleEvent& value) const override { return value.eventID; }
  RuleEvent Read(const Engine::Value& stored, RuntimeLibrary&) const override { return {ReadText(stored)}; }
};

class VectorTokenDefinition final : public ValueTokenDefinition<Engine::Vector3> {
 public:
  Engine::Value Write(const Engine::Vector3& value) const override {
    return Engine::Value::Map{{"x", value.x}, {"y", value.y}, {"z", value.z}};
  }
  // Each component is read separately, so a map holding only x = 1 gives (1, 0, 0).
  Engine::Vector3 Read(const Engine::Value& stored, RuntimeLibrary&) const override {
    return {ReadFloat(stored.Find("x")), ReadFloat(stored.Find("y")), ReadFloat(stored.Find("z"))};
  }
};

class ColorTokenDefinition final : public ValueTokenDefinition<std::shared_ptr<ColorData>> {
 public:
  using Color = std::shared_ptr<ColorData>;
  // Only a colour that has both a guid and a display name is shown by name; a missing or unnamed
  // one is shown by the plain word.
  std::string ToText(const Color& value) const override {
    return value && !value->guid.empty() && !value->displayName.empty() ? value->displayName : "color";
  }
  std::shared_ptr<Engine::Sprite> IconOf(const Color& value) const override {
    return value && value->icon ? value->icon : icon;
  }
  Engine::Color IconColorOf(const Color& value) const override {
    return value ? value->color : Engine::Color::White;
  }
  Engine::Value Write(const Color& value) const override {
    // "No colour" stands in for one that is not known here, whose name stays stored.
    const bool isKnown = value && AppLibrary<ColorLibrary>().IsValid(*value);
    return isKnown ? ColorUtils::SerializeColorData(*value) : Engine::Value();
  }
  Color Read(const Engine::Value& stored, RuntimeLibrary&) const override {
    // Null has to be caught before AsText, and it is also what Write produces for a colour that is
    // absent or not valid in the library.
    return stored.IsNull() ? nullptr
                           : ColorUtils::ParseGuidOrHtml(stored.AsText(), AppLibrary<ColorLibrary>());
  }
};

class TagsTokenDefinition final : public ValueTokenDefinition<std::shared_ptr<Tags>> {
 public:
  // Write dereferences its value without a test, so a tags value must never be null. A fresh
  // object for each call also keeps two tokens from sharing one set.
  std::shared_ptr<Tags> DefaultValue() const override { return std::make_shared<Tags>(); }
  Engine::Value Write(const std::shared_ptr<Tags>& value) const override { return value->ToText(); }
  std::shared_ptr<Tags> Read(const Engine::Value& stored, RuntimeLibrary&) const override {
    return Tags::Parse(ReadText(stored));
  }
};

// Shows an ease by its title but stores its guid, so a changed title does not affect stored rules.
// No ease is stored as null and read back as null.
class EaseTokenDefinition final : public ValueTokenDefinition<std::shared_ptr<EasingData>> {
 public:
  using Ease = std::shared_ptr<EasingData>;
  std::string ToText(const Ease& value) const override { return value ? value->title : ""; }
  Engine::Value Write(const Ease& value) const override { return value ? value->guid : Engine::Value(); }
  Ease Read(const Engine::Value& stored, RuntimeLibrary&) const override {
    if (stored.IsNull()) return nullptr;
    return AppLibrary<EasingLibrary>().GetEase(stored.AsText());
  }
};

// A new list each time, so that nothing stays in it.
class TextListTokenDefinition final : public LiteralTokenDefinition {
 public:
  RuleType Type() const override { return RuleType::ListType<TextList, std::string>(); }
  void Evaluate(EvaluationContext& context, const Token&) const override {
    context.Push(std::make_shared<TextList>());
  }
};

}  // namespace

void RegisterLiteralTokens(Vocabulary& words) {
  words.Category("Values");
  words.Add<NumberTokenDefinition>(
      {"1c9bfe7b-1df8-4dde-80e4-3b605b1b6809", "NumberTokenDefinition", "number"});
  words.Add<BooleanTokenDefinition>(
      {"f6433bbb-47d0-4d04-8acd-dc2dd93eb153", "BooleanTokenDefinition", "true or false"});
  words.Add<StringTokenDefinition>({"74276f96-55df-4a6d-92b4-c39165b1ba07", "StringTokenDefinition", "text"});
  words.Add<IdentifierTokenDefinition>(
      {"b70422ed-32d4-4c4c-b9da-31b6826e634f", "IdentifierTokenDefinition", "name"});
  words.Add<RuleEventTokenDefinition>(
      {"78acbf16-15e3-46a5-995e-aefb2c489451", "RuleEventTokenDefinition", "event"});
  words.Add<VectorTokenDefinition>(
      {"6dabbe24-74d2-4944-9c42-4b264a89d9a6", "VectorTokenDefinition", "vector"});
  words.Add<ColorTokenDefinition>({"a2b1e02a-e9b2-4e27-a051-2e32af4a4d40", "ColorTokenDefinition", "color"});
  words.Add<TagsTokenDefinition>({"082d1093-fec4-42c7-bb32-f8764ff8d622", "TagsTokenDefinition", "tags"});
  words.Add<EaseTokenDefinition>({"8634295f-ea95-4a70-b793-0183a8fbddc5", "EaseTokenDefinition", "ease"});
  words.Add<BlockTypeTokenDefinition>(
      {"e8883072-4dd8-427c-b071-f76864aa32d6", "BlockTypeTokenDefinition", "block type"});
  words.Add<TextListTokenDefinition>(
      {"639d5f44-199f-4b68-8b7d-358b4a8fa27a", "TextListTokenDefinition", "new text list"});
  // The closing parenthesis has to be added first, because the opening one takes a pointer to it
  // in its setup.
  auto& close = words.Add<ConsumableTokenDefinition>(
      {"01ed62e2-4d74-4044-97a8-224146b1dca5", "ConsumableTokenDefinition.CloseParenthesis", ")"});
  words.Add<OpenParenthesisDefinition>(
      {"4d12d3b3-337a-4802-bdad-a7f29121a7a1", "OpenParenthesisDefinition", "("}, [&](auto& entry) {
        // Shares ownership of the registered definition instead of making a second one, so both
        // words refer to the same object. This needs the definition to be held by a shared_ptr
        // already when the setup runs.
        entry.closeParenthesis =
            std::static_pointer_cast<ConsumableTokenDefinition>(close.shared_from_this());
      });
}

}  // namespace Kelbo
