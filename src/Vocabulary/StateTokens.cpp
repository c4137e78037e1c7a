#include <algorithm>
#include <unordered_set>

#include "Behaviours/ControllableProperty.h"
#include "Behaviours/PushableProperty.h"
#include "Database/CurrentGame.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Text/Compare.h"
#include "RuleSystem/InstanceRule.h"
#include "RuleSystem/Tags.h"
#include "RuleSystem/VariableTokens.h"
#include "Runtime/Game.h"
#include "Tables/ColorLibrary.h"
#include "Vocabulary/Held.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

using Texts = std::vector<std::string>;

// The query with other tags, in alphabetical order.
std::shared_ptr<Tags> WithTags(const Tags& query, Texts tags) {
  RuleLimits::CheckList(tags.size());
  std::stable_sort(tags.begin(), tags.end(), Engine::AlphabeticalLess());
  size_t bytes = 0;
  for (const std::string& tag : tags) bytes += sizeof(tag) + tag.size();
  return Held(std::make_shared<Tags>(std::move(tags), query.GetSelector(), query.GetExcluded()), bytes);
}

std::shared_ptr<Tags> Join(const Tags& a, const Tags& b) {
  Texts tags = a.GetTags();
  std::unordered_set<std::string> known(tags.begin(), tags.end());
  for (const std::string& tag : b.GetTags())
    if (known.insert(tag).second) tags.push_back(tag);
  return WithTags(a, std::move(tags));
}

std::shared_ptr<Tags> SetFeature(const Tags& query, const std::string& tag, bool enable) {
  Texts tags = query.GetTags();
  const auto found = std::find(tags.begin(), tags.end(), tag);
  if (found != tags.end()) tags.erase(found);
  if (enable) tags.push_back(tag);
  return WithTags(query, std::move(tags));
}

void RegisterTags(Vocabulary& words) {
  words.Category("Tags");
  words.Function({"f19bcc52-2185-449a-84c8-939f56ed8049", "JoinTagsFunctionDefinition", "join tags"},
                 [](const Tags& a, const Tags& b) { return Join(a, b); });
  words.Function(
      {"d9b7f149-ee3e-4ce4-9279-6b9c0bd2ed0e", "SetTagsFeatureFunctionDefinition", "set tag"},
      [](const Tags& query, const std::string& tag, bool enable) { return SetFeature(query, tag, enable); });
}

void RegisterColors(Vocabulary& words) {
  using Engine::Vector3;
  words.Category("Colors");
  words.Function(
      {"74307e2c-66f1-44cd-99e0-efeb04b70513", "GetColorRGBFunctionDefinition", "RGB"},
      [](const ColorData& data) { return Vector3(data.color.r, data.color.g, data.color.b) * 255; });
  words.Function({"a41103da-09f5-4bd9-be0b-dedd299eb815", "GetColorAlphaFunctionDefinition", "alpha"},
                 [](const ColorData& data) { return Number(data.color.a * 255); });
  words.Function({"3ba64230-a555-42a6-a126-e4becce0b47b", "GetColorHSVFunctionDefinition", "HSV"},
                 [](const ColorData& data) {
                   const Engine::Hsv hsv = data.color.ToHsv();
                   return Vector3(hsv.h * 360, hsv.s * 100, hsv.v * 100);
                 });
  words.Function(
      {"e7518169-e595-4a57-b229-d0aa62534658", "SetColorAlphaFunctionDefinition", "set alpha"},
      [](const ColorData& data, Number alpha) {
        return std::make_shared<ColorData>(data.color.WithAlpha(Engine::Clamp(alpha.value, 0, 255) / 255));
      });
}

// A value belongs to one game on this device.
std::string LocalValueKey(const CurrentGame& game, const std::string& key) {
  return "value_" + game.Guid() + "_" + RuntimeBase::DeriveGuid("value", key);
}

// The number of a game's values is kept beside them. JSON knows no infinity, so what is
// not finite is stored as 0, which is also what was never saved.
void SaveLocalValue(const CurrentGame& game, const std::string& key, Number value) {
  Engine::Preferences& saved = Engine::App::Current().preferences;
  const std::string entry = LocalValueKey(game, key);
  if (!saved.Has(entry)) {
    const std::string counter = "values_" + game.Guid();
    const int count = saved.GetInt(counter);
    if (count >= RuleLimits::savedValues) throw RuleLimitError("The game saves too many values.");
    saved.SetInt(counter, count + 1);
  }
  saved.SetFloat(entry, std::isfinite(value.value) ? value.value : 0);
}

}  // namespace

void RegisterStateTokens(Vocabulary& words) {
  words.Category("Variables");
  words.Add<SetVariableActionDefinition>(
      {"97d05cc4-bb5e-4d7b-b14f-d77bf36df61f", "SetVariableActionDefinition", "set"});
  words.Add<GetVariableTokenDefinition>(
      {"870bd08c-000f-4cdc-917b-cd799b00b485", "GetVariableTokenDefinition", "variable"});
  words.Function({"da957c32-1bfd-49bd-aa2c-fa830d770f95", "GetLocalValueFunctionDefinition", "saved value"},
                 [game = words.assets.Get<CurrentGame>()](Game&, const std::string& key) {
                   return Number(Engine::App::Current().preferences.GetFloat(LocalValueKey(*game, key)));
                 });
  words.Function({"66fc7bb1-cf65-40a8-846b-1d0787b922b4", "SetLocalValueActionDefinition", "save value"},
                 [game = words.assets.Get<CurrentGame>()](Game&, const std::string& key, Number value) {
                   SaveLocalValue(*game, key, value);
                 });
  words.Function(
      {"664f492f-e8d8-456e-9991-976992b3e5ed", "GetRuleEnabledFunctionDefinition", "is rule enabled"},
      [](const InstanceRule& rule) { return rule.isEnabled; });
  words.Function({"fae2ea7b-416d-4076-b6c1-5ddd5c6d6426", "GetVelocityFunctionDefinition", "velocity"},
                 [](InstancePropertyPushable& thing) { return thing.Velocity(); });
  words.Function({"0e4d4df3-0f22-484c-8110-f67db275e978", "IsGroundedFunction", "is on the ground"},
                 [](InstancePropertyControllable& character) { return character.IsGrounded(); });
  RegisterTags(words);
  RegisterColors(words);
}

}  // namespace Kelbo
