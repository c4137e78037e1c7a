#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Editor/EditorEvents.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Label;
class Ui;
}  // namespace Engine

namespace Kelbo {

// Says what was deleted, and brings it back. What one stroke deletes comes back together.
// What was made, but hardly meant, goes the same way. It waits until the player goes on.
class BringBack final : public Engine::Component {
 public:
  static constexpr float leastSeconds = 6;  // for what was deleted
  static BringBack& AddTo(const Engine::Ui& screen);

  void OnCreated() override;
  void OnUpdate() override;
  // A panel with settings is open, from below or at the right, or handles stand around a thing in
  // the middle: this shows beside them.
  void LeaveRoom(bool forPanel, bool forHandles);
  // In a test, and where new things are chosen, the world to which it belongs is out of sight.
  void Show(bool shows) const;
  // Nothing can come back to a world that has changed.
  void Forget();
  // All that is offered; nothing while no offer is seen.
  void Restore();

 private:
  void Offer(Loss loss, bool isDoubt);
  void OnChange();
  void Place();

  SharedState<EditorEvents> _events;
  Engine::Ref<Engine::SceneObject> _card;
  Engine::Ref<Engine::Label> _text, _buttonText;
  std::vector<Loss> _losses;
  bool _isDoubt = false, _isUpright = false, _hasPanel = false, _hasHandles = false;
  double _lastTime = 0;
};

}  // namespace Kelbo
