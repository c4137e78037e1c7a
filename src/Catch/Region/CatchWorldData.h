#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Core/DynamicSkillType.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Math/Vector3.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class AudioClip;
class Sprite;
class Template;
}  // namespace Engine

namespace Kelbo {

class CatchQuestList;
class ShipConfig;
class WeatherData;

// A world and its place in the chain of worlds.
class CatchWorldData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<CatchWorldData>& f);

  std::string guid;
  std::string title;
  uint32_t index = 0;  // from 0, without gaps
  std::shared_ptr<Engine::AudioClip> bgm;
  std::shared_ptr<Engine::Sprite> icon;
  Engine::Vector3 playerSpawnPosition;
  std::shared_ptr<Engine::Template> worldPrefab;
  std::shared_ptr<CatchWorldData> previous, next;
  std::shared_ptr<ShipConfig> ship;  // completes the world
  std::shared_ptr<CatchQuestList> questList;
  std::vector<std::shared_ptr<WeatherData>> forecast;
  int playerLevels = 0;                                   // that the world spans
  Engine::OrderedMap<DynamicSkillType, int> skillLevels;  // that its completion guarantees

  // The chain up to this one, the nearest first.
  std::vector<const CatchWorldData*> Earlier() const;
  int SkillLevels(DynamicSkillType type) const;
  bool AreQuestsDone() const;
  // The ship is whole, and the key to the next world is there: only the order to set sail is missing.
  bool CanSailOn() const;

  // Null if there is none with that index.
  static std::shared_ptr<CatchWorldData> WithIndex(uint32_t index);
};

// The world that the player is in, once the boot has chosen it.
class CurrentCatchWorld : public StatefulObject {
 public:
  const std::shared_ptr<CatchWorldData>& current() const { return _current; }
  void SetCurrentWorld(uint32_t index) { _current = CatchWorldData::WithIndex(index); }
  // The quests of the next world are to start anew; set by a change of world.
  bool pendingWorldChange = false;

  void Reload() override {
    _current = nullptr;
    pendingWorldChange = false;
  }

 private:
  std::shared_ptr<CatchWorldData> _current;
};

}  // namespace Kelbo
