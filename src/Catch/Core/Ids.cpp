/*
 * Turns names into ids and back-checks them against the lists in the header. The macros that make
 * the enums also make the name tables here, so a name added to a list is readable from data at
 * once. Compile-time checks pin the hash and a few of its results.
 */
#include "Catch/Core/Ids.h"

#include "Engine/Text/Utf.h"

namespace Kelbo {

// Hashes UTF-16 units, so a name read at run time gets the number its enum entry got at compile
// time.
int StringHash(std::string_view utf8) { return StringHash(std::u16string_view(Engine::ToUtf16(utf8))); }

// Saves hold these numbers.
static_assert(StringHash(u"") == 0x162a16fe && StringHash(u"abc") == 0x418632aa);
// One sample of each enum: the build stops if the hash changes.
static_assert(uint32_t(CatchState::Hub) == 0x89a31effu && uint32_t(Feature::HeroSlot2) == 0xa1af24a4u);
static_assert(uint32_t(GameEffect::XPBoost) == 0x6a5a0f71u && uint32_t(SFX::ResourceSucked) == 0x528b0b91u);

#define KELBO_CATCH_NAME(name) #name,

template <>
std::span<const std::string_view> NamesOf<CatchState>() {
  static constexpr std::string_view names[] = {KELBO_CATCH_STATES(KELBO_CATCH_NAME)};
  return names;
}
template <>
std::span<const std::string_view> NamesOf<Feature>() {
  static constexpr std::string_view names[] = {KELBO_CATCH_FEATURES(KELBO_CATCH_NAME)};
  return names;
}
template <>
std::span<const std::string_view> NamesOf<GameEffect>() {
  static constexpr std::string_view names[] = {KELBO_CATCH_EFFECTS(KELBO_CATCH_NAME)};
  return names;
}
template <>
std::span<const std::string_view> NamesOf<SFX>() {
  static constexpr std::string_view names[] = {KELBO_CATCH_SOUNDS(KELBO_CATCH_NAME)};
  return names;
}

// A number is taken without looking it up; only text must match a name, in exact case. None and
// Invalid come first because their numbers are fixed and not hashes.
int ReadId(const Engine::Value& value, std::span<const std::string_view> names) {
  if (value.GetKind() != Engine::Value::Kind::Text)
    return int(Engine::ReadInteger(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
  const std::string& name = value.AsText();
  if (name == "None") return 0;
  if (name == "Invalid") return -1;
  if (std::find(names.begin(), names.end(), name) == names.end())
    throw Engine::FormatError("unknown name \"" + name + "\"");
  return StringHash(std::string_view(name));
}

}  // namespace Kelbo
