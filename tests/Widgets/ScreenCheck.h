#pragma once

#include <array>
#include <functional>
#include <set>
#include <string>

#include "Engine/Core/App.h"
#include "Engine/Math/Vector2Int.h"

namespace Kelbo {

// Looks at what the app shows, the way a player would: is every text whole, can
// every control be reached and hit? Each fault names its object by path.
//
//   EXPECT_THAT(ScreenCheck(app, "home").InAllShapes(), testing::IsEmpty());
//
// A picture of each shape, and of each further page of a long list, goes to the
// folder that KELBO_SCREENSHOTS names; without it there are none.
class ScreenCheck {
 public:
  using Faults = std::set<std::string>;

  // The name is for the pictures.
  ScreenCheck(Engine::App& app, std::string name) : _app(app), _name(std::move(name)) {}

  // A phone upright and sideways, a small one sideways, and windows of 4:3 and 16:9. In others
  // nothing was seen to be cut that was whole in these.
  static constexpr std::array<Engine::Vector2Int, 5> Shapes{
      {{390, 844}, {844, 390}, {667, 375}, {1024, 768}, {1280, 720}}};
  // `show` is for screens that have to be built, or brought into their state, anew in each shape.
  Faults InAllShapes(const std::function<void()>& show = {});
  Faults In(const Engine::Vector2Int& size, const std::function<void()>& show = {});
  // As it stands, in this frame, without a picture.
  static Faults Now();

 private:
  void TakePicture(const std::string& moment);

  Engine::App& _app;
  std::string _name;
};

}  // namespace Kelbo
