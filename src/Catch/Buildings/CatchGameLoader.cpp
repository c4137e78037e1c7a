#include "Catch/Buildings/CatchGameLoader.h"

#include "Catch/Buildings/Building.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Start/SceneTravel.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Scenes.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

// Nothing else ends that state.
void CatchGameLoader::OnCreated() {
  if (CatchFSM::currentState() == CatchState::Play) CatchFSM::ChangeState(CatchState::Hub);
  Assets().Get<VoidEvent>(CatchChannels::PlayMachine)->AddListener(*this, [this] { Play(); });
}

void CatchGameLoader::Play() const {
  SceneTravel::LeaveWorld(CatchState::Play, Scenes::CatchPlayLevelIndex, loadingUI);
}

// The title is there only if the game stands in a machine.
void MiniGameLoader::OnCreated() {
  const auto building = StateOf<CurrentBuilding>()->data;
  gameTitle->Object().Parent()->SetActive(building != nullptr);
  if (building) gameTitle->SetText(building->title);
}

}  // namespace Kelbo
