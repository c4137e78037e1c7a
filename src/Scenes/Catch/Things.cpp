/*
 * Builds the objects of the catching game: nodes to work on, the loot they drop, the ship and the
 * cargo that flies to it. DeclareCatchThings registers a template for each under a "Catch ..."
 * name and calls the other declaring functions, so one call sets up everything. The builders share
 * the pieces at the top, such as AddPicture, AddLook and AddHealthBar, and wire the parts they
 * make into the components that run them. Order counts inside a builder, since later steps look up
 * components that earlier ones added.
 */
#include "Scenes/Catch/Things.h"

#include "Catch/Characters/ResourceNodeController.h"
#include "Catch/Characters/SuckHandler.h"
#include "Catch/Characters/SuckableDisplays.h"
#include "Catch/Chests/DropTable.h"
#include "Catch/Chests/LootController.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Player/Skill.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Util/CatchLayers.h"
#include "Catch/Util/WorldComponents.h"
#include "Content/ToyPicture.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Animation/Tween.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/WorldText.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Collections.h"
#include "Scenes/Catch/Models.h"
#include "Scenes/Catch/Moments.h"
#include "Scenes/Catch/Sights.h"

namespace Kelbo::Scenes {

using Engine::Clip;
using Engine::Color;
using Engine::SceneObject;
using Engine::Sprite;
using Engine::SpriteRenderer;
using Engine::Vector3;

// ---- Pieces

std::shared_ptr<Engine::Template> CatchTemplate(const std::string& name) {
  return Assets().Get<Engine::Template>("Catch " + name);
}

// The child is named after its sprite, which matters to clips that find their target by name.
SpriteRenderer& AddPicture(SceneObject& parent, const std::string& sprite, const Vector3& place, float scale,
                           int order) {
  SceneObject& object = parent.AddChild(sprite);
  object.transform.SetLocalPosition(place);
  object.transform.SetLocalScale(Vector3::One * scale);
  auto& picture = object.AddComponent<SpriteRenderer>();
  picture.sprite = Assets().Get<Sprite>(sprite);
  picture.sortingOrder = order;
  return picture;
}

SpriteRenderer& AddIcon(SceneObject& parent, const std::string& icon, const Color& color,
                        const Vector3& place, float height, int order) {
  SpriteRenderer& picture = AddPicture(parent, "icon/" + icon, place, 1, order);
  // Replaces the scale of 1 given above: a sprite 2 units high and a height of 0.5 give 0.25. The
  // width follows in proportion.
  picture.GetTransform().SetLocalScale(Vector3::One * (height / picture.sprite->Size().y));
  picture.color = color;
  return picture;
}

void AddShadow(SceneObject& parent, float width, int order) {
  SpriteRenderer& shadow = AddPicture(parent, "catch/dot", {}, 1, order);
  // The dot is round, so the same scale times 0.45 lays it flat: a shadow 1.5 wide is 0.675 high.
  const float size = width / shadow.sprite->Size().x;
  shadow.GetTransform().SetLocalScale({size, size * 0.45f, 1});
  shadow.color = {0.1f, 0.16f, 0.2f, 0.24f};
}

// Holds what is seen, apart from colliders and logic on the object itself. The SortingGroup sorts
// its pictures as one, so those of two objects don't mix. Keep the name "Look": the clip in
// BuildLoot scales it by that name.
SceneObject& AddLook(SceneObject& object) {
  SceneObject& look = object.AddChild("Look");
  look.AddComponent<DepthByHeight>();
  look.AddComponent<Engine::SortingGroup>();
  return look;
}

// The circle is a trigger and blocks nobody. It is raised by height, because the object's origin
// is at its foot.
void MakeCatchable(SceneObject& object, float radius, float height) {
  object.SetLayer(HookCollisionLayer, false);
  auto& collider = object.AddComponent<Engine::CircleCollider2D>();
  collider.SetTrigger(true);
  collider.radius = radius;
  collider.center = {0, height};
}

static Engine::ParticleSystem& AddBurst(SceneObject& object, const char* name, const Color& color,
                                        float height) {
  SceneObject& place = object.AddChild(name);
  place.transform.SetLocalPosition({0, height, -0.5f});
  auto& burst = place.AddComponent<Engine::ParticleSystem>();
  // Stays silent until somebody plays it.
  burst.playsOnEnable = burst.emits = false;
  burst.shape = Engine::ParticleShape::Circle;
  burst.startColor = color;
  burst.startLifetime = {0.3f, 0.6f};
  burst.startSpeed = {0.6f, 1.8f};
  burst.startSize = {0.08f, 0.2f};
  burst.drag = 2;
  burst.sortingOrder = 6;
  auto& lifetime = place.AddComponent<Lifetime>();
  // The clock is stopped as well, or the burst could be gone before it is ever played.
  lifetime.ticking = false;
  return burst;
}

// Puts a bar together and gives its pieces to the SuckableHealthBar. All of them hang under
// "Scale", so the whole bar can swell from there without touching the bar's own place.
SuckableHealthBar& AddHealthBar(SceneObject& object, float height) {
  constexpr float width = 0.9f;
  SceneObject& bar = object.AddChild("Health");
  bar.transform.SetLocalPosition({0, height, -0.5f});
  auto& shown = bar.AddComponent<SuckableHealthBar>();
  SceneObject& scaled = bar.AddChild("Scale");
  shown.hpBarScale = &scaled;
  // Starts at 1.25 and is back at 1 after 0.2 seconds.
  shown.hpBarHitScale = Engine::Curve::EaseInOut(0, 1.25f, 0.2f, 1);
  // A green one would be lost on grass.
  shown.hpBarColorGradient =
      Engine::Gradient({{{0.96f, 0.39f, 0.37f}, 0}, {{1, 0.8f, 0.3f}, 0.5f}, {{1, 0.97f, 0.85f}, 1}});
  const auto addBar = [](SceneObject& parent, const char* name, float barWidth, float barHeight,
                         int order) -> SpriteRenderer& {
    SceneObject& part = parent.AddChild(name);
    // The sprite's pivot is at its left edge, so half the width to the left centres the bar: 0.9
    // wide, it runs from -0.45 to 0.45.
    part.transform.SetLocalPosition({-barWidth / 2, 0, 0});
    SpriteRenderer& picture = AddPicture(part, "catch/bar", {}, 1, order);
    const auto size = picture.sprite->Size();
    picture.GetTransform().SetLocalScale({barWidth / size.x, barHeight / size.y, 1});
    return picture;
  };
  // The additions leave a rim of 0.04 around the fill on all sides.
  addBar(scaled, "Frame", width + 0.08f, 0.2f, 7).color = Color(0.2f, 0.14f, 0.24f, 0.85f);
  // Its width is its share: what holds it has the size.
  SpriteRenderer& fill = addBar(scaled, "Fill", width, 0.12f, 8);
  // Moves the size from the picture to its parent, so read it before the reset. A picture scale of
  // 1 in x is then a full bar and 0.25 a quarter, and the left edge stays where it is.
  const Vector3 size = fill.GetTransform().LocalScale();
  fill.GetTransform().SetLocalScale(Vector3::One);
  fill.Object().Parent()->transform.SetLocalScale(size);
  shown.hpBarFill = &fill;
  SceneObject& details = scaled.AddChild("Details");
  shown.details = &details;
  SpriteRenderer& ground = addBar(details, "Ground", 0.52f, 0.22f, 7);
  ground.color = Color(0.2f, 0.14f, 0.24f, 0.7f);
  // Lifts the ground behind the text. The -0.26 is half its width of 0.52 and has to change along
  // with it.
  ground.Object().Parent()->transform.SetLocalPosition({-0.26f, 0.2f, 0});
  SceneObject& text = details.AddChild("Text");
  text.transform.SetLocalPosition({0, 0.2f, 0});
  auto& percent = text.AddComponent<Engine::WorldText>();
  percent.size = 0.2f;
  percent.style.bold = true;
  percent.sortingOrder = 8;
  shown.hpBarText = &percent;
  return shown;
}

void AddCatchFeedback(SceneObject& object, SpriteRenderer& picture, float height) {
  auto& feedback = object.AddComponent<SuckHandler>();
  feedback.spriteRenderer = &picture;
  // Both bursts start halfway up the object.
  feedback.hitParticles = &AddBurst(object, "Hits", {1, 1, 0.92f, 0.9f}, height * 0.5f);
  feedback.deathParticles = &AddBurst(object, "Puff", {1, 0.94f, 0.75f}, height * 0.5f);
  // Replaces the smaller sizes from AddBurst: the puff has few thin sparks but big clouds.
  feedback.deathParticles->startSize = {0.4f, 0.6f};
}

// ---- Nodes and what they drop

// Says what its player has to learn first, when a hook has tried in vain.
static void AddLockSign(SceneObject& object, const Skill& skill, float height) {
  SceneObject& sign = object.AddChild("Locked");
  sign.transform.SetLocalPosition({0, height, -0.5f});
  // The card is laid out in interface units: 150 of them make 2.7 units in the world, 40 make
  // 0.72.
  sign.transform.SetLocalScale(Vector3::One * 0.018f);
  sign.SetActive(false);
  auto& canvas = sign.AddComponent<Engine::Canvas>();
  canvas.mode = Engine::CanvasMode::World;
  canvas.sortingOrder = 20;
  const Engine::InterfaceTheme& theme = Engine::InterfaceTheme::Get();
  const Engine::Ui card = Engine::Ui(sign).Size(150, 40).AddRow().Padding({10, 6}).Spacing(6);
  card.Background(theme.background, 14).FitContents(true, true).At({0.5f, 0});
  // Lets touches through to the game behind the card.
  card.Get<Engine::Image>().catchesPointers = false;
  card.AddIcon("lock").color = theme.gold;
  auto& locked = sign.AddComponent<SuckableLocked>();
  locked.group = &card.Get<Engine::OpacityGroup>();
  // Clear at first, besides being inactive, so that it can be faded in.
  locked.group->alpha = 0;
  locked.icon = &card.AddImage(nullptr, {22, 22});
  locked.levelRequired = &card.AddText("");
  locked.levelRequired->SetBold(true);
  // A skill titled "Reach" gives "Reach {0}", with the place for the level left open.
  locked.lockedStringFormat = skill.title + " {0}";
  // Needs the SuckHandler, so AddCatchFeedback must have run on this object.
  object.Require<SuckHandler>().lockedDisplay = &locked;
}

static void BuildNode(SceneObject& object, const char* sprite, float scale) {
  MakeCatchable(object, 0.5f, 0.3f);
  SceneObject& look = AddLook(object);
  AddShadow(look, 1.5f * scale);
  SpriteRenderer& picture = AddPicture(look, sprite, {}, scale);
  AddCatchFeedback(object, picture, 1);
  auto& node = object.AddComponent<ResourceNodeController>();
  node.hpBar = &AddHealthBar(object, 1.25f * scale);
  // Solid, unlike the trigger on the object, and on a child of its own because the object is on
  // the hook's layer. With 0.3 against 0.5 the catching circle reaches out past the wall.
  object.AddChild("Wall").AddComponent<Engine::CircleCollider2D>().radius = 0.3f;
}

// Shared by dropped loot, the crown and the lost ship parts. Callers may change the LootController
// afterwards, as those do that set autoProcessed.
void BuildLoot(SceneObject& object, const std::string& sprite, const std::string& currency, int amount) {
  MakeCatchable(object, 0.25f, 0.15f);
  SceneObject& look = AddLook(object);
  AddShadow(look, 0.6f);
  AddCatchFeedback(object, AddPicture(look, sprite, {}, 0.6f), 0.4f);
  auto& loot = object.AddComponent<LootController>();
  loot.reward = {Assets().Get<Currency>(currency), amount};
  loot.suckDelay = 0.4f;
  const auto pop = std::make_shared<Clip>(0.35f);
  // Grows from a fifth to a bit too large, then settles. It scales the look and not the object, so
  // the catching circle keeps its size, as does the picture's own 0.6 below it.
  pop->Scale("Look", {{0, Vector3::One * 0.2f}, {0.22f, Vector3::One * 1.2f}, {0.35f, Vector3::One}});
  auto popping = std::make_shared<Engine::AnimationController>();
  popping->Add({"Pop", pop});
  object.AddComponent<Engine::StateMachine>(popping);
}

// ---- The ship

// Where it stands, and what shows that something flies up from it.
static std::shared_ptr<const Engine::AnimationController> Beam() {
  const auto rest = std::make_shared<Clip>(0.1f);
  // The same tint as in Send, only clear: blending between the two changes nothing but the
  // opacity.
  rest->Field("Beam", &SpriteRenderer::color, {{0, Color(1, 0.95f, 0.6f, 0)}});
  const auto send = std::make_shared<Clip>(0.9f);
  send->Field("Beam", &SpriteRenderer::color,
              {{0, Color(1, 0.95f, 0.6f, 0)},
               {0.15f, Color(1, 0.95f, 0.6f, 0.75f)},
               {0.9f, Color(1, 0.95f, 0.6f, 0)}});
  auto beam = std::make_shared<Engine::AnimationController>();
  beam->Add({"Rest", rest}).Add({"Send", send});
  // Names no state to come from, only the trigger "send".
  beam->Add({"", "Send", {Engine::AnimationCondition::Triggered("send")}, false, 0});
  // Needs no trigger: once Send has played, the beam goes back to being clear.
  beam->Add({"Send", "Rest", {}, true, 0.1f});
  return beam;
}

namespace {

// Shows on the ship which of her parts have been mended, and celebrates each.
class ShipParts final : public Engine::Component {
 public:
  void OnStart() override {
    const auto world = StateOf<CurrentCatchWorld>()->current();
    // Without a world, a ship or its save the list stays empty, and OnUpdate has nothing to do.
    if (!world || !world->ship || !world->ship->save) return;
    for (const auto& component : world->ship->components) {
      SceneObject& place = Object().AddChild(component->title);
      // Each a little nearer than the ship, and than the last one, but behind who stands before her.
      place.transform.SetLocalPosition({0, 0, -0.0002f * float(_parts.size() + 1)});
      _parts.push_back({component, &place.AddComponent<SpriteRenderer>()});
      place.AddComponent<ClearsPlayer>();
      // Records the present tier too, so parts mended earlier appear without being celebrated
      // again.
      Show(_parts.back());
    }
  }
  void OnUpdate() override {
    for (Part& part : _parts) {
      // Show stores the new tier, so each change is celebrated once.
      if (part.tier == part.component->tier()) continue;
      Show(part);
      Celebrate(part);
    }
  }

 private:
  struct Part {
    std::shared_ptr<ShipComponent> component;
    // Points at a component of a child that this object made.
    Engine::Ref<SpriteRenderer> picture;
    int tier = 0;
  };

  // Each repair has a picture of its name.
  static void Show(Part& part) {
    part.tier = part.component->tier();
    const auto& tiers = part.component->tiers;
    // Tiers count from 1, the list from 0: tier 2 shows tiers[1]. At tier 0 the index is -1, there
    // is no picture, and nothing is drawn.
    part.picture->sprite = HasIndex(tiers, part.tier - 1)
                               ? Assets().Find<Sprite>("catch/" + tiers[size_t(part.tier) - 1].guid)
                               : nullptr;
  }
  void Celebrate(const Part& part) {
    // Finishes a punch still under way; otherwise the new one would start from a swollen scale and
    // could leave the part that size.
    Engine::Tween::CompleteAll(part.picture->Object());
    Engine::Tween::PunchScale(part.picture->Object(), {0.3f, 0.3f, 0}, 0.6f, 4);
    ShowMoment(Moment::Built, GetTransform().Position() + Vector3(0, 1.2f, 0));
    StartRoutine(Tell(part.component->title + " mended!"));
  }
  // Rises above her.
  Engine::Routine Tell(std::string words) {
    // The words are taken by value, because the routine goes on for many frames after the
    // temporary string in Celebrate is gone.
    constexpr float seconds = 2.5f;
    if (_news) _news->Destroy();  // that of a part before
    SceneObject& news = Object().AddChild("News");
    _news = &news;
    // Dark behind light can be read on any ground.
    for (const float depth : {0.035f, 0.0f}) {
      SceneObject& layer = news.AddChild("Words");
      // The dark copy is shifted a little right and down and sorted below the light one, like a
      // shadow.
      layer.transform.SetLocalPosition({depth, -depth, 0});
      auto& text = layer.AddComponent<Engine::WorldText>();
      text.text = words;
      text.size = 0.5f;
      text.style.bold = true;
      text.color = depth > 0 ? Color(0.25f, 0.14f, 0.1f) : Color(1, 0.9f, 0.5f);
      text.sortingOrder = depth > 0 ? 9 : 10;
    }
    news.AddComponent<Lifetime>().lifetime = seconds;
    // A reference of its own, not _news, which may already point to the words of the next part. It
    // turns empty when the object is destroyed, by its Lifetime or by a later call, and that ends
    // the loop.
    const Engine::Ref<SceneObject> rising = &news;
    for (float time = 0; rising; time += Engine::App::Current().clock.DeltaTime()) {
      // Climbs from 2.6 to 3.1 within the 2.5 seconds, so it is at 2.85 halfway.
      rising->transform.SetLocalPosition({0, 2.6f + 0.5f * time / seconds, -0.5f});
      co_await Engine::Wait::Frame();
    }
  }

  std::vector<Part> _parts;
  Engine::Ref<SceneObject> _news;
};

}  // namespace

// Two colliders do different work: the deck is a trigger that notices who comes close, the hull on
// its child is solid and smaller. The pieces made here are handed to CatchBase, which works with
// them from then on.
static void BuildShip(SceneObject& object) {
  auto& ship = object.AddComponent<CatchBase>();
  auto& deck = object.AddComponent<Engine::BoxCollider2D>();
  deck.SetTrigger(true);
  deck.size = {4, 2.4f};
  auto& hull = object.AddChild("Hull").AddComponent<Engine::BoxCollider2D>();
  hull.size = {2.6f, 0.7f};
  hull.center = {0, 0.2f};
  SceneObject& looks = object.AddChild("Looks");
  for (int i = 0; i < ShipLooks; ++i) {
    SceneObject& look = looks.AddChild("Tier");
    // All looks exist from the start, and only the first is active.
    look.SetActive(i == 0);
    AddShadow(look, 3.7f, -2);
    AddPicture(look, "catch/ship-" + std::to_string(i)).Object().AddComponent<ClearsPlayer>();
  }
  ship.tiersRoot = &looks;
  object.AddChild("Parts").AddComponent<ShipParts>();
  ship.respawnPoint = &object.AddChild("Respawn");
  // Below the deck's lower edge at -1.2, so whoever returns here stands outside the trigger.
  ship.respawnPoint->transform.SetLocalPosition({0, -2.1f, 0});

  SceneObject& sender = object.AddChild("Sender");
  SpriteRenderer& beam = AddPicture(sender, "catch/beam", {0, 0.4f, -0.1f}, 1, 2);
  // AddPicture has named it "catch/beam", but the clips from Beam() look for "Beam". Without the
  // new name they would find nothing to colour.
  beam.Object().name = "Beam";
  const auto size = beam.sprite->Size();
  // Makes it 2.6 wide and 5 high. Its pivot is at the foot, so it stands on its place and reaches
  // upwards.
  beam.GetTransform().SetLocalScale({2.6f / size.x, 5 / size.y, 1});
  beam.color = Color::Clear;
  ship.animators = {&sender.AddComponent<Engine::StateMachine>(Beam())};

  SceneObject& upgrade = object.AddChild("Upgrade");
  // Switched off before the particles are added, so they don't play while the ship is being built.
  upgrade.SetActive(false);
  upgrade.transform.SetLocalPosition({0, 1, -1});
  auto& stars = upgrade.AddComponent<Engine::ParticleSystem>();
  stars.loops = false;
  stars.duration = 1;
  stars.rateOverTime = 0;
  // With no steady rate, all 40 stars come at once at the start.
  stars.bursts = {{0, 40}};
  stars.shape = Engine::ParticleShape::Circle;
  stars.startSpeed = {1, 4};
  stars.startSize = {0.2f, 0.5f};
  stars.startColor = {1, 0.85f, 0.35f};
  stars.sprite = Assets().Get<Sprite>("icon/star");
  stars.sortingOrder = 6;
  ship.upgradeParticle = &upgrade;
  ship.coinType = Assets().Get<Currency>("coin");
  ship.dynamicParticlePrefab = CatchTemplate("cargo");
}

static void BuildCargo(SceneObject& object) {
  auto& flight = object.AddComponent<DynamicParticle>();
  auto& picture = object.AddComponent<SpriteRenderer>();
  picture.sortingOrder = 9;
  flight.sprite = &picture;
  flight.timeToTarget = 0.5f;
  flight.size = 0.6f;
  // An arch: 0 at both ends, 1 halfway, with slopes of 4, 0 and -4. That is 4t(1 - t), so a
  // quarter of the way gives 0.75.
  flight.yOffsetEase = Engine::Curve({{0, 0, 0, 4}, {0.5f, 1, 0, 0}, {1, 0, -4, 0}});
  flight.yOffsetModifier = 1.2f;
}

// ---- All

// Light that rises, brightest at its foot and soft all around.
static std::shared_ptr<Engine::Texture> PaintBeam() {
  constexpr int width = 32, height = 64;
  std::vector<Engine::Color32> pixels;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      // aside is 0 in the middle column and nears 1 at the edges; up runs from the foot to the
      // top.
      const float aside = std::abs((float(x) + 0.5f) / width * 2 - 1), up = (float(y) + 0.5f) / height;
      // A smooth fall without a hard rim: 1 in the middle, 0.5 halfway out, 0 at the edge.
      const float soft = (1 - aside) * (1 - aside) * (1 + 2 * aside);
      // The last factor fades the light in over the lowest eighth, so the foot has no sharp edge
      // either. From there it thins out towards the top.
      pixels.push_back(Color(1, 1, 1, soft * (1 - up) * std::min(up * 8, 1.0f)).ToColor32());
    }
  return std::make_shared<Engine::Texture>(width, height, std::move(pixels));
}

// The pivots matter to those who use the shapes: the dot lies centred on its place, the beam
// stands on its foot, and the bar starts at its left edge and so shrinks towards it.
static void DeclareShapes(Engine::AssetStore& assets) {
  const auto declare = [&](const char* name, const std::shared_ptr<Sprite>& painted,
                           const Engine::Vector2& pivot) {
    assets.Declare<Sprite>(name, [&](Sprite& sprite) {
      sprite.texture = painted->texture;
      sprite.rect = painted->rect;
      sprite.pivot = pivot;
    });
  };
  const ToyStamp dot{CircleOutline(32), {}, {0.96f, 0.96f}};
  declare("catch/dot", PaintToyPicture({&dot, 1}), {0.5f, 0.5f});
  declare("catch/beam", std::make_shared<Sprite>(PaintBeam()), {0.5f, 0});
  declare("catch/bar", std::make_shared<Sprite>(std::make_shared<Engine::Texture>(4, 4)), {0, 0.5f});
}

void DeclareCatchThings(Engine::AssetStore& assets) {
  DeclareShapes(assets);
  DeclareCatchSigns(assets);
  const auto declare = [&](const char* name, Engine::Template::Builder builder) {
    assets.Declare<Engine::Template>(name,
                                     [&](Engine::Template& made) { made.builder = std::move(builder); });
  };
  // The name serves three times: "logs" makes the template "Catch logs", the sprite "catch/logs"
  // and the drop table "logs". Everything is captured by value, and the names are literals, so the
  // builder can run long after this function has returned.
  const auto declareNode = [&](const char* name, float health, const char* currency,
                               const char* skill = nullptr, int level = 0) {
    declare((std::string("Catch ") + name).c_str(), [=](SceneObject& object) {
      BuildNode(object, (std::string("catch/") + name).c_str(), 1);
      auto& node = object.Require<ResourceNodeController>();
      node.initialHP = health;
      node.lootTable = Assets().Get<DropTable>(name);
      node.primaryResource = Assets().Get<Currency>(currency);
      // Without a skill the node is open to everybody and gets no sign.
      if (!skill) return;
      node.requiredSkill = Assets().Get<Skill>(skill);
      node.requiredSkillLevel = level;
      // Comes after BuildNode, which adds the SuckHandler the sign is given to. At 1.5 it sits
      // above the health bar at 1.25.
      AddLockSign(object, *node.requiredSkill, 1.5f);
    });
  };
  declareNode("logs", 25, "wood");
  // The only node here that asks for a skill: damagePerSecond at level 2.
  declareNode("scrap", 60, "shipPart", "damagePerSecond", 2);
  declareNode("boulder", 110, "stone");
  declareNode("crystals", 150, "crystal");
  declare("Catch plank", [](SceneObject& object) { BuildLoot(object, "catch/plank", "wood", 1); });
  declare("Catch cog", [](SceneObject& object) { BuildLoot(object, "catch/cog", "shipPart", 1); });
  declare("Catch stone", [](SceneObject& object) { BuildLoot(object, "catch/stone", "stone", 1); });
  declare("Catch shard", [](SceneObject& object) { BuildLoot(object, "catch/shard", "crystal", 1); });
  declare("Catch crown", [](SceneObject& object) {
    BuildLoot(object, "catch/crown", "crown", 1);
    // Set on top of what BuildLoot made, as for the lost parts; the four drops above keep the
    // default.
    object.Require<LootController>().autoProcessed = true;
  });
  declare("Catch cargo", BuildCargo);
  declare("Catch ship", BuildShip);
  DeclareCatchSights(assets);
  DeclareCatchPlayer(assets);
  DeclareCatchCreatures(assets);
  DeclareCatchHeroes(assets);
}

}  // namespace Kelbo::Scenes
