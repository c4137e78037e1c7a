#include "Editor/JoinedLines.h"

#include <algorithm>
#include <unordered_set>

#include "Editor/JoinedOrder.h"
#include "Engine/Assets/AssetStore.h"
#include "Foundation/StatefulObject.h"
#include "RuleSystem/EvaluationContext.h"
#include "RuleSystem/Token.h"
#include "RuleSystem/TokenDefinition.h"

namespace Kelbo {

using Engine::Value;

namespace {

using Lines = std::vector<ExpressionData>;
using Names = std::vector<std::string>;
using Words = std::vector<TokenData>;

// ---- A page

// A list of lines: those of the page itself, or of a block.
struct Branch {
  std::string block;
  bool isElse = false;
  auto operator<=>(const Branch&) const = default;
};

bool AreSame(const TokenData& one, const TokenData& other) {
  return one.guid == other.guid && one.value == other.value;
}

struct Line {
  std::string id, idHere;  // among all who write; in the page as it was read
  Branch branch;
  const TokenData* block;  // the word before a condition
  ExpressionData text;     // names the lines whose results it uses, since their numbers change
  bool isChanged = false;
  std::string idBefore;  // of which it has become a new one

  bool IsSame(const Line& other) const {
    return block == other.block && std::ranges::equal(text.tokens, other.text.tokens, AreSame);
  }
};

struct Page {
  std::vector<Line> lines;
  std::unordered_map<std::string, size_t> places;
  std::map<Branch, Names> branches;

  const Line* Find(const std::string& id) const {
    const auto found = places.find(id);
    return found == places.end() ? nullptr : &lines[found->second];
  }
};

// Where a word names the line whose result it uses: by its number or, as long as pages are joined, by its id.
Value* FindName(TokenData& word, const PageWords& words) {
  return word.guid == words.result ? word.value.Find("_actionIndex") : nullptr;
}
const std::string* FindUsed(const TokenData& word, const PageWords& words) {
  const Value* name = word.guid == words.result ? word.value.Find("_actionIndex") : nullptr;
  return name && name->GetKind() == Value::Kind::Text ? &name->AsText() : nullptr;
}

// As `FunctionParser` does: the words of blocks that nest too deeply are lines.
Page Read(Lines stored, const PageWords& words) {
  AddIds(stored);
  Page page;
  Names results;
  struct Open {
    Branch branch;
    bool mayHaveElse = false;
  };
  std::vector<Open> open(1);
  for (size_t next = 0; next < stored.size(); ++next) {
    const auto isAt = [&](const TokenData& word) {
      return !stored[next].tokens.empty() && stored[next].tokens[0].guid == word.guid;
    };
    if (open.size() > 1 && isAt(words.endWord)) {
      open.pop_back();
    } else if (open.back().mayHaveElse && isAt(words.elseWord)) {
      open.back() = {{open.back().branch.block, true}};
    } else {
      const bool hasRoom = open.size() <= size_t(RuleLimits::nesting);
      const TokenData* block = nullptr;
      for (const TokenData* word : {&words.ifWord, &words.whileWord})
        if (hasRoom && isAt(*word)) block = word;
      if (block && ++next == stored.size()) stored.emplace_back();
      std::string id = stored[next].id;
      while (id.empty() || page.places.contains(id)) id += "'" + std::to_string(next);  // damaged
      page.places[id] = page.lines.size();
      page.lines.push_back({id, id, open.back().branch, block, std::move(stored[next])});
      if (block)
        open.push_back({{id}, block == &words.ifWord});
      else
        results.push_back(id);
    }
  }
  for (Line& line : page.lines)
    for (TokenData& word : line.text.tokens)
      if (Value* name = FindName(word, words)) {
        const bool isSound = name->GetKind() == Value::Kind::Int && size_t(name->AsInt()) < results.size();
        *name = isSound ? Value(results[size_t(name->AsInt())]) : Value(-1);
      }
  return page;
}

// ---- The joined page

class PageJoining {
 public:
  PageJoining(Page before, Page here, Page stored, const PageWords& words, LineNames& names)
      : _before(std::move(before)),
        _here(std::move(here)),
        _stored(std::move(stored)),
        _words(words),
        _names(names) {}

  Lines Join() {
    Recall();
    FindChanges(_here);
    FindChanges(_stored);
    Part();
    FindBranches();
    FindSurvivors();
    Write({});
    for (ExpressionData& line : _joined) Number(line.tokens);
    DropIds(_joined);
    return std::move(_joined);
  }

 private:
  // Where the lines that it uses, and the block around it, are called in another way.
  Line Rename(Line line, const LineNames& names) const {
    const auto nameOf = [&](const std::string& id) {
      const auto found = names.find(id);
      return found == names.end() ? id : found->second;
    };
    line.branch.block = nameOf(line.branch.block);
    for (TokenData& word : line.text.tokens)
      if (const std::string* used = FindUsed(word, _words)) *FindName(word, _words) = nameOf(*used);
    return line;
  }
  static void SetId(Page& page, Line& line, const std::string& id) {
    page.places.erase(line.id);
    page.places[id] = size_t(&line - page.lines.data());
    line.id = id;
  }

  // What has become a new line in an earlier save is that one, until the editor has taken it in or others
  // have deleted it.
  void Recall() {
    LineNames known;
    for (const Line& line : _before.lines) {
      const auto name = _names.find(line.id);
      if (name == _names.end()) continue;
      if (_before.Find(name->second) || _here.Find(name->second) || !_stored.Find(name->second))
        _names.erase(name);
      else
        known.insert(*name);
    }
    for (Page* page : {&_before, &_here})
      for (Line& line : page->lines) {
        line = Rename(std::move(line), known);
        if (const auto name = known.find(line.id); name != known.end()) SetId(*page, line, name->second);
      }
  }

  // Whoever deletes a line cuts those that used it, where that word stood. He has changed none of them: they
  // are cut at the end, if that line is still gone.
  void FindChanges(Page& page) const {
    for (Line& line : page.lines) {
      const Line* old = _before.Find(line.id);
      if (old && IsCut(line.text.tokens, old->text.tokens, page)) line.text = old->text;
      line.isChanged = !old || !line.IsSame(*old);
    }
  }
  bool IsCut(const Words& words, const Words& old, const Page& page) const {
    if (words.size() >= old.size() || !std::equal(words.begin(), words.end(), old.begin(), AreSame))
      return false;
    const std::string* used = FindUsed(old[words.size()], _words);
    return used && !page.Find(*used);
  }
  void Number(Words& words) const {
    const auto isGone = [this](const TokenData& word) {
      const std::string* used = FindUsed(word, _words);
      return used && !_numbers.contains(*used);
    };
    words.erase(std::ranges::find_if(words, isGone), words.end());
    for (TokenData& word : words)
      if (const std::string* used = FindUsed(word, _words)) *FindName(word, _words) = _numbers.at(*used);
  }

  // A line that both have changed becomes a new one here, with all that stands in it. So does a block that
  // is a line there, as an older version may call them alike.
  void Part() {
    LineNames parted;
    for (Line& line : _here.lines) {
      const Line* there = _stored.Find(line.id);
      if (!there) continue;
      const Line renamed = Rename(line, parted);
      const bool areBothChanged = (line.isChanged && there->isChanged) || !line.block != !there->block;
      const bool isOfBoth = areBothChanged && !renamed.IsSame(*there);
      if (!isOfBoth && !parted.contains(line.branch.block)) continue;
      std::string id = line.id;
      do id += "'";
      while (IsTaken(id, renamed));
      parted[line.id] = _names[line.idHere] = id;
      line.idBefore = line.id;
      SetId(_here, line, id);
      line.isChanged = true;
    }
    for (Line& line : _here.lines) line = Rename(std::move(line), parted);
  }
  // Not by itself: it may be saved already, by a save whose answer was lost.
  bool IsTaken(const std::string& id, const Line& line) const {
    const Line* there = _stored.Find(id);
    return _before.Find(id) || _here.Find(id) || (there && !there->IsSame(line));
  }

  // As it was changed here, or else as others have it. Null where nobody has it any more.
  const Line* Find(const std::string& id) const {
    const Line *here = _here.Find(id), *there = _stored.Find(id);
    return here && (here->isChanged || !there) ? here : there;
  }
  bool IsInBoth(const std::string& id) const { return _here.Find(id) && _stored.Find(id); }

  void FindBranches() {
    for (Page* page : {&_before, &_stored, &_here})
      for (const Line& line : page->lines) {
        page->branches[line.branch].push_back(line.id);
        _branches[line.id] = line.branch;
      }
    for (const Line& line : _stored.lines) {
      const Line *old = _before.Find(line.id), *here = _here.Find(line.id);
      const bool isMovedThere = old && here && here->branch == old->branch && line.branch != old->branch;
      if (isMovedThere && !IsInside(line.branch.block, line.id)) _branches[line.id] = line.branch;
    }
  }
  // Two may have put two blocks into each other.
  bool IsInside(std::string id, const std::string& block) const {
    while (!id.empty() && id != block) id = _branches.at(id).block;
    return !id.empty();
  }

  // What only one has stays if it is new or changed, with what it needs: the lines that it uses, and the
  // block around it.
  void FindSurvivors() {
    Names found;
    const auto keep = [&](const std::string& id) {
      if (Find(id) && _kept.insert(id).second) found.push_back(id);
    };
    for (const Page* page : {&_stored, &_here})
      for (const Line& line : page->lines)
        if (line.isChanged || IsInBoth(line.id)) keep(line.id);
    while (!found.empty()) {
      const std::string id = std::move(found.back());
      found.pop_back();
      const Line& line = *Find(id);
      if (line.isChanged || !IsInBoth(id))
        for (const TokenData& word : line.text.tokens)
          if (const std::string* used = FindUsed(word, _words)) keep(*used);
      keep(_branches.at(id).block);
      // A block that one has deleted comes back as it was.
      if (IsInBoth(id) || !_before.Find(id)) continue;
      for (const Page* page : {&_stored, &_here})
        for (const bool isElse : {false, true})
          if (const auto lines = page->branches.find({id, isElse}); lines != page->branches.end())
            std::ranges::for_each(lines->second, keep);
    }
  }

  // For a line that has gone into a block, that one stands there, unless it has a place of its own. What has
  // become a new line stands behind the old one.
  Names FindNames(const Page& page, const Branch& branch) const {
    const auto lines = page.branches.find(branch);
    if (lines == page.branches.end()) return {};
    std::unordered_set<std::string> known(lines->second.begin(), lines->second.end());
    known.insert("");
    Names names;
    for (const std::string& id : lines->second) {
      const std::string& old = page.Find(id)->idBefore;
      if (!old.empty() && _branches.at(old) == branch && known.insert(old).second) names.push_back(old);
      std::string block = id;
      while (!block.empty() && _branches.at(block) != branch) block = _branches.at(block).block;
      if (block == id || known.insert(block).second) names.push_back(block);
    }
    return names;
  }

  void Write(const Branch& branch) {
    const auto add = [this](const TokenData& word) { _joined.emplace_back().tokens = {word}; };
    const Names before = FindNames(_before, branch), here = FindNames(_here, branch);
    for (const std::string& id : JoinOrders(before, here, FindNames(_stored, branch))) {
      if (_kept.erase(id) == 0) continue;
      const Line& line = *Find(id);
      if (line.block) add(*line.block);
      _joined.push_back(line.text);
      _joined.back().id = id;
      if (!line.block) {
        _numbers.emplace(id, int(_numbers.size()));
        continue;
      }
      Write({id});
      add(_words.elseWord);
      const size_t size = _joined.size();
      Write({id, true});
      if (_joined.size() == size) _joined.pop_back();
      add(_words.endWord);
    }
  }

  Page _before, _here, _stored;
  const PageWords& _words;
  LineNames& _names;

  std::unordered_map<std::string, Branch> _branches;
  std::unordered_set<std::string> _kept;
  Lines _joined;
  std::unordered_map<std::string, int> _numbers;  // of results
};

}  // namespace

PageWords PageWords::Get() {
  const auto write = [](const char* name) {
    TokenData word;
    std::static_pointer_cast<Token>(Assets().Get<TokenDefinition>(name)->CreateToken())->WriteTo(word);
    return word;
  };
  return {write("IfTokenDefinition"), write("WhileTokenDefinition"), write("ConsumableTokenDefinition.Else"),
          write("ConsumableTokenDefinition.End"), write("GetActionResultTokenDefinition").guid};
}

Lines JoinLines(const Lines& before, const Lines& here, const Lines& stored, const PageWords& words,
                LineNames& names) {
  return PageJoining(Read(before, words), Read(here, words), Read(stored, words), words, names).Join();
}

}  // namespace Kelbo
