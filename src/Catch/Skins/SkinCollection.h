#pragma once

#include <memory>
#include <optional>
#include <string>

#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

class CatchSkinData;

// Whether the player has one skin.
class SkinSave : public Editable<SkinSave> {
 public:
  static void Describe(Engine::Fields<SkinSave>& f);
  static auto Key(auto& record) { return std::tie(record.guid); }

  std::string guid;
  bool owned = false;
};

class SkinCollection : public Editable<SkinCollection, SaveObject> {
 public:
  static void Describe(Engine::Fields<SkinCollection>& f);

  const std::optional<std::string>& equipped() const { return _equipped; }  // a guid
  void SetEquipped(const CatchSkinData& skin);
  // Makes the record if it is not there.
  std::shared_ptr<const SkinSave> GetData(const CatchSkinData& skin) const;

  void VisitSubObjects(const Visitor& visitor) const override { _saveData.Visit(visitor); }

 private:
  SaveList<SkinSave> _saveData;
  std::optional<std::string> _equipped;
};

}  // namespace Kelbo
