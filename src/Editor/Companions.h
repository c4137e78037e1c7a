#pragma once

#include <memory>
#include <vector>

namespace Kelbo {

class Entity;
class GameEditor;
class Property;

// What an ability needs around it, so that it does what it says as soon as it is learned.
namespace Companions {

using Properties = std::vector<std::shared_ptr<Property>>;

// Itself and, before it, what it needs and the entity lacks.
Properties WithNeeded(const Entity& entity, const std::shared_ptr<Property>& property);
// All of these together, each with what it needs. A new look takes the place of the old one.
bool CanLearn(const Entity& entity, const Properties& wanted);

// The game gets the things that the ability's settings name from the start.
void BringThings(GameEditor& editor, const Property& property);
// What something new waits for, such as a door for its key: the last one that was made and stands
// somewhere.
void BringWhatOpens(GameEditor& editor, const Entity& entity);
// The screen gets the button or stick that the ability obeys, and the hero learns to use
// a weapon.
void BringControls(GameEditor& editor, Entity& learner, const Property& property);
// In games whose heroes have weapons that they never learned to use.
void BringControlsOfWeapons(GameEditor& editor);

}  // namespace Companions
}  // namespace Kelbo
