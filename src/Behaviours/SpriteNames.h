#pragma once

#include "Content/CustomSprite.h"
#include "Content/SpritePlayer.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

// Settings name sprites and their animations by GUID; rules, which have only texts, by
// the names that players gave.
namespace Kelbo {

inline std::shared_ptr<CustomSprite> FindSprite(const std::string& guidOrTitle) {
  const auto library = StateOf<CustomSpriteLibrary>();
  if (auto known = library->GetCustomSprite(guidOrTitle)) return known;
  for (const auto& [guid, sprite] : library->CustomSprites())
    if (!guidOrTitle.empty() && sprite->Title() == guidOrTitle) return sprite;
  return nullptr;
}

inline void PlayAnim(SpritePlayer& player, const ISpriteData* sprite, const std::string& guidOrName) {
  const SpriteAnimData* named = sprite ? sprite->GetSpriteAnimByName(guidOrName) : nullptr;
  player.TryPlayAnim(named && !sprite->GetSpriteAnim(guidOrName) ? named->guid : guidOrName);
}

}  // namespace Kelbo
