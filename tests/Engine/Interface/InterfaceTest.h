#pragma once

#include <gmock/gmock.h>

#include "Engine/Core/App.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {

// A phone-sized screen whose units are pixels, with a player who touches elements.
class InterfaceTest : public testing::Test {
 protected:
  void Tap(const Component& component) { player.Tap(Center(component)).Finish(); }
  // Slowly enough to be no flick.
  void Drag(const Component& component, const Vector2& by) {
    player.Drag(Center(component), Center(component) + by, 1).Wait(0.1f).Finish();
  }
  static Vector2 Center(const Component& component) {
    return RectTransform::Of(component.Object())->ScreenCenter();
  }
  static Rect ScreenRect(const Component& component) {
    auto corners = RectTransform::Of(component.Object())->WorldCorners();
    return Rect::FromMinMax(corners[0].XY(), corners[2].XY());
  }

  App app;
  InterfaceSystem& system = InterfaceSystem::Get();
  ScriptedInput player{app.System<Input>()};
  Ui screen = MakeScreen();

 private:
  Ui MakeScreen() {
    RenderWorld::Get().screenSize = {390, 844};
    return Ui::Screen(app.scenes.Active(), "Screen");
  }
};

}  // namespace Engine
