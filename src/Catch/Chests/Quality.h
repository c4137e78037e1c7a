#pragma once

namespace Kelbo {

// How rare something is.
enum class Quality { Common, Uncommon, Rare, Epic, Legendary, Mythic, Exotic, COUNT, MiniBoss };

}  // namespace Kelbo
