/*
 * Registers the asset kinds of this layer with the store, each type under a text name. Type and
 * text are given separately, so renaming a class leaves its registered name alone until the text
 * changes too.
 */
#include "Foundation/RegisterFoundation.h"

#include "Engine/Assets/AssetStore.h"
#include "Foundation/Events/Events.h"
#include "Foundation/ObjectID.h"

namespace Kelbo {

void RegisterFoundation(Engine::AssetStore& assets) {
  assets.RegisterKind<ObjectID>("ObjectID");
  assets.RegisterKind<LibraryCategoryID>("LibraryCategoryID");
  assets.RegisterKind<TokenCategoryID>("TokenCategoryID");
  assets.RegisterKind<SingleGameGuid>("SingleGameGuid");
  // SingleGame gets no kind of its own: it is no asset, only a record inside this list.
  assets.RegisterKind<SingleGameGuidList>("SingleGameGuidList");

  assets.RegisterKind<VoidEvent>("VoidEvent");
  assets.RegisterKind<BoolEvent>("BoolEvent");
  assets.RegisterKind<IntEvent>("IntEvent");
  assets.RegisterKind<FloatEvent>("FloatEvent");
  assets.RegisterKind<StringEvent>("StringEvent");
  assets.RegisterKind<Vector2Event>("Vector2Event");
  assets.RegisterKind<Vector3Event>("Vector3Event");
}

}  // namespace Kelbo
