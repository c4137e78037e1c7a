#pragma once

#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

// Buttons whose choice somebody awaits. It shows only meanwhile.
class ButtonMenu final : public Engine::Component {
 public:
  // Ends with the index of the button.
  Engine::Task<int> SelectOption();
  // Each button calls it with its own index.
  void OnButtonClicked(int index);

 private:
  Engine::CompletionSource<int> _taskSource;
};

}  // namespace Kelbo
