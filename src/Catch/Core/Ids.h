#pragma once

#include <span>

#include "Catch/Core/StringHash.h"
#include "Engine/Core/Fields.h"

// What the catching game names in data and saves: its states, features, stat
// effects and sounds. Each one's number is the hash of its name. Data files may
// write the name.
namespace Kelbo {

// clang-format off
#define KELBO_CATCH_STATES(X)                                                                            \
  X(Ads) X(AreaUnlock) X(AreaUnlockPreview) X(Badges) X(BossFight) X(BossFinish) X(BossLoader)           \
  X(BossSummary) X(Bridge) X(Buffs) X(CameraMove) X(Cheats) X(Chest) X(ConsumableEffects)                \
  X(CreatureCollection) X(DailyQuests) X(Dead) X(Email) X(GameSummary) X(GenerationSummary) X(Heroes)    \
  X(Hub) X(InAppReview) X(InitialTutorial) X(InWorldQuestBegin) X(InWorldQuestEnd) X(InWorldRewardedAd)  \
  X(Play) X(PlayerSkills) X(PreLevelUp) X(QuestPreview) X(Raid) X(RaidSummary) X(RaidWin)                \
  X(ResourceConvert) X(Settings) X(ShipTransform) X(ShipUpgrade) X(Shop) X(Skins) X(Summon)              \
  X(WeatherSummary) X(WeatherXP) X(WorldSelect) X(XP)

#define KELBO_CATCH_FEATURES(X)                                                                          \
  X(Badges) X(BannerAds) X(BuffWheel) X(CatchRewardedAd) X(Collection) X(ConsumableEffects)              \
  X(DailyQuests) X(HeroEnhanceAll) X(Heroes) X(HeroSlot2) X(HeroSlot3) X(InterstitialAds)                \
  X(InWorldRewardedAds) X(MinigameAds) X(ShipUpgrade) X(Shop) X(SkillAds) X(Skin) X(Weather) X(Worlds)

#define KELBO_CATCH_EFFECTS(X)                                                                           \
  X(Capacity) X(CapacityAdditive) X(CapacityPercentage) X(DamageAdditive) X(DamageBoost)                 \
  X(DamagePercentage) X(HealthPercentage) X(HooksAdditive) X(HPRegeneration) X(MaxHP) X(NumHooks)        \
  X(RangeAdditive) X(RangeBoost) X(RangePercentage) X(SpeedAdditive) X(SpeedBoost) X(SpeedPercentage)    \
  X(XPBoost)

#define KELBO_CATCH_SOUNDS(X)                                                                            \
  X(EnterTriggerPad) X(HookAttach) X(HookDetach) X(HookFire) X(HookRetract) X(NotEnoughCurrency)         \
  X(OnBeamUp) X(OnboardingPlayerBye) X(OnboardingPlayerImpact) X(OnboardingPlayerRotate)                 \
  X(OnboardingTentacleHit) X(OnboardingTentacleSwat) X(OnBuffWheelTick) X(OnButtonClick) X(OnChestOpen)  \
  X(OnClaimQuest) X(OnCollectLumberyard) X(OnCollectMint) X(OnCollectQuarry) X(OnDecode)                 \
  X(OnHeroActivate) X(OnHeroCardShown) X(OnHeroDeactivate) X(OnHookSuck) X(OnLevelUp) X(OnPlayGame)      \
  X(OnSkipLevel) X(OnSummon) X(OnUpgrade) X(PlayerDeath) X(PlayerPayResourceDecrement) X(PlayerRespawn)  \
  X(ResourceSucked)

// clang-format on

#define KELBO_CATCH_ID(name) name = StringHash(u"" #name),

// `Hub` is roaming in the catch world; the others are its screens and sequences.
enum class CatchState : int { Invalid = -1, None = 0, KELBO_CATCH_STATES(KELBO_CATCH_ID) };
// What opens in the course of the game.
enum class Feature : int { Invalid = -1, None = 0, KELBO_CATCH_FEATURES(KELBO_CATCH_ID) };
// What can change the player's stats.
enum class GameEffect : int { Invalid = -1, None = 0, KELBO_CATCH_EFFECTS(KELBO_CATCH_ID) };
enum class SFX : int { Invalid = -1, None = 0, KELBO_CATCH_SOUNDS(KELBO_CATCH_ID) };

#undef KELBO_CATCH_ID

// Without Invalid and None.
template <class E>
std::span<const std::string_view> NamesOf();
template <>
std::span<const std::string_view> NamesOf<CatchState>();
template <>
std::span<const std::string_view> NamesOf<Feature>();
template <>
std::span<const std::string_view> NamesOf<GameEffect>();
template <>
std::span<const std::string_view> NamesOf<SFX>();

// A number, or one of the names; throws a FormatError for another text.
int ReadId(const Engine::Value& value, std::span<const std::string_view> names);

template <class E>
struct IdCodec {
  static Engine::Value Write(const E& id) { return int64_t(id); }
  static void Read(E& target, const Engine::Value& value, const Engine::FieldContext&) {
    target = E(ReadId(value, NamesOf<E>()));
  }
};

}  // namespace Kelbo

template <>
struct Engine::FieldCodec<Kelbo::CatchState> : Kelbo::IdCodec<Kelbo::CatchState> {};
template <>
struct Engine::FieldCodec<Kelbo::Feature> : Kelbo::IdCodec<Kelbo::Feature> {};
template <>
struct Engine::FieldCodec<Kelbo::GameEffect> : Kelbo::IdCodec<Kelbo::GameEffect> {};
template <>
struct Engine::FieldCodec<Kelbo::SFX> : Kelbo::IdCodec<Kelbo::SFX> {};
