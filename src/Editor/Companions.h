#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Ref.h"

namespace Kelbo {

class Entity;
class GameEditor;
class Property;

// What an ability needs around it, so that it does what it says as soon as it is learned.
namespace Companions {

using Properties = std::vector<std::shared_ptr<Property>>;

// Itself and, before it, what it needs and the entity lacks.
Properties WithNeeded(const Entity& entity, const std::shared_ptr<Property>& property);
// With all that it needs. A new look takes the place of the old one.
bool CanLearn(const Entity& entity, const std::shared_ptr<Property>& property);

// The game gets the things that the ability's settings name from the start.
void BringThings(GameEditor& editor, const Property& property);
// What something new waits for, such as a door for its key.
void BringWhatOpens(GameEditor& editor, const Entity& entity);
// Whoever puts up a first flag wants to win there, whatever the goal was `before`. That is the goal again
// when no flag stands any more.
void FollowFlag(const GameEditor& editor, Entity& flag, Engine::Ref<Entity>& before);
// The screen gets the button or stick that the ability obeys, and the hero learns to use
// a weapon.
void BringControls(GameEditor& editor, Entity& learner, const Property& property);

}  // namespace Companions
}  // namespace Kelbo
