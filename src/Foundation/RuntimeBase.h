#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "Engine/Assets/Asset.h"
#include "Foundation/IDataProvider.h"

namespace Kelbo {

class LibraryCategoryID;

// Everything that stored games name by GUID: entries, property kinds, parameter
// types, entities, rules, models, levels.
class RuntimeBase : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<RuntimeBase>& f);

  // Never changes once the object is registered.
  std::string guid;

  // Left out of pickers and libraries, but usable.
  virtual bool IsHidden() const { return _isHidden; }
  void SetHidden(bool isHidden) { _isHidden = isHidden; }

  // The GUID of a part of something, the same in every run and for ever.
  static std::string DeriveGuid(std::string_view ownerGuid, std::string_view key);

 protected:
  bool _isHidden = false;
};

// Base of what the editor's libraries list.
class RuntimeHandlerBase : public RuntimeBase, public IDataProvider, public IDescriptionDataProvider {
 public:
  static void Describe(Engine::Fields<RuntimeHandlerBase>& f);

  std::string handlerName;
  std::string description;
  std::shared_ptr<Engine::Sprite> icon;
  std::shared_ptr<LibraryCategoryID> categoryID;

  bool HasCategory() const { return categoryID != nullptr; }
  std::string Description() const override { return description; }
  ThumbnailData Icon() const override { return ThumbnailData(icon); }
  std::string Title() const override { return handlerName; }
};

}  // namespace Kelbo
