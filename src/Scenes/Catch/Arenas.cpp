#include "Scenes/Catch/Arenas.h"

#include "Catch/Boss/BossSequence.h"
#include "Catch/Boss/BossSummary.h"
#include "Catch/Boss/MiniBossNode.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/CatchScreens.h"
#include "Catch/Chests/ChestPanel.h"
#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Core/State/StateObjects.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Raids/RaidPanels.h"
#include "Catch/Raids/RaidSequence.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/Template.h"
#include "Scenes/Catch/Ground.h"
#include "Scenes/Catch/Hub.h"
#include "Scenes/Catch/Hud.h"
#include "Scenes/Catch/Things.h"
#include "Scenes/Catch/View.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/LoadingVisuals.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::InterfaceTheme;
using Engine::SceneObject;
using Engine::Ui;
using Engine::Vector2;
using Engine::Vector3;

// ---- What they share

// The camera, the player and what shows of him. Gives what is seen in this state.
Ui AddPlayer(Engine::Scene& scene, const Ui& screen, CatchState state, const Color& background) {
  CatchTemplate("player")->builder(scene.Create("Player"));
  AddWorldCamera(scene, background);
  AddWorldStick(screen, state);
  const Ui hud = screen.AddPanel("Fight");
  CatchKit::ShowIn(hud, state);
  AddPlayerBar(hud);
  CatchKit::AddClickSounds(screen);
  return hud;
}

// Hides the beginning. In front of everything.
SceneLoading& AddCurtain(Engine::Scene& scene) {
  const Ui whole = Ui::Screen(scene, "Curtain", 200).AddPanel("Whole").Background(CatchNight);
  Engine::Icon& wheel = whole.AddIcon("target");
  wheel.size = 40;
  wheel.color = InterfaceTheme::Get().gold;
  Ui(wheel).Size(40, 40).At({0.5f, 0.5f});
  auto& curtain = scene.Create("Loading").AddComponent<SceneLoading>();
  curtain.canvas = &whole.Get<Engine::OpacityGroup>();
  curtain.activateOnAwake = true;
  return curtain;
}

// A pill at the upper edge that tells the time, and more.
Ui AddClock(const Ui& hud, Engine::Ref<Engine::Label>& time) {
  const Ui pill =
      hud.AddRow().Padding({14, 6}).Spacing(8).Background(InterfaceTheme::Get().glass, 20).Named("Clock");
  pill.FitContents(true, true).At({1, 1}, {-12, -12});
  pill.Get<Engine::Image>().catchesPointers = false;
  pill.AddIcon("clock").color = InterfaceTheme::Get().gold;
  time = &pill.AddTitle("0s");
  time->color = InterfaceTheme::Get().onGlass;
  return pill;
}

// Each new word of a countdown is heard, also while the game stands still.
class Countdown final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> text;

  void OnUpdate() override {
    if (_heard == text->Text()) return;
    _heard = text->Text();
    const bool isNumber = !_heard.empty() && std::isdigit(static_cast<unsigned char>(_heard.back()));
    if (auto* audio = AudioManager::Instance())
      audio->PlayOneShot(Assets().Get<Engine::AudioClip>(isNumber ? "Countdown" : "Go"));
  }

 private:
  std::string _heard;
};

Engine::Label& AddBigText(const Ui& hud, const char* name, float heightOnLowScreens) {
  Engine::Label& text = hud.AddHeading("");
  text.SetAlign(Engine::TextAlign::Center);
  text.SetSize(44);
  text.color = Color::White;
  // Clear of the player's head.
  const Ui place = Ui(text).Size(340, 120).At({0.5f, 0.62f}).Named(name).Hidden();
  Kit::OnShape(hud, [place, heightOnLowScreens](ScreenShape shape) {
    place.At({0.5f, shape == ScreenShape::Upright ? 0.72f : heightOnLowScreens});
  });
  text.Object().AddComponent<Countdown>().text = &text;
  return text;
}

// ---- The boss

// Above what he leaves, which the view goes to, and clear of what the player has.
SceneObject& AddVictory(const Ui& hud) {
  const Ui shown =
      hud.AddRow().Padding({20, 8}).Background(InterfaceTheme::Get().glass, 24).FitContents(true, true);
  shown.Get<Engine::Image>().catchesPointers = false;
  Engine::Label& text = shown.AddHeading("You won!");
  text.color = InterfaceTheme::Get().onGlass;
  text.SetSize(36);
  Kit::OnShape(hud, [shown](ScreenShape shape) {
    shown.At({0.5f, 1}, {0, shape == ScreenShape::Upright ? -240.0f : -12.0f});
  });
  return shown.Hidden();
}

void BuildBossIsland(SceneObject& world, BossSequence& fight) {
  const Island island{{0, 0}, {9, 8}, 1.4f};
  AddNavigation(world, {0, 0}, {24, 22});
  AddIsland(world, island, {0.62f, 0.55f, 0.7f});
  AddCoastWalls(world, island);
  Garden garden(world, island, 5);
  garden.KeepFree({0, 0}, 5.5f);
  garden.Plant(trees, 60, 0.78f, 0.92f, 0.7f);
  garden.Plant(small, 60, 0.1f, 0.92f, 0.2f);
  SceneObject& place = AddArea(world, "landing").Object().AddChild("Boss");
  place.transform.SetLocalPosition({0, 4, 0});
  auto& spawner = place.AddComponent<BossSpawner>();
  spawner.spawnRadius = 0;
  spawner.spawnInterval = 1e6f;  // it does not come back
  for (const Vector2 spot : {Vector2(-5, -2), {5, -2}, {0, 4}}) {
    SceneObject& loot = world.AddChild("Loot");
    loot.transform.SetLocalPosition(Vector3(spot));
    fight.bossLootTransforms.push_back(&loot);
  }
}

}  // namespace

void BuildCatchBoss(Engine::Scene& scene) {
  const auto current = StateOf<CurrentBossData>();
  if (!current->data) {
    // Opened by itself, to be looked at.
    current->data = Assets().Get<BossData>("king");
    CatchFSM::ChangeState(CatchState::BossFight);
  }
  SceneObject& world = scene.Create("World");
  const Ui screen = Ui::Screen(scene, "Boss", 0);
  const Ui hud = AddPlayer(scene, screen, CatchState::BossFight, CatchSea);
  AddWorldMusic(scene, "Boss fight");
  auto& fight = scene.Create("Fight").AddComponent<BossSequence>();
  BuildBossIsland(world, fight);

  const Ui clock = AddClock(hud, fight.timeRemainingText);
  fight.timer = &clock.Object();
  fight.bossImage = &clock.AddImage(nullptr, {32, 32});
  fight.bossImage->catchesPointers = false;
  Engine::Button& retreat = hud.AddButton("leave", "Retreat", [&fight] { fight.Retreat(); });
  fight.retreatButton = &Ui(retreat).Width(130).At({1, 0}, {-12, 16}).Named("Retreat").Object();
  fight.preBattleText = &AddBigText(hud, "Opening", 0.46f);
  fight.victory = &AddVictory(hud);
  fight.preBattleStrings = {"3", "2", "1", "Catch him!"};
  fight.onWinDialogue = Assets().Get<DialogueData>("boss-won");
  fight.onLoseDialogue = Assets().Get<DialogueData>("boss-lost");
  fight.loadingScreen = &AddCurtain(scene);
  scene.Create("States").AddComponent<CatchStateObjectHandler>();
}

// ---- The raid

namespace {

// Below the ground it is all the same earth, but for what grows there.
struct Floor {
  const char* name;
  Color ground;
  std::vector<Plant> plants;
  float phase;
};
const Floor floors[] = {
    {"roots", {0.55f, 0.43f, 0.36f}, {{"bush", 0.9f, 1.4f, 0.35f}, {"grass", 0.9f, 0, 0}}, 0.4f},
    {"pond", {0.42f, 0.5f, 0.56f}, {{"rock-tall", 0.8f, 1, 0.3f}, {"flower", 0.6f, 0, 0}}, 1.7f},
    {"mushrooms", {0.5f, 0.4f, 0.5f}, {{"mushroom", 0.9f, 0.7f, 0.3f}, {"mushroom", 0.5f, 0.4f, 0}}, 2.9f},
    {"rocks", {0.5f, 0.47f, 0.42f}, {{"rock", 1, 1.2f, 0.35f}, {"rock", 0.5f, 0.6f, 0}}, 4.1f}};

void BuildFloor(SceneObject& object, const Floor& floor) {
  auto& area = object.AddComponent<CatchArea>();
  area.areaData = Assets().Get<AreaData>("landing");
  area.autoInitialiseSpawners = false;  // the raid says what they make
  int number = 0;
  for (const Vector2 place : {Vector2(-4, 2.5f), {4, 2.5f}, {0, -4}, {0, 4.5f}}) {
    SceneObject& nest = object.AddChild("Nest");
    nest.transform.SetLocalPosition(Vector3(place));
    auto& spawner = nest.AddComponent<RaidSpawner>();
    spawner.spawnInterval = 1e6f;
    spawner.spawnRadius = 1.2f;
    if (++number == 4) spawner.minimumDifficulty = RaidDifficulty::Easy;
  }
  const Island cave{{0, 0}, {8.5f, 7.5f}, floor.phase};
  AddPatch(object, cave.middle, cave.Coast(1.05f), floor.ground * 0.6f, -27);
  AddPatch(object, cave.middle, cave.Coast(0.97f), floor.ground, -26);
  AddCoastWalls(object, cave);
  Garden garden(object, cave, uint64_t(floor.phase * 10));
  garden.KeepFree({0, 0}, 4.8f);
  garden.Plant(floor.plants, 110, 0.1f, 0.93f, 0.55f);
}

void AddWinPanel(const Ui& screen, RaidSequence& raid) {
  const auto [panel, content] = CatchKit::AddStatePanel<RaidWinPanel>(
      screen, {CatchState::RaidWin, "trophy", "Burrow cleared!", {}, false});
  panel.sequence = &raid;
  const Ui main = content.AddColumn().Spacing(10).Grow().Named("Main");
  panel.main = &main.Object();
  main.AddText("You caught these cave creatures");
  const Ui creatures = main.AddRow().Spacing(14).Height(44).Named("Creatures");
  panel.enemyRoot = &creatures.Object();
  for (int i = 0; i < 5; ++i) {
    const Ui row = creatures.AddRow().Spacing(2);
    auto& enemy = row.Get<EnemyCountUI>();
    enemy.icon = &row.AddImage(nullptr, {36, 36});
    enemy.text = &row.AddText("");
  }
  main.AddText("That is worth");
  const Ui worth = main.AddRow().Spacing(14).Height(30).Named("Worth");
  panel.rewardRoot = &worth.Object();
  CatchKit::AddCosts(worth, 4);
  RaidWinPanel& won = panel;
  CatchKit::AddClaimButton(main, "And the chest", [&won] { won.ShowReward(); });
  panel.claimReward = &AddRewardChest(content);
}

void AddLosePanel(const Ui& screen, RaidSequence& raid) {
  const auto [panel, content] =
      CatchKit::AddStatePanel<RaidLosePanel>(screen, {CatchState::Dead, "heart", "Oh no", {}, false, true});
  panel.sequence = &raid;
  Engine::RichLabel& body = content.AddRichText("");
  body.SetSize(20);
  body.SetAlign(Engine::TextAlign::Center);
  panel.bodyText = &body;
  Ui(body).Grow();
  RaidLosePanel& lost = panel;
  Engine::Button& ad = CatchKit::AddClaimButton(content, "revive", [&lost] { lost.WatchAd(); });
  ad.Object().GetInChildren<Engine::Icon>(true)->Show("video");  // what it costs
  panel.adButton = &Ui(ad).Named("Go on").Object();
  panel.addButtonText = ad.Object().GetInChildren<Engine::Label>(true);
  Kit::AddNextStep(content, "leave", "Back to the meadow", [&lost] { lost.Return(); });
}

void AddRaidHud(const Ui& hud, RaidSequence& raid) {
  AddClock(hud, raid.timeRemainingText);
  const Ui progress = hud.AddColumn().Spacing(4).Padding({12, 8}).Background(InterfaceTheme::Get().glass, 14);
  progress.FitContents().Width(200).At({1, 1}, {-12, -66}).Named("Progress");
  progress.Get<Engine::Image>().catchesPointers = false;
  raid.floorsText = &progress.AddText("");
  raid.floorFill = &progress.AddProgress(0);
  raid.floorFill->color = InterfaceTheme::Get().gold;
  raid.creaturesRemainingText = &progress.AddSmallText("");
  for (const auto& text : {raid.floorsText, raid.creaturesRemainingText}) {
    text->color = InterfaceTheme::Get().onGlass;
    text->SetAlign(Engine::TextAlign::Center);
  }
  raid.floorTransitionText = &AddBigText(hud, "Next floor", 0.78f);
  raid.floorTransitionText->SetSize(34);
}

}  // namespace

void BuildCatchRaid(Engine::Scene& scene) {
  const auto current = StateOf<CurrentRaid>();
  if (!current->data) {
    // Opened by itself, to be looked at.
    current->data = Assets().Get<Raid>("burrow");
    current->save = std::make_shared<BuildingSave>();
    CatchFSM::ChangeState(CatchState::Raid);
  }
  SceneObject& world = scene.Create("World");
  AddNavigation(world, {0, 0}, {24, 22});
  const Ui screen = Ui::Screen(scene, "Raid", 0);
  const Ui hud = AddPlayer(scene, screen, CatchState::Raid, {0.13f, 0.1f, 0.15f});
  AddWorldMusic(scene, "Moonlit cave");
  auto& raid = scene.Create("Raid").AddComponent<RaidSequence>();
  raid.areaRoot = &world;
  AddRaidHud(hud, raid);
  AddWinPanel(screen, raid);
  AddLosePanel(screen, raid);
  raid.loadingScreen = &AddCurtain(scene);
  scene.Create("States").AddComponent<CatchStateObjectHandler>();
}

// ---- In the catch world

static void AddBossPanel(const Ui& canvas, LoadingUI& loadingUI) {
  const auto [panel, content] =
      CatchKit::AddStatePanel<BossSummary>(canvas, {CatchState::BossSummary, "crown", "A challenge", {}});
  panel.title = content.Object().FindChild("Head")->GetInChildren<Engine::Label>(true);
  const Ui stage = content.AddPanel("Boss").Grow();
  panel.bossImage = &stage.AddImage(nullptr, {130, 130});
  panel.bossImage->catchesPointers = false;
  const Ui picture = Ui(*panel.bossImage).At({0.5f, 0.5f});
  panel.bossAnimator = &picture.Get<Engine::StateMachine>();
  Kit::OnShape(stage, [picture](ScreenShape shape) {
    const float size = shape == ScreenShape::Sideways ? 130 : 260;
    picture.Size(size, size);
  });
  const Ui reward = content.AddRow().Spacing(8).Aligned(Engine::Align::Center).Height(32);
  panel.rewardText = &reward.AddText("");
  panel.rewardImage = &reward.AddImage(nullptr, {28, 28});
  panel.rewardUse = &content.AddSmallText("");
  panel.rewardUse->SetAlign(Engine::TextAlign::Center);
  Kit::AddNextStep(
      content, "target", "Fight", [] { CatchFSM::ChangeState(CatchState::BossLoader); },
      Engine::ButtonLook::Play);

  SceneObject& loader = canvas.Object().GetScene().Create("Boss loader");
  loader.AddComponent<BossLoader>().loadingUI = &loadingUI;
  CatchKit::ShowIn(loader, CatchState::BossLoader);
}

static void AddRaidSummary(const Ui& canvas, LoadingUI& loadingUI) {
  const auto ticket = Assets().Get<Currency>("raidTicket");
  const auto [panel, content] = CatchKit::AddStatePanel<RaidSummary>(
      canvas, {CatchState::RaidSummary, "down", "A burrow", {ticket}, true, true});
  panel.title = content.Object().FindChild("Head")->GetInChildren<Engine::Label>(true);
  panel.raidTicketType = ticket;
  panel.loadingUI = &loadingUI;
  const Ui done = content.AddPanel("Complete").Grow();
  panel.complete = &done.Object();
  Kit::AddEmpty(done, "trophy", "You have been to its very bottom.");

  const Ui level = content.AddColumn().Spacing(10).Grow().Named("Incomplete");
  panel.incomplete = &level.Object();
  const Ui head = level.AddRow().Spacing(12);
  panel.art = &CatchKit::AddPicture(head, 56);
  const Ui words = head.AddColumn().Spacing(0).Grow();
  words.AddSmallText("Level");
  panel.levelText = &words.AddRichText("");
  panel.levelText->SetSize(26);
  const Ui rewards = level.AddRow().Spacing(12).Height(30).Named("Rewards");
  rewards.AddText("You may win");
  panel.rewardRoot = &rewards.Object();
  CatchKit::AddCosts(rewards, 4);
  level.AddSpace();
  panel.currencyGenerationText = &level.AddSmallText("");
  panel.currencyGenerationText->SetAlign(Engine::TextAlign::Center);
  RaidSummary& raid = panel;
  panel.raidButton = &CatchKit::AddPriceButton(level);
  Ui(*panel.raidButton).Height(InterfaceTheme::Get().largeControlHeight).Named("Go down");
  panel.raidButton->availableColor = InterfaceTheme::Get().accent;
  Engine::Label& go = Ui(*panel.raidButton).AddText("Go down");
  go.SetBold(true);
  go.Object().SetSiblingIndex(0);
  Engine::Button& ad = CatchKit::AddClaimButton(level, "Watch and go down", [&raid] { raid.OnRaidAd(); });
  panel.adButton = &Ui(ad).Named("Watch").Object();
}

void AddArenaPanels(const Ui& canvas, LoadingUI& loadingUI) {
  AddBossPanel(canvas, loadingUI);
  AddRaidSummary(canvas, loadingUI);
}

void DeclareCatchArenas(Engine::AssetStore& assets) {
  for (const Floor& floor : floors)
    assets.Declare<Engine::Template>(std::string("Catch burrow ") + floor.name, [&](Engine::Template& made) {
      made.builder = [&floor](SceneObject& object) { BuildFloor(object, floor); };
    });
  const auto breathe = std::make_shared<Engine::Clip>(1.6f, true);
  breathe->Scale("", {{0, Vector3::One}, {0.8f, {1.05f, 0.95f, 1}}, {1.6f, Vector3::One}});
  breathe->Rotation("", {{0, {0, 0, -2}}, {0.8f, {0, 0, 2}}, {1.6f, {0, 0, -2}}});
  assets.Declare<Engine::AnimationController>("Catch boss", [&](Engine::AnimationController& boss) {
    boss.Add({"Breathe", breathe});
  });
}

}  // namespace Kelbo::Scenes
