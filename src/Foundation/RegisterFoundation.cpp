#include "Foundation/RegisterFoundation.h"

#include "Engine/Assets/AssetStore.h"
#include "Foundation/CurrentApp.h"
#include "Foundation/CurrentGame.h"
#include "Foundation/CurrentGameQueue.h"
#include "Foundation/CurrentUser.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Loader.h"
#include "Foundation/ObjectID.h"

namespace Kelbo {

void RegisterFoundation(Engine::AssetStore& assets) {
  assets.RegisterKind<CurrentApp>("CurrentApp");
  assets.RegisterKind<CurrentGame>("CurrentGame");
  assets.RegisterKind<CurrentGameQueue>("CurrentGameQueue");
  assets.RegisterKind<CurrentUser>("CurrentUser");

  assets.RegisterKind<SelectedBuildTarget>("SelectedBuildTarget");
  assets.RegisterKind<SingleGameGuid>("SingleGameGuid");
  assets.RegisterKind<SingleGameGuidList>("SingleGameGuidList");
  assets.RegisterKind<SimpleLoaderStrategy>("SimpleLoaderStrategy");
  assets.RegisterKind<SingleLoaderStrategy>("SingleLoaderStrategy");
  assets.RegisterKind<AdvancedLoaderStrategy>("AdvancedLoaderStrategy");

  assets.RegisterKind<ObjectID>("ObjectID");
  assets.RegisterKind<LibraryCategoryID>("LibraryCategoryID");
  assets.RegisterKind<TokenCategoryID>("TokenCategoryID");

  assets.RegisterKind<VoidEvent>("VoidEvent");
  assets.RegisterKind<BoolEvent>("BoolEvent");
  assets.RegisterKind<IntEvent>("IntEvent");
  assets.RegisterKind<FloatEvent>("FloatEvent");
  assets.RegisterKind<StringEvent>("StringEvent");
  assets.RegisterKind<Vector2Event>("Vector2Event");
  assets.RegisterKind<Vector3Event>("Vector3Event");
}

}  // namespace Kelbo
