#include "EditorUI/BringBack.h"

#include <algorithm>
#include <ranges>

#include "Editor/OpenGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Text/Format.h"
#include "Widgets/FitText.h"
#include "Widgets/Kit.h"

namespace Kelbo {

using Engine::Ui;

BringBack& BringBack::AddTo(const Ui& screen) {
  const Ui place = screen.AddPanel("Bring back");
  const auto& look = Engine::InterfaceTheme::Get();
  const Ui card = Kit::AddGlass(place).Padding({18, 4, 4, 4}).Hidden().Named("Deleted");
  card.Get<Engine::Image>().radius = 26;
  auto& made = place.Get<BringBack>();
  made._card = &card.Object();
  made._text = &card.AddText("");
  made._text->color = look.onGlass;
  Engine::Button& button = card.AddButton("undo", "", [&made] { made.Restore(); });
  made._buttonText = button.Object().GetInChildren<Engine::Label>(true);
  Kit::OnShape(card, [&made](ScreenShape shape) {
    made._isUpright = shape == ScreenShape::Upright;
    made.Place();
  });
  return made;
}

void BringBack::LeaveRoom(bool forPanel, bool forHandles) {
  _hasPanel = forPanel;
  _hasHandles = forHandles;
  Place();
}

void BringBack::Show(bool shows) const { _card->SetActive(shows && !_losses.empty()); }

// Above the bar with the things. On low screens that is the middle, where handles may stand: then at
// the upper edge.
void BringBack::Place() {
  constexpr float panelWidth = 360, buttonWidth = 170;
  const float aside = _hasPanel && !_isUpright ? panelWidth / 2 : 0;
  if (_hasPanel && _isUpright)
    Ui(*_card).At({0.5f, 0.5f}, {0, 44});
  else if (_hasHandles && !_isUpright)
    Ui(*_card).At({0, 1}, {68, -12});
  else
    Ui(*_card).At({0.5f, 0}, {-aside, _isUpright ? 176.0f : 124.0f});
  // On a low screen it lies between buttons at both edges.
  FitText(*_text, buttonWidth / 2 + (_isUpright || _hasPanel ? 16 : 126) + aside);
}

void BringBack::OnCreated() {
  _events->onDeleted.Add(*this, [this](const Loss& loss) { Offer(loss, false); });
  _events->onDoubted.Add(*this, [this](const std::string& sentence, const std::function<void()>& restore) {
    Offer({sentence, restore}, true);
  });
  _events->onInstanceChanged.Add(*this, [this] { OnChange(); });
  _events->onLevelChanged.Add(*this, [this] { OnChange(); });
  StateOf<OpenGame>()->onNewsShown.Add(*this, [this] {
    if (std::ranges::all_of(_losses, [](const Loss& loss) { return loss.isBack && loss.isBack(); })) Forget();
  });
}

// A tap on what it says is meant for nothing below; a stroke goes on there.
void BringBack::OnUpdate() {
  const auto& touches = Engine::App::Current().System<Engine::Input>();
  _card->GetComponent<Engine::Image>()->catchesPointers = touches.FingersWithout(true, false).empty();
}

static double Now() { return Engine::App::Current().clock.UnscaledTime(); }

// Whoever takes something back means the last change, and loses no later one with it. What was
// deleted can come back beside anything new.
void BringBack::OnChange() {
  if (_isDoubt || Now() - _lastTime > leastSeconds) Forget();
}

void BringBack::Offer(Loss loss, bool isDoubt) {
  constexpr double stroke = 0.5;
  const double now = Now();
  const bool isSameKind = std::exchange(_isDoubt, isDoubt) == isDoubt;
  if (now - std::exchange(_lastTime, now) > stroke || !isSameKind) _losses.clear();
  _losses.push_back(std::move(loss));
  const bool isAlone = isDoubt || _losses.size() == 1;
  _text->SetText(isAlone ? _losses.back().sentence : Engine::Format("{0} things are gone.", _losses.size()));
  _text->Object().SetActive(!_text->Text().empty());
  // Alone, the button needs no ground of its own.
  const bool hasText = !_text->Text().empty();
  Ui(*_card).Padding(hasText ? Engine::Margins{18, 4, 4, 4} : Engine::Margins{});
  _card->GetComponent<Engine::Image>()->SetEnabled(hasText);
  _buttonText->SetText(isDoubt ? "Take it back" : "Bring it back");
  _card->SetActive(true);
  Place();
  // Until then it fills the screen, and would catch whatever is tapped.
  Engine::InterfaceSystem::RebuildLayout(*_card);
}

void BringBack::Restore() {
  if (!_card->IsActive()) return;
  const auto losses = std::exchange(_losses, {});
  Forget();
  // The last change first, since each was made to what the others had left.
  for (const Loss& loss : losses | std::views::reverse) loss.restore();
}

void BringBack::Forget() {
  _losses.clear();
  _card->SetActive(false);
}

}  // namespace Kelbo
