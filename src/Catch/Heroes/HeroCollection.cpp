#include "Catch/Heroes/HeroCollection.h"

#include "Catch/Heroes/HeroData.h"

namespace Kelbo {

void HeroSave::Describe(Engine::Fields<HeroSave>& f) {
  f.Field("guid", &HeroSave::guid)
      .Field("owned", &HeroSave::owned)
      .Field("level", &HeroSave::level)
      .Field("cards", &HeroSave::cards);
}
void HeroCollection::Describe(Engine::Fields<HeroCollection>& f) {
  f.Field("_saveData", &HeroCollection::_saveData).Field("_squad", &HeroCollection::squad);
}

std::shared_ptr<HeroSave> HeroCollection::GetData(const HeroData& hero) {
  return _saveData.GetOrAdd(&HeroSave::guid, hero.guid, *this);
}

void HeroCollection::Process() {
  if (squad.size() >= squad_size) return;
  squad.resize(squad_size);
  SetDirty();
}

}  // namespace Kelbo
