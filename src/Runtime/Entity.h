#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Class.h"
#include "Engine/Math/Vector3.h"
#include "Foundation/RuntimeBase.h"
#include "Runtime/Property.h"
#include "Runtime/PropertyState.h"
#include "Storage/EntityData.h"
#include "Storage/StorageHelper.h"

namespace Engine {
class AudioClip;
}

namespace Kelbo {

class EntityLibrary;
class EntityRule;
class RuntimeLibrary;

enum class ManipulationType { None = 0, Size = 1, Rotation = 2, Height = 4, Translate = 8, All = 15 };

// What players place instances of: a name and property states. Built-in ones are
// prototypes; a game's own are copies of them.
class Entity final : public RuntimeBase, public IDataProvider {
 public:
  using States = std::vector<std::shared_ptr<PropertyState>>;
  static void Describe(Engine::Fields<Entity>& f);

  std::string entityName;
  std::shared_ptr<LibraryCategoryID> categoryID;
  std::shared_ptr<Engine::AudioClip> spawnClip;
  ManipulationType allowedManipulationTypes = ManipulationType::All;
  bool suppressIconGeneration = false;

  static std::shared_ptr<Entity> Create() { return std::make_shared<Entity>(); }
  // A copy with a new GUID, made from the same prototype, in no library. An empty
  // name keeps the old one.
  std::shared_ptr<Entity> Clone(const std::string& newEntityName = "") const;
  // "Crate_2" for the third crate.
  static std::string GenerateName(const std::string& entityName, const Entity& prototype,
                                  const EntityLibrary& entities);

  // Null on prototypes.
  const std::shared_ptr<Entity>& Prototype() const { return _prototype; }
  const Entity& GetRootPrototype() const;
  // That of its root prototype, if there is one.
  bool IsHidden() const override;
  // That of its direct prototype, if there is one.
  Engine::Vector3 InitialRotation() const;
  void SetInitialRotation(Engine::Vector3 degrees) { _initialRotation = degrees; }
  // The generated one, if there is one.
  std::shared_ptr<Engine::Sprite> GetIcon() const { return _generatedIcon ? _generatedIcon : _icon; }
  void SetIcon(std::shared_ptr<Engine::Sprite> icon) { _icon = std::move(icon); }
  void UpdateGeneratedIcon(std::shared_ptr<Engine::Sprite> icon) { _generatedIcon = std::move(icon); }
  ThumbnailData Icon() const override { return ThumbnailData(GetIcon()); }
  // For players: "Coin_0" and "Coin_1" are "Coin" and "Coin 2".
  std::string Title() const override;

  const States& Properties() const { return _properties; }
  // The first state whose property is a T; null if there is none.
  template <class T>
  PropertyState* GetPropertyState() const {
    for (const auto& state : _properties)
      if (dynamic_cast<T*>(state->GetProperty().get())) return state.get();
    return nullptr;
  }
  template <class T>
  std::shared_ptr<T> GetProperty() const {
    PropertyState* state = GetPropertyState<T>();
    return state ? std::dynamic_pointer_cast<T>(state->GetProperty()) : nullptr;
  }
  template <class T>
  bool HasProperty() const {
    return GetPropertyState<T>() != nullptr;
  }
  // By GUID, also while the state does not know its property yet.
  PropertyState* GetPropertyState(const Property& property) const;
  // Exactly this class.
  PropertyState* GetPropertyState(Engine::Class propertyClass) const;
  bool HasProperty(const Property& property) const { return GetPropertyState(property) != nullptr; }
  bool HasProperty(Engine::Class propertyClass) const { return GetPropertyState(propertyClass) != nullptr; }
  bool HasAnyProperties(const std::vector<std::shared_ptr<Property>>& properties) const;

  PropertyState& AddProperty(std::shared_ptr<Property> property);
  void AddPropertyState(std::shared_ptr<PropertyState> state) { _properties.push_back(std::move(state)); }
  int RemoveProperty(const Property& property);
  bool RemoveProperty(const PropertyState& state);
  // A new state in the place of the first one of class T; throws IndexError if there is none.
  template <class T>
  void ReplaceProperty(std::shared_ptr<Property> property) {
    ReplaceState(GetPropertyState<T>(), std::move(property));
  }

  // Its abilities, as the editor lists them; hidden properties only if asked for.
  std::vector<std::shared_ptr<EntityRule>> GetRules(bool includeHidden = false) const;

  void ValidateParameterValues();
  void ValidateRequiredProperties();

  // The stored form, in two phases. What cannot be read is kept as it was.
  void Initialize(const EntityData& data);
  void ReadFrom(const EntityData& data, RuntimeLibrary& library);
  void WriteTo(EntityData& data) const;

 private:
  void ReadProperties(const std::vector<PropertyData>& records, RuntimeLibrary& library);
  void ReplaceState(PropertyState* old, std::shared_ptr<Property> property);

  std::shared_ptr<Entity> _prototype;
  States _properties;
  std::shared_ptr<Engine::Sprite> _icon;
  std::shared_ptr<Engine::Sprite> _generatedIcon;
  Engine::Vector3 _initialRotation;
  // The document of an entity whose prototype is unknown here.
  std::optional<EntityData> _unread;
  // Properties that are unknown here, or named again.
  StorageHelper::Unread<PropertyData> _unreadProperties;
};

}  // namespace Kelbo
