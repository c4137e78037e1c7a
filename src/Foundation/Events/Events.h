#pragma once

#include <string>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector3.h"
#include "Foundation/Events/EventChannel.h"

// The app's channels and their responders.
namespace Kelbo {

class Quest;
class ShapeInstance;
struct EditorFocusState;
struct Gesture;
enum class ExitGameContext;
enum class GameEditorStateType;

class VoidEvent : public TypedEventBase<> {};
class BoolEvent : public TypedEventBase<bool> {};
class IntEvent : public TypedEventBase<int> {};
class FloatEvent : public TypedEventBase<float> {};
class StringEvent : public TypedEventBase<std::string> {};
class Vector2Event : public TypedEventBase<Engine::Vector2> {};
class Vector3Event : public TypedEventBase<Engine::Vector3> {};
class ComponentEvent : public TypedEventBase<Engine::Ref<Engine::Component>> {};
class TransformEvent : public TypedEventBase<Engine::Ref<Engine::SceneObject>> {};

class EditorFocusStateEvent : public TypedEventBase<const EditorFocusState&> {};
class GameEditorStateEvent : public TypedEventBase<GameEditorStateType> {};
class ExitGameContextEvent : public TypedEventBase<ExitGameContext> {};
class GestureEvent : public TypedEventBase<const Gesture&> {};
class QuestEvent : public TypedEventBase<std::shared_ptr<Quest>> {};
class ShapeInstanceEvent : public TypedEventBase<Engine::Ref<ShapeInstance>> {};

using VoidEventResponder = TypedEventResponderBase<VoidEvent>;
using IntEventResponder = TypedEventResponderBase<IntEvent, int>;
using FloatEventResponder = TypedEventResponderBase<FloatEvent, float>;
using StringEventResponder = TypedEventResponderBase<StringEvent, std::string>;
using Vector2EventResponder = TypedEventResponderBase<Vector2Event, Engine::Vector2>;
using Vector3EventResponder = TypedEventResponderBase<Vector3Event, Engine::Vector3>;
using TransformEventResponder = TypedEventResponderBase<TransformEvent, Engine::Ref<Engine::SceneObject>>;
using EditorFocusStateResponder = TypedEventResponderBase<EditorFocusStateEvent, const EditorFocusState&>;
using GameEditorStateResponder = TypedEventResponderBase<GameEditorStateEvent, GameEditorStateType>;
using ExitGameContextResponder = TypedEventResponderBase<ExitGameContextEvent, ExitGameContext>;
using GestureEventResponder = TypedEventResponderBase<GestureEvent, const Gesture&>;
using QuestEventResponder = TypedEventResponderBase<QuestEvent, std::shared_ptr<Quest>>;
using ShapeInstanceEventResponder = TypedEventResponderBase<ShapeInstanceEvent, Engine::Ref<ShapeInstance>>;

class BoolEventResponder : public TypedEventResponderBase<BoolEvent, bool> {
 public:
  bool invert = false;
  void OnEventRaised(bool payload) override { TypedEventResponderBase::OnEventRaised(payload != invert); }
};

}  // namespace Kelbo
