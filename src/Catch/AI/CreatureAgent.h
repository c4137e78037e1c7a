#pragma once

#include <optional>
#include <vector>

#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

// Walks its creature over the navigation mesh. Switched off, it lets others move it.
class CreatureAgent : public Engine::Component {
 public:
  static constexpr int updateOrder = 10;  // after the creature has decided

  float speed = 1;

  // May be called in every frame: a new way is only planned when the target has moved.
  void SetDestination(const Engine::Vector3& target);
  // Until it has arrived, or where there is none.
  bool HasPath() const { return _next < _corners.size(); }
  const Engine::Vector3& velocity() const { return _velocity; }
  Engine::Vector3 Position() const;
  // Where a straight way ends, if nothing is in between: there, or as near as one can stand.
  static std::optional<Engine::Vector3> FindStraightWay(const Engine::Vector3& from,
                                                        const Engine::Vector3& to);

  void OnUpdate() override;
  void OnDisabled() override;

 private:
  void Plan();
  void Forget();

  bool _hasTarget = false;
  Engine::Vector3 _target, _velocity;
  Engine::Vector3 _place;  // where it left itself
  std::vector<Engine::Vector3> _corners;
  size_t _next = 0;
};

}  // namespace Kelbo
