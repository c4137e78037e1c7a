#include "Catch/Buffs/PlayerBuff.h"
#include "Catch/Buildings/Building.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Characters/CatchCollections.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Level/LevelHandler.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Quests/BadgeQuestManager.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Skins/CatchSkinData.h"
#include "Catch/Util/Shortcuts.h"
#include "Engine/Animation/Tween.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"
#include "Scenes/Catch/Hub.h"
#include "Scenes/Catch/Moments.h"
#include "Scenes/Catch/ViewParts.h"
#include "Widgets/Kit.h"

namespace Kelbo::Scenes {
namespace {

using Engine::SceneObject;
using Engine::Ui;

// In the hub below what it is about, and beside the buttons at the right edge. Where the view
// shows something there are none, and the middle belongs to that.
class RibbonPlace final : public Engine::Component {
 public:
  void OnCreated() override {
    Kit::OnShape(Ui(Object()), [this](ScreenShape shape) {
      _isUpright = shape == ScreenShape::Upright;
      // On a small phone held sideways it also leaves free what stands beside the stick.
      const float width = Ui(*Object().Parent()).Element().Width();
      _aside = _isUpright ? -32 : shape == ScreenShape::Sideways ? std::max(440 - width / 2, 0.0f) : 0;
      Place();
    });
  }
  void OnEnabled() override { Place(); }
  void OnUpdate() override { Place(); }

 private:
  void Place() const {
    const Ui ribbon(Object());
    if (CatchFSM::currentState() == CatchState::Hub)
      ribbon.At({0.5f, 0}, {_aside, _isUpright ? 270.0f : 56.0f});
    else
      ribbon.At({0.5f, 1}, {0, _isUpright ? -64.0f : -16.0f});
  }
  bool _isUpright = true;
  float _aside = 0;
};

Engine::Label& AddRibbon(const Ui& banner, const char* text) {
  const Ui ribbon = banner.AddColumn().Padding({24, 12}).Spacing(2).Background(CatchGold, 22);
  ribbon.FitContents(true, true).Aligned(Engine::Align::Center, Engine::Align::Center);
  ribbon.Get<Engine::Image>().catchesPointers = false;
  ribbon.Object().AddComponent<RibbonPlace>();
  Engine::Label& label = ribbon.AddHeading(text);
  label.color = CatchNight;
  label.SetAlign(Engine::TextAlign::Center);
  return label;
}

// Fills up to the level that was reached.
SceneObject& AddLevelFill(const Ui& ribbon) {
  const Ui row = ribbon.AddRow().Spacing(8).Aligned(Engine::Align::Center).Height(28);
  row.Object().AddComponentWith<LevelBarAnim>([&row](LevelBarAnim& bar) {
    Engine::Icon& star = row.AddIcon("star");
    star.color = CatchNight;
    bar.icon = &star.Object();
    bar.xpFill = &row.AddProgress(0);
    bar.xpFill->color = CatchNight;
    Ui(*bar.xpFill->Object().Parent()).Width(140).Get<Engine::Image>().color = CatchNight.WithAlpha(0.25f);
    bar.xpCount = &row.AddTitle("");
    bar.xpCount->color = CatchNight;
    Ui(*bar.xpCount).Width(28);
  });
  return row;
}

std::vector<CatchBuildingSlot*> PlacesOfLevel() {
  const int resolved = StateOf<LevelManager>()->resolvedLevel();
  auto slots = Engine::App::Current().scenes.FindAll<CatchBuildingSlot>();
  std::erase_if(slots, [resolved](const auto* slot) {
    return !slot->building || slot->building->levelRequired != resolved || resolved <= 1;
  });
  return slots;
}

// What a level brings, but for bridges.
std::string NewsOfLevel(int level) {
  std::vector<std::string> news;
  for (const auto* slot : PlacesOfLevel()) news.push_back(slot->building->title);
  for (const auto& skin : CatchCollections::Get<CatchSkinData>())
    if (skin->levelUnlocked == level) news.push_back("the look \"" + skin->title + "\"");
  const auto* features = FeatureController::Instance();
  const auto* badges = BadgeQuestManager::Instance();
  if (badges && features && features->IsFeatureUnlocked(Feature::Badges))
    for (const auto& badge : badges->badges())
      if (badge->levelUnlocked == level) news.push_back("the badge \"" + badge->title + "\"");
  std::string text;
  for (const std::string& each : news) text += (text.empty() ? "New: " : "\nand ") + each;
  return text;
}

// Celebrates a level that opens no bridge (those have a sequence of their own), and one of
// the ship.
class LevelNews final : public Engine::Component {
 public:
  Engine::Ref<SceneObject> banner, fill;
  Engine::Ref<Engine::Label> text, news;

  void OnCreated() override {
    Engine::App::Current().assets.Get<VoidEvent>(CatchChannels::LevelUpdated)->AddListener(*this, [this] {
      if (_levels.IsDone()) _levels = StartRoutine(ShowLevels());
    });
    CatchFSM::onExitState().Add(*this, [this](CatchState state) {
      banner->SetActive(false);
      if (state == CatchState::ShipTransform) StartRoutine(ShowShip());
    });
  }

 private:
  // The next may come while one is shown.
  Engine::Routine ShowLevels() {
    for (int shown = 0; shown < StateOf<LevelManager>()->currentLevel();) {
      shown = StateOf<LevelManager>()->currentLevel();
      const Engine::Routine level = StartRoutine(ShowLevel(shown));
      co_await level;
    }
  }

  Engine::Routine ShowLevel(int level) {
    const auto turn = Turn();
    co_await Engine::Wait::Frame();
    co_await turn;
    if (!PreLevelUp::FindDueBridges().empty()) co_return;
    fill->SetActive(true);
    Show("Level " + std::to_string(level) + "!", NewsOfLevel(level));
    const Engine::Routine stay = StartRoutine(Stay(news->Text().empty() ? 1.8f : 4));
    co_await stay;
  }

  // What it was good for, and what comes next.
  Engine::Routine ShowShip() {
    const auto turn = Turn();
    co_await turn;
    const auto ship = StateOf<CurrentCatchWorld>()->current()->ship;
    const int tier = ship->tier();
    const bool isWhole = tier + 1 >= int(ship->shipIcons.size());
    std::string gain = HasIndex(ship->buffs, tier - 1) ? ship->buffs[size_t(tier) - 1]->title + ". " : "";
    fill->SetActive(false);
    Show("The ship has level " + std::to_string(tier + 1) + "!",
         gain + (isWhole ? "She can fly again!" : "Mend every part once more, and she flies."));
    const Engine::Routine stay = StartRoutine(Stay(5));
    co_await stay;
  }

  // One after the other.
  Engine::Wait Turn() const {
    return Engine::Wait::Until([this] { return CatchFSM::currentState() == CatchState::Hub && !_isStaying; });
  }

  // Other screens don't shorten it.
  Engine::Routine Stay(float seconds) {
    _isStaying = true;
    while (seconds > 0) {
      co_await Engine::Wait::Frame();
      const bool isFree = CatchFSM::currentState() == CatchState::Hub;
      if (isFree) seconds -= Engine::App::Current().clock.DeltaTime();
      banner->SetActive(isFree && seconds > 0);
    }
    _isStaying = false;
  }

  void Show(std::string title, std::string line) const {
    text->SetText(std::move(title));
    news->SetText(std::move(line));
    news->Object().SetActive(!news->Text().empty());
    banner->SetActive(true);
    Engine::Tween::PunchScale(*banner, {0.15f, 0.15f, 0}, 0.4f, 4);
    PlaySound(SFX::OnLevelUp);
    const auto& place = StateOf<AIBlackboard>()->playerPosition;
    ShowMoment(Moment::Level, place + Engine::Vector3(0, 0.7f, 0));
  }

  Engine::Routine _levels;
  bool _isStaying = false;
};

}  // namespace

void AddLevelUp(Engine::Scene& scene, const Ui& canvas) {
  SceneObject& levels = scene.Create("Levels");
  levels.AddComponent<LevelHandler>();
  const Ui news = canvas.AddPanel("New level").Hidden();
  auto& shown = levels.AddComponent<LevelNews>();
  shown.banner = &news.Object();
  shown.text = &AddRibbon(news, "Level 2!");
  const Ui ribbon(*shown.text->Object().Parent());
  shown.fill = &AddLevelFill(ribbon);
  shown.news = &ribbon.AddText("");
  shown.news->color = CatchNight;
  shown.news->SetAlign(Engine::TextAlign::Center);
  Kit::OnShape(news, [text = Ui(*shown.news)](ScreenShape shape) {
    text.Width(shape == ScreenShape::Upright ? 252 : 330);
  });
  const Ui banner = canvas.AddPanel("Level up").Hidden();
  AddLevelFill(Ui(*AddRibbon(banner, "Level up!").Object().Parent()));
  SceneObject& sequence = scene.Create("Level-up");
  sequence.AddComponent<PreLevelUp>().levelUp = &banner.Object();
  CatchKit::ShowIn(sequence, CatchState::PreLevelUp);
}

}  // namespace Kelbo::Scenes
