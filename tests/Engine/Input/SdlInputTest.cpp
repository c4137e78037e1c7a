/*
 * Hands made-up SDL events to SdlInput and checks the fingers, keys and wheel that Input reports
 * after a frame. Events go either straight to Handle or through SDL's own queue and Poll. The
 * window is 400 by 200, and the expected positions follow from that, with y turned round to count
 * from the bottom.
 */
#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Input/SdlInput.h"

namespace Engine {
namespace {

class SdlInputTest : public testing::Test {
 protected:
  SdlInputTest() {
    // The dummy driver needs no display. SDL reads the variable when video starts, so it has to be
    // set before SDL_Init.
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    SDL_Init(SDL_INIT_VIDEO);
    window = SDL_CreateWindow("", 0, 0, 400, 200, SDL_WINDOW_HIDDEN);
    // The source is optional so that it can be made here, once SDL and the window exist, and not
    // with the other members.
    source.emplace(input);
  }
  ~SdlInputTest() override {
    SDL_DestroyWindow(window);
    SDL_Quit();
  }
  void Button(int button, bool down, int x, int y, uint32_t which = 0) {
    SDL_Event event{};
    event.type = down ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
    // The values follow the order of SDL's struct: type, timestamp, window, mouse, button, state,
    // clicks, padding, x, y.
    event.button = {event.type, 0, SDL_GetWindowID(window), which, uint8_t(button), down, 1, 0, x, y};
    source->Handle(event);
  }
  void Motion(int x, int y) {
    SDL_Event event{};
    event.type = SDL_MOUSEMOTION;
    event.motion.windowID = SDL_GetWindowID(window);
    event.motion.x = x;
    event.motion.y = y;
    source->Handle(event);
  }

  App app;
  Input& input = app.AddSystem<Input>(app);
  SDL_Window* window;
  std::optional<SdlInput> source;
};

TEST_F(SdlInputTest, TheMouseIsAFinger) {
  Motion(10, 20);
  app.RunFrame();
  EXPECT_TRUE(input.Fingers().empty());
  // A pixel's centre is meant, hence the halves: x is 10 + 0.5 and y is 200 - 20 - 0.5 = 179.5.
  EXPECT_EQ(input.PointerPosition(), Vector2(10.5f, 179.5f));
  Button(SDL_BUTTON_LEFT, true, 10, 20);
  // The window system reports touches once more as a mouse.
  Button(SDL_BUTTON_LEFT, true, 10, 20, SDL_TOUCH_MOUSEID);
  Motion(15, 10);
  app.RunFrame();
  ASSERT_EQ(input.Fingers().size(), 1u);
  EXPECT_EQ(input.Fingers()[0].delta, Vector2(5, 10));
  Button(SDL_BUTTON_LEFT, false, 15, 10);
  app.RunFrames(2);
  EXPECT_TRUE(input.Fingers().empty());
}

// While the program rests, the library marks how far it has looked for events.
TEST_F(SdlInputTest, WhatEndsARestIsTakenAtOnce) {
  SDL_Event mark{}, wheel{};
  mark.type = SDL_POLLSENTINEL;
  wheel.type = SDL_MOUSEWHEEL;
  wheel.wheel.preciseY = 1;
  // The mark lies in the queue ahead of the wheel, so a Poll that stopped there would deliver the
  // wheel too late.
  SDL_PushEvent(&mark);
  SDL_PushEvent(&wheel);
  source->Poll();
  app.RunFrame();
  EXPECT_EQ(input.Wheel().y, 1);
}

TEST_F(SdlInputTest, TouchesAreFingersInPixels) {
  // SDL gives touch positions as fractions of the window: 0.25 is x = 100, and from the top y =
  // 50, which is 150 from the bottom.
  auto touch = [&](uint32_t type, int64_t finger, float x, float y) {
    SDL_Event event{};
    event.type = type;
    event.tfinger.fingerId = finger;
    event.tfinger.x = x;
    event.tfinger.y = y;
    event.tfinger.windowID = SDL_GetWindowID(window);
    source->Handle(event);
  };
  touch(SDL_FINGERDOWN, 0, 0.25f, 0.25f);
  touch(SDL_FINGERDOWN, 1, 0.75f, 0.25f);
  app.RunFrame();
  touch(SDL_FINGERMOTION, 1, 0.5f, 0.25f);
  app.RunFrame();
  ASSERT_EQ(input.Fingers().size(), 2u);
  EXPECT_EQ(input.Fingers()[0].position, Vector2(100, 150)) << "the top of the window is far up";
  // The fingers were 200 pixels apart and are now 100.
  EXPECT_FLOAT_EQ(input.Fingers().PinchScale(), 0.5f);
  touch(SDL_FINGERUP, 0, 0.25f, 0.25f);
  touch(SDL_FINGERUP, 1, 0.5f, 0.25f);
  app.RunFrames(2);
  EXPECT_TRUE(input.Fingers().empty());
}

TEST_F(SdlInputTest, TheRightButtonPinches) {
  // The second finger mirrors the mouse at the window's centre, (200, 100). Moving from 300 to 350
  // widens the distance from about 200 to 300, so the scale is about 1.5.
  Button(SDL_BUTTON_RIGHT, true, 300, 100);
  app.RunFrame();
  Motion(350, 100);
  app.RunFrame();
  ASSERT_EQ(input.Fingers().size(), 2u);
  EXPECT_EQ(input.Fingers().Center(), Vector2(200, 100));
  EXPECT_NEAR(input.Fingers().PinchScale(), 1.5f, 0.01f);
  Button(SDL_BUTTON_RIGHT, false, 350, 100);
  app.RunFrames(2);
  EXPECT_TRUE(input.Fingers().empty());
}

TEST_F(SdlInputTest, ReadsKeysFromTheQueueUntilTheWindowCloses) {
  SDL_Event event{};
  event.type = SDL_KEYDOWN;
  event.key.keysym.sym = SDLK_w;
  SDL_PushEvent(&event);
  EXPECT_TRUE(source->Poll());
  app.RunFrame();
  EXPECT_TRUE(input.WasPressed(Key::W) && input.IsHeld(Key::W));
  event.type = SDL_QUIT;
  SDL_PushEvent(&event);
  EXPECT_FALSE(source->Poll());
}

}  // namespace
}  // namespace Engine
