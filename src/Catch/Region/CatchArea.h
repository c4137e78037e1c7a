#pragma once

#include <memory>
#include <vector>

#include "Catch/Core/IBuildingSlot.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class AreaData;
class Building;
class FeatureData;
class ObjectSpawner;

// What all areas of a world share.
class AreaUnlocks : public StatefulObject {
 public:
  std::shared_ptr<AreaData> lastUnlocked;      // through a bridge
  std::shared_ptr<FeatureData> pendingUnlock;  // which `AreaUnlock` tells about
  std::shared_ptr<Building> pendingBridge;     // whose area is still to be announced
  bool suppressUnlock = false;                 // until the end of the frame

  void Reload() override {
    lastUnlocked = nullptr;
    pendingUnlock = nullptr;
    pendingBridge = nullptr;
    suppressUnlock = false;
  }
};

// A part of the world. Its spawners stand below it; they rest while it is locked.
class CatchArea : public Engine::Component {
 public:
  std::shared_ptr<AreaData> areaData;
  Engine::Ref<Engine::SceneObject> locked;  // covers it, and stops whoever would walk in
  Engine::Ref<IBuildingSlot> bridge;        // opens it, if there is one
  bool autoInitialiseSpawners = true;
  Engine::Ref<Engine::SceneObject> middle;  // it lies around it, so far to each side
  Engine::Vector2 reach;

  bool isUnlocked() const { return _isUnlocked; }
  void Load();
  void Clear() { _isUnlocked = false; }

  void OnCreated() override;
  void OnUpdate() override;
  void OnLateUpdate() override { _shared->suppressUnlock = false; }
  void OnDestroyed() override { Clear(); }

 private:
  void ShowCover();

  std::shared_ptr<AreaUnlocks> _shared;
  std::vector<Engine::Ref<ObjectSpawner>> _spawners;
  bool _isUnlocked = false;
};

}  // namespace Kelbo
