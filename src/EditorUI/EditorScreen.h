#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Editor/EditorParts.h"
#include "Engine/Interface/Build.h"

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

// A question above all pages, in `dialog`, which is hidden. Each choice closes it first. Escape does
// what `close` says; without it one has to choose. Returns the text, which may say why.
struct Choice {
  const char* text;
  Engine::ButtonLook look;
  std::function<void()> action;
};
Engine::Label& AddQuestion(const Engine::Ui& screen, Engine::Ref<Engine::SceneObject>& dialog,
                           const char* title, const char* text, std::vector<Choice> choices,
                           std::function<void()> close = {});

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
