/*
 * Tells the engine which classes of the catching game can be saved and which can appear as data,
 * then loads that data. Saves go to the SaveKinds registry, and data kinds and event channels to
 * the app's asset store. RegisterCatch does the first part, with RegisterScreens and
 * RegisterQuests for two groups of their own, and must run before LoadCatchData, which reads
 * instances of these kinds. A new class takes effect by joining one of the lists, together with
 * its include.
 */
#include "Catch/RegisterCatch.h"

#include "Catch/AI/Behaviours/Attacks.h"
#include "Catch/AI/Behaviours/Movement.h"
#include "Catch/AI/Behaviours/Support.h"
#include "Catch/Ads/AdOffers.h"
#include "Catch/Ads/RegionTierHandler.h"
#include "Catch/Boss/MiniBossNode.h"
#include "Catch/Buffs/ConsumableEffect.h"
#include "Catch/Buffs/PlayerBuff.h"
#include "Catch/Buffs/PlayerBuffHandler.h"
#include "Catch/Buildings/Bridge.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Buildings/InWorldRewardedAd.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Buildings/ResourceConverter.h"
#include "Catch/Characters/CreatureCollection.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Chests/Chest.h"
#include "Catch/Chests/GachaConfig.h"
#include "Catch/Chests/QualityConfig.h"
#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Currency/CurrencySave.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Dialogue/WorldTalk.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Heroes/Abilities/HeroAbilityTargeters.h"
#include "Catch/Heroes/HeroCollection.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/CarriedSave.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/PlayerDataConfig.h"
#include "Catch/Player/Skill.h"
#include "Catch/Quests/BadgeQuestManager.h"
#include "Catch/Quests/CatchQuestSave.h"
#include "Catch/Quests/CountingConditions.h"
#include "Catch/Quests/DailyQuestManager.h"
#include "Catch/Quests/InWorldQuestNode.h"
#include "Catch/Quests/MeasuringConditions.h"
#include "Catch/Raids/Raid.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Reminders/PushNotification.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveKinds.h"
#include "Catch/Settings/InAppReviewHandler.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Shop/NECPackPopup.h"
#include "Catch/Shop/ShopItem.h"
#include "Catch/Shop/ShopSave.h"
#include "Catch/Skins/CatchSkinData.h"
#include "Catch/Skins/SkinCollection.h"
#include "Catch/Start/InitialSave.h"
#include "Catch/Util/GeneralPlayerData.h"
#include "Catch/Weather/WeatherData.h"
#include "Catch/Weather/WeatherSave.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Paths.h"

namespace Kelbo {
namespace {

// The fold makes one RegisterKind call for each type, from left to right, so RegisterKinds<Bank,
// Bridge> registers Bank and then Bridge. The name comes from the class description and not from a
// string here, so it follows whatever name the class reports there.
template <class... T>
void RegisterKinds(Engine::AssetStore& assets) {
  (assets.RegisterKind<T>(Engine::Class::Of<T>().Name()), ...);
}

// Works like RegisterKinds, but the registry is reached through SaveKinds::Get and not through the
// app, which is why no store is passed.
template <class... T>
void AddSaves() {
  (SaveKinds::Get().Add<T>(), ...);
}

// Quests need both sides: the saves hold the player's progress, and the kinds hold the quests and
// the conditions they are made of. A new condition belongs in one of the two long lists below.
void RegisterQuests(Engine::AssetStore& assets) {
  AddSaves<CatchQuestSave, DailyQuestData, BadgeCollectionSave>();
  RegisterKinds<CatchQuest, CatchQuestList, CatchQuestChain, DailyQuestConfig, BadgeData>(assets);
  RegisterKinds<CatchEnemyQuestCondition, CollectGeneratorQuestCondition, CollectLootQuestCondition,
                DepositObjectsMultiQuestCondition, DoUpgradeQuestCondition, EarnCurrencyQuestCondition,
                LevelUpHeroQuestCondition, PlayMiniGameLevelQuestCondition, PlayRaidLevelQuestCondition,
                ReachShipQuestCondition, SuckEnemyQuestCondition, SummonHeroQuestCondition,
                WalkQuestCondition>(assets);
  // The split into two lists is only for reading; one call with all these types would register the
  // same kinds in the same order.
  RegisterKinds<CatchEnemyQuestConditionTotal, EquipHeroQuestCondition, HaveBuildingQuestCondition,
                HaveBuildingUpgradeQuestCondition, HaveLevelQuestCondition, HaveShipLevelQuestCondition,
                HaveUpgradesQuestCondition, ReachAreaQuestCondition, UpgradeShipQuestCondition,
                WinLevelQuestCondition>(assets);
}

// What the screens know of: popups, dialogues, the shop.
void RegisterScreens(Engine::AssetStore& assets) {
  // Saves are added in three places: here, in RegisterQuests and in RegisterCatch. Look through
  // all of them before adding one, so that it is not listed twice.
  AddSaves<HeroCollection, ShopSave>();
  RegisterKinds<RecurringAdConfig, BuffWheelConfig, ReviewConfig, PushNotification, SimpleTimerTrigger,
                BuffWheelRefreshTrigger, BuildingUpgradeEventTrigger, WeatherEventTrigger>(assets);
  RegisterKinds<SimplePopupData, CancellablePopupData, YesNoPopupData, CurrencyInfoPopupData,
                WildcardInfoPopupData, EnhanceAllSummaryPopupData, PurchaseConfirmPopupData,
                SaveConflictPopupData>(assets);
  RegisterKinds<DialogueCharacterDatabase, DialogueData, InWorldQuestNode, ShopItem, WorldShopItem,
                DynamicQuantityShopItem, ShopQuantityCalculator, NECPackPopupData>(assets);
}

}  // namespace

void RegisterCatch(Engine::App& app) {
  // GeneralPlayerData is the save behind several small facts of the world: AreaData keeps its
  // unlocked areas there, and CameraTrigger the cameras that have already been shown.
  AddSaves<BuildingDataStore, CarriedSave, ConsumableSaveCollection, CreatureCollectionSave, CurrencySave,
           GachaCollection, GeneralPlayerData, PlayerData, PlayerMetaData, ShipCollection, SkinCollection,
           WeatherSave>();
  // AreaData and CatchWorldData show how a kind's contents are made known: each has a Describe
  // that ties a field's name to a member. Listing the class here covers the kind, and a new field
  // goes into Describe.
  RegisterKinds<AreaData, AudioClipData, Bank, Bridge, CatchWorldData, Chest, ConsumableEffect, Currency,
                DropTable, EnemyAIProfile, EnemyData, EnemyTemplate, FeatureData, GachaConfig, GameEffectData,
                HeroData, InitialSave, LevelManager, PlayerBuff, PlayerDataConfig, QualityConfig, RegionTier,
                ShipComponent, ShipConfig, Skill, WeatherData, WorldsFeatureUnlock>(app.assets);
  // Each enemy behaviour is a kind of its own, and the variants without navigation are listed
  // separately from those with it. Listing one does not bring in its sibling.
  RegisterKinds<EnemyBehaviourBreezeData, EnemyBehaviourDashData, EnemyBehaviourDigData,
                EnemyBehaviourDropObjectData, EnemyBehaviourEnableSpawnerData, EnemyBehaviourExplodeData,
                EnemyBehaviourFireProjectileData, EnemyBehaviourFleeData, EnemyBehaviourFleeNoNavData,
                EnemyBehaviourMoveDirectionData, EnemyBehaviourMoveToPlayerData, EnemyBehaviourOrbitData,
                EnemyBehaviourPoisonData, EnemyBehaviourShieldData, EnemyBehaviourSpikeData,
                EnemyBehaviourTurningFollowPlayerData, EnemyBehaviourWaitData, EnemyBehaviourWanderData,
                EnemyBehaviourWanderNoNavData>(app.assets);
  RegisterKinds<BossData, CatchSkinData, EnemyOrResourceTargeter, EnemyTargeter, EnemyTargeterRemainHooked,
                MiniBossNode, PlayerTargeter, Raid, ResourceTargeter>(app.assets);
  RegisterKinds<BaseBuilding, Generator, ResourceConverter, Machine, InWorldRewardedAd, GameRewards,
                CharacterChatData>(app.assets);
  // The channels live in the same store as the data. CatchCamera listens to its two there, and
  // triggers and zones raise them from there, so they are to be declared before a scene creates
  // such components.
  CatchChannels::Declare(app.assets);
  RegisterScreens(app.assets);
  RegisterQuests(app.assets);
}

void LoadCatchData(Engine::App& app) {
  app.assets.LoadFolder(Engine::Paths::DataFolder() + "/Catch.product");
  // Linking waits until the whole folder is read. Worlds point both back and on, through previous
  // and next, so no order of reading could have every neighbour ready in time.
  app.assets.Link();
}

}  // namespace Kelbo
