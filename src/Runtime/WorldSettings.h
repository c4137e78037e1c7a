#pragma once

#include <memory>
#include <string_view>

namespace Kelbo {

class Entity;
class MaterialData;
class PropertyState;
struct HorizonSettings;

// Kinds of the world entity whose state takes a setting of the world or its level:
// `entity.GetPropertyState<IWorldWalls>()`.
class IWorldAudio {
 public:
  virtual ~IWorldAudio() = default;
  virtual void SetAmbientSound(PropertyState& state, std::string_view clipName, float volume) const = 0;
};

class IWorldWalls {
 public:
  virtual ~IWorldWalls() = default;
  virtual void SetWallsEnabled(PropertyState& state, bool enabled) const = 0;
};

class IWorldSeed {
 public:
  virtual ~IWorldSeed() = default;
  virtual void SetSeed(PropertyState& state, int seed) const = 0;
};

class IWorldTheme {
 public:
  virtual ~IWorldTheme() = default;
  virtual void SetTheme(PropertyState& state, std::string_view identifier) const = 0;
};

// Of any entity: what has to be collected or defeated, all of it, in whichever world it stands.
class IObjectives {
 public:
  virtual ~IObjectives() = default;
  virtual bool WantsAllOf(const Entity& entity, const PropertyState& state) const = 0;
};

class IWorldHorizon {
 public:
  virtual ~IWorldHorizon() = default;
  virtual void SetHorizon(PropertyState& state, const HorizonSettings& settings) const = 0;
  // Of levels that name none.
  virtual std::shared_ptr<MaterialData> GetDefaultHorizon() const = 0;
};

}  // namespace Kelbo
