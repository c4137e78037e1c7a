#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Database/KitsDB.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Runtime/Property.h"

namespace Kelbo {

class ButtonMenu;
class CurrentUser;
class Entity;
class EntitySpriteGenerator;
class GameEditor;
class Rule;
class RuntimeLibrary;
class SelectedInstanceData;
struct KitDescriptor;

struct ApplyKitResult {
  std::string guid;                  // that the kit's entity was given; empty: the player chose otherwise
  Engine::Ref<Instance> uiInstance;  // of a kit for the screen; absent for others
};

// Packs a thing with what it needs to work in another game, and unpacks it there.
//
//   const auto packing = kits->CreateKit(&instance, "Jumper", "It jumps.", "Enemies", false);
//   co_await packing;
//   const auto unpacking = kits->ApplyKit(kit.guid);
//   const ApplyKitResult made = co_await unpacking;
//
// A game has one player, one camera for each world and the like: a kit of such a thing
// changes the one that is there, as the player chooses.
class KitManager final : public Engine::Component {
 public:
  KitManager();

  // ---- Set by the scene
  Engine::Ref<GameEditor> context;
  Engine::Ref<EntitySpriteGenerator> entitySpriteGenerator;
  // First: add to what the game has. Second: replace it. Third: neither.
  Engine::Ref<ButtonMenu> applyOptionsMenu;
  // What has any of these works in its own game only.
  std::vector<std::shared_ptr<Property>> excludeProperties;
  // What is taken over where a kit is added to what the game has, beside its rules.
  std::vector<std::shared_ptr<Property>> additiveUpdateProperties;

  bool IsKittable(const Instance& instance) const;
  bool CanDeleteKit(const KitDescriptor& kit) const;
  bool IsKitApplicable(const KitDescriptor& kit) const;
  // The kit's thing is one of those that a game has once.
  bool KitAllowsAdditive(const KitContents& kit) const;

  Engine::Task<> CreateKit(Engine::Ref<Instance> instance, std::string name, std::string description,
                           std::string category, bool isPublic);
  // Fails, and changes nothing, where the kit is gone.
  Engine::Task<ApplyKitResult> ApplyKit(std::string kitGuid);

 private:
  using Entities = std::vector<std::shared_ptr<Entity>>;

  bool HasRole(const EntityData& entity, const Property& role) const;
  std::shared_ptr<Entity> GetExistingEntity(const EntityData& entity) const;
  void ProcessEntityDataAdditively(KitContents& kit, const std::map<std::string, std::string>& renamed) const;
  // Those that its rules name, where the game lacks them.
  void BringBlocks(KitContents& kit) const;
  std::shared_ptr<Entity> ApplyEntityData(EntityData& data) const;
  Entities AddToGame(KitContents& kit) const;
  // What it can do beside that may need a button, or the hero's hand.
  void BringControls(Entity& entity, const std::vector<std::shared_ptr<PropertyState>>& known) const;
  void ShowAnew(const std::shared_ptr<Entity>& entity) const;
  Instance& CreateUIInstance(const std::shared_ptr<Entity>& entity) const;

  std::shared_ptr<RuntimeLibrary> _library;
  std::shared_ptr<CurrentUser> _currentUser;
  std::shared_ptr<SelectedInstanceData> _selectedInstance;
  std::shared_ptr<Property> _playerTag, _cameraTag, _gameTag, _worldProperty;
};

}  // namespace Kelbo
