#include "Behaviours/Prototypes.h"

#include "Behaviours/EntitySettings.h"
#include "Content/Content.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Text/Strings.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/Entity.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"

namespace Kelbo {
namespace {

using namespace EntitySettings;

struct Prototype {
  const char* name;
  const char* kinds;  // in the order in which the editor lists them
  Settings settings;
};

constexpr const char* Walker = "SkinCharacter Collisions Audio Effects Animation Controllable ";
constexpr const char* ElementKinds = "UI SkinUI ";
constexpr const char* Thing = "SkinSimple Collisions Audio Effects ";

Settings Look(std::string_view model, bool isGhost = false) {
  return {{"SkinSimple.skinData", ModelSkin(model)}, {"Collisions.isTrigger", isGhost}};
}

// Where an element of the screen stands, from its corner.
Settings Element(std::string_view look, std::string_view anchor, float x, float y) {
  return {{"SkinUI.skinKey", look}, {"SkinUI.anchor", anchor}, {"SkinUI.anchoredPosition", Vector(x, y)}};
}

struct Family {
  std::string common;
  std::vector<Prototype> prototypes;
};

std::vector<Family> Things() {
  return {
      {Walker,
       {{"Hero",
         "Player Control Jump Health Fall Props",
         {{"SkinCharacter.skinData", CharacterSkin("hero-blue")}, {"Health.healthPoints", 3}}},
        {"Slime",
         "NPC Wander RelativeMovement Damager Health Fall",
         {{"SkinCharacter.skinData", CharacterSkin("slime")}, {"Wander.style", "Random"}}},
        {"Ghost",
         "NPC RelativeMovement Damager Health",
         {{"SkinCharacter.skinData", CharacterSkin("ghost")}, {"RelativeMovement.distance", 50}}},
        {"Friend", "NPC Dialogue", {{"SkinCharacter.skinData", CharacterSkin("wizard")}}}}},
      {Thing,
       {{"Portal", "TagPortal Portal", Look("portal", true)},
        {"Coin", "Collectable", Look("coin", true)},
        {"Key", "Collectable", Look("key", true) + Settings{{"Collectable.sound", "Key"}}},
        {"Flag", "Decor", Look("flag", true)},  // the goal of its game
        {"Heart", "Powerup Healer", Look("heart", true)},
        {"Spikes", "Obstacle Damager", Look("spikes", true)},
        {"Door", "SetActiveAfter NavigationObstacle",
         Look("door") + Settings{{"SetActiveAfter.shouldSetActive", false}}},
        {"Checkpoint", "Checkpoint", Look("lamp", true)},
        {"Platform", "Movable Yoyo", Look("platform")},
        {"Crate", "Pushable NavigationObstacle", Look("crate")},
        // What cannons and blasters shoot.
        {"Ball", "Projectile Movable MoveForward Damager Explode Lifetime",
         Look("cannonball", true) + Settings{{"MoveForward.speed", 8}, {"Lifetime.time", 4}}}}},
      {"SkinSprite ", {{"Painting", "Collisions Audio Effects Decor", {}}}},
      {"SkinSimple Collisions ", {{"Scenery", "Decor", {{"SkinSimple.skinData", ModelSkin("tree-round")}}}}},
      {"Decor Collisions ",
       {{"My model", "SkinModel Model", {}},
        {"Sign", "SkinText Text", {{"Text.text", "Hello!"}}},
        {"Picture", "SkinImage Image", {}}}},
      {"", {{"Marker", "SkinHidden", {{"SkinHidden.text", "Marker"}}}}},
  };
}

std::vector<Family> Settled() {
  return {{"",
           {{"Game", "Game", {}},
            {"World",
             "World WorldSky WorldLight WorldHorizon WorldWalls WorldAudio WorldFilter WorldNavMesh "
             "WorldTheme WorldMetadata",
             {}},
            {"Camera", "Camera CameraConfig CameraFollow", {}}}}};
}

// Every new game gets these.
std::vector<Family> Controls() {
  return {{ElementKinds,
           {{"Joystick", "UIJoystick UIJoystickControl", Element("joystick", "BottomLeft", 24, 24)},
            {"Jump button", "UIButton UIButtonSkin UIJumpButton UIIcon",
             Element("button", "BottomRight", -36, 44) + Settings{{"UIIcon.iconGuid", Icon("jump")}}},
            {"Health bar", "UIHealthBar UIIcon",
             Element("bar", "TopLeft", 14, -14) + Settings{{"UIIcon.iconGuid", Icon("heart")}}}}}};
}

std::vector<Family> Displays() {
  return {
      {ElementKinds,
       {{"Score", "UIGameScore UIIcon",
         Element("counter", "Top", 0, -12) + Settings{{"UIIcon.iconGuid", Icon("coin")}}},
        {"Clock", "UIGameTimer UIIcon",
         Element("counter", "Top", 0, -12) + Settings{{"UIIcon.iconGuid", Icon("clock")}}},
        {"Number", "UINumber UIIcon",
         Element("counter", "Top", 0, -12) + Settings{{"UIIcon.iconGuid", Icon("star")}}},
        {"Attack button", "UIButton UIButtonSkin UIAttackButton UIIcon",
         Element("button", "BottomRight", -36, 140) + Settings{{"UIIcon.iconGuid", Icon("sword")}}},
        {"Bar", "UIBar UIIcon", Element("bar", "Top", 0, -60) + Settings{{"UIIcon.iconGuid", Icon("flame")}}},
        {"Row of pictures", "UIImageBar", Element("grid", "Top", 0, -60)},
        {"Picture of a thing", "UIEntityIcon", Element("icon", "Top", 0, -60)},
        {"Screen painting", "UISprite", Element("sprite", "Top", 0, -60)},
        {"Screen text", "UIText", Element("text", "Top", 0, -60) + Settings{{"UIText.text", "Hello!"}}}}}};
}

// The first two have GUIDs that copies of worlds know.
std::string GuidOf(std::string_view name) {
  if (name == "World") return std::string(SaveManager::VoxelWorldEntityGuid);
  if (name == "Camera") return std::string(SaveManager::VoxelCameraEntityGuid);
  return ContentGuid("prototype/" + std::string(name));
}

void Declare(Engine::AssetStore& assets, const std::vector<Family>& families,
             std::vector<std::shared_ptr<Entity>>& list) {
  for (const Family& family : families)
    for (const Prototype& prototype : family.prototypes)
      list.push_back(assets.Declare<Entity>(prototype.name, [&](Entity& entity) {
        entity.guid = GuidOf(prototype.name);
        entity.entityName = prototype.name;
        for (const std::string& kind : Engine::Split(family.common + prototype.kinds, " "))
          entity.AddProperty(FindKind(kind));
        Apply(prototype.settings, entity);
      }));
}

// Whom they are about, so that what is fresh from the library works at once. Copies in
// a game mean the game's own hero.
constexpr struct {
  const char *prototype, *setting, *target;
} Targets[] = {
    {"Camera", "CameraFollow.followTarget", "Hero"},
    {"Joystick", "UIJoystickControl.controlTargetTypes", "Hero"},
    {"Jump button", "UIJumpButton.targetEntities", "Hero"},
    {"Attack button", "UIAttackButton.targetEntity", "Hero"},
    {"Health bar", "UIHealthBar.targetEntity", "Hero"},
    {"Spikes", "Damager.canDamage", "Hero"},
    {"Ball", "Damager.canDamage", "Hero"},
    {"Ball", "Damager.canDamage", "Slime"},
    {"Ball", "Damager.canDamage", "Ghost"},
    {"Slime", "Damager.canDamage", "Hero"},
    {"Slime", "RelativeMovement.entity", "Hero"},
    {"Ghost", "Damager.canDamage", "Hero"},
    {"Ghost", "RelativeMovement.entity", "Hero"},
    {"Checkpoint", "Checkpoint.trigger", "Hero"},
    {"Picture", "Image.entity", "Hero"},
    {"Row of pictures", "UIImageBar.entity", "Hero"},
    {"Picture of a thing", "UIEntityIcon.entity", "Hero"},
    // Opens when the hero touches it and has the key.
    {"Door", "SetActiveAfter.reachTarget", "Door"},
    {"Door", "SetActiveAfter.collectTargets", "Key"},
};

// Whom abilities are about until somebody else is chosen.
constexpr struct {
  const char *setting, *target;
} Usual[] = {
    {"RelativeMovement.entity", "Hero"},
    {"Dash.targetEntity", "Hero"},
    {"Damager.canDamage", "Hero"},
    {"Checkpoint.trigger", "Hero"},
    {"Teleport.entityToTeleport", "Hero"},
    {"SwapEntitiesOnCollision.collideWithEntity", "Hero"},
    {"SetVisibilityOnCollision.collideWithEntity", "Hero"},
    {"Spawn.entity", "Coin"},
    {"Turret.projectile", "Ball"},
    {"WeaponRanged.projectile", "Ball"},
};

void SetUsualTargets(const Engine::AssetStore& assets) {
  for (const auto& each : Usual) {
    const Engine::Ref<Entity> target = assets.Get<Entity>(each.target).get();
    const auto type = FindType(each.setting);
    if (const auto one = std::dynamic_pointer_cast<EntityParameterType>(type))
      one->defaultValue = target;
    else
      std::dynamic_pointer_cast<EntityListParameterType>(type)->defaultValue =
          std::make_shared<EntityList>(std::vector{target});
  }
}

void SetTargets(const Engine::AssetStore& assets) {
  for (const auto& each : Targets) {
    const Engine::Ref<Entity> target = assets.Get<Entity>(each.target).get();
    const auto kind =
        FindKind(std::string_view(each.setting).substr(0, std::string_view(each.setting).find('.')));
    IParameter& value =
        *assets.Get<Entity>(each.prototype)->GetPropertyState(*kind)->GetParameter(*FindType(each.setting));
    if (value.Type()->GetInternalType() != Engine::Class::Of<EntityList>()) {
      value.SetValue(RuleValue(target));
      continue;
    }
    auto targets = value.Get<std::shared_ptr<EntityList>>()->items;
    targets.push_back(target);
    value.SetValue(RuleValue(std::make_shared<EntityList>(std::move(targets))));
  }
}

}  // namespace

void RegisterPrototypes(Engine::AssetStore& assets) {
  RuntimeLibrary& library = *assets.Get<RuntimeLibrary>();
  Declare(assets, Things(), library.prototypes);
  Declare(assets, Settled(), library.prototypes);
  Declare(assets, Displays(), library.prototypes);
  Declare(assets, Controls(), library.defaultUIPrototypes);
  SetTargets(assets);
  SetUsualTargets(assets);
  library.defaultWorldPrototypes = {assets.Get<Entity>("Game"), assets.Get<Entity>("Hero")};
}

}  // namespace Kelbo
