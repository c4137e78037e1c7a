#include "Widgets/UnsavedNotice.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Image.h"
#include "Widgets/Kit.h"
#include "Widgets/ScreenLayout.h"

namespace Kelbo {

void UnsavedNotice::AddTo(Engine::Scene& scene) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const Engine::Ui screen = Engine::Ui::Screen(scene, "Unsaved", 40).AddPanel("Screen");
  screen.Get<SafeArea>();
  const Engine::Ui panel = screen.AddPanel("Sentence").Background(look.danger, 16);
  panel.Get<Engine::Image>().catchesPointers = false;
  panel.Get<Engine::RowLayout>();
  panel.Padding({16, 8}).FitContents(true, true).Hidden();
  // Below the bar, or on the edge where panels reach almost up to it.
  Kit::OnShape(screen, [panel](ScreenShape shape) {
    panel.At({0.5f, 1}, {0, shape == ScreenShape::Sideways ? -4.0f : -64.0f});
  });
  panel.AddSmallText("Not saved! Is there room on this device?").color = look.onAccent;
  screen.Get<UnsavedNotice>().sentence = &panel.Object();
}

void UnsavedNotice::OnUpdate() { sentence->SetActive(Engine::App::Current().preferences.IsUnsaved()); }

}  // namespace Kelbo
