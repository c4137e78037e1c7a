#pragma once

#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector3.h"
#include "Storage/ParameterEnums.h"

namespace Engine {
class SceneObject;
struct Bounds;
}  // namespace Engine

namespace Kelbo {

class IColliderProvider;

// Gives objects the colliders that players chose for their looks. The provider is
// null for instances that notice no contacts.
namespace CustomColliderBuilder {
using Objects = std::vector<Engine::Ref<Engine::SceneObject>>;

// A box, ball or capsule in place of the object's own collider, or none. The offset
// is its centre. A ball's radius is the size's x, a capsule's radius and height are
// x and y. False, and no change, for the other choices.
bool SetOverrideCollider(Engine::SceneObject& object, DynamicBounds bounds, Engine::Vector3 size,
                         Engine::Vector3 offset, IColliderProvider* provider);
// One box on the root around all shapes, in place of every other collider.
void ValidateBoxColliderEnvelope(const Objects& shapes, Engine::SceneObject& root,
                                 IColliderProvider* provider);
// A box around the shape, unless it has one: then false.
bool ValidateBoxCollider(Engine::SceneObject& shape, IColliderProvider* provider);
void ClearColliders(const Objects& shapes, Engine::SceneObject& root, IColliderProvider* provider);
}  // namespace CustomColliderBuilder

}  // namespace Kelbo
