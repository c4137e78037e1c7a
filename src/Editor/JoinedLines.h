#pragma once

#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "Engine/Core/Value.h"

namespace Kelbo {

// The words that give a page of a rule its shape, by their GUIDs.
struct PageWords {
  std::string ifWord, whileWord, elseWord, endWord;
  std::string result;  // of another line, which it names by its number
};

// The lines of a page with names, so that they can be joined as other lists are. What stands in a block is
// a list of that block.
class JoinedLines {
 public:
  using Names = std::unordered_set<std::string>;

  // As they are stored; null: none.
  JoinedLines(const Engine::Value* stored, const PageWords& words);
  JoinedLines(const JoinedLines&) = delete;

  // Whether what is new or gone here is so there, too: by a save whose answer was lost. Before they have
  // names.
  bool AreSavedIn(const JoinedLines& stored, const JoinedLines& before) const;
  // Each is called as the one of which it was made. Of one that both have changed, both stay: here it is new.
  static void Name(JoinedLines& before, JoinedLines& here, JoinedLines& stored);
  // Those that new and changed ones can't do without: their results are used there.
  Names FindUsed(const JoinedLines& before) const;

  // With all of them, as a block has its own.
  const Engine::Value& Page() const { return _page; }
  static Engine::Value::List Store(Engine::Value page, const PageWords& words);

 private:
  struct Use {
    const Engine::Value* line;
    Engine::Value* result;
    size_t number;
  };
  using ByName = std::unordered_map<std::string, const Engine::Value*>;

  bool Has(const Engine::Value* line) const;
  // In this order, but for old ones that are gone there.
  bool AreIn(const JoinedLines& others, const JoinedLines& before) const;
  ByName FindNames() const;
  void NameLike(const JoinedLines& before, const std::string& newName);
  void PartFrom(const JoinedLines& others, const JoinedLines& before);
  void NameResults();

  Engine::Value _page;
  std::vector<Engine::Value*> _lines;  // in their order
  std::vector<Use> _uses;
};

}  // namespace Kelbo
