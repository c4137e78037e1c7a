#pragma once

#include <gtest/gtest.h>

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Player/PlayerController.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Interface/RectTransform.h"
#include "tests/Catch/FullGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {

// What the settings do not reach: sounds and music without a volume of their own.
inline int CountUncontrolledSounds(FullGame& game) {
  return int(std::ranges::count_if(game.app.scenes.FindAll<Engine::AudioSource>(),
                                   [](const auto& source) { return !source->group; }));
}

// Plays with a thumb on the stick.
struct Walker {
  explicit Walker(FullGame& played) : game(played), touches(game.app.System<Engine::Input>()) {
    TimeUtility::SetDeviceClock([&clock = game.app.clock] {
      return Engine::DateTime::FromIso("2024-05-01T10:00:00Z") +
             Engine::TimeSpan::Seconds(clock.UnscaledTime());
    });
  }

  PlayerController& Player() { return *game.app.scenes.FindFirst<PlayerController>(); }
  Engine::Vector2 Place() { return Player().transform().Position().XY(); }

  void Tap(const char* name) {
    const auto* element = game.Find(name);
    ASSERT_TRUE(element) << name;
    touches.Tap(element->ScreenCenter()).Finish();
    game.app.RunFrames(2);
  }

  // Waits for what the game shows, and taps it away.
  void ReturnToHub() {
    for (int i = 0; i < 200 && CatchFSM::currentState() != CatchState::Hub; ++i) {
      if (CatchFSM::currentState() == CatchState::Dead) Tap("Back to the ship");
      game.app.RunFrames(10);
      if (CatchFSM::currentState() == CatchState::AreaUnlock && game.Find("Great")) Tap("Great");
    }
  }

  // Pushes the stick until `findWay` finds none, or for so many seconds.
  void Push(const std::function<Engine::Vector2()>& findWay, int seconds) {
    const auto* stick = game.app.scenes.FindFirst<Engine::Joystick>();
    const Engine::Vector2 center = Engine::RectTransform::Of(stick->Object())->ScreenCenter();
    touches.Down(1, center).Finish();
    for (int step = 0; step < seconds * 10; ++step) {
      const Engine::Vector2 way = findWay();
      if (way == Engine::Vector2()) break;
      touches.Move(1, center + way.Normalized() * 60).Wait(0.1f).Finish();
    }
    touches.Up(1).Finish();
  }

  // Says whether it came so near. The target may move.
  bool WalkTo(const std::function<Engine::Vector2()>& target, float distance, int seconds = 30) {
    ReturnToHub();
    const auto findWay = [&] {
      const Engine::Vector2 way = target() - Place();
      return way.Length() < distance || CatchFSM::currentState() != CatchState::Hub ? Engine::Vector2() : way;
    };
    Push(findWay, seconds);
    return (target() - Place()).Length() < distance;
  }
  bool WalkTo(const Engine::Vector2& place, float distance = 0.4f) {
    return WalkTo([&] { return place; }, distance);
  }

  // For looking at; the controls have tests of their own.
  void Picture(const std::string& name) { ScreenCheck(game.app, name).InAllShapes(); }

  FullGame& game;
  Engine::ScriptedInput touches;
};

}  // namespace Kelbo
