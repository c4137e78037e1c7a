#pragma once

#include <memory>
#include <optional>
#include <string>

#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

class CatchSkinData;

// Whether the player has one skin.
class SkinSave : public SaveSubObject {
 public:
  static void Describe(Engine::Fields<SkinSave>& f);

  std::string guid;
  bool owned = false;
};

class SkinCollection : public SaveObject {
 public:
  static void Describe(Engine::Fields<SkinCollection>& f);

  const std::optional<std::string>& equipped() const { return _equipped; }  // a guid
  void SetEquipped(const CatchSkinData& skin);
  // Makes the record if it is not there.
  std::shared_ptr<SkinSave> GetData(const CatchSkinData& skin);

  void VisitSubObjects(const Visitor& visitor) const override { _saveData.Visit(visitor); }

 private:
  SaveList<SkinSave> _saveData;
  std::optional<std::string> _equipped;
};

}  // namespace Kelbo
