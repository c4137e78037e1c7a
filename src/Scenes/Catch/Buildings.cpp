/*
 * Puts the buildings and bridges of the catch world together from scene objects, with the slot as
 * the hub. A place gets its slot and pad first, then parts for built, site and work, which start
 * switched off and are handed to the slot by reference. Pad events run to the slot, and a tap on a
 * house runs to its pad. The type of the building decides which signs hang above it. The animation
 * controllers are fetched by name while a place is built, so they have to be declared before.
 */
#include "Scenes/Catch/Buildings.h"

#include "Catch/Buildings/Bridge.h"
#include "Catch/Buildings/BuildingSigns.h"
#include "Catch/Buildings/CatchBuildingEntry.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Buildings/InWorldRewardedAd.h"
#include "Catch/Buildings/ResourceConverter.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Core/State/SubstateObject.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Dialogue/WorldTalk.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Util/TimeUtility.h"
#include "Catch/Util/WorldComponents.h"
#include "Content/ToyShape.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Scenes/Catch/Moments.h"
#include "Scenes/Catch/Things.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::InterfaceTheme;
using Engine::SceneObject;
using Engine::SpriteRenderer;
using Engine::Ui;
using Engine::Vector2;
using Engine::Vector3;
using Substate = CatchBuildingEntry::Substate;

// ---- The pad

constexpr Vector2 padSize{118, 84};
constexpr Color Wood{0.43f, 0.28f, 0.18f};  // unlike the buttons of the screen
// Turns the layout units of the pad into world units: 118 × 84 becomes about 2.12 × 1.51. The
// canvas and the trigger area both use it, so what one sees and what one steps on stay the same
// size.
constexpr float padUnit = 0.018f;           // so that its texts can be read

// Lets touches through to the world: the pad itself is the button.
Ui AddPlate(const Ui& parent, const char* name, const Color& color, float inset, float radius) {
  const Ui plate = parent.AddPanel(name).Background(color, radius).Fill(Engine::Margins(inset));
  plate.Get<Engine::Image>().catchesPointers = false;
  return plate;
}

// The faces of a pad fill the same plate and lie on top of each other. The substate stored here is
// what tells them apart, so a face without it would cover the rest.
Ui AddFace(const Ui& plate, Substate state) {
  const Ui face = plate.AddColumn().Spacing(0).Aligned(Engine::Align::Center).Fill();
  face.Object().AddComponent<SubstateObject<Substate>>().state = state;
  return face;
}

// Gives back the empty label behind the icon, for the pad to write into later. `before` is a fixed
// word in front of it; pass "" for none, never null, since its first character is read.
Engine::Ref<Engine::Label> AddNote(const Ui& face, const char* icon, const char* before) {
  const Ui row = face.AddRow().Spacing(4).Aligned(Engine::Align::Center);
  row.AddIcon(icon).color = InterfaceTheme::Get().gold;
  if (*before) row.AddText(before).SetBold(true);
  Engine::Label& text = row.AddText("");
  text.SetBold(true);
  return &text;
}

// Makes three hidden places for costs. No reference to them is kept here, so they can be reached
// only through the face they lie on.
void AddCosts(const Ui& face) {
  for (int i = 0; i < 3; ++i) {
    CostUI& cost = CatchKit::AddCost(face);
    cost.showCompleteState = cost.countUp = true;
    Ui(cost).Aligned(Engine::Align::Center).Hidden();
  }
}

// Nobody should have to guess what stands there, or will. On the upper edge.
void AddName(const Ui& face, const Building& building) {
  const Ui name =
      face.AddRow().Padding({8, 1}).Background(InterfaceTheme::Get().background, 9).FitContents(true, true);
  name.Get<Engine::Image>().catchesPointers = false;
  Engine::Label& text = name.AddSmallText(building.title);
  text.color = InterfaceTheme::Get().text;
  text.SetBold(true);
  // The style is changed on a copy, so it has no effect until SetStyle hands it back. Without
  // wrapping, a long title widens the row, which fits its contents, instead of breaking into
  // lines.
  Engine::LabelStyle style = text.Style();
  style.wraps = false;
  text.SetStyle(style);
  name.At({0.5f, 1}, {0, 14});
}

void AddOpenFace(const Ui& plate, CatchBuildingEntry& pad, const Building& building) {
  const Ui face = AddFace(plate, Substate::Open);
  AddName(face, building);
  if (!building.generatedCurrency()) {  // whose picture says the same
    Engine::Image& picture = face.AddImage(building.icon, {30, 30});
    picture.color = InterfaceTheme::Get().gold;
    picture.catchesPointers = false;
  }
  // The row is made for each building, whether it generates anything or not. The pad gets the row
  // as well as its icon and text, so it can treat the amount as one thing; the icon has no sprite
  // until somebody sets one.
  const Ui badge = face.AddRow().Spacing(4).Aligned(Engine::Align::Center);
  pad.generatedCurrency = &badge.Object();
  pad.generatedCurrencyIcon = &badge.AddImage(nullptr, {20, 20});
  pad.generatedCurrencyIcon->catchesPointers = false;
  pad.generatedCurrencyText = &badge.AddText("0");
  pad.generatedCurrencyText->SetBold(true);
}

// The plates are nested: a white frame, on it a gold one of the same size, and last the wooden
// one, 4 units smaller on each side. So only a rim of the gold is seen while it fills from the
// bottom. The inner radius is 14 because 18 - 4 keeps that rim even around the corners. The wooden
// plate has to be added after the gold one to cover its middle.
void AddBoard(SceneObject& object, CatchBuildingEntry& pad, const Building& building) {
  SceneObject& root = object.AddChild("Board");
  auto& canvas = root.AddComponent<Engine::Canvas>();
  canvas.mode = Engine::CanvasMode::World;
  canvas.sortingOrder = -7;  // one walks over it
  const Ui board = Ui(root).Size(padSize.x, padSize.y);
  // The layout is done in pad units and the whole root is scaled once, so sizes further down are
  // to be given in pad units, not world units.
  root.transform.SetLocalScale(Vector3::One * padUnit);
  pad.canvas = &board.Get<Engine::OpacityGroup>();
  pad.particlePosition = &root;
  const Ui frame = AddPlate(board, "Frame", Color::White, 0, 18);
  pad.frame = &frame.Get<Engine::Image>();
  const Ui loader = AddPlate(frame, "Stay", InterfaceTheme::Get().gold, 0, 18);
  pad.outlineLoader = &loader.Get<Engine::Image>();
  pad.outlineLoader->kind = Engine::ImageKind::Filled;
  pad.outlineLoader->fillMethod = Engine::FillMethod::BottomToTop;
  pad.outlineLoader->fillAmount = 0;
  const Ui plate = AddPlate(frame, "Plate", Wood, 4, 14);
  // A building that is locked, for sale or open has its name on the pad; the waiting face has only
  // the time.
  const Ui locked = AddFace(plate, Substate::Locked), purchase = AddFace(plate, Substate::Purchase);
  pad.levelRequired = AddNote(locked, "lock", "Level");
  AddCosts(purchase);
  AddName(locked, building);
  AddName(purchase, building);
  const Ui wait = AddFace(plate, Substate::Timer);
  Engine::Label& title = wait.AddSmallText("Ready in");
  title.SetAlign(Engine::TextAlign::Center);
  title.color = Color::White;
  pad.timerText = AddNote(wait, "clock", "");
  AddOpenFace(plate, pad, building);
}

// Needs `slot.building` to be set already, because the board reads its title and icon. The caller
// stores the pad that is returned in the slot.
CatchBuildingEntry& AddPad(CatchBuildingSlot& slot, const Vector2& place) {
  SceneObject& object = slot.Object().AddChild("Pad");
  object.transform.SetLocalPosition(Vector3(place));
  auto& area = object.AddComponent<Engine::BoxCollider2D>();
  // A trigger notices who stands on the pad without standing in the way.
  area.SetTrigger(true);
  area.size = padSize * padUnit;
  auto& pad = object.AddComponent<CatchBuildingEntry>();
  pad.slot = &slot;
  AddBoard(object, pad, *slot.building);
  pad.onStay.Add(slot, [&slot] { slot.OnEntry(); });
  pad.onExit.Add(slot, [&slot] { slot.OnExit(); });
  object.AddComponent<DiegeticButton>().onClick.Add(pad, [&pad] { pad.OnTap(); });
  return pad;
}

// ---- The site

SceneObject& AddState(SceneObject& object, const char* name, Engine::Ref<SceneObject>& shown) {
  // The part starts switched off, and `shown` passes it on to whoever decides when it appears.
  // Children can be added to it meanwhile.
  SceneObject& part = object.AddChild(name);
  part.SetActive(false);
  shown = &part;
  return part;
}

// Somebody has to do it.
void AddBuilder(CatchBuildingSlot& slot, SceneObject& site, const Vector3& place) {
  SceneObject& worker = site.AddChild("Builder");
  worker.transform.SetLocalPosition(place);
  // The clips of "Catch builder" find what they move by the name "Body". Without the new name the
  // worker would stand still.
  AddPicture(worker, "catch/bee", {}, 0.8f, 2).Object().name = "Body";
  auto& builder = worker.AddComponent<Builder>();
  builder.slot = &slot;
  builder.animator = &worker.AddComponent<Engine::StateMachine>(
      Engine::App::Current().assets.Get<Engine::AnimationController>("Catch builder"));
}

// ---- What it tells from afar

constexpr float signHeight = 2.3f;

// Shows while its animator says so, and bobs.
SceneObject& AddSign(SceneObject& built, const char* animator, Engine::Ref<Engine::StateMachine>& moves) {
  // Two objects on purpose: the outer one holds the height and the state machine, the inner
  // "Board" is what the clips scale and move. The clips set the position of the board around zero,
  // so a height given to the board itself would be lost.
  SceneObject& sign = built.AddChild("Sign");
  sign.transform.SetLocalPosition({0, signHeight, -0.5f});
  moves = &sign.AddComponent<Engine::StateMachine>(
      Engine::App::Current().assets.Get<Engine::AnimationController>(animator));
  return sign.AddChild("Board");
}

// In the middle of its place and of one size, whatever picture it shows.
class FitsPlate final : public Engine::Component {
 public:
  float size = 0.5f;
  Vector3 middle;

  void OnEnabled() override { OnUpdate(); }
  void OnUpdate() override {
    const auto& sprite = Object().Require<SpriteRenderer>().sprite;
    // The scale is worked out anew only when the size of the sprite differs from the last one,
    // which also covers a sprite that arrives late.
    if (!sprite || sprite->Size() == _known) return;
    const Vector2 full = _known = sprite->Size();
    // The longer side becomes `size`; 0.01 keeps the division from failing on an empty picture. A
    // sprite of 2 × 1 with size 0.5 gets the scale 0.25 and is 0.5 × 0.25. With its pivot at the
    // lower edge, (0 - 0.5) × 1 × 0.25 moves it down by 0.125, so that its middle lies on
    // `middle`.
    const float scale = size / std::max({full.x, full.y, 0.01f});
    GetTransform().SetLocalScale(Vector3::One * scale);
    GetTransform().SetLocalPosition(middle + Vector3((sprite->pivot.x - 0.5f) * full.x * scale,
                                                     (sprite->pivot.y - 0.5f) * full.y * scale, 0));
  }

 private:
  Vector2 _known;  // a picture may be taken later
};

void AddFullSign(SceneObject& built, CatchBuildingSlot& slot, const Currency& currency) {
  auto& sign = built.AddComponent<GeneratorAnimation>();
  sign.slot = &slot;
  SceneObject& board = AddSign(built, "Catch full", sign.animator);
  SpriteRenderer& plate = AddPicture(board, "catch/dot", {}, 1, 5);
  // Dividing by the width of the sprite makes the disc 0.8 wide whatever the resolution of the
  // picture.
  plate.GetTransform().SetLocalScale(Vector3::One * (0.8f / plate.sprite->Size().x));
  plate.color = InterfaceTheme::Get().background;
  // The leaf only serves to create the renderer; the icon of the currency replaces it. As that may
  // have another size, FitsPlate brings it to 0.56, which leaves a margin on the disc of 0.8.
  SpriteRenderer& icon = AddIcon(board, "leaf", currency.color, {}, 0.5f, 6);
  icon.sprite = currency.icon;
  icon.Object().AddComponent<FitsPlate>().size = 0.56f;
}

void AddProgressSign(SceneObject& built, CatchBuildingSlot& slot) {
  auto& sign = built.AddComponent<ConverterProgress>();
  sign.slot = &slot;
  SceneObject& board = AddSign(built, "Catch converting", sign.animator);
  sign.icon = &AddIcon(board, "gear", Color::White, {0, 0.3f, 0}, 0.45f, 6);
  // As soon as FitsPlate runs, its middle and its size of 0.5 replace the position and scale given
  // to the icon above.
  sign.icon->Object().AddComponent<FitsPlate>().middle = {0, 0.4f, 0};
  // Stretches the bar picture to a size in world units and puts its origin half a width to the
  // left, as suits a picture with its pivot on the left edge. The dark bar starts at -0.54 and the
  // gold one at -0.5; with heights of 0.22 and 0.14 this leaves a border of 0.04 all around.
  const auto addBar = [&](const Vector2& size, const Color& color, int order) {
    SceneObject& part = board.AddChild("Bar");
    part.transform.SetLocalPosition({-size.x / 2, 0, 0});
    SpriteRenderer& bar = AddPicture(part, "catch/bar", {}, 1, order);
    const Vector2 pixels = bar.sprite->Size();
    part.transform.SetLocalScale({size.x / pixels.x, size.y / pixels.y, 1});
    bar.color = color;
    return &bar;
  };
  addBar({1.08f, 0.22f}, InterfaceTheme::Get().background, 5);
  sign.fill = addBar({1, 0.14f}, InterfaceTheme::Get().gold, 6);
}

// What cannot be entered or opened yet promises nothing.
class ShownWhenReady final : public Engine::Component {
 public:
  Engine::Ref<CatchBuildingSlot> slot;
  Engine::Ref<SceneObject> sign;

  // Decides at once, so that the sign does not show an old state until the next update.
  void OnEnabled() override { OnUpdate(); }
  void OnUpdate() override {
    // The pad has to be active and the wait over; exactly zero counts as over. The save of the
    // slot is dereferenced, so it must exist by the time this runs.
    sign->SetActive(slot->buildingEntry->Object().IsActive() &&
                    slot->building->GetTimeRemaining(*slot->buildingSave()) <= 0);
  }
};

void AddRewardSign(SceneObject& built, CatchBuildingSlot& slot) {
  SceneObject& board = built.AddChild("Sign");
  // The component sits on the building and not on the sign, so switching the sign off does not
  // stop the check that brings it back. Both references are set in the callback, because OnEnabled
  // already uses them.
  built.AddComponentWith<ShownWhenReady>([&](ShownWhenReady& shown) {
    shown.slot = &slot;
    shown.sign = &board;
  });
  board.transform.SetLocalPosition({0, signHeight, -0.5f});
  auto& sign = board.AddComponent<InWorldRewardedAdVisuals>();
  sign.slot = &slot;
  sign.fillSprite = &AddPicture(board, "catch/dot", {}, 1, 5);
  sign.fillSprite->GetTransform().SetLocalScale(Vector3::One * (0.8f / sign.fillSprite->sprite->Size().x));
  sign.rewardSprite = &AddIcon(board, "gem", Color::White, {}, 0.5f, 6);
}

// Who comes too early hears when to come again.
void TellWhenItOpens(CatchBuildingSlot& slot) {
  // Comes on top of what the slot itself does on a stay. The remaining time is read at that
  // moment, and nothing is said once it has run out or while there is no player.
  slot.buildingEntry->onStay.Add(slot, [&slot] {
    auto* player = PlayerController::Instance();
    const double wait = slot.building->GetTimeRemaining(*slot.buildingSave());
    if (wait <= 0 || !player) return;
    const auto words = std::make_shared<CharacterChatData>();
    words->entries = {"It opens in " + TimeUtility::GetTimeString(float(wait), wait > 60 ? 1 : 2) + "."};
    player->ShowChatBubble(words);
  });
}

// Who taps a house means its pad.
void AddFace(SceneObject& built, CatchBuildingSlot& slot, float height = 0.9f) {
  // Not the face of a pad, despite the shared name, but a round area for taps. The tap is passed
  // on only while the pad is active, so a house cannot be used to get round a pad that is switched
  // off.
  SceneObject& face = built.AddChild("Face");
  face.transform.SetLocalPosition({0, height, 0});
  auto& area = face.AddComponent<Engine::CircleCollider2D>();
  area.SetTrigger(true);
  area.radius = 1;
  face.AddComponent<DiegeticButton>().onClick.Add([&slot] {
    if (slot.buildingEntry->Object().IsActive()) slot.buildingEntry->OnTap();
  });
}

void AddLine(SceneObject& parent, const Vector2& from, const Vector2& to, float width, const char* color,
             int order) {
  auto& line = parent.AddChild("Plank").AddComponent<Engine::LineRenderer>();
  line.points = {Vector3(from), Vector3(to)};
  line.SetWidth(width);
  line.SetColor(ToyColor(color));
  line.sortingOrder = order;
}

// Some planks of a bridge; the first ones are there from the beginning.
void AddPlanks(SceneObject& parent, const Vector2& from, const Vector2& along, float length, float width) {
  // `along` must have length 1, since it is multiplied by distances. `side` is at right angles to
  // it and half as long as the bridge is wide, so ±0.7 puts the two beams a little inside the ends
  // of the planks.
  const Vector2 side = Vector2(along.y, -along.x) * (width / 2);
  for (const float aside : {-0.7f, 0.7f})
    AddLine(parent, from + side * aside, from + side * aside + along * length, 0.22f, "#9A633C", -19);
  int count = 0;
  // Planks are 0.27 wide and start every 0.34, which leaves gaps of 0.07. A length of 0.9 gives
  // three, at 0.15, 0.49 and 0.83. They are sorted one above the beams.
  for (float way = 0.15f; way < length; way += 0.34f)
    AddLine(parent, from + along * way - side, from + along * way + side, 0.27f,
            ++count % 2 ? "#C98A55" : "#BE7F4B", -18);
}

}  // namespace

// The building has to be found before the pad is made, as the pad reads from it. The cast gives
// null for an asset that is no Building, so `place.building` must name one. The parts for the
// states of the slot are left to the caller.
CatchBuildingSlot& AddBuildingSlot(SceneObject& object, const BuildingPlace& place) {
  auto& slot = object.AddComponent<CatchBuildingSlot>();
  slot.guid = place.guid;
  slot.building =
      std::dynamic_pointer_cast<Building>(Engine::App::Current().assets.FindAsset(place.building));
  slot.dynamicParticlePrefab = CatchTemplate("cargo");
  slot.requiredFeature = place.requiredFeature;
  slot.buildingEntry = &AddPad(slot, place.pad);
  CelebrateBuilding(object);
  return slot;
}

namespace {

// Nobody needs to wonder about a site whose pad is yet to come: rocks lie on it.
class LaterSite final : public Engine::Component {
 public:
  Engine::Ref<CatchBuildingSlot> slot;
  Engine::Ref<SceneObject> site, rocks;

  void OnStart() override { _levels = StateOf<LevelManager>(); }
  void OnUpdate() override {
    const int level = _levels->resolvedLevel();
    // Rocks lie there while more than one level is missing. For a site that requires 5, they show
    // at level 3 (5 - 3 = 2) and give way at level 4 (5 - 4 = 1). Once work has begun the level no
    // longer matters.
    const bool isLater =
        slot->state() == CatchBuildingSlot::State::Unconstructed && slot->building->levelRequired - level > 1;
    rocks->SetActive(isLater);
    // The site stays visible during the work too; it goes only when the building is finished.
    site->SetActive(!isLater && !slot->isConstructed());
  }

 private:
  std::shared_ptr<LevelManager> _levels;
};

void AddRocks(SceneObject& object, CatchBuildingSlot& slot, SceneObject& site, const Vector3& depth) {
  SceneObject& rocks = object.AddChild("Rocks");
  rocks.SetActive(false);
  AddPicture(rocks, "catch/rock-tall", depth + Vector3(-0.45f, 0, 0));
  AddPicture(rocks, "catch/rock", depth + Vector3(0.5f, -0.1f, -0.01f));
  // Sits on the place itself, because it switches both the site and the rocks and has to go on
  // running while either is off.
  object.AddComponentWith<LaterSite>([&](LaterSite& later) {
    later.slot = &slot;
    later.site = &site;
    later.rocks = &rocks;
  });
}

}  // namespace

CatchBuildingSlot& AddBuilding(SceneObject& world, const Vector2& position, const BuildingPlace& place,
                               const std::string& picture) {
  SceneObject& object = world.AddChild(place.guid);
  object.transform.SetLocalPosition(Vector3(position));
  CatchBuildingSlot& slot = AddBuildingSlot(object, place);
  // Belongs to the place and not to one of its states, so it blocks the way before, during and
  // after the work. It reaches down to 0.3 - 0.4 = -0.1, while a pad at the default -1.7 ends near
  // -0.94, which leaves room to stand between them.
  auto& wall = object.AddChild("Wall").AddComponent<Engine::BoxCollider2D>();
  wall.size = {2, 0.8f};
  wall.center = {0, 0.3f};
  // The house and its site share one depth taken from the height of the place, so the order
  // towards things around them does not change when one replaces the other.
  const Vector3 depth(0, 0, DepthByHeight::At(position.y));
  SceneObject& built = AddState(object, "Built", slot.constructed);
  AddShadow(built, 2.9f, -2);
  AddPicture(built, "catch/" + picture, depth).Object().AddComponent<ClearsPlayer>();
  if (const auto* generator = dynamic_cast<const Generator*>(slot.building.get()))
    AddFullSign(built, slot, *generator->currency);
  if (dynamic_cast<const ResourceConverter*>(slot.building.get())) AddProgressSign(built, slot);
  AddFace(built, slot);
  if (dynamic_cast<const InWorldRewardedAd*>(slot.building.get())) {
    AddRewardSign(built, slot);
    // The first area covers heights from -0.1 to 1.9, this one from 1.3 to 3.3, so that the sign
    // above the house can be tapped as well.
    AddFace(built, slot, signHeight);
    TellWhenItOpens(slot);
  }
  SceneObject& site = AddState(object, "Site", slot.unconstructed);
  AddShadow(site, 2.6f, -2);
  AddPicture(site, "catch/site", depth);
  // At level 1 a site that requires 2 is just one level away and would not get rocks, so the
  // component is spared for those.
  if (slot.building->levelRequired > 2) AddRocks(object, slot, site, depth);
  AddBuilder(slot, AddState(object, "Work", slot.constructing), depth + Vector3(0.5f, 0.5f, -0.1f));
  return slot;
}

CatchBuildingSlot& AddBridge(SceneObject& world, const Vector2& from, const Vector2& to, float width,
                             const BuildingPlace& place) {
  // The two ends must differ, or there is no direction to lay planks in. From (0, 0) to (3, 4) it
  // is (0.6, 0.8), and the length of 5 is handed over separately.
  const Vector2 along = (to - from).Normalized();
  SceneObject& object = world.AddChild(place.guid);
  object.transform.SetLocalPosition(Vector3(from));
  CatchBuildingSlot& slot = AddBuildingSlot(object, place);
  AddPlanks(AddState(object, "Built", slot.constructed), from, along, Vector2::Distance(from, to), width);
  // A stub of three planks shows where the bridge will begin. The builder stands at 1.2, just
  // beyond its 0.9.
  AddPlanks(AddState(object, "Site", slot.unconstructed), from, along, 0.9f, width);
  AddBuilder(slot, AddState(object, "Work", slot.constructing), Vector3(along * 1.2f, -0.2f));
  // How long a slow one takes is told where it begins.
  slot.buildingEntry->onStay.Add(slot, [&slot] {
    if (slot.state() == CatchBuildingSlot::State::Constructing) CatchFSM::ChangeState(CatchState::Bridge);
  });
  return slot;
}

// Nothing to see, or something that bobs.
static void DeclareSign(Engine::AssetStore& assets, const char* name, const char* condition) {
  // Hiding means shrinking the board to nothing. The object stays active, so its state machine can
  // still bring it back.
  const auto hidden = std::make_shared<Engine::Clip>(0.1f);
  hidden->Scale("Board", {{0, Vector3::Zero}});
  const auto shown = std::make_shared<Engine::Clip>(1.2f, true);
  // The first and last keys are equal, so the loop has no jump.
  shown->Scale("Board", {{0, Vector3::One}, {0.6f, Vector3::One * 1.08f}, {1.2f, Vector3::One}});
  shown->Position("Board", {{0, {}}, {0.6f, {0, 0.1f, 0}}, {1.2f, {}}});
  assets.Declare<Engine::AnimationController>(name, [&](Engine::AnimationController& sign) {
    sign.Add({"hidden", hidden}).Add({"shown", shown});
    sign.Add({"hidden", "shown", {Engine::AnimationCondition::Is(condition)}});
    sign.Add({"shown", "hidden", {Engine::AnimationCondition::IsNot(condition)}});
  });
}

// The names given here are the ones by which the signs and builders look up their controllers, and
// the conditions are what their components have to set. Change them on both sides.
void DeclareCatchBuildings(Engine::AssetStore& assets) {
  DeclareSign(assets, "Catch full", "full");
  DeclareSign(assets, "Catch converting", "converting");
  const auto rest = std::make_shared<Engine::Clip>(1.0f, true);
  const auto work = std::make_shared<Engine::Clip>(0.5f, true);
  // One hop takes half a second: up by 0.5 leaning one way, then a dip slightly below the ground
  // leaning the other way as the blow lands. Position and rotation share their key times, so they
  // must be changed together.
  work->Position("Body", {{0, {}}, {0.2f, {0, 0.5f, 0}}, {0.35f, {0, -0.05f, 0}}, {0.5f, {}}});
  work->Rotation("Body", {{0, {}}, {0.2f, {0, 0, 14}}, {0.35f, {0, 0, -16}}, {0.5f, {}}});
  assets.Declare<Engine::AnimationController>("Catch builder", [&](Engine::AnimationController& builder) {
    builder.Add({"rest", rest}).Add({"work", work});
    builder.Add({"rest", "work", {Engine::AnimationCondition::Is("building")}});
    builder.Add({"work", "rest", {Engine::AnimationCondition::IsNot("building")}});
  });
}

}  // namespace Kelbo::Scenes
