#pragma once

#include <memory>
#include <string>

#include "Engine/Math/Color.h"
#include "Engine/Math/Vector3.h"

namespace Engine {
class AssetStore;
class Clip;
class SceneObject;
class Sprite;
class SpriteRenderer;
class Template;
}  // namespace Engine

// What stands and moves in the catch worlds, as templates: "Catch player", "Catch
// ship", "Catch slime" and so on. Numbers, rewards and behaviours are data.
namespace Kelbo {
class SuckableHealthBar;
}

namespace Kelbo::Scenes {

void DeclareCatchPlayer(Engine::AssetStore& assets);
void DeclareCatchCreatures(Engine::AssetStore& assets);
void DeclareCatchHeroes(Engine::AssetStore& assets);
// White drawings that stand for things, and take any colour.
void DeclareCatchSigns(Engine::AssetStore& assets);
void DeclareCatchThings(Engine::AssetStore& assets);

// ---- For builders of worlds and buildings

std::shared_ptr<Engine::Template> CatchTemplate(const std::string& name);
// Sprite "catch/…" or one of our icons, as a child. Higher orders are in front.
Engine::SpriteRenderer& AddPicture(Engine::SceneObject& parent, const std::string& sprite,
                                   const Engine::Vector3& place = {}, float scale = 1, int order = 0);
// One that is so high, whatever its size.
Engine::SpriteRenderer& AddIcon(Engine::SceneObject& parent, const std::string& icon,
                                const Engine::Color& color, const Engine::Vector3& place, float height,
                                int order = 0);
// Lies on the ground.
void AddShadow(Engine::SceneObject& parent, float width, int order = -1);

// Below it stands what shows of something that moves.
Engine::SceneObject& AddLook(Engine::SceneObject& object);
// The hooks find it, and nothing is stopped by it.
void MakeCatchable(Engine::SceneObject& object, float radius, float height);
// The steps of a character, "catch/…", in the picture of the child "Body".
std::shared_ptr<Engine::Clip> WalkClip(const std::string& sprite, float seconds);
// How worn it is, above it; hidden until it is caught.
SuckableHealthBar& AddHealthBar(Engine::SceneObject& object, float height);
// A currency that lies in the world.
void BuildLoot(Engine::SceneObject& object, const std::string& sprite, const std::string& currency,
               int amount);
// It sheds sparks, and bursts when it is caught.
void AddCatchFeedback(Engine::SceneObject& object, Engine::SpriteRenderer& picture, float height);

}  // namespace Kelbo::Scenes
