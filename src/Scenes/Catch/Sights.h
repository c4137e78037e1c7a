#pragma once

#include "Engine/Math/Vector2.h"

namespace Engine {
class AssetStore;
class SceneObject;
class SpriteRenderer;
}  // namespace Engine

// What one comes upon on a walk.
namespace Kelbo::Scenes {

// Templates "Catch lost lantern" and so on, and "Catch thorns". After the pictures.
void DeclareCatchSights(Engine::AssetStore& assets);

// A spyglass: whoever stands there looks out to sea, where the monster still swims.
void AddLookout(Engine::SceneObject& world, const Engine::Vector2& place, const Engine::Vector2& shown);
// The sea flows between two shores.
void AddCurrent(Engine::SceneObject& world, const Engine::Vector2& from, const Engine::Vector2& to);
// Somebody who stands there breathes, each in an own time.
void LetBreathe(Engine::SpriteRenderer& picture);

}  // namespace Kelbo::Scenes
