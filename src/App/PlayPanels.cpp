#include "App/PlayPanels.h"

#include "App/Comments/CommentsUI.h"
#include "App/CommentsPanel.h"
#include "App/GamePlayUI.h"
#include "App/LevelMenu.h"
#include "Content/ToyShape.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Events/Events.h"
#include "Foundation/OpenPanels.h"
#include "Runtime/GameController.h"
#include "Runtime/PlayObjects.h"
#include "Widgets/FallingPieces.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/MenuButton.h"
#include "Widgets/ScreenSounds.h"

namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::Color;
using Engine::Ui;

constexpr Color Glass{0.12f, 0.13f, 0.22f, 0.55f};
constexpr float cardWidth = 300;

// While it shows, the game's music is soft.
class Hush final : public Engine::Component {
 public:
  void OnUpdate() override { Engine::Audio::Current().HushBackground(0.1f); }
};

// ---- Over the running game

void AddHudButtons(const Ui& screen, Pause& panel) {
  const auto add = [&](const char* icon, float x, void (Pause::*action)()) {
    Engine::Button& button = screen.AddIconButton(icon, [&panel, action] { (panel.*action)(); });
    Ui(button).At({1, 1}, {x, -12}).Background(Glass, 22);
    button.Object().GetInChildren<Engine::Icon>(true)->color = Color::White;
    return &button.Object();
  };
  add("pause", -12, &Pause::Show);
  panel.directCommentsButton = add("comment", -64, &Pause::ShowCommentsDirect);
}

void AddMessage(const Ui& screen, GamePlayUI& shown) {
  const Ui panel = screen.AddPanel("Message").Background(Glass, 20);
  panel.Get<Engine::Image>().catchesPointers = false;
  panel.Get<Engine::RowLayout>();
  // Above what somebody says.
  panel.Padding({20, 9}).FitContents(true, true).At({0.5f, 0.84f}, {0, 14}).Hidden();
  Engine::RichLabel& text = panel.AddRichText("");
  text.color = Color::White;
  text.SetBold(true);
  text.SetSize(18);
  shown.messagePanel = &panel.Object();
  shown.message = &text;
}

Engine::SceneObject& AddFall(const Ui& screen, const char* name, std::vector<const char*> colors,
                             bool isRain) {
  const Ui area = screen.AddPanel(name).Hidden();
  auto& pieces = area.Get<FallingPieces>();
  for (const char* color : colors) pieces.colors.push_back(ToyColor(color));
  if (isRain) {
    pieces.pieceSize = {2.5f, 18};
    pieces.speed = 420;
    pieces.sway = 0;
    pieces.spins = false;
    pieces.count = 60;
  }
  return area;
}

// ---- The panel

Engine::Label& AddResult(const Ui& row, const char* icon, const char* color) {
  const Ui cell = row.AddRow().Spacing(4).Aligned(Engine::Align::Center);
  const auto picture = Engine::App::Current().assets.Find<Engine::Sprite>(std::string("icon/") + icon);
  cell.AddImage(picture, {24, 24}).color = ToyColor(color);
  Engine::Label& value = cell.AddTitle("0");
  value.SetSize(22);
  return value;
}

std::shared_ptr<Engine::Template> PlaceButton() {
  return std::make_shared<Engine::Template>("Place", [](Engine::SceneObject& object) {
    const Ui item(object);
    item.Get<Engine::RowLayout>();
    item.AddButton("");
  });
}

// Where a game has several levels.
LevelMenu& AddLevelMenu(const Ui& card) {
  const Ui column = card.AddColumn().Spacing(8).Hidden();
  auto& menu = column.Get<LevelMenu>();
  const Ui row = column.AddRow().Spacing(8);
  Engine::Label& current = row.AddText("");
  current.SetBold(true);
  Ui(current).Grow();
  menu.currentLevelText = &current;
  menu.buttonAllLevels = &row.AddIconButton("list", [&menu] { menu.ShowAllLevels(); }).Object();
  menu.buttonNextLevel = &row.AddButton("forward", "Next", [&menu] { menu.NextLevel(); }).Object();
  const Ui levels = column.AddScrollRow().Spacing(8);
  menu.container = &levels.Object();
  menu.list = &levels.GetScrollView().Object();
  Ui(*menu.list).Height(Engine::InterfaceTheme::Get().controlHeight + 4).Hidden();
  menu.item = PlaceButton();
  return menu;
}

// Where worlds lie in several rows.
Engine::SceneObject& AddWorldMenu(const Ui& card) {
  const Ui column = card.AddColumn().Spacing(8).Hidden();
  auto& menu = column.Get<WorldMenu>();
  const Ui row = column.AddRow().Spacing(8);
  row.AddIcon("world");
  Engine::Label& current = row.AddText("");
  Ui(current).Grow();
  menu.currentWorldText = &current;
  const Ui worlds = column.AddScrollRow().Spacing(8);
  Ui(worlds.GetScrollView()).Height(Engine::InterfaceTheme::Get().controlHeight + 4);
  menu.container = &worlds.Object();
  menu.item = PlaceButton();
  return column;
}

void AddReward(const Ui& card, Pause& panel) {
  const Ui reward = card.AddColumn().Hidden();
  panel.winButtonsRoot = &reward.Object();
  const Ui row = reward.AddRow().Spacing(8).Aligned(Engine::Align::Center);
  panel.rewardIcon = &row.AddImage(nullptr, {32, 32});
  panel.rewardCount = &row.AddTitle("");
  // It is paid already; what remains is to go and spend it.
  const Ui claim(reward.AddButton(
      "Take it",
      [&panel] {
        ScreenSounds::Play("Chest");
        panel.Exit();
      },
      ButtonLook::Primary));
  panel.claimIcon = &claim.AddImage(nullptr, {22, 22});
  panel.claimIcon->Object().SetSiblingIndex(0);
}

void BuildMenuButton(Engine::SceneObject& object) {
  const Ui face(object);
  face.Get<Engine::RowLayout>();
  face.Spacing(8).Aligned(Engine::Align::Center).Background(Engine::InterfaceTheme::Get().paleAccent, 12);
  auto& button = face.Get<MenuButton>();
  face.Get<Engine::Button>().onClick.Add([&button] { button.Click(); });
  button.icon = &face.AddImage(nullptr, {22, 22});
  button.icon->color = Engine::InterfaceTheme::Get().accent;
  button.label = &face.AddText("");
}

void AddButtons(const Ui& card, Pause& panel) {
  const Ui buttons =
      card.AddGrid({100, Engine::InterfaceTheme::Get().controlHeight}, 1).Aligned(Engine::Align::Center);
  buttons.Get<Engine::GridLayout>().stretches = true;
  panel.menuButtonRoot = &buttons.Object();
  panel.menuButton = std::make_shared<Engine::Template>("Menu button", BuildMenuButton);
  const auto add = [&](const char* text, void (Pause::*action)(), ButtonLook look) {
    return &buttons
                .AddButton(
                    text, [&panel, action] { (panel.*action)(); }, look)
                .Object();
  };
  panel.resumeButtons = {add("Continue", &Pause::Continue, ButtonLook::Primary),
                         add("Start again", &Pause::Restart, ButtonLook::Normal)};
  panel.retryButton = add("Try again", &Pause::Retry, ButtonLook::Primary);
  panel.commentsButton = add("Talk about it", &Pause::ShowComments, ButtonLook::Normal);
  add("Leave", &Pause::Exit, ButtonLook::Quiet);
  panel.replayButton = add("Play again", &Pause::Restart, ButtonLook::Primary);
}

// As high as what stands on it. On a lower screen that scrolls.
Ui AddLowCard(const Ui& root, Pause& panel) {
  constexpr float edge = 4;
  const Ui card = root.AddCard().Padding(0).At({0.5f, 0.5f}).FitContents();
  panel.card = &card.Object();
  const Ui contents = card.AddScrollColumn();
  const Ui view(contents.GetScrollView());
  const auto fit = [=] {
    view.Height(std::min(contents.Element().Height(), root.Element().Height() - 2 * edge));
  };
  contents.Element().onResized.Add(fit);
  root.Element().onResized.Add(fit);
  return contents;
}

void FillCard(const Ui& card, Pause& panel) {
  Engine::Label& title = card.AddHeading("Paused");
  title.SetAlign(Engine::TextAlign::Center);
  panel.title = &title;

  Engine::Label& said = card.AddText("");
  said.SetAlign(Engine::TextAlign::Center);
  panel.endText = &said.Object().AddComponent<GameEndTextUI>();
  panel.endText->text = &said;

  // There is room for the highest score.
  const Ui results = card.AddRow().Padding({0, 4}).Spacing(14).Aligned(Engine::Align::Center);
  panel.results = &results.Object();
  panel.score = &AddResult(results, "star", "#F2B12E");
  panel.scoreUnit = &Ui(*panel.score->Object().Parent()).AddText("points");
  panel.time = &AddResult(results, "clock", "#57A5F2");
  panel.levelMenu = &AddLevelMenu(card);
  panel.worldMenu = &AddWorldMenu(card);
  AddReward(card, panel);
  AddButtons(card, panel);
}

// A phone held sideways has no room for a tower of buttons.
void PlaceCard(const Ui& card, const Ui& contents, const Ui& buttons, ScreenShape shape) {
  const bool isSideways = shape == ScreenShape::Sideways;
  card.Width(isSideways ? cardWidth * 1.75f : cardWidth);
  contents.Padding(isSideways ? 12 : 22).Spacing(isSideways ? 8 : Engine::InterfaceTheme::Get().spacing);
  auto& grid = buttons.Get<Engine::GridLayout>();
  grid.columns = isSideways ? 3 : 1;
  grid.MarkChanged();
}

Pause& AddPanel(const Ui& screen) {
  // The shade is there only in a pause: the end of a game is worth seeing.
  const Ui shade = screen.AddPanel("Pause shade").Background(Engine::InterfaceTheme::Get().shade).Hidden();
  shade.Get<Hush>();
  const Ui root = screen.AddPanel("Pause").Hidden();
  auto& panel = root.Get<Pause>();
  panel.pauseBg = &shade.Object();
  panel.cover = &Cover::AddTo(root, [&panel] { panel.Continue(); });
  const Ui around = root.AddPanel("Around").Background(Color::Clear);
  around.Get<Engine::Button>().onClick.Add([] { OpenPanels::Get().Back(); });
  const Ui contents = AddLowCard(root, panel);
  FillCard(contents, panel);
  const Ui card(*panel.card), buttons(*panel.menuButtonRoot);
  Kit::OnShape(root, [=](ScreenShape shape) { PlaceCard(card, contents, buttons, shape); });
  return panel;
}

void AddExit(Engine::Scene& scene, GamePlayUI& shown) {
  Engine::SceneObject& object = scene.Create("Exit");
  auto& exit = object.AddComponent<ExitGame>();
  exit.gamePlayUI = &shown;
  object.AddComponentWith<ExitGameContextResponder>([&](auto& responder) {
    responder.event = Engine::App::Current().assets.Get<ExitGameContextEvent>();
    responder.response.Add([&exit](ExitGameContext context) { exit.Exit(context); });
  });
}

void Join(GameController& controller, GamePlayUI& shown) {
  controller.onPlay.Add(shown, [&shown] { shown.OnPlay(); });
  controller.onStartFailed.Add(shown, [&shown] { shown.endGamePanel->OnCannotOpen(false); });
  controller.onGameWon.Add(shown, [&shown] { shown.ShowWin(); });
  controller.onGameLost.Add(shown, [&shown] { shown.ShowFail(); });
  controller.onMessage.Add(shown, [&shown](const std::string& text) { shown.ShowMessage(text); });
}

}  // namespace

GamePlayUI& AddPlayPanels(Engine::Scene& scene, const PlayObjects& play) {
  const Ui screen = Ui::Screen(scene, "Panels", 2);
  auto& shown = screen.Get<GamePlayUI>();
  shown.game = play.controller;
  shown.screen.stage = play.stage;
  AddMessage(screen, shown);
  const Ui hud = screen.AddPanel("Buttons").Hidden();
  shown.buttons = &hud.Object();
  shown.winParticles =
      &AddFall(screen, "Confetti", {"#FFD54A", "#F4645F", "#57A5F2", "#6CC364", "#A57BEA", "#FF9B45"}, false);
  shown.loseParticles = &AddFall(screen, "Rain", {"#8FD3F4AA", "#C3CAD988"}, true);
  Pause& panel = AddPanel(screen);
  panel.gamePlayUI = &shown;
  shown.endGamePanel = &panel;
  shown.screen.cards.push_back(panel.card);
  panel.comments = &AddCommentsPanel(screen, LoadingUI::AddTo(screen));
  AddHudButtons(hud, panel);
  // Rules can ask for a pause, too.
  Engine::App::Current().assets.Get<VoidEvent>("Pause")->AddListener(panel, [&panel] { panel.Show(); });
  AddExit(scene, shown);
  Join(*play.controller, shown);
  return shown;
}

}  // namespace Kelbo::Scenes
