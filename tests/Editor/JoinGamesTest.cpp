#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <sstream>

#include "Editor/JoinGames.h"

// Its own, since several tests may be compiled as one.
namespace Kelbo::JoinGamesTests {
namespace {

using Content = GameDataStore;
using testing::HasSubstr;
using testing::Not;

struct OnlyBlocks final : ILevelDocumentConverterProvider {
  LevelDocumentConverter GetConverter(std::string_view) const override {
    return ConvertLevel<VoxelLevelData>;
  }
};

template <class T>
T& Get(std::vector<T>& records, const std::string& guid) {
  return *std::ranges::find(records, guid, &T::guid);
}
template <class T>
void Remove(std::vector<T>& records, const std::string& guid) {
  std::erase_if(records, [&](const T& record) { return record.guid == guid; });
}

InstanceData Thing(const char* guid, const char* kind, float x) {
  InstanceData thing;
  thing.guid = guid;
  thing.entityGuid = kind;
  thing.position.x = x;
  return thing;
}

ParameterData Setting(const char* guid, Engine::Value value) {
  ParameterData setting;
  setting.guid = guid;
  setting.value = std::move(value);
  return setting;
}

PropertyData Ability(const char* guid, std::vector<ParameterData> settings = {}) {
  PropertyData ability;
  ability.guid = guid;
  ability.parameters = std::move(settings);
  return ability;
}

EntityData Kind(const char* guid, std::vector<PropertyData> abilities = {}) {
  EntityData kind;
  kind.guid = guid;
  kind.name = guid;
  kind.properties = std::move(abilities);
  return kind;
}

FunctionData Page(const char* id, const char* word) {
  FunctionData page;
  page.id = id;
  page.expressions.emplace_back().tokens.emplace_back().guid = word;
  return page;
}

VoxelData Cell(int x, int type) {
  VoxelData cell;
  cell.position.x = x;
  cell.type = type;
  return cell;
}
std::vector<VoxelData>& CellsOf(Content& content, const std::string& guid) {
  auto& level = *std::ranges::find(content.levels, guid, [](const auto& each) { return each->guid; });
  level = std::make_shared<VoxelLevelData>(dynamic_cast<VoxelLevelData&>(*level));  // others hold the old one
  return dynamic_cast<VoxelLevelData&>(*level).voxels.voxels;
}

void AddWorld(Content& content, const std::string& guid, std::vector<InstanceData> things) {
  WorldData& world = content.worlds.emplace_back();
  world.guid = guid;
  world.levelGuid = guid + "-ground";
  world.entityGuid = guid + "-sky";
  world.instances = std::move(things);
  const auto level = std::make_shared<VoxelLevelData>();
  level->guid = world.levelGuid;
  level->voxels.voxels = {Cell(0, 1), Cell(1, 1)};
  content.levels.push_back(level);
  content.entities.push_back(Kind(world.entityGuid.c_str()));
}

// Two worlds with a way between them, some crates and a rule of two pages.
struct Game {
  Game() {
    game.title = "Game";
    game.blocks = {"empty", "grass", "stone"};
    game.sprites = {"cat", "sun"};
    AddWorld(content, "hill", {Thing("a", "crate", 1), Thing("b", "crate", 2), Thing("out", "portal", 8)});
    AddWorld(content, "cave", {Thing("c", "crate", 3), Thing("in", "portal", 9)});
    AddWorld(content, "tower", {Thing("h", "hero", 1)});
    content.worlds[1].position.y = -1;
    content.worlds[2].position.y = 1;
    content.entities.push_back(Kind("hero", {Ability("player")}));
    content.entities.push_back(
        Kind("crate", {Ability("health", {Setting("hearts", 3), Setting("armour", 0)})}));
    PortalLinkData link;
    link.guid = "way";
    link.entryRoomGuid = "hill";
    link.entryPortalGuid = "out";
    link.exitRoomGuid = "cave";
    link.exitPortalGuid = "in";
    content.entities.push_back(
        Kind("portal", {Ability("links", {Setting("all", Engine::Value::List{Engine::ToValue(link)})})}));
    RuleData& rule = content.rules.emplace_back();
    rule.guid = "rule";
    rule.functions = {Page("1", "jump"), Page("2", "sing")};
  }
  std::shared_ptr<const GameCopy> Copy() const { return std::make_shared<const GameCopy>(game, content); }

  GameData game;
  Content content;
};

std::string Describe(GameCopy copy) {
  std::ostringstream text;
  text << copy.game.title << "; paintings:";
  for (const std::string& sprite : copy.game.sprites) text << " " << sprite;
  for (const WorldData& world : copy.content.worlds) {
    text << "; " << world.guid;
    if (world.position.x || world.position.y)
      text << "(" << world.position.x << "," << world.position.y << ")";
    text << ":";
    for (const InstanceData& thing : world.instances) text << " " << thing.guid << thing.position.x;
  }
  for (const auto& level : copy.content.levels) {
    text << "; " << level->guid << ":";
    std::map<int, std::string> cells;
    for (const VoxelData& cell : CellsOf(copy.content, level->guid))
      cells[cell.position.x] = copy.game.blocks.at(size_t(cell.type));
    for (const auto& [x, block] : cells) text << " " << block << x;
  }
  for (const EntityData& kind : copy.content.entities) {
    text << "; " << kind.name << ":";
    for (const PropertyData& ability : kind.properties) {
      text << " " << ability.guid;
      for (const ParameterData& setting : ability.parameters)
        if (setting.value.GetKind() == Engine::Value::Kind::List)
          text << " " << setting.value.AsList().size();
        else
          text << " " << setting.guid << setting.value.AsInt();
    }
  }
  text << "; screen:";
  for (const InstanceData& thing : copy.content.view->instances)
    text << " " << thing.guid << thing.position.x;
  for (const RuleData& rule : copy.content.rules) {
    text << "; " << rule.guid << ":";
    for (const FunctionData& page : rule.functions)
      for (const ExpressionData& line : page.expressions)
        for (const TokenData& word : line.tokens)
          text << " "
               << (word.guid == "block" ? copy.game.blocks.at(size_t(word.value.AsDouble())) : word.guid);
  }
  return text.str() + ";";
}

// With all that belongs to it.
void DeleteCave(GameData&, Content& c) {
  Remove(c.worlds, "cave");
  Remove(c.entities, "cave-sky");
  std::erase_if(c.levels, [](const auto& level) { return level->guid == "cave-ground"; });
  Remove(Get(c.worlds, "hill").instances, "out");
  Get(c.entities, "portal").properties[0].parameters[0].value = Engine::Value::List{};
}

using Change = void (*)(GameData&, Content&);
struct Case {
  const char* what;
  Change here, there;
  std::vector<const char*> has;
  std::vector<const char*> lacks = {};
};

const Case cases[] = {
    {"things, in one world and in two",
     [](GameData&, Content& c) {
       Get(c.worlds, "hill").instances.push_back(Thing("mine", "crate", 4));
       Remove(Get(c.worlds, "cave").instances, "c");
     },
     [](GameData&, Content& c) {
       Get(c.worlds, "hill").instances.push_back(Thing("theirs", "crate", 5));
       Get(Get(c.worlds, "hill").instances, "a").position.x = 7;
       Remove(Get(c.worlds, "hill").instances, "b");
     },
     {"hill: a7 out8 mine4 theirs5;", "cave(0,-1): in9;"}},
    {"what one deletes and another moves stays",
     [](GameData&, Content& c) { Remove(Get(c.worlds, "hill").instances, "a"); },
     [](GameData&, Content& c) { Get(Get(c.worlds, "hill").instances, "a").position.x = 7; },
     {"hill: a7 b2 out8;"}},
    {"what one moves and another deletes stays",
     [](GameData&, Content& c) { Get(Get(c.worlds, "hill").instances, "a").position.x = 7; },
     [](GameData&, Content& c) { Remove(Get(c.worlds, "hill").instances, "a"); },
     {" a7"}},
    {"cells, with the later one where both built",
     [](GameData&, Content& c) {
       auto& cells = CellsOf(c, "hill-ground");
       cells[0].type = 2;
       cells.push_back(Cell(2, 2));
       cells.push_back(Cell(4, 1));
     },
     [](GameData&, Content& c) {
       auto& cells = CellsOf(c, "hill-ground");
       cells.pop_back();
       cells.push_back(Cell(3, 2));
       cells.push_back(Cell(4, 2));
     },
     {"hill-ground: stone0 stone2 stone3 grass4;", "cave-ground: grass0 grass1;"}},
    {"painted blocks, of which both have the same place",
     [](GameData& g, Content& c) {
       g.blocks.push_back("ruby");
       CellsOf(c, "hill-ground").push_back(Cell(2, 3));
       FunctionData& page = Get(c.rules, "rule").functions.emplace_back(Page("mine", "put"));
       page.expressions[0].tokens.emplace_back().guid = "block";
       page.expressions[0].tokens[1].value = 3.0;
     },
     [](GameData& g, Content& c) {
       g.blocks.push_back("moss");
       CellsOf(c, "cave-ground").push_back(Cell(2, 3));
     },
     {"hill-ground: grass0 grass1 ruby2;", "cave-ground: grass0 grass1 moss2;", " put ruby;"}},
    {"a painting that has the name of another one from now on",
     [](GameData& g, Content&) {
       g.sprites = {"mine", "sun", "hat"};
     },
     [](GameData& g, Content&) { g.sprites.push_back("theirs"); },
     {"paintings: mine cat sun theirs hat;"}},
    {"settings and abilities of one kind",
     [](GameData&, Content& c) {
       EntityData& crate = Get(c.entities, "crate");
       crate.properties[0].parameters[0].value = 5;
       crate.properties.push_back(Ability("jumps"));
     },
     [](GameData&, Content& c) {
       EntityData& crate = Get(c.entities, "crate");
       crate.properties[0].parameters[1].value = 1;
       crate.properties.push_back(Ability("swims"));
     },
     {"crate: health hearts5 armour1 jumps swims;"}},
    {"pages of a rule",
     [](GameData&, Content& c) { Get(c.rules, "rule").functions.push_back(Page("mine", "dance")); },
     [](GameData&, Content& c) { Get(c.rules, "rule").functions[0] = Page("1", "run"); },
     {"rule: run sing dance;"}},
    {"a page that one deletes and another writes stays",
     [](GameData&, Content& c) { Get(c.rules, "rule").functions.erase(c.rules[0].functions.begin()); },
     [](GameData&, Content& c) { Get(c.rules, "rule").functions[0] = Page("1", "run"); },
     {"rule: run sing;"}},
    {"an order of pages",
     [](GameData&, Content& c) {
       std::swap(Get(c.rules, "rule").functions[0], Get(c.rules, "rule").functions[1]);
     },
     [](GameData&, Content& c) { Get(c.rules, "rule").functions.push_back(Page("3", "dance")); },
     {"rule: sing jump dance;"}},
    {"a new world, and a title",
     [](GameData& g, Content&) { g.title = "Crates"; },
     [](GameData& g, Content& c) {
       g.title = "Boxes";
       AddWorld(c, "moon", {Thing("m", "crate", 1)});
       c.worlds.back().position.x = 5;
     },
     {"Crates;", "moon(5,0): m1;", "moon-ground: grass0"}},
    {"a world that is deleted with all that belongs to it",
     DeleteCave,
     [](GameData&, Content& c) { CellsOf(c, "hill-ground").push_back(Cell(2, 1)); },
     {"hill: a1 b2;", "portal: links 0;"},
     {"cave"}},
    {"a world that is deleted while somebody builds there",
     DeleteCave,
     [](GameData&, Content& c) { CellsOf(c, "cave-ground").push_back(Cell(2, 1)); },
     {"hill: a1 b2 out8;", "cave(0,-1): c3 in9;", "cave-ground: grass0 grass1 grass2;",
      "cave-sky:", "portal: links 1;"}},
    {"a kind that is deleted while somebody places one",
     [](GameData&, Content& c) {
       Remove(c.entities, "crate");
       Remove(Get(c.worlds, "cave").instances, "c");
     },
     [](GameData&, Content& c) { Get(c.worlds, "hill").instances.push_back(Thing("new", "crate", 4)); },
     {"crate: health", "new4"}},
    {"two new kinds of one name",
     [](GameData&, Content& c) {
       c.entities.push_back(Kind("coin"));
       c.entities.back().guid = "mine";
     },
     [](GameData&, Content& c) {
       c.entities.push_back(Kind("coin"));
       c.entities.back().guid = "theirs";
     },
     {"coin:", "coin_1:"}},
    {"two worlds for one place",
     [](GameData&, Content& c) {
       AddWorld(c, "moon", {});
       c.worlds.back().position.x = 1;
     },
     [](GameData&, Content& c) {
       AddWorld(c, "sun", {});
       c.worlds.back().position.x = 1;
     },
     {"sun(1,0):"},
     {"moon(1,0):"}},
    {"two looks for one thing",
     [](GameData&, Content& c) { Get(c.entities, "crate").properties.push_back(Ability("model")); },
     [](GameData&, Content& c) { Get(c.entities, "crate").properties.push_back(Ability("painting")); },
     {"crate: health hearts3 armour0 model;"}},
    {"two sticks for one hero",
     [](GameData&, Content& c) {
       c.entities.push_back(Kind("my stick", {Ability("stick", {Setting("size", 2)})}));
       c.view.emplace().instances = {Thing("mine", "my stick", 0)};
     },
     [](GameData&, Content& c) {
       c.entities.push_back(Kind("stick", {Ability("stick", {Setting("size", 1)})}));
       c.view.emplace().instances = {Thing("theirs", "stick", 0)};
     },
     {" stick size2", "screen: theirs0;"},
     {"mine0"}},
    {"a hero whose world is deleted while somebody builds there",
     [](GameData&, Content& c) {
       Remove(c.worlds, "tower");
       std::erase_if(c.levels, [](const auto& level) { return level->guid == "tower-ground"; });
       Get(c.worlds, "hill").instances.push_back(Thing("new", "hero", 5));
     },
     [](GameData&, Content& c) { CellsOf(c, "tower-ground").push_back(Cell(2, 1)); },
     {"tower(0,1): h1;"},
     {"new5"}},
};

// Whoever is the first to save, both things are there.
TEST(JoinGamesTest, WhatTwoHaveChangedIsAllThere) {
  const JoinContext context{std::make_shared<OnlyBlocks>(),
                            {{"model", "painting"}, {"player", "stick"}, "player", "block"}};
  const auto start = Game().Copy();
  const KnownDraft known{start, start, {}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    Game here, there;
    each.here(here.game, here.content);
    each.there(there.game, there.content);
    const auto mine = here.Copy(), theirs = there.Copy();
    const KnownDraft joined = JoinGames(known, mine, theirs, context);
    const std::string text = Describe(*joined.stored);
    for (const char* part : each.has) EXPECT_THAT(text, HasSubstr(part));
    for (const char* part : each.lacks) EXPECT_THAT(text, Not(HasSubstr(part)));
    // The editor gets all of it, and the next save, in which nothing has changed, changes nothing.
    EXPECT_EQ(Describe(TakeNews(joined)), text);
    EXPECT_TRUE(JoinGames(joined, mine, joined.stored, context).stored->IsSame(*joined.stored));
    // What was saved already, say by a save whose answer was lost, is not there twice.
    EXPECT_EQ(Describe(*JoinGames(known, mine, joined.stored, context).stored), text);
  }
}

// Whoever opens a draft of an older version stores it in the form of today.
TEST(JoinGamesTest, WhatOnlyHasAnotherFormCanBeDeleted) {
  Game old, here;
  for (FunctionData& page : old.content.rules[0].functions) page.id.clear();
  here.content.rules.clear();
  const auto now = Game().Copy();
  const KnownDraft joined = JoinGames({now, old.Copy(), {}}, here.Copy(), now, {});
  EXPECT_THAT(Describe(*joined.stored), Not(HasSubstr("rule:")));
}

// ---- Lines of a page

const JoinContext writing{std::make_shared<OnlyBlocks>(),
                          {.page = {{{}, "if"}, {{}, "while"}, {{}, "else", "or"}, {{}, "end", "."}, "#"}}};

// Lines with "; " between them. #2 is the result of the third one. A line is called as it reads, or as it
// says: "b:B" is line b, and ":b" one of an older game.
std::shared_ptr<const GameCopy> Write(const std::string& page) {
  Game game;
  FunctionData& written = game.content.rules[0].functions[0];
  written.expressions.clear();
  std::istringstream lines(page);
  for (std::string line; std::getline(lines >> std::ws, line, ';');) {
    ExpressionData& stored = written.expressions.emplace_back();
    const size_t colon = line.find(':');
    stored.id = line.substr(0, colon);
    std::istringstream words(line.substr(colon + 1));
    for (std::string word; words >> word;) {
      TokenData& token = stored.tokens.emplace_back();
      token.guid = word[0] == '#' ? "#" : word;
      if (word[0] == '#') token.value = Engine::Value::Map{{"_actionIndex", std::stoi(word.substr(1))}};
      for (const TokenData& sign : {writing.rules.page.elseWord, writing.rules.page.endWord})
        if (sign.guid == word) token = sign;
    }
    for (const char* sign : {"if", "while", "else", "end"})
      if (stored.id == sign) stored.id.clear();
  }
  return game.Copy();
}

std::string Read(const GameCopy& copy) {
  std::string text;
  EXPECT_EQ(copy.content.rules[0].functions.size(), 2u);
  for (const ExpressionData& line : copy.content.rules[0].functions[0].expressions) {
    if (!text.empty()) text += ";";
    for (const TokenData& word : line.tokens) {
      text += (text.empty() ? "" : " ") + word.guid;
      if (word.guid == "#") text += std::to_string(word.value.Find("_actionIndex")->AsInt());
    }
  }
  return text;
}

TEST(JoinGamesTest, APageHasTheLinesOfAllWhoWriteIt) {
  const struct {
    const char *what, *before, *here, *there, *joined;
  } pages[] = {
      {"a line of each", "a", "a; mine", "a; theirs", "a; mine; theirs"},
      {"in a page without any", "", "mine", "theirs", "mine; theirs"},
      {"the same line, of which a page has several", "1:wait; red; 2:wait; blue",
       "3:wait; green; 1:wait; red; 2:wait; blue", "1:wait; red; 2:wait; black; blue",
       "wait; green; wait; red; wait; black; blue"},
      {"a line that one changes, and one before it", "a; b; c", "a; b:B; c", "a; new; b; c", "a; new; B; c"},
      {"a line that both change", "a; b; c", "a; b:mine; c", "a; b:theirs; c", "a; theirs; mine; c"},
      {"a line that one deletes and another changes", "a; b; c", "a; c", "a; b:B; c", "a; B; c"},
      {"a line that one deletes while both write another", "a; b", "a; 1:wait", "a; b; 2:wait",
       "a; wait; wait"},
      {"a line that one copies and another changes", "a; b", "a; b; 2:b", "a; b:B", "a; B; b"},
      {"a line that one moves", "a; b; c", "b; c; a", "a; b; new; c", "b; new; c; a"},
      {"a line that one moves and another changes", "a; b; c", "b; c; a", "a:A; b; c", "b; c; A"},
      {"a line that both move", "a; b; c; d", "b; a; c; d", "b; c; d; a", "b; a; c; d"},
      {"two lines that two move", "a; b; c; d; e", "b; a; c; d; e", "a; b; c; e; d", "b; a; c; e; d"},
      {"lines of one block", "if; is it; a; end", "if; is it; a; mine; end", "if; is it; theirs; a; end",
       "if; is it; theirs; a; mine; end"},
      {"a condition, and a line below it", "if; c:is it; a; end", "if; c:is he; a; end",
       "if; c:is it; a; b; end", "if; is he; a; b; end"},
      {"a condition that both change", "if; c:is it; a; end", "if; c:is he; a; end", "if; c:is she; a; end",
       "if; is she; a; end; if; is he; a; end"},
      {"a block around what another changes", "a; b", "while; is it; a; b; end", "a; b:B; c",
       "while; is it; a; B; end; c"},
      {"a line below one that goes into a block", "a; b", "a; b; mine", "a; if; is it; b; end",
       "a; if; is it; b; end; mine"},
      {"a line behind one that goes into a block", "a; b; c; if; is it; d; end",
       "a; b; mine; c; if; is it; d; end", "a; c; if; is it; d; b; end", "a; mine; c; if; is it; d; b; end"},
      {"a line that goes behind a block, and one that goes into it", "a; b; if; is it; c; end",
       "a; if; is it; c; end; b", "b; if; is it; c; a; end", "if; is it; c; a; end; b"},
      {"blocks that go into each other", "if; a; end; if; b; end", "if; a; if; b; end; end",
       "if; b; if; a; end; end", "if; a; if; b; end; end"},
      {"a block that one deletes and another writes", "a; if; is it; b; end; c", "a; c",
       "a; if; is it; b; else; d; end; c", "a; if; is it; b; else; d; end; c"},
      {"blocks in blocks", "if; is it; while; is he; a; end; end",
       "if; is it; while; is he; a; mine; end; end; if; is she; b; end",
       "if; is it; theirs; while; is he; a; end; end",
       "if; is it; theirs; while; is he; a; mine; end; end; if; is she; b; end"},
      {"a line that another one uses, and that one", "a; u:use #0", "a:A; mine; u:use #0", "a; u:take #0",
       "A; mine; take #0"},
      {"a line that one writes anew, and what it used", "a; u:use #0", "a; u:take", "u:use", "take"},
      {"what a line used, and one that another writes anew", "a; u:use #0", "u:use", "a; u:take", "take"},
      {"a line that one changes, and what used it", "a; u:use #0 again", "a:A; u:use #0 again", "u:use",
       "A; use #0 again"},
      {"what used a line, and another who changes that", "a; u:use #0 again", "u:use", "a:A; u:use #0 again",
       "A; use #0 again"},
      {"results of lines that move on", "a; b; u:use #1", "a; b; u:use #1; use #0; use #3",
       "new; a; b; u:use #2", "new; a; b; use #2; use #1; use #4"},
      {"results of two lines that were one", "a; b", "a; b:mine; use #1", "a; b:theirs; take #1",
       "a; theirs; mine; use #2; take #1"},
      {"a function whose result both change", "a; r:return 0", "a; r:return 1", "a; theirs; r:return 2",
       "a; theirs; return 2; return 1"},
      {"another result", "a; b; u:use #0", "a; b; u:use #1", "new; a; b; u:use #1", "new; a; b; use #2"},
      {"a line that one deletes while another uses its result", "a; b; c", "a; b; c; use #1", "a; c",
       "a; b; c; use #1"},
      {"a block that one deletes while another uses what is in it", "if; is it; a; end; b",
       "if; is it; a; end; b; use #0", "b", "if; is it; a; end; b; use #0"},
      {"a function that gives back something else", "r:return 0", "a; r:return 0", "r:return 1",
       "a; return 1"},
      {"a block that nobody has closed", "a", "a; if; is it; b", "a; c", "a; if; is it; b; end; c"},
      {"a page that an older version has stored", ":a; :b; :c; :b", ":a; mine; :b; :b", ":a; :b; theirs; :b",
       "a; mine; b; theirs; b"},
  };
  for (const auto& each : pages) {
    SCOPED_TRACE(each.what);
    const auto before = Write(each.before), here = Write(each.here);
    const KnownDraft known{before, before, {}};
    const KnownDraft joined = JoinGames(known, here, Write(each.there), writing);
    EXPECT_EQ(Read(*joined.stored), each.joined);
    EXPECT_EQ(Read(*JoinGames(known, here, joined.stored, writing).stored), each.joined);  // saved already
  }
}

// While somebody writes in a rule, his editor doesn't take in what others make of it.
TEST(JoinGamesTest, WhoGoOnWritingALineLeaveNothingOfItBehind) {
  const auto start = Write("a; s:set");
  KnownDraft mine{start, start, {}}, theirs = mine;
  auto stored = start;
  for (const char* word : {"x", "x 1", "x 12"}) {
    mine = JoinGames(mine, Write(std::string("a; s:set ") + word), stored, writing);
    theirs = JoinGames(theirs, Write(std::string("a; s:set; b:b ") + word), mine.stored, writing);
    stored = theirs.stored;
    EXPECT_EQ(Read(*stored), std::string("a; set ") + word + "; b " + word);
  }
}

TEST(JoinGamesTest, ALineThatOneHasTakenInIsNoOther) {
  const auto start = Write("a; b");
  KnownDraft known = JoinGames({start, start, {}}, Write("a; b:mine"), Write("a; b:theirs"), writing);
  known = AfterNews(known, known.stored, TakeNews(known));
  // He deletes what was his. The friend, who still sees it, writes on there.
  known = JoinGames(known, Write("a; b:theirs"), known.stored, writing);
  known = JoinGames(known, Write("a; b:theirs 3"), Write("a; b:theirs; b':mine 2"), writing);
  EXPECT_EQ(Read(*known.stored), "a; theirs 3; mine 2");
}

// Whoever may build in a draft may store anything there.
TEST(JoinGamesTest, ARuleThatCannotBeReadGivesWayToWhoWritesInIt) {
  const auto start = Write("a"), mine = Write("a; mine");
  GameDataStore damaged = start->content;
  Engine::Value rule = Engine::ToValue(damaged.rules.at(0));
  rule["category"] = 5;
  rule["functions"].AsList()[0]["expressions"] =
      Engine::Value::List{Engine::Value::Map{{"tokens", Engine::Value::List{Engine::Value::Map()}}}};
  damaged.unread.push_back({"rules", damaged.rules[0].guid, rule});
  damaged.rules.clear();
  const auto stored = std::make_shared<const GameCopy>(start->game, damaged);
  const KnownDraft joined = JoinGames({start, start, {}}, mine, stored, writing);
  EXPECT_TRUE(joined.stored->HasSameContent(*mine));
  EXPECT_EQ(Read({start->game, TakeNews(joined).content}), "a; mine") << "and he goes on writing";
  EXPECT_FALSE(AfterNews({start, stored, {}, true, {{"rules", "rule"}}}, start, *stored).HasNews())
      << "Nobody can show it.";
  // Two may have mended it.
  EXPECT_EQ(Read(*JoinGames({stored, stored, {}}, mine, Write("a; theirs"), writing).stored),
            "a; mine; theirs");
}

}  // namespace
}  // namespace Kelbo::JoinGamesTests
