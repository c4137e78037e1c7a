/*
 * Leads one hero of the squad about the world and lets it use its ability. OnCreated fetches the
 * agent and the blackboard, and Init brings the data; until then both updates return at once.
 * OnUpdate starts an ability if none is running and shows its text. OnLateUpdate sets the agent's
 * speed and goal, then turns the sprite by the way gone since the frame before.
 */
#include "Catch/Heroes/HeroController.h"

#include "Catch/AI/CreatureAgent.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Heroes/Abilities/HeroAbilityController.h"
#include "Catch/Heroes/ActiveHeroHandler.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Functions.h"
#include "Engine/Math/Quaternion.h"
#include "Engine/Rendering/WorldText.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

using Engine::Vector3;

void HeroController::OnCreated() {
  _blackboard = StateOf<AIBlackboard>();
  _agent = &Object().Require<CreatureAgent>();
}

void HeroController::Init(const std::shared_ptr<HeroData>& data, int index) {
  _data = data;
  _index = index;
  // Without this the first frame would count the whole way from the origin as a step.
  _lastPosition = GetTransform().Position();
}

void HeroController::OnUpdate() {
  if (!_data) return;
  if (!_activeAbility) TryAbility();
  ShowEffect();
}

void HeroController::TryAbility() {
  const double now = TimeUtility::GetTime();
  // The last use starts at 0, so with a cooldown of 5 the first ability waits until the clock is
  // past 5.
  if (!_data->effectPrefab || now - _lastAbilityActivationTime <= double(_data->cooldown)) return;
  const HeroAbilityController& kind = _data->ability();
  const Engine::Ref<ICatchInteractable> target = kind.targeter->GetTarget();
  if (!target) return;
  // Set only once there is a target: a search in vain costs no cooldown and is repeated in the
  // next frame.
  _lastAbilityActivationTime = now;
  auto& ability =
      _data->effectPrefab->Instantiate<HeroAbilityController>(kind.childToHero ? &Object() : nullptr);
  ability.GetTransform().SetPosition(GetTransform().Position());
  ability.Init(_data, target);
  _activeAbility = &ability;
}

void HeroController::ShowEffect() const {
  if (effectText) effectText->text = _activeAbility ? _activeAbility->EffectText() : "";
}

// Behind the player. Where he stands, water may be there: then on land at his side or before him.
Vector3 HeroController::FindPlace() const {
  const Vector3 behind = _blackboard->heroPositions[size_t(_index)];
  const auto& player = _blackboard->player;
  // While the player walks, the place is taken without a look at the ground.
  if (!player || player->stationaryTime() <= 0) return behind;
  const Vector3 here = player->GetTransform().Position(), way = behind - here;
  // Turns the place about the player at the same distance, the smallest turns first.
  for (const float turn : {0, 45, -45, 90, -90, 135, -135, 180}) {
    const Vector3 place = here + Engine::Quaternion::AngleAxis(turn, Vector3::Forward) * way;
    const auto end = CreatureAgent::FindStraightWay(here, place);
    // A way that ends 0.2 from the place will do, one that ends 0.5 from it will not.
    if (end && (*end - place).XY().Length() < 0.3f) return place;
  }
  return behind;
}

void HeroController::OnLateUpdate() {
  if (!_data) return;
  _agent->speed = _blackboard->heroSpeed;
  _agent->SetDestination(FindPlace());
  ShowMovement();
}

void HeroController::ShowMovement() {
  // Reads the old position and stores the new one in one step, so this may run just once a frame.
  const Vector3 position = GetTransform().Position(), way = position - std::exchange(_lastPosition, position);
  if (heroAnimator) heroAnimator->SetBool("running", !Engine::Approximately(way.Length(), 0));
  // Straight up or down it keeps the side it faced.
  if (!sprite || Engine::Approximately(way.x, 0)) return;
  Vector3 scale = sprite->transform.LocalScale();
  // Only the sign changes: -1.2 becomes 1.2 on the way to the right.
  scale.x = way.x < 0 ? -std::abs(scale.x) : std::abs(scale.x);
  sprite->transform.SetLocalScale(scale);
}

void HeroController::OnDestroyed() {
  // An ability that is no child of the hero would otherwise stay behind.
  if (_activeAbility) _activeAbility->Object().Destroy();
  if (auto* squad = ActiveHeroHandler::Instance()) squad->NotifyDestroyed(*this);
}

}  // namespace Kelbo
