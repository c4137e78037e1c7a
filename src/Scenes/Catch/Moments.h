#pragma once

#include "Engine/Math/Vector3.h"

namespace Engine {
class Scene;
class SceneObject;
}  // namespace Engine

// What the catch world shows and sounds like when something has happened: the
// player is hit, a catch lies in the basket, a building is ready, a quest is done.
// Things make the sounds of what they do themselves; these are for their results.
namespace Kelbo::Scenes {

enum class Moment {
  Hurt,
  HardHit,
  Caught,
  Coins,
  Gems,
  Grown,
  Level,
  NewLook,
  Built,
  QuestDone,
  Bought,
  Weather,
  Victory
};

// Once for each scene in which the player walks; after the camera.
void AddCatchMoments(Engine::Scene& scene);
// Silent and unseen where no scene has them.
void ShowMoment(Moment moment, const Engine::Vector3& place);

// What appears in the world makes this sound, the softer the farther away it is.
void AddSound(Engine::SceneObject& made, const char* clip);

// Celebrates the building on this slot when it is ready.
void CelebrateBuilding(Engine::SceneObject& slot);

}  // namespace Kelbo::Scenes
