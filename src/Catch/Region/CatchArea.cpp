/*
 * Opens an area once its bridge is constructed. Load takes the lock state from the save and makes
 * the cover match it. While the area is locked, OnUpdate polls the bridge, then unlocks the data
 * and calls Load again, so both ways end in the same code.
 */
#include "Catch/Region/CatchArea.h"

#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Region/AreaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/GeneralPlayerData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void CatchArea::OnCreated() {
  _shared = StateOf<AreaUnlocks>();
  for (ObjectSpawner* spawner : Object().AllInChildren<ObjectSpawner>(true)) {
    _spawners.push_back(spawner);
    if (autoInitialiseSpawners) spawner->Init(this);
  }
  Load();
}

void CatchArea::Load() {
  const auto& unlocked = SaveLoadController::Get<GeneralPlayerData>()->unlockedAreas;
  _isUnlocked = areaData->startUnlocked || Contains(unlocked, areaData->guid);
  // An area that starts unlocked may be missing from the saved list; unlocking its data adds the
  // guid, so readers of the list find it too.
  if (_isUnlocked && !(areaData->isUnlocked() && Contains(unlocked, areaData->guid))) areaData->Unlock();
  ShowCover();
}

// Where the cover stands nobody finds a way.
void CatchArea::ShowCover() {
  if (!locked || locked->IsActive() == !_isUnlocked) return;
  locked->SetActive(!_isUnlocked);
  if (auto* surface = Object().Root().GetInChildren<Engine::NavigationSurface>())
    surface->RebuildWhenNeeded();
}

void CatchArea::OnUpdate() {
  if (_isUnlocked || !bridge || !bridge->isConstructed()) return;
  areaData->Unlock();
  Load();
  _shared->lastUnlocked = areaData;
}

}  // namespace Kelbo
