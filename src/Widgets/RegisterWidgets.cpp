/*
 * Registers the asset kinds of the widgets under fixed names. The store looks at these strings and
 * not at the C++ types, so renaming a class must leave its string alone.
 */
#include "Widgets/RegisterWidgets.h"

#include "Engine/Assets/AssetStore.h"
#include "Widgets/HomeState.h"
#include "Widgets/SlideMenu.h"
#include "Widgets/UIAnimator.h"

namespace Kelbo {

void RegisterWidgets(Engine::AssetStore& assets) {
  assets.RegisterKind<QuestGoalState>("QuestGoalState");
  assets.RegisterKind<TextActionsSO>("TextActionsSO");
  assets.RegisterKind<UIAnimations::Hover>("Hover");
  assets.RegisterKind<UIAnimations::Pulse>("Pulse");
  assets.RegisterKind<UIAnimations::Rotate>("Rotate");
  assets.RegisterKind<UIAnimations::Scale>("Scale");
  assets.RegisterKind<UIAnimations::SlideInOut>("SlideInOut");
}

}  // namespace Kelbo
