#include "Catch/Skins/SkinCollection.h"

#include "Catch/Skins/CatchSkinData.h"

namespace Kelbo {

void SkinSave::Describe(Engine::Fields<SkinSave>& f) {
  f.Field("guid", &SkinSave::guid).Field("owned", &SkinSave::owned);
}

// The skin that is worn stands there twice; the second one counts.
void SkinCollection::Describe(Engine::Fields<SkinCollection>& f) {
  f.Field("_saveData", &SkinCollection::_saveData)
      .Field("equipped", &SkinCollection::_equipped)
      .Field("_equipped", &SkinCollection::_equipped);
}

std::shared_ptr<const SkinSave> SkinCollection::GetData(const CatchSkinData& skin) const {
  return _saveData.GetOrAdd(*this, skin.guid);
}

void SkinCollection::SetEquipped(const CatchSkinData& skin) { _equipped = skin.guid; }

}  // namespace Kelbo
