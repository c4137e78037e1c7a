#include "Foundation/StatefulObject.h"

#include "Engine/Core/App.h"

namespace Kelbo {

Engine::AssetStore& Assets() { return Engine::App::Current().assets; }

void StatefulObjectCache::OnAppReload() {
  for (const auto& object : Engine::App::Current().assets.All<StatefulObject>()) object->Reload();
}

}  // namespace Kelbo
