#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Value.h"

// Entities as code and tools describe them: by the names of kinds and settings
// instead of GUIDs, with values in the form in which games store them.
namespace Kelbo {

class Entity;
class ParameterType;
class Property;
struct EntityData;

// "Health.healthPoints": the kind's name among the assets, and the parameter's key.
// "Health" alone only adds the kind.
struct EntitySetting {
  std::string name;
  Engine::Value value;
};

namespace EntitySettings {

using Settings = std::vector<EntitySetting>;

// Both; of the same setting, the later one holds.
Settings operator+(Settings settings, const Settings& more);

// Throw MissingKeyError for an unknown one.
std::shared_ptr<Property> FindKind(std::string_view name);
std::shared_ptr<ParameterType> FindType(std::string_view setting);

// The entity gets the kinds that it lacks.
void Apply(const Settings& settings, Entity& entity);
void Apply(const Settings& settings, EntityData& entity);

// ---- Values
Engine::Value ModelSkin(std::string_view key);
Engine::Value CharacterSkin(std::string_view key);
Engine::Value Color(std::string_view key);
Engine::Value Effect(std::string_view key);
Engine::Value ScreenEffect(std::string_view key);
Engine::Value Sky(std::string_view key);
Engine::Value Filter(std::string_view key);
Engine::Value Horizon(std::string_view key);
Engine::Value Icon(std::string_view key);
Engine::Value Vector(float x, float y, float z = 0);

}  // namespace EntitySettings
}  // namespace Kelbo
