#pragma once

#include <algorithm>

#include "Content/CustomSprite.h"
#include "Content/SpritePlayer.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Storage/GameData.h"

// Settings name sprites and their animations by GUID; rules, which have only texts, by
// the names that players gave.
namespace Kelbo {

inline std::shared_ptr<CustomSprite> FindSprite(const std::string& guidOrTitle) {
  const auto library = StateOf<CustomSpriteLibrary>();
  if (auto known = library->GetCustomSprite(guidOrTitle)) return known;
  // Others may call theirs so, too: the game's own comes first, then the player's.
  const auto game = StateOf<CurrentGame>()->GetGameData();
  std::shared_ptr<CustomSprite> found;
  int closest = -1;
  for (const auto& [guid, sprite] : library->CustomSprites()) {
    if (guidOrTitle.empty() || sprite->Title() != guidOrTitle) continue;
    const int closeness = 2 * (game && std::ranges::count(game->sprites, guid)) +
                          (sprite->data.author == StateOf<CurrentUser>()->user.guid);
    if (closeness > closest) found = sprite;
    closest = std::max(closest, closeness);
  }
  return found;
}

inline void PlayAnim(SpritePlayer& player, const ISpriteData* sprite, const std::string& guidOrName) {
  const SpriteAnimData* named = sprite ? sprite->GetSpriteAnimByName(guidOrName) : nullptr;
  player.TryPlayAnim(named && !sprite->GetSpriteAnim(guidOrName) ? named->guid : guidOrName);
}

}  // namespace Kelbo
