/*
 * Empties the player's hold when the panel comes up, calls the camera back and keeps a TimeStop
 * for as long as the panel is enabled. Exit puts the player at the ship before it changes the
 * state to Hub.
 */
#include "Catch/Player/DeadPanel.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Util/Shortcuts.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

void DeadPanel::OnEnabled() {
  if (auto* player = PlayerController::Instance()) player->ClearCargo();
  // It may be showing something else.
  Engine::App::Current().assets.Get<VoidEvent>(CatchChannels::CameraReturnToPlayer)->Invoke();
  _stop.emplace();
}

void DeadPanel::Exit() {
  auto* player = PlayerController::Instance();
  const auto* ship = CatchBase::Instance();
  // Without a player or a ship nobody is moved, but the state still changes.
  if (player && ship) player->OnSpawn(ship->respawnLocation());
  PlaySound(SFX::PlayerRespawn);
  CatchFSM::ChangeState(CatchState::Hub);
}

}  // namespace Kelbo
