#include "Editor/JoinedLines.h"

#include <algorithm>
#include <ranges>
#include <unordered_map>

#include "RuleSystem/EvaluationContext.h"

namespace Kelbo {

using Engine::Value;

namespace {

using Lines = std::vector<Value*>;

constexpr size_t None = size_t(-1);

const std::string& NameOf(const Value* line) { return line->Find("id")->AsText(); }

// ---- Blocks

bool StartsWith(const Value& line, const std::string& word) {
  const Value::List& tokens = line.Find("tokens")->AsList();
  return !tokens.empty() && tokens[0].Find("guid")->AsText() == word;
}

// A block is its condition, with the word before it and with what stands in it. As in `FunctionParser`,
// the words of those that nest too deeply are lines.
Value::List Nest(const Value::List& lines, size_t& next, int depth, const PageWords& words) {
  const auto isAt = [&](const std::string& word) {
    return next < lines.size() && StartsWith(lines[next], word);
  };
  Value::List nested;
  while (next < lines.size() && !(depth > 0 && (isAt(words.elseWord) || isAt(words.endWord)))) {
    const bool isBlock = depth < RuleLimits::nesting && (isAt(words.ifWord) || isAt(words.whileWord));
    Value line = Value::Map{{"id", ""}};
    if (isBlock) line["block"] = lines[next++];
    line["line"] = next < lines.size() ? lines[next++] : Value::Map{{"tokens", Value::List()}};
    if (isBlock) {
      line["lines"] = Nest(lines, next, depth + 1, words);
      const bool hasElse = isAt(words.elseWord);
      line["else"] = hasElse ? Nest(lines, ++next, depth + 1, words) : Value::List();
      ++next;
    }
    nested.push_back(std::move(line));
  }
  return nested;
}

void Flatten(const Value::List& nested, const PageWords& words, Value::List& lines) {
  const auto add = [&](const std::string& word) {
    lines.push_back(Value::Map{{"tokens", Value::List{Value::Map{{"guid", word}}}}});
  };
  for (const Value& line : nested) {
    const Value* block = line.Find("block");
    if (block) lines.push_back(*block);
    lines.push_back(*line.Find("line"));
    if (!block) continue;
    Flatten(line.Find("lines")->AsList(), words, lines);
    const Value::List& otherwise = line.Find("else")->AsList();
    if (!otherwise.empty()) add(words.elseWord);
    Flatten(otherwise, words, lines);
    add(words.endWord);
  }
}

void Collect(Value& block, Lines& lines) {
  for (const char* branch : {"lines", "else"})
    if (Value* list = block.Find(branch))
      for (Value& line : list->AsList()) {
        lines.push_back(&line);
        Collect(line, lines);
      }
}

// The list in which a line stands: the place of its block, and which branch of it.
struct Spot {
  size_t block = None;
  bool isElse = false;
};

std::vector<Spot> FindSpots(const Lines& lines) {
  std::unordered_map<const Value*, Spot> spots;
  for (size_t i = 0; i < lines.size(); ++i)
    for (const char* branch : {"lines", "else"})
      if (const Value* list = lines[i]->Find(branch))
        for (const Value& line : list->AsList()) spots[&line] = {i, branch[0] == 'e'};
  std::vector<Spot> found;
  for (const Value* line : lines) found.push_back(spots[line]);
  return found;
}

// ---- Lines that use the results of others

template <class Call>
void ForEachUse(Value& line, const PageWords& words, const Call& call) {
  for (Value& token : line.Find("line")->Find("tokens")->AsList()) {
    Value* value = token.Find("guid")->AsText() == words.result ? token.Find("value") : nullptr;
    Value* result = value ? value->Find("_actionIndex") : nullptr;
    if (result) call(*result);
  }
}

// Conditions have none.
Lines FindResults(const Lines& lines) {
  Lines results;
  std::ranges::copy_if(lines, std::back_inserter(results),
                       [](const Value* line) { return !line->Find("block"); });
  return results;
}

// ---- Which line was made of which

bool AreOfOneKind(const Value& one, const Value& other) {
  const Value *a = one.Find("block"), *b = other.Find("block");
  return a && b ? *a == *b : a == b;
}
bool AreSame(const Value* one, const Value* other) {
  return *one->Find("line") == *other->Find("line") && AreOfOneKind(*one, *other);
}

// Nobody writes thousands of lines between two saves.
bool AreTooMany(size_t lines, size_t others) { return lines * others > 4'000'000; }

// Finds for each line the place of the one of which it was made.
class Origins {
 public:
  Origins(const Lines& before, const Lines& now)
      : places(now.size(), None),
        _before(before),
        _now(now),
        _spotsBefore(FindSpots(before)),
        _spots(FindSpots(now)),
        _isFound(before.size()) {
    size_t start = 0, end = before.size(), nowEnd = now.size();
    for (; start < end && start < nowEnd && AreSame(before[start], now[start]); ++start) Found(start, start);
    while (start < end && start < nowEnd && AreSame(before[end - 1], now[nowEnd - 1])) Found(--end, --nowEnd);
    if (AreTooMany(end - start, nowEnd - start)) return;
    FindInOrder(start, end, nowEnd);
    FindBlocksWithOtherConditions();
    // What has gone into another block is new there.
    for (size_t i = 0; i < now.size(); ++i)
      if (places[i] != None && !AreInSameList(places[i], i)) _isFound[std::exchange(places[i], None)] = false;
    const std::vector<size_t> inOrder = places;
    FindMoved(start, end, nowEnd);
    // The last line of which nothing is left, before the next one that stays: it was changed.
    for (size_t i = nowEnd, last = end; i-- > start;)
      if (inOrder[i] != None)
        last = inOrder[i];
      else if (last > start && CanBe(last - 1, i) && AreInSameList(last - 1, i))
        Found(--last, i);
  }

  std::vector<size_t> places;

 private:
  void Found(size_t place, size_t line) {
    places[line] = place;
    _isFound[place] = true;
  }
  bool CanBe(size_t place, size_t line) const {
    return places[line] == None && !_isFound[place] && AreOfOneKind(*_before[place], *_now[line]);
  }
  bool AreInSameList(size_t place, size_t line) const {
    const Spot &before = _spotsBefore[place], &now = _spots[line];
    if (before.block == None || now.block == None) return before.block == now.block;
    return before.isElse == now.isElse && before.block == places[now.block];
  }

  // As many as there can be.
  void FindInOrder(size_t start, size_t end, size_t nowEnd) {
    const size_t width = nowEnd - start + 1;
    std::vector<int> most((end - start + 1) * width);
    const auto count = [&](size_t i, size_t j) -> int& { return most[(i - start) * width + j - start]; };
    for (size_t i = end; i-- > start;)
      for (size_t j = nowEnd; j-- > start;)
        count(i, j) = AreSame(_before[i], _now[j]) ? count(i + 1, j + 1) + 1
                                                   : std::max(count(i + 1, j), count(i, j + 1));
    for (size_t i = start, j = start; i < end && j < nowEnd;)
      if (AreSame(_before[i], _now[j]))
        Found(i++, j++);
      else
        ++(count(i + 1, j) >= count(i, j + 1) ? i : j);
  }

  void FindMoved(size_t start, size_t end, size_t nowEnd) {
    for (size_t line = start; line < nowEnd; ++line)
      for (size_t i = start; i < end && places[line] == None; ++i)
        if (!_isFound[i] && AreSame(_before[i], _now[line]) && AreInSameList(i, line)) Found(i, line);
  }

  // By what stands in them, from the inside.
  void FindBlocksWithOtherConditions() {
    for (size_t i = _now.size(); i-- > 0;) {
      const size_t place = places[i] == None ? None : _spotsBefore[places[i]].block, block = _spots[i].block;
      if (place != None && block != None && CanBe(place, block)) Found(place, block);
    }
  }

  const Lines &_before, &_now;
  const std::vector<Spot> _spotsBefore, _spots;
  std::vector<bool> _isFound;
};

}  // namespace

// ---- A page

JoinedLines::JoinedLines(const Value* stored, const PageWords& words) {
  size_t next = 0;
  _page["lines"] = stored ? Nest(stored->AsList(), next, 0, words) : Value::List();
  Collect(_page, _lines);
  for (Value* line : _lines)
    ForEachUse(*line, words, [&](Value& result) {
      if (result.GetKind() != Value::Kind::Int) return;  // damaged
      _uses.push_back({line, &result, size_t(result.AsInt())});
      result = nullptr;
    });
}

bool JoinedLines::Has(const Value* line) const {
  return std::ranges::any_of(_lines, [&](const Value* each) { return AreSame(line, each); });
}

bool JoinedLines::AreIn(const JoinedLines& others, const JoinedLines& before) const {
  if (AreTooMany(_lines.size(), others._lines.size())) return false;
  auto next = others._lines.begin();
  return std::ranges::all_of(_lines, [&](const Value* line) {
    const auto found =
        std::find_if(next, others._lines.end(), [&](const Value* each) { return AreSame(line, each); });
    if (found == others._lines.end()) return before.Has(line) && !others.Has(line);
    next = found + 1;
    return true;
  });
}

bool JoinedLines::AreSavedIn(const JoinedLines& stored, const JoinedLines& before) const {
  const auto isOnlyGoneHere = [&](const Value* old) { return !Has(old) && stored.Has(old); };
  return !AreIn(before, before) && AreIn(stored, before) &&
         std::ranges::none_of(before._lines, isOnlyGoneHere);
}

JoinedLines::ByName JoinedLines::FindNames() const {
  ByName lines;
  for (const Value* line : _lines) lines[NameOf(line)] = line;
  return lines;
}

void JoinedLines::Name(JoinedLines& before, JoinedLines& here, JoinedLines& stored) {
  before.NameLike(before, "");
  stored.NameLike(before, "stored ");
  here.NameLike(before, "here ");
  here.PartFrom(stored, before);
  for (JoinedLines* each : {&before, &here, &stored}) each->NameResults();
}

void JoinedLines::NameLike(const JoinedLines& before, const std::string& newName) {
  const std::vector<size_t> places = Origins(before._lines, _lines).places;
  for (size_t i = 0; i < _lines.size(); ++i)
    (*_lines[i])["id"] = places[i] == None ? newName + std::to_string(i) : std::to_string(places[i]);
}

// A block with all that stands in it.
void JoinedLines::PartFrom(const JoinedLines& others, const JoinedLines& before) {
  const ByName theirs = others.FindNames(), old = before.FindNames();
  const std::vector<Spot> spots = FindSpots(_lines);
  std::vector<bool> isNew;
  for (Value* line : _lines) {
    const std::string name = NameOf(line);
    const auto known = old.find(name), other = theirs.find(name);
    const bool isOfBoth = known != old.end() && other != theirs.end() && !AreSame(line, known->second) &&
                          !AreSame(other->second, known->second) && !AreSame(line, other->second);
    const size_t block = spots[isNew.size()].block;
    isNew.push_back(isOfBoth || (block != None && isNew[block]));
    if (isNew.back()) (*line)["id"] = "own " + name;
  }
}

// By their numbers, a new line would change all those that use a later one.
void JoinedLines::NameResults() {
  const Lines results = FindResults(_lines);
  for (const Use& use : _uses)
    if (use.number < results.size())
      *use.result = NameOf(results[use.number]);
    else
      *use.result = use.number;
}

JoinedLines::Names JoinedLines::FindUsed(const JoinedLines& before) const {
  const ByName known = before.FindNames();
  Names used;
  // A line uses earlier ones.
  for (const Use& use : _uses | std::views::reverse) {
    const auto old = known.find(NameOf(use.line));
    const bool isNews = old == known.end() || !AreSame(old->second, use.line);
    if ((isNews || used.contains(NameOf(use.line))) && use.result->GetKind() == Value::Kind::Text)
      used.insert(use.result->AsText());
  }
  // With the blocks around them.
  const std::vector<Spot> spots = FindSpots(_lines);
  for (size_t i = _lines.size(); i-- > 0;)
    if (spots[i].block != None && used.contains(NameOf(_lines[i])))
      used.insert(NameOf(_lines[spots[i].block]));
  return used;
}

Value::List JoinedLines::Store(Value page, const PageWords& words) {
  Lines lines;
  Collect(page, lines);
  std::unordered_map<std::string, int> numbers;
  int next = 0;
  for (const Value* line : FindResults(lines)) numbers.emplace(NameOf(line), next++);
  for (Value* line : lines)
    ForEachUse(*line, words, [&](Value& result) {
      if (result.GetKind() != Value::Kind::Text) return;
      const auto found = numbers.find(result.AsText());
      result = found == numbers.end() ? -1 : found->second;
    });
  Value::List stored;
  Flatten(page.Find("lines")->AsList(), words, stored);
  return stored;
}

}  // namespace Kelbo
