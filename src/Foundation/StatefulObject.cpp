#include "Foundation/StatefulObject.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Kelbo {

void StatefulObjectCache::OnAppReload() {
  for (const auto& object : Engine::App::Current().assets.All<StatefulObject>()) object->Reload();
}

}  // namespace Kelbo
