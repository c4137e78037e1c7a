/*
 * Keeps the lists of visuals, cameras, lights and sorting groups for the running app, along with
 * its screen passes. Get makes it on first use as a system of the app, and the constructor hooks
 * it into the frame: live visuals are animated in one phase, and empty places in the extra passes
 * are cleared in the Draw phase.
 */
#include "Engine/Rendering/RenderWorld.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Rendering/Visual.h"

namespace Engine {
namespace {

// The object must be in the list, as erasing the end is not allowed. The others keep their order,
// on which Sun depends.
template <class T>
void Erase(std::vector<T*>& list, T& gone) {
  list.erase(std::find(list.begin(), list.end(), &gone));
}

}  // namespace

RenderWorld::RenderWorld() {
  auto speedLines = std::make_shared<ScreenPass>();
  speedLines->name = "AnimeSpeedLines";
  screenPasses.push_back(std::move(speedLines));
  App& app = App::Current();
  app.frame.Add(FramePhase::Animate, [this, &app] {
    const float seconds = app.clock.DeltaTime();
    // Counting by index stays valid if an Animate adds visuals and the list moves in memory.
    for (size_t i = 0; i < _visuals.size(); ++i)
      if (_visuals[i]->IsLive()) _visuals[i]->Animate(seconds);
  });
  app.frame.Add(FramePhase::Draw, [this] {
    for (const auto& pass : extraPasses) std::erase(pass->visuals, nullptr);
  });
}

RenderWorld::~RenderWorld() = default;

RenderWorld& RenderWorld::Get() {
  App& app = App::Current();
  RenderWorld* world = app.FindSystem<RenderWorld>();
  return world ? *world : app.AddSystem<RenderWorld>();
}

ScreenPass* RenderWorld::FindScreenPass(std::string_view name) const {
  for (const auto& pass : screenPasses)
    if (pass->name == name) return pass.get();
  return nullptr;
}

const std::shared_ptr<Texture>& RenderWorld::SoftDot() {
  if (_softDot) return _softDot;
  constexpr int Size = 32;
  _softDot = std::make_shared<Texture>(Size, Size);
  for (int y = 0; y < Size; ++y)
    for (int x = 0; x < Size; ++x) {
      // Reaches 1 at 15 pixels from the centre, so the outermost pixels are clear.
      const float distance = Vector2(x - (Size - 1) / 2.0f, y - (Size - 1) / 2.0f).Length() / (Size / 2 - 1);
      // Full up to a distance of 0.6, then smoothly down: 0.8 gives an edge of 0.5 and an alpha of
      // 0.5.
      const float edge = Clamp01((1 - distance) * 2.5f);
      _softDot->SetPixel(x, y, Color(1, 1, 1, edge * edge * (3 - 2 * edge)).ToColor32());
    }
  return _softDot;
}

// The first live light in the list, or null.
Light* RenderWorld::Sun() const {
  for (Light* light : _lights)
    if (light->IsLive()) return light;
  return nullptr;
}

// Needs the list sorted by serial and the visual in it; otherwise the search would hit another
// one.
void RenderWorld::Remove(Visual& visual) {
  // Serials rise, so a scene with thousands of visuals goes quickly.
  _visuals.erase(std::lower_bound(_visuals.begin(), _visuals.end(), visual.Serial(),
                                  [](const Visual* v, uint32_t serial) { return v->Serial() < serial; }));
}
void RenderWorld::Remove(Camera& camera) { Erase(_cameras, camera); }
void RenderWorld::Remove(Light& light) { Erase(_lights, light); }
void RenderWorld::Remove(SortingGroup& group) { Erase(_groups, group); }

}  // namespace Engine
