#pragma once

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class Instance;

// What the player does in the editor. Each but the first has one controller, which
// is on while the state lasts.
enum class GameEditorStateType { None, World, Objects, Rules, Play, View, ViewRules };

// What the editor looks at: camera, tooltips and screens follow it.
enum class EntityFocusMode { None, World, Objects, Entity, EntityStatic, Instance, Popup, WorldEntity, View };
enum class EntityHighlightMode { None, Instance, Entity };

struct EditorFocusState {
  EntityFocusMode entityFocusMode = EntityFocusMode::None;
  EntityHighlightMode entityHighlightMode = EntityHighlightMode::None;
  Engine::Ref<Instance> instance;  // absent: nothing has the focus
};

// Pages set the state when they open, and the focus after it.
class CurrentEditorState final : public StatefulObject {
 public:
  // Also where the new value is the old one: the state then begins anew.
  Engine::Event<GameEditorStateType> onStateChanged;
  Engine::Event<const EditorFocusState&> onFocusStateChanged;

  void SetState(GameEditorStateType state) {
    _editorState = state;
    onStateChanged(state);
  }
  void SetFocusState(EntityFocusMode focusMode, EntityHighlightMode highlightMode) {
    SetFocusState(nullptr, focusMode, highlightMode);
  }
  void SetFocusState(Engine::Ref<Instance> instance, EntityFocusMode focusMode,
                     EntityHighlightMode highlightMode) {
    _editorFocusState = {focusMode, highlightMode, instance};
    onFocusStateChanged(EditorFocusState(_editorFocusState));
  }
  EntityFocusMode FocusMode() const { return _editorFocusState.entityFocusMode; }

 private:
  GameEditorStateType _editorState = GameEditorStateType::None;
  EditorFocusState _editorFocusState;
};

}  // namespace Kelbo
