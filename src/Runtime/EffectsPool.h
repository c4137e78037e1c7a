#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/OrderedMap.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/RuleObject.h"
#include "Foundation/ScriptableReference.h"
#include "Foundation/StatefulObject.h"
#include "Storage/Number.h"

namespace Kelbo {

class EffectAsset;

// Hands out copies of effects and takes them back when their time is over.
class EffectsPool final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<Engine::SceneObject> poolParent;  // of idle copies
  int maxPoolSize = 10;                         // idle copies of each effect

  // The caller places it. With too many at once, the oldest one ends.
  Engine::SceneObject& Get(const EffectAsset& asset);
  // Idle copies go.
  void Clear();

  void OnCreated() override;
  void OnUpdate() override;
  void OnDestroyed() override;

 private:
  struct Copy {
    Engine::Ref<Engine::SceneObject> object;
    std::string guid;
    double endTime;  // by the scaled clock
  };
  void Release(const Copy& copy);

  SharedState<EffectsPoolReference> _reference;
  std::vector<Copy> _active;
  Engine::OrderedMap<std::string, std::vector<Engine::Ref<Engine::SceneObject>>> _idle;  // by GUID
};

// What a rule holds of an effect that it showed.
class EffectReference final : public RuleObject {
 public:
  explicit EffectReference(Engine::SceneObject& effectObject) : _effectObject(&effectObject) {}
  void SetSize(Number size) const;
  void SetRotation(Engine::Vector3 degrees) const;

 private:
  Engine::Ref<Engine::SceneObject> _effectObject;
};

}  // namespace Kelbo
