#pragma once

#include <functional>
#include <memory>
#include <string>

#include "App/Home/ShareSheet.h"
#include "Engine/Animation/Ease.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class CurrentUser;
class FeedUI;

// Slides up over the feed, for the game that shows there.
class GameActionsPanel final : public Engine::Component {
 public:
  Engine::Ref<FeedUI> feedUI;
  Engine::Ref<Engine::SceneObject> around;  // a tap there closes it
  Engine::Ease ShowCurve = Engine::Ease::OutCubic, HideCurve = Engine::Ease::InCubic;

  void ToggleVisibility();
  void Show();
  void Hide();
  void OnCloseButtonPress() { Hide(); }
  void OnShareDeepLinkButtonPress() { OnShareDeepLinkButtonPressAsync().Detach(); }

  // With its page: it does not wait for the player to come back.
  void OnDisabled() override;

 private:
  Engine::Task<> OnShareDeepLinkButtonPressAsync();
  void OnShareGameFinish(ShareSheet::Result result);
  Engine::Routine Move(Engine::Vector2 from, Engine::Vector2 to, Engine::Ease curve, bool hides);

  float _animTime = 0.2f;
  bool _menuShown = false, _hasBeenOpened = false;
  Engine::Vector2 _showPosition, _hidePosition;
  SharedState<CurrentUser> _currentUser;
};

}  // namespace Kelbo
