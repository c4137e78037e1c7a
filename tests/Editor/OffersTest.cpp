#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <deque>
#include <fstream>
#include <functional>
#include <map>
#include <random>
#include <set>

#include "Database/CurrentGame.h"
#include "Editor/Kits/KitManager.h"
#include "EditorUI/Rules/LineCheck.h"
#include "EditorUI/Rules/RuleEditing.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Paths.h"
#include "Engine/Scene/SceneManager.h"
#include "RuleSystem/FunctionParser.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLog.h"
#include "RuleSystem/VariableTokens.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/GameController.h"
#include "Runtime/GameLibrary.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Storage/GameData.h"
#include "tests/Editor/EditorGame.h"

// What the rule editor offers is enough for every line that comes with the app.
namespace Kelbo {
namespace {

std::string TextOf(const Tokens& line) {
  std::string text;
  for (const auto& word : line) text += word->ValueString().empty() ? word->Name() : word->ValueString();
  for (const auto& word : line) text += " | " + word->Name();
  return text;
}

bool IsOffered(const Tokens& offered, const Token& wanted) {
  return std::ranges::any_of(offered, [&](const auto& word) {
    return dynamic_cast<const UserValueTokenBase*>(&wanted) ? &word->Definition() == &wanted.Definition()
                                                            : word->Equals(wanted);
  });
}

// The editor opens a rule for a thing; some stand in worlds that are not loaded.
Instance& MakeThing(EditorGame& game, const std::shared_ptr<Entity>& entity) {
  auto& instance = game.app.scenes.Active().Create("Edited").AddComponent<Instance>();
  instance.Initialize({"edited", entity->guid, "Edited", {}, {}, Engine::Vector3::One, true}, entity);
  return instance;
}

// Writes each line of a rule anew, from nothing, and counts the words.
int WriteAnew(const std::shared_ptr<Rule>& rule, Instance& thing) {
  RuleEditing editing(rule, &thing);
  int count = 0;
  for (size_t page = 0; page < rule->Functions().size(); ++page) {
    editing.factory.SelectPage(int(page));
    const Function& lines = *rule->Functions()[page];
    const auto results = lines.GetResults();
    const std::function<void(const SegmentList&)> write = [&](const SegmentList& list) {
      for (const SegmentPtr& segment : list.list) {
        const Expression* wanted = segment->Condition();
        if (!wanted) wanted = &dynamic_cast<const LineSegment&>(*segment).expression;
        const auto before = std::ranges::count_if(
            results, [&](const LineSegment* result) { return result->index < segment->index; });
        Tokens line;
        for (const auto& word : wanted->tokens) {
          editing.factory.SetCurrentExpression(SegmentList::group, int(before), *editing.parser, line);
          if (!IsOffered(editing.Offer(line, *segment), *word)) {
            ADD_FAILURE() << "Nobody offers " << word->Name() << " after " << TextOf(line);
            break;
          }
          line = editing.autocompleter.Append(line, RuleEditing::GoalOf(*segment), word);
          ++count;
        }
        EXPECT_EQ(line, wanted->tokens) << TextOf(wanted->tokens);
        EXPECT_EQ(LineCheck(editing).Find(line, RuleEditing::GoalOf(*segment)).text, "") << TextOf(line);
        EXPECT_TRUE(segment->Condition() || !LineCheck::DoesNothing(line)) << TextOf(line);
        for (const SegmentList* branch : segment->Blocks()) write(*branch);
      }
    };
    write(lines.segments);
  }
  return count;
}

int WriteAllAnew(EditorGame& game) {
  const auto library = game.app.assets.Get<RuntimeLibrary>();
  int count = 0;
  for (const auto& rule : library->GetRuntimes<Rule>()) {
    const auto entities = library->entities.GetWithAnyProperty({rule});
    if (rule == library->rulePrototype || entities.empty()) continue;
    SCOPED_TRACE(entities[0]->entityName + ": " + rule->handlerName);
    count += WriteAnew(rule, MakeThing(game, entities[0]));
  }
  return count;
}

std::vector<std::string> Listed(const char* library) {
  std::ifstream file(Engine::Paths::DataFolder() + library + "/Order.txt");
  std::vector<std::string> guids;
  for (std::string guid; file >> guid;) guids.push_back(guid);
  return guids;
}

// Takes the place of the open one, without its scene.
void Read(EditorGame& game, const std::string& library, const std::string& guid) {
  const auto games = game.app.assets.Get<GameLibrary>();
  const auto current = game.app.assets.Get<CurrentGame>();
  games->folder = Engine::Paths::DataFolder() + library;
  current->SetGameData(games->GetGameData(guid), {});
  GameDataProcessor::ProcessGameData(*games->GetGameDataStore(guid), *game.app.assets.Get<RuntimeLibrary>(),
                                     game.Rooms(), *current);
}

TEST(OffersTest, AreEnoughForTheGamesAndTemplates) {
  EditorGame game;
  int count = 0;
  for (const char* library : {"/GameLibrary", "/TemplateLibrary"})
    for (const std::string& guid : Listed(library)) {
      SCOPED_TRACE(guid);
      Read(game, library, guid);
      const int written = WriteAllAnew(game);
      EXPECT_GT(written, 0);
      count += written;
    }
  EXPECT_GT(count, 900);
}

TEST(OffersTest, AreEnoughForTheKits) {
  EditorGame game;
  for (const std::string& guid : Listed("/KitLibrary")) {
    game.app.scenes.FindFirst<KitManager>()->ApplyKit(guid).Detach();
    game.Run(1);
  }
  EXPECT_GT(WriteAllAnew(game), 50);
}

// What decides over the next word: the line so far, and what is open at its end.
std::vector<size_t> EndOf(const OpenLine& open) {
  const auto hash = [](const auto& type) { return type ? type->Hash() : 0; };
  const OpenOperand& last = open.Operands().back();
  const void* word = last.type || !last.word ? nullptr : &last.word->Definition();
  return {hash(open.Operands().front().type), hash(last.type), std::hash<const void*>()(word),
          last.type ? 0 : last.before.size()};
}

// Whoever adds a word, but no place where makers find it, fails here.
TEST(OffersTest, EveryWordIsFoundSomewhere) {
  EditorGame game;
  Read(game, "/GameLibrary", Listed("/GameLibrary").front());
  auto& library = *game.app.assets.Get<RuntimeLibrary>();
  const auto rule = library.rulePrototype->Clone();
  for (const auto& prototype : library.parameterTypePrototypes) {
    const auto value = prototype->Clone();
    library.AddCustomRuntime(value);
    rule->PushParameterType(value);
  }
  rule->AddFunction();
  rule->AddCallable();
  RuleEditing editing(rule, &MakeThing(game, library.entities.GetFirstWithProperty<PropertyTagPlayer>()));
  std::set<const ITokenDefinition*> missing;
  for (const TokenDefinitions& words :
       {editing.parser->PrefixDefinitions(), editing.parser->InfixDefinitions()})
    for (const ITokenDefinition* word : words)
      if (!dynamic_cast<const TokenDefinition&>(*word).IsHidden()) missing.insert(word);
  // Only for a thing that shows a moving picture.
  for (const char* word : {"Sprite3DAnimPlayFunction", "SpriteUIAnimPlayFunction"})
    missing.erase(game.app.assets.Get<TokenDefinition>(word).get());

  for (const int page : {0, 1}) {
    // In a loop, after a line that gives a value and has a name.
    const auto loop = editing.SegmentKinds().back()->CreateNew();
    const auto edited = std::make_shared<LineSegment>();
    loop->Blocks().front()->list = {edited};
    const auto make = [&](const char* entry) {
      return std::static_pointer_cast<Token>(game.app.assets.Get<TokenDefinition>(entry)->CreateToken());
    };
    const auto named = std::make_shared<LineSegment>(Tokens{make("SetVariableActionDefinition"),
                                                            make("IdentifierTokenDefinition"),
                                                            make("NumberTokenDefinition")});
    const auto given = std::make_shared<LineSegment>(Tokens{make("NumberTokenDefinition")});
    rule->Functions()[size_t(page)]->segments = SegmentList({named, given, loop});
    editing.factory.SelectPage(page);
    std::set<std::vector<size_t>> seen;
    for (std::deque<Tokens> lines{{}}; !lines.empty() && !missing.empty(); lines.pop_front()) {
      const Tokens& line = lines.front();
      editing.factory.SetCurrentExpression(SegmentList::group, 2, *editing.parser, line);
      for (const auto& word : editing.Offer(line, *edited)) {
        missing.erase(&word->Definition());
        Tokens longer = line;
        longer.push_back(word);
        const OpenLine open(*editing.parser, longer);
        if (!open.IsBroken() && seen.insert(EndOf(open)).second) lines.push_back(std::move(longer));
      }
    }
  }
  for (const ITokenDefinition* word : missing)
    ADD_FAILURE() << "Nobody offers \"" << dynamic_cast<const TokenDefinition&>(*word).displayName << "\".";
}

// Two lines, of which the second may use what the first gives.
struct Page {
  Tokens first, second;
  bool isCondition;  // the second
};

// Taps whatever is offered, and then leads each further word to an end.
class Scribbler {
 public:
  Scribbler(EditorGame& game, Instance& thing, unsigned seed)
      : _random(seed), _library(*game.app.assets.Get<RuntimeLibrary>()) {
    _rule = _library.rulePrototype->Clone();
    _rule->AddFunction();
    _editing = std::make_unique<RuleEditing>(_rule, &thing);
    // The thing itself would come again and again, each with all of the rules.
    for (const auto& [guid, entity] : _library.entities)
      if (entity.get() != &thing.GetEntity()) _entities.push_back(entity.get());
  }

  std::vector<Page> WritePages() {
    const auto kinds = _editing->SegmentKinds();
    Begin({kinds.front()->CreateNew()});
    const std::vector<Tokens> firstLines = WriteLines();
    if (firstLines.empty()) return {};
    const Tokens& first = firstLines[_random() % firstLines.size()];
    const bool isCondition = _random() % 3 == 0;
    Begin({std::make_shared<LineSegment>(first), kinds[isCondition]->CreateNew()});
    std::vector<Page> pages;
    for (Tokens& line : WriteLines()) pages.push_back({first, std::move(line), isCondition});
    return pages;
  }

 private:
  // All that begin in the same way.
  std::vector<Tokens> WriteLines() {
    Tokens begun;
    for (size_t wanted = _random() % 5; begun.size() < wanted;) {
      const Tokens offered = Offer(begun);
      if (offered.empty()) break;
      begun = Append(begun, offered[_random() % offered.size()]);
    }
    std::vector<Tokens> lines;
    for (const auto& word : Offer(begun)) lines.push_back(Append(begun, word));
    for (Tokens& line : lines) line = End(std::move(line));
    return lines;
  }

  void Begin(std::vector<SegmentPtr> segments) {
    _rule->Functions()[0]->segments = SegmentList(std::move(segments));
    _editing->factory.SelectPage(0);
  }
  const Segment& Edited() const { return *_rule->Functions()[0]->segments.list.back(); }
  Autocompleter::Goal Goal() const { return RuleEditing::GoalOf(Edited()); }

  // What is offered follows from what is open at the end, so it is looked up once for all lines that
  // are alike in that. The values of a page's own lines are offered where it is looked up.
  Tokens Offer(const Tokens& line) {
    const auto [known, isNew] = _offers.try_emplace(ShapeOf(OpenLine(*_editing->parser, line)));
    if (!isNew) return known->second;
    const size_t results = _rule->Functions()[0]->segments.list.size() - 1;
    _editing->factory.SetCurrentExpression(SegmentList::group, int(results), *_editing->parser, line);
    Tokens offered = _editing->Offer(line, Edited());
    for (const auto& word : offered)
      if (auto* thing = dynamic_cast<UserValueToken<Engine::Ref<Entity>>*>(word.get()))
        thing->SetUserValue(_entities[_random() % _entities.size()]);
    std::ranges::copy_if(offered, std::back_inserter(known->second), std::not_fn(IsOfPage));
    return offered;
  }
  static bool IsOfPage(const std::shared_ptr<Token>& word) {
    return dynamic_cast<const GetActionResultToken*>(word.get()) ||
           dynamic_cast<const GetVariableToken*>(word.get());
  }

  // Only where a word does not fit as it is, brackets or others may have to come with it.
  Tokens Append(const Tokens& line, const std::shared_ptr<Token>& word) {
    Tokens longer = line;
    longer.push_back(word);
    const OpenLine open(*_editing->parser, longer);
    const bool fits = !open.IsBroken() && std::ranges::none_of(open.Operands(), [](const OpenOperand& part) {
      return part.type && *part.type == RuleType::Error;
    });
    return fits ? longer : _editing->autocompleter.Append(line, Goal(), word);
  }

  // How much is open, missing or does not fit yet.
  size_t LengthToGo(const OpenLine& open) const {
    size_t length = 0;
    for (const OpenOperand& part : open.Operands()) {
      const bool isBracket = part.around && !part.word;
      length += 2 * size_t(part.missing) + isBracket + (!part.type || !OpenLine::IsValue(*part.type));
    }
    const RuleType type = open.Type();
    const bool isDone = Goal() == Autocompleter::Goal::Condition
                            ? OpenLine::IsValue(type) && type.CanConvertTo(RuleType::Bool)
                            : !(type == RuleType::Error);
    return isDone ? 0 : length + 1;
  }

  // What is open at the end of a line. The same words end all lines that are alike in it.
  std::vector<size_t> ShapeOf(const OpenLine& open) const {
    std::vector<size_t> shape{size_t(Goal())};
    for (const OpenOperand& part : open.Operands()) {
      const void* word = part.word ? &part.word->Definition() : nullptr;
      shape.insert(shape.end(),
                   {std::hash<const void*>()(word), size_t(part.precedence), size_t(part.missing)});
      for (const RuleType& type : part.before) shape.push_back(type.Hash());
      shape.push_back(part.type ? part.type->Hash() : 0);
    }
    return shape;
  }

  // Empty where the offers lead to no end.
  Tokens End(Tokens line) {
    const OpenLine open(*_editing->parser, line);
    if (LengthToGo(open) == 0) return line;
    const auto [known, isNew] = _endings.try_emplace(ShapeOf(open));
    if (isNew) {
      Tokens ended = FindEnd(line);
      if (ended.empty()) {
        _offers.clear();  // lines that are alike may still differ in a rare word
        ended = FindEnd(line);
      }
      if (ended.empty()) ADD_FAILURE() << "This cannot be finished: " << TextOf(line);
      const bool isSuffix = ended.size() > line.size() && std::equal(line.begin(), line.end(), ended.begin());
      const Tokens added(ended.begin() + (isSuffix ? long(line.size()) : 0), ended.end());
      // Where brackets came around what was there, or the value of another line of this page was
      // used, it is for this line alone.
      if (!isSuffix || std::ranges::any_of(added, IsOfPage)) {
        _endings.erase(known);
        return ended;
      }
      known->second = added;
    }
    line.insert(line.end(), known->second.begin(), known->second.end());
    return line;
  }

  // Those that lack least are led on first.
  Tokens FindEnd(const Tokens& start) {
    std::multimap<size_t, Tokens> begun{{0, start}};
    std::set<std::vector<size_t>> seen;
    for (int looks = 0; looks < 500 && !begun.empty(); ++looks) {
      const Tokens line = begun.extract(begun.begin()).mapped();
      for (const auto& word : Offer(line)) {
        Tokens longer = Append(line, word);
        const OpenLine open(*_editing->parser, longer);
        const size_t length = LengthToGo(open);
        if (length == 0) return longer;
        if (seen.insert(ShapeOf(open)).second) begun.emplace(8 * length + longer.size(), std::move(longer));
      }
    }
    return {};
  }

  std::minstd_rand _random;
  RuntimeLibrary& _library;
  std::shared_ptr<Rule> _rule;
  std::unique_ptr<RuleEditing> _editing;
  std::vector<Entity*> _entities;
  std::map<std::vector<size_t>, Tokens> _offers, _endings;
};

// In a test of the game; only what a line speaks of may be missing there.
void RunAll(EditorGame& game, Entity& thing, std::span<const Page> pages) {
  auto& library = *game.app.assets.Get<RuntimeLibrary>();
  std::vector<std::shared_ptr<Rule>> rules;
  for (const Page& page : pages) {
    const auto& rule = rules.emplace_back(library.rulePrototype->Clone());
    rule->handlerName = TextOf(page.first) + "\n" + TextOf(page.second);
    SegmentList segments({std::make_shared<LineSegment>(page.first)});
    if (page.isCondition) {
      segments.AddSegment(library.functionParser->segmentFactories.front()->CreateNew());
      segments.list.back()->Condition()->tokens = page.second;
      segments.list.back()->Blocks().front()->list.clear();
    } else {
      segments.AddSegment(std::make_shared<LineSegment>(page.second));
    }
    rule->AddFunction(std::make_shared<Function>(std::move(segments)));
    library.AddCustomRuntime(rule);
    thing.AddProperty(rule);
  }
  const GameController& controller = *game.app.assets.Get<GameControllerReference>()->Reference();
  game.TapButton("Try it");
  // Some lines end the game at once.
  EXPECT_TRUE(game.RunUntil([&] { return controller.GetState() >= RunState::Running; }));
  game.Run(0.1f);
  for (const auto& rule : rules) EXPECT_TRUE(bool(rule->GetInstructions())) << rule->handlerName;
  using Kind = ErrorData::ExceptionType;
  for (const auto& item : controller.log->Items()) {
    const auto* error = dynamic_cast<const ErrorData*>(item.get());
    if (!error) continue;
    const bool isAbsent = error->exceptionType == Kind::MissingObject || error->exceptionType == Kind::NaN ||
                          error->exceptionType == Kind::DivideByZero || !error->message.empty();
    EXPECT_TRUE(isAbsent) << error->Text();
  }
  game.TapButton("edit");
  game.Run(0.1f);
  for (const auto& rule : rules) {
    thing.RemoveProperty(*rule);
    library.RemoveCustomRuntime(rule->guid);
  }
}

// A few seconds' worth; KELBO_RANDOM_LINES asks for more, KELBO_SEED for others.
TEST(OffersTest, EachLeadsToALineThatRuns) {
  EditorGame game({}, Listed("/GameLibrary").at(0));
  Instance& hero = *game.All("Hero").at(0);
  const auto wish = [](const char* name, int usual) {
    const char* value = std::getenv(name);
    return value ? std::atoi(value) : usual;
  };
  const size_t count = size_t(wish("KELBO_RANDOM_LINES", 2000));
  std::vector<Page> pages;
  {
    Scribbler scribbler(game, hero, unsigned(wish("KELBO_SEED", 1)));
    while (pages.size() < count) std::ranges::move(scribbler.WritePages(), std::back_inserter(pages));
  }
  constexpr size_t most = 1000;
  for (size_t i = 0; i < pages.size(); i += most)
    RunAll(game, hero.GetEntity(), std::span(pages).subspan(i, std::min(most, pages.size() - i)));
}

}  // namespace
}  // namespace Kelbo
