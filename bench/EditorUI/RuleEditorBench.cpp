#include <benchmark/benchmark.h>

#include "EditorUI/RegisterEditorUI.h"
#include "EditorUI/Rules/RulePages.h"
#include "EditorUI/Rules/RuleUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/SceneManager.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "RuleSystem/FunctionParser.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Instance.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {
namespace {

// 200 lines, some of them in blocks, on a phone.
struct LongRule {
  Engine::App app;
  RuleUI* ui = nullptr;

  LongRule() {
    AddPlatform(app, true);
    StartRuntime(app);
    RegisterEditorUI(app.assets);
    Engine::RenderWorld::Get().screenSize = {390, 844};
    const auto rule = app.assets.Get<RuntimeLibrary>()->rulePrototype->Clone();
    rule->AddFunction();
    SegmentList& lines = rule->Functions()[0]->segments;
    const auto& kinds = app.assets.Get<FunctionParser>()->segmentFactories;
    for (int block = 0; block < 10; ++block) {
      const SegmentPtr made = kinds.front()->CreateNew();
      made->Condition()->tokens = Words({"game", "time", ">", "number"});
      made->Blocks()[0]->list.clear();
      for (int i = 0; i < 9; ++i) made->Blocks()[0]->AddSegment(Line());
      lines.AddSegment(made);
      for (int i = 0; i < 10; ++i) lines.AddSegment(Line());
    }
    const Engine::Ui screen = Engine::Ui::Screen(app.scenes.Active(), "Screen");
    ui = &RuleUI::AddTo(screen, [] {});
    app.RunFrames(3);
    ui->LoadRule(rule, nullptr, nullptr, false);
    app.RunFrames(3);
  }

  Tokens Words(std::initializer_list<std::string_view> texts) const {
    Tokens words;
    for (const std::string_view text : texts)
      for (const auto& entry : app.assets.All<TokenDefinition>())
        if (entry->displayName == text && !entry->IsHidden()) {
          words.push_back(std::static_pointer_cast<Token>(entry->CreateToken()));
          break;
        }
    return words;
  }
  SegmentPtr Line() const {
    return std::make_shared<LineSegment>(
        Words({"game", "say for", "text", "(", "number", "+", "number", ")"}));
  }
  LineExpressionUI& First() const {
    for (auto* line : app.scenes.FindAll<LineExpressionUI>())
      if (line->IsLive() && line->GetKind() == LineExpressionUI::Kind::Line) return *line;
    throw Engine::MissingObjectError("The rule has no line.");
  }
};

// A tap on a word, until its result shows.
void OpenPicker(benchmark::State& state) {
  LongRule rule;
  int slot = 0;
  for (auto _ : state) {
    rule.First().SelectToken(slot = 8 - slot);
    rule.app.RunFrame();
  }
}
BENCHMARK(OpenPicker)->Unit(benchmark::kMillisecond);

// Another word for the first; the next ones are offered at once.
void PutWord(benchmark::State& state) {
  LongRule rule;
  const Tokens word = rule.Words({"game"});
  for (auto _ : state) {
    state.PauseTiming();
    rule.First().SelectToken(0);
    rule.First().DeleteFromSelectedToken();
    rule.app.RunFrame();
    state.ResumeTiming();
    rule.First().ReplaceToken(word[0]);
    rule.app.RunFrame();
  }
}
BENCHMARK(PutWord)->Unit(benchmark::kMillisecond);

// The whole page is others' work anew: lines move, and references with them.
void AddAndDeleteLine(benchmark::State& state) {
  LongRule rule;
  for (auto _ : state) {
    MultiExpressionsUI& list = *rule.First().page->Lists().front();
    list.AddSegmentAt(std::make_shared<LineSegment>(), 1);
    rule.app.RunFrame();
    state.PauseTiming();
    rule.First().page->Lists().front()->RemoveExpression(1);
    rule.app.RunFrame();
    state.ResumeTiming();
  }
}
BENCHMARK(AddAndDeleteLine)->Unit(benchmark::kMillisecond);

// Between two pages of 200 lines each.
void SwitchPage(benchmark::State& state) {
  LongRule rule;
  auto& pages = *rule.app.scenes.FindFirst<RuleStatementSelectUI>(true);
  pages.DuplicatePage(0);
  rule.app.RunFrame();
  for (auto _ : state) {
    pages.LoadNextPage();
    rule.app.RunFrame();
  }
}
BENCHMARK(SwitchPage)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Kelbo
