#include "Catch/Level/LevelBar.h"

#include "Catch/Interface/CatchKit.h"
#include "Engine/Interface/Button.h"
#include "Scenes/Catch/Hub.h"
#include "Scenes/Catch/ViewParts.h"
#include "Widgets/ParticleAttractor.h"

namespace Kelbo::Scenes {
// Beside the stick, where no hand lies.
void AddLevelBar(const Engine::Ui& canvas) {
  const Engine::Ui place = canvas.AddPanel("Level");
  CatchKit::ShowIn(place, CatchState::Hub);
  const Engine::Ui button =
      place.AddRowButton().Padding(0).Named("Your level").Size(124, 44).At({0, 0}, {196, 6});
  const Engine::Ui card =
      button.AddColumn().Padding({8, 2}).Spacing(-3).Background(CatchNight.WithAlpha(0.85f), 14);
  card.Size(124, 44).Get<Engine::Image>().catchesPointers = false;
  const Engine::Ui row = card.AddRow().Spacing(6);
  row.AddIcon("star").color = CatchGold;
  Engine::Label& count = row.AddText("0");
  count.color = Engine::Color::White;
  count.SetBold(true);
  Engine::Image& progress = row.AddProgress(0);
  progress.color = CatchGold;
  Engine::Ui(*progress.Object().Parent()).Grow().Get<Engine::Image>().catchesPointers = false;
  Engine::Label& stars = card.AddSmallText("");
  stars.color = Engine::Color::White;
  stars.SetAlign(Engine::TextAlign::Center);
  auto& bar = card.Get<LevelBar>();
  button.Get<Engine::Button>().onClick.Add(bar, [&bar] { bar.Explain(); });
  bar.countText = &count;
  bar.xpText = &stars;
  bar.xpFill = &progress;
  bar.particleMover = &card.Get<ParticleMover>();
  bar.particlePoint = &card.Object();
}

}  // namespace Kelbo::Scenes
