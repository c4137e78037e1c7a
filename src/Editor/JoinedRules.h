#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "Editor/GameCopy.h"
#include "Editor/JoinedLines.h"

namespace Kelbo {

// What holds in every game, since the editor sees to it: one hero, one look for each thing, one world
// in each place. Two games of which this is true may be joined to one of which it isn't.
struct JoinedRules {
  std::set<std::string> looks;   // abilities of which a thing has one
  std::set<std::string> single;  // abilities of which a game has one kind: its hero, its portals, its stick
  std::string player;            // the hero's
  std::string block;             // the word of rules that names a block by its place in the game's list
  PageWords page;

  // Kinds of which others have made one, too, by the GUIDs of theirs.
  std::map<std::string, std::string> FindDoubles(const GameCopy& before, const GameCopy& here,
                                                 const GameCopy& stored) const;
  // The same with the words for blocks as this list has them.
  GameCopy FitBlocks(const GameCopy& game, const std::vector<std::string>& blocks) const;
  // Changes only what comes from here, so that friends never answer each other.
  void Mend(GameDataStore& joined, const GameCopy& here, const GameCopy& stored) const;
};

// Rules name blocks by their places in the game's list. Each such word gets the place of the same block in
// another one.
void TranslateBlocks(std::vector<RuleData>& rules, const std::string& word,
                     const std::vector<std::string>& known,
                     const std::function<size_t(const std::string& block)>& findPlace);
// The same with other GUIDs. Elements of the screen that others have, too, are left out.
GameCopy Rename(const GameCopy& game, const std::map<std::string, std::string>& guids);

}  // namespace Kelbo
