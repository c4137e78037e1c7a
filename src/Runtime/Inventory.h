#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/OrderedMap.h"
#include "Foundation/StatefulObject.h"
#include "Storage/ParameterEnums.h"

namespace Engine {
class AudioClip;
class Sprite;
}  // namespace Engine

namespace Kelbo {

class Entity;
enum class AnimationClipType;

enum class WeaponType { None, Melee, Gun };

struct Weapon {
  std::string entityGuid;
  float damage = 0;
  std::shared_ptr<Engine::AudioClip> soundFx;  // of an attack
  WeaponType weaponType = WeaponType::None;
  WeaponAim aimType = WeaponAim::ManualAim;
  std::shared_ptr<Engine::Sprite> icon;
  AnimationClipType animation{};  // of an attack
  float attacksPerSecond = 0;
  std::shared_ptr<Entity> projectile;

  bool IsEmpty() const { return entityGuid.empty(); }
};

// What the player holds and picked up in this run.
class Inventory final : public StatefulObject {
 public:
  // With the entity's GUID.
  Engine::Event<const std::string&> onItemPickedUp;

  bool IsArmed() const { return !_carried.weapon.IsEmpty(); }
  bool IsArmedWith(WeaponType type) const { return _carried.weapon.weaponType == type; }
  const Weapon& GetWeapon() const { return _carried.weapon; }
  // Replaces the one that is held; counts as an item too.
  void PickUpWeapon(Weapon weapon);
  void AddItem(const std::string& entityGuid);
  int GetCount(std::string_view entityGuid) const;
  bool Contains(std::string_view entityGuid) const { return _carried.items.Contains(entityGuid); }
  void Clear() { _carried = {}; }

  // As checkpoints keep it.
  struct Carried {
    Engine::OrderedMap<std::string, int> items;
    Weapon weapon;
  };
  const Carried& GetCarried() const { return _carried; }
  void SetCarried(Carried carried) { _carried = std::move(carried); }

 private:
  Carried _carried;
};

// What the player achieved in this run, for the screen at its end.
class AchievementTracker final : public StatefulObject {
 public:
  const std::vector<std::string>& CompletedQuests() const { return _completedQuests; }
  const std::string& UnlockedTier() const { return _unlockedTier; }
  void AddCompletedQuest(const std::string& guid);
  void SetUnlockedTier(const std::string& guid) { _unlockedTier = guid; }
  void Reset();

 private:
  std::vector<std::string> _completedQuests;
  std::string _unlockedTier;
};

}  // namespace Kelbo
