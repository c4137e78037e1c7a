#include "Behaviours/InstanceSkinUI.h"
#include "Editor/EditorEvents.h"
#include "Editor/EditorParts.h"
#include "Editor/EditorState.h"
#include "Editor/EditorStateController.h"
#include "Editor/GameEditor.h"
#include "Editor/ManipulationController.h"
#include "Editor/TransformWidget.h"
#include "Editor/VectorInput.h"
#include "Editor/ViewControllers.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/ParameterKinds.h"
#include "Widgets/IconNames.h"
#include "Widgets/Kit.h"
#include "Widgets/SidePanel.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Ui;
using Engine::Vector2;

constexpr float side = 44, gap = 8;
constexpr float height = 3 * side + 2 * gap;
// Between the columns stands the thing, or the element, itself.
constexpr float thingWidth = 88, elementWidth = 176;

// The parts of one widget, while it is made.
struct Maker {
  TransformWidget& widget;
  Ui around;
  Ui panels;  // a canvas above the pages
  Engine::Ref<EditorEvents> events;
  float right;  // where the column with the switches begins
};

Vector2 PlaceOf(float column, int row) { return {column, -float(row) * (side + gap)}; }

// Dragging a handle reaches the widget, the line of text and whoever does the work.
void Join(const Maker& made, TransformIcon& icon, ManipulatorBase* worker) {
  TransformWidget& widget = made.widget;
  widget.icons.emplace_back(&icon);
  icon.onGesture.Add([&widget, worker, events = made.events](const PointerGesture& gesture,
                                                             ManipulationType type, ManipulationAxis axes) {
    widget.OnGesture(gesture, type, axes);
    if (worker) worker->OnGesture(gesture, type, axes);
    widget.info->OnGesture(gesture, type, axes);
    if (gesture.type == PointerGestureType::PointerUp && events) events->onInstanceChanged();
  });
  icon.onClick.Add([&widget](ManipulationType type) { widget.ShowPerAxisIcons(type); });
}

const char* NameOf(ManipulationType type) {
  switch (type) {
    case ManipulationType::Height:
      return "Pull to lift it";
    case ManipulationType::Rotation:
      return "Pull to turn it";
    case ManipulationType::Size:
      return "Pull to resize it";
    default:
      return "Pull to move it";
  }
}

TransformIcon& AddHandle(const Maker& made, const Ui& parent, const char* picture, ManipulationType type,
                         ManipulationAxis axes, ManipulatorBase* worker) {
  Engine::Button& button = Kit::AddGlassButton(parent, picture, {});
  IconName::Set(button, NameOf(type));
  auto& icon = Ui(button).Get<TransformIcon>();
  icon.type = type;
  icon.axes = axes;
  button.onClick.Add([&icon] { icon.Click(); });
  Join(made, icon, worker);
  return icon;
}

// Handles for one direction each, beside the one for all.
void AddAxes(const Maker& made, ManipulationType type, ManipulatorBase* worker) {
  const Ui column = made.around.AddPanel("Axes").Hidden();
  const auto& theme = Engine::InterfaceTheme::Get();
  const Engine::Color colors[] = {theme.danger, theme.play, theme.thingWord};
  for (int axis = 0; axis < 3; ++axis) {
    Engine::Button& button = column.AddButton(std::string(1, char('X' + axis)));
    Ui(button).Size(side, side).Padding(0).At({0, 1}, PlaceOf(0, axis));
    button.Object().GetInChildren<Engine::Label>(true)->color = colors[axis];
    auto& icon = Ui(button).Get<TransformIcon>();
    icon.type = type;
    icon.axes = ManipulationAxis(1 << axis);
    Join(made, icon, worker);
  }
  made.widget.perAxisIconRoots[type] = &column.Object();
}

// Round, on glass, with one picture for each value.
Engine::Toggle& AddSwitch(const Ui& parent, const char* onPicture, const char* offPicture, const char* name) {
  const auto& theme = Engine::InterfaceTheme::Get();
  const Ui face = parent.AddPanel("Switch").Background(theme.glass, side / 2).Size(side, side);
  auto& toggle = face.Get<Engine::Toggle>();
  const auto add = [&](const char* picture) {
    Engine::Icon& icon = face.AddIcon(picture);
    icon.color = theme.onGlass;
    Ui(icon).Size(icon.size, icon.size).At({0.5f, 0.5f});
    return &icon.Object();
  };
  toggle.onLook = add(onPicture);
  toggle.offLook = add(offPicture);
  IconName::Set(toggle, name);
  return toggle;
}

void AddSwitches(const Maker& made, EnabledManipulator& worker) {
  TransformWidget& widget = made.widget;
  const Ui column = made.around.AddPanel("Switches");
  widget.toggles = &column.Object();
  Engine::Toggle& enabled = AddSwitch(column, "eye", "hidden", "There when the game begins");
  Ui(enabled).At({0, 1}, PlaceOf(made.right, 0));
  enabled.onChanged.Add([&widget, &worker](bool isOn) {
    worker.ToggleEnabled(isOn);
    widget.info->OnEnableToggle(isOn);
  });
  widget.enabledToggle = &enabled;
  Engine::Toggle& all =
      AddSwitch(column, "people", "user", "Move and resize all of its kind, or only this one");
  Ui(all).At({0, 1}, PlaceOf(made.right, 2));
  all.onChanged.Add([&widget](bool isOn) {
    widget.ToggleModifyAll(isOn);
    widget.info->OnApplyToAllToggle(isOn);
  });
  widget.allToggle = &all;
  Engine::Button& pack = Kit::AddGlassButton(column, "gift", {});
  Ui(pack).At({0, 1}, PlaceOf(made.right + side + gap, 0));
  widget.createKitButton = &pack.Object();
  IconName::Set(pack, "Take it along");
}

void AddInfo(const Ui& screen, TransformWidget& widget) {
  const Ui line = Kit::AddGlass(screen).At({0.5f, 1}, {0, -72});
  auto& text = line.AddText("");
  text.color = Engine::InterfaceTheme::Get().onGlass;
  auto& info = screen.Get<TransformInfo>();
  info.infoText = &text;
  widget.info = &info;
}

// They stand beside the thing, instead of its handles.
ExplicitTransformManipulator& AddNumbers(const Maker& made) {
  SidePanel& side = SidePanel::AddTo(made.panels, "In numbers");
  const Ui around = made.around;
  auto& numbers = side.Object().AddComponent<ExplicitTransformManipulator>();
  const auto add = [column = side.Content()](const char* name) {
    column.AddText(name);
    return &VectorInput::AddTo(column);
  };
  numbers.positionInput = add("Its place");
  numbers.rotationInput = add("Its turn");
  numbers.scaleInput = add("Its size");
  Engine::Button& open = Kit::AddGlassButton(Ui(*made.widget.toggles), "number", [&side, around] {
    side.Show();
    around.Hidden();
  });
  Ui(open).At({0, 1}, PlaceOf(made.right, 1));
  IconName::Set(open, "In numbers");
  side.onHidden.Add(made.widget, [around] { around.Hidden(false); });
  // The player has gone on to something else.
  StateOf<CurrentEditorState>()->onFocusStateChanged.Add(side,
                                                         [&side](const EditorFocusState&) { side.Hide(); });
  return numbers;
}

// What both widgets have.
Maker AddWidget(const EditorObjects& editor, const char* name, float middle) {
  const float left = 2 * side + gap, width = left + middle + 2 * side + gap;
  const Ui screen = Ui(*editor.handles).AddPanel(name).Hidden();
  auto& widget = screen.Get<TransformWidget>();
  const Ui room = screen.AddPanel("Room").Fill({8, 84, 8, 72});
  const Ui around = screen.AddPanel("Around").Size(width, height).At({0.5f, 0.5f});
  around.Element().SetPivot({(left + middle / 2) / width, 0.5f});
  auto& projector = around.Get<UITransformProjector>();
  projector.room = &room.Element();
  widget.uiTransformProjector = &projector;
  widget.body = &around.Get<Engine::OpacityGroup>();
  AddInfo(screen, widget);
  const Ui panels = Ui::Screen(editor.handles->GetScene(), std::string(name) + " in numbers", 11);
  return {widget, around, panels, &*editor.editor->events, left + middle};
}

template <class T>
T& AddWorker(const Maker& made) {
  T& worker = made.widget.Object().AddComponent<T>();
  made.widget.manipulators.emplace_back(&worker);
  return worker;
}

TransformWidget& AddThingWidget(const EditorObjects& editor) {
  const Maker made = AddWidget(editor, "Thing", thingWidth);
  made.widget.uiTransformProjector->SetWorldOffset({0, 0.5f, 0});
  auto& lifts = AddWorker<HeightManipulator>(made);
  auto& turns = AddWorker<RotationManipulator>(made);
  turns.roundInterval = 5;
  auto& sizes = AddWorker<SizeManipulator>(made);
  const float column = side + gap;
  const auto add = [&](int row, const char* picture, ManipulationType type, ManipulationAxis axes,
                       ManipulatorBase& worker) {
    Ui(AddHandle(made, made.around, picture, type, axes, &worker)).At({0, 1}, PlaceOf(column, row));
  };
  add(0, "up", ManipulationType::Height, ManipulationAxis::Y, lifts);
  add(1, "rotate", ManipulationType::Rotation, ManipulationAxis::Y, turns);
  add(2, "resize", ManipulationType::Size, ManipulationAxis::All, sizes);
  AddAxes(made, ManipulationType::Rotation, &turns);
  AddAxes(made, ManipulationType::Size, &sizes);
  AddSwitches(made, AddWorker<EnabledManipulator>(made));
  made.widget.manipulators.emplace_back(&AddNumbers(made));
  return made.widget;
}

std::shared_ptr<VectorParameterType> PlaceOfElements() {
  for (const auto& type : Engine::App::Current().assets.Get<SkinPropertyUI>()->ParameterTypes())
    if (auto place = std::dynamic_pointer_cast<VectorParameterType>(type)) return place;
  return nullptr;
}

void AddElementWidget(const EditorObjects& editor, ViewManipulationController& controller) {
  const Maker made = AddWidget(editor, "Element", elementWidth);
  auto& places = made.widget.Object().AddComponent<UIInstancePositionHandler>();
  places.skinPositionType = PlaceOfElements();
  auto& moves = AddWorker<UITranslationManipulator>(made);
  moves.positionHandler = &places;
  auto& turns = AddWorker<RotationManipulator>(made);
  turns.roundInterval = 5;
  auto& sizes = AddWorker<SizeManipulator>(made);

  const float column = side + gap;
  const auto add = [&](int row, const char* picture, ManipulationType type, ManipulationAxis axes,
                       ManipulatorBase& worker) {
    TransformIcon& handle = AddHandle(made, made.around, picture, type, axes, &worker);
    Ui(handle).At({0, 1}, PlaceOf(column, row));
    return &handle;
  };
  controller.mover = add(0, "move", ManipulationType::Translate, ManipulationAxis::All, moves);
  add(1, "rotate", ManipulationType::Rotation, ManipulationAxis::Z, turns);
  add(2, "resize", ManipulationType::Size, ManipulationAxis::All, sizes);
  AddAxes(made, ManipulationType::Size, &sizes);
  AddSwitches(made, AddWorker<EnabledManipulator>(made));
  ExplicitTransformManipulator& numbers = AddNumbers(made);
  numbers.uiInstancePositionHandler = &places;
  made.widget.manipulators.emplace_back(&numbers);
  controller.transformWidget = &made.widget;
}

}  // namespace

void AddTransformWidgets(Engine::Scene&, const EditorObjects& editor) {
  const Engine::SceneObject& states = editor.states->Object();
  states.GetInChildren<ManipulationController>(true)->transformWidget = &AddThingWidget(editor);
  AddElementWidget(editor, *states.GetInChildren<ViewManipulationController>(true));
}

}  // namespace Kelbo::Scenes
