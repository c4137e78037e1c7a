#pragma once

#include "Engine/Math/Vector3.h"

namespace Kelbo {

class Instance;
class RoomManager;

// Where the hero comes to stand when he enters a world.
namespace Arrival {
// On the ground beside what stands there, on this side if there is room; the point itself
// where there is none at all.
Engine::Vector3 Beside(Engine::Vector3 point, Engine::Vector3 side);
// Who comes out of a portal goes on as he came.
Engine::Vector3 Beside(const Instance& portal, const RoomManager& rooms);
}  // namespace Arrival

}  // namespace Kelbo
