#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <future>
#include <map>
#include <set>
#include <sstream>
#include <thread>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/WorldProperties.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataDbCommon.h"
#include "Database/GameDataLoader.h"
#include "Editor/Autosave.h"
#include "Editor/GameEditor.h"
#include "Editor/OpenGame.h"
#include "Editor/WorldGrid.h"
#include "EditorUI/Creators/BlockCreator.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/OpenPanels.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBase.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/PortalLinks.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "Runtime/WorldTemplate.h"
#include "Services/Accounts.h"
#include "Services/DocumentStore.h"
#include "Services/Functions.h"
#include "Services/InviteCode.h"
#include "Services/ServiceHost.h"
#include "Storage/GameData.h"
#include "tests/Editor/EditorGame.h"
#include "tests/RuleSystem/RuleRunner.h"

// Friends build one game: three programs, each with a player of its own, build in the same draft
// without a pause. In the end there is that one draft, with all that anybody made in it, and nobody
// was asked anything.
//
// Here this takes some seconds. By hand the same goes on for as many as one wants, in a game of so many
// blocks, and what each of the three does can be said, too: "builds", "offline" (for the middle third),
// "dies" (in the middle) or "looks".
//
//   KELBO_TOGETHER="600 50000" ./test Editor TogetherTest.Three
//   KELBO_TOGETHER="60 0 builds offline dies" ./test Editor TogetherTest.Three
namespace Kelbo::TogetherTests {
namespace {

using Engine::Vector3;
using Engine::Vector3Int;
using std::filesystem::path;

const struct {
  const char* name;
  // What this one changes of what they have in common.
  const char *setting, *ability;
  std::string GameData::*word;
} friends[] = {{"Anna", "Health.healthPoints", "Wield", &GameData::title},
               {"Ben", "Jump.height", "ShootProjectile", &GameData::teaser},
               {"Cleo", "Control.speed", "TrailRenderer", &GameData::description}};

double Now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

std::string ReadFile(const path& file) {
  std::ostringstream text;
  text << std::ifstream(file).rdbuf();
  return text.str();
}

// ---- What a game holds, part by part, in whatever order it is stored

using Facts = std::multiset<std::string>;

template <class Record>
std::string Text(const Record& record) {
  return Engine::Json::Write(Engine::ToValue(record));
}

void Add(Facts& facts, WorldData world) {
  for (const InstanceData& thing : std::exchange(world.instances, {}))
    facts.insert("thing in " + world.guid + " " + Text(thing));
  facts.insert("world " + world.guid);
  facts.insert("so is world " + Text(world));
}

void Add(Facts& facts, EntityData kind) {
  for (PropertyData& ability : kind.properties) {
    const std::string place = kind.guid + " " + ability.guid;
    for (const ParameterData& setting : ability.parameters)
      facts.insert("setting " + place + " " + Text(setting));
    facts.insert("ability " + place);
  }
  kind.properties.clear();
  facts.insert("kind " + kind.guid);
  facts.insert("so is kind " + Text(kind));
}

void Add(Facts& facts, RuleData rule) {
  int number = 0;
  for (const FunctionData& page : std::exchange(rule.functions, {})) {
    const std::string place = " page " + std::to_string(++number) + " of " + rule.guid + " ";
    facts.insert("so is" + place + Text(page));
    for (const ExpressionData& line : page.expressions) facts.insert("line in" + place + Text(line));
  }
  facts.insert("rule " + Text(rule));
}

// Levels name their blocks by places in the game's list.
std::string BlockFact(const std::string& level, Vector3Int cell, int block) {
  const auto& blocks = StateOf<CurrentGame>()->GetGameData()->blocks;
  std::ostringstream text;
  text << "block in " << level << " " << cell.x << "," << cell.y << "," << cell.z << " "
       << (size_t(block) < blocks.size() ? blocks[size_t(block)] : "unknown");
  return text.str();
}

void Add(Facts& facts, LevelData& level) {
  auto& cells = *std::get<std::vector<VoxelData>*>(level.GetCells());
  for (const VoxelData& cell : std::exchange(cells, {}))
    facts.insert(BlockFact(level.guid, cell.position, cell.type));
  facts.insert("level " + Engine::Json::Write(level.ToDocument()));
}

Facts FactsOf(const EditorGame& game) {
  const GameDataStore content = SaveManager::CopyContent(*StateOf<RuntimeLibrary>(), game.Rooms());
  Facts facts;
  const auto addAll = [&](const auto& records) {
    for (const auto& record : records) Add(facts, record);
  };
  addAll(content.worlds);
  addAll(content.entities);
  addAll(content.rules);
  for (const auto& level : content.levels) Add(facts, *level);
  for (const InstanceData& element : content.view->instances) facts.insert("on the screen " + Text(element));
  for (const auto& each : friends)
    facts.insert("word " + (*StateOf<CurrentGame>()->GetGameData()).*each.word);
  return facts;
}

std::string Join(const Facts& facts) {
  std::string text;
  for (const std::string& fact : facts) text += fact + "\n";
  return text;
}

Facts Split(const std::string& text) {
  Facts facts;
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) facts.insert(line);
  return facts;
}

// Some of what only one of them has.
std::string Difference(const Facts& one, const Facts& other) {
  std::vector<std::string> found;
  const auto add = [&](const char* sign, const Facts& from, const Facts& without) {
    Facts more;
    std::ranges::set_difference(from, without, std::inserter(more, more.end()));
    for (const std::string& fact : more) found.push_back(sign + fact.substr(0, 300));
  };
  add("\n< ", one, other);
  add("\n> ", other, one);
  std::string text;
  for (size_t i = 0; i < std::min<size_t>(found.size(), 12); ++i) text += found[i];
  if (found.size() > 12) text += "\nand " + std::to_string(found.size() - 12) + " more";
  return text;
}

// What a friend has made and deleted, in a file that outlives him.
class Diary {
 public:
  explicit Diary(const path& file) : _file(file) {}

  void Write(char sign, const std::string& fact) {
    _file << sign << fact << std::endl;
    ++_length;
  }
  int Length() const { return _length; }
  // So many entries are surely in the draft.
  void WriteSaved(int length) { _file << '=' << length << std::endl; }

  // Whether each is to be there. What was changed after the last save may be so or so.
  static std::map<std::string, bool> Read(const path& file) {
    std::vector<std::string> entries;
    size_t saved = 0;
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);)
      if (line[0] == '=')
        saved = std::stoul(line.substr(1));
      else
        entries.push_back(line);
    std::map<std::string, bool> facts;
    for (size_t i = 0; i < saved; ++i) facts[entries[i].substr(1)] = entries[i][0] == '+';
    for (size_t i = saved; i < entries.size(); ++i) facts.erase(entries[i].substr(1));
    return facts;
  }

 private:
  std::ofstream _file;
  int _length = 0;
};

// ---- One of them

struct Errand {
  int number = 0;  // of the friend
  std::string way;
  double seconds = 0;
  std::string game;
  path folder;

  std::string Text() const {
    std::ostringstream text;
    text << number << " " << way << " " << seconds << " " << game << " " << folder.string();
    return text.str();
  }
  static Errand Read(const std::string& text) {
    Errand errand;
    std::string folder;
    std::istringstream(text) >> errand.number >> errand.way >> errand.seconds >> errand.game >> folder;
    errand.folder = folder;
    return errand;
  }
};

// Where each friend has what is only his own; the cloud is the same for all.
path HomeOf(const path& folder, const std::string& name) {
  const path home = folder / name;
  std::filesystem::create_directories(folder / "cloud");
  std::filesystem::create_directories(home);
  if (!std::filesystem::exists(home / "cloud"))
    std::filesystem::create_directory_symlink(folder / "cloud", home / "cloud");
  return home;
}

// Whoever is gone holds nobody up.
bool HasSaid(const path& folder, const std::string& name, const char* word) {
  return std::filesystem::exists(folder / (name + "." + word)) ||
         std::filesystem::exists(folder / (name + ".gone"));
}
void Say(const path& folder, const std::string& name, const char* word) {
  std::ofstream(folder / (name + "." + word));
}

class Friend {
 public:
  explicit Friend(const Errand& errand) : _errand(errand) {
    // From now on the others build while anything of this one's is on its way.
    _game.app.scheduler.waitsForResults = false;
  }

  void Run() {
    SayToAll("open");
    if (_errand.way == "looks")
      Live(_errand.seconds);
    else
      Build();
    Save();
    WaitFor("all is saved", [&] { return IsSaved(); });
    SayToAll("built");
    WaitUntilAllSeeTheSame();
    Facts complaints = Split(_game.Complaints());
    if (_errand.way == "offline") complaints.erase("ServiceError: There is no connection.");
    EXPECT_THAT(complaints, testing::IsEmpty());
  }

 private:
  using Step = void (Friend::*)();

  // All of it once, and then what goes quickly, for as long as wanted. In the middle something happens.
  void Build() {
    TakeTurns({&Friend::PaintBlock, &Friend::AddWorld, &Friend::DeleteWorld, &Friend::TeachHero,
               &Friend::MakeKind, &Friend::TryGame},
              0);
    const std::vector<Step> steps{&Friend::PlaceBlock,  &Friend::DeleteBlock, &Friend::PlaceThing,
                                  &Friend::DeleteThing, &Friend::WriteLine,   &Friend::SetHero,
                                  &Friend::WriteWord,   &Friend::ChangeWorld, &Friend::TapBlock};
    const double part = _errand.seconds / 3;
    TakeTurns(steps, part);
    if (_errand.way == "dies") DieSoon();
    SetOffline(_errand.way == "offline");
    TakeTurns(steps, part);
    SetOffline(false);
    TakeTurns(steps, part);
    while (_errand.way == "dies") TakeTurns(steps, part);
  }

  void TakeTurns(const std::vector<Step>& steps, double seconds) {
    const double end = Now() + seconds;
    do {
      ++_turn;
      for (const Step step : steps) {
        WaitFor("the game is open", [&] { return Open().IsOpen(); });
        (this->*step)();
        Live(0.1);
      }
      Save();
    } while (Now() < end);
  }

  // ---- What friends do

  // A place for each turn, and for each friend another one.
  Vector3Int NextCell(int height) const {
    return {_turn % 20 - 10, height + _errand.number, _turn / 20 - 10};
  }
  void SetBlock(Vector3Int cell, int block) {
    LevelBuilderBase& builder = *_game.Rooms().CurrentBuilder();
    const Vector3 middle = Vector3(float(cell.x), float(cell.y), float(cell.z)) + Vector3::One / 2;
    const std::string level = _game.Rooms().CurrentWorld()->Level()->guid;
    if (const int before = builder.GetPiece(middle)) _diary.Write('-', BlockFact(level, cell, before));
    builder.SetPiece(middle, block);
    if (block) _diary.Write('+', BlockFact(level, cell, block));
  }
  void PlaceBlock() { SetBlock(NextCell(20), 1 + _turn % 5); }
  void DeleteBlock() { SetBlock(NextCell(10), 0); }
  // By hand, for the first time.
  void TapBlock() {
    if (_turn > 3 || !IsInFirstWorld()) return;
    const Vector3Int cell(3 * _errand.number - 3, 0, -3);
    _game.TapButton("Ground");
    _game.Tap(Vector3(float(cell.x) + 0.5f, 0, float(cell.z) + 0.5f));
    const LevelBuilderBase& builder = *_game.Rooms().CurrentBuilder();
    const int inHand = builder.SelectedPieceIndex();
    EXPECT_EQ(_game.BlockAt(cell.x, cell.y, cell.z), builder.GetPieceSets().at(size_t(inHand))->Title());
    _diary.Write('+', BlockFact(_game.Rooms().CurrentWorld()->Level()->guid, cell, inHand));
  }
  void PaintBlock() {
    _game.TapButton("Ground");
    _game.TapButton("plus");
    _game.TapButton("New");
    WaitFor("the painter is open", [&] { return IsPainting(); });
    _game.Run(0.5f);
    _game.TapButton("Save");
    _game.Write("Its name", std::string(Name()) + "'s");
    _game.TapButton("Save and use it");
    WaitFor("the block is saved", [&] { return !IsPainting() && Open().IsOpen(); });
    SetBlock(NextCell(30), _game.Rooms().CurrentBuilder()->SelectedPieceIndex());
  }

  void PlaceThing() { Place(Library().entities.GetByPrototype(Prototype("Crate")).front()); }
  void Place(const std::shared_ptr<Entity>& kind) {
    const Vector3Int cell = NextCell(0);
    const Instance& thing = Editor().SpawnInstance(kind, {float(cell.x), 0, float(cell.z + 3 * cell.y)});
    NoteThing('+', thing.Guid());
  }
  // There were some for each from the start.
  void DeleteThing() {
    for (const auto& thing : _game.Rooms().CurrentWorld()->GetAllInstances())
      if (thing.info.name == Name()) {
        NoteThing('-', thing.Guid());
        return Editor().DeleteInstance(*_game.Edited().GetInstanceByGuid(thing.Guid()));
      }
  }
  void NoteThing(char sign, const std::string& guid) {
    WorldData world;
    _game.Rooms().CurrentWorld()->WriteTo(world);
    Note(sign, world, guid);
  }
  void MakeKind() {
    const auto coin = Editor().CreateEntity(Prototype("Coin"));
    _diary.Write('+', "kind " + coin->guid);
    Place(coin);
  }

  void AddWorld() {
    const auto& kinds = _game.app.assets.Get<WorldTemplateCollection>()->templates;
    WorldGrid::Cell place(0, 1);
    while (Grid().GetWorld(place)) ++place.y;
    EXPECT_TRUE(Grid().AddWorld(place, *kinds[2]));
    NoteWorld('+', *Grid().GetWorld(place));
  }
  void DeleteWorld() {
    const WorldGrid::Cell place(5 + 2 * _errand.number, 5);
    NoteWorld('-', *Grid().GetWorld(place));
    EXPECT_TRUE(Grid().RemoveWorld(place));
  }
  void NoteWorld(char sign, const World& world) {
    _diary.Write(sign, "world " + world.Guid());
    Facts ground;
    Add(ground, *world.Level()->Serialize());
    for (const std::string& fact : ground)
      if (fact.starts_with("block")) _diary.Write(sign, fact);
  }
  bool IsInFirstWorld() const { return _game.Rooms().CurrentWorld()->Position() == WorldGrid::Cell(); }
  void ChangeWorld() { Grid().ChangeToWorld({IsInFirstWorld() ? 1 : 0, 0}); }

  void TeachHero() {
    const auto kind = EntitySettings::FindKind(friends[_errand.number].ability);
    const auto hero = Hero();
    if (!hero->HasProperty(*kind)) {
      const auto learning = Editor().Teach(hero, kind);
      WaitFor("the hero has learned it", [&] { return learning.IsDone(); });
    }
    _diary.Write('+', "ability " + hero->guid + " " + kind->guid);
  }
  void SetHero() {
    const char* setting = friends[_errand.number].setting;
    const auto note = [&](char sign) {
      EntityData hero;
      Hero()->WriteTo(hero);
      Note(sign, hero, EntitySettings::FindType(setting)->guid);
    };
    note('-');
    EntitySettings::Apply({{setting, 1 + _turn % 9}}, *Hero());
    note('+');
  }
  // All write on one page. Each changes what he has written before.
  void WriteLine() {
    const auto rule = Hero()->GetProperty<Rule>();
    const auto note = [&](char sign) {
      RuleData data;
      rule->WriteTo(data);
      Note(sign, data, _line);
    };
    auto& lines = rule->Functions().at(0)->segments.list;
    const auto isMine = [&](const SegmentPtr& line) {
      ExpressionData data;
      dynamic_cast<const LineSegment&>(*line).expression.WriteTo(data);
      return Text(data).find(_line) != std::string::npos;
    };
    const auto old = _line.empty() ? lines.end() : std::ranges::find_if(lines, isMine);
    if (old != lines.end()) note('-');
    _line = std::string(Name()) + "-" + std::to_string(_turn) + ".";
    const SegmentPtr line = _rules.Segments("set note '" + _line + "'").list.at(0);
    const bool isMoved = old == lines.end() || _turn % 3 == 0;
    if (!isMoved) *old = line;
    if (isMoved && old != lines.end()) lines.erase(old);
    if (isMoved) lines.push_back(line);
    note('+');
  }
  void WriteWord() {
    std::string& word = (*StateOf<CurrentGame>()->GetGameData()).*friends[_errand.number].word;
    if (!word.empty()) _diary.Write('-', "word " + word);
    word = std::string("By ") + Name() + " " + std::to_string(_turn);
    _diary.Write('+', "word " + word);
  }
  void TryGame() {
    _game.TapButton("Try it");
    Live(0.5);
    _game.TapButton("edit");
  }

  template <class Record>
  void Note(char sign, const Record& record, const std::string& word) {
    Facts facts;
    Add(facts, record);
    for (const std::string& fact : facts)
      if (fact.find(word) != std::string::npos && !fact.starts_with("so is")) _diary.Write(sign, fact);
  }

  // ---- What happens to them

  void SetOffline(bool isOffline) { _game.app.System<Services::ServiceHost>().SetOffline(isOffline); }

  void DieSoon() {
    WaitFor("something is saved", [&] { return IsSaved(); });
    std::thread([this] {
      std::this_thread::sleep_for(std::chrono::duration<double>(_errand.seconds / 3));
      Say(_errand.folder, Name(), "gone");
      kill(getpid(), SIGKILL);
    }).detach();
  }

  // ---- Meanwhile

  void Save() {
    if (_saving.IsSet() && !_saving.IsDone()) return;
    NoteSaved();
    _lengthBeforeSave = _diary.Length();
    _saving = StateOf<AutosaveData>()->Autosave();
  }
  // What was noted before a save that has succeeded is in the draft.
  void NoteSaved() {
    if (_saving.IsSet() && !_saving.HasFailed()) _diary.WriteSaved(_lengthBeforeSave);
  }
  bool IsSaved() {
    if (!_saving.IsDone()) return false;
    NoteSaved();
    if (!_saving.HasFailed() && _lengthBeforeSave == _diary.Length()) return true;
    Save();
    return false;
  }

  void RunFrame() {
    _game.app.RunFrame(1 / 30.0f);
    usleep(10'000);
    if (OpenPanels::Get().IsEmpty() || IsPainting()) return;
    std::string texts;
    for (const auto* cover : _game.app.scenes.FindAll<Cover>())
      for (const auto* label : _game.app.scenes.FindAll<Engine::Label>())
        if (label->Object().IsUnder(cover->Object())) texts += " | " + label->Text();
    throw Engine::Error("Something covers the screen:" + texts);
  }
  void Live(double seconds) {
    for (const double end = Now() + seconds; Now() < end;) RunFrame();
  }
  void WaitFor(const char* what, const std::function<bool()>& condition) {
    constexpr double patience = 120;
    const double end = Now() + patience;
    while (!condition()) {
      if (Now() > end) throw Engine::Error(std::string("It never comes that ") + what + ".");
      RunFrame();
    }
  }
  void SayToAll(const char* word) {
    Say(_errand.folder, Name(), word);
    WaitFor(word, [&] {
      return std::ranges::all_of(friends,
                                 [&](const auto& each) { return HasSaid(_errand.folder, each.name, word); });
    });
  }

  void WaitUntilAllSeeTheSame() {
    std::string difference;
    const auto isSame = [&] {
      Live(0.3);
      if (!Open().IsOpen()) return false;
      const Facts mine = FactsOf(_game);
      const path file = _errand.folder / (std::string(Name()) + ".game");
      std::ofstream(file.string() + ".new") << Join(mine);
      std::filesystem::rename(file.string() + ".new", file);
      difference.clear();
      for (const auto& each : friends)
        if (!std::filesystem::exists(_errand.folder / (std::string(each.name) + ".gone")))
          difference +=
              Difference(mine, Split(ReadFile(_errand.folder / (std::string(each.name) + ".game"))));
      return difference.empty();
    };
    try {
      WaitFor("all see the same", isSame);
    } catch (const Engine::Error& error) {
      throw Engine::Error(error.what() + difference);
    }
    SayToAll("same");
  }

  bool IsPainting() const { return _game.app.scenes.FindFirst<BlockCreator>(); }
  const char* Name() const { return friends[_errand.number].name; }
  OpenGame& Open() const { return *StateOf<OpenGame>(); }
  RuntimeLibrary& Library() const { return *StateOf<RuntimeLibrary>(); }
  const Entity& Prototype(const char* name) const { return *_game.app.assets.Get<Entity>(name); }
  std::shared_ptr<Entity> Hero() const {
    return Library().entities.GetFirstWithProperty<PropertyTagPlayer>();
  }
  GameEditor& Editor() const { return *_game.app.scenes.FindFirst<GameEditor>(true); }
  WorldGrid& Grid() const { return *_game.app.scenes.FindFirst<WorldGrid>(true); }

  const Errand _errand;
  EditorGame _game{HomeOf(_errand.folder, Name()), _errand.game, "drafts", Name()};
  RuleWriter _rules{_game.app.assets};
  Diary _diary{_errand.folder / (std::string(Name()) + ".diary")};
  Engine::Task<> _saving;
  int _lengthBeforeSave = 0;
  int _turn = 0;
  std::string _line;  // written last
};

constexpr const char* errandOf = "KELBO_TEST_FRIEND";

TEST(FriendTest, Builds) {
  if (!getenv(errandOf)) GTEST_SKIP() << "only beside others";
  const Errand errand = Errand::Read(getenv(errandOf));
  try {
    Friend(errand).Run();
  } catch (const std::exception& error) {
    ADD_FAILURE() << error.what();
  }
  if (HasFailure()) Say(errand.folder, friends[errand.number].name, "gone");
}

// ---- All of them

class TogetherTest : public testing::Test {
 protected:
  // An older draft is as the last version left it.
  void Begin(bool isOlder) {
    _wish >> _seconds >> _blocks;
    EditorGame game(HomeOf(_folder.path, friends[0].name), "", "", friends[0].name);
    _guid = game.app.assets.Get<CurrentGame>()->Guid();
    Fill(game);
    if (isOlder)
      game.app.scenes.FindFirst<GameEditor>()
          ->AddEntity(*game.app.assets.Get<Entity>("Scenery"))
          ->AddProperty(EntitySettings::FindKind("WeaponMelee"));
    Wait(game, game.app.assets.Get<OpenGame>()->Save());
    game.app.assets.Get<OpenGame>()->Close();
    if (isOlder) ForgetWhatIsNew(game);
    Invite(game);
  }

  // Waits for the end of all three programs.
  void Build(std::vector<std::string> ways) {
    for (std::string& way : ways) _wish >> way;
    std::vector<std::future<int>> programs;
    for (size_t i = 0; i < ways.size(); ++i) {
      const Errand errand{int(i), ways[i], _seconds, _guid, _folder.path};
      const std::string program = std::filesystem::read_symlink("/proc/self/exe");
      const std::string command = "env -u GTEST_TOTAL_SHARDS -u GTEST_SHARD_INDEX " + std::string(errandOf) +
                                  "='" + errand.Text() + "' '" + program +
                                  "' --gtest_filter=FriendTest.Builds > '" + LogOf(i) + "' 2>&1";
      programs.push_back(std::async(std::launch::async, [=] { return std::system(command.c_str()); }));
    }
    for (size_t i = 0; i < ways.size(); ++i) {
      const int end = programs[i].get();
      const bool wasKilled = end == SIGKILL || end == (128 + SIGKILL) << 8;  // or so says the shell
      EXPECT_TRUE(ways[i] == "dies" ? wasKilled : end == 0) << ReadFile(LogOf(i));
    }
  }

  void ExpectOneGameWithAllInIt() {
    EditorGame game(_folder.path / friends[0].name, _guid, "drafts", friends[0].name);
    Services::ServiceHost server(game.app.scheduler, {(_folder.path / "cloud").string(), "server", true});
    EXPECT_EQ(Wait(game, server.documents.Get(Services::Query({"drafts"}))).size(), 1u);
    const Facts facts = FactsOf(game);
    for (const auto& each : friends) {
      Facts wrong;
      for (const auto& [fact, isThere] : Diary::Read(_folder.path / (std::string(each.name) + ".diary")))
        if (facts.count(fact) != size_t(isThere)) wrong.insert((isThere ? "+" : "-") + fact);
      EXPECT_EQ(Difference(wrong, {}), "") << each.name;
    }
    ExpectSound(game);
    game.TapButton("Try it");
    const auto& controller = *game.app.assets.Get<GameControllerReference>()->Reference();
    EXPECT_TRUE(game.RunUntil([&] { return controller.IsRunning(); }));
    game.Run(1);
    for (const auto& item : StateOf<RuleSystemLog>()->Items()) ADD_FAILURE() << item->Details();
    EXPECT_EQ(game.Complaints(), "");
  }

  std::unique_ptr<Services::ServiceHost> Enter(EditorGame& game, const char* name) {
    auto host = std::make_unique<Services::ServiceHost>(
        game.app.scheduler, Services::ServiceOptions{(_folder.path / "cloud").string(), name});
    Wait(game, host->accounts.SignInAnonymously());
    return host;
  }
  static std::vector<std::string> Texts(EditorGame& game) {
    std::vector<std::string> texts;
    for (const auto* label : game.app.scenes.FindAll<Engine::Label>()) texts.push_back(label->Text());
    return texts;
  }
  template <class T>
  static T Wait(EditorGame& game, Engine::Task<T> task) {
    EXPECT_TRUE(game.RunUntil([&] { return task.IsDone(); }));
    return task.Result();
  }

  const Engine::TemporaryFolder _folder;
  std::string _guid;

 private:
  // Each finds things, blocks and a world that he will delete.
  void Fill(EditorGame& game) {
    auto& editor = *game.app.scenes.FindFirst<GameEditor>();
    auto& grid = *game.app.scenes.FindFirst<WorldGrid>(true);
    const auto& kinds = game.app.assets.Get<WorldTemplateCollection>()->templates;
    const auto crate = editor.CreateEntity(*game.app.assets.Get<Entity>("Crate"));
    const auto fill = [&] {
      World& world = *game.Rooms().CurrentWorld();
      for (int i = 0; i < 3 * 20; ++i) {
        const Vector3 place(float(i / 3 - 10), 0, float(-10 + i % 3));
        InstanceDescriptor thing = *world.TryGetInstance(editor.SpawnInstance(crate, place).Guid());
        thing.info.name = friends[i % 3].name;
        world.AddOrUpdateInstance(thing);
        editor.Builder()->SetPiece({place.x + 0.5f, 10.5f + float(i % 3), -9.5f}, 1);
      }
    };
    fill();
    for (int i = 0; i < _blocks; ++i)
      editor.Builder()->SetPiece(
          Vector3(float(i % 100) - 50, -4 - float(i / 10'000), float(i / 100 % 100) - 50), 1);
    grid.AddWorld({1, 0}, *kinds[2]);
    for (int i = 0; i < 3; ++i) grid.AddWorld({5 + 2 * i, 5}, *kinds[2]);
    grid.ChangeToWorld({1, 0});
    fill();
    grid.ChangeToWorld({0, 0});
    const auto rule = RuleWriter(game.app.assets).NewRule("set note 'all'");
    editor.library->AddCustomRuntime(rule);
    editor.library->entities.GetFirstWithProperty<PropertyTagPlayer>()->AddProperty(rule);
  }

  // The last version knew one setting less, and no hero had to learn how to use a weapon.
  void ForgetWhatIsNew(EditorGame& game) {
    const std::string setting = EntitySettings::FindType("Health.ownHealth")->guid;
    Services::ServiceHost server(game.app.scheduler, {(_folder.path / "cloud").string(), "server", true});
    Services::WriteBatch batch;
    batch.Merge({"drafts", _guid},
                Engine::Value::Map({{"isMended", Services::DeletedField()}, {"version", 14}}));
    for (const auto& kind :
         Wait(game, server.documents.Get(Services::Query({"drafts", _guid, "entities"})))) {
      Engine::Value data = kind.Data();
      for (Engine::Value& ability : data["properties"].AsList())
        std::erase_if(ability["parameters"].AsList(),
                      [&](const Engine::Value& each) { return each.Find("guid")->AsText() == setting; });
      batch.Set(kind.Path(), data);
    }
    Wait(game, server.documents.Commit(batch));
  }

  // By its code.
  void Invite(EditorGame& game) {
    const Engine::Value code = Services::InviteCodeOf(_guid);
    Services::WriteBatch sharing;
    sharing.Set({"invites", code.AsText()}, Engine::Value::Map({{"gameGuid", _guid}}));
    sharing.Merge({"drafts", _guid}, Engine::Value::Map({{"isShared", true}, {"title", "Crates"}}));
    Wait(game, game.app.System<Services::DocumentStore>().Commit(sharing));
    for (const char* name : {friends[1].name, friends[2].name})
      Wait(game, Enter(game, name)->functions.Call("openInvite", Engine::Value::Map({{"code", code}})));
  }

  // What each editor sees to holds for what all have made, too.
  static void ExpectSound(EditorGame& game) {
    WorldGrid& grid = *game.app.scenes.FindFirst<WorldGrid>(true);
    Facts taken;  // names and places that only one can have
    for (const auto& world : game.Rooms().GetWorlds()) {
      const WorldGrid::Cell cell = world->Position();
      taken.insert("world " + std::to_string(cell.x) + " " + std::to_string(cell.y));
      for (const auto& portals :
           game.app.assets.Get<RuntimeLibrary>()->entities.GetByProperty<PropertyTagPortal>())
        for (const InstanceDescriptor& portal : world->GetAllInstances(*portals))
          taken.insert("portal in " + world->Guid() + " at " + RuleValue(portal.info.position).ToText());
      for (const auto& other : grid.GetNeighbors(cell))
        EXPECT_TRUE(grid.GetLink(world->Guid(), other->Guid()) || grid.GetLink(other->Guid(), world->Guid()))
            << cell.x << "," << cell.y << " and " << other->Position().x << "," << other->Position().y;
    }
    const auto hasPortal = [&](const std::string& world, const std::string& portal) {
      return game.Rooms().GetWorld(world) && game.Rooms().GetWorld(world)->TryGetInstance(portal);
    };
    for (const auto& link : grid.GetPortalLinks().links)
      EXPECT_TRUE(hasPortal(link->entryRoomGuid, link->entryPortalGuid) &&
                  hasPortal(link->exitRoomGuid, link->exitPortalGuid));
    for (const auto& [guid, entity] : game.app.assets.Get<RuntimeLibrary>()->entities) {
      if (entity->HasProperty<PropertyTagPlayer>()) taken.insert("hero");
      if (!entity->HasProperty<PropertyTagCamera>() && !entity->HasProperty<PropertyWorld>())
        taken.insert(entity->entityName);
      if (const PropertyState* look = entity->GetPropertyState(*EntitySettings::FindKind("SkinUI")))
        taken.insert(
            "on the screen " +
            look->GetParameter(*EntitySettings::FindType("SkinUI.anchor"))->Value().ToText() +
            look->GetParameter(*EntitySettings::FindType("SkinUI.anchoredPosition"))->Value().ToText());
    }
    for (const std::string& each : taken) EXPECT_EQ(taken.count(each), 1u) << each;
  }

  std::string LogOf(size_t number) const {
    return _folder.path / (std::string(friends[number].name) + ".log");
  }

  std::istringstream _wish{getenv("KELBO_TOGETHER") ? getenv("KELBO_TOGETHER") : ""};
  double _seconds = 1;
  int _blocks = 0;
};

TEST_F(TogetherTest, ThreeFriendsBuildOneGame) {
  Begin(false);
  Build({"builds", "builds", "builds"});
  ExpectOneGameWithAllInIt();
}

TEST_F(TogetherTest, WhoIsCutOffOrCloseAtOnceLosesNothing) {
  Begin(true);
  Build({"offline", "dies", "looks"});
  ExpectOneGameWithAllInIt();
}

// ---- Who may no longer build there

// His finger is on the screen while it happens.
TEST_F(TogetherTest, WhoSitsInAGameThatIsSharedWithAllReadsWhatHappened) {
  Begin(false);
  EditorGame game(HomeOf(_folder.path, "Ben"), _guid, "drafts", "Ben");
  Engine::ScriptedInput(game.app.System<Engine::Input>()).Down(1, {400, 300});
  const auto maker = Enter(game, "Anna");
  const auto change = [&](const char* field, const Engine::Value& value) {
    Wait(game, maker->documents.Merge({"drafts", _guid}, Engine::Value::Map({{field, value}})));
    for (const double end = Now() + 0.5; Now() < end; usleep(2'000)) game.app.RunFrame(1 / 30.0f);
  };
  change("publishedAt", Engine::DateTime::UtcNow());
  change("isPublished", true);
  Engine::ScriptedInput(game.app.System<Engine::Input>()).Up(1).Finish();
  game.Run(4);
  if (game.app.assets.Get<OpenGame>()->IsOpen()) {
    game.TapButton("Stone");
    game.Tap(Vector3(1.5f, 0, -2.5f));
    game.Run(4);
  }
  game.TakePicture("shared-with-all");
  EXPECT_THAT(Texts(game), testing::Contains(testing::HasSubstr("Its maker has shared it with everybody")));
  EXPECT_THAT(Texts(game), testing::Not(testing::Contains("Try again"))) << "it would not help";
}

TEST_F(TogetherTest, WhoIsShutOutWhileHeTriesTheGameReadsTheNameOfHisOwn) {
  Begin(false);
  EditorGame game(HomeOf(_folder.path, "Ben"), _guid, "drafts", "Ben");
  const std::string player = game.app.assets.Get<CurrentUser>()->user.guid;
  auto& documents = game.app.System<Services::ServiceHost>().documents;
  GameData other = GameDataDbCommon::CreateGameDraft(player, "");
  other.title = "Crates by me";
  Wait(game, documents.Set({"drafts", other.guid}, Engine::ToValue(other)));
  const auto maker = Enter(game, "Anna");
  game.TapButton("Stone");
  game.Tap(Vector3(1.5f, 0, -2.5f));
  Wait(game, maker->documents.Merge({"drafts", _guid}, Engine::Value::Map({{"isShared", false}})));
  game.TapButton("Try it");
  game.Run(4);
  game.TakePicture("shut-out-in-test");
  const std::string own = game.app.assets.Get<CurrentGame>()->Guid();
  ASSERT_NE(own, _guid);
  const std::string title =
      Wait(game, documents.Get(Services::StorePath{"drafts", own})).Find("title")->AsText();
  EXPECT_NE(title, "Crates by me") << "he has one of that name";
  EXPECT_THAT(Texts(game), testing::Contains(testing::HasSubstr('"' + title + '"')));
}

}  // namespace
}  // namespace Kelbo::TogetherTests
