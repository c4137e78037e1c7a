/*
 * Registers the saves and data kinds that the game's screens and quests use: popups, dialogues,
 * the shop, offers, reminders and quest conditions. RegisterCatchInterface is the entry point and
 * hands the quest part to RegisterQuests; saves go to the SaveKinds registry and kinds to the
 * app's asset store. The lists match those in RegisterScreens and RegisterQuests of
 * RegisterCatch.cpp, so a type added to one has to be added to the other to keep them alike.
 */
#include "Catch/RegisterInterface.h"

#include "Catch/Ads/AdOffers.h"
#include "Catch/Buffs/PlayerBuffHandler.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Heroes/HeroCollection.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Quests/BadgeQuestManager.h"
#include "Catch/Quests/CatchQuestSave.h"
#include "Catch/Quests/CountingConditions.h"
#include "Catch/Quests/DailyQuestManager.h"
#include "Catch/Quests/InWorldQuestNode.h"
#include "Catch/Quests/MeasuringConditions.h"
#include "Catch/Reminders/PushNotification.h"
#include "Catch/SaveLoad/SaveKinds.h"
#include "Catch/Settings/InAppReviewHandler.h"
#include "Catch/Shop/NECPackPopup.h"
#include "Catch/Shop/ShopItem.h"
#include "Catch/Shop/ShopSave.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Kelbo {

// Being static, these helpers are private to this file; the ones of the same name in
// RegisterCatch.cpp are separate functions, and a change to one does not reach the other.
template <class... T>
static void RegisterKinds(Engine::AssetStore& assets) {
  (assets.RegisterKind<T>(Engine::Class::Of<T>().Name()), ...);
}

// Takes no store, because the registry of saves is shared and not part of the app.
template <class... T>
static void AddSaves() {
  (SaveKinds::Get().Add<T>(), ...);
}

static void RegisterQuests(Engine::AssetStore& assets) {
  // These saves hold progress, while the kinds below describe the quests themselves;
  // CatchWorldData compares the two when it asks whether a world's quests are done.
  AddSaves<CatchQuestSave, DailyQuestData, BadgeCollectionSave>();
  RegisterKinds<CatchQuest, CatchQuestList, CatchQuestChain, DailyQuestConfig, BadgeData>(assets);
  RegisterKinds<CatchEnemyQuestCondition, CollectGeneratorQuestCondition, CollectLootQuestCondition,
                DepositObjectsMultiQuestCondition, DoUpgradeQuestCondition, EarnCurrencyQuestCondition,
                LevelUpHeroQuestCondition, PlayMiniGameLevelQuestCondition, PlayRaidLevelQuestCondition,
                ReachShipQuestCondition, SuckEnemyQuestCondition, SummonHeroQuestCondition,
                WalkQuestCondition>(assets);
  RegisterKinds<CatchEnemyQuestConditionTotal, EquipHeroQuestCondition, HaveBuildingQuestCondition,
                HaveBuildingUpgradeQuestCondition, HaveLevelQuestCondition, HaveShipLevelQuestCondition,
                HaveUpgradesQuestCondition, ReachAreaQuestCondition, UpgradeShipQuestCondition,
                WinLevelQuestCondition>(assets);
}

void RegisterCatchInterface(Engine::App& app) {
  AddSaves<HeroCollection, ShopSave>();
  RegisterQuests(app.assets);
  // The three calls only group the types for reading; the kinds are registered one by one, in the
  // order written.
  RegisterKinds<RecurringAdConfig, BuffWheelConfig, ReviewConfig, PushNotification, SimpleTimerTrigger,
                BuffWheelRefreshTrigger, BuildingUpgradeEventTrigger, WeatherEventTrigger>(app.assets);
  RegisterKinds<SimplePopupData, CancellablePopupData, YesNoPopupData, CurrencyInfoPopupData,
                WildcardInfoPopupData, EnhanceAllSummaryPopupData, PurchaseConfirmPopupData,
                SaveConflictPopupData>(app.assets);
  RegisterKinds<DialogueCharacterDatabase, DialogueData, InWorldQuestNode, ShopItem, WorldShopItem,
                DynamicQuantityShopItem, ShopQuantityCalculator, NECPackPopupData>(app.assets);
}

}  // namespace Kelbo
