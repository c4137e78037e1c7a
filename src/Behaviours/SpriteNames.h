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
struct CustomSpriteData;
struct GameDataStore;

// Players may call paintings alike. To a thing, a title means the painting that it wears, or else the
// first one that the game lists. `own` is that of the thing: the last one that was found for it by GUID.
std::shared_ptr<CustomSprite> FindSprite(const std::string& guidOrTitle, std::string& own);
// Before a painting gets its title. The game means this one by it from now on, unless it has meant one of the
// same player or of the game's maker: then this is for something else.
void GiveTitle(const CustomSpriteData& painted);
// All that a game with this content may show. Players get no others, while its maker has those of
// everybody. Of those that it has `listed`, the ones stay that are unknown here.
std::vector<std::string> ListSprites(const GameDataStore& content, const std::vector<std::string>& listed);

// The GUID by which the sprite has an animation: those of a copy have others than in the original, but
// the same names.
std::string FindAnim(const ISpriteData* sprite, const std::string& guid, const std::string& name);
void PlayAnim(SpritePlayer& player, const ISpriteData* sprite, const std::string& guidOrName);

}  // namespace Kelbo
