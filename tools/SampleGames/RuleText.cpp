#include "tools/SampleGames/RuleText.h"

#include <algorithm>
#include <cstdio>
#include <map>
#include <sstream>

#include "Behaviours/EntitySettings.h"
#include "Engine/Assets/AssetStore.h"
#include "Foundation/StatefulObject.h"
#include "RuleSystem/TokenDefinition.h"
#include "Runtime/Property.h"

namespace Kelbo::RuleText {
namespace {

using Engine::Value;

TokenData Make(std::string_view entry, Value value = {}) {
  return {{}, Assets().Get<TokenDefinition>(entry)->guid, std::move(value)};
}

std::shared_ptr<TokenDefinition> FindEntry(std::string text) {
  std::ranges::replace(text, '_', ' ');
  for (const auto& entry : Assets().All<TokenDefinition>())
    if (entry->displayName == text) return entry;
  return nullptr;
}

// Texts may hold spaces.
std::vector<std::string> SplitWords(const std::string& line) {
  std::vector<std::string> words;
  bool isText = false, isNew = true;
  for (const char c : line) {
    if (c == '\'') isText = !isText;
    if (c == ' ' && !isText) {
      isNew = true;
      continue;
    }
    if (std::exchange(isNew, false)) words.emplace_back();
    words.back() += c;
  }
  return words;
}

class Reader {
 public:
  explicit Reader(const FindGuid& findGuid) : _findGuid(findGuid) {}

  ExpressionData ReadLine(const std::string& line) const {
    ExpressionData read;
    for (const std::string& word : SplitWords(line)) {
      const bool isName = !read.tokens.empty() && read.tokens.back().guid == _set;
      read.tokens.push_back(isName ? Make("IdentifierTokenDefinition", word) : Read(word));
    }
    return read;
  }

 private:
  TokenData Read(const std::string& word) const {
    if (std::isdigit(word[0]) || (word.size() > 1 && word[0] == '-'))
      return Make("NumberTokenDefinition", std::stof(word));
    if (word == "true" || word == "false") return Make("BooleanTokenDefinition", word == "true");
    if (word[0] == '\'') return Make("StringTokenDefinition", word.substr(1, word.size() - 2));
    const size_t colon = word.find(':');
    if (const auto entry = FindEntry(word.substr(0, colon)))
      return {
          {}, entry->guid, colon == std::string::npos ? Value() : ReadValue(*entry, word.substr(colon + 1))};
    if (colon != std::string::npos) throw Engine::FormatError("There is no word \"" + word + "\" for rules.");
    return Make("GetVariableTokenDefinition", word);
  }

  Value ReadValue(const TokenDefinition& entry, std::string text) const {
    float x, y, z;
    if (std::sscanf(text.c_str(), "%f,%f,%f", &x, &y, &z) == 3) return EntitySettings::Vector(x, y, z);
    std::ranges::replace(text, '_', ' ');
    if (entry.name == "EntityTokenDefinition" || entry.name == "WorldTokenDefinition") return _findGuid(text);
    if (entry.name == "GetVectorElementFunction")
      return Value::Map{{"_index", text[0] - 'X'}, {"_name", text}};
    if (entry.name == "VisualEffectTokenDefinition") return EntitySettings::Effect(text);
    if (entry.name == "ScreenEffectTokenDefinition") return EntitySettings::ScreenEffect(text);
    if (entry.name.find("PropertyTokenDefinition") != std::string::npos)
      return EntitySettings::FindKind(text)->guid;
    if (entry.name.find("ParameterTokenDefinition") != std::string::npos)
      return EntitySettings::FindType(text)->guid;
    return text;
  }

  const FindGuid& _findGuid;
  const std::string _set = Assets().Get<TokenDefinition>("SetVariableActionDefinition")->guid;
};

}  // namespace

FunctionData Parse(const std::string& page, const FindGuid& findGuid) {
  const std::map<std::string, std::string> blocks = {{"if", "IfTokenDefinition"},
                                                     {"while", "WhileTokenDefinition"},
                                                     {"else", "ConsumableTokenDefinition.Else"},
                                                     {"end", "ConsumableTokenDefinition.End"}};
  const Reader reader(findGuid);
  FunctionData data;
  std::istringstream lines(page);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    std::string first;
    if (!(words >> first)) continue;
    // A block's first word has a line of its own.
    if (const auto block = blocks.find(first); block != blocks.end()) {
      data.expressions.emplace_back().tokens.push_back(Make(block->second));
      if (!std::getline(words, line)) continue;
    }
    data.expressions.push_back(reader.ReadLine(line));
  }
  return data;
}

}  // namespace Kelbo::RuleText
