#pragma once

namespace Engine {
class AssetStore;
}

// The channels that join the catching game's areas, each with its class:
// `assets.Get<VoidEvent>(CatchChannels::CurrencyChanged)`. CurrencyParticleEvent,
// AddToCargoEvent, WeatherEvent and GameEffectEvent have one channel each and are
// got without a name.
namespace Kelbo::CatchChannels {

// VoidEvent
inline constexpr const char* CurrencyChanged = "CatchCurrencyChanged";
inline constexpr const char* LevelUpdated = "CatchLevelUpdated";
inline constexpr const char* CameraReturnToPlayer = "CatchCameraReturnToPlayer";
inline constexpr const char* ReachShip = "CatchReachShip";
inline constexpr const char* Deposit = "CatchDeposit";
inline constexpr const char* ShipUpgraded = "CatchShipUpgraded";
inline constexpr const char* HeroLevelled = "CatchHeroLevelled";
inline constexpr const char* PlayMachine = "CatchPlayMachine";
inline constexpr const char* MachineWon = "CatchMachineWon";  // a level of it
inline constexpr const char* RaidWon = "CatchRaidWon";
inline constexpr const char* ExitScene = "CatchExitScene";
inline constexpr const char* CameraShake = "CatchCameraShake";
inline constexpr const char* OnboardingPlayerDown = "CatchOnboardingPlayerDown";
inline constexpr const char* OnboardingFightEnd = "CatchOnboardingFightEnd";
inline constexpr const char* BeginTutorial = "CatchBeginTutorial";
// IntEvent
inline constexpr const char* HeroesSummoned = "CatchHeroesSummoned";
inline constexpr const char* WorldChange = "CatchWorldChange";  // the new world's index
// StringEvent, with the guid of what it is about
inline constexpr const char* CreatureDeposited = "CatchCreatureDeposited";
inline constexpr const char* GeneratorCollected = "CatchGeneratorCollected";
inline constexpr const char* SkillUpgraded = "CatchSkillUpgraded";
inline constexpr const char* BuildingConstructed = "CatchBuildingConstructed";  // of the slot
// TransformEvent
inline constexpr const char* CameraGoToTransform = "CatchCameraGoToTransform";
// ComponentEvent
inline constexpr const char* LockedShown = "CatchLockedShown";

void Declare(Engine::AssetStore& assets);

}  // namespace Kelbo::CatchChannels
