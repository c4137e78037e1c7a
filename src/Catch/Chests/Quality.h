#pragma once

namespace Kelbo {

// How rare something is.
enum class Quality { Common, Uncommon, Rare, Epic, Legendary, Mythic, Exotic, COUNT, MiniBoss };

// Of those that things can have.
constexpr const char* NameOf(Quality quality) {
  constexpr const char* names[] = {"Common", "Uncommon", "Rare", "Epic", "Legendary", "Mythic", "Exotic"};
  return quality < Quality::COUNT ? names[int(quality)] : "";
}

}  // namespace Kelbo
