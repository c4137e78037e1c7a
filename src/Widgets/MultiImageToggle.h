/*
 * Steps through a map of values and pictures by position. Creation hooks up the click and shows
 * the first entry, so the options must be filled before that. A click moves on, changes the
 * picture and then raises the event, whose listeners therefore already see the new value.
 */
#pragma once

#include <memory>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Image.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

// A button that goes from one value to the next, and shows the picture of each.
template <class T>
class MultiImageToggle : public Engine::Component {
 public:
  Engine::Ref<Engine::Button> button;
  Engine::Ref<Engine::Image> icon;
  Engine::OrderedMap<T, std::shared_ptr<Engine::Sprite>> options;
  Engine::Event<T> onToggled;

  T Value() const { return (options.begin() + _index)->first; }
  // Silent.
  void SetValue(const T& value) {
    int index = 0;
    for (const auto& [option, picture] : options) {
      if (option == value) return SetIcon(index);
      ++index;
    }
    // An unknown value leaves the index and the picture as they were.
    throw Engine::ArgumentError("The button has no such value.");
  }
  void SetIcon(int index) {
    _index = index;
    icon->sprite = (options.begin() + index)->second;
  }
  void OnClick() {
    // The last option leads back to the first: with three, index 2 gives 3 % 3 = 0.
    SetIcon((_index + 1) % int(options.Size()));
    onToggled(Value());
  }

  void OnCreated() override {
    button->onClick.Add(*this, [this] { OnClick(); });
    SetIcon(0);
  }

 private:
  int _index = 0;
};

}  // namespace Kelbo
