#pragma once

#include "Engine/Core/Class.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

// A manager of which there is one in the app. The first to be created stays and
// survives scene loads; a later one destroys its own object.
class SingletonBase : public Engine::Component {
 public:
  // Goes when the app reloads.
  virtual bool destroyOnReload() const { return false; }
  void ForceDestroy();

  void OnCreated() final;

 protected:
  // Instead of OnCreated; never called for a duplicate.
  virtual void Initialize() = 0;

  static SingletonBase* Find(Engine::Class type);
};

// `class AudioManager : public Singleton<AudioManager>`
template <class T>
class Singleton : public SingletonBase {
 public:
  // Null where there is none.
  static T* Instance() { return static_cast<T*>(Find(Engine::Class::Of<T>())); }
  static bool Exists() { return Instance() != nullptr; }
};

}  // namespace Kelbo
