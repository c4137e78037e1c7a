#pragma once

#include <memory>

#include "Editor/EditorParts.h"

namespace Engine {
class Ui;
}

namespace Kelbo {
class CustomRulePage;
class EditorPage;
class EditorPanel;
class EditorUI;
class ObjectID;
class ParameterPage;
class PublishUI;
}  // namespace Kelbo

namespace Kelbo::Scenes {

// All that the player sees of the editor.
void AddEditorPages(Engine::Scene& scene, const EditorObjects& editor);

// ---- For the files that build parts of it

enum class PageName {
  Ground,
  Things,
  Screen,
  Abilities,  // of the selected thing
  Settings,   // of one ability
  Writing,    // of a rule
  Test,
  BlockLibrary,
  SpriteLibrary,
  EntityLibrary,
  ElementLibrary,
  AbilityLibrary
};
// `ui->ShowPage(*EditorPageId(PageName::Abilities))`
std::shared_ptr<ObjectID> EditorPageId(PageName name);
// Makes the object a page of the panel; `Ui::Get` then gives it a behaviour.
EditorPage& AddEditorPage(const Engine::Ui& object, EditorPanel& panel, PageName name);

// The settings of an ability, beside the thing.
ParameterPage& AddSettingsPanel(const Engine::Ui& screen, const EditorObjects& editor, EditorUI& ui);
// Where custom rules are written; the settings get the way to it.
void AddRuleEditor(const Engine::Ui& screen, EditorUI& ui, ParameterPage& settings);
// The console of the rules, and tools for looking at them frame by frame.
void AddTestTools(const Engine::Ui& testPage, const EditorObjects& editor);
// They cover the screen.
void AddLibraries(const Engine::Ui& screen, const EditorObjects& editor, EditorUI& ui);
// Kits beside what the libraries of things and elements have, and a panel for making one.
void AddKitPages(const Engine::Ui& screen, const EditorObjects& editor, EditorUI& ui);
// Hidden; switching it on opens it.
PublishUI& AddPublishDialog(const Engine::Ui& screen, const EditorObjects& editor);

}  // namespace Kelbo::Scenes
