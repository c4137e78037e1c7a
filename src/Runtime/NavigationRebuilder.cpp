#include "Runtime/NavigationRebuilder.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"

namespace Kelbo {

void NavigationRebuilder::OnCreated() { _reference->Initialize(this); }
void NavigationRebuilder::OnDestroyed() { _reference->Clear(); }

void NavigationRebuilder::OnLateUpdate() {
  const LevelBuilderBase* builder = roomManager->CurrentBuilder();
  if (!_isRebuildEnabled || !_needsRebuild || !builder) return;
  _needsRebuild = false;
  // Things on the highest ground stand in the way, too.
  constexpr int headroom = 4;
  BoundsInt bounds = builder->Bounds();
  bounds.size.y += headroom;
  surface->size = Engine::Vector3(bounds.size);
  surface->center = Engine::Vector3(bounds.position) + surface->size / 2;
  Engine::App::Current().System<Engine::NavigationWorld>().RemoveAllData();
  surface->RebuildWhenNeeded();
  onRebuild();
}

}  // namespace Kelbo
