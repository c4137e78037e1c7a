/*
 * Makes the types this part of the game saves, and the kinds of data it loads, known to the save
 * registry and to the app's asset store.
 */
#include "Catch/Interface/RegisterInterface.h"

#include "Catch/Buildings/InWorldQuestNode.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Heroes/HeroCollection.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Quests/CatchQuest.h"
#include "Catch/SaveLoad/SaveKinds.h"
#include "Catch/Shop/NECPackPopup.h"
#include "Catch/Shop/ShopItem.h"
#include "Catch/Shop/ShopSave.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Kelbo {

// The fold over the comma registers the kinds from left to right, each under the name its own
// class reports, so a further kind needs nothing but its place in a list below.
template <class... T>
static void RegisterKinds(Engine::AssetStore& assets) {
  (assets.RegisterKind<T>(Engine::Class::Of<T>().Name()), ...);
}

void RegisterCatchInterface(Engine::App& app) {
  SaveKinds::Get().Add<HeroCollection>();
  SaveKinds::Get().Add<ShopSave>();
  RegisterKinds<SimplePopupData, CancellablePopupData, YesNoPopupData, CurrencyInfoPopupData,
                WildcardInfoPopupData, EnhanceAllSummaryPopupData, PurchaseConfirmPopupData,
                SaveConflictPopupData>(app.assets);
  RegisterKinds<CatchQuest, CatchQuestChain, DialogueCharacterDatabase, DialogueData, InWorldQuestNode,
                ShopItem, DynamicQuantityShopItem, ShopQuantityCalculator, NECPackPopupData>(app.assets);
}

}  // namespace Kelbo
