#pragma once

#include "Catch/Core/IPlayer.h"
#include "Engine/Math/Vector3.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

// Remembers where the player stands in the catch world.
class PlayerPositionSaver : public Engine::Component {
 public:
  float saveInterval = 5;  // seconds

  static void SavePosition(const Engine::Vector3& position);
  // In place of one that belongs to another save.
  static void SaveStartOfWorld(uint32_t world);
  // The origin in any other scene, and before the first save.
  static Engine::Vector3 GetSavedPosition();

  void OnStart() override;
  // From here on the place belongs to the next world.
  void OnChangeWorld(int) { StopRoutines(); }

 private:
  static void Save();
  Engine::Routine Autosave() const;
};

// Carries the cargo over a visit to another scene, and over the end of the program.
class PlayerCargoPersister : public Singleton<PlayerCargoPersister> {
 public:
  bool destroyOnReload() const override { return true; }
  // Each frame in the catch world: with what it was paid for or paid into, it is
  // saved at the end of that frame.
  void OnLateUpdate() override { StoreCargo(); }
  void StoreCargo();

 protected:
  void Initialize() override;

 private:
  void Restore();
  IPlayer* PlayerInWorld();

  Engine::Ref<IPlayer> _player;
};

}  // namespace Kelbo
