#include "Engine/Core/Frame.h"

#include "Engine/Core/Log.h"

namespace Engine {

void Frame::Run(FramePhase phase) {
  // By index: a hook may add another one.
  auto& hooks = _hooks[size_t(phase)];
  for (size_t i = 0; i < hooks.size(); ++i) {
    try {
      hooks[i]();
    } catch (...) {
      Log::CurrentException();
    }
  }
}

}  // namespace Engine
