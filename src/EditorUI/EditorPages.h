#pragma once

#include <memory>
#include <vector>

#include "Editor/EditorState.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "EditorUI/EditorPage.h"
#include "Engine/Core/Task.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Button;
class Label;
}  // namespace Engine

// What the pages of the main way through the editor do. Each works while it is shown:
// it tells the editor its state and focus, fills its strip, and lets go when it hides.
namespace Kelbo {

class GameEditor;
class KitManager;
class Rule;

// Base of these; stands on the page's object.
class EditorPageBehaviour : public Engine::Component {
 public:
  Engine::Ref<EditorPage> editorPage;

 protected:
  ToggleStrip& Strip() const { return *editorPage->strip; }
  void StopListening();
  SharedState<CurrentEditorState> _editorState;
  SharedState<SelectedInstanceData> _selectedInstance;
};

// The things of the game; the chosen one is placed with the next tap.
class ObjectsPage final : public EditorPageBehaviour {
 public:
  void Reload();

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override { StopListening(); }

 private:
  SharedState<EntityPaletteData> _entityPalette;
};

// The blocks of the level.
class WorldPage final : public EditorPageBehaviour {
 public:
  // For painted blocks, which only levels of blocks have.
  Engine::Ref<Engine::SceneObject> editButton, cloneButton, libraryButton;

  void EditPiece() { OpenPiece(false).Detach(); }
  void ClonePiece() { OpenPiece(true).Detach(); }

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override { StopListening(); }

 private:
  void Reload();
  void UpdateButtonVisibility();
  Engine::Task<> OpenPiece(bool clone);
  SharedState<WorldPaletteData> _worldPalette;
};

// What the selected thing can do and is.
class RulesPage final : public EditorPageBehaviour {
 public:
  Engine::Ref<GameEditor> gameEditor;
  Engine::Ref<KitManager> kits;
  Engine::Ref<Engine::SceneObject> deleteButton;
  Engine::Ref<Engine::SceneObject> kitButton;  // for what has no handles in the world
  Engine::Ref<Engine::Label> title;
  Engine::Ref<Engine::SceneObject> hint;  // shown while it can do nothing

  void DeleteInstance();

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override { StopListening(); }

 private:
  void Reload();
  void DeleteRule(int index);
};

// Whoever shows a rule for writing.
class IRuleUI {
 public:
  virtual ~IRuleUI() = default;
  // The state is that of the rule among the selected instance's abilities.
  virtual void LoadRule(std::shared_ptr<Rule> rule, Engine::Ref<Instance> instance,
                        std::shared_ptr<PropertyState> state, bool isOverrideAllowed) = 0;
};

// A custom rule, open for writing.
class CustomRulePage final : public EditorPageBehaviour {
 public:
  Engine::Ref<IRuleUI> ruleUI;
  void OnEnabled() override;
  void OnDisabled() override;
};

// The test play.
class PlayPage final : public EditorPageBehaviour {
 public:
  Engine::Ref<Engine::Button> stopButton;
  // The test has begun: it can be stopped.
  void OnPlay();
  void OnEnabled() override;
  void OnDisabled() override;
};

// The elements of the game's screen.
class ViewPage final : public EditorPageBehaviour {
 public:
  void OnEnabled() override;
};

// Shows its object only while the editor looks at certain things.
class FocusDependantUI final : public Engine::Component {
 public:
  std::vector<std::shared_ptr<Property>> entityProperties;  // none: every thing
  std::vector<EntityFocusMode> focusMode;
  std::vector<EntityHighlightMode> highlightMode;
  void SetFocus(const EditorFocusState& state);
};

}  // namespace Kelbo
