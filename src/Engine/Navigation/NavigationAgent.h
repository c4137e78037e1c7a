#pragma once

#include <optional>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Engine {

class NavigationSurface;

enum class PathStatus {
  Invalid,  // it stands beside the mesh, or the target lies there
  Partial,  // it only gets nearer
  Complete
};

// Plans a way; whoever owns it does the walking.
class NavigationAgent : public Component {
 public:
  float speed = 3.5f;
  // It has arrived when it is nearer than this.
  float stoppingDistance = 0;

  // False if it can't go anywhere near. Then it has no way at all.
  bool SetDestination(const Vector3& target);
  // The point that it can reach, or where it stands if it has no way.
  Vector3 Destination() const;
  bool HasPath() const { return _surface && !_polygons.empty(); }
  // Without a change of its way. Whoever asks for its corners gets a short one.
  PathStatus FindPath(const Vector3& target, std::vector<Vector3>* corners = nullptr) const;

  // Stopped, it keeps its way.
  void SetStopped(bool stopped) { _stopped = stopped; }
  bool IsStopped() const { return _stopped; }

  // Until it is told its position, it stands where its object is.
  void SetPosition(const Vector3& position) { _position = position; }
  Vector3 Position() const;
  // Where to walk from here: along its way and around obstacles.
  Vector3 DesiredVelocity();

 private:
  struct Start;
  std::optional<Start> FindStart(const Vector3& target) const;
  bool FollowMesh();

  Ref<NavigationSurface> _surface;
  int _version = 0;
  // What it has yet to cross.
  std::vector<uint32_t> _polygons;
  Vector3 _target;
  Vector3 _end;  // on the surface
  std::optional<Vector3> _position;
  bool _stopped = false;
};

}  // namespace Engine
