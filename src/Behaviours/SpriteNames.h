#pragma once

#include <memory>
#include <string>
#include <vector>

// Settings name sprites and their animations by GUID; rules, which have only texts, by
// the names that players gave.
namespace Kelbo {

class CustomSprite;
class ISpriteData;
class SpritePlayer;
struct GameDataStore;

std::shared_ptr<CustomSprite> FindSprite(const std::string& guidOrTitle);
// All that a game with this content may show. Players get no others, while its maker has those of
// everybody. Of those that it has `listed`, the ones stay that are unknown here.
std::vector<std::string> ListSprites(const GameDataStore& content, std::vector<std::string> listed);

// The GUID by which the sprite has an animation: those of a copy have others than in the original, but
// the same names.
std::string FindAnim(const ISpriteData* sprite, const std::string& guid, const std::string& name);
void PlayAnim(SpritePlayer& player, const ISpriteData* sprite, const std::string& guidOrName);

}  // namespace Kelbo
