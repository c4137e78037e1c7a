#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Buildings/Building.h"
#include "Catch/Buildings/BuildingPayment.h"
#include "Catch/Core/IBuildingSlot.h"
#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
class StateMachine;
class Template;
}  // namespace Engine

namespace Kelbo {

class Bank;
class BuildingDataStore;
class BuildingSave;
class CatchBuildingEntry;
class LevelManager;

// Says whether there is a place at all, at present.
class BuildingSlotVerifier : public Engine::Component {
 public:
  virtual bool ShouldSlotExist(const Building& building) const = 0;
};

class FeatureSlotVerifier : public BuildingSlotVerifier {
 public:
  Feature requiredFeature = Feature::None;
  bool ShouldSlotExist(const Building& building) const override;
};

// A place in the world where a building stands, is built, or can be paid for. Its
// pad is where the player has to stand for that.
class CatchBuildingSlot : public Engine::Component, public IBuildingSlot {
 public:
  enum class State { Unconstructed, Constructing, Constructed };

  std::string guid;  // of the place
  std::shared_ptr<Building> building;
  Engine::Ref<BuildingSlotVerifier> verifier;                                 // optional
  Engine::Ref<Engine::SceneObject> constructed, constructing, unconstructed;  // what shows; all optional
  // A payment counts down in so many steps of so many seconds.
  int countdownIncrements = 5;
  float countdownInterval = 0.2f;
  Engine::Ref<CatchBuildingEntry> buildingEntry;
  std::shared_ptr<Engine::Template> dynamicParticlePrefab;
  Feature requiredFeature = Feature::None;  // for the pad
  bool hideEntry = false;

  std::string buildingGuid() const { return building ? building->guid : ""; }
  const std::shared_ptr<const BuildingSave>& buildingSave() const { return _buildingSave; }
  State state() const { return _state; }
  // Still to be paid, as the pad shows it.
  const std::vector<CostIdleNum>& remainingCosts() const { return _remainingCosts; }
  double constructionTimeRemaining() const;

  void Load();
  void Clear();
  // The player stood on the pad: pays, or opens the building's screen.
  void OnEntry();
  void OnExit();
  void GoToState();

  std::shared_ptr<Building> placedBuilding() const override { return building; }
  bool isConstructed() const override { return _state == State::Constructed; }
  bool CanAutoBuild() const override;
  void AutoBuild() override;
  void HideEntry() override { hideEntry = true; }

  void OnCreated() override;
  void OnUpdate() override;

 private:
  bool Verify();
  void BeginConstruction() const;
  void ResumeConstruction();
  void ShowState() const;
  void ShowEntry() const;
  void CompleteConstruction();
  void StartPayment();
  // These run on when the place is left.
  static Engine::Routine CountDown(Engine::Ref<CatchBuildingSlot> slot, BuildingPayment payment);
  static Engine::Routine FlyCargo(Engine::Ref<CatchBuildingSlot> slot, std::vector<CostIdleNum> cargo);
  void ShowCountdown(const std::vector<CostIdleNum>& before, const std::vector<CostIdleNum>& paid,
                     float share);

  std::shared_ptr<const BuildingDataStore> _buildingDataStore;
  std::shared_ptr<const BuildingSave> _buildingSave;
  std::shared_ptr<LevelManager> _levelManager;
  std::shared_ptr<Bank> _bank;
  std::vector<CostIdleNum> _remainingCosts;
  Engine::Routine _countdown;
  State _state = State::Unconstructed;
  bool _isBridge = false;
};

// Somebody who works on the site of a slot, until it is built.
class Builder : public Engine::Component {
 public:
  Engine::Ref<CatchBuildingSlot> slot;
  Engine::Ref<Engine::StateMachine> animator;  // "building"

  void OnUpdate() override;
};

}  // namespace Kelbo
