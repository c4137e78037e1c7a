#pragma once

#include <optional>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Navigation/NavigationAgent.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

class AIBlackboard;
class CatchQuest;
class ICatchQuests;

// The arrow beside the player: the way to what the quest wants, until it is reached; to
// the ship when nothing more can be carried, or when the player needs a rest. It goes around water and over
// bridges. In a burrow it leads to the nearest creature when none is in view.
class WaySign : public Engine::Component {
 public:
  static WaySign* Instance();
  Engine::Ref<Engine::SpriteRenderer> arrow;
  float distance = 1.6f;  // from the player
  float hop = 0.12f;
  // Bringing home what was caught comes first, whatever the quest wants.
  bool leadsHome = false;

  // Where it leads in the end.
  std::optional<Engine::Vector3> goal() const { return _hasGoal ? std::optional(_goal) : std::nullopt; }

  void OnCreated() override;
  void OnLateUpdate() override;

 private:
  void LookForTheWay();
  // Says whether one leads all the way.
  bool FindPath(const Engine::Vector3& from, const Engine::Vector3& goal);
  // What the quest wants. Creatures wander about: the sign stays with one of them.
  Engine::SceneObject* FindWanted(ICatchQuests& quests);
  // Null where there is nothing to walk to.
  Engine::SceneObject* FindGoal();

  std::shared_ptr<AIBlackboard> _blackboard;
  Engine::Ref<Engine::NavigationAgent> _guide;
  std::vector<Engine::Vector3> _corners;  // kept for its memory
  float _untilNextLook = 0;               // seconds
  Engine::Ref<Engine::SceneObject> _creature;
  std::shared_ptr<CatchQuest> _quest;  // for which it is wanted
  bool _hasGoal = false, _isFull = false, _isHurt = false;
  Engine::Vector3 _goal;
  Engine::Vector3 _next;  // where the way bends, or ends
};

}  // namespace Kelbo
