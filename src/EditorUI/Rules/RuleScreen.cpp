#include "Editor/PaletteData.h"
#include "EditorUI/EditorPages.h"
#include "EditorUI/EditorPanel.h"
#include "EditorUI/EditorScreen.h"
#include "EditorUI/EditorUI.h"
#include "EditorUI/LogDisplay.h"
#include "EditorUI/Parameters/ParameterPage.h"
#include "EditorUI/PlaytestTools.h"
#include "EditorUI/Rules/RuleUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Foundation/Events/Events.h"
#include "Runtime/GameController.h"
#include "Widgets/Effects.h"

namespace Kelbo::Scenes {

void AddRuleEditor(const Engine::Ui& screen, EditorUI& ui, ParameterPage& settings) {
  const Engine::Ui whole = screen.AddPanel("Writing");
  auto& panel = whole.Get<EditorPanel>();
  ui.panels.emplace_back(&panel);
  const Engine::Ui page = whole.AddPanel();
  EditorPage& editorPage = AddEditorPage(page, panel, PageName::Writing);
  RuleUI& rules = RuleUI::AddTo(page, [&ui] { ui.Back(); });
  // The last part of the page: it loads the rule once the others are there.
  auto& opener = page.AddPanel("Opener").Get<CustomRulePage>();
  opener.editorPage = &editorPage;
  opener.ruleUI = &rules;
  settings.canWriteRules = true;
  StateOf<SelectedCustomRule>()->onRuleSelected.Add(rules,
                                                    [&ui] { ui.ShowPage(*EditorPageId(PageName::Writing)); });
}

void AddTestTools(const Engine::Ui& testPage, const EditorObjects& editor) {
  GameController& game = *editor.play.controller;
  auto& message = PlaytestMessage::AddTo(testPage);
  game.onMessage.Add(message, [&message](const std::string& text) { message.ShowMessage(text); });
  // Apart from what the game itself says, which may come in every frame.
  FlashText& limit = FlashText::AddTo(testPage);
  Engine::Ui(*limit.panel).At({0.5f, 0.3f});
  game.onLimitReached.Add(limit, [&limit](const std::string& text) {
    constexpr float seconds = 6;
    limit.Show(text, seconds);
  });
  auto& tools = DebugToolsUI::AddTo(testPage, game);
  Engine::App::Current().assets.Get<VoidEvent>("Pause")->AddListener(tools, [&tools] { tools.Pause(); });
  auto& console = LogDisplay::AddTo(testPage);
  game.onPlay.Add(console, [&console, &tools] {
    tools.SetPanelVisible(false);
    console.OnPlaytest(true);
  });
}

}  // namespace Kelbo::Scenes
