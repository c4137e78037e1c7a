#pragma once

#include <memory>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

class InitialSave;
class PlayerMetaData;

// Takes the catching game from its first scene to the world, or to the onboarding
// where the player is new.
class CatchLoader : public Singleton<CatchLoader> {
 public:
  bool destroyOnReload() const override { return true; }
  // The boot ended with this message. Its scene stays.
  Engine::Event<const std::string&> onFailed;
  // Another window plays with this player's data. `TryAgain` asks once more.
  Engine::Event<> onAlreadyOpen;

  void OnStart() override { TryAgain(); }
  void TryAgain() { Boot().Detach(); }
  // Again at the end of the onboarding.
  Engine::Task<> TryLoadScene();

 protected:
  void Initialize() override;

 private:
  Engine::Task<> Boot();
  Engine::Task<> Prepare();
  static void SelectWorld();
  static void LoadStatefulObjects();
  void RestoreSummary() const;
  bool HasProgress() const;
  bool ShouldResetSave() const;
  Engine::Task<> ResetSave();

  std::shared_ptr<InitialSave> _initialSave;
  std::shared_ptr<const PlayerMetaData> _playerMeta;
};

}  // namespace Kelbo
