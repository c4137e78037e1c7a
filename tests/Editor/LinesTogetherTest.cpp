#include <gtest/gtest.h>

#include <map>
#include <random>
#include <set>

#include "Editor/JoinGames.h"
#include "RuleSystem/FunctionParser.h"
#include "tests/RuleSystem/RuleRunner.h"

namespace Kelbo {
namespace {

// Friends write on one page at random, with the rule open or not. Each line says which text it has and
// which line it is, so that none can be taken for another one.
class Friends {
 public:
  Friends(RuleRunner& runner, unsigned seed, int count) : _runner(runner), _random(seed) {
    _context.rules.page = PageWords::Get();
    const auto rule = NewRule();
    for (int i = Choose(6); i > 0; --i) {
      SegmentList& page = rule->Functions()[0]->segments;
      page.AddNewExpression();
      WriteNew(*rule, *page.list.back());
    }
    RuleData record = Store(*rule);
    if (Choose(2) == 0) ForgetIds(record);
    _stored = Copy(record);
    for (int i = 0; i < count; ++i) {
      Writer& writer = _writers.emplace_back(NewRule());
      Read(*writer.rule, record);
      writer.known = {Copy(Store(*writer.rule)), _stored, {}};
    }
  }

  void Write(int steps) {
    for (int i = 0; i < steps; ++i) {
      Writer& writer = _writers[size_t(Choose(int(_writers.size())))];
      switch (Choose(8)) {
        case 0:
          writer.isOpen = !writer.isOpen;
          break;
        case 1:
          BeginSave(writer);
          break;
        case 2:
          EndSave(writer);
          break;
        default:
          Change(*writer.rule);
      }
    }
  }

  // By a program that knows nothing of ids.
  void WriteInOldProgram() {
    const auto rule = NewRule();
    Read(*rule, _stored->content.rules.at(0));
    for (int i = 0; i < 3; ++i) Change(*rule);
    RuleData record = Store(*rule);
    ForgetIds(record);
    _stored = Copy(record);
  }

  void ExpectNothingIsLost(bool areAllOnce) {
    for (Writer& writer : _writers) writer.isOpen = false;
    bool areDone = false;
    for (int round = 0; round < 8 && !areDone; ++round) {
      areDone = true;
      for (Writer& writer : _writers) {
        const auto old = _stored;
        BeginSave(writer);
        EndSave(writer);
        areDone = areDone && !writer.known.HasNews() && old->IsSame(*_stored) &&
                  Copy(Store(*writer.rule))->IsSame(*_stored);
      }
    }
    EXPECT_TRUE(areDone) << "Not all have the same page, or news don't end.";

    const Function& page = *_writers[0].rule->Functions()[0];
    const auto results = page.GetResults();
    std::map<std::string, int> counts;
    for (const IExpression* line : page.GetLines()) {
      const Tokens& words = line->GetTokens();
      if (!words.empty()) ++counts[TextOf(words[0])];
      const auto* use =
          words.size() > 3 ? dynamic_cast<const GetActionResultToken*>(words[3].get()) : nullptr;
      if (!use) {
        EXPECT_TRUE(words.size() < 3 || _deleted.contains(TextOf(words[2]))) << "Words are gone.";
        continue;
      }
      ASSERT_LT(size_t(use->actionIndex), results.size());
      EXPECT_EQ(TextOf(results[size_t(use->actionIndex)]->expression.tokens.at(1)), TextOf(words[2]))
          << "It uses another result than its writer meant.";
    }
    for (const std::string& text : _written) {
      if (_gone.contains(text)) continue;
      EXPECT_GT(counts[text], 0) << text << " is lost.";
      EXPECT_TRUE(counts[text] < 2 || !areAllOnce) << text << " is there twice.";
    }
  }

 private:
  struct Writer {
    explicit Writer(std::shared_ptr<Rule> newRule) : rule(std::move(newRule)) {}
    std::shared_ptr<Rule> rule;
    KnownDraft known;
    KnownDraft::Copy saved;  // on its way
    bool isOpen = false;     // the rule: it takes in nothing
  };
  struct Place {
    SegmentList* list;
    int index;
  };

  int Choose(int count) { return int(_random() % unsigned(count)); }

  // ---- The rule

  std::shared_ptr<Rule> NewRule() {
    auto rule = _runner.NewRule("");
    rule->guid = "rule";
    return rule;
  }
  static RuleData Store(const Rule& rule) {
    RuleData record;
    rule.WriteTo(record);
    record.functions.at(0).id = "page";
    return record;
  }
  static void ForgetIds(RuleData& record) {
    for (ExpressionData& line : record.functions[0].expressions) line.id.clear();
  }
  void Read(Rule& rule, const RuleData& record) {
    rule.Initialize(record);
    rule.ReadFrom(record, *_runner.library);
  }
  static KnownDraft::Copy Copy(const RuleData& rule) {
    GameDataStore content;
    content.rules.push_back(rule);
    return std::make_shared<const GameCopy>(GameData(), content);
  }

  // ---- Saving, as the open game does it

  static void BeginSave(Writer& writer) {
    if (!writer.saved) writer.saved = Copy(Store(*writer.rule));
  }
  void EndSave(Writer& writer) {
    if (!writer.saved) return;
    writer.known = JoinGames(writer.known, std::exchange(writer.saved, nullptr), _stored, _context);
    _stored = writer.known.stored;
    const auto here = Copy(Store(*writer.rule));
    if (writer.isOpen || !writer.known.HasNews() || !here->IsSame(*writer.known.here)) return;
    const GameCopy joined = TakeNews(writer.known);
    Read(*writer.rule, joined.content.rules.at(0));
    writer.known = AfterNews(writer.known, Copy(Store(*writer.rule)), joined);
  }

  // ---- Writing, as the rule editor does it

  static std::string TextOf(const std::shared_ptr<Token>& word) { return word->ValueString(); }
  std::shared_ptr<Token> Text(const std::string& text) { return _runner.Line("'" + text + "'")[0]; }
  std::string NewName() { return "n" + std::to_string(_next++); }

  // Which text it is, which line, and perhaps whose result it uses.
  Tokens NewText(const Rule& rule, const std::string& line) {
    Tokens words{Text(_written.emplace_back(NewName())), Text(line)};
    const auto results = rule.Functions()[0]->GetResults();
    const int number = Choose(int(results.size()) * 3 + 1);
    if (size_t(number) >= results.size()) return words;
    const Tokens& used = results[size_t(number)]->expression.tokens;
    if (used.empty() || TextOf(used[1]) == line) return words;
    words.push_back(used[1]);
    words.push_back(_runner.Line("#" + std::to_string(number))[0]);
    return words;
  }
  SegmentPtr NewBlock() {
    const SegmentPtr block =
        _runner.library->functionParser->segmentFactories[size_t(Choose(2))]->CreateNew();
    block->Blocks()[0]->list = {std::make_shared<LineSegment>()};
    return block;
  }
  static Tokens& TokensOf(Segment& segment) {
    Expression* condition = segment.Condition();
    return condition ? condition->tokens : dynamic_cast<LineSegment&>(segment).expression.tokens;
  }
  static void CollectTokens(Segment& segment, std::vector<Tokens*>& all) {
    all.push_back(&TokensOf(segment));
    for (SegmentList* block : segment.Blocks())
      for (const SegmentPtr& inner : block->list) CollectTokens(*inner, all);
  }
  // When it has its place: the page then knows what it uses.
  void WriteNew(const Rule& rule, Segment& segment) {
    std::vector<Tokens*> all;
    CollectTokens(segment, all);
    for (Tokens* line : all) line->clear();  // a copy has those of another one
    for (Tokens* line : all) *line = NewText(rule, NewName());
  }

  static void FindPlaces(SegmentList& list, std::vector<Place>& lines, std::vector<Place>& gaps) {
    for (int i = 0; i <= int(list.list.size()); ++i) gaps.push_back({&list, i});
    for (int i = 0; i < int(list.list.size()); ++i) {
      lines.push_back({&list, i});
      for (SegmentList* block : list.list[size_t(i)]->Blocks()) FindPlaces(*block, lines, gaps);
    }
  }
  static bool Holds(const Segment& segment, const SegmentList* list) {
    return std::ranges::any_of(segment.Blocks(), [&](const SegmentList* block) {
      return block == list ||
             std::ranges::any_of(block->list, [&](const SegmentPtr& inner) { return Holds(*inner, list); });
    });
  }

  void Change(Rule& rule) {
    Function& page = *rule.Functions()[0];
    const auto reorder = [&](const std::function<void()>& operation) {
      ExpressionUtils::ChangeExpressionsOrder([&] { return page.GetResults(); },
                                              [&] { return page.GetLines(); }, operation);
    };
    std::vector<Place> lines, gaps;
    FindPlaces(page.segments, lines, gaps);
    const Place gap = gaps[size_t(Choose(int(gaps.size())))];
    const auto add = [&](const Place& place, const SegmentPtr& made) {
      reorder([&] { place.list->InsertAt(place.index, made); });
      WriteNew(rule, *made);
    };
    if (lines.empty() || Choose(4) == 0)
      return add(gap, Choose(3) == 0 ? NewBlock() : std::make_shared<LineSegment>());
    const Place place = lines[size_t(Choose(int(lines.size())))];
    const SegmentPtr segment = place.list->list[size_t(place.index)];
    switch (Choose(5)) {
      case 0:
        for (const IExpression* line : segment->GetLines()) {
          _gone.insert(TextOf(line->GetTokens().at(0)));
          _deleted.insert(TextOf(line->GetTokens().at(1)));
        }
        return reorder([&] { place.list->RemoveAt(place.index); });
      case 1:
        return add({place.list, place.index + 1},
                   _runner.library->functionParser->CloneSegment(*segment, *_runner.library));
      case 2:
        if (Holds(*segment, gap.list)) return;
        return reorder([&] {
          place.list->RemoveAt(place.index);
          gap.list->InsertAt(gap.index - (gap.list == place.list && gap.index > place.index), segment);
        });
      default:
        Tokens& words = TokensOf(*segment);
        _gone.insert(TextOf(words.at(0)));
        words = NewText(rule, TextOf(words.at(1)));
    }
  }

  RuleRunner& _runner;
  std::mt19937 _random;
  JoinContext _context;
  KnownDraft::Copy _stored;
  std::vector<Writer> _writers;
  int _next = 0;
  std::vector<std::string> _written;
  std::set<std::string> _gone;     // texts that were deleted, or written anew
  std::set<std::string> _deleted;  // lines
};

TEST(LinesTogetherTest, FriendsLoseNoLineOfARule) {
  RuleRunner runner;
  for (unsigned seed = 0; seed < 200 && !HasFailure(); ++seed) {
    SCOPED_TRACE(seed);
    Friends friends(runner, seed, 2 + int(seed % 3));
    const bool isOneOld = seed % 5 == 0;
    for (int i = 0; i < 4; ++i) {
      friends.Write(15);
      if (isOneOld) friends.WriteInOldProgram();
    }
    friends.ExpectNothingIsLost(!isOneOld);
  }
}

}  // namespace
}  // namespace Kelbo
