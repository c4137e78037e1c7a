/*
 * Holds the player's records of heroes, found by guid, and who stands in which slot of the squad.
 */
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

std::shared_ptr<const HeroSave> HeroCollection::GetData(const HeroData& hero) const {
  return _saveData.GetOrAdd(*this, hero.guid);
}

void HeroCollection::Process() {
  // A list of 1 grows to 3, the new slots empty; a longer one is left as it is.
  if (squad.size() >= squad_size) return;
  squad.resize(squad_size);
}

}  // namespace Kelbo
