#include "App/PlayNews.h"

#include "App/Cards/Plome.h"
#include "App/Cards/PlomeProgress.h"
#include "App/GamePlayUI.h"
#include "App/Map/MapLocks.h"
#include "App/Map/MapUI.h"
#include "App/Map/NodeProgress.h"
#include "App/QuestGoalPanel.h"
#include "App/QuestNews.h"
#include "Database/CurrentGame.h"
#include "Database/GameDataDbCommon.h"
#include "Database/NodeFeedback.h"
#include "Database/PlayedGame.h"
#include "Database/PlayedGames.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Mask.h"
#include "Engine/Scene/Template.h"
#include "Foundation/OpenPanels.h"
#include "Runtime/GameController.h"
#include "Runtime/Inventory.h"
#include "Runtime/PlayObjects.h"
#include "Storage/GameData.h"
#include "Storage/GameValues.h"
#include "Widgets/Kit.h"
#include "Widgets/SidePanel.h"

namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::InterfaceTheme;
using Engine::Ui;

constexpr float panelWidth = 300;

// Drafts are for trying things out.
bool Counts() { return StateOf<CurrentGame>()->Collection() == "public"; }

// For its maker, and for whoever looks for a good one. Who plays without a connection is not
// counted.
Engine::Task<> CountRun(std::string counter) {
  const auto game = StateOf<CurrentGame>();
  const Engine::Task<> counting =
      GameDataDbCommon::IncrementGameDataIntegerField(game->Guid(), game->Collection(), std::move(counter));
  const Engine::TaskEnd end{counting.State()};
  co_await end;
}

void SavePlayedGame() { StateOf<PlayedGames>()->Save(StateOf<CurrentGame>()->Guid()); }

// ---- The panel around a stop on the map

using State = QuestGoalState::State;

Ui AddPage(const Ui& content, QuestGoalPanel& panel, State state, const char* title) {
  const Ui page = content.AddColumn().Spacing(12).Hidden();
  auto& made = page.Get<QuestGoalPanelPage>();
  made.state = state;
  panel.pages.push_back(&made);
  page.AddHeading(title).SetAlign(Engine::TextAlign::Center);
  return page;
}

// Not before its group is open, and not after the last one.
bool CanGoOn(const NodeProvider& provider) {
  const int next = provider.SelectedNodeIndex() + 1;
  const int group = Assets().Get<LockedNodeGroupsCollection>()->GetGroupOf(next);
  return next < provider.NodeCount() && group >= 0 &&
         group < Assets().Get<GroupUnlockManager>()->UnlockedGroupsCount();
}

// Offers the next stop only where there is one.
class NextNodeOffer final : public Engine::Component {
 public:
  std::shared_ptr<NodeProvider> provider;
  Engine::Ref<Engine::SceneObject> next;
  void OnEnabled() override { next->SetActive(CanGoOn(*provider)); }
};

// Says which game it is.
class GameGreeting final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> title, teaser;  // the teaser is optional
  void OnEnabled() override {
    const auto& game = StateOf<CurrentGame>()->GetGameData();
    if (!game) return;
    title->SetText(game->title);
    if (teaser) teaser->SetText(game->teaser);
  }
};

// A small line below the result.
void AddGameTitle(const Ui& page) {
  Engine::Label& title = page.AddText("");
  title.SetAlign(Engine::TextAlign::Center);
  page.Get<GameGreeting>().title = &title;
}

class LossReason final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> text;
  void OnEnabled() override {
    text->SetText(StateOf<GameEndText>()->OfLoss());
    text->Object().SetActive(!text->Text().empty());
  }
};

void AddPages(const Ui& content, QuestGoalPanel& panel) {
  const auto leave = [&panel] { panel.Exit(); };
  const Ui start = AddPage(content, panel, State::Start, "");
  auto& greeting = start.Get<GameGreeting>();
  greeting.title = start.Object().GetInChildren<Engine::Label>(true);
  Engine::Label& teaser = start.AddText("");
  teaser.SetAlign(Engine::TextAlign::Center);
  greeting.teaser = &teaser;
  Kit::AddNextStep(
      start, "play", "Let's go!", [&panel] { panel.StartGame(); }, ButtonLook::Play);
  start.AddButton("Leave", leave, ButtonLook::Quiet);

  const Ui won = AddPage(content, panel, State::Won, "You did it!");
  AddGameTitle(won);
  auto& offer = won.Get<NextNodeOffer>();
  offer.provider = panel.nodeProvider;
  offer.next = &Kit::AddNextStep(won, "forward", "Next game", [&panel] {
                  // The next win brings a reward of its own.
                  GameMap::TakeReward(*panel.nodeProvider);
                  panel.NextNode();
                }).Object();
  won.AddButton("Play again", [&panel] { panel.RestartGame(); });
  won.AddButton("Back to the map", leave, ButtonLook::Quiet);

  const Ui failed = AddPage(content, panel, State::Failed, "Oh no!");
  AddGameTitle(failed);
  Engine::Label& reason = failed.AddText("");
  reason.SetAlign(Engine::TextAlign::Center);
  failed.Get<LossReason>().text = &reason;
  Kit::AddNextStep(failed, "refresh", "Try again", [&panel] { panel.RestartGame(); });
  failed.AddButton("Back to the map", leave, ButtonLook::Quiet);
  panel.defaultPage = panel.pages[0];
}

std::shared_ptr<Engine::Template> Answer(ButtonLook look) {
  return std::make_shared<Engine::Template>("Answer", [look](Engine::SceneObject& object) {
    const Ui item(object);
    item.Get<Engine::RowLayout>();
    auto& answer = item.Get<NodeFeedbackButton>();
    Engine::Button& button = item.AddButton(
        "", [&answer] { answer.SubmitResponse(); }, look);
    Ui(button).Grow();
    answer.title = button.Object().GetInChildren<Engine::Label>(true);
  });
}

// A small question beside the result; nobody has to answer.
void AddQuestion(const Ui& root, QuestGoalPanel& panel) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui card = root.AddColumn().Named("Question").Padding(12).Spacing(8).At({0.5f, 0}).Width(256);
  card.FitContents().Background(look.surface, look.surfaceRadius).Floating().Hidden();
  auto& form = card.Get<NodeFeedbackForm>();
  form.questionTitle = &card.AddText("");
  form.questionTitle->SetBold(true);
  form.questionTitle->SetAlign(Engine::TextAlign::Center);
  const Ui answers = card.AddGrid({100, look.controlHeight}, 2).Spacing(8);
  answers.Get<Engine::GridLayout>().stretches = true;
  form.responses = &answers.Object();
  form.responseButton = Answer(ButtonLook::Normal);
  form.skipButton = Answer(ButtonLook::Quiet);
  form.nodeProvider = panel.nodeProvider;
  panel.feedbackForm = &card.Object();
  panel.onOpened.Add([&panel](bool isOpen) {
    if (!isOpen) panel.ShowFeedbackForm(false);
  });
  // Below the result or beside it, where a small phone has room for one answer a row.
  Kit::OnShape(root, [root, card, answers](ScreenShape shape) {
    constexpr float widest = 256;
    const bool isUpright = shape == ScreenShape::Upright;
    const float room = isUpright ? widest : (root.Element().Width() - panelWidth) / 2 - 16;
    answers.Get<Engine::GridLayout>().columns = room < widest ? 1 : 2;
    card.Width(std::min(room, widest)).At({isUpright ? 0.5f : 1, 0}, {isUpright ? 0.0f : -8, 12});
  });
}

// Fingers that still play must not choose what comes next.
void ShowEndLater(const Ui& root, QuestGoalPanel& panel, GamePlayUI& panels) {
  auto& won = root.Get<NodeCompletionHandler>();
  auto& failed = root.Get<NodeFailureHandler>();
  won.nodeProvider = panel.nodeProvider;
  const auto showWon = [&panel] {
    panel.ShowPage(panel.pages[1]);
    panel.ShowFeedbackForm(true);
  };
  won.onNodeCompleted.Add(showWon);
  won.onNodeGroupCompleted.Add(showWon);
  failed.onNodeFailed.Add([&panel] { panel.ShowPage(panel.pages[2]); });
  panels.onEnd.Add(panel, [&won, &failed, &panels](bool isWon) {
    panels.buttons->SetActive(false);
    isWon ? won.OnNodeCompleted() : failed.OnNodeFailed();
  });
  panels.game->onPlay.Add(panel, [&won, &failed, &panel] {
    won.StopRoutines();
    failed.StopRoutines();
    panel.TryQuestStart();
  });
}

QuestGoalProgress& AddProgress(const Ui& column) {
  const Ui line = column.AddColumn().Spacing(4).Hidden();
  auto& progress = line.Get<QuestGoalProgress>();
  const Ui row = line.AddRow();
  Engine::Label& name = row.AddSmallText("");
  Ui(name).Grow();
  progress.text = &name;
  progress.progressText = &row.AddSmallText("");
  progress.progressFill = &line.AddProgress();
  return progress;
}

// In the middle while it asks something, at the upper edge while the game runs.
void Place(Engine::RectTransform& panel, bool isOpen) {
  panel.SetPivot({0.5f, isOpen ? 0.5f : 1});
  panel.SetAnchors({0.5f, isOpen ? 0.5f : 1});
  panel.SetAnchoredPosition({0, isOpen ? 0.0f : -12.0f});
}

// For players who have done them and want to do them again.
QuestResetController& AddNewStart(const Ui& screen, const SidePanel& below) {
  const Ui card = screen.AddDialog();
  const Ui dialog(*card.Object().Parent());
  const auto show = [dialog](bool shows) { dialog.Object().SetActive(shows); };
  dialog.Named("Quests again").Hidden();
  Cover::AddTo(dialog, [show] { show(false); });
  auto& quests = dialog.Get<QuestResetController>();
  card.AddTitle("Do the quests again?");
  card.AddText("They begin from the start. Your card stays as it is.");
  card.AddButton(
      "refresh", "Begin again",
      [&quests, show] {
        show(false);
        quests.ResetQuests();
      },
      ButtonLook::Primary);
  card.AddButton(
      "Not now", [show] { show(false); }, ButtonLook::Quiet);
  below.Content().AddButton(
      "Do the quests again", [show] { show(true); }, ButtonLook::Quiet);
  return quests;
}

// The tiers of the game's card, from the pause and the end of a run.
QuestResetController& AddTiers(GamePlayUI& panels, GameController& controller) {
  SidePanel& side = SidePanel::AddTo(Ui(panels), "My card");
  side.heightShare = 0.56f;
  PlomeProgressView& tiers = PlomeProgressView::AddTo(side.Content());
  const Ui menu(*panels.endGamePanel->menuButtonRoot);
  // They have no room beside each other on a phone.
  const Engine::Ref<Engine::SceneObject> result = panels.endGamePanel->card;
  const auto isUpright = [&panels] {
    return Kit::ShapeOf(Ui(panels).Element().Size()) == ScreenShape::Upright;
  };
  side.onHidden.Add(side, [result] { result->SetActive(true); });
  Engine::SceneObject& opener = menu.AddButton("My card",
                                               [&side, &tiers, result, isUpright] {
                                                 result->SetActive(!isUpright());
                                                 side.Show();
                                                 tiers.Initialize();
                                               })
                                    .Object();
  opener.SetActive(false);
  opener.SetSiblingIndex(panels.endGamePanel->commentsButton->SiblingIndex());
  controller.onPlay.Add(side, [&side, &opener] {
    opener.SetActive(Counts() && !StateOf<CurrentGame>()->Quests().empty());
    if (side.IsShown()) side.Hide();
  });
  QuestResetController& quests = AddNewStart(Ui(panels), side);
  quests.onQuestsReset.Add([&tiers] { tiers.Initialize(); });
  return quests;
}

}  // namespace

void AddAchievements(GamePlayUI& panels) {
  GameController& controller = *panels.game;
  QuestResetController& quests = AddTiers(panels, controller);
  const Ui place = Ui(panels).AddPanel("Achievements");
  auto& notifier = place.Get<QuestCompletionNotifier>();
  quests.onQuestsReset.Add([&notifier] { notifier.Forget(); });
  auto& meter = place.Get<QuestMeter>();
  meter.controller = &controller;
  auto& news = place.Get<GameEndNotifications>();
  GameCollectedScreen& collected = GameCollectedScreen::AddTo(place);
  // The panel of the run's end waits behind it.
  Ui(collected).Background(Engine::Color(InterfaceTheme::Get().shade).WithAlpha(0.93f));
  Ui(collected).Get<Engine::Button>().onClick.Add([&news] { news.Skip(); });
  news.gameCollectedScreen = &collected;

  const auto tracker = StateOf<AchievementTracker>();
  meter.onCompleted.Add([&notifier](const auto& quest) { notifier.OnQuestProgressChanged(quest); });
  notifier.onQuestCompleted.Add([&panels, &meter, tracker](const auto& quest) {
    panels.ShowMessage("Done: " + quest->name);
    tracker->AddCompletedQuest(quest->guid);
    meter.Save();  // once for all that the same points complete
  });
  notifier.onTierUnlocked.Add([tracker](const std::string& tier) {
    tracker->SetUnlockedTier(tier);
    SavePlayedGame();
  });
  const auto isFirst = std::make_shared<bool>(true);
  controller.onPlay.Add(meter, [&meter, &notifier, &news, tracker, isFirst] {
    meter.SetEnabled(Counts());
    if (Counts()) CountRun(std::exchange(*isFirst, false) ? "playCount" : "replayCount").Detach();
    // What the card has by now shows in its first pause.
    StateOf<PlayedGames>()->Load().Detach();
    tracker->Reset();
    meter.Begin();
    news.Skip();
  });
  // Whoever leaves comes by the pause.
  OpenPanels::Get().onChanged.Add(meter, [&meter, &notifier, &controller] {
    if (meter.IsEnabled() && controller.IsGameInProgress()) notifier.CheckGameCollected();
    meter.Save();
  });
  const auto end = [&meter, &notifier, &news](bool isWon) {
    if (!meter.IsEnabled()) return;
    meter.End(isWon);
    notifier.CheckGameCollected();
    SavePlayedGame();
    news.Show();
  };
  controller.onGameWon.Add(meter, [end] { end(true); });
  controller.onGameLost.Add(meter, [end] { end(false); });
}

void AddQuestGoalPanel(GamePlayUI& panels, std::shared_ptr<NodeProvider> provider) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui root = Ui(panels).AddPanel("Goal");
  auto& panel = root.Get<QuestGoalPanel>();
  panel.nodeProvider = std::move(provider);
  panel.minimizedPanelHeight = 56;
  const Ui card = root.AddPanel("Card").Background(look.surface, look.surfaceRadius).Floating(12).Hidden();
  Engine::RectTransform& rect = card.Element();
  rect.SetAnchors({0.5f, 1});
  rect.SetPivot({0.5f, 1});
  rect.SetSizeDelta({panelWidth, 0});
  card.Get<Engine::Mask>();
  panel.resizablePanel = &rect;
  panels.screen.cards.push_back(&card.Object());

  const Ui column = card.AddColumn().Padding({20, 16}).Spacing(8).FitContents();
  column.Element().SetAnchors({0, 1}, {1, 1});
  column.Element().SetPivot({0.5f, 1});
  panel.contents = &column.Element();
  panel.questProgress = &AddProgress(column);
  panels.Object().GetInChildren<QuestMeter>(true)->onProgressChanged.Add(
      panel, [&panel](const auto& quest) { panel.questProgress->UpdateProgress(quest); });
  const Ui content = column.AddColumn().Spacing(12);
  panel.content = &content.Object();
  Engine::Label& number = content.AddSmallText("");
  number.SetAlign(Engine::TextAlign::Center);
  panel.nodeText = &number;
  Engine::Label& flavor = content.AddText("");
  flavor.SetAlign(Engine::TextAlign::Center);
  panel.flavorText = &flavor;
  AddPages(content, panel);
  AddQuestion(root, panel);

  // Tiers and comments come over it.
  root.Object().SetSiblingIndex(panels.endGamePanel->Object().SiblingIndex());
  panel.onOpened.Add([&panels, &rect](bool isOpen) {
    // Only one of them says how it goes on.
    panels.buttons->SetActive(!isOpen);
    Place(rect, isOpen);
  });
  ShowEndLater(root, panel, panels);
}

}  // namespace Kelbo::Scenes
