#pragma once

#include "Engine/Physics/BulletMath.h"

namespace Engine {

// Levels are walls and floors of many static boxes. Where two of them meet, a body
// that slides along hits the edge of the next one, which throws it up or back. This
// makes a contact with such an edge one with the face that they form together.
void SmoothSeam(btManifoldPoint& contact, const btCollisionObjectWrapper& first,
                const btCollisionObjectWrapper& second, btBroadphaseInterface& broadphase);

}  // namespace Engine
