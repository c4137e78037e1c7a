#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class Bank;
class Bridge;
class CatchArea;
class CatchCamera;
class FeatureData;
class IBuildingSlot;
class LevelManager;

// Raises the player's level as soon as there is enough experience.
class LevelHandler : public Engine::Component {
 public:
  void CheckLevelUp();

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  bool CanLevelUp() const;
  // In the hub, one after the other, and again if something comes between.
  static Engine::Routine ShowLevelUps();

  std::shared_ptr<Bank> _bank;
  std::shared_ptr<LevelManager> _levelManager;
  Engine::Subscription _listener = 0, _levelListener = 0;
  Engine::Routine _showing;
  bool _isLevellingUp = false;
};

// The way of the camera in a sequence of the world.
class CameraSequence : public Engine::Component {
 public:
  void OnEnabled() override { StartRoutine(Run()); }

 protected:
  virtual Engine::Routine Run() = 0;
  static void GoTo(const IBuildingSlot& slot);
  static void ReturnToPlayer();
  // Until the view has arrived at its target, or at the player.
  static Engine::Wait Arrival(bool isAtPlayer);
  static std::vector<IBuildingSlot*> FindBridges();
  static std::shared_ptr<Bridge> BridgeOn(const IBuildingSlot& slot);
};

// Shown after a level-up: builds the bridges that it opens, in front of the player.
class PreLevelUp : public CameraSequence {
 public:
  Engine::Ref<Engine::SceneObject> levelUp;  // the banner

  // Bridges that the player's level allows by now, and that were not shown yet.
  static std::vector<IBuildingSlot*> FindDueBridges();
  void OnDisabled() override;

 protected:
  Engine::Routine Run() override;

 private:
  static CatchArea* FindArea(const std::shared_ptr<Bridge>& bridge);
  static void Announce(const CatchArea* area);
};

// Shows where the next bridge will be.
class AreaUnlockPreview : public CameraSequence {
 protected:
  Engine::Routine Run() override;
};

}  // namespace Kelbo
