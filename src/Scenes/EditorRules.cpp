#include "Editor/PaletteData.h"
#include "EditorUI/EditorPages.h"
#include "EditorUI/EditorPanel.h"
#include "EditorUI/EditorUI.h"
#include "EditorUI/Parameters/ParameterPage.h"
#include "EditorUI/Rules/RuleUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Scenes/EditorPages.h"

namespace Kelbo::Scenes {

void AddRuleEditor(const Engine::Ui& screen, EditorUI& ui, ParameterPage& settings) {
  const Engine::Ui whole = screen.AddPanel("Writing");
  auto& panel = whole.Get<EditorPanel>();
  ui.panels.emplace_back(&panel);
  const Engine::Ui page = whole.AddPanel("writing");
  EditorPage& editorPage = AddEditorPage(page, panel, "writing");
  RuleUI& rules = RuleUI::AddTo(page, [&ui] { ui.Back(); });
  // The last part of the page: it loads the rule once the others are there.
  auto& opener = page.AddPanel("Opener").Get<CustomRulePage>();
  opener.editorPage = &editorPage;
  opener.ruleUI = &rules;
  settings.canWriteRules = true;
  Engine::App::Current().assets.Get<SelectedCustomRule>()->onRuleSelected.Add(
      rules, [&ui] { ui.ShowPage(*EditorPageId("writing")); });
}

}  // namespace Kelbo::Scenes
