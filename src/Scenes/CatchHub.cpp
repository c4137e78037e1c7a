/*
 * Builds the interface over the catch world on one canvas: the hub with its balances and rail of
 * buttons, a panel for each row of the screens table, and the loading overlay. The table drives
 * both the rail and the panels, so a new row gives a button and the panel that it leads to.
 * Buttons don't touch panels; they change the state in CatchFSM, and a StateObject on the hub and
 * on each panel holds the state it belongs to.
 */
#include "Scenes/CatchHub.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Core/State/StateObjects.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Currency/CurrencyBar.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/ParticleAttractor.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::Ui;

constexpr Color Gold{0.95f, 0.69f, 0.18f};
constexpr Color Glass = CatchNight.WithAlpha(0.92f);

// AddHud reads icon, title and state for the rail, and AddScreen reads the whole row. The title
// also names the objects of both.
struct Screen {
  CatchState state;
  const char* icon;
  const char* title;
  const char* text;
};
constexpr Screen screens[] = {
    {CatchState::PlayerSkills, "up", "Get stronger",
     "Catch something and bring it to the ship. Then come back."},
    {CatchState::ShipUpgrade, "flag", "Your ship", "Find parts for it, and it will take you to new worlds."},
    {CatchState::Heroes, "user", "Heroes", "Heroes that you meet will wait here."},
    {CatchState::Shop, "gift", "Shop", "The shop is still closed."},
    {CatchState::Settings, "settings", "Settings", "Everything is as it should be."}};

void ShowIn(const Ui& element, CatchState state) { element.Get<StateObject>().state = state; }

// The lower two thirds of an upright screen, the right half of others.
void PlaceScreen(Engine::RectTransform& element, ScreenShape shape) {
  const bool isWide = shape != ScreenShape::Upright;
  element.SetAnchors({isWide ? 0.5f : 0, 0}, {1, isWide ? 1 : 0.66f});
  // The offsets move each side inward by 8. On a wide screen the panel runs from half the width
  // plus 8 to the right edge less 8.
  element.SetOffsets({8, 8}, {-8, -8});
}

void AddBalance(const Ui& row, const std::shared_ptr<Currency>& currency) {
  const Ui bar = row.AddRow().Padding({10, 4}).Spacing(6).Background(Glass, 16).Height(32);
  auto& shown = bar.Get<CurrencyBar>();
  shown.icon = &bar.AddImage(currency->icon, {20, 20});
  Engine::Label& count = bar.AddText("0");
  count.color = Color::White;
  count.SetBold(true);
  shown.countText = &count;
  shown.particleMover = &bar.Get<ParticleMover>();
  // Comes last, when the icon, the text and the mover that the bar works with are in place.
  shown.SetCurrency(currency);
}

void AddHud(const Ui& canvas) {
  const Ui hud = canvas.AddPanel("Hub");
  ShowIn(hud, CatchState::Hub);
  const Ui balances =
      hud.AddRow().Spacing(8).FitContents(true, true).At({1, 1}, {-12, -12}).Named("Balances");
  const auto bank = Engine::App::Current().assets.Get<Bank>();
  AddBalance(balances, bank->softCurrency);
  AddBalance(balances, bank->hardCurrency);

  const Ui rail = hud.AddColumn().Spacing(10).FitContents(true, true).At({1, 0}, {-12, 16}).Named("Screens");
  for (const Screen& screen : screens) {
    // The handler captures this copy, so it depends on neither the loop variable nor the row.
    const CatchState state = screen.state;
    Engine::Button& button =
        Kit::AddGlassButton(rail, screen.icon, [state] { CatchFSM::ChangeState(state); });
    Ui(button).Background(Glass, 26).Named(screen.title);
    button.Object().GetInChildren<Engine::Icon>(true)->color = Gold;
  }
}

void AddScreen(const Ui& canvas, const Screen& screen) {
  const Ui panel = canvas.AddPanel(screen.title).Background(Glass, 16);
  Engine::RectTransform& place = panel.Element();
  // The callback keeps a reference to the panel's rectangle, so the panel must live as long as the
  // callback can run. Both anchors and offsets are set anew for each shape, so nothing is left
  // over from the one before.
  Kit::OnShape(panel, [&place](ScreenShape shape) { PlaceScreen(place, shape); });
  ShowIn(panel, screen.state);
  const Ui content = panel.AddColumn().Padding(20).Spacing(12).Fill();
  const Ui head = content.AddRow();
  head.AddIcon(screen.icon).color = Gold;
  head.AddHeading(screen.title).color = Color::White;
  head.AddSpace();
  Engine::Button& close = head.AddIconButton("close", [] { CatchFSM::ChangeState(CatchState::Hub); });
  Ui(close).Named("Close");
  close.Object().GetInChildren<Engine::Icon>(true)->color = Color::White;
  content.AddText(screen.text).color = Color::White.WithAlpha(0.8f);
  content.AddSpace();
}

}  // namespace

LoadingUI& AddCatchHub(Engine::Scene& scene) {
  const Ui canvas = Ui::Screen(scene, "Catch screens");
  AddHud(canvas);
  for (const Screen& screen : screens) AddScreen(canvas, screen);
  return LoadingUI::AddTo(canvas);
}

}  // namespace Kelbo::Scenes
