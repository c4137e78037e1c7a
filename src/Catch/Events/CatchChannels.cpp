/*
 * Puts the catching game's named channels into the asset store, grouped by the event class that
 * carries their payload. A channel has to be declared here under the same class with which it is
 * later fetched.
 */
#include "Catch/Events/CatchChannels.h"

#include "Engine/Assets/AssetStore.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

void CatchChannels::Declare(Engine::AssetStore& assets) {
  // The constants stand for the stored names: Deposit, for one, is declared as "CatchDeposit".
  for (const char* name : {CurrencyChanged, LevelUpdated, CameraReturnToPlayer, ReachShip, Deposit,
                           ShipUpgraded, HeroLevelled, PlayMachine, MachineWon, RaidWon, ExitScene})
    assets.Declare<VoidEvent>(name);
  for (const char* name : {HeroesSummoned, WorldChange}) assets.Declare<IntEvent>(name);
  for (const char* name : {CreatureDeposited, GeneratorCollected, SkillUpgraded, BuildingConstructed})
    assets.Declare<StringEvent>(name);
  for (const char* name : {CameraShake, OnboardingPlayerDown, OnboardingFightEnd, BeginTutorial})
    assets.Declare<VoidEvent>(name);
  assets.Declare<TransformEvent>(CameraGoToTransform);
  assets.Declare<ComponentEvent>(LockedShown);
}

}  // namespace Kelbo
