#include "Catch/Player/DeadPanel.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Util/Shortcuts.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

static Engine::SceneManager& Scenes() { return Engine::App::Current().scenes; }

void DeadPanel::OnEnabled() {
  if (auto* player = Scenes().FindFirst<PlayerController>()) player->ClearCargo();
  // It may be showing something else.
  Engine::App::Current().assets.Get<VoidEvent>(CatchChannels::CameraReturnToPlayer)->Invoke();
  Engine::App::Current().clock.timeScale = 0;
}

void DeadPanel::OnDisabled() { Engine::App::Current().clock.timeScale = 1; }

void DeadPanel::Exit() {
  auto* player = Scenes().FindFirst<PlayerController>();
  const auto* ship = Scenes().FindFirst<CatchBase>();
  if (player && ship) player->OnSpawn(ship->respawnLocation());
  PlaySound(SFX::PlayerRespawn);
  CatchFSM::ChangeState(CatchState::Hub);
}

}  // namespace Kelbo
