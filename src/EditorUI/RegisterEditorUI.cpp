#include "EditorUI/RegisterEditorUI.h"

#include "Behaviours/InstanceSkin.h"
#include "Editor/EditorFacts.h"
#include "EditorUI/Parameters/ParameterViews.h"
#include "EditorUI/Rules/RegisterRuleEditor.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/IconPicture.h"
#include "Engine/Interface/InterfaceTheme.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/ObjectID.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Entity.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {
namespace {

using Engine::InterfaceTheme;

struct Kind {
  const char* name;
  const char* icon = nullptr;
};

// The likely ones first, on a shelf and among shelves. What no shelf holds is never
// offered, but has a picture where a thing has it.
struct Shelf {
  const char* name;
  Engine::HtmlColor InterfaceTheme::*color;
  std::vector<Kind> kinds;
};

std::vector<Shelf> AbilityShelves() {
  return {
      {"Moves",
       &InterfaceTheme::actionWord,
       {{"Controllable", "user"},
        {"Wander", "map"},
        {"RelativeMovement", "target"},
        {"Dash", "bolt"},
        {"Jump", "up"},
        {"Control", "controller"},
        {"Pushable", "move"},
        {"Movable", "arrow"},
        {"MoveForward", "forward"},
        {"Yoyo", "repeat"},
        {"Rotate", "rotate"},
        {"Navigation", "branch"},
        {"NavigationObstacle", "block"}}},
      {"Health and danger",
       &InterfaceTheme::danger,
       {{"Health", "heart"},
        {"Damager", "warning"},
        {"Healer", "plus"},
        {"Explode", "star"},
        {"ShootProjectile", "send"},
        {"Wield", "bolt"},
        {"Turret", "target"},
        {"HealthTimer", "clock"},
        {"Drown", "down"},
        {"Fall", "download"},
        {"Lifetime", "clock"}}},
      {"Treasures",
       &InterfaceTheme::gold,
       {{"Collectable", "coin"}, {"WeaponMelee", "bolt"}, {"WeaponRanged", "send"}, {"Checkpoint", "flag"}}},
      {"Surprises",
       &InterfaceTheme::flowWord,
       {{"Dialogue", "comment"},
        {"Spawn", "copy"},
        {"SwapEntitiesOnCollision", "refresh"},
        {"SetVisibilityOnCollision", "eye"},
        {"SetActiveAfter", "clock"},
        {"Teleport", "magic"}}},
      {"Another look",
       &InterfaceTheme::thingWord,
       {{"SkinSimple", "block"},
        {"SkinCharacter", "user"},
        {"SkinParticle", "magic"},
        {"SkinSprite", "image"}}},
      {"Looks and sounds",
       &InterfaceTheme::thingWord,
       {{"TrailRenderer", "send"},
        {"Effects", "star"},
        {"Audio", "sound"},
        {"Animation", "people"},
        {"Props", "gift"},
        {"PerAxisOffset", "move"},
        {"PerAxisRotation", "rotate"},
        {"PerAxisScale", "resize"}}},
      {"Game",
       &InterfaceTheme::conditionWord,
       {{"Goal", "trophy"}, {"GameTimer", "clock"}, {"GameEndText", "text"}}},
      {"Touch and words",
       &InterfaceTheme::settingWord,
       {{"Collisions", "target"},
        {"Tags", "tag"},
        {"InstanceMetadata", "clock"},
        {"ExecutionOrder", "list"}}},
  };
}

constexpr Kind Others[] = {{"SkinUI", "image"},
                           {"UIButton", "play"},
                           {"UIIcon", "star"},
                           {"UIText", "text"},
                           {"UINumber", "number"},
                           {"UIHealthBar", "heart"},
                           {"UIGameScore", "coin"},
                           {"UIGameTimer", "clock"},
                           {"UIJoystick", "controller"},
                           {"UIJumpButton", "up"},
                           {"UIAttackButton", "bolt"},
                           {"UIButtonSkin", "paint"},
                           {"UIJoystickControl", "controller"},
                           {"UISprite", "image"},
                           {"UIBar", "heart"},
                           {"UIImageBar", "heart"},
                           {"UIEntityIcon", "image"},
                           {"SkinText", "text"},
                           {"Text", "text"},
                           {"SkinImage", "image"},
                           {"Image", "image"},
                           {"SkinModel", "block"},
                           {"Model", "block"},
                           {"Decor", "star"},
                           {"Obstacle", "block"},
                           {"Powerup", "bolt"},
                           {"Projectile", "send"},
                           {"Portal", "magic"},
                           {"TagPortal", "leave"},
                           {"Player", "crown"},
                           {"NPC", "people"},
                           {"WorldSky", "cloud"},
                           {"WorldLight", "star"},
                           {"WorldAudio", "music"},
                           {"WorldTheme", "paint"},
                           {"WorldHorizon", "image"},
                           {"WorldWalls", "block"},
                           {"CameraConfig", "camera"},
                           {"CameraFollow", "video"},
                           {"World", "world"},
                           {"Game", "trophy"},
                           {"Camera", "camera"},
                           {"WorldFilter", "paint"},
                           {"WorldNavMesh", "branch"},
                           {"WorldSeed", "dice"},
                           {"WorldMetadata", "map"},
                           {"SkinEditor", "hidden"},
                           {"SkinHidden", "pin"},
                           {"UI", "grid"}};

// Without them a thing is no longer what it is.
constexpr const char* Permanent[] = {"World",  "Game",      "Camera", "Player",    "UI",
                                     "SkinUI", "TagPortal", "Portal", "SkinEditor"};

struct EntityShelf {
  const char* name;
  // Things of the world have photos.
  std::vector<Kind> prototypes;
};

// The hero is in every game, and portals come with the map of worlds.
std::vector<EntityShelf> Entities() {
  return {{"Treasures", {{"Coin"}, {"Key"}, {"Flag"}, {"Heart"}, {"Checkpoint"}}},
          {"Who lives there", {{"Slime"}, {"Ghost"}, {"Friend"}}},
          {"To build with",
           {{"Platform"}, {"Crate"}, {"Door"}, {"Spikes"}, {"Ball"}, {"Scenery"}, {"Marker", "pin"}}},
          {"Made by you", {{"Painting"}, {"My model"}, {"Sign", "text"}, {"Picture", "image"}}},
          {"To steer with", {{"Joystick", "controller"}, {"Jump button", "up"}, {"Attack button", "bolt"}}},
          {"To show",
           {{"Health bar", "heart"},
            {"Score", "coin"},
            {"Clock", "clock"},
            {"Number", "number"},
            {"Bar", "bolt"},
            {"Row of pictures", "heart"},
            {"Picture of a thing", "user"},
            {"Screen text", "text"},
            {"Screen painting", "image"}}}};
}

std::shared_ptr<LibraryCategoryID> Category(Engine::AssetStore& assets, const std::string& name) {
  if (auto known = assets.Find<LibraryCategoryID>("shelf/" + name)) return known;
  return assets.Declare<LibraryCategoryID>("shelf/" + name,
                                           [&](LibraryCategoryID& category) { category.displayName = name; });
}

std::shared_ptr<Engine::Sprite> Paint(const Kind& kind, const Engine::Color& color) {
  return Engine::PaintIcon(kind.icon, color, color.WithAlpha(0.16f));
}

void SetIcon(const Engine::AssetStore& assets, const Kind& kind, const Engine::Color& color) {
  if (const auto property = assets.Find<Property>(kind.name)) property->icon = Paint(kind, color);
}

void FillShelves(Engine::AssetStore& assets) {
  for (const Shelf& shelf : AbilityShelves()) {
    const auto category = Category(assets, shelf.name);
    for (const Kind& kind : shelf.kinds) {
      SetIcon(assets, kind, InterfaceTheme::Get().*shelf.color);
      assets.Get<Property>(kind.name)->categoryID = category;
    }
  }
  for (const Kind& kind : Others) SetIcon(assets, kind, InterfaceTheme::Get().settingWord);
  for (const char* name : Permanent) assets.Get<Property>(name)->isPermanent = true;
  for (const EntityShelf& shelf : Entities()) {
    const auto category = Category(assets, shelf.name);
    for (const Kind& kind : shelf.prototypes) {
      const auto prototype = assets.Get<Entity>(kind.name);
      prototype->categoryID = category;
      if (kind.icon) prototype->SetIcon(Paint(kind, InterfaceTheme::Get().thingWord));
    }
  }
  // White letters, and a thing that already has a picture of its own.
  for (const char* name : {"Sign", "Picture"}) assets.Get<Entity>(name)->suppressIconGeneration = true;
  for (const Kind& kind : {Kind{"World", "world"}, Kind{"Game", "trophy"}, Kind{"Camera", "camera"}})
    assets.Get<Entity>(kind.name)->SetIcon(Paint(kind, InterfaceTheme::Get().settingWord));
  // It stands on no shelf, and hidden things are not photographed.
  assets.Get<Entity>("Portal")->SetIcon(Paint({"Portal", "magic"}, InterfaceTheme::Get().thingWord));
  assets.Get<EntitySkinRule>()->icon = Paint({"Colours", "paint"}, InterfaceTheme::Get().thingWord);
}

// What "new rule" copies.
void SetUpRules(Engine::AssetStore& assets) {
  Rule& rule = *assets.Get<RuntimeLibrary>()->rulePrototype;
  rule.handlerName = "New rule";
  rule.description = "Write yourself what happens, word by word.";
  rule.icon = Engine::PaintIcon("edit", InterfaceTheme::Get().onAccent, InterfaceTheme::Get().accent);
  rule.categoryID = Category(assets, "Your own rules");
}

void SetViews(Engine::AssetStore& assets) {
  const auto views = assets.Get<ParameterViews>();
  assets.Get<PropertyExecutionOrder>()->order.Type().uiPrefab = views->ExecutionOrder();
  for (const auto& property : assets.All<Property>())
    for (const auto& type : property->ParameterTypes()) {
      const auto isThe = [&](const char* key) {
        return type->guid == RuntimeBase::DeriveGuid(property->guid, key);
      };
      // What one has to get to must notice a touch.
      if (isThe("reachTarget")) type->uiPrefab = views->Touchables();
      if (!std::dynamic_pointer_cast<StringParameterType>(type)) continue;
      if (isThe("iconGuid")) type->uiPrefab = views->Icons();
      if (isThe("sprite")) type->uiPrefab = views->Sprites();
      if (isThe("anim")) type->uiPrefab = views->SpriteAnimations();
    }
}

// Abilities are about what has a body: nobody can chase a button. Somebody who has lost his
// looks still has one.
void LimitChoices(Engine::AssetStore& assets) {
  std::vector<Engine::Ref<Property>> bodies;
  for (const auto& skin : assets.All<SkinProperty>()) bodies.emplace_back(skin.get());
  for (const auto& property : assets.All<Property>())
    for (const auto& type : property->ParameterTypes())
      if (auto* choice = dynamic_cast<EntityFilter*>(type.get())) choice->includeProperties = bodies;
}

}  // namespace

void RegisterEditorUI(Engine::AssetStore& assets) {
  if (assets.Find<LibraryCategoryID>("shelf/Moves")) return;
  FillShelves(assets);
  SetUpRules(assets);
  SetViews(assets);
  LimitChoices(assets);
  RegisterRuleEditor(assets);
}

}  // namespace Kelbo
