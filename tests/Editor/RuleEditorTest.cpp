#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <ranges>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/WorldProperties.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Editor/GameEditor.h"
#include "Editor/OpenGame.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "EditorUI/EditorPages.h"
#include "EditorUI/EditorUI.h"
#include "EditorUI/Libraries/LibraryPages.h"
#include "EditorUI/LogDisplay.h"
#include "EditorUI/Parameters/ExecutionOrderView.h"
#include "EditorUI/Parameters/ParameterTypeList.h"
#include "EditorUI/Rules/FunctionUI.h"
#include "EditorUI/Rules/LineCheck.h"
#include "EditorUI/Rules/MultiExpressionsUI.h"
#include "EditorUI/Rules/PossibleTokensUI.h"
#include "EditorUI/Rules/RuleEditing.h"
#include "EditorUI/Rules/RulePages.h"
#include "EditorUI/Rules/RuleUI.h"
#include "EditorUI/Rules/TokenInputs.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Json.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Icon.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Text/Numbers.h"
#include "Foundation/Scenes.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLog.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceTransform.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RuleBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"
#include "tests/Editor/EditorGame.h"
#include "tests/RuleSystem/RuleRunner.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Engine::RectTransform;
using Engine::SceneObject;
using Engine::Vector2;

constexpr auto StarGarden = "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01";
constexpr auto GhostNight = "3b8e7a52-94d1-4c0d-bf1a-7d5e90c46a02";
constexpr auto SkyRoad = "a4f0c9f7-5f0f-4b56-8d0e-2f61a2b7c803";

// Writes the lines of a known rule into the open one, as a player would: it taps what
// the screen offers.
class Writer {
 public:
  explicit Writer(EditorGame& game) : _game(game) {}

  void Write(const SegmentList& segments) {
    const bool isBlock = segments.list.front()->Condition();
    TapLabel(Lines().Object(), isBlock ? "Begin with “if”" : "Write the first line");
    WriteSegment(*segments.list.front());
    for (size_t i = 1; i < segments.list.size(); ++i) Append({}, *segments.list[i]);
  }

  // By what is written on it.
  void TapWord(std::string_view text) { TapLabel(Find<PossibleTokensUI>().Object(), text); }

  // Of the line whose number was tapped.
  void TapMenu(std::string_view text) { TapLabel(Find<RuleLineContextMenu>().Object(), text); }

  // Behind the others of a block.
  void AddLineTo(size_t block) {
    const auto isIn = [&](const auto& add) { return &add.expressions->Segments() == &At({{block, 0}}); };
    TapLabel(FindRow<AddSegmentUI>(isIn).Object(), "+ Line");
  }

  // The words of a line as they are called, and values after an "=": "number=1".
  void WriteLine(const std::vector<std::string>& words) {
    for (const std::string& word : words) {
      const size_t value = word.size() > 1 ? word.find('=') : std::string::npos;
      TapWord(word.substr(0, value));
      if (value != std::string::npos) SetValue(word.substr(value + 1));
    }
  }

  void TapWord(const Token& wanted) {
    PossibleTokensUI& words = Find<PossibleTokensUI>();
    const Tokens& shown = words.Shown();
    const auto* literal = dynamic_cast<const UserValueTokenBase*>(&wanted);
    const auto found = std::ranges::find_if(shown, [&](const auto& token) {
      return literal ? &token->Definition() == &wanted.Definition() : token->Equals(wanted);
    });
    if (found == shown.end()) throw Engine::MissingObjectError("Nobody offers " + wanted.ValueString());
    auto* grid = words.Object().GetInChildren<TokenToggleStrip>();
    Reach(grid->Buttons().at(size_t(found - shown.begin()))->Object());
    if (literal) SetValue(wanted);
  }

 private:
  template <class T>
  T& Find() const {
    T* found = _game.app.scenes.FindFirst<T>();
    if (!found) throw Engine::MissingObjectError("A part of the editor is not shown.");
    return *found;
  }
  FunctionUI& Lines() const { return Find<FunctionUI>(); }

  void Tap(const Vector2& point) {
    Engine::ScriptedInput(_game.app.System<Engine::Input>()).Tap(point).Finish();
    _game.app.RunFrames(2);
  }

  void Reach(SceneObject& object) {
    const Engine::Ref<SceneObject> wanted(&object);
    ScrollTo(object);
    Tap(RectTransform::Of(*wanted)->ScreenCenter());
  }

  // With a finger.
  void ScrollTo(SceneObject& object) {
    const Engine::Ref<SceneObject> wanted(&object);
    const auto* view = object.GetInParents<Engine::ScrollView>();
    for (int i = 0; i < 40 && view; ++i) {
      const auto window = RectTransform::Of(view->Object())->WorldCorners();
      const auto area = RectTransform::Of(*wanted)->WorldCorners();
      const Vector2 middle = RectTransform::Of(view->Object())->ScreenCenter();
      const float room = (window[1].y - window[0].y) / 3;
      float way = 0;
      if (area[0].y < window[0].y) way = std::min(window[0].y - area[0].y + 20, room);
      if (area[1].y > window[1].y) way = std::max(window[1].y - area[1].y - 20, -room);
      if (way == 0) break;
      way += way > 0 ? 10 : -10;  // that much starts a drag
      Engine::ScriptedInput(_game.app.System<Engine::Input>())
          .Drag(middle - Vector2(0, way / 2), middle + Vector2(0, way / 2), 0.15f)
          .Wait(0.2f)
          .Finish();
    }
  }

  Engine::Label* FindLabel(const SceneObject& below, std::string_view text) const {
    for (auto* label : _game.app.scenes.FindAll<Engine::Label>())
      if (label->Text() == text && label->IsLive() && label->Object().IsUnder(below)) return label;
    return nullptr;
  }
  void TapLabel(const SceneObject& below, std::string_view text) {
    const Engine::Label* label = FindLabel(below, text);
    if (!label) throw Engine::MissingObjectError("There is no " + std::string(text));
    Reach(label->Object().GetInParents<Engine::Control>()->Object());
  }

  // Leads to a branch: the place of each block around it, and of the branch in that.
  using Way = std::vector<std::pair<size_t, size_t>>;
  const SegmentList& At(const Way& way) const {
    const SegmentList* list = &Lines().Page()->segments;
    for (const auto& [block, branch] : way) list = list->list.at(block)->Blocks().at(branch);
    return *list;
  }

  template <class Row>
  Row& FindRow(const std::function<bool(const Row&)>& test) {
    for (auto* row : _game.app.scenes.FindAll<Row>())
      if (row->IsLive() && test(*row)) {
        // Far from the screen it has no buttons yet.
        ScrollTo(row->Object());
        return *row;
      }
    throw Engine::MissingObjectError("The page lacks a row.");
  }

  void Append(const Way& way, Segment& wanted) {
    const char* kind = !wanted.Condition() ? "+ Line" : wanted.Blocks().size() > 1 ? "+ If" : "+ While";
    auto& row =
        FindRow<AddSegmentUI>([&](const auto& add) { return &add.expressions->Segments() == &At(way); });
    TapLabel(row.Object(), kind);
    WriteSegment(wanted, way);
  }

  void WriteSegment(Segment& wanted, Way way = {}) {
    const Expression* line = wanted.Condition();
    if (!line) line = &dynamic_cast<LineSegment&>(wanted).expression;
    for (const auto& token : line->tokens) TapWord(*token);
    way.emplace_back(At(way).list.size() - 1, 0);
    for (const SegmentList* branch : wanted.Blocks()) {
      if (!branch->list.empty()) WriteBranch(way, *branch);
      ++way.back().second;
    }
  }

  // The first line is there, or comes with the branch.
  void WriteBranch(const Way& way, const SegmentList& wanted) {
    const SegmentList& branch = At(way);
    if (branch.list.empty()) {
      TapLabel(FindRow<AddSegmentUI>([&](const auto& add) { return add.elseBranch == &branch; }).Object(),
               "+ Else");
    } else {
      const auto isFirst = [&](const auto& line) { return line.GetSegment() == branch.list[0]; };
      TapLabel(FindRow<LineExpressionUI>(isFirst).Object(), "What happens?");
    }
    WriteSegment(*wanted.list[0], way);
    for (size_t i = 1; i < wanted.list.size(); ++i) Append(way, *wanted.list[i]);
  }

  void SetValue(const Token& wanted) {
    if (const auto* vector = dynamic_cast<const UserValueToken<Engine::Vector3>*>(&wanted)) {
      TypeVector(Find<TokenInputUIBase>().Object(), vector->UserValue());
      return TapLabel(Find<UserValueUI>().Object(), "Done");
    }
    SetValue(wanted.ValueString());
  }

  void SetValue(const std::string& value) {
    TokenInputUIBase& input = Find<TokenInputUIBase>();
    auto* field = input.Object().GetInChildren<Engine::TextField>();
    if (!field && !FindLabel(input.Object(), value)) {
      TapLabel(input.Object(), "+ new");
      field = input.Object().GetInChildren<Engine::TextField>();
    }
    if (field)
      Engine::ScriptedInput(_game.app.System<Engine::Input>()).Type(value).Finish();
    else
      TapLabel(input.Object(), value);
    TapLabel(Find<UserValueUI>().Object(), "Done");
  }

  void TypeVector(const SceneObject& input, const Engine::Vector3& vector) {
    int axis = 0;
    for (auto* field : _game.app.scenes.FindAll<Engine::TextField>()) {
      if (!field->IsLive() || !field->Object().IsUnder(input)) continue;
      Tap(RectTransform::Of(field->Object())->ScreenCenter());
      Engine::ScriptedInput(_game.app.System<Engine::Input>())
          .Press(Engine::Key::Backspace)
          .Type(Engine::ToText(vector[axis++]))
          .Finish();
    }
  }

  EditorGame& _game;
};

bool Shows(const EditorGame& game, std::string_view text) {
  return std::ranges::any_of(game.app.scenes.FindAll<Engine::Label>(),
                             [&](const auto* label) { return label->IsLive() && label->Text() == text; });
}

std::string WordsOf(const Tokens& tokens) {
  std::string text;
  for (const auto& token : tokens) text += token->ValueString() + " ";
  return text;
}

std::string Stored(const Rule& rule) {
  RuleData data;
  rule.WriteTo(data);
  std::string text;
  for (FunctionData& page : data.functions) {
    page.id.clear();  // each has its own, as its lines have
    for (ExpressionData& line : page.expressions) line.id.clear();
    text += Engine::Json::Write(Engine::ToValue(page)) + "\n";
  }
  return text;
}

// Chooses a thing of the game by a touch: the game and its world by their signs, what stands on
// the players' screen there, all else in the list of things.
void Choose(EditorGame& game, const Entity& entity) {
  if (entity.HasProperty<PropertyTagUI>()) {
    game.TapButton("Screen");
    return game.Tap(RectTransform::Of(game.All(entity.entityName).at(0)->Object())->ScreenCenter());
  }
  game.TapButton("Things");
  if (entity.HasProperty<PropertyTagGame>()) return game.TapButton("trophy");
  if (entity.HasProperty<PropertyWorld>()) return game.TapButton("cloud");
  const auto* things = game.app.scenes.FindFirst<ObjectsPage>();
  const RectTransform& window = *RectTransform::Of(things->editorPage->strip->Object());
  const Vector2 middle = window.ScreenCenter();
  const auto hold = [&](const Vector2& from, const Vector2& to, float seconds) {
    auto input = Engine::ScriptedInput(game.app.System<Engine::Input>());
    from == to ? input.Down(1, from).Wait(seconds).Up(1).Finish() : input.Drag(from, to, seconds).Finish();
    game.Run(0.3f);
  };
  for (int i = 0; i < 20; ++i)
    for (const auto& tile : things->editorPage->strip->Buttons()) {
      if (!tile->text || tile->text->Text() != entity.Title()) continue;
      const Vector2 place = RectTransform::Of(tile->Object())->ScreenCenter();
      if (std::abs(place.x - middle.x) < window.Width() / 2 - 40) return hold(place, place, 1.2f);
      hold(middle, middle + Vector2(place.x > middle.x ? -80 : 80, 0), 0.2f);
    }
  throw Engine::MissingObjectError("Nobody lists " + entity.entityName);
}

// Gives the entity a new rule, and opens it for writing.
Rule& BeginRule(EditorGame& game, std::string_view name) {
  const auto found = game.app.assets.Get<RuntimeLibrary>()->entities.Where(
      [&](const Entity& entity) { return entity.entityName == name; });
  Choose(game, *found.at(0));
  game.Run(0.3f);

  game.TapButton("Add");
  game.TapButton("My own rules");
  game.TapButton("New rule");
  game.Run(0.5f);
  game.TapButton("Write the rule");
  game.Run(0.3f);
  return *game.app.assets.Get<SelectedCustomRule>()->SelectedRule();
}

void NameRule(EditorGame& game, const std::string& name) {
  game.TapButton("more");
  game.Run(0.3f);
  game.TapButton("My rule");
  auto input = Engine::ScriptedInput(game.app.System<Engine::Input>());
  for (size_t i = 0; i < std::string_view("My rule").size(); ++i) input.Press(Engine::Key::Backspace);
  input.Type(name).Finish();
  game.TapButton("close");
  game.Run(0.3f);
}

void EndRule(EditorGame& game) {
  const auto& ui = *game.app.scenes.FindFirst<EditorUI>();
  for (const char* button : {"back", "close", "Done"}) {
    const auto page = ui.CurrentPageId();
    game.TapButton(button);
    game.Run(0.5f);
    EXPECT_NE(ui.CurrentPageId(), page) << button;
  }
}

void WriteAllRules(const char* guid) {
  EditorGame game({}, guid);
  const auto& library = *game.app.assets.Get<RuntimeLibrary>();
  std::vector<std::pair<std::string, std::shared_ptr<Rule>>> shipped;
  for (const auto& rule : library.GetRuntimes<Rule>())
    if (rule != library.rulePrototype)
      shipped.emplace_back(library.entities.GetWithAnyProperty({rule}).at(0)->entityName, rule);
  ASSERT_FALSE(shipped.empty());
  for (const auto& [entity, rule] : shipped) {
    SCOPED_TRACE(entity + ": " + rule->handlerName);
    const Rule& written = BeginRule(game, entity);
    EXPECT_EQ(Stored(written), "");
    Writer(game).Write(rule->Functions().at(0)->segments);
    EXPECT_EQ(Stored(written), Stored(*rule));
    NameRule(game, rule->handlerName);
    EXPECT_EQ(written.handlerName, rule->handlerName);
    EndRule(game);
  }
  EXPECT_EQ(game.Complaints(), "");
}

TEST(RuleEditorTest, WritesStarGarden) { WriteAllRules(StarGarden); }

TEST(RuleEditorTest, WritesGhostNight) { WriteAllRules(GhostNight); }
TEST(RuleEditorTest, WritesSkyRoad) { WriteAllRules(SkyRoad); }

// Lines move with their blocks, and what refers to them follows.
TEST(RuleEditorTest, MovesCopiesAndDeletesLines) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  const Rule& rule = BeginRule(game, "Hero");
  const auto lines = [&] { return WordsOf(rule.GetAllTokens()); };
  const auto onScreen = [&](const char* label) {
    for (auto* each : game.app.scenes.FindAll<Engine::Label>())
      if (each->Text() == label && each->IsLive()) return RectTransform::Of(each->Object())->ScreenCenter();
    throw Engine::MissingObjectError(label);
  };
  game.TapButton("Write the first line");
  writer.TapWord("this");
  writer.TapWord("position");
  game.TapButton("+ Line");
  writer.TapWord("game");
  writer.TapWord("time");
  game.TapButton("+ Line");
  writer.TapWord("Line 1");
  EXPECT_EQ(lines(), "this position game time Line 1 ");

  const auto drag = [&](const Vector2& from, const Vector2& to) {
    Engine::ScriptedInput(game.app.System<Engine::Input>()).Drag(from, to).Finish();
    game.Run(0.1f);
  };
  drag(onScreen("2"), onScreen("1") + Vector2(0, 40));
  EXPECT_EQ(lines(), "game time this position Line 2 ");
  // Even before the one that it uses.
  drag(onScreen("3"), onScreen("1") + Vector2(0, 40));
  EXPECT_EQ(lines(), "Line 3 game time this position ");
  drag(onScreen("1"), onScreen("3") - Vector2(0, 40));
  EXPECT_EQ(lines(), "game time this position Line 2 ");

  game.TapButton("1");
  game.TapButton("Copy");
  EXPECT_EQ(lines(), "game time game time this position Line 3 ");
  // Lines may look alike: those that would go are marked.
  const auto& page = *game.app.scenes.FindFirst<FunctionUI>();
  const auto marked = [&] {
    std::string rows;
    for (const auto& row : page.Lists().front()->Rows())
      rows += row->Children().back()->name == "Lost" && row->Children().back()->IsLive() ? 'x' : '-';
    return rows;
  };
  game.TapButton("3");
  game.TapButton("Delete");
  EXPECT_EQ(marked(), "--x-");
  game.TapButton("Keep it");
  EXPECT_EQ(marked(), "----");
  EXPECT_EQ(lines(), "game time game time this position Line 3 ");
  // A swipe opens the same menu.
  drag(onScreen("position"), onScreen("position") - Vector2(60, 0));
  game.TapButton("Delete");
  game.TapButton("Yes, delete");
  EXPECT_EQ(lines(), "game time game time ");
  EXPECT_EQ(game.Complaints(), "");
}

// Only the way back from the value itself drops it. The line has it at once, so that whatever comes
// meanwhile, such as a save, takes it along.
TEST(RuleEditorTest, WhatOneHasWrittenStaysWhereverOneGoesOn) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  const Rule& rule = BeginRule(game, "Hero");
  const auto lines = [&] { return WordsOf(rule.GetAllTokens()); };
  const auto chosen = [&] {
    std::string place;
    for (const auto* line : game.app.scenes.FindAll<LineExpressionUI>())
      if (line->TokenIndex() >= 0)
        place += std::to_string(line->GetSegment()->index) + ":" + std::to_string(line->TokenIndex());
    return place;
  };
  const auto type = [&](const char* text) {
    writer.TapWord("text");
    Engine::ScriptedInput(game.app.System<Engine::Input>()).Type(text).Finish();
    game.Run(0.1f);
  };
  game.TapButton("Write the first line");
  writer.TapWord("print");
  type("One");
  EXPECT_EQ(lines(), "print One ");
  game.TapButton("+ Line");
  EXPECT_EQ(lines(), "print One ");
  EXPECT_EQ(chosen(), "1:0");
  writer.WriteLine({"game", "say"});
  type("Two");
  game.TapButton("print");
  EXPECT_EQ(lines(), "print One game say Two ");
  EXPECT_EQ(chosen(), "0:0") << "a word of another line";
  game.TapButton("“Two”");
  type("!");
  game.TapButton("game");
  EXPECT_EQ(lines(), "print One game say Two! ");
  EXPECT_EQ(chosen(), "1:0") << "a word of the same line";
  game.TapButton("“One”");
  type("!");
  game.TapButton("“One!”");
  EXPECT_EQ(lines(), "print One! game say Two! ");
  EXPECT_EQ(chosen(), "") << "the place itself";
  game.TapButton("“One!”");
  type("!");
  game.TapButton("2");
  EXPECT_EQ(lines(), "print One!! game say Two! ");
  writer.TapMenu("Copy");
  EXPECT_EQ(lines(), "print One!! game say Two! game say Two! ");

  // What was not changed or never chosen is no value.
  for (const char* word : {"number", "object"}) {
    game.TapButton("“One!!”");
    writer.TapWord(word);
    game.TapButton("print");
  }
  game.TapButton("“One!!”");
  type("?");
  EXPECT_EQ(lines(), "print One!!? game say Two! game say Two! ");
  const auto icons = game.app.scenes.FindFirst<UserValueUI>()->Object().AllInChildren<Engine::Icon>();
  game.Tap(
      RectTransform::Of((*std::ranges::find(icons, "back", &Engine::Icon::Name))->Object())->ScreenCenter());
  game.TapButton("print");
  EXPECT_EQ(lines(), "print One!! game say Two! game say Two! ");
  // In an empty place, what is offered first counts, too.
  for (const char* word : {"number", "text"}) {
    game.TapButton("+ Line");
    writer.WriteLine({"print", word});
  }
  game.TapButton("+ Line");
  writer.WriteLine({"game", "all with tags", "tags"});
  game.TapButton("+ new");
  game.Write("New tag", "foe");
  game.TapButton("all with tags");
  EXPECT_EQ(chosen(), "5:1") << "the tap that ends the typing";
  game.TapButton("“One!!”");
  type("?");
  game.app.scenes.FindFirst<EditorUI>()->Back();
  game.Run(0.5f);
  EXPECT_EQ(lines(), "print One!!? game say Two! game say Two! print 0 print game all with tags foe ");
  EXPECT_EQ(game.Complaints(), "");
}

// With each letter, every line once looked for its result in all others.
TEST(RuleEditorTest, ALetterInALongPageTakesNoTime) {
  EditorGame game;
  auto& editor = *game.app.scenes.FindFirst<GameEditor>();
  std::string page;
  for (int i = 0; i < 300; ++i) page += "set note 'One' \n";
  const auto rule = RuleWriter(game.app.assets).NewRule(page);
  const auto sign = editor.CreateEntity(*game.app.assets.Get<Entity>("Sign"));
  Instance& placed = editor.SpawnInstance(sign, {2.5f, 0, 0.5f});
  editor.AddProperty(rule, &placed).Detach();
  game.Selection().SetInstance(placed, true);
  game.Run(0.5f);
  game.TapButton(rule->Title());
  game.Run(0.5f);
  game.TapButton("Write the rule");
  game.Run(0.5f);
  auto& line = *game.app.scenes.FindFirst<LineExpressionUI>();
  line.SelectToken(int(line.GetTokens().size()) - 1);
  const auto measure = [](const auto& work) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 10; ++i) work();
    return std::chrono::steady_clock::now() - start;
  };
  const auto look = measure([&] { EXPECT_GE(rule->GetAllTokens().size(), 600u); });
  const auto letter = measure([&] { line.TryToken(line.GetTokens().back()); });
  EXPECT_LT(letter, 100 * look);
}

// Some values bring words of their own.
TEST(RuleEditorTest, AValueBringsItsWordsBeforeItIsDone) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  const Rule& rule = BeginRule(game, "Hero");
  game.TapButton("Begin with “if”");
  writer.WriteLine({"this", "=", "nothing", "and", "true or false=true"});
  game.TapButton("nothing");
  writer.TapWord("object");
  game.TapButton("Star");
  game.TapButton("and");
  EXPECT_EQ(WordsOf(rule.GetAllTokens()), "if this = game first Star and True end ");
  EXPECT_EQ(game.app.scenes.FindFirst<LineExpressionUI>()->TokenIndex(), 5);
}

// Lines that came with a game may name what nobody else is offered.
TEST(RuleEditorTest, WhatIsChosenStandsInItsChoice) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  const Rule& rule = BeginRule(game, "Hero");
  game.TapButton("Write the first line");
  writer.WriteLine({"game", "first", "object=Star"});
  const auto whole = game.app.assets.Get<RuntimeLibrary>()->entities.GetFirstWithProperty<PropertyTagGame>();
  dynamic_cast<UserValueToken<Engine::Ref<Entity>>&>(*rule.GetAllTokens().back()).SetUserValue(whole.get());
  game.app.scenes.FindFirst<FunctionUI>()->Reload();
  game.Run(0.1f);
  game.TapButton(whole->Title());
  writer.TapWord("object");
  const auto& strip = *game.app.scenes.FindFirst<TokenInputUIBase>()->Object().GetInChildren<ToggleStrip>();
  ASSERT_GE(strip.CurrentSelection(), 0);
  EXPECT_EQ(strip.Buttons()[size_t(strip.CurrentSelection())]->text->Text(), whole->Title());
}

TEST(RuleEditorTest, TheLastLineCanStandOut) {
  EditorGame game({}, StarGarden);
  BeginRule(game, "Hero");
  auto& page = *game.app.scenes.FindFirst<FunctionUI>();
  auto& highlight =
      page.Object().AddComponentWith<HighlightExpression>([&](auto& made) { made.page = &page; });
  const auto tinted = [&] {
    std::string lines;
    for (const auto& row : page.Lists().front()->Rows())
      lines += row->Require<Engine::Image>().color == Engine::Color(Engine::InterfaceTheme::Get().surface)
                   ? '-'
                   : 'x';
    return lines;
  };
  game.TapButton("Write the first line");
  EXPECT_EQ(tinted(), "x");
  game.TapButton("+ Line");
  EXPECT_EQ(tinted(), "-x");
  highlight.SetEnabled(false);
  page.Reload();
  game.Run(0.1f);
  EXPECT_EQ(tinted(), "--");
}

TEST(RuleEditorTest, KeepsPagesAndFunctions) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  const Rule& rule = BeginRule(game, "Hero");
  game.TapButton("more");
  game.Run(0.3f);
  game.TapButton("Page");
  game.TapButton("Function");
  game.TapButton("close");
  game.Run(0.3f);
  ASSERT_EQ(rule.Functions().size(), 2u);
  // A function ends with what it gives back, which cannot be taken away.
  game.TapButton("+ Line");
  writer.TapWord("this");
  const auto& page = rule.Functions()[1]->segments.list;
  ASSERT_EQ(page.size(), 2u);
  EXPECT_EQ(page[1]->GetExpression().GetTokens().front()->ValueString(), "return");
  EXPECT_EQ(page[0]->GetExpression().GetTokens().size(), 1u);
  EXPECT_TRUE(std::ranges::any_of(game.app.scenes.FindAll<Engine::Label>(), [](const auto* each) {
    return each->Text() == "At the end it gives back: Number";
  }));
  EXPECT_THAT(ScreenCheck(game.app, "rule-function").InAllShapes(), testing::IsEmpty());
  game.TapButton("more");
  EXPECT_THAT(ScreenCheck(game.app, "rule-page-list").InAllShapes(), testing::IsEmpty());
  // Whatever it is to give back, "return" is right.
  const auto function = std::dynamic_pointer_cast<Callable>(rule.Functions()[1]);
  for (const auto& type : game.app.assets.Get<RuntimeLibrary>()->parameterTypePrototypes) {
    function->returnType = type;
    game.app.scenes.FindFirst<FunctionUI>()->Reload();
    for (const auto* label : game.app.scenes.FindAll<Engine::Label>())
      EXPECT_FALSE(label->Text().starts_with("“return”")) << type->displayName;
  }
  // Its copy is a page, which gives nothing back.
  const auto pages = game.app.scenes.FindFirst<StatementListUI>()->Object().AllInChildren<Engine::Icon>();
  const auto copy = std::ranges::find(pages | std::views::reverse, "copy", &Engine::Icon::Name);
  game.Tap(RectTransform::Of((*copy)->Object())->ScreenCenter());
  ASSERT_EQ(rule.Functions().size(), 3u);
  EXPECT_EQ(rule.Functions()[2]->segments.list.size(), 1u);
  // A stored one may have no lines at all.
  rule.Functions()[1]->segments.list.clear();
  game.app.scenes.FindFirst<RuleStatementSelectUI>()->DuplicatePage(1);
  EXPECT_TRUE(rule.Functions()[3]->segments.list.empty());
  EXPECT_EQ(game.Complaints(), "");
}

// Each test would begin with an error.
TEST(RuleEditorTest, OffersAGameNoRulesThatNeedABody) {
  EditorGame game({}, StarGarden);
  const auto library = game.app.assets.Get<RuntimeLibrary>();
  game.TapButton("Things");
  game.TapButton("trophy");
  game.TapButton("Add");
  game.TapButton("My own rules");
  const auto isOffered = [&](const Rule& rule) {
    const auto cards = game.app.scenes.FindAll<ZuboButtonBase>();
    return std::ranges::any_of(
        cards, [&](const auto* card) { return card->text && card->text->Text() == rule.Title(); });
  };
  int left = 0;
  for (const auto& rule : library->GetRuntimes<Rule>()) {
    const Tokens words = rule->GetAllTokens();
    const bool speaksOfTouches =
        std::ranges::any_of(words, [](const auto& word) { return word->Name() == "has touched"; });
    EXPECT_FALSE(speaksOfTouches && isOffered(*rule)) << rule->Title();
    left += speaksOfTouches;
  }
  EXPECT_GT(left, 0);
  EXPECT_TRUE(isOffered(*library->rulePrototype));
}

// Leaves the editor and comes back.
void OpenAnew(EditorGame& game) {
  game.app.scenes.Load(Scenes::Edit).Detach();
  game.Run(0.1f);
  ASSERT_TRUE(game.RunUntil([&] { return game.app.assets.Get<OpenGame>()->IsOpen(); }));
  game.Run(0.2f);
}

// Gives what went wrong in the rules within a moment of play.
std::string Try(EditorGame& game) {
  auto& ui = *game.app.scenes.FindFirst<EditorUI>();
  while (ui.CanGoBack()) ui.Back();
  game.Run(0.5f);
  game.TapButton("Try it");
  game.Run(2);
  std::string errors;
  for (const auto& entry : game.app.assets.Get<RuleSystemLog>()->Items())
    if (entry->IsError()) errors += entry->Details() + ": " + entry->Text() + "\n";
  game.TapButton("edit");
  game.Run(0.5f);
  return errors;
}

// What it names as its own thing's comes along.
TEST(RuleEditorTest, ARuleWorksForWhoeverLearnsIt) {
  for (const char* guid : {StarGarden, GhostNight, SkyRoad}) {
    SCOPED_TRACE(guid);
    EditorGame game({}, guid);
    const auto& library = *game.app.assets.Get<RuntimeLibrary>();
    game.TapButton("Things");
    game.TakeNew("Scenery");
    const Engine::Vector3 hero = game.All("Hero").at(0)->GetTransform().Position();
    game.Tap(hero + Engine::Vector3(2, 0, 0));
    Choose(game, game.All("Scenery").at(0)->GetEntity());
    game.Run(0.3f);
    game.TapButton("Add");
    auto& page = *game.app.scenes.FindFirst<RuleLibraryPage>();
    int learned = 0;
    for (const auto& rule : library.GetRuntimes<Rule>()) {
      if (rule == library.rulePrototype || !page.ShouldShowInLibrary(rule)) continue;
      const auto learning = page.AddProperty(rule);
      ASSERT_TRUE(game.RunUntil([&] { return learning.IsDone(); }));
      EXPECT_EQ(game.Selection().SelectedAbility()->Title(), rule->Title());
      ++learned;
    }
    EXPECT_GT(learned, 1);
    EXPECT_EQ(Try(game), "");
    OpenAnew(game);
    EXPECT_EQ(Try(game), "");
  }
}

// A thing can have one of some abilities at a time, so rules written before and after
// an exchange may name two.
TEST(RuleEditorTest, ARuleBringsOnlyWhatGoesTogether) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  auto& editor = *game.app.scenes.FindFirst<GameEditor>();
  const auto property = [&](const char* kind) { return game.app.assets.Get<Property>(kind); };
  Instance& star = *game.All("Star").at(0);
  const auto learn = [&](const char* kind) {
    const auto learning = editor.AddProperty(property(kind), &star);
    ASSERT_TRUE(game.RunUntil([&] { return learning.IsDone(); }));
  };
  learn("Wander");
  const Rule& sound = BeginRule(game, "Star");
  game.TapButton("Write the first line");
  writer.WriteLine({"this", "My rule"});
  game.TapButton("+ Line");
  writer.WriteLine({"this", "Wander"});
  EndRule(game);
  const Rule& mixed = BeginRule(game, "Star");
  game.TapButton("Write the first line");
  writer.WriteLine({"this", "Wander"});
  for (const char* kind : {"Wander", "Controllable"}) {
    const auto states = star.GetEntity().Properties();
    const auto isOfKind = [&](const auto& each) { return each->GetProperty() == property(kind); };
    editor.DeleteRule(star.GetEntity(), *std::ranges::find_if(states, isOfKind));
  }
  learn("MoveForward");
  game.TapButton("+ Line");
  writer.WriteLine({"this", "Move Forward"});
  EndRule(game);

  Choose(game, game.All("Flower").at(0)->GetEntity());
  game.Run(0.3f);
  game.TapButton("Add");
  auto& page = *game.app.scenes.FindFirst<RuleLibraryPage>();
  const auto& library = *game.app.assets.Get<RuntimeLibrary>();
  EXPECT_FALSE(page.ShouldShowInLibrary(library.GetRuntime<Rule>(mixed.guid)));
  const auto learning = page.AddProperty(library.GetRuntime<Rule>(sound.guid));
  ASSERT_TRUE(game.RunUntil([&] { return learning.IsDone(); }));
  EXPECT_EQ(game.Selection().SelectedAbility()->Title(), sound.Title()) << "though it names itself";
  EXPECT_TRUE(game.All("Flower").at(0)->GetEntity().HasProperty(*property("Wander")));
}

// Whatever the words make of a line, one can go on writing.
TEST(RuleEditorTest, NoWordLocksItsPage) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  BeginRule(game, "Hero");
  game.TapButton("Write the first line");
  writer.WriteLine({"print", "nothing", "=", "this"});
  game.TapButton("print");
  writer.TapWord("set");
  game.TapButton("+ Line");
  writer.WriteLine({"game", "win"});
  EXPECT_EQ(game.Complaints(), "");
  EndRule(game);
  EXPECT_NE(Try(game), "") << "the maker hears of the line";
  OpenAnew(game);
  Choose(game, game.All("Hero").at(0)->GetEntity());
  game.Run(0.3f);
  const auto& abilities = game.Selection().Abilities();
  const auto written =
      std::ranges::find(abilities, "My rule", [](const auto& ability) { return ability->Title(); });
  game.Selection().SelectRule(int(written - abilities.begin()), true);
  game.Run(0.5f);
  game.TapButton("Write the rule");
  game.Run(0.3f);
  game.TapButton("win");

  // Older games may hold words that nobody offers any more.
  FunctionUI& page = *game.app.scenes.FindFirst<FunctionUI>();
  Tokens& line = dynamic_cast<LineSegment&>(*page.Page()->segments.list.at(0)).expression.tokens;
  const Tokens words = line;
  for (const auto& entry : game.app.assets.Get<RuntimeLibrary>()->GetRuntimes<TokenDefinition>())
    for (size_t place = 0; place < words.size(); ++place) {
      line = words;
      line[place] = std::static_pointer_cast<Token>(entry->CreateToken());
      EXPECT_NO_THROW(page.Reload()) << entry->name << " as word " << place;
      EXPECT_EQ(page.Lists().front()->Rows().size(), 2u);
    }
}

// Each function has a name of its own, by which it is called.
TEST(RuleEditorTest, OffersEachFunction) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  BeginRule(game, "Hero");
  game.TapButton("more");
  for (const char* kind : {"Function", "Function", "Page"}) game.TapButton(kind);
  game.TapButton("close");
  game.Run(0.3f);
  game.TapButton("Write the first line");
  writer.TapWord("New function");
  game.TapButton("+ Line");
  writer.TapWord("New function 2");
  EXPECT_EQ(game.Complaints(), "");
}

TEST(RuleEditorTest, LinesThatOnlyLookForSomethingDoNothing) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  BeginRule(game, "Hero");
  const auto marked = [&] {
    return std::ranges::count(game.app.scenes.FindAll<Engine::Label>(), "This line does nothing yet.",
                              &Engine::Label::Text);
  };
  game.TapButton("Write the first line");
  writer.WriteLine({"game", "create at", "this", "position", "object=Star"});
  EXPECT_EQ(marked(), 0);
  const std::vector<std::string> lines[] = {
      {"game", "all", "object=Star"}, {"game", "first", "object=Hero", "Touch"}, {"input", "Tap"}};
  for (const auto& line : lines) {
    const auto before = marked();
    game.TapButton("+ Line");
    writer.WriteLine(line);
    EXPECT_EQ(marked(), before + 1) << line[1];
  }
}

// Whatever happens to a function, and to the lines that call it, a rule that reads right runs.
TEST(RuleEditorTest, CallsFollowTheirFunction) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  const Rule& rule = BeginRule(game, "Hero");
  auto& pages = *game.app.scenes.FindFirst<RuleStatementSelectUI>(true);
  const auto words = [&](size_t page) { return WordsOf(rule.Functions().at(page)->GetAllTokens()); };
  game.TapButton("more");
  for (const char* kind : {"Function", "Page"}) game.TapButton(kind);
  game.TapButton("close");
  game.Run(0.3f);
  game.TapButton("Begin with “if”");
  writer.WriteLine({"New function", "+", "New function", "=", "number=0"});
  game.TapButton("What happens?");
  writer.WriteLine({"print", "New function"});
  game.TapButton("1");
  writer.TapMenu("Copy");
  const std::string block = "if New function + New function = 0 print New function end ";
  EXPECT_EQ(words(1), block + block);
  pages.DuplicatePage(1);
  EXPECT_EQ(words(2), block + block);
  EndRule(game);
  EXPECT_EQ(Try(game), "");

  // Nobody looks at the page again once the function gives what it wants.
  BeginRule(game, "Hero");
  game.TapButton("more");
  for (const char* kind : {"Function", "Page"}) game.TapButton(kind);
  game.TapButton("close");
  game.Run(0.3f);
  game.TapButton("Begin with “if”");
  writer.WriteLine({"New function"});
  game.TapButton("What happens?");
  writer.WriteLine({"print", "number=1"});
  pages.SelectPage(0);
  game.TapButton("0");
  writer.WriteLine({"true or false=true"});
  game.TapButton("more");
  game.Run(0.3f);
  game.TapButton("Number");
  game.TapButton("On or Off");
  EndRule(game);
  EXPECT_EQ(Try(game), "");
}

// What is deleted is gone from the lines that use it, before any test of the game.
TEST(RuleEditorTest, LinesTellWhatWasDeleted) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  const Rule& rule = BeginRule(game, "Hero");
  const auto change = [&](const std::function<void()>& action) {
    game.TapButton("more");
    game.Run(0.3f);
    action();
    game.TapButton("close");
    game.Run(0.3f);
  };
  auto& values = *game.app.scenes.FindFirst<ParameterTypeListUI>(true);
  auto& pages = *game.app.scenes.FindFirst<RuleStatementSelectUI>(true);
  change([&] {
    game.TapButton("Page");
    pages.AddCallable();
    pages.SelectPage(0);
    values.AddParameterType();
    rule.PublicParameterTypes().back()->displayName = "Courage";
  });
  game.TapButton("Write the first line");
  writer.TapWord("Courage");
  game.TapButton("+ Line");
  writer.TapWord("New function");
  game.TapButton("+ Line");
  writer.WriteLine({"object=Stars left", "set enabled", "true or false=true"});
  const auto faults = [&] {
    int count = 0;
    for (const auto* label : game.app.scenes.FindAll<Engine::Label>())
      count += label->IsLive() && label->Text() == "The marked word was deleted. Choose another.";
    return count;
  };
  EXPECT_EQ(faults(), 0);
  change([&] { values.RemoveLastParameterType(); });
  EXPECT_EQ(faults(), 1);
  change([&] { pages.RemovePage(1); });
  EXPECT_EQ(faults(), 2);
  change([&] {
    game.app.scenes.FindFirst<GameEditor>()->DeleteAnyInstance(*game.All("Stars left").at(0));
    pages.SelectPage(0);
  });
  EXPECT_EQ(faults(), 3);
  // Only the word itself is marked.
  const auto& lines = *game.app.scenes.FindFirst<FunctionUI>();
  const Tokens& words = lines.Page()->segments.list.at(2)->GetExpression().GetTokens();
  const LineFault fault = LineCheck(lines.Editing()).Find(words, Autocompleter::Goal::Line);
  EXPECT_EQ(std::pair(fault.firstWord, fault.endWord), std::pair(size_t(2), size_t(3)));
  game.TakePicture("deleted-words");
  for (const size_t line : {0, 1}) {
    game.TapButton("no longer available");
    writer.TapWord("not");
    const Tokens& chosen = lines.Page()->segments.list.at(line)->GetExpression().GetTokens();
    EXPECT_EQ(chosen.size(), 1u) << "another word takes its place";
  }
}

// It would fail in a test. But the rule itself may see to it that nobody is asked who lacks something.
TEST(RuleEditorTest, LinesTellWhatAThingLacks) {
  EditorGame game({}, StarGarden);
  auto& library = *game.app.assets.Get<RuntimeLibrary>();
  const auto health = EntitySettings::FindKind("Health");
  const auto kind = [&](const char* name) {
    return library.entities.GetByGuid(game.All(name).at(0)->GetEntity().guid);
  };
  const auto hero = kind("Hero"), flower = kind("Flower");
  const auto word = [&](const char* entry, const std::string& value = "") {
    const auto token =
        std::static_pointer_cast<Token>(game.app.assets.Get<TokenDefinition>(entry)->CreateToken());
    if (!value.empty()) token->ReadFrom({{}, "", value}, library);
    return token;
  };
  const auto self = word("CurrentInstanceTokenDefinition");
  const auto asked = word("GetPropertyTokenDefinition", health->guid);
  const Tokens own{self, asked};
  const Tokens got{self, word("GetAnyPropertyFunctionDefinition"),
                   word("AnyPropertyTokenDefinition", health->guid)};
  const Tokens first{word("GameTokenDefinition"), word("GetFirstInstanceFunction"),
                     word("EntityTokenDefinition", flower->guid), asked};
  const Tokens has{self, word("HasAnyPropertyFunctionDefinition"),
                   word("AnyPropertyTokenDefinition", health->guid)};
  const Tokens who{self, word("GetEntityFunciton")};

  const auto find = [&](const std::vector<std::shared_ptr<Entity>>& things, const Tokens& line,
                        const Tokens& other = {}) {
    const auto rule = library.rulePrototype->Clone();
    rule->AddFunction(std::make_shared<Function>(SegmentList({std::make_shared<LineSegment>(other)})));
    for (const auto& thing : things) thing->AddProperty(rule);
    RuleEditing editing(rule, game.All("Hero").at(0));
    const LineFault fault = LineCheck(editing).Find(line, Autocompleter::Goal::Line);
    EXPECT_TRUE(fault.text.empty() || line.at(fault.firstWord)->ComparisonString() == health->guid)
        << fault.text;
    for (const auto& thing : things) thing->RemoveProperty(*rule);
    return fault.text;
  };
  ASSERT_TRUE(hero->HasProperty(*health));
  ASSERT_FALSE(flower->HasProperty(*health));
  constexpr auto lacks = "Flower has no “Health”.";
  for (const Tokens& line : {own, got}) {
    EXPECT_EQ(find({hero}, line), "");
    EXPECT_EQ(find({flower}, line), lacks);
    EXPECT_EQ(find({hero, flower}, line), lacks);
    EXPECT_EQ(find({}, line), "") << "nobody has the rule yet";
    EXPECT_EQ(find({hero, flower}, line, has), "");
    EXPECT_EQ(find({hero, flower}, line, who), "");
    EXPECT_EQ(find({flower}, line, who), lacks) << "whoever it is";
  }
  EXPECT_EQ(find({hero}, first), lacks);
}

// The line reads right, whatever its thing has lost since.
TEST(RuleEditorTest, NotGoesBeforeTheWordsOfAMarkedLine) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  const Rule& rule = BeginRule(game, "Hero");
  game.TapButton("Begin with “if”");
  writer.WriteLine({"this", "Character", "Visible"});
  Entity& hero = game.All("Hero").at(0)->GetEntity();
  for (const auto& state : Entity::States(hero.Properties()))
    if (state->GetProperty()->Title() == "Character")
      game.app.scenes.FindFirst<GameEditor>()->DeleteRule(hero, state);
  game.app.scenes.FindFirst<FunctionUI>()->Reload();
  game.Run(0.1f);
  EXPECT_TRUE(Shows(game, "Hero has no “Character”."));
  game.TapButton("this");
  writer.TapWord("not");
  EXPECT_EQ(WordsOf(rule.GetAllTokens()), "if not this Character Visible end ");
  game.TakePicture("not-in-a-marked-line");
}

TEST(RuleEditorTest, EscapeClosesAnOpenListAndThenItsPanel) {
  EditorGame game({}, StarGarden);
  BeginRule(game, "Hero");
  game.TapButton("Values");
  game.Run(0.3f);
  game.TapButton("Number");
  EXPECT_TRUE(Shows(game, "Object"));
  const auto press = [&] {
    Engine::ScriptedInput(game.app.System<Engine::Input>()).Press(Engine::Key::Escape).Finish();
    game.Run(0.5f);
  };
  press();
  EXPECT_FALSE(Shows(game, "Object"));
  EXPECT_TRUE(Shows(game, "Values of this rule"));
  press();
  EXPECT_FALSE(Shows(game, "Values of this rule"));
  EXPECT_TRUE(Shows(game, "My rule")) << "the rule is still open";
}

// Most rules begin with a touch, though other words have to stand before that.
TEST(RuleEditorTest, OffersTouchesAtOnce) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  const Rule& rule = BeginRule(game, "Hero");
  game.TapButton("Begin with “if”");
  writer.TapWord("not");
  writer.WriteLine({"is touching", "object=Star"});
  game.TapButton("What happens?");
  EXPECT_THROW(writer.TapWord("is touching"), Engine::MissingObjectError) << "that does nothing";
  EXPECT_EQ(WordsOf(rule.GetAllTokens()), "if not this Touch is touching Star end ");
  EXPECT_EQ(game.Complaints(), "");
}

// It complains about nothing, and can go.
TEST(RuleEditorTest, ARuleThatNoThingHasAnyMore) {
  EditorGame game({}, StarGarden);
  const auto library = game.app.assets.Get<RuntimeLibrary>();
  const auto rule = library->GetRuntime<Rule>(BeginRule(game, "Hero").guid);
  game.TapButton("Begin with “if”");
  EndRule(game);
  const auto complaints = [&] {
    game.TapButton("Try it");
    game.Run(1);
    const size_t count = game.app.assets.Get<RuleSystemLog>()->Items().size();
    game.TapButton("edit");
    game.Run(0.5f);
    return count;
  };
  EXPECT_EQ(complaints(), 1u);
  Entity& hero = game.All("Hero").at(0)->GetEntity();
  const auto states = hero.Properties();
  const auto state =
      std::ranges::find_if(states, [&](const auto& each) { return each->GetProperty() == rule; });
  game.app.scenes.FindFirst<GameEditor>()->DeleteRule(hero, *state);
  EXPECT_EQ(complaints(), 0u);

  Choose(game, hero);
  game.Run(0.3f);
  game.TapButton("Add");
  EXPECT_THAT(ScreenCheck(game.app, "rule-library").InAllShapes(), testing::IsEmpty());
  game.TapButton("trash");
  EXPECT_FALSE(library->ContainsRuntime(rule->guid));
  game.Run(0.3f);
  game.TapButton("Bring it back");
  EXPECT_TRUE(library->ContainsRuntime(rule->guid));
}

TEST(RuleEditorTest, OffersOnlyWhatMakesSense) {
  EditorGame game({}, StarGarden);
  Writer writer(game);
  const Rule& rule = BeginRule(game, "Hero");
  game.TapButton("Begin with “if”");
  const auto rests = [&] { return Shows(game, "The rule rests until this line is written."); };
  EXPECT_TRUE(rests());
  // Loops can be left only from inside.
  game.TapButton("What happens?");
  EXPECT_THROW(writer.TapWord("leave loop"), Engine::MissingObjectError);
  game.TapButton("+ While");
  game.TapButton("What happens?");
  game.TapButton("+ Else");
  // A value that was not chosen is none.
  writer.TapWord("game");
  writer.TapWord("number of");
  writer.TapWord("object");
  game.TapButton("Done");
  const auto branches = [&] { return rule.Functions()[0]->segments.list.at(0)->Blocks(); };
  const auto& words = branches().at(1)->list.at(0)->GetExpression().GetTokens();
  EXPECT_EQ(words.size(), 2u);
  game.TapButton("Star");
  game.TapButton("Done");
  EXPECT_EQ(words.size(), 3u);
  // The whole second branch goes at once.
  const auto ask = [&](const char* what) {
    return [&game, what] {
      game.TapButton("1");
      game.TapButton(what);
    };
  };
  EXPECT_THAT(ScreenCheck(game.app, "rule-delete-block").InAllShapes(ask("Delete")), testing::IsEmpty());
  EXPECT_THAT(ScreenCheck(game.app, "rule-delete-else").InAllShapes(ask("Delete “else”")),
              testing::IsEmpty());
  game.TapButton("1");
  game.TapButton("Delete “else”");
  game.TapButton("Yes, delete");
  EXPECT_TRUE(branches().at(1)->list.empty());
  EXPECT_EQ(branches().at(0)->list.size(), 1u) << "the loop took the place of the empty line";
  const SegmentList& inLoop = *branches().at(0)->list.at(0)->Blocks().at(0);
  ASSERT_EQ(inLoop.list.size(), 1u);
  game.TapButton(std::to_string(inLoop.list.at(0)->index + 1));
  writer.TapMenu("+ If");
  EXPECT_EQ(inLoop.list.size(), 1u) << "so does what its menu puts in below";
  EXPECT_TRUE(inLoop.list.at(0)->Condition());
  EXPECT_EQ(game.Complaints(), "");
}

// The first wishes of somebody who has never written a rule, by what is offered alone.
class FirstRules : public testing::Test {
 protected:
  void Add(const char* thing, const Engine::Vector3& place) {
    game.TapButton("Things");
    game.TakeNew(thing);
    game.Tap(place);
  }
  void AddToScreen(const char* element) {
    game.TapButton("Screen");
    game.TakeNew(element);
    game.TapButton("Done");
  }
  void Begin(const char* thing) { BeginRule(game, game.All(thing).at(0)->GetEntity().entityName); }
  void Line(const std::vector<std::string>& words, const char* button = "+ Line") {
    game.TapButton(button);
    writer.WriteLine(words);
  }
  // The game keeps its promise to the maker, and to those with whom it is shared.
  void Play(const char* name, const std::function<void()>& check) {
    game.Run(0.2f);
    game.TakePicture(std::string("wish-") + name);
    EndRule(game);
    const size_t values = game.app.assets.Get<RuntimeLibrary>()->GetRuntimes<StorableParameterType>().size();
    game.TapButton("Things");
    game.TapButton("Try it");
    ASSERT_TRUE(game.RunUntil([&] { return Controller().IsRunning(); }));
    check();
    game.TakePicture(std::string("wish-") + name + "-tried");
    game.TapButton("edit");
    game.Run(0.5f);
    // What the rules kept in the test is no value that somebody made.
    EXPECT_EQ(game.app.assets.Get<RuntimeLibrary>()->GetRuntimes<StorableParameterType>().size(), values);
    Share(name);
    ASSERT_TRUE(game.RunUntil([&] { return Controller().IsRunning(); }));
    check();
    game.TakePicture(std::string("wish-") + name + "-shared");
    EXPECT_EQ(game.Complaints(), "");
  }
  void Share(const char* name) {
    game.app.assets.Get<CurrentUser>()->isAnonymous = false;
    const auto current = game.app.assets.Get<CurrentGame>();
    const std::string guid = current->Guid();
    game.TapButton("share");
    game.Run(1);
    game.Write("What is it called?", name);
    game.Write("Jump over the spikes and ...", name);
    game.TapButton("Share it");
    ASSERT_TRUE(game.RunUntil([&] { return game.app.scenes.Active().Path() == Scenes::EditorTitle; }));
    current->Open({guid, "public"});
    game.app.scenes.Load(Scenes::Play).Detach();
    game.Run(0.5f);
  }
  GameController& Controller() const { return *game.app.assets.Get<GameControllerReference>()->Reference(); }
  Instance& First(const char* thing) const {
    for (const auto& instance : Controller().GetGame().GetStage()->Instances())
      if (instance && instance->GetEntity().entityName.starts_with(thing)) return *instance;
    throw Engine::MissingObjectError(thing);
  }

  EditorGame game;
  Writer writer{game};
};

TEST_F(FirstRules, ACounterWinsAtFive) {
  AddToScreen("Number");
  Begin("Number");
  Line({"wait", "number=1"}, "Write the first line");
  Line({"this", "Number", "set Number", "this", "Number", "Number", "+", "number=1"});
  Line({"this", "Number", "Number", "=", "number=5"}, "+ If");
  Line({"game", "win"}, "What happens?");
  Play("counter", [&] {
    game.Run(3);
    EXPECT_EQ(Controller().GetResult(), Result::InProgress);
    game.Run(3);
    EXPECT_EQ(Controller().GetResult(), Result::Win);
  });
}

// The editor marks it, and the test says why it rests.
TEST_F(FirstRules, ALineThatWentWrongDoesNotRun) {
  Add("Ghost", {3.5f, 0, -2.5f});
  game.Tap(Engine::Vector3(1.5f, 0, -2.5f));
  ASSERT_EQ(game.All("Ghost").size(), 2u);
  Begin("Ghost");
  Line({"print", "number=7"}, "Write the first line");
  // Who taps a value mostly wants another of its kind.
  game.TapButton("7");
  EXPECT_EQ(game.app.scenes.FindFirst<PossibleTokensUI>()->Shown().front()->Name(), "number");
  game.TapButton("7");
  EndRule(game);
  Begin("Hero");
  Line({"print", "number=1", "+", "abs", "number=5"}, "Write the first line");
  game.TapButton("+");
  writer.TapWord("changed");
  EndRule(game);
  game.TapButton("Things");
  game.TapButton("Try it");
  ASSERT_TRUE(game.RunUntil([&] { return Controller().IsRunning(); }));
  game.Run(0.2f);
  game.TapButton("warning");
  const auto& entries = game.app.scenes.FindFirst<LogDisplay>()->Elements();
  ASSERT_EQ(entries.size(), 2u) << "both ghosts say the same";
  const auto texts = entries[0]->Object().AllInChildren<Engine::Label>();
  ASSERT_EQ(texts.size(), 2u);
  EXPECT_EQ(texts[0]->color, Engine::Color(Engine::InterfaceTheme::Get().danger));
  EXPECT_EQ(texts[1]->Text(), "“abs” does not fit here. The whole rule rests until that is mended.");
  // More of them would look like buttons.
  for (const auto& entry : entries)
    EXPECT_EQ(std::ranges::count_if(entry->Object().AllInChildren<Engine::Image>(),
                                    [](const auto* each) { return bool(each->sprite); }),
              1);
  game.TakePicture("console-error");
}

TEST_F(FirstRules, AGhostGetsFaster) {
  Add("Ghost", {3.5f, 0, -2.5f});
  Begin("Ghost");
  Line({"wait", "number=1"}, "Write the first line");
  Line({"this", "Chase or Flee", "set Speed", "this", "Chase or Flee", "Speed", "+", "number=1"});
  Line({"this", "Chase or Flee", "set What it does", "this", "Chase or Flee", "What it does"});
  Play("ghost", [&] {
    const auto measure = [&] {
      const Engine::Vector3 before = First("Ghost").GetTransform().Position();
      game.Run(0.5f);
      return Engine::Vector3::Distance(before, First("Ghost").GetTransform().Position()) / 0.5f;
    };
    // Away from the hero, who would stop it.
    First("Ghost").GetInstanceTransform().SetPosition({-60, 0, 0});
    game.Run(0.2f);
    float last = 0;
    for (int second = 0; second < 4; ++second) {
      const float speed = measure();
      EXPECT_GT(speed, last + 0.5f) << second;
      last = speed;
      game.Run(0.45f);
    }
  });
}

TEST_F(FirstRules, ACrateOnAButtonOpensADoor) {
  Add("Door", {4.5f, 0, 0.5f});
  Add("Crate", {1.5f, 0, 3.5f});
  Add("Platform", {3.5f, 0, -2.5f});
  Begin("Platform");
  Line({"this", "Touch", "is touching", "object=Crate"}, "Begin with “if”");
  Line({"object=Door", "set enabled", "true or false=false"}, "What happens?");
  game.TapButton("+ Else");
  writer.WriteLine({"object=Door", "set enabled", "true or false=true"});
  Play("door", [&] {
    game.Run(0.5f);
    EXPECT_TRUE(First("Door").IsInstanceEnabled());
    const Engine::Vector3 place = First("Crate").GetTransform().Position();
    for (int time = 0; time < 2; ++time) {
      First("Crate").GetInstanceTransform().SetPosition(First("Platform").GetTransform().Position() +
                                                        Engine::Vector3(0, 1, 0));
      EXPECT_TRUE(game.RunUntil([&] { return !First("Door").IsInstanceEnabled(); }, 2));
      First("Crate").GetInstanceTransform().SetPosition(place);
      game.Run(0.5f);
      EXPECT_TRUE(First("Door").IsInstanceEnabled());
    }
  });
}

TEST_F(FirstRules, ATouchedCrateWins) {
  AddToScreen("Number");
  Add("Crate", {1.5f, 0, 2.5f});
  Begin("Hero");
  Line({"input", "Tap", "touched thing", "=", "object=Crate"}, "Begin with “if”");
  Line({"game", "win"}, "What happens?");
  Line({"input", "Tap", "touched thing", "=", "object=Number"}, "+ If");
  EXPECT_TRUE(Shows(game, "A tap never finds this. Use “button was tapped”."));
  Line({"game", "win"}, "What happens?");
  Play("touch", [&] {
    game.Tap(game.OnScreen(First("Crate").GetTransform().Position() + Engine::Vector3::Up * 0.4f));
    EXPECT_EQ(Controller().GetResult(), Result::Win);
  });
}

TEST_F(FirstRules, ATextCountsDown) {
  AddToScreen("Screen text");
  Begin("Screen text");
  Line({"set", "name=left", "number=10"}, "Write the first line");
  Line({"left", ">", "number=0"}, "+ While");
  Line({"this", "Screen text", "set Text", "left", "number to text"}, "What happens?");
  writer.AddLineTo(1);
  writer.WriteLine({"wait", "number=1"});
  writer.AddLineTo(1);
  writer.WriteLine({"set", "name=left", "left", "-", "number=1"});
  Play("text", [&] {
    for (const char* number : {"10", "9", "8", "1"})
      EXPECT_TRUE(game.RunUntil([&] { return Shows(game, number); })) << number;
  });
}

// A page may be longer than the screen.
TEST(RuleEditorTest, LinesAreDraggedBeyondTheEdge) {
  EditorGame game({}, StarGarden);
  const auto rule = game.app.assets.Get<RuntimeLibrary>()->rulePrototype->Clone();
  rule->AddFunction();
  auto& lines = rule->Functions()[0]->segments;
  for (int i = 0; i < 40; ++i) lines.AddNewExpression();
  const SegmentPtr first = lines.list[0];
  game.app.assets.Get<SelectedCustomRule>()->SelectRule(rule);
  game.Run(0.3f);
  const auto& page = game.app.scenes.FindFirst<FunctionUI>()->Object();
  const auto corners = RectTransform::Of(page)->WorldCorners();
  const Vector2 handle(corners[0].x + 30, corners[1].y - 30);
  Engine::ScriptedInput(game.app.System<Engine::Input>())
      .Down(1, handle)
      .Move(1, {handle.x, corners[0].y + 5})
      .Wait(10)
      .Up(1)
      .Finish();
  game.Run(0.1f);
  EXPECT_EQ(lines.list.back(), first);
}

// Who acts first is seen while it is decided.
TEST(RuleEditorTest, ShowsTheOrderOfActing) {
  EditorGame game({}, StarGarden);
  const auto& entities = game.app.assets.Get<RuntimeLibrary>()->entities;
  const auto shown = [&] {
    std::string text;
    for (const auto& tile :
         game.app.scenes.FindFirst<ExecutionOrderView>()->Object().GetInChildren<ToggleStrip>()->Buttons())
      text += tile->text->Text() + ", ";
    return text;
  };
  const auto open = [&](const char* name) {
    Choose(game, *entities.Where([&](const Entity& each) { return each.entityName == name; }).at(0));
    game.Run(0.3f);
    game.TapButton("Add");
    game.TapButton("Ready-made");
    // On the last shelf.
    for (int i = 0; i < 3; ++i)
      Engine::ScriptedInput(game.app.System<Engine::Input>()).Drag({600, 100}, {600, 600}).Wait(1).Finish();
    game.TapButton("Turn");
    game.Run(0.5f);
  };
  open("Flower");
  EXPECT_EQ(shown(), "0\nAll others, 0\nFlower, ");
  game.TapButton("0");
  Engine::ScriptedInput(game.app.System<Engine::Input>())
      .Press(Engine::Key::Backspace)
      .Type("-2")
      .Press(Engine::Key::Enter)
      .Finish();
  game.Run(0.1f);
  EXPECT_EQ(shown(), "-2\nFlower, 0\nAll others, ");
  EXPECT_THAT(ScreenCheck(game.app, "rule-order").InAllShapes(), testing::IsEmpty());
  EXPECT_EQ(game.Complaints(), "");
}

TEST(RuleEditorTest, FitsAllScreens) {
  EditorGame game({}, StarGarden);
  // Turning the screen closes what is chosen.
  const auto check = [&](const char* name, const std::function<void()>& show = {}) {
    game.Run(0.3f);
    EXPECT_THAT(ScreenCheck(game.app, name).InAllShapes(show), testing::IsEmpty());
  };
  const auto tap = [&](const char* text) { return [&game, text] { game.TapButton(text); }; };
  BeginRule(game, "Hero");
  check("rule-empty");
  game.TapButton("Begin with “if”");
  check("rule-if");
  check("rule-words", tap("What happens?"));
  check("rule-condition", tap("What has to be true?"));
  check("rule-menu", tap("2"));
  const auto value = [&](const char* kind) {
    return [&game, kind] {
      game.TapButton(Shows(game, "What has to be true?") ? "What has to be true?" : "0");
      game.TapButton(kind);
    };
  };
  check("rule-number", value("number"));
  check("rule-object", value("object"));
  game.TapButton("Done");
  game.TapButton("more");
  check("rule-pages");
  game.TapButton("close");
  game.Run(0.3f);
  check("rule-values", tap("Values"));
}

}  // namespace
}  // namespace Kelbo
