/*
 * Keeps the squad, its saved form and the heroes that walk in the scene in step. Initialize reads
 * the save, turns the stored guids into hero data and spawns the squad; afterwards a changed slot
 * or a new player scene removes the spawned heroes and builds them all again. The squad holds
 * lasting data, while the active list refers to scene objects that may be gone.
 */
#include "Catch/Heroes/ActiveHeroHandler.h"

#include "Catch/Characters/CatchCollections.h"
#include "Catch/Heroes/HeroController.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/PlayerScenes.h"
#include "Engine/Core/Errors.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Collections.h"

namespace Kelbo {

using Engine::App;

std::vector<std::shared_ptr<HeroData>> ActiveHeroHandler::allHeroes() {
  return CatchCollections::Get<HeroData>();
}

void ActiveHeroHandler::Initialize() {
  _save = SaveLoadController::Get<HeroCollection>();
  const auto heroes = allHeroes();
  // Owned heroes count here whether or not they are in the squad.
  for (const auto& hero : heroes)
    if (hero->GetSave()->owned) hero->UpdateOwnedEffect();
  for (size_t i = 0; i < _squad.size(); ++i)
    _squad[i] = Kelbo::Find(heroes, [&](const auto& hero) { return hero->guid == _save->squad[i]; });
  ActivateSquad();
  App::Current().scenes.onActiveSceneChanged.Add(
      *this, [this](const auto&, const Engine::SceneInfo& next) { OnSceneChanged(next); });
}

void ActiveHeroHandler::OnSceneChanged(const Engine::SceneInfo& next) {
  if (IsPlayerScene(next.buildIndex)) ActivateSquad();
}

void ActiveHeroHandler::Clear() {
  // The member list is emptied before the first Destroy, so a NotifyDestroyed that arrives
  // meanwhile cannot change the list being walked.
  for (const auto& hero : std::exchange(_activeHeroes, {}))
    if (hero) hero->Object().Destroy();
}

// Whoever is second walks in the second place, whatever the slot.
void ActiveHeroHandler::ActivateSquad() {
  Clear();
  int place = 0;
  // With only slots 0 and 2 filled, the heroes get places 0 and 1.
  for (const auto& hero : _squad)
    if (hero) ActivateHero(hero, place++);
}

void ActiveHeroHandler::ActivateHero(const std::shared_ptr<HeroData>& data, int index) {
  const auto* player = PlayerController::Instance();
  // Without a player there is nowhere to put the hero; entering a player scene runs the whole
  // squad again.
  if (!player || !data->prefab) return;
  auto& hero = data->prefab->Instantiate<HeroController>();
  // Beside there may be water, and no way ashore.
  hero.GetTransform().SetPosition(player->GetTransform().Position());
  hero.Init(data, index);
  _activeHeroes.push_back(&hero);
}

void ActiveHeroHandler::SetSquadMember(int index, const std::shared_ptr<HeroData>& hero) {
  // Checked before anything is written, so a bad index leaves both squad and save as they were.
  if (index < 0 || index >= HeroCollection::squad_size)
    throw Engine::IndexError("The squad has no slot " + std::to_string(index) + ".");
  _squad[size_t(index)] = hero;
  _save->Edit()->squad[size_t(index)] = hero ? hero->guid : "";
  ActivateSquad();
}

void ActiveHeroHandler::NotifyDestroyed(const HeroController& hero) {
  // Also sweeps out references whose object no longer exists.
  std::erase_if(_activeHeroes, [&](const auto& known) { return !known || known == &hero; });
}

}  // namespace Kelbo
