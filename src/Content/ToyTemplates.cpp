/*
 * Turns descriptions of effects, models and characters into builders, functions that fill an empty
 * scene object with children and components. The model and character builders keep their meshes
 * and materials behind a pointer that starts null: the first call fills it and later calls reuse
 * it. Within a call the order counts, because eyes, slots and hands are hung on joints found by
 * path, and an aura must be built before its particle systems can be gathered. Effects share no
 * such parts, and set up their particle systems from the description on each call.
 */
#include "Content/ToyTemplates.h"

#include "Content/CharacterAnimation.h"
#include "Content/InstancePropSlot.h"
#include "Content/SimpleSkinController.h"
#include "Content/ToyMoves.h"
#include "Engine/Animation/ClipPlayer.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Foundation/RuntimeBase.h"
#include "Runtime/CameraManager.h"

namespace Kelbo {

using Engine::Color;
using Engine::Material;
using Engine::SceneObject;
using Engine::Vector3;

namespace {

// ---- Effects ----

Engine::Gradient ColorsOf(const ToySparks& kind) {
  std::vector<Engine::Gradient::ColorKey> colors;
  // Spreads the colours evenly over a life: three get the times 0, 0.5 and 1. A single colour sits
  // at 0, which also avoids dividing by zero.
  for (size_t i = 0; i < kind.colors.size(); ++i)
    colors.push_back(
        {ToyColor(kind.colors[i]), kind.colors.size() > 1 ? float(i) / float(kind.colors.size() - 1) : 0});
  // Opacity holds until 0.6 of the life and then fades to nothing, so that sparks do not vanish at
  // once.
  return Engine::Gradient(std::move(colors), {{kind.opacity, 0}, {kind.opacity, 0.6f}, {0, 1}});
}

Engine::Curve GrowthOf(ToySparks::Growth growth) {
  switch (growth) {
    case ToySparks::Growth::Shrink:
      // Pops up, then slowly goes.
      return Engine::Curve({{0, 0.3f, 0, 6}, {0.18f, 1, 0, 0}, {1, 0.15f, -1.4f, 0}});
    case ToySparks::Growth::Grow:
      // Starts at about a third of the full size and reaches all of it only at the end of the
      // life.
      return Engine::Curve({{0, 0.35f, 0, 1.6f}, {1, 1, 0.2f, 0}});
    default:
      return {};
  }
}

// So that a small screen shows them well.
constexpr float Larger = 1.3f;

void SetUp(Engine::ParticleSystem& system, const ToySparks& kind, bool loops, const FindSprite& findSprite) {
  system.loops = loops;
  // An effect that plays once lasts as long as its flow, but at least 0.05, so that the duration
  // is never zero.
  system.duration = loops ? 1 : std::max(kind.flow, 0.05f);
  // A loop has no burst, so without a rate of its own it takes the count as its rate: a count of
  // 12 gives a rate of 12. An effect that plays once keeps a rate of 0 and then has only its
  // burst.
  system.rateOverTime = loops && kind.rate == 0 ? float(kind.count) : kind.rate;
  if (!loops) system.bursts = {{0, kind.count}};
  // A burst starts before its effect is put into its place and has to come along;
  // what glows all the time leaves a trail.
  system.space = loops ? Engine::ParticleSpace::World : Engine::ParticleSpace::Local;
  system.startLifetime = kind.life;
  system.startSpeed = kind.speed;
  // Both ends grow by the same factor, so the spread keeps its proportions: 0.1 to 0.2 becomes
  // 0.13 to 0.26.
  system.startSize = {kind.size.min * Larger, kind.size.max * Larger};
  // Sparks may turn either way: a spin of 90 gives a range from -90 to 90.
  system.startSpin = {-kind.spin, kind.spin};
  if (kind.spin > 0) system.startRotation = {-40, 40};
  system.gravity = kind.gravity;
  system.drag = kind.drag;
  system.shape = kind.shape;
  system.radius = kind.radius;
  system.angle = kind.angle;
  system.colorOverLife = ColorsOf(kind);
  system.sizeOverLife = GrowthOf(kind.growth);
  // A kind without a picture gets no sprite, and the finder is not asked for one.
  system.sprite = kind.picture.empty() ? nullptr : findSprite(kind.picture);
}

// ---- Models ----

// How a part of a model can look: as it came, or in a colour of the player's.
std::vector<SubmeshMaterial> MakeChoices(const std::string& partGuid, std::shared_ptr<Material> original,
                                         const FindSprite& findSprite) {
  // Read before the list below moves `original` away in its first entry; the later entries could
  // no longer ask it for its colour.
  const Color color = original->color;
  // The first choice is the same material object that the renderer starts with, and it offers no
  // colours. The other two are new materials that begin with the original colour and list it as
  // one that can be changed. The fixed words go into the guids, so another word means another
  // guid.
  return {{"Original",
           RuntimeBase::DeriveGuid(partGuid, "original"),
           std::move(original),
           findSprite("star"),
           {}},
          {"Painted",
           RuntimeBase::DeriveGuid(partGuid, "painted"),
           std::make_shared<Material>(color),
           findSprite("drop"),
           {color}},
          {"Glowing",
           RuntimeBase::DeriveGuid(partGuid, "glowing"),
           std::make_shared<Material>(color, Engine::Shader::Unlit),
           findSprite("bolt"),
           {color}}};
}

std::shared_ptr<const Engine::Clip> MakeTreasureClip() {
  auto clip = std::make_shared<Engine::Clip>(3, true);
  // One full turn at an even speed, and two hops of 0.1 with their tops at 0.75 and 2.25. The last
  // pose equals the first, so a repeat does not jump.
  clip->Rotation("Shape", {{0, {0, 0, 0}}, {3, {0, 360, 0}}}, Engine::Ease::Linear)
      .Position("Shape", {{0, {}}, {0.75f, {0, 0.1f, 0}}, {1.5f, {}}, {2.25f, {0, 0.1f, 0}}, {3, {}}});
  return clip;
}

// What all copies of a model share.
struct ModelParts {
  // Has to stay the first member: the constructor compares the number of materials with the
  // submeshes of this mesh.
  std::shared_ptr<Engine::Mesh> mesh;
  // In the order of the paints, so that an index here is also the index of a submesh.
  std::vector<std::shared_ptr<Material>> materials;
  // What a player can recolour, one entry for each paint. A white material added at the end has no
  // entry here.
  std::shared_ptr<const std::vector<Submesh>> submeshes;
  std::shared_ptr<const Engine::Clip> clip;  // or none

  ModelParts(const ToyModel& model, const std::string& guid, const FindSprite& findSprite)
      : mesh(BuildToyMesh(model.shapes, model.paints)) {
    std::vector<Submesh> parts;
    for (const ToyPaint& paint : model.paints) {
      materials.push_back(std::make_shared<Material>(ToyColor(paint.color)));
      const std::string partGuid = RuntimeBase::DeriveGuid(guid, paint.name);
      // The size is read before the new part goes in, so it is the part's own index: 0 for the
      // first paint, 1 for the second.
      parts.push_back(
          {paint.name, partGuid, int(parts.size()), MakeChoices(partGuid, materials.back(), findSprite)});
    }
    // Covers a mesh with a submesh beyond its paints: with two paints and three submeshes, the
    // third one is white.
    if (materials.size() < mesh->subMeshes.size())
      materials.push_back(std::make_shared<Material>(Color::White));
    submeshes = std::make_shared<std::vector<Submesh>>(std::move(parts));
    if (model.isTreasure) clip = MakeTreasureClip();
  }
};

void AddCollider(SceneObject& object, const ToyModel& model, const Engine::Bounds& bounds) {
  if (model.touch == ToyModel::Touch::Ball) {
    auto& ball = object.AddComponent<Engine::SphereCollider>();
    ball.SetCenter(bounds.center);
    // The larger of half the width and half the height; the depth does not count. Extents of 0.4
    // and 0.6 give a radius of 0.6.
    ball.SetRadius(std::max(bounds.extents.x, bounds.extents.y));
    // Balls are done here, so the rules below for treasures and soft things hold for boxes only.
    return;
  }
  auto& box = object.AddComponent<Engine::BoxCollider>();
  constexpr float trunk = 0.5f;
  const bool isTrunk = model.touch == ToyModel::Touch::Trunk;
  // A trunk keeps the height of the whole model but stands on its axis with a narrow base, so that
  // a wide top does not keep anyone away.
  box.SetCenter(isTrunk ? Vector3(0, bounds.center.y, 0) : bounds.center);
  Vector3 size = bounds.Size();
  if (isTrunk) size.x = size.z = trunk;
  // They turn, and whoever runs almost over one has it.
  constexpr float reach = 0.8f;
  // The base becomes a square: 0.3 by 0.5 grows to 0.8 by 0.8, and 1.2 by 0.5 to 1.2 by 1.2. The
  // height stays.
  if (model.isTreasure) size.x = size.z = std::max({size.x, size.z, reach});
  box.SetSize(size);
  box.SetTrigger(model.touch == ToyModel::Touch::Soft);
}

// ---- Characters ----

SceneObject& AddJoint(SceneObject& character, const ToyJoint& joint) {
  // "Rig/Body/Head" gives the parent "Rig/Body" and the name "Head". The parent must exist
  // already, so joints are listed after the ones they hang on.
  const size_t slash = joint.path.rfind('/');
  SceneObject* parent =
      slash == std::string::npos ? &character : character.FindChild(joint.path.substr(0, slash));
  // Without a slash, npos + 1 wraps around to 0 and the whole path is the name.
  SceneObject& object = parent->AddChild(joint.path.substr(slash + 1));
  object.transform.SetLocalPosition(joint.at);
  return object;
}

// Place and angles are relative to the joint, so the slot follows the joint's moves.
InstancePropSlot& AddSlot(SceneObject& joint, PropSlotType type, Vector3 place, Vector3 angles) {
  SceneObject& object = joint.AddChild("Slot");
  object.transform.SetLocalPosition(place);
  object.transform.SetLocalEuler(angles);
  auto& slot = object.AddComponent<InstancePropSlot>();
  slot.type = type;
  return slot;
}

// Hands hold a thing by its handle, so that it points forward and up.
InstancePropSlot& AddHand(SceneObject& character, const char* arm, PropSlotType type) {
  constexpr float Size = 0.8f, Handle = 0.17f;
  const Vector3 angles(45, 0, 0);
  // Moves the slot back along its own tilted axis, so that the point 0.17 up the prop lands on
  // HandPlace. Scaled, that is 0.136, which at 45 degrees puts the slot about 0.096 lower and
  // 0.096 further back.
  auto& slot = AddSlot(*character.FindChild(arm), type,
                       HandPlace - Engine::Quaternion::Euler(angles) * Vector3(0, Handle * Size, 0), angles);
  slot.GetTransform().SetLocalScale(Vector3::One * Size);
  return slot;
}

// For a camera. Not in the rig, whose moves would shake it, nor so far in front that it sees through walls.
void AddEyes(SceneObject& character) {
  SceneObject& eyes = character.AddChild("Eyes");
  const Vector3 place = character.FindChild("Rig/Body/Head/Eyes")->transform.Position();
  // Takes only the height of the eyes in the rig, measured in the character's own space, so its
  // scale does not count twice.
  eyes.transform.SetLocalPosition({0, character.transform.InverseTransformPoint(place).y, 0});
  eyes.AddComponent<CharacterCameraTarget>().cameraTarget = &eyes;
}

void AddAnimation(SceneObject& object, const ToyMoves& moves) {
  using Layer = CharacterAnimation::Layer;
  object.AddComponent<Engine::ClipPlayer>();
  auto& animation = object.AddComponent<CharacterAnimation>();
  animation.clipIdle = moves.Get("Idle");
  animation.clipWalk = moves.Get("Walk");
  animation.clipRun = moves.Get("Run");
  animation.clipFall = moves.Get("Fall");
  animation.upperBody = moves.upperBody;
  // Attack and Shoot use the upper body's layer, so that the legs can go on walking; the other
  // moves do not.
  animation.overrides = {{AnimationClipType::MeleeAttack, moves.Get("Attack"), 1, Layer::UpperBody},
                         {AnimationClipType::Shoot, moves.Get("Shoot"), 1, Layer::UpperBody},
                         {AnimationClipType::PlantExplosive, moves.Get("Plant"), 1, Layer::Default},
                         {AnimationClipType::Jump, moves.Get("Jump"), 1, Layer::Default},
                         {AnimationClipType::Land, moves.Get("Land"), 1, Layer::Default}};
}

}  // namespace

Engine::Template::Builder BuildEffect(ToyEffect effect, FindSprite findSprite) {
  // The builder runs long after this call has returned, so it owns its description and finder.
  return [effect = std::move(effect), findSprite = std::move(findSprite)](SceneObject& object) {
    SceneObject& sparks = object.AddChild("Sparks");
    sparks.transform.SetLocalEuler({-90, 0, 0});  // they fly forward, which is now up
    for (const ToySparks& kind : effect.sparks)
      SetUp(sparks.AddComponent<Engine::ParticleSystem>(), kind, effect.loops, findSprite);
  };
}

Engine::Template::Builder BuildModel(ToyModel model, std::string guid, Engine::Template::Builder aura,
                                     FindSprite findSprite) {
  // `parts` belongs to this closure. A copy of the builder taken before its first call makes parts
  // of its own; one taken later shares them.
  return [=, parts = std::shared_ptr<ModelParts>()](SceneObject& object) mutable {
    if (!parts) parts = std::make_shared<ModelParts>(model, guid, findSprite);
    // The treasure clip finds this child by its name, so the two have to agree.
    SceneObject& shape = object.AddChild("Shape");
    auto& renderer = shape.AddComponent<Engine::MeshRenderer>();
    renderer.mesh = parts->mesh;
    renderer.materials = parts->materials;
    auto& controller = object.AddComponent<SimpleSkinController>();
    controller.submeshes = parts->submeshes;
    controller.renderer = &renderer;
    // On the parent and not on the shape, so the collider stays still while a treasure turns and
    // hops.
    AddCollider(object, model, parts->mesh->GetBounds());
    if (parts->clip) object.AddComponent<Engine::ClipPlayer>().Play(parts->clip);
    if (!aura) return;
    SceneObject& glow = object.AddChild("Aura");
    glow.transform.SetLocalPosition({0, model.auraHeight, 0});
    // Fills the child first, because the loop below collects the particle systems that this makes.
    aura(glow);
    auto& colors = object.AddComponent<ParticleColorController>();
    for (auto* system : glow.AllInChildren<Engine::ParticleSystem>(true))
      colors.particleSystems.emplace_back(system);
  };
}

Engine::Template::Builder BuildCharacter(ToyCharacter character, std::shared_ptr<const ToyMoves> moves) {
  struct Parts {
    std::vector<std::shared_ptr<Engine::Mesh>> meshes;  // one for each joint, or none
    // One plain white for all joints, so their colours have to come from the painted meshes.
    std::shared_ptr<Material> material = std::make_shared<Material>(Color::White);
  };
  return [=, parts = std::shared_ptr<Parts>()](SceneObject& object) mutable {
    if (!parts) {
      parts = std::make_shared<Parts>();
      // Joints without shapes get a null, which keeps each mesh at the index of its joint.
      for (const ToyJoint& joint : character.joints)
        parts->meshes.push_back(joint.shapes.empty() ? nullptr
                                                     : BuildPaintedMesh(joint.shapes, character.paints));
    }
    for (size_t i = 0; i < character.joints.size(); ++i) {
      SceneObject& joint = AddJoint(object, character.joints[i]);
      // A joint without a mesh is still needed as a place that others hang on or look up.
      if (!parts->meshes[i]) continue;
      auto& renderer = joint.AddComponent<Engine::MeshRenderer>();
      renderer.mesh = parts->meshes[i];
      renderer.materials = {parts->material};
    }
    object.transform.SetLocalScale(Vector3::One * character.scale);
    // A height of 0 means neither eyes nor a body to bump into. With a height, the rig must have
    // the joint "Rig/Body/Head/Eyes".
    if (character.height > 0) {
      AddEyes(object);
      auto& body = object.AddComponent<Engine::CapsuleCollider>();
      body.SetRadius(character.radius);
      body.SetHeight(character.height);
      // Half the height up, so that the capsule stands on the origin: a height of 1.6 puts its
      // centre at 0.8.
      body.SetCenter({0, character.height / 2, 0});
    }
    AddAnimation(object, *moves);
    AddSlot(*object.FindChild("Rig/Body/Head"), PropSlotType::DebugProp2, {0, 0.78f, 0}, {});
    // Characters without a right arm hold nothing. One that has it must have the left arm too,
    // since that is not checked.
    if (!object.FindChild("Rig/Body/ArmR")) return;
    auto& hand = AddHand(object, "Rig/Body/ArmR", PropSlotType::WeaponMelee);
    AddHand(object, "Rig/Body/ArmL", PropSlotType::DebugProp1);
    if (!character.heldModel.empty()) hand.LoadProp("model/" + character.heldModel);
  };
}

}  // namespace Kelbo
