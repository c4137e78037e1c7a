#include "Behaviours/InstanceCollisions.h"
#include "RuleSystem/Tags.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

using Phase = InstanceCollisions::Phase;

}  // namespace

void RegisterCollisionTokens(Vocabulary& words) {
  words.Category("Touching");
  const auto isWith = [](Phase phase) {
    return [phase](const InstanceCollisions& own, const Entity& entity) {
      return own.GetCollided(entity, phase) != nullptr;
    };
  };
  const auto isWithTagged = [](Phase phase) {
    return [phase](const InstanceCollisions& own, const Tags& tags) {
      return own.GetCollided(tags, phase) != nullptr;
    };
  };
  words.Function({"97987791-e055-4d82-8620-61d734854fb9", "HasCollidedFunction", "has touched anything"},
                 [](const InstanceCollisions& own) { return own.HasCollided(); });
  words.Function({"104ae637-3dbc-4fe9-9b50-8bf43347dcfc", "HasCollidedWithFunction", "has touched"},
                 isWith(Phase::Enter));
  words.Function({"486605e4-515c-423a-9672-76ac8e4855b2", "HasCollidedWithTagFunction", "has touched tag"},
                 isWithTagged(Phase::Enter));
  words.Function(
      {"a8d9fea3-3de1-47d8-bc53-92e7bf714a6b", "HasCollidedWithTerrainFunction", "has touched the ground"},
      [](const InstanceCollisions& own) { return own.HasCollidedWithTerrain(); });
  words
      .Function({"d3275941-5699-459a-ab64-a1f4b38c4e93", "GetCollidedFunction", "touched"},
                [](const InstanceCollisions& own, const Entity& entity) {
                  return Engine::Ref<Instance>(own.GetCollided(entity));
                })
      .OfEntity(1);
  words.Function({"4dbecdd1-728a-455a-b954-fc48b6e8b099", "GetCollidedTagFunction", "touched tag"},
                 [](const InstanceCollisions& own, const Tags& tags) {
                   return Engine::Ref<Instance>(own.GetCollided(tags));
                 });
  words.Function({"4841939e-957b-4920-8e77-7877f126bbf9", "IsCollidingWithFunction", "is touching"},
                 isWith(Phase::Stay));
  words.Function({"07068607-01e6-475e-b941-b8dd8fd56c32", "IsCollidingWithTagFunction", "is touching tag"},
                 isWithTagged(Phase::Stay));
  words.Function({"2464323c-cf1d-4310-b21f-85775c7d37ac", "HasStoppedCollidingWithFunction", "has left"},
                 isWith(Phase::Exit));
  words.Function(
      {"96b49a05-2d4f-430a-8aad-de82a68f4bf0", "HasStoppedCollidingWithTagFunction", "has left tag"},
      isWithTagged(Phase::Exit));
  words.Function(
      {"939ea70b-3b5b-4b90-bde8-d94420b4e6a9", "IsOverlappingPointFunction", "covers point"},
      [](const InstanceCollisions& own, Engine::Vector3 point) { return own.IsOverlappingPoint(point); });
}

}  // namespace Kelbo
