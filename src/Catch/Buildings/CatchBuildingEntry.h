#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Physics/Contact.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
class Image;
class Label;
class OpacityGroup;
}  // namespace Engine

namespace Kelbo {

class CatchBuildingSlot;
class CostUI;
class LevelManager;

// The pad before a building: who stands still on it uses the building. It tells what
// that takes.
class CatchBuildingEntry : public Engine::Component, public Engine::ContactListener2D {
 public:
  enum class Substate { Locked, Purchase, Timer, Open };
  static constexpr float stayTriggerThreshold = 0.3f;  // seconds
  // Who stands there when the scene begins does not want to use it.
  static constexpr float startTimeBuffer = 0.2f;

  Engine::Ref<CatchBuildingSlot> slot;
  Engine::Ref<Engine::OpacityGroup> canvas;
  Engine::Ref<Engine::Label> levelRequired, timerText;
  Engine::Ref<Engine::SceneObject> generatedCurrency;  // the badge
  Engine::Ref<Engine::Image> generatedCurrencyIcon;
  Engine::Ref<Engine::Label> generatedCurrencyText;
  Engine::Ref<Engine::SceneObject> particlePosition;  // payments fly there
  Engine::Ref<Engine::Image> frame, outlineLoader;
  Engine::Event<> onEnter, onExit, onStay;

  Substate substate() const { return _substate; }
  void OnTap();

  void OnCreated() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnContactEnter(const Engine::Contact2D& contact) override;
  void OnContactStay(const Engine::Contact2D& contact) override;
  void OnContactExit(const Engine::Contact2D& contact) override;

 private:
  // Sets what shows of the whole pad, too.
  Substate FindSubstate() const;
  void SetUp();
  void Refresh() const;
  void ShowCosts() const;
  void ClearLoader() const;

  std::shared_ptr<LevelManager> _levelManager;
  std::vector<Engine::Ref<CostUI>> _costs;
  Substate _substate = Substate::Locked;
  bool _hasTriggeredStay = false;
  Engine::Vector3 _usedFrom;  // where the player stood then
  bool _isFirstSceneLoad = false;
  float _startTime = 0;
};

}  // namespace Kelbo
