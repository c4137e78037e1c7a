/*
 * Turns 3D templates into 2D sprites. Declaring a picture makes a clear sprite at once and notes
 * in the book how its subject is to be shown; nothing is rendered at that point. Later, when a
 * renderer can draw, the photographer lets the book fill these same sprites one by one, so those
 * who already hold a sprite get its picture too. Camera, frame, eyes and pivot are all reckoned
 * from one view direction and from a subject that stands at the origin.
 */
#include "Scenes/Catch/Pictures.h"

#include "Catch/Skins/SpriteLibrary.h"
#include "Content/CharacterAnimation.h"
#include "Content/ToyMoves.h"
#include "Content/ToyTemplates.h"
#include "Engine/Animation/ClipPlayer.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Visual.h"
#include "Scenes/Catch/Characters.h"
#include "Scenes/Catch/Models.h"

namespace Kelbo::Scenes {

using Engine::SceneObject;
using Engine::Vector2;
using Engine::Vector3;

namespace {

// Looks forward and down by about 29 degrees. The rendering and the sums for frame, eyes and foot
// share it, and would no longer agree if one of them used another.
constexpr Vector3 viewDirection{0, -0.55f, 1};

// Shows nothing but counts, so that all photographs of a subject have one frame.
class FrameCorner final : public Engine::QuadVisual {
 public:
  // A mere point, so that two of these span the frame exactly and add nothing to it.
  Engine::Bounds WorldBounds() const override { return {GetTransform().Position(), Vector3::Zero}; }
  void Draw(Engine::QuadBatch&) override {}
};

// The middle of the picture lies above the ground on which the subject stands, at 0.84 for a frame
// of 2.
Vector3 FrameCenter(float frame) { return {0, frame * 0.42f, 0}; }

void AddFrame(SceneObject& object, float frame) {
  const auto turn = Engine::Quaternion::LookRotation(viewDirection);
  for (const float side : {-0.5f, 0.5f}) {
    SceneObject& corner = object.AddChild("Corner");
    // Two opposite corners are enough: for a frame of 2 they lie 1 to the side and 1 up or down
    // from the centre, in the plane of the picture. They are set in world space, so the heading of
    // the subject does not turn them. A subject that reaches beyond them would widen the view and
    // upset the scale, so the frame has to be chosen large enough.
    corner.transform.SetPosition(FrameCenter(frame) + turn * Vector3(frame * side, frame * side, 0));
    corner.AddComponent<FrameCorner>();
  }
}

void Pose(const SceneObject& object, const CatchPicture& picture) {
  auto* animation = object.GetInChildren<CharacterAnimation>();
  // Models without animation, and pictures without a clip, keep the pose in which they were built.
  if (!animation || !picture.clip) return;
  Engine::ClipMixer& mixer = animation->Object().GetOrAdd<Engine::ClipPlayer>().Mixer();
  mixer.Play(picture.clip, 0, 0)->SetNormalizedTime(picture.moment);
  // Setting the time alone does not move the parts; this step lets the mixer apply the pose. It is
  // tiny, so the chosen moment hardly shifts.
  mixer.Advance(1e-4f);
}

const SceneObject* FindPart(const SceneObject& object, std::string_view name) {
  // Goes into a child's own branch before it looks at the next child, and takes the first match.
  // The object itself is not tested.
  for (const SceneObject* child : object.Children()) {
    if (child->name == name) return child;
    if (const SceneObject* part = FindPart(*child, name)) return part;
  }
  return nullptr;
}

// For those who look around.
void FindEyes(const SceneObject& object, CatchPicture& picture) {
  constexpr float apart = 0.16f, front = 0.04f;
  const SceneObject* eyes = FindPart(object, "Eyes");
  // Without such a part the eyes of the picture are left as they were.
  if (!eyes) return;
  const auto turn = Engine::Quaternion::LookRotation(viewDirection);
  for (size_t i = 0; i < picture.eyes.size(); ++i) {
    // The first eye is on the negative side of the part, the second on the positive one, both
    // slightly in front. Pose and heading have to be set by now, as they move this part.
    const Vector3 place = eyes->transform.TransformPoint({i == 0 ? -apart : apart, 0, front});
    // Measures along the right and up axes of the picture, in units and not in pixels. With the
    // subject at the origin, these are distances from its foot.
    picture.eyes[i] = {Vector3::Dot(place, turn * Vector3::Right), Vector3::Dot(place, turn * Vector3::Up)};
  }
}

std::shared_ptr<Engine::Texture> Photograph(CatchPicture& picture) {
  Engine::PreviewRenderer camera;
  camera.direction = viewDirection;
  camera.orthographic = true;
  // The two corners alone decide the frame, so no margin may be added to it.
  camera.margin = 0;
  SceneObject& object = picture.subject->Instantiate();
  Pose(object, picture);
  // Comes after the pose and before the eyes are measured, which need the final position of the
  // head.
  object.transform.SetEuler({0, picture.heading, 0});
  FindEyes(object, picture);
  SceneObject& lamp = object.AddChild("Light");
  lamp.transform.SetEuler({50, -35, 0});
  lamp.AddComponent<Engine::Light>().castsShadows = false;
  AddFrame(object, picture.frame);
  auto photo = camera.Render(object, picture.Size());
  // The light and the corners are children and go with it. It happens at once, as the next picture
  // follows without a pause.
  object.DestroyNow();
  return photo;
}

// The part that is not clear.
Engine::Rect FindContents(const Engine::Texture& photo) {
  // Starts inside out, so that the first visible pixel sets all four sides.
  int left = photo.Width(), bottom = photo.Height(), right = 0, top = 0;
  const auto pixels = photo.Pixels();
  for (int i = 0; i < int(pixels.size()); ++i) {
    // Alpha below 8 of 255 counts as clear, which keeps faint edges from widening the cut.
    if (pixels[size_t(i)].a < 8) continue;
    const int x = i % photo.Width(), y = i / photo.Width();
    // Right and top lie one past the last pixel: columns 10 to 19 give left 10, right 20 and a
    // width of 10.
    left = std::min(left, x), right = std::max(right, x + 1);
    bottom = std::min(bottom, y), top = std::max(top, y + 1);
  }
  // Nothing visible was found. The whole picture keeps width and height above zero, by which the
  // pivot is divided later.
  if (right <= left) return {0, 0, float(photo.Width()), float(photo.Height())};
  return {float(left), float(bottom), float(right - left), float(top - bottom)};
}

void Take(CatchPicture& picture) {
  const auto photo = Photograph(picture);
  Engine::Sprite& sprite = *picture.sprite;
  // Fills the texture that the sprite already has and does not replace it. Both were made with the
  // size of this picture, so the pixels fit.
  sprite.texture->SetPixels(photo->Pixels());
  sprite.texture->Apply();
  sprite.rect = FindContents(*photo);
  // The subject stands on its object's position.
  const Vector3 up = Engine::Quaternion::LookRotation(viewDirection) * Vector3::Up;
  // The same pixels per unit as declared for the sprite. Cutting the rectangle does not change the
  // scale, so that value stays right.
  const float middle = float(picture.Size()) / 2, pixels = float(picture.Size()) / picture.frame;
  // The centre of the frame is the middle of the picture, and the foot lies below it by 0.42 of
  // the frame, seen at a slant: about 0.368 of the height. With 100 pixels the foot is at (50,
  // 13.2), whatever the frame.
  const Vector2 foot(middle, middle - Vector3::Dot(FrameCenter(picture.frame), up) * pixels);
  // Counts from the cut rectangle. One at (20, 10) that measures 60 by 80 gives (0.5, 0.04) for
  // that foot. For a subject that hovers, the cut may begin above the foot, and the pivot is then
  // below zero.
  sprite.pivot = {(foot.x - sprite.rect.x) / sprite.rect.width,
                  (foot.y - sprite.rect.y) / sprite.rect.height};
}

}  // namespace

void CatchPictureBook::TakeAll() {
  // Set before the work, so that a picture that fails is not tried again at each call.
  areTaken = true;
  // Each picture has its own try: one that cannot be photographed keeps its clear sprite, and the
  // others go on.
  for (CatchPicture& picture : pictures) try {
      Take(picture);
    } catch (const std::exception& error) {
      Engine::Log::Error("The picture " + picture.sprite->name + " cannot be taken: " + error.what());
    }
}

// Compares the sprites themselves, not their names, and gives null for one that is not from this
// book. The result points into the list and holds only as long as the list does not grow.
const CatchPicture* CatchPictureBook::Find(const Engine::Sprite* sprite) const {
  const auto found =
      std::ranges::find_if(pictures, [&](const auto& each) { return each.sprite.get() == sprite; });
  return found == pictures.end() ? nullptr : &*found;
}

void CatchPhotographer::TakePictures() {
  const auto book = StateOf<CatchPictureBook>();
  auto* renderer = Engine::App::Current().FindSystem<Engine::Renderer>();
  // While there is no renderer that can draw, nothing is marked as taken, and a later call tries
  // again.
  if (!book->areTaken && renderer && renderer->CanDraw()) book->TakeAll();
}

// ---- What there is

namespace {

// Gathers the ways to declare a picture; in the end they all go through Add. It keeps references
// to the store and to the book, which has to be in the store already.
class Declaration {
 public:
  explicit Declaration(Engine::AssetStore& assets)
      : _assets(assets), _book(*assets.Get<CatchPictureBook>()) {}

  void Add(const std::string& name, std::shared_ptr<Engine::Template> subject, float frame, float heading = 0,
           std::shared_ptr<const Engine::Clip> clip = nullptr, float moment = 0) {
    CatchPicture picture{nullptr, std::move(subject), heading, frame, std::move(clip), moment};
    const int size = picture.Size();
    picture.sprite = _assets.Declare<Engine::Sprite>("catch/" + name, [&](Engine::Sprite& made) {
      // Clear until the photograph is taken. The size is square and comes from the picture itself,
      // which is therefore filled in before its sprite.
      made.texture = std::make_shared<Engine::Texture>(size, size, Engine::Color32{0, 0, 0, 0});
      made.rect = {0, 0, float(size), float(size)};
      // Makes the full sprite as many units wide as the frame, so a frame of 2 shows 2 units.
      made.pixelsPerUnit = float(size) / frame;
    });
    _book.pictures.push_back(std::move(picture));
  }

  void AddModel(const std::string& name, float frame) { Add(name, Find("model/" + name), frame); }
  // The same in other colours.
  void AddPaintedModel(const std::string& name, const char* known, float frame,
                       const std::vector<ToyPaint>& paints) {
    const auto noSprites = [](std::string_view) { return std::shared_ptr<Engine::Sprite>(); };
    // A copy, so the known model keeps its colours. The paints replace its whole list and are not
    // merged with it.
    ToyModel model = FindKey(DescribeToyModels(), known);
    model.paints = paints;
    Add(name, Declare(name, BuildModel(std::move(model), "catch/" + name, nullptr, noSprites)), frame);
  }

  // To the right, a little towards the viewer.
  void AddCharacter(const std::string& name, const std::string& character, const char* moves, float frame) {
    AddMoving(name, Find("character/" + character), moves, frame);
  }

  void AddPainted(const std::string& name, const char* character, const char* moves, float frame,
                  const std::vector<ToyPaint>& paints) {
    ToyCharacter painted = FindKey(DescribeToyCharacters(), character);
    painted.paints = paints;
    AddOwn(name, std::move(painted), moves, frame);
  }
  void AddOwn(const std::string& name, ToyCharacter character, const char* moves, float frame) {
    AddMoving(name, Declare(name, BuildCharacter(std::move(character), _assets.Get<ToyMoves>(moves))), moves,
              frame);
  }

  // The pictures of that name are a look of the player.
  void DeclareLook(const std::string& name) {
    // The pictures are fetched by name, so the character has to be added first. The one at rest
    // comes at index 0 and step i at index i + 1.
    _assets.Declare<SpriteLibrary>(name, [&](SpriteLibrary& look) {
      const auto add = [&](const std::string& sprite) {
        look.sprites.push_back(_assets.Get<Engine::Sprite>("catch/" + sprite));
      };
      add(name);
      for (int i = 0; i < StepPictures; ++i) add(name + "/" + std::to_string(i));
    });
  }

 private:
  void AddMoving(const std::string& name, const std::shared_ptr<Engine::Template>& subject, const char* moves,
                 float frame) {
    const auto clips = _assets.Get<ToyMoves>(moves);
    // One picture at rest and then the steps, all with the same heading. The moves named here need
    // both an "Idle" and a "Walk".
    Add(name, subject, frame, 135, clips->Get("Idle"));
    // Divides the walk evenly. With four pictures the moments would be 0, 0.25, 0.5 and 0.75; the
    // end is left out, as it would repeat the start of a walk that goes round.
    for (int i = 0; i < StepPictures; ++i)
      Add(name + "/" + std::to_string(i), subject, frame, 135, clips->Get("Walk"), float(i) / StepPictures);
  }

  template <class Described>
  static Described FindKey(const std::vector<Described>& all, std::string_view key) {
    // The key has to be among those described, as the result is used directly. It is returned by
    // value, so callers may repaint it.
    return *std::find_if(all.begin(), all.end(), [&](const Described& known) { return known.key == key; });
  }
  static std::shared_ptr<Engine::Template> Declare(const std::string& name,
                                                   Engine::Template::Builder builder) {
    // This template is held by its picture and is not entered in the store, unlike those of the
    // catch models at the end.
    return std::make_shared<Engine::Template>("catch/" + name, std::move(builder));
  }
  std::shared_ptr<Engine::Template> Find(const std::string& name) const {
    return _assets.Get<Engine::Template>(name);
  }

  Engine::AssetStore& _assets;
  CatchPictureBook& _book;
};

void DeclarePaintedLooks(Declaration& declaration) {
  const auto add = [&](const char* name, const char* character, const char* outfit, const char* extra,
                       const char* skin, const char* hair) {
    declaration.AddPainted(name, character, "Walker", 2,
                           {{"Outfit", outfit}, {"Extra", extra}, {"Skin", skin}, {"Hair", hair}});
    // Follows the pictures, which the look collects by the same name.
    declaration.DeclareLook(name);
  };
  add("hero-candy", "hero-red", "#FF9AC4", "#8E5BC9", "#FFD9C2", "#FFF1CF");
  add("hero-frost", "hero-blue", "#D6EEFF", "#5D7FB8", "#F2C9A8", "#F4F9FF");
  add("hero-night", "hero-green", "#4A4266", "#2E2844", "#C98F6B", "#9A6FE0");
  add("hero-gold", "hero-yellow", "#FFC83D", "#B8742A", "#8D5B3F", "#FFF1CF");
}

// What lives and grows on the further islands.
void DeclareFarPictures(Declaration& declaration) {
  for (const ToyCharacter& character : DescribeCatchCharacters()) {
    // Indexed by the gait, so the order has to be that of its values, and a new gait needs an
    // entry here.
    constexpr const char* moves[] = {"Walker", "Hopper", "Floater", "Flapper"};
    declaration.AddOwn(character.key, character, moves[size_t(character.gait)], 2.1f);
  }
  declaration.AddPainted(
      "yeti", "boss", "Walker", 2.8f,
      {{"Fur", "#EAF4FF"}, {"Belly", "#B9D6F2"}, {"Horns", "#8A93AC"}, {"Crown", "#8FD3F4"}});
  declaration.AddModel("tree-palm", 3);
  declaration.AddModel("cactus", 2);
  // The repainted models keep the frames of their plain forms, 2.8 for the fir and 1.7 for the
  // bush, so both kinds come out at one scale.
  declaration.AddPaintedModel("snow-fir", "tree-fir", 2.8f, {{"Needles", "#EDF6FF"}, {"Trunk", "#8A6A5C"}});
  declaration.AddPaintedModel("snow-bush", "bush", 1.7f, {{"Leaves", "#E4F0FB"}, {"Berries", "#F4645F"}});
  declaration.AddPaintedModel("snow-rock", "rock", 1.5f, {{"Rock", "#C3D6EA"}});
  declaration.AddPaintedModel("snow-grass", "grass", 0.8f, {{"Grass", "#A9C9E2"}});
  declaration.AddPaintedModel("ice-tall", "rock-tall", 2, {{"Rock", "#9ED6F7"}});
  declaration.AddPaintedModel("ember-fir", "tree-fir", 2.8f, {{"Needles", "#D9623B"}, {"Trunk", "#4A3540"}});
  declaration.AddPaintedModel("ember-rock", "rock", 1.5f, {{"Rock", "#7A626C"}});
  declaration.AddPaintedModel("ember-grass", "grass", 0.8f, {{"Grass", "#F08A4B"}});
  declaration.AddPaintedModel("dream-tree", "tree-round", 2.8f,
                              {{"Leaves", "#C9A6F5"}, {"Trunk", "#6B5A96"}});
  declaration.AddPaintedModel("dream-rock", "rock-tall", 2, {{"Rock", "#8E7BD0"}});
  declaration.AddPaintedModel("dream-grass", "grass", 0.8f, {{"Grass", "#8FE3D2"}});
}

}  // namespace

void DeclareCatchPictures(Engine::AssetStore& assets) {
  Declaration declaration(assets);
  // Only the first name differs from its character: the plain "hero" is the blue one.
  for (const auto& [name, character] : {std::pair("hero", "hero-blue"),
                                        {"hero-red", "hero-red"},
                                        {"hero-green", "hero-green"},
                                        {"hero-yellow", "hero-yellow"}}) {
    declaration.AddCharacter(name, character, "Walker", 2);
    declaration.DeclareLook(name);
  }
  DeclarePaintedLooks(declaration);
  declaration.AddCharacter("slime", "slime", "Hopper", 1.7f);
  declaration.AddCharacter("bee", "bee", "Flapper", 2);
  declaration.AddCharacter("bird", "bird", "Flapper", 2);
  declaration.AddCharacter("ghost", "ghost", "Floater", 2);
  declaration.AddCharacter("king", "boss", "Walker", 2.8f);
  declaration.AddPainted("drip", "slime", "Hopper", 1.7f, {{"Jelly", "#5DA9F2"}, {"Spots", "#C8E9FF"}});
  declaration.AddCharacter("robot", "robot", "Walker", 2);
  declaration.AddCharacter("knight", "knight", "Walker", 2);
  declaration.AddCharacter("wizard", "wizard", "Walker", 2.2f);
  declaration.AddPainted("fairy", "bee", "Flapper", 2,
                         {{"Fur", "#FF9AC4"}, {"Stripes", "#FFF1CF"}, {"Wings", "#E3F5FF"}});
  declaration.AddPainted("gummy", "slime", "Hopper", 1.7f, {{"Jelly", "#FF9AC4"}, {"Spots", "#FFE3EF"}});
  declaration.AddPainted("lumi", "ghost", "Floater", 2, {{"Sheet", "#FFE58A"}, {"Glow", "#FFC83D"}});
  declaration.AddPainted("lucky", "bird", "Flapper", 2,
                         {{"Feathers", "#FFC83D"}, {"Belly", "#FFF3D6"}, {"Beak", "#F4645F"}});
  for (const auto& [name, frame] : {std::pair("tree-round", 2.8f),
                                    {"tree-fir", 2.8f},
                                    {"bush", 1.7f},
                                    {"flower", 1.2f},
                                    {"grass", 0.8f},
                                    {"rock", 1.5f},
                                    {"rock-tall", 2},
                                    {"mushroom", 1.3f},
                                    {"lamp", 2.4f},
                                    {"sign", 1.6f},
                                    {"fence", 1.6f}})
    declaration.AddModel(name, frame);
  DeclareFarPictures(declaration);
  // These models are made for the catch world, so their templates are declared here too. Template
  // and sprite share the name "catch/" plus key and are told apart by their type.
  for (const CatchModel& made : DescribeCatchModels())
    declaration.Add(made.model.key,
                    assets.Declare<Engine::Template>("catch/" + made.model.key,
                                                     [&](Engine::Template& subject) {
                                                       subject.builder =
                                                           BuildModel(made.model, "", nullptr, nullptr);
                                                     }),
                    made.frame);
}

}  // namespace Kelbo::Scenes
