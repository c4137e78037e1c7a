#include "Catch/Quests/WaySign.h"

#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Chests/LootController.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/CurrentQuests.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Quests/QuestPlaces.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Ship/CatchBase.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;

WaySign* WaySign::Instance() { return Engine::App::Current().scenes.FindFirst<WaySign>(); }

void WaySign::OnCreated() {
  _blackboard = StateOf<AIBlackboard>();
  _guide = &Object().AddComponent<Engine::NavigationAgent>();
}

Engine::SceneObject* WaySign::FindWanted(ICatchQuests& quests) {
  Engine::SceneObject* place = quests.GetGoal();
  const auto* next = place ? place->GetComponent<EnemyController>() : nullptr;
  const auto* known = _creature ? _creature->GetComponent<EnemyController>() : nullptr;
  const Vector3 position = _blackboard->player->transform().Position();
  const auto distance = [&](const EnemyController* creature) {
    return Vector3::Distance(creature->GetTransform().Position(), position);
  };
  // Of several kinds one may be complete already.
  const bool isWanted =
      next && known && (known->data == next->data || quests.GetRemainingRequirements().empty());
  const bool isSame = isWanted && _quest == quests.currentQuest() && known->state() == ObjectState::Active &&
                      distance(known) < distance(next) * 1.5f + 1.5f;
  if (!isSame) _creature = next ? place : nullptr;
  _quest = quests.currentQuest();
  return _creature ? _creature.Get() : place;
}

// Who waits for something in the hold; null if nobody does.
static Engine::SceneObject* FindHost(const ICatchQuests& quests, const PlayerController& player) {
  const auto isCarried = [&](const GuidValuePair& wanted) {
    return wanted.value > 0 && player.currentCargo().Contains(wanted.guid);
  };
  return std::ranges::any_of(quests.GetRemainingRequirements(), isCarried) ? quests.GetPreviewTransform()
                                                                           : nullptr;
}

// The ship takes guests also from whoever only passes by: their way bends at a corner of her ground.
static Vector3 PassShip(const Vector3& from, const Vector3& goal) {
  const auto* ship = CatchBase::Instance();
  if (!ship) return goal;
  constexpr float near = 0.33f, corner = 1, arrival = 0.7f;
  const std::vector<Engine::Rect> ground = ship->Ground();
  const auto isFree = [&](const Vector3& to) {
    constexpr int steps = 40;
    for (int i = 1; i < steps; ++i)
      for (const Engine::Rect& part : ground) {
        const Vector2 aside = Vector3::Lerp(from, to, float(i) / steps).XY() - part.Center();
        if (std::abs(aside.x) < part.width / 2 + near && std::abs(aside.y) < part.height / 2 + near)
          return false;
      }
    return true;
  };
  if (isFree(goal)) return goal;
  Vector3 best = goal;
  float least = std::numeric_limits<float>::max();
  for (const Engine::Rect& part : ground)
    for (const float x : {part.Min().x - corner, part.Max().x + corner})
      for (const float y : {part.Min().y - corner, part.Max().y + corner}) {
        const Vector3 bend(x, y, 0);
        const float there = Vector3::Distance(from, bend), way = there + Vector3::Distance(bend, goal);
        if (there < arrival || way >= least || !isFree(bend)) continue;
        best = bend;
        least = way;
      }
  return best;
}

static bool IsInView(const Engine::Component& thing) {
  const auto* camera = Engine::Camera::Main();
  if (!camera) return false;
  const Vector3 way = thing.GetTransform().Position() - camera->GetTransform().Position();
  return std::abs(way.y) < camera->orthographicSize &&
         std::abs(way.x) < camera->orthographicSize * camera->Aspect();
}

// What a fight was about, or who is the nearest one on the floor of a burrow, where the clock runs;
// null while somebody is in view.
static Engine::SceneObject* FindEndOfFight(const Vector3& player) {
  const Engine::SceneManager& scenes = Engine::App::Current().scenes;
  if (auto* loot = QuestPlaces::First<LootController>()) return loot;
  const auto creatures = scenes.FindAll<EnemyController>();
  const bool isSought = CatchFSM::currentState() == CatchState::Raid &&
                        (creatures.size() == 1 ||
                         std::ranges::none_of(creatures, [](const auto* each) { return IsInView(*each); }));
  return isSought ? QuestPlaces::Nearest<EnemyController>(player, [](const auto&) { return true; }) : nullptr;
}

Engine::SceneObject* WaySign::FindGoal() {
  const auto& quests = StateOf<CurrentQuests>()->quests;
  if (!quests) return nullptr;
  const PlayerController& player = *_blackboard->player;
  if (CatchFSM::currentState() != CatchState::Hub) return FindEndOfFight(player.GetTransform().Position());
  const bool isDone = !quests->currentQuest() || quests->state() != ICatchQuests::QuestState::InProgress;
  const bool isEmpty = player.currentCargo().IsEmpty();
  // It must not turn round once what did not fit is out of reach.
  _isFull = !isEmpty && (_isFull || player.showNotEnoughSpace());
  _isHurt = player.currHP() < (_isHurt ? 0.8f : 0.35f) * player.maxHP();
  Engine::SceneObject* place = isDone ? nullptr : FindWanted(*quests);
  // There is room enough for a walk.
  const bool needsRoom = !place || place->GetComponent<ISuckable>() || place->GetComponent<ObjectSpawner>();
  const bool isHomeward = _isHurt || (_isFull && needsRoom) || (!isEmpty && (leadsHome || isDone));
  if (!isHomeward) return place;
  // The ship takes guests, too.
  Engine::SceneObject* host = FindHost(*quests, player);
  return host ? host : QuestPlaces::First<CatchBase>();
}

// Close to the water or between trees the nearest ground may be one that leads nowhere.
bool WaySign::FindPath(const Vector3& from, const Vector3& goal) {
  constexpr float step = 0.8f;
  for (const Vector3& aside :
       {Vector3(), Vector3(step, 0, 0), Vector3(-step, 0, 0), Vector3(0, step, 0), Vector3(0, -step, 0)}) {
    _guide->SetPosition(from + aside);
    if (_guide->FindPath(goal, &_corners) == Engine::PathStatus::Complete) return true;
  }
  return false;
}

// A tree or the ship before what one sees needs no way around it; water does.
static bool IsInSight(const Vector3& from, const Vector3& goal) {
  constexpr float sight = 10;
  const auto holdsBoth = [&](const CatchArea* area) {
    const auto isInside = [&](const Vector3& place) {
      const Vector3 way = place - area->middle->transform.Position();
      return Vector2(way.x / area->reach.x, way.y / area->reach.y).Length() < 1.05f;
    };
    return area->middle && isInside(from) && isInside(goal);
  };
  return Vector3::Distance(from, goal) < sight &&
         std::ranges::any_of(Engine::App::Current().scenes.FindAll<CatchArea>(), holdsBoth);
}

void WaySign::LookForTheWay() {
  const Engine::SceneObject* place = FindGoal();
  _hasGoal = place != nullptr;
  if (!_hasGoal) return;
  _goal = place->transform.Position();
  const PlayerController& player = *_blackboard->player;
  const Vector3 position = player.GetTransform().Position();
  const bool hasGuests = FindHost(*StateOf<CurrentQuests>()->quests, player);
  const Vector3 goal = _next = hasGuests ? PassShip(position, _goal) : _goal;
  const bool isSeen = goal == _goal && IsInSight(position, goal);
  if (isSeen || !FindPath(position, goal)) return;
  // What is too near to be pointed at is passed already.
  for (const Vector3& corner : _corners)
    if (Vector3::Distance(corner, position) > 0.7f) {
      if (&corner != &_corners.back()) _next = corner;
      break;
    }
}

void WaySign::OnLateUpdate() {
  const bool isWalking = PlayerController::IsSteering() && _blackboard->player;
  const Engine::Clock& clock = Engine::App::Current().clock;
  if (isWalking && (_untilNextLook -= clock.DeltaTime()) <= 0) {
    _untilNextLook = 1;
    LookForTheWay();
  }
  arrow->SetEnabled(isWalking && _hasGoal);
  if (!arrow->IsEnabled()) return;
  const Vector3 position = _blackboard->player->transform().Position();
  const Vector3 way = Vector3((_next - position).XY()), direction = way.Normalized();
  const float hopping = hop * float(std::sin(clock.Time() * 6));
  Engine::Transform& sign = arrow->GetTransform();
  sign.SetPosition(position + direction * (std::min(distance, way.Length()) + hopping));
  sign.SetEuler({0, 0, Vector3::SignedAngle(Vector3::Up, direction, Vector3::Forward)});
}

}  // namespace Kelbo
