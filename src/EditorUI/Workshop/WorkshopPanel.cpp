/*
 * Builds the workshop's palette, its page of exact numbers and its library of models, and turns
 * what players do there into changes on the WorkshopStage. A shape icon ends in CreateShape, and a
 * picked library model in RemixModel. Colours from the palette and the mixer share one
 * WorkshopColorDrag, which either colours the selected shape at a tap or holds the colour until a
 * finger lifts. Colours and typed numbers are written into the Shape first, and Validate on its
 * instance follows. The AddTo functions wire the parts by reference, so the stage and the
 * components must outlive the callbacks.
 */
#include "EditorUI/Workshop/WorkshopPanel.h"

#include "Editor/VectorInput.h"
#include "EditorUI/Workshop/WorkshopScale.h"
#include "EditorUI/Workshop/WorkshopStage.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Graphic.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"
#include "Foundation/SceneObjectUtils.h"
#include "Runtime/Model.h"
#include "Runtime/ModelFactory.h"
#include "Runtime/RuntimeLibrary.h"
#include "Tables/ColorLibrary.h"
#include "Widgets/ColorInput.h"
#include "Widgets/DragIcon.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/StripItems.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/ToggleStrip.h"

namespace Kelbo {

using Engine::Ui;
using Engine::Vector3;

static RuntimeLibrary& Library() { return *StateOf<RuntimeLibrary>(); }

namespace {

constexpr Engine::Vector2 shapeSize{80, 80}, colorSize{48, 48};

// What is dragged out of a palette, in as many columns as fit.
Ui AddPalette(const Ui& page, const Engine::Vector2& size) {
  // The icon size also tells the kind of palette: colours stand 2 apart, everything else 4.
  return page.AddGrid(size).Spacing(size == colorSize ? 2 : 4);
}

// Puts a real instance of the model into the scene just for the picture. Size and colour have to
// be set before Render, and DestroyNow takes the sitter away before this returns, so that shapes
// photographed one after another don't stand in each other's pictures.
std::shared_ptr<Engine::Sprite> Photograph(const ShapeType& type) {
  constexpr int size = 160;
  Engine::SceneObject& sitter = type.model->Instantiate();
  sitter.GetInChildren<IResizable>()->SetSize(type.defaultSize, Vector3::One, "");
  SetColor(sitter, Engine::InterfaceTheme::Get().accent);
  auto picture = std::make_shared<Engine::Sprite>(Engine::PreviewRenderer::Get().Render(sitter, size));
  sitter.DestroyNow();
  return picture;
}

// Photographed when the scene runs, since its light belongs to the picture.
class ShapePalette final : public Engine::Component {
 public:
  Engine::Ref<WorkshopStage> stage;

  void OnStart() override {
    const std::vector<std::shared_ptr<ShapeType>> shapes = Library().GetRuntimes<ShapeType>();
    for (const auto& type : shapes) {
      const ToggleData data(type->displayName, type->icon ? type->icon : Photograph(*type));
      DragIcon& icon = DragIcon::AddTo(Ui(Object()), shapeSize);
      icon.Object().name = type->displayName;
      // The guid is captured by value, because the loop's reference to the type is gone by the
      // time an icon is dragged.
      icon.Init(0, data,
                [this, guid = type->guid](int, const Engine::Vector2& point) { Create(guid, point); });
    }
  }

 private:
  // As far away as the stage, whichever part of it shows.
  void Create(const std::string& guid, const Engine::Vector2& point) {
    const Engine::Transform& camera = stage->mainCamera->GetTransform();
    // The distance is measured along the view, not straight to the stage's origin, so moving the
    // camera sideways doesn't change it. With the stage at (0, 0, 0) and a camera at (3, 0, -10)
    // looking along (0, 0, 1), the way is (-3, 0, 10) and the depth 10, the same as from (0, 0,
    // -10).
    const float depth =
        Vector3::Dot(stage->stage->transform.Position() - camera.Position(), camera.Forward());
    stage->CreateShape(guid, stage->mainCamera->ScreenToWorld({point.x, point.y, depth}));
  }
};

// A tap colours the shape that is selected.
class ColorTap final : public Engine::Component, public Engine::ClickHandler {
 public:
  std::function<void()> onTapped;
  void OnPointerClick(const Engine::Pointer&) override { onTapped(); }
};

// Each icon can be dragged or tapped. Both callbacks hold the colour's shared pointer by value, so
// it stays valid after the loop, while the drag component is only referred to.
void FillColors(const Ui& palette, WorkshopColorDrag& drag) {
  for (const auto& color : Library().colorLibrary->colors) {
    DragIcon& icon = DragIcon::AddTo(palette, colorSize);
    Ui(*icon.thumbnail->image).Fill(2);  // all of it can be touched
    icon.Object().name = color->displayName;
    icon.Init(0, ToggleData(color->displayName, color->icon),
              [&drag, color](int, const Engine::Vector2&) { drag.Start(color); });
    icon.Object().AddComponent<ColorTap>().onTapped = [&drag, color] { drag.ColorSelected(color); };
  }
}

void AddMixer(const Ui& page, WorkshopColorDrag& drag) {
  ColorInput& input = ColorInput::AddTo(page);
  // The preview has to take pointers itself, or the drag and the tap set up below would not reach
  // it.
  input.customPreview->catchesPointers = true;
  Ui(*input.textHex).Width(80);
  auto& events = input.customPreview->Object().AddComponent<Engine::DragEvents>();
  events.onBegin.Add(drag, [&drag, &input](const Engine::Pointer&) {
    // Made anew from what is mixed at this moment, so each drag or tap hands on a ColorData of its
    // own.
    drag.Start(std::make_shared<ColorData>(input.customColor));
  });
  input.customPreview->Object().AddComponent<ColorTap>().onTapped = [&drag, &input] {
    drag.ColorSelected(std::make_shared<ColorData>(input.customColor));
  };
  page.AddSmallText("Tap the colour, or drag it onto a shape.");
}

}  // namespace

// ---- The palette

WorkshopPanel& WorkshopPanel::AddTo(const Ui& parent, WorkshopStage& stage, WorkshopRaycaster& raycaster,
                                    Engine::Image& colorPreview) {
  auto& drag = parent.Object().AddComponentWith<WorkshopColorDrag>([&](WorkshopColorDrag& made) {
    made.stage = &stage;
    made.raycaster = &raycaster;
    made.colorPreview = &colorPreview;
  });
  auto& panel = parent.Get<WorkshopPanel>();
  const Ui tabs = parent.AddRow().Spacing(4).Named("Pages");
  auto& group = tabs.Get<Engine::ToggleGroup>();
  const auto addPage = [&](const char* title) {
    // Taken before the page is appended, so that a tab's index is its page's place in _pages: 0
    // for the shapes, 1 for the colours, 2 for the mixer.
    const int index = int(panel._pages.size());
    Engine::Toggle& tab = tabs.AddTab(title, &group, [&panel, index](bool isOn) {
      if (isOn) panel.OnPageSelected(index);
    });
    Ui(tab).Padding({4, 0}).Grow();
    const Ui page = parent.AddColumn().Spacing(8).Named(title).Hidden(index != 0);
    panel._pages.emplace_back(&page.Object());
    // The first page is the one that was not hidden above. Its tab only has to match, so no page
    // change is needed here.
    if (index == 0) tab.SetOnSilently(true);
    return page;
  };
  AddPalette(addPage("Shapes"), shapeSize).Get<ShapePalette>().stage = &stage;
  FillColors(AddPalette(addPage("Colours"), colorSize), drag);
  AddMixer(addPage("Mix"), drag);
  return panel;
}

void WorkshopPanel::OnPageSelected(int index) {
  // Hides the other pages in the same pass. An index outside the list would leave none showing.
  for (size_t i = 0; i < _pages.size(); ++i) _pages[i]->SetActive(int(i) == index);
}

// ---- Colours

void WorkshopColorDrag::OnEnabled() {
  // Fingers also lift when no colour is on its way, hence the check.
  Engine::App::Current().System<Engine::Input>().onFingerUp.Add(*this, [this](const Engine::Finger& finger) {
    if (_selectedColor) Drop(finger.position);
  });
}
void WorkshopColorDrag::OnDisabled() {
  Engine::App::Current().System<Engine::Input>().onFingerUp.Remove(*this);
  // Forgets a drag that was cut short. Otherwise the first finger to lift after the component is
  // enabled again would drop the old colour.
  _selectedColor = nullptr;
}

void WorkshopColorDrag::Start(std::shared_ptr<ColorData> color) {
  // Has to be set before OnUpdate is called below, which does nothing without a colour. That call
  // puts the preview under the finger at once instead of where the last drag left it.
  _selectedColor = std::move(color);
  colorPreview->color = _selectedColor->color;
  colorPreview->Object().SetActive(true);
  OnUpdate();
}

void WorkshopColorDrag::ColorSelected(std::shared_ptr<ColorData> color) {
  if (ShapeInstance* instance = stage->Selected()) Color(*instance, std::move(color));
}

void WorkshopColorDrag::Color(ShapeInstance& instance, std::shared_ptr<ColorData> color) {
  // The shape keeps the pointer it is given, so shapes coloured from the same palette icon share
  // one ColorData.
  instance.GetShape()->color = std::move(color);
  instance.Validate();
}

void WorkshopColorDrag::OnUpdate() {
  if (!_selectedColor) return;
  const Engine::Vector2& finger = Engine::App::Current().System<Engine::Input>().PointerPosition();
  colorPreview->GetTransform().SetPosition(Vector3(finger));
}

void WorkshopColorDrag::Drop(Engine::Vector2 screenPosition) {
  // Emptied before the target is looked for, so the drag is over wherever the colour lands, even
  // on nothing.
  const auto color = std::exchange(_selectedColor, nullptr);
  colorPreview->Object().SetActive(false);
  // A shape behind the palette is none that the player sees, but its handles lie on it.
  const Engine::Graphic* above = Engine::InterfaceSystem::Get().FindAt(screenPosition);
  // Over a palette button this ends the drop. Over a scale handle, or where no interface lies, the
  // ray below looks for a shape.
  if (above && !above->Object().GetInParents<ScaleHandle>()) return;
  if (ShapeInstance* instance = raycaster->Raycast(screenPosition)) Color(*instance, color);
}

// ---- Numbers

ShapeTransformInput& ShapeTransformInput::AddTo(const Ui& palette, WorkshopStage& stage) {
  const Ui page = palette.AddColumn().Spacing(0).Background(Engine::InterfaceTheme::Get().surface).Hidden();
  // Out of the palette's layout, so that the page can fill the palette's whole area instead of
  // being lined up as one more row.
  page.Named("Exact numbers").Get<Engine::LayoutElement>().SetIgnored(true);
  page.Fill();
  return page.Object().AddComponentWith<ShapeTransformInput>([&](ShapeTransformInput& made) {
    // OnCreated uses the stage and all three inputs, so they are set in here and not on the
    // returned component.
    made._stage = &stage;
    Kit::AddTopBar(page, "Exact numbers", [&made] { made.ToggleInput(); });
    const Ui list = page.AddScrollColumn().Padding({8, 4}).Spacing(4);
    const auto add = [&](const char* title) {
      list.AddSmallText(title);
      VectorInput& input = VectorInput::AddTo(list);
      Ui(input).Spacing(4);  // "-12.3456" is seen whole
      return &input;
    };
    made._positionInput = add("Place");
    made._rotationInput = add("Turned by");
    made._scaleInput = add("Stretched by");
  });
}

void ShapeTransformInput::OnCreated() {
  // Ties an input to one field of Shape through a member pointer. The selected shape is looked up
  // at each edit, so the same inputs serve whichever shape is selected then. Typed values are not
  // snapped to the grid here.
  const auto edit = [this](VectorInput& input, Vector3 Shape::*value) {
    input.onUpdated = [this, value](Vector3 typed) {
      ShapeInstance* selected = _stage->Selected();
      if (!selected) return;
      (*selected->GetShape()).*value = typed;
      selected->Validate();
    };
  };
  edit(*_positionInput, &Shape::position);
  edit(*_rotationInput, &Shape::rotation);
  edit(*_scaleInput, &Shape::scale);
  // An open page is filled again for the new shape, or closes if none is selected. A closed one
  // stays closed.
  _stage->onSelectionChanged.Add(*this, [this] { Show(Object().IsActive()); });
}

void ShapeTransformInput::OnUpdate() {
  // Reads the shape again as long as nothing has the focus. With a field focused, this would
  // overwrite what is being typed.
  if (!Engine::InterfaceSystem::Get().Focused()) Show(true);
}

void ShapeTransformInput::ToggleInput() { Show(!Object().IsActive()); }

void ShapeTransformInput::Show(bool isShown) {
  const ShapeInstance* selected = _stage->Selected();
  Object().SetActive(isShown && selected);
  // Past this line a shape is selected, since the page is only made active with one.
  if (!Object().IsActive()) return;
  const Shape& shape = *selected->GetShape();
  _positionInput->SetVector(shape.position);
  _rotationInput->SetVector(shape.rotation);
  _scaleInput->SetVector(shape.scale);
}

// ---- Models of all players

WorkshopLibrary& WorkshopLibrary::AddTo(const Ui& screen, WorkshopStage& stage, LoadingUI& loadingUI) {
  const Ui layer = screen.AddPanel("Library").Hidden();
  auto& made = layer.Get<WorkshopLibrary>();
  made._stage = &stage;
  made._loadingUI = &loadingUI;
  const Ui page = Kit::AddPage(layer, "Models to make yours", [&made] { made.Hide(); });
  made._empty = &Kit::AddEmpty(page, "block", "Models that players save will stand here.").Hidden().Object();
  const Ui list = page.AddScrollColumn();
  Ui(list.GetScrollView()).Grow();
  const Ui failed = Kit::AddEmpty(list, "cloud", "The models can't get here. Are you online?").Hidden();
  Kit::AddNextStep(failed, "refresh", "Try again", [&made] { made.Load().Detach(); });
  made._failed = &failed.Object();
  const Ui grid = list.AddGrid({76, 84}).Spacing(8);
  // The same model may be picked again, for a fresh start.
  made._strip = &ToggleStrip::In(grid, StripItems::Tile({.isReselectable = true}), StripChoice::OneOrNone);
  made._strip->onSelectionChanged.Add(made, [&made](int index) { made.OnModelSelectionChanged(index); });
  return made;
}

void WorkshopLibrary::Show() {
  Object().SetActive(true);
  // The list is fetched again at each opening. Nobody waits for the task, so the page shows at
  // once and fills when the models arrive.
  Load().Detach();
}
void WorkshopLibrary::Hide() { Object().SetActive(false); }

Engine::Task<> WorkshopLibrary::Load() {
  // Lives as long as the coroutine, so the block is let go on success and on failure alike.
  const LoadingBlock block = _loadingUI->CreateLoadingBlock("Loading library");
  // A second try must not start under the sign that the first one left.
  for (const auto& sign : {_empty, _failed}) sign->SetActive(false);
  const auto loading = ModelSaveLoadManager::GetLibrary();
  const Engine::TaskEnd end{loading.State()};
  // Waits for the end only, whatever the outcome, so that the failure sign can be set first.
  // Taking the result below throws if loading failed, and then the models, the strip and the empty
  // sign stay as they are.
  co_await end;
  _failed->SetActive(loading.HasFailed());
  _models = co_await loading;
  // The strip is filled from _models in order, so an index it reports is a place in that list.
  // OnModelSelectionChanged relies on this.
  _strip->Init(_models);
  _empty->SetActive(_models.empty());
}

void WorkshopLibrary::OnModelSelectionChanged(int index) {
  Hide();
  _stage->RemixModel(*_models.at(size_t(index)));
}

}  // namespace Kelbo
