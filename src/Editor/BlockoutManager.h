#pragma once

#include <memory>

#include "Editor/EditorState.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/Stage.h"

namespace Kelbo {

class RuntimeLibrary;

// Shows what the editor looks at: the rest of the game fades, and what is edited has
// an outline.
class BlockoutManager final : public Engine::Component {
 public:
  Engine::Ref<Stage> stage;  // set by the scene

  void FocusInstance(const EditorFocusState& focusState);
  void FocusAllEntities();
  // All others fade.
  void FocusInstances(const Entity& focusedEntity);
  void Blockout(const Entity& entity, bool blockout);
  static void OutlineInstances(const Stage::InstanceList& instances);
  void OutlineAllEntities();

  void OnCreated() override;
  // The game that is played next has no greys.
  void OnDestroyed() override;

 private:
  SharedState<RuntimeLibrary> _library;
  SharedState<CurrentEditorState> _editorState;
  std::string _focused;   // the kind of thing that keeps its colours; empty: all do
  std::string _outlined;  // the one of which all have an outline
};

}  // namespace Kelbo
