#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Foundation/IDataProvider.h"

namespace Kelbo {

class IParameter;
class PropertyState;

// A row in the editor's list of what an entity does and is: what players call an ability.
// `Rule` means that in the names of this family, and in those of the editor that deal with
// it: `DeleteRule`, `SelectRule`, `RulesPage`. What makers write is a `Rule` alone.
class RuleBase : public IDataProvider {
 public:
  virtual std::string Name() const = 0;
  virtual std::string Description() const = 0;
  virtual std::shared_ptr<Engine::Sprite> GetIcon() const = 0;
  // The values that the row shows.
  virtual std::vector<std::shared_ptr<IParameter>> Parameters() const { return {}; }

  ThumbnailData Icon() const override { return ThumbnailData(GetIcon()); }
  std::string Title() const override { return Name(); }
};

// A row that stands for a part of the entity.
class EntityRule : public RuleBase, public IDeletableDataProvider {
 public:
  explicit EntityRule(bool canDelete) : _canDelete(canDelete) {}
  static std::shared_ptr<EntityRule> CreateRule(std::shared_ptr<PropertyState> state, bool canDelete);

  bool CanDelete() const override { return _canDelete; }
  virtual std::string Guid() const = 0;
  virtual const std::shared_ptr<PropertyState>& State() const = 0;

 private:
  bool _canDelete;
};

// The row of one property; the state must know its property.
class PropertyRule final : public EntityRule {
 public:
  PropertyRule(std::shared_ptr<PropertyState> state, bool canDelete)
      : EntityRule(canDelete), _state(std::move(state)) {}

  std::string Name() const override;
  std::string Description() const override;
  std::shared_ptr<Engine::Sprite> GetIcon() const override;
  std::vector<std::shared_ptr<IParameter>> Parameters() const override;
  std::string Guid() const override;
  const std::shared_ptr<PropertyState>& State() const override { return _state; }

 private:
  std::shared_ptr<PropertyState> _state;
};

// A row for a setting that is no property.
class FactBase : public RuleBase {
 public:
  std::string name;
  std::string description;
  std::shared_ptr<Engine::Sprite> icon;

  std::string Name() const override { return name; }
  std::string Description() const override { return description; }
  std::shared_ptr<Engine::Sprite> GetIcon() const override { return icon; }
};

}  // namespace Kelbo
