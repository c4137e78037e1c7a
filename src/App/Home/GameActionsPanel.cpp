#include "App/Home/GameActionsPanel.h"

#include "App/Home/FeedUI.h"
#include "App/Home/Home.h"
#include "Database/CurrentUser.h"
#include "Database/DeepLink.h"
#include "Database/GameDataDbCommon.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Math/Functions.h"
#include "Engine/Scene/SceneObject.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Vector2;

// ---- Coming and going

void GameActionsPanel::ToggleVisibility() {
  if (Object().IsActive())
    Hide();
  else
    Show();
}

void GameActionsPanel::Show() {
  Object().SetActive(true);
  around->SetActive(true);
  _menuShown = true;
  Engine::RectTransform& rect = *Engine::RectTransform::Of(Object());
  if (!std::exchange(_hasBeenOpened, true)) {
    _showPosition = rect.AnchoredPosition();
    _hidePosition = {0, -rect.Height()};
  }
  rect.SetAnchoredPosition(_hidePosition);
  StopRoutines();
  StartRoutine(Move(_hidePosition, _showPosition, ShowCurve, false));
}

void GameActionsPanel::Hide() {
  if (!std::exchange(_menuShown, false)) return;
  StopRoutines();
  StartRoutine(Move(_showPosition, _hidePosition, HideCurve, true));
}

void GameActionsPanel::OnDisabled() {
  _menuShown = false;
  Object().SetActive(false);
  around->SetActive(false);
}

Engine::Routine GameActionsPanel::Move(Vector2 from, Vector2 to, Engine::Ease curve, bool hides) {
  Engine::RectTransform& rect = *Engine::RectTransform::Of(Object());
  for (float progress = 0; progress < 1;) {
    co_await Engine::Wait::Frame();
    progress += Engine::App::Current().clock.UnscaledDeltaTime() / _animTime;
    const float share = Engine::Clamp01(Engine::Evaluate(curve, std::min(progress, 1.0f)));
    rect.SetAnchoredPosition(from + (to - from) * share);
  }
  if (hides) Object().SetActive(false);
}

// ---- Sharing

Engine::Task<> GameActionsPanel::OnShareDeepLinkButtonPressAsync() {
  const auto game = feedUI->ActiveGameData();
  if (!game || game->guid.empty()) {
    Engine::Log::Warning("[GameActionsPanel] FeedUI game is null");
    co_return;
  }
  const auto search = DeepLink::GetShortLink(DeepLink::CreateShareGameDynamicLink(
      game->guid, game->title, _currentUser->user.guid, game->thumbnailUrl));
  const auto link = co_await search;
  if (!link) {
    Home::Of(*this).Say("There is no link right now. Are you online?");
    co_return;
  }
  ShareSheet::Share(*this, "KELBO", "Checkout this game on Kelbo:\n" + link->url,
                    [this](ShareSheet::Result result, const std::string&) { OnShareGameFinish(result); });
}

void GameActionsPanel::OnShareGameFinish(ShareSheet::Result result) {
  const auto game = feedUI->ActiveGameData();
  if (result == ShareSheet::Result::Shared && game)
    GameDataDbCommon::IncrementGameDataIntegerField(game->guid, "public",
                                                    std::string(GameData::sharesCountFieldName))
        .Detach();
  Hide();
}

}  // namespace Kelbo
