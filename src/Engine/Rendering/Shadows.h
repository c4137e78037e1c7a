#pragma once

#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

#include "Engine/Math/Quaternion.h"
#include "Engine/Rendering/DrawList.h"

namespace Engine {

class MeshRenderer;

// What the sun looks at. It stays the same while it holds what has to have shadows, so
// that shadows of still things need not be drawn again for each step of the camera.
class SunView {
 public:
  // `low` and `high`: the corners of what has to have shadows, as the sun sees them.
  // True if the view has changed.
  bool Fit(const Quaternion& sun, const Vector3& low, const Vector3& high, uint32_t layers, int pixels);
  const RenderView& View() const { return _view; }

 private:
  Quaternion _sun;
  Vector3 _low = Vector3::One, _high;
  float _size = 0;
  RenderView _view;
};

// Tells things that stand still from those that move.
class StillCasters {
 public:
  // Sorts what throws shadows into the view. True if the still ones are not those of the
  // last time, or if `isNew` asks for a new choice.
  bool Update(const RenderView& light, std::span<Visual* const> visuals, bool isNew);
  const std::vector<Visual*>& Still() const { return _still; }
  const std::vector<Visual*>& Moving() const { return _moving; }

 private:
  struct Caster {
    uint64_t stamp = 0;
    uint32_t seenAt = 0, movedAt = 0;
    bool isChosen = false;
  };
  Caster& Look(const MeshRenderer& renderer, const Mesh& mesh);
  bool Rests(const Caster& caster) const;
  void Choose();

  std::unordered_map<uint32_t, Caster> _casters;  // by serial
  uint32_t _time = 0, _chosenAt = 0;
  uint64_t _stamp = 0;  // of all chosen ones
  std::vector<Visual*> _still, _moving;
};

}  // namespace Engine
