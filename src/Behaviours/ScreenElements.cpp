/*
 * Builds the parts that a game's interface is made of. Each builder is handed a scene object and
 * adds panels, images, labels and behaviours to it, with small helpers that set the shared look
 * and give the parts their keys. RegisterScreenElements wraps the builders in templates; eight of
 * them go into the UILibrary under a short key, and the speech bubble is only declared by name.
 * The visible shapes and icons let touches pass, so that the clear areas of the joystick and the
 * button are left to take them.
 */
#include "Behaviours/ScreenElements.h"

#include "Behaviours/GameControls.h"
#include "Behaviours/InstanceSkinUI.h"
#include "Behaviours/LegacyPhysics.h"
#include "Content/CustomSprite.h"
#include "Content/SpritePlayer.h"
#include "Content/ToyShape.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {
namespace {

using Engine::Color;
using Engine::Image;
using Engine::SceneObject;
using Engine::Ui;
using Engine::Vector2;

// Readable over any world.
const Color Glass = ToyColor("#1F2238").WithAlpha(0.55f);
const Color Edge = Color::White.WithAlpha(0.85f);

// The key goes to two places, the runtime component and the object's name, so that both agree.
// What it returns can be chained or kept as the part.
Ui Part(const Ui& element, const char* key) {
  element.Get<UIRuntimeComponent>().key = key;
  return element.Named(key);
}

// Shows, but lets touches through.
Image& Shape(const Ui& element, const Color& color, float radius, float border = 0) {
  // A border of 0 still gets the Edge colour, so a width that is set later shows at once in the
  // right colour.
  Image& image = element.Background(color, radius).Get<Image>();
  image.catchesPointers = false;
  image.borderWidth = border;
  image.borderColor = Edge;
  return image;
}

Engine::RichLabel& AddLabel(const Ui& parent, float size) {
  Engine::RichLabel& label = parent.AddRichText("");
  // This is a copy: changes to it reach the label only through SetStyle.
  Engine::LabelStyle style = label.Style();
  style.size = size;
  style.font.bold = true;
  style.align = Engine::TextAlign::Center;
  label.SetStyle(style);
  label.color = Color::White;
  label.Object().AddComponent<Engine::Shadow>().offset = {0, -1.5f};
  Part(Ui(label), "text");
  return label;
}

// For what has no ground of its own: the sky may be as pale as it is.
void AddEdge(SceneObject& object) {
  auto& edge = object.AddComponent<Engine::Outline>();
  edge.color = ToyColor("#1F2238");
  edge.offset = {1.2f, 1.2f};
}

Image& AddIcon(const Ui& parent, float size) {
  Image& icon = parent.AddImage(nullptr, {size, size});
  icon.catchesPointers = false;
  // With no picture and a clear colour the icon stays unseen. Whoever gives it a picture has to
  // give it a colour too.
  icon.color = Color::Clear;
  Part(Ui(icon), "icon");
  return icon;
}

// ---- The elements

// It reacts beyond its edge, for thumbs that slip.
void BuildJoystick(SceneObject& object) {
  // The numbers make circles: a radius of 90 is half of 180. The base lies 22 inside on each side,
  // which leaves 180 - 44 = 136 and so a radius of 68, and the handle of 62 has 31.
  const Ui area = Part(Ui(object).Size(180, 180).Background(Color::Clear, 90), "joystick");
  const Ui base = area.AddPanel("Base");
  Shape(base.Fill(22), Glass, 68, 3);
  const Ui handle = area.AddPanel("Handle");
  Shape(handle.At({0.5f, 0.5f}).Size(62, 62), Edge, 31);
  handle.Get<Engine::Shadow>();

  auto& stick = object.AddComponent<Engine::Joystick>();
  stick.handle = &handle.Element();
  auto& joystick = object.AddComponent<GameJoystick>();
  joystick.joystick = &stick;
  // A thumb at rest stands still, and full speed comes before the very edge.
  joystick.responseCurve = Engine::Curve::Linear(0.12f, 0, 0.85f, 1);
  // Rules of older games read the same stick by another name.
  auto& older = object.AddComponentWith<LegacyGameJoystick>([&](auto& made) { made.joystick = &stick; });
  // With the same curve both answer alike: a push of 0.485, halfway between 0.12 and 0.85, gives
  // 0.5 through either.
  older.responseCurve = joystick.responseCurve;
  older.isBorrowed = true;
}

void BuildButton(SceneObject& object) {
  const Ui area = Part(Ui(object).Size(84, 84).Background(Color::Clear, 42), "button");
  object.AddComponent<ViewUIButton>();
  object.AddComponent<Engine::Button>();  // shows that it is pressed

  const Ui look = Part(area.AddPanel(), "background");
  // One face is built for each shape, and the map keeps pointers to their images, so a change of
  // shape needs no rebuilding.
  auto& shapes = look.Get<CustomUIButton>().backgrounds;
  for (const auto& [shape, radius] : {std::pair(ButtonShape::Square, 0.0f),
                                      {ButtonShape::RoundedSquare, 18.0f},
                                      {ButtonShape::Circle, 42.0f},
                                      {ButtonShape::Capsule, 42.0f}}) {
    const Ui face = look.AddPanel("Shape");
    // Negative insets reach outwards: the capsule is 14 wider at each side and 10 lower at top and
    // bottom. A panel of 84 by 84 would give 112 by 64.
    if (shape == ButtonShape::Capsule) face.Fill({-14, 10});
    shapes[shape] = &Shape(face, Glass, radius, 3);
    // One face is visible at a time, and the circle is the one to begin with.
    face.Hidden(shape != ButtonShape::Circle);
  }
  AddIcon(area, 44);
  AddLabel(area, 18);
}

void BuildBar(SceneObject& object) {
  // Upright it leaves room for a counter in the middle.
  const Ui element = Ui(object).Size(120, 28);
  // Starts 14 from the left, where the sign overlaps it. That leaves 106 by 22, so the radius of
  // 11 makes round ends.
  const Ui frame = element.AddPanel("Frame").Fill({14, 3, 0, 3});
  Shape(frame, Glass, 11, 2);
  // 4 inside the frame there are 98 by 14 left, and a radius of 7 rounds the ends to match.
  Image& bar = Shape(Part(frame.AddPanel().Fill(4), "bar"), Color::White, 7);
  bar.kind = Engine::ImageKind::Filled;
  Engine::Image& sign = AddIcon(element, 32);
  Ui(sign).At({0, 0.5f});
  // The sign is 32 high on an element of 28, so it stands out by 2 above and below the glass and
  // needs a rim of its own.
  AddEdge(sign.Object());
}

void BuildCounter(SceneObject& object) {
  const Ui element = Ui(object).Size(104, 38);
  Shape(element, Glass, 19);
  Ui(AddIcon(element, 28)).At({0, 0.5f}, {7, 0});
  Engine::RichLabel& count = AddLabel(element, 22);
  count.SetText("0");
  // A long number stays on one line and shrinks from 22 to no less than 11. It has 104 - 38 - 14 =
  // 52 of width, since the icon takes the left up to 7 + 28 = 35.
  Engine::LabelStyle style = count.Style();
  style.wraps = false;
  style.smallestSize = 11;
  count.SetStyle(style);
  Ui(count).Fill({38, 0, 14, 0});
}

void BuildText(SceneObject& object) { AddEdge(AddLabel(Ui(object).Size(280, 44), 24).Object()); }

void BuildIcon(SceneObject& object) { AddIcon(Ui(object).Size(48, 48), 48); }

void BuildGrid(SceneObject& object) {
  // Five columns need 5 * 32 + 4 * 4 = 176 of the 180, and the two rows of ten pictures 2 * 32 + 4
  // = 68 of the 72.
  const Ui grid = Part(Ui(object).Size(180, 72).AddGrid({32, 32}, 5).Spacing(4), "grid");
  for (int i = 0; i < 10; ++i) grid.AddImage(nullptr, {32, 32}).catchesPointers = false;
}

void BuildSprite(SceneObject& object) {
  auto& picture = Part(Ui(object).Size(96, 96), "sprite").Get<Engine::RawImage>();
  picture.catchesPointers = false;
  auto& player = object.AddComponent<SpritePlayerUI>();
  // The player draws into the image on this same object, so the two live and go together.
  player.image = &picture;
  player.internalData = Engine::App::Current().assets.Find<SerializedSpriteData>("sprite/unpainted");
}

// Speech, above the middle so that it hides neither the player nor the controls, and below
// what the game says of its goal.
void BuildDialogue(SceneObject& object) {
  const Ui bubble = Ui(object).Width(320).At({0.5f, 0.84f}, {0, -28}).Background(Color::White, 18);
  // Held by the middle of its top edge, the bubble grows downwards when the text gets longer, and
  // its top stays where it is.
  bubble.Element().SetPivot({0.5f, 1});
  bubble.Get<Image>().catchesPointers = false;
  bubble.Get<Engine::Shadow>();
  bubble.Get<Engine::ColumnLayout>();
  bubble.Padding({18, 12}).FitContents();
  Engine::RichLabel& text = bubble.AddRichText("");
  text.SetAlign(Engine::TextAlign::Center);
  text.SetSize(18);
  text.color = {0.15f, 0.14f, 0.24f};  // dark on white, whatever the app's look
  object.AddComponent<Dialogue>().text = &text;
}

}  // namespace

void RegisterScreenElements(Engine::AssetStore& assets) {
  // The UILibrary must be among the assets before this runs, as the result is used unchecked.
  auto& library = assets.Get<UILibrary>()->templates;
  // The inner callback refers to build, which lives only as long as this call, so Declare has to
  // run it before it returns. The template itself gets a copy of the pointer.
  const auto declare = [&](const std::string& name, void (*build)(SceneObject&)) {
    return assets.Declare<Engine::Template>(name, [&](Engine::Template& made) { made.builder = build; });
  };
  // The first pair fixes the type of the list, and the braces after it are converted to that. The
  // key "button" leads to a template named "element/button".
  for (const auto& [key, build] : {std::pair("joystick", &BuildJoystick),
                                   {"button", BuildButton},
                                   {"bar", BuildBar},
                                   {"counter", BuildCounter},
                                   {"text", BuildText},
                                   {"icon", BuildIcon},
                                   {"grid", BuildGrid},
                                   {"sprite", BuildSprite}})
    library[key] = declare(std::string("element/") + key, build);
  // Not put into the library: it is found by its name alone.
  declare("Dialogue", BuildDialogue);
}

}  // namespace Kelbo
