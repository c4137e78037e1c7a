#pragma once

#include <concepts>
#include <cstddef>
#include <functional>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Trackable.h"

namespace Engine {

[[noreturn]] void ThrowMissing(const std::type_info& type);

// How everything refers to a scene object or component that it does not own.
// Reads absent once the object is gone. T may also be an interface that the
// object implements; the constructor finds the object behind it.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* object) : _object(object) {
    if (object) _life = LifeOf(*object);
  }
  template <class U>
  requires std::convertible_to<U*, T*> &&(!std::same_as<U, T>)Ref(const Ref<U>& other)
      : _object(other.Get()) {
    if (_object) _life = other.GetLife();
  }

  T* Get() const { return _life.IsAlive() ? _object : nullptr; }
  explicit operator bool() const { return _life.IsAlive(); }
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (!_life.IsAlive()) ThrowMissing(typeid(T));
    return *_object;
  }
  const Life& GetLife() const { return _life; }

  // Two absent references are equal, whatever they pointed to.
  bool operator==(const Ref& other) const { return Get() == other.Get(); }
  bool operator==(const T* other) const { return Get() == other; }
  bool operator==(std::nullptr_t) const { return !*this; }

 private:
  static const Life& LifeOf(T& object) {
    if constexpr (std::derived_from<T, Trackable>)
      return object.GetLife();
    else
      return dynamic_cast<const Trackable&>(object).GetLife();
  }

  T* _object = nullptr;
  Life _life;
};

}  // namespace Engine

template <class T>
struct std::hash<Engine::Ref<T>> {
  size_t operator()(const Engine::Ref<T>& ref) const { return std::hash<const void*>()(ref.Get()); }
};
