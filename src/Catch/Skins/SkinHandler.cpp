/*
 * Keeps the player's look and the skin's effect in step with the guid in the save. EquipSkin
 * writes that guid and then runs ActivateSkin, which reads it back, so the save decides what is
 * worn. The same path runs at the start, on a change to a player scene and, through OnLevelUp,
 * when a level brings a skin.
 */
#include "Catch/Skins/SkinHandler.h"

#include "Catch/Characters/CatchCollections.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Skins/CatchSkinData.h"
#include "Catch/Skins/SkinCollection.h"
#include "Catch/Util/PlayerScenes.h"
#include "Engine/Interface/Image.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

void SkinHandler::Initialize() {
  _save = SaveLoadController::Get<SkinCollection>();
  ActivateSkin();
  Engine::AssetStore& assets = Engine::App::Current().assets;
  assets.Get<VoidEvent>(CatchChannels::LevelUpdated)->AddListener(*this, [this] { OnLevelUp(); });
  Engine::App::Current().scenes.onActiveSceneChanged.Add(*this,
                                                         [this](const auto&, const Engine::SceneInfo& next) {
                                                           if (IsPlayerScene(next.buildIndex)) ActivateSkin();
                                                         });
}

void SkinHandler::ActivateSkin() {
  // Each applied effect is taken back before the next one comes, even where the same skin is put
  // on again after a scene change.
  if (_currentSkin) _currentSkin->ClearEquippedEffect();
  _currentSkin = FirstOrDefault(
      CatchCollections::Get<CatchSkinData>(),
      [&](const auto& skin) { return skin->guid == _save->equipped(); }, defaultSkin);
  if (!_currentSkin) return;
  // A scene may have no player; the effect is applied all the same.
  if (auto* player = PlayerController::Instance()) player->SetSkin(*_currentSkin);
  _currentSkin->ApplyEquippedEffect();
}

void SkinHandler::EquipSkin(const CatchSkinData& skin) {
  _save->Edit()->SetEquipped(skin);
  ActivateSkin();
}

void SkinHandler::OnLevelUp() {
  const int level = StateOf<LevelManager>()->currentLevel();
  const auto skin = Kelbo::Find(CatchCollections::Get<CatchSkinData>(),
                                [&](const auto& known) { return known->levelUnlocked == level; });
  // Level 0 would match the skins that come with no level, as their levelUnlocked is 0 too.
  if (skin && level > 0) EquipSkin(*skin);
}

void SkinIconFetcher::OnEnabled() {
  const auto* skins = SkinHandler::Instance();
  if (skins && skins->currentSkin()) player->sprite = skins->currentSkin()->icon;
}

}  // namespace Kelbo
