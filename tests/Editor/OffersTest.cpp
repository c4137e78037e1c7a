#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>
#include <random>

#include "Editor/Kits/KitManager.h"
#include "EditorUI/Rules/LineCheck.h"
#include "EditorUI/Rules/RuleEditing.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Paths.h"
#include "Engine/Scene/SceneManager.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLog.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/CloudCollections.h"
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

TEST(OffersTest, AreEnoughForTheGames) {
  int count = 0;
  for (const std::string& guid : Listed("/GameLibrary")) {
    SCOPED_TRACE(guid);
    EditorGame game({}, guid);
    count += WriteAllAnew(game);
  }
  EXPECT_GT(count, 900);
}

TEST(OffersTest, AreEnoughForTheTemplates) {
  for (const std::string& guid : Listed("/TemplateLibrary")) {
    SCOPED_TRACE(guid);
    EditorGame game({}, guid, std::string(CloudCollections::TemplateCollection));
    EXPECT_GT(WriteAllAnew(game), 0);
  }
}

TEST(OffersTest, AreEnoughForTheKits) {
  EditorGame game;
  for (const std::string& guid : Listed("/KitLibrary")) {
    game.app.scenes.FindFirst<KitManager>()->ApplyKit(guid).Detach();
    game.Run(1);
  }
  EXPECT_GT(WriteAllAnew(game), 50);
}

// Taps whatever is offered, and after some words what ends the line.
class Scribbler {
 public:
  Scribbler(EditorGame& game, Instance& thing, unsigned seed)
      : _random(seed), _library(*game.app.assets.Get<RuntimeLibrary>()) {
    _rule = _library.rulePrototype->Clone();
    _rule->AddFunction();
    _rule->Functions()[0]->segments.AddNewExpression();
    _editing = std::make_unique<RuleEditing>(_rule, &thing);
    for (const auto& [guid, entity] : _library.entities) _entities.push_back(entity.get());
  }

  // Empty where the line could not be finished.
  Tokens WriteLine() {
    Tokens begun;
    for (size_t wanted = 1 + _random() % 8; begun.size() < wanted;) {
      const Tokens offered = Offer(begun);
      if (offered.empty()) break;
      begun = Append(begun, Any(offered));
    }
    // Whoever writes without a thought may go astray more than once.
    for (int i = 0; i < 10; ++i) {
      Tokens line = begun;
      while (LengthToGo(line) > 0 && line.size() < begun.size() + MostMoreWords)
        line = Append(line, FindEnd(line, Offer(line)));
      if (LengthToGo(line) == 0) return line;
    }
    ADD_FAILURE() << "This cannot be finished: " << TextOf(begun);
    return {};
  }

 private:
  static constexpr size_t MostMoreWords = 16;

  Tokens Offer(const Tokens& line) {
    _editing->factory.SetCurrentExpression(SegmentList::group, 0, *_editing->parser, line);
    return _editing->Offer(line, *_rule->Functions()[0]->segments.list[0]);
  }
  Tokens Append(const Tokens& line, const std::shared_ptr<Token>& word) {
    return _editing->autocompleter.Append(line, Autocompleter::Goal::Line, word);
  }
  // How much is open, missing or does not fit yet.
  size_t LengthToGo(const Tokens& line) {
    const OpenLine open(*_editing->parser, line);
    size_t length = 0;
    for (const OpenOperand& part : open.Operands()) {
      const bool isBracket = part.around && !part.word;
      length += 2 * size_t(part.missing) + isBracket + (!part.type || !OpenLine::IsValue(*part.type));
    }
    return open.Type() == RuleType::Error ? length + 1 : 0;
  }
  std::shared_ptr<Token> Any(const Tokens& offered) {
    const auto word = offered[_random() % offered.size()];
    if (auto* thing = dynamic_cast<UserValueToken<Engine::Ref<Entity>>*>(word.get()))
      thing->SetUserValue(_entities[_random() % _entities.size()]);
    return word;
  }
  // The words that bring the line nearest to its end, which may show only after a second one.
  std::shared_ptr<Token> FindEnd(const Tokens& line, const Tokens& offered) {
    if (_random() % 5 == 0) return Any(offered);
    const auto [best, length] = FindBest(line, offered);
    if (length < LengthToGo(line)) return Any(best);
    Tokens leading;
    size_t shortest = length;
    for (const auto& word : best) {
      const Tokens longer = Append(line, word);
      const size_t next = FindBest(longer, Offer(longer)).second;
      if (next < shortest) leading.clear();
      if (next <= shortest) leading.push_back(word);
      shortest = std::min(next, shortest);
    }
    return Any(leading.empty() ? best : leading);
  }
  std::pair<Tokens, size_t> FindBest(const Tokens& line, const Tokens& offered) {
    Tokens best;
    size_t shortest = SIZE_MAX;
    for (const auto& word : offered) {
      const size_t length = LengthToGo(Append(line, word));
      if (length < shortest) best.clear();
      if (length <= shortest) best.push_back(word);
      shortest = std::min(length, shortest);
    }
    return {best, shortest};
  }

  std::minstd_rand _random;
  RuntimeLibrary& _library;
  std::shared_ptr<Rule> _rule;
  std::unique_ptr<RuleEditing> _editing;
  std::vector<Entity*> _entities;
};

// In a test of the game; only what a line speaks of may be missing there.
void RunAll(EditorGame& game, Entity& thing, const std::vector<Tokens>& lines) {
  auto& library = *game.app.assets.Get<RuntimeLibrary>();
  std::vector<std::shared_ptr<Rule>> rules;
  for (const Tokens& line : lines) {
    const auto& rule = rules.emplace_back(library.rulePrototype->Clone());
    rule->handlerName = TextOf(line);
    rule->AddFunction(std::make_shared<Function>(SegmentList({std::make_shared<LineSegment>(line)})));
    library.AddCustomRuntime(rule);
    thing.AddProperty(rule);
  }
  const GameController& controller = *game.app.assets.Get<GameControllerReference>()->Reference();
  game.TapButton("Try it");
  EXPECT_TRUE(game.RunUntil([&] { return controller.IsRunning(); }));
  game.Run(0.5f);
  for (const auto& rule : rules) EXPECT_TRUE(bool(rule->GetInstructions())) << rule->handlerName;
  using Kind = ErrorData::ExceptionType;
  for (const auto& item : controller.log->Items()) {
    const auto* error = dynamic_cast<const ErrorData*>(item.get());
    if (!error) continue;
    EXPECT_THAT(error->exceptionType, testing::AnyOf(Kind::MissingObject, Kind::NaN, Kind::DivideByZero))
        << error->Text() << ": " << error->Details();
  }
  game.TapButton("edit");
  game.Run(0.5f);
  for (const auto& rule : rules) {
    thing.RemoveProperty(*rule);
    library.RemoveCustomRuntime(rule->guid);
  }
}

// A few seconds' worth; KELBO_RANDOM_LINES asks for more.
TEST(OffersTest, EachLeadsToALineThatRuns) {
  EditorGame game({}, Listed("/GameLibrary").at(0));
  Instance& hero = *game.All("Hero").at(0);
  Entity& entity = hero.GetEntity();
  const char* wish = std::getenv("KELBO_RANDOM_LINES");
  const int count = wish ? std::atoi(wish) : 40;
  std::vector<Tokens> lines;
  {
    Scribbler scribbler(game, hero, 1);
    for (int i = 0; i < count; ++i) lines.push_back(scribbler.WriteLine());
  }
  // Some of them end the game, or stop its time.
  for (size_t i = 0; i < lines.size(); i += 20)
    RunAll(game, entity, {lines.begin() + long(i), lines.begin() + long(std::min(i + 20, lines.size()))});
}

}  // namespace
}  // namespace Kelbo
