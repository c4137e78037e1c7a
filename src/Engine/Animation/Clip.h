#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "Engine/Animation/Ease.h"
#include "Engine/Assets/Asset.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Vector4.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

template <class T>
struct ClipKey {
  float time;
  T value;
};
template <class T>
using ClipKeys = std::vector<ClipKey<std::type_identity_t<T>>>;

// All that can be blended travels as four numbers.
inline Vector4 ToClipValue(float v) { return {v, 0, 0, 0}; }
inline Vector4 ToClipValue(const Vector2& v) { return {v.x, v.y, 0, 0}; }
inline Vector4 ToClipValue(const Vector3& v) { return {v.x, v.y, v.z, 0}; }
inline Vector4 ToClipValue(const Color& v) { return {v.r, v.g, v.b, v.a}; }
inline void FromClipValue(const Vector4& v, float& out) { out = v.x; }
inline void FromClipValue(const Vector4& v, Vector2& out) { out = {v.x, v.y}; }
inline void FromClipValue(const Vector4& v, Vector3& out) { out = {v.x, v.y, v.z}; }
inline void FromClipValue(const Vector4& v, Color& out) { out = {v.x, v.y, v.z, v.w}; }

// Where the values of a track go, on one object. Tracks of all clips with the
// same place and part are blended.
struct ClipTarget {
  Life owner;  // unset: the object has no such component
  const void* place = nullptr;
  size_t part = 0;
  std::function<Vector4()> get;
  std::function<void(const Vector4&)> set;
};

// What happens to an object and its children over some time. Paths name
// children ("Body/Arm"), an empty one the object itself. One clip serves any
// number of objects.
class Clip : public Asset {
 public:
  Clip() = default;
  explicit Clip(float clipSeconds, bool clipLoops = false) : seconds(clipSeconds), loops(clipLoops) {}

  float seconds = 1;
  // One that does not loop keeps its last moment.
  bool loops = false;

  // Local values; between two keys they ease.
  Clip& Position(std::string path, ClipKeys<Vector3> keys, Ease ease = Ease::InOutSine);
  Clip& Rotation(std::string path, ClipKeys<Vector3> degrees, Ease ease = Ease::InOutSine);
  Clip& Scale(std::string path, ClipKeys<Vector3> keys, Ease ease = Ease::InOutSine);

  // A public field of a component: a number, vector or colour.
  template <class C, class T>
  Clip& Field(std::string path, T C::*field, ClipKeys<T> keys, Ease ease = Ease::InOutSine) {
    return Add<T>(std::move(path), std::move(keys), ease, [field](SceneObject& object) -> ClipTarget {
      C* component = object.GetComponent<C>();
      if (!component) return {};
      T& value = component->*field;
      return {component->GetLife(), &value, 0, [&value] { return ToClipValue(value); },
              [&value](const Vector4& v) { FromClipValue(v, value); }};
    });
  }
  // The same through a component's getter and setter.
  template <class C, class T, class Read>
  Clip& Value(std::string path, Read (C::*get)() const, void (C::*set)(T), ClipKeys<std::decay_t<T>> keys,
              Ease ease = Ease::InOutSine) {
    using Plain = std::decay_t<T>;
    return Add<Plain>(std::move(path), std::move(keys), ease, [get, set](SceneObject& object) -> ClipTarget {
      C* component = object.GetComponent<C>();
      if (!component) return {};
      // The bytes of the setter's pointer tell properties apart.
      const std::string_view name(reinterpret_cast<const char*>(&set), sizeof set);
      return {component->GetLife(), component, std::hash<std::string_view>()(name),
              [=] { return ToClipValue(Plain((component->*get)())); },
              [=](const Vector4& v) {
                Plain value;
                FromClipValue(v, value);
                (component->*set)(value);
              }};
    });
  }
  // What has nothing in between, like sprites: each key's value is handed over
  // when its time has come.
  template <class C, class T>
  Clip& Steps(std::string path, T C::*field, ClipKeys<T> keys) {
    std::vector<float> times;
    for (const auto& key : keys) times.push_back(key.time);
    return AddSteps(std::move(path), std::move(times),
                    [field, keys = std::move(keys)](SceneObject& object, size_t index) {
                      if (C* component = object.GetComponent<C>()) component->*field = keys[index].value;
                    });
  }

  // Called with the object on which the clip plays.
  Clip& At(float time, std::function<void(SceneObject&)> event);

 private:
  friend class ClipMixer;
  struct Track {
    std::string path;
    std::function<ClipTarget(SceneObject&)> bind;
    std::vector<ClipKey<Vector4>> keys;
    Ease ease;
    // Its keys are angles, what it gives are quaternions.
    bool isRotation = false;
    Vector4 Sample(float time) const;
  };
  struct StepTrack {
    std::string path;
    std::vector<float> times;
    std::function<void(SceneObject&, size_t)> apply;
  };
  struct Event {
    float time;
    std::function<void(SceneObject&)> call;
  };

  template <class T>
  Clip& Add(std::string path, ClipKeys<T> keys, Ease ease, std::function<ClipTarget(SceneObject&)> bind) {
    std::vector<ClipKey<Vector4>> values;
    for (const auto& key : keys) values.push_back({key.time, ToClipValue(key.value)});
    return AddTrack({std::move(path), std::move(bind), std::move(values), ease});
  }
  Clip& AddTrack(Track track);
  Clip& AddSteps(std::string path, std::vector<float> times, std::function<void(SceneObject&, size_t)> apply);

  std::vector<Track> _tracks;
  std::vector<StepTrack> _steps;
  std::vector<Event> _events;  // by time
};

// Names the parts of a body that a layer moves: these children and all below.
class ClipMask : public Asset {
 public:
  ClipMask() = default;
  explicit ClipMask(std::vector<std::string> maskPaths) : paths(std::move(maskPaths)) {}
  std::vector<std::string> paths;
  bool Holds(std::string_view path) const;
};

}  // namespace Engine
