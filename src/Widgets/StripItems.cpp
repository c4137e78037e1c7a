#include "Widgets/StripItems.h"

#include "Database/ThumbnailCache.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Scene/Template.h"
#include "Widgets/FitText.h"
#include "Widgets/LongPressListener.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/ZuboButton.h"

namespace Kelbo {
namespace {

using Engine::Button;
using Engine::Color;
using Engine::Image;
using Engine::InterfaceTheme;
using Engine::Label;
using Engine::LabelStyle;
using Engine::RectTransform;
using Engine::SceneObject;
using Engine::Toggle;
using Engine::Ui;
using Engine::Vector2;

constexpr Vector2 tileSize{76, 84};
constexpr float titleLine = 17;

std::shared_ptr<Engine::Template> Make(const char* name, std::function<void(SceneObject&)> build) {
  return std::make_shared<Engine::Template>(name, std::move(build));
}

// Strips may hold hundreds of these, so their parts stand where they are put, without
// a layout of their own.
SceneObject& AddFilling(const Ui& item, const char* name, const Engine::Margins& margins = {}) {
  SceneObject& part = item.Object().AddChild(name);
  part.AddComponent<RectTransform>().Fill(margins.left, margins.bottom, margins.right, margins.top);
  return part;
}

Thumbnail& AddPicture(const Ui& item, const Vector2& corner, const Vector2& offset) {
  SceneObject& picture = item.Object().AddChild("Picture");
  RectTransform& place = picture.AddComponent<RectTransform>();
  place.SetAnchors(corner);
  place.SetPivot(corner);
  place.SetSizeDelta({48, 48});
  place.SetAnchoredPosition(offset);
  auto& image = picture.AddComponent<Engine::RawImage>();
  image.catchesPointers = false;
  image.radius = 8;
  return picture.AddComponentWith<Thumbnail>([&](Thumbnail& made) {
    made.image = &image;
    made.fixAspect = true;
    made.thumbnailCache = StateOf<ThumbnailCache>();
  });
}

template <class L = Label>
L& AddTitle(const Ui& item, float size, const Engine::Margins& margins = {},
            Engine::TextAlign align = Engine::TextAlign::Center) {
  L& label = AddFilling(item, "Title", margins).AddComponent<L>();
  LabelStyle style;
  style.size = size;
  style.maxLines = 1;
  style.align = align;
  label.SetStyle(style);
  label.color = InterfaceTheme::Get().text;
  return label;
}

void FillTile(const Ui& item, ZuboButtonBase& button) {
  button.thumbnail = &AddPicture(item, {0.5f, 1}, {0, -8});
  button.text = &AddTitle(item, InterfaceTheme::Get().smallText, {3, 4, 3, 60});
}

void ListenLong(ZuboButtonBase& button, Engine::Control& control, const StripItems::Options& options) {
  if (!options.longPress) return;
  auto& listener = button.Object().AddComponent<LongPressListener>();
  listener.toggle = &control;
  listener.onLongPress.Add([&button] { button.LongPress(); });
}

// Ground, ring and toggle.
template <class T = ZuboToggle>
T& MakeToggle(const Ui& item, float radius, const StripItems::Options& options = {}) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  item.Background(options.isOnPage ? look.surface : look.field, radius);
  Image& ring = AddFilling(item, "Chosen").AddComponent<Image>();
  ring.color = look.paleAccent;
  ring.radius = radius;
  ring.catchesPointers = false;
  ring.borderWidth = 2.5f;
  ring.borderColor = look.accent;
  ring.Object().SetActive(false);

  Toggle& toggle = item.Get<Toggle>();
  toggle.onLook = &ring.Object();
  item.Get<Engine::PressEffect>();
  T& made = item.Get<T>();
  made.toggle = &toggle;
  made.isReselectable = options.isReselectable;
  toggle.onChanged.Add([&made](bool isOn) { made.SelectToggle(isOn); });
  ListenLong(made, toggle, options);
  return made;
}

template <class T, class L>
T& MakeTab(const Ui& item, const StripItems::Options& options) {
  item.Get<Engine::RowLayout>();
  item.Height(InterfaceTheme::Get().controlHeight);
  const float radius = InterfaceTheme::Get().controlHeight / 2;
  T& made = MakeToggle<T>(item, radius, options);
  Image& ground = item.Get<Image>();
  ground.color = InterfaceTheme::Get().surface;
  ground.borderColor = InterfaceTheme::Get().line;
  ground.borderWidth = InterfaceTheme::Get().lineWidth;
  Image& outline = item.AddPanel("Outline").Background(Color::White, radius).Hidden().Get<Image>();
  outline.catchesPointers = false;
  made.outline = &outline;
  for (SceneObject* look : item.Object().Children()) Ui(*look).Fill();
  made.text = &AddTitle<L>(item, InterfaceTheme::Get().bodyText);
  made.text->SetBold(true);
  item.Padding({14, 0}).FitContents(true, false).Get<Engine::LayoutElement>().min.x = 44;
  item.Aligned(Engine::Align::Center);
  return made;
}

Button& MakeButton(const Ui& item, ZuboButtonBase& made) {
  item.Background(InterfaceTheme::Get().field, InterfaceTheme::Get().radius).Get<Engine::PressEffect>();
  Button& button = item.Get<Button>();
  button.onClick.Add([&made] { made.Select(); });
  return button;
}

// One of the looks of a tag: the sign says the same as the colour.
SceneObject& AddTagLook(const Ui& item, const Color& color, const char* sign) {
  const Ui look = item.AddPanel("Look").Fill().Background(color.WithAlpha(0.14f), 22);
  Image& ground = look.Get<Image>();
  ground.catchesPointers = false;
  ground.borderWidth = InterfaceTheme::Get().lineWidth;
  ground.borderColor = color;
  if (sign) {
    Engine::Icon& icon = look.AddIcon(sign);
    icon.size = 16;
    icon.color = color;
    Ui(icon).At({0, 0.5f}, {10, 0});
  }
  return look;
}

}  // namespace

std::shared_ptr<Engine::Template> StripItems::Tile(Options options) {
  return Make("Tile", [options](SceneObject& object) {
    const float more = float(options.lines - 1) * titleLine;
    const Ui item = Ui(object).Size(tileSize.x, tileSize.y + more);
    ZuboToggle& toggle = MakeToggle(item, InterfaceTheme::Get().radius, options);
    FillTile(item, toggle);
    SetLines(*toggle.text, options.lines);
  });
}

std::shared_ptr<Engine::Template> StripItems::Tab(Options options) {
  return Make("Tab", [options](SceneObject& object) { MakeTab<ZuboToggle, Label>(Ui(object), options); });
}

std::shared_ptr<Engine::Template> StripItems::Overridable() {
  return Make("Overridable", [](SceneObject& object) {
    MakeTab<OverridableToggle, Engine::RichLabel>(Ui(object), {.isReselectable = true});
  });
}

std::shared_ptr<Engine::Template> StripItems::Swatch(Options options) {
  return Make("Swatch", [options](SceneObject& object) {
    const Ui item = Ui(object).Size(44, 44);
    auto& made = MakeToggle<ZuboColorToggle>(item, 22, options);
    const Ui patch = item.AddPanel("Colour").Fill(6).Background(Color::White, 16);
    patch.Get<Image>().catchesPointers = false;
    made.color = &patch.Get<Image>();
  });
}

std::shared_ptr<Engine::Template> StripItems::Tag() {
  return Make("Tag", [](SceneObject& object) {
    const InterfaceTheme& look = InterfaceTheme::Get();
    const Ui item = Ui(object).Background(Color::Clear, 22);
    item.Get<Engine::RowLayout>();
    auto& made = item.Get<ThreeStateToggle>();
    using State = ThreeStateToggle::State;
    made.states.Set(State::Deselected, &AddTagLook(item, look.waiting, nullptr));
    made.states.Set(State::Selected, &AddTagLook(item, look.play, "check"));
    made.states.Set(State::Excluded, &AddTagLook(item, look.danger, "close"));
    made.text = &AddTitle(item, look.bodyText);
    item.Height(look.controlHeight).Padding({32, 0}).FitContents(true, false).Get<Engine::PressEffect>();
    item.Get<Button>().onClick.Add([&made] { made.OnClicked(); });
  });
}

std::shared_ptr<Engine::Template> StripItems::Deletable(Options options) {
  return Make("Deletable", [options](SceneObject& object) {
    const Ui item = Ui(object).Size(tileSize.x + 32, tileSize.y);
    auto& made = item.Get<ZuboButtonDeletable>();
    ListenLong(made, MakeButton(item, made), options);
    FillTile(item, made);
    Button& bin = item.AddIconButton("trash", [&made] { made.Delete(); });
    bin.Object().GetInChildren<Engine::Icon>(true)->color = InterfaceTheme::Get().danger;
    Ui(bin).At({1, 1});
    made.deleteButton = &bin;
  });
}

std::shared_ptr<Engine::Template> StripItems::Wide(std::shared_ptr<Engine::Template> item, float width) {
  return Make("Wide", [item, width](SceneObject& object) {
    item->builder(object);
    Ui(object).Width(width);
  });
}

std::shared_ptr<Engine::Template> StripItems::Row() {
  return Make("Row", [](SceneObject& object) {
    const InterfaceTheme& look = InterfaceTheme::Get();
    const Ui item = Ui(object).Height(68);
    auto& made = item.Get<ButtonDescription>();
    MakeButton(item, made);
    made.thumbnail = &AddPicture(item, {0, 0.5f}, {10, 0});
    Label& title = AddTitle(item, look.bodyText, {70, 34, 12, 8}, Engine::TextAlign::Left);
    title.SetBold(true);
    made.text = &title;
    Label& description = AddTitle(item, look.smallText, {70, 10, 12, 36}, Engine::TextAlign::Left);
    description.color = look.mutedText;
    made.description = &description;
  });
}

}  // namespace Kelbo
