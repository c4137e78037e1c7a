#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "Engine/Interface/Build.h"

// What screens are made of beside the controls of `Engine::Ui`, in the common look:
//
//   const Ui screen = Ui::Screen(scene, "Mine");
//   const Ui page = Kit::AddPage(screen, "My games", [] { GoBack(); });
//   Kit::AddEmpty(page, "controller", "Your games will stand here.", "Make a game", [] { Make(); });
//   SidePanel& panel = SidePanel::AddTo(screen, "Settings");
//   panel.Content().AddSwitch("Sound", true);
//   panel.Show();
namespace Kelbo {

// An upright phone, one held sideways, a window.
enum class ScreenShape { Upright, Sideways, Window };

namespace Kit {

using Engine::Ui;
using Action = Ui::Action;

ScreenShape ShapeOf(const Engine::Vector2& canvasSize);
// Calls back now and whenever the screen takes another size, to put the same elements
// elsewhere. It must not destroy any.
void OnShape(const Ui& element, std::function<void(ScreenShape)> place);

// A ground, a bar with the way back, and a column for the rest. Without an action
// there is no way back.
Ui AddPage(const Ui& screen, std::string title, Action onBack = {});
// The bar alone: further buttons can be added at its end.
Ui AddTopBar(const Ui& column, std::string title, Action onBack = {});

// The one next step of a screen, larger than all others.
Engine::Button& AddNextStep(const Ui& parent, std::string_view icon, std::string text, Action onClick,
                            Engine::ButtonLook look = Engine::ButtonLook::Primary);
// Round, on glass: over a picture or a game.
Engine::Button& AddGlassButton(const Ui& parent, std::string_view icon, Action onClick);
// A row on glass that lets touches through.
Ui AddGlass(const Ui& parent);

// In place of an empty list: a small picture, one sentence, and the button that
// fills it.
Ui AddEmpty(const Ui& parent, std::string_view icon, std::string sentence, std::string buttonText = "",
            Action onClick = {});
// Where a row will stand once it is loaded.
Ui AddPlaceholder(const Ui& parent, float height = 68);

}  // namespace Kit

}  // namespace Kelbo
