/*
 * Makes the templates that parameter views are built from and keeps each under a name, so a second
 * request gets the same one. A template carries a build function that lays out widgets on the
 * object it is given and hands them to the view component there. For tries the prefab of the
 * value's type, then the Kinds table, where the first match wins, then the two number types, whose
 * sliders depend on their range. The other public methods skip that search and name their view
 * directly.
 */
#include "EditorUI/Parameters/ParameterViews.h"

#include "Behaviours/InstanceCollisions.h"
#include "Editor/VectorInput.h"
#include "EditorUI/EditorUIEvents.h"
#include "EditorUI/Parameters/ChoiceViews.h"
#include "EditorUI/Parameters/EntryViews.h"
#include "EditorUI/Parameters/ExecutionOrderView.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/IconPicture.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"
#include "Widgets/ColorCreator.h"
#include "Widgets/StripItems.h"
#include "Widgets/TagsInput.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {
namespace {

using Engine::ButtonLook;
using Engine::Ui;

// ---- Choices: all of them are seen at once

ToggleStrip& AddPictures(const Ui& column, StripChoice choice = StripChoice::One) {
  return ToggleStrip::In(column.AddGrid({104, 84}).Spacing(8), StripItems::Tile(), choice);
}

ToggleStrip& AddWords(const Ui& column) {
  return ToggleStrip::In(column.AddGrid({150, 44}).Spacing(8), StripItems::Tab());
}

template <class View>
void BuildPictures(const Ui& column, View& view) {
  view.strip = &AddPictures(column);
}

template <class View>
void BuildWords(const Ui& column, View& view) {
  view.strip = &AddWords(column);
}

// Longer words, side by side.
void BuildFilters(const Ui& column, CameraFilterParameterUI& view) {
  view.strip = &ToggleStrip::AddTo(column, StripItems::Tab());
}

void BuildSounds(const Ui& column, SFXAudioParameterUI& view) {
  view.strip = &AddWords(column);
  view.sfxAudioSource = &column.Get<Engine::AudioSource>();
}

void BuildEntities(const Ui& column, EntityListParameterUI& view) {
  view.strip = &AddPictures(column, StripChoice::Any);
}

void BuildEntity(const Ui& column, EntityParameterUI& view) {
  const Engine::Color muted = Engine::InterfaceTheme::Get().mutedText;
  view.strip = &AddPictures(column);
  view.noneIcon = Engine::PaintIcon("close", muted, muted.WithAlpha(0));
}

Engine::Toggle& AddForAll(const Ui& column) { return column.AddSwitch("All of them"); }

void BuildInstanceSwitch(const Ui& column, BoolInstanceParameterUI& view) {
  view.strip = &AddWords(column);
  view.toggleInfo = {{true, "On"}, {false, "Off"}};
  view.applyToAllToggle = &AddForAll(column);
}

void BuildSubmesh(const Ui& column, SubmeshParameterUI& view) {
  view.materialsStrip = &ToggleStrip::AddTo(column, StripItems::Tab());
  view.colorsStrip = &ToggleStrip::In(column.AddGrid({44, 44}).Spacing(8), StripItems::Swatch());
}

// ---- Numbers

template <class View>
void BuildSlider(const Ui& column, View& view) {
  // The handlers may hold the view by reference, as it is a component of the object this row is
  // built in. Only the release of the slider and the end of typing are wired here, so no
  // half-typed number is passed on.
  const Ui row = column.AddRow();
  Engine::Slider& slider = row.AddSlider(0, 1, 0);
  Ui(slider).Grow();
  Ui(slider).Get<Engine::PressEvents>().onUp.Add(
      [&view](const Engine::Pointer&) { view.OnSliderPointerUp(); });
  view.slider = &slider;
  Engine::TextField& field = row.AddInput("0");
  field.onEndEdit.Add([&view](const std::string& text) { view.OnInputFieldChanged(text); });
  view.displayValue = &field;
  Ui(field).Width(84);
}

void BuildCounter(const Ui& column, FloatParameterCounterUI& view) {
  const Ui row = column.AddRow();
  view.decrementButton = &row.AddIconButton("minus", {}, ButtonLook::Normal);
  view.displayValue = &row.AddTitle("");
  view.displayValue->SetAlign(Engine::TextAlign::Center);
  Ui(*view.displayValue).Grow();
  view.incrementButton = &row.AddIconButton("plus", {}, ButtonLook::Normal);
  view.applyToAllToggle = &AddForAll(column);
}

void BuildVector(const Ui& column, VectorParameterUI& view) { view.input = &VectorInput::AddTo(column); }

// ---- Texts, colours, tags

void BuildText(const Ui& column, TextParameterUI& view) { view.text = &column.AddInput("Write something"); }
void BuildTextList(const Ui& column, TextListParameterUI& view) { view.text = &column.AddText(""); }
void BuildColor(const Ui& column, ColorParameterUI& view) {
  view.colorCreator = &ColorCreator::AddTo(column);
}
// Only a question can rule a tag out; a thing has it or not.
void BuildTags(const Ui& column, TagsParameterUI& view) { view.input = &TagsInput::AddTo(column, false); }

// ---- What workshops make

void BuildModel(const Ui& column, ModelParameterUI& view) {
  Engine::Button& open = column.AddButton("edit", "", [&view] { view.OnWorkshopTapped(); });
  view.buttonCaption = open.Object().GetInChildren<Engine::Label>(true);
}

void BuildSprite(const Ui& column, SpriteParameterUI& view) {
  const Ui chosen = column.AddRow().Spacing(12);
  view.picture = &Thumbnail::AddTo(chosen, {56, 56});
  view.name = &chosen.AddText("");
  column.AddButton("image", "Choose a picture", [] { StateOf<EditorUIEvents>()->onChooseSprite(); });
  const Ui row = column.AddRow();
  // The two buttons differ in the method they call, so it comes as a member pointer. The inner
  // handler copies action, which is gone once add returns, while view outlives the call.
  const auto add = [&](const char* icon, const char* text, void (SpriteParameterUI::*action)()) {
    Engine::Button& button = row.AddButton(icon, text, [&view, action] { (view.*action)(); });
    return &Ui(button).Grow().Object();
  };
  view.editButton = add("edit", "Paint on", &SpriteParameterUI::Edit);
  view.cloneButton = add("copy", "Paint a copy", &SpriteParameterUI::Clone);
}

// ---- Which view a kind has

template <class View>
std::shared_ptr<Engine::Template> Make(void (*build)(const Ui& column, View& view)) {
  // build is a plain function pointer copied into the template, so nothing of this call has to
  // stay alive. As the caller names View, a lambda without captures converts to it too, as in
  // Touchables.
  return std::make_shared<Engine::Template>("Value", [build](Engine::SceneObject& object) {
    const Ui root(object);
    root.Get<Engine::ColumnLayout>();
    root.Spacing(Engine::InterfaceTheme::Get().spacing);
    build(root, root.Get<View>());
  });
}

// Whole numbers where there are many, since a finger finds no single one of hundreds; else
// ever finer ones.
template <class View>
std::shared_ptr<Engine::Template> MakeSlider(float range) {
  return std::make_shared<Engine::Template>("Value", [range](Engine::SceneObject& object) {
    const Ui root(object);
    root.Get<Engine::ColumnLayout>();
    auto& view = root.Get<View>();
    // Each limit itself falls to the finer step: a range of 360 rounds to 5, 200 to 1, 8 to 0.1
    // and 1 to 0.01.
    view.roundToNearest = range > 200 ? 5 : range > 8 ? 1 : range > 1 ? 0.1f : 0.01f;
    BuildSlider(root, view);
  });
}

struct Kind {
  bool (*fits)(const IParameter& value);
  std::shared_ptr<Engine::Template> (*make)();
};

// Reads from the view's own parameter and type members which classes it edits. Both casts must
// succeed; a matching value with another type does not fit. Dynamic casts also accept derived
// classes, so one value can fit several rows, and then the order of the table decides.
template <class View>
bool Fits(const IParameter& value) {
  using Value = typename decltype(View::parameter)::element_type;
  using Type = typename decltype(View::type)::element_type;
  return dynamic_cast<const Value*>(&value) && std::dynamic_pointer_cast<Type>(value.Type());
}

// build is a template argument, which keeps the maker free of captures and lets it become the bare
// pointer that Kind stores. The parameter's type also picks the right BuildWords or BuildPictures
// for the view.
template <class View, void (*build)(const Ui&, View&)>
constexpr Kind Of() {
  return {Fits<View>, [] { return Make<View>(build); }};
}

// The special ones first.
constexpr Kind Kinds[] = {
    Of<FloatParameterCounterUI, BuildCounter>(),
    Of<BoolInstanceParameterUI, BuildInstanceSwitch>(),
    Of<SFXAudioParameterUI, BuildSounds>(),
    Of<BoolParameterUI, BuildWords>(),
    Of<CameraFilterParameterUI, BuildFilters>(),
    Of<CharacterSkinParameterUI, BuildPictures>(),
    Of<ColorParameterUI, BuildColor>(),
    Of<EasingParameterUI, BuildWords>(),
    Of<EffectParameterUI, BuildPictures>(),
    Of<EntityListParameterUI, BuildEntities>(),
    Of<EntityParameterUI, BuildEntity>(),
    Of<EnumParameterUI, BuildWords>(),
    Of<MaterialParameterUI, BuildPictures>(),
    Of<ModelParameterUI, BuildModel>(),
    Of<SimpleSkinParameterUI, BuildPictures>(),
    Of<SubmeshParameterUI, BuildSubmesh>(),
    Of<TagsParameterUI, BuildTags>(),
    Of<TextListParameterUI, BuildTextList>(),
    Of<TextParameterUI, BuildText>(),
    Of<ThemeParameterUI, BuildWords>(),
    Of<VectorParameterUI, BuildVector>(),
};

// Made once.
template <class Make>
ParameterViews::View& Keep(Engine::OrderedMap<std::string, ParameterViews::View>& views,
                           const std::string& name, Make make) {
  // The lookup leaves an empty entry for a new name, which is then filled in place. None of the
  // makers used here touches the map while the reference is held.
  ParameterViews::View& view = views[name];
  if (!view) view = make();
  return view;
}

}  // namespace

// The value must have a type, since it is read at once. A prefab of the type goes before
// everything else and is not stored in the map.
ParameterViews::View ParameterViews::For(const IParameter& value) {
  const auto type = value.Type();
  if (type->uiPrefab) return type->uiPrefab;
  // The row's place in the table is its key, so the first row is kept under "0". That needs kind
  // to be a reference: the address of a copy would give no index. The other keys start with a
  // letter and can't collide with these.
  for (const Kind& kind : Kinds)
    if (kind.fits(value)) return Keep(_views, std::to_string(&kind - Kinds), kind.make);
  // The key joins the name and the width of the range, so 0 to 10 and 5 to 15 share
  // "Number10.000000"; that works because the width is all a slider template depends on. View is
  // the lambda's own template parameter here, and no argument reveals it, hence the explicit
  // operator() below.
  const auto slider = [&]<class View>(const char* name, float range) {
    return Keep(_views, name + std::to_string(range), [&] { return MakeSlider<View>(range); });
  };
  if (const auto number = std::dynamic_pointer_cast<NumberParameterType>(type))
    return slider.operator()<NumberParameterUI>("Number", number->maxValue - number->minValue);
  if (const auto number = std::dynamic_pointer_cast<AniNumberParameterType>(type))
    return slider.operator()<AniNumberParameterUI>("AniNumber", number->maxValue - number->minValue);
  return nullptr;
}

// No row of Kinds builds this view, so the table in For can't find it.
ParameterViews::View ParameterViews::Icons() {
  return Keep(_views, "Icons", [] { return Make<IconParameterUI>(BuildPictures); });
}
ParameterViews::View ParameterViews::Sprites() {
  return Keep(_views, "Sprites", [] { return Make<SpriteParameterUI>(BuildSprite); });
}
// The entity view of the table under a name of its own, because it also sets offeredWith. That
// asset is fetched when the build runs, not when the template is made.
ParameterViews::View ParameterViews::Touchables() {
  return Keep(_views, "Touchables", [] {
    return Make<EntityParameterUI>([](const Ui& column, EntityParameterUI& view) {
      BuildEntity(column, view);
      view.offeredWith = Engine::App::Current().assets.Get<CollisionsProperty>();
    });
  });
}
// Uses BuildSlider without MakeSlider, so roundToNearest keeps the value the view starts with. The
// order view comes after the slider, as it stands below it and is given the view with its widgets
// set.
ParameterViews::View ParameterViews::ExecutionOrder() {
  return Keep(_views, "Order", [] {
    return Make<NumberParameterUI>([](const Ui& column, NumberParameterUI& view) {
      BuildSlider(column, view);
      ExecutionOrderView::AddTo(column, view);
    });
  });
}
ParameterViews::View ParameterViews::SpriteAnimations() {
  return Keep(_views, "Animations", [] { return Make<SpriteAnimParameterUI>(BuildWords); });
}

}  // namespace Kelbo
