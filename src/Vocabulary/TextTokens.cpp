#include <algorithm>
#include <limits>

#include "Engine/Text/Compare.h"
#include "Engine/Text/Numbers.h"
#include "Engine/Text/Strings.h"
#include "Engine/Text/Utf.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/Tags.h"
#include "Vocabulary/Held.h"
#include "Vocabulary/PlainText.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

std::string ReplaceAll(const std::string& input, const std::string& old, const std::string& by) {
  if (old.empty()) throw Engine::IndexError("There is no text to replace.");
  size_t count = 0;
  for (size_t at = 0; (at = Engine::FindBytes(input, old, at)) != std::string::npos; at += old.size())
    ++count;
  RuleLimits::CheckText(input.size() - count * old.size() + count * by.size());
  return Engine::Replace(input, old, by);
}

std::string Substring(const std::string& input, Number startNumber, Number lengthNumber) {
  const int start = startNumber.ToInt(), length = lengthNumber.ToInt();
  if (start < 0 || length < 0 || int64_t(start) + length > Engine::Utf16Length(input))
    throw Engine::IndexError("The part lies outside the text.");
  return Engine::Utf16Substring(input, start, length);
}

// As people write numbers: "(7)" and "7-" are -7, "1,234.5" has groups. Anything else
// is not a number.
Number ParseNumber(const std::string& input) {
  std::string text = Engine::Trim(input);
  const auto strip = [&](std::string_view affix) {
    if (text.starts_with(affix))
      text.erase(0, affix.size());
    else if (text.ends_with(affix))
      text.erase(text.size() - affix.size());
    else
      return false;
    return true;
  };
  bool hasSign = false, isNegative = false, hasCurrency = false;
  for (size_t length = 0; length != text.size(); text = Engine::Trim(text)) {
    length = text.size();
    if (!hasSign && text.starts_with('(') && text.ends_with(')')) {
      text = text.substr(1, length - 2);
      hasSign = isNegative = true;
    }
    if (!hasSign) hasSign = isNegative = strip("-");
    if (!hasSign) hasSign = strip("+");
    if (!hasCurrency) hasCurrency = strip("¤");
  }
  constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();
  if (text.find_first_of("0123456789.") != 0) return notANumber;
  const auto end = text.begin() + std::ptrdiff_t(std::min(text.find_first_of(".eE"), text.size()));
  text.erase(std::remove(text.begin(), end, ','), end);
  const float value = Engine::ParseFloat(text).value_or(notANumber);
  return isNegative ? -value : value;
}

Engine::Vector3 ParseVector(std::string text) {
  std::erase_if(text, [](char c) { return c == '(' || c == ')'; });
  Engine::Vector3 vector;
  const std::vector<std::string> parts = Engine::Split(text, ",");
  for (int i = 0; i < int(parts.size()); ++i) {
    const auto component = Engine::ParseFloat(Engine::Trim(parts[size_t(i)]));
    if (!component) continue;
    if (i > 2) throw Engine::IndexError("Invalid Vector3 index!");
    vector[i] = *component;
  }
  return vector;
}

}  // namespace

void RegisterTextTokens(Vocabulary& words) {
  using Text = const std::string&;
  words.Category("Text");
  words.Function({"20d241a2-2f39-4f5a-b1ae-0259adc3bcfb", "StringContainsFunctionDefinition", "contains"},
                 [](Text input, Text part) { return Engine::Contains(input, part); });
  words.Function(
      {"09426553-a721-43da-a19c-6f1df0a5c94d", "StringStartsWithFunctionDefinition", "starts with"},
      [](Text input, Text start) { return Engine::StartsWith(input, start); });
  words.Function({"b6cdda87-84f4-4357-9071-c72743d7201b", "StringEndsWithFunctionDefinition", "ends with"},
                 [](Text input, Text end) { return Engine::EndsWith(input, end); });
  words.Function({"534a6166-4803-4a46-a3d6-e9849ecafa57", "StringIndexOfFunctionDefinition", "index of"},
                 [](Text input, Text part) { return Number(Engine::IndexOf(input, part)); });
  words.Function({"4281f18a-6b88-4381-8327-8ccfb44ab71a", "StringLengthFunctionDefinition", "length"},
                 [](Text input) { return Number(Engine::Utf16Length(input)); });
  words.Function({"f5816b8f-9710-4036-85f4-ef86e8cffc06", "StringReplaceFunctionDefinition", "replace"},
                 [](Text input, Text old, Text by) { return ReplaceAll(input, old, by); });
  words.Function({"992e125c-5511-404c-a20b-7181e24e0ce1", "StringSubstringFunctionDefinition", "substring"},
                 [](Text input, Number start, Number length) { return Substring(input, start, length); });
  words.Function({"ac8147c4-0a8d-4324-9404-122ed4dd2f89", "StringToRuleEventFunctionDefinition", "to event"},
                 [](Text input) { return RuleEvent{input}; });
  words.Function({"edf70bad-0084-4aee-b243-8108528e5031", "StringToVectorFunctionDefinition", "to vector"},
                 [](Text input) { return ParseVector(input); });
  words.Function({"bd8f9bc3-eff5-4f41-8a20-a200cdd220be", "TextToNumberFunctionDefinition", "to number"},
                 [](Text input) { return ParseNumber(input); });
  words.Function(
      {"05f3a681-141a-45a6-af19-803b4a9d2579", "TextToTagFunctionDefinition", "to tag"},
      [](Text input) { return Held(std::make_shared<Tags>(std::vector<std::string>{input}), input.size()); });
  words.Function({"45b7a4c7-6093-44c2-81ea-bbacd1c782e3", "TruthToBinaryFunction", "to 0 or 1"},
                 [](bool truth) { return Number(truth ? 1 : 0); });
  // Takes the whole rest of the line.
  words
      .Function({"16b44d3c-ac9a-4d14-a5e6-4d3da39ac42a", "ToTextFunctionDefinition", "to text"},
                [](const RuleValue& value) { return PlainText(value); })
      .Prefix(Precedence::Min)
      .Types([](std::span<const RuleType>) { return RuleType::String; });
}

}  // namespace Kelbo
