#include "Engine/Rendering/Visual.h"

#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/RenderWorld.h"

namespace Engine {

Visual::Visual(Kind kind) : _world(&RenderWorld::Get()), _kind(kind) {
  _serial = _world->Visuals().empty() ? 1 : _world->Visuals().back()->_serial + 1;
  _world->Add(*this);
}
Visual::~Visual() { _world->Remove(*this); }

SortingGroup::SortingGroup() : _world(&RenderWorld::Get()) { _world->Add(*this); }
SortingGroup::~SortingGroup() { _world->Remove(*this); }

Light::Light() : _world(&RenderWorld::Get()) { _world->Add(*this); }
Light::~Light() { _world->Remove(*this); }

}  // namespace Engine
