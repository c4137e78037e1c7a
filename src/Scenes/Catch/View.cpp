#include "Scenes/Catch/View.h"

#include "Behaviours/GameControls.h"
#include "Catch/Ads/AdScreens.h"
#include "Catch/Buffs/PlayerBuff.h"
#include "Catch/Buildings/Building.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Characters/CatchCollections.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/Audio/CatchMixers.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Core/State/StateObjects.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Interface/StatePanel.h"
#include "Catch/Level/LevelBar.h"
#include "Catch/Level/LevelHandler.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/DeadPanel.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Quests/BadgeQuestManager.h"
#include "Catch/Quests/QuestPreview.h"
#include "Catch/Quests/WaySign.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Skins/CatchSkinData.h"
#include "Catch/Util/Shortcuts.h"
#include "Engine/Animation/CameraRig.h"
#include "Engine/Animation/Tween.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"
#include "Foundation/OpenPanels.h"
#include "Scenes/Catch/Hub.h"
#include "Scenes/Catch/Moments.h"
#include "Scenes/Catch/Pictures.h"
#include "Widgets/Kit.h"
#include "Widgets/ParticleAttractor.h"

namespace Kelbo::Scenes {
namespace {

using Engine::CameraRig;
using Engine::Color;
using Engine::SceneObject;
using Engine::Ui;

constexpr Color Gold{0.95f, 0.69f, 0.18f};

// ---- The camera

// What matters stands up in the world, and thumbs lie on the screen's lower edge.
constexpr float RigHeight = 0.7f;

// Keeps the rigs on the player, and as much of the world in view on any screen. Beside
// an open panel the player stands in the middle of what is left. A boss stays in view, too.
class PlayerView final : public Engine::Component {
 public:
  Engine::Ref<CatchCamera> rigs;
  std::vector<Engine::Ref<Engine::RectTransform>> covers;  // of the screen, over the world

  void OnStart() override {
    rigs->playerCam->follow = &StateOf<AIBlackboard>()->player->Object();
    _sign = WaySign::Instance();
    _ship = CatchBase::Instance();
  }
  void OnUpdate() override {
    constexpr float area = 135;  // square units
    const float aspect = Engine::Camera::Main()->Aspect();
    FollowShip();
    FollowBoss();
    const float size = std::max({std::sqrt(area / aspect) / 2, (std::abs(_toBoss.y) + tall + low) / 2,
                                 (std::abs(_toBoss.x) + 2 * wide) / 2 / aspect});
    rigs->playerCam->orthographicSize = size;
    ShowElsewhere(size);
    MakeRoom(size);
    const Engine::Vector2 half(size * aspect, size);
    *rigs->playerCam->offset +=
        Engine::Vector3(Missing(_toBoss.x, wide, half.x),
                        Missing(_toBoss.y, _toBoss.y > 0 ? tall - RigHeight : low + RigHeight, half.y), 0);
    _toGoal = Engine::Lerp(_toGoal, FindWayToGoal(half), Share(2.5f));
    rigs->playerCam->offset->y += _toGoal;
  }

 private:
  // What a fighter takes to the top, below and beside the feet.
  static constexpr float tall = 4.2f, low = 1.6f, wide = 2;
  static constexpr float playerHeight = 2.6f;

  // The place that is shown instead. Who can walk on meanwhile stays in the picture, too, below what
  // covers its upper edge.
  void ShowElsewhere(float size) {
    CameraRig& view = *rigs->highlightCamera;
    if (!view.IsEnabled()) return;
    view.orthographicSize = size;
    view.offset = Engine::Vector3(0, RigHeight, 0);
    if (CatchFSM::currentState() != CatchState::Hub || !view.follow) return;
    constexpr float ground = 3;  // below both, for what stands at the lower edge
    const auto& camera = *Engine::Camera::Main();
    const Engine::Vector3 place = view.follow->transform.Position();
    const Engine::Vector2 way = (StateOf<AIBlackboard>()->playerPosition - place).XY();
    const Engine::Vector2 half(camera.orthographicSize * camera.Aspect(), camera.orthographicSize);
    const float free = 1 + FindFree(way.x / 2, half).y / half.y;  // of the height, in halves
    const float needed = std::abs(way.y) + playerHeight + ground;
    view.orthographicSize = std::max({size, needed / free, (std::abs(way.x) / 2 + wide) / camera.Aspect()});
    const float spare = view.orthographicSize * free - needed;
    const float lowest = std::min(way.y, 0.0f) - ground - spare / 2;
    view.offset = Engine::Vector3(way.x / 2, lowest + view.orthographicSize, 0);
  }

  // Whoever mends her sees what becomes of her, from anywhere.
  void FollowShip() {
    const CatchState state = CatchFSM::currentState();
    const bool isShown = _ship && (state == CatchState::ShipUpgrade || state == CatchState::ShipTransform);
    if (std::exchange(_isShipShown, isShown) == isShown) return;
    rigs->playerCam->follow = isShown ? &_ship->Object() : &StateOf<AIBlackboard>()->player->Object();
  }

  // The heights between which nothing covers what is so far beside the middle of the view.
  Engine::Vector2 FindFree(float aside, const Engine::Vector2& half) const {
    const Engine::Vector2 middle = Engine::Camera::Main()->GetTransform().Position().XY();
    Engine::Vector2 free(-half.y, half.y);
    for (const auto& cover : covers) {
      if (!cover || !cover->Object().IsActiveInHierarchy()) continue;
      const auto corners = cover->WorldCorners();
      const Engine::Vector2 from = corners[0].XY() - middle, to = corners[2].XY() - middle;
      if (to.x < aside - wide || from.x > aside + wide) continue;
      if (from.y + to.y > 0)
        free.y = std::min(free.y, from.y);
      else
        free.x = std::max(free.x, to.y);
    }
    return free;
  }

  // How much higher the view has to look for player and goal to lie free together. What is
  // too far away for that changes nothing.
  float FindWayToGoal(const Engine::Vector2& half) const {
    constexpr float height = playerHeight, foot = 0.8f, fading = 8;
    auto* player = PlayerController::Instance();
    const auto goal = _sign && player ? _sign->goal() : std::nullopt;
    if (!goal || CatchFSM::currentState() != CatchState::Hub) return 0;
    const Engine::Vector2 way = (*goal - player->GetTransform().Position()).XY();
    if (std::abs(way.x) > half.x + wide) return 0;
    const Engine::Vector2 atGoal = FindFree(way.x, half), atPlayer = FindFree(0, half);
    const float present = rigs->playerCam->offset->y;
    const float wanted =
        way.y > 0 ? std::max(present, way.y + height - atGoal.y) : std::min(present, way.y - foot - atGoal.x);
    // The player stays free, too, and away from the edge.
    const float lowest = height - atPlayer.y, highest = -foot - std::max(atPlayer.x, -half.y * 0.6f);
    const float possible = std::min(std::max(wanted, lowest), std::max(highest, lowest));
    return (possible - present) * (1 - Engine::Clamp01(std::abs(wanted - possible) / fading));
  }

  void FollowBoss() {
    auto* player = PlayerController::Instance();
    Engine::Vector2 way;
    if (CatchFSM::currentState() == CatchState::BossFight && player) {
      if (!_boss) _boss = Engine::App::Current().scenes.FindFirst<EnemyController>();
      if (_boss) way = (_boss->GetTransform().Position() - player->GetTransform().Position()).XY();
      if (way.Length() > 7) way = way.Normalized() * 7;
    }
    _toBoss = Engine::Vector2::Lerp(_toBoss, way, Share(4));
  }
  static float Share(float pace) {
    return Engine::Clamp01(Engine::App::Current().clock.UnscaledDeltaTime() * pace);
  }
  // How far the view has to move to show that.
  static float Missing(float way, float size, float half) {
    return std::copysign(std::max(0.0f, std::abs(way) + size - half), way);
  }

  void MakeRoom(float size) {
    if (std::exchange(_state, CatchFSM::currentState()) != CatchFSM::currentState())
      _hasPanel = _state != CatchState::InWorldQuestEnd &&  // that is but a few words
                  Engine::App::Current().scenes.FindFirst<StatePanel>() != nullptr;
    const float width = size * Engine::Camera::Main()->Aspect();
    // Panels cover the right half, or the lower two thirds.
    const Engine::Vector2 free =
        width > size ? Engine::Vector2(width / 2, 0) : Engine::Vector2(0, -size * 0.66f);
    _aside = Engine::Vector2::Lerp(_aside, _hasPanel ? free : Engine::Vector2(), Share(7));
    rigs->playerCam->offset = Engine::Vector3(_aside.x, _aside.y + RigHeight, 0);
  }

  CatchState _state = CatchState::None;
  bool _hasPanel = false;
  Engine::Vector2 _aside, _toBoss;
  float _toGoal = 0;
  Engine::Ref<EnemyController> _boss;
  Engine::Ref<WaySign> _sign;
  Engine::Ref<CatchBase> _ship;
  bool _isShipShown = false;
};

class ViewCover final : public Engine::Component {
 public:
  void OnCreated() override {
    if (auto* view = Engine::App::Current().scenes.FindFirst<PlayerView>())
      view->covers.emplace_back(Engine::RectTransform::Of(Object()));
  }
};

CameraRig& AddRig(SceneObject& parent, const char* name, int priority, float damping) {
  auto& rig = parent.AddChild(name).AddComponent<CameraRig>();
  rig.framing = CameraRig::Framing{10, {damping, damping, 0}};
  rig.offset = Engine::Vector3(0, RigHeight, 0);
  rig.priority = priority;
  rig.noise = CameraRig::Noise{0, 0, 0.25f, 0};
  return rig;
}

}  // namespace

void AddWorldCamera(Engine::Scene& scene, const Color& background) {
  SceneObject& object = scene.Create("Camera");
  object.transform.SetLocalPosition({0, 0, -10});
  auto& camera = object.AddComponent<Engine::Camera>();
  camera.orthographic = true;
  camera.clear = Engine::Camera::Clear::Color;
  camera.background = background;
  object.AddComponent<Engine::CameraBrain>().blendSeconds = 0.8f;

  SceneObject& place = scene.Create("Camera rigs");
  auto& rigs = place.AddComponent<CatchCamera>();
  rigs.playerCam = &AddRig(place, "Player", 0, 0.12f);
  rigs.highlightCamera = &AddRig(place, "Highlight", 1, 0);
  rigs.highlightCamera->SetEnabled(false);
  rigs.shakeCurve = Engine::Curve::EaseInOut(0, 1, 0.4f, 0);
  place.AddComponent<PlayerView>().rigs = &rigs;
  place.AddComponentWith<VoidEventResponder>([&rigs](VoidEventResponder& responder) {
    responder.event = Engine::App::Current().assets.Get<VoidEvent>(CatchChannels::CameraShake);
    responder.response.Add([&rigs] { rigs.Shake(); });
  });
  scene.Create("Photographer").AddComponent<CatchPhotographer>();
  AddCatchMoments(scene);
}

void KeepViewFreeOf(const Ui& element) { element.Object().AddComponent<ViewCover>(); }

// ---- What shows over the world

namespace {

// Hidden from the start: a sequence must not begin while the scene is made.
void ShowIn(SceneObject& object, CatchState state) {
  object.SetActive(false);
  object.AddComponent<StateObject>().state = state;
}

}  // namespace

namespace {

// The stick comes to the finger, wherever there is nothing else to touch, and goes home after it:
// a finger that stays down finds it again where it was.
class StickPlace final : public Engine::Component, public Engine::PressHandler {
 public:
  // After whatever else can be touched in the world.
  void OnStart() override {
    _home = Element().AnchoredPosition();
    Engine::InterfaceSystem::Get().pointers.AddHitTester(*this, [this](const Engine::Vector2&) {
      return Object().IsActiveInHierarchy() ? &Object() : nullptr;
    });
  }
  void OnPointerDown(const Engine::Pointer& pointer) override {
    const auto point = Element().ScreenToLocal(pointer.pressPosition);
    if (!point || Element().ContainsScreenPoint(pointer.pressPosition)) return;
    Element().SetAnchoredPosition(Element().AnchoredPosition() + *point - Element().GetRect().Center());
  }
  void OnPointerUp(const Engine::Pointer&) override { Element().SetAnchoredPosition(_home); }
  void OnLateUpdate() override {
    if (!Object().Require<Engine::Joystick>().IsTouched()) Element().SetAnchoredPosition(_home);
  }

 private:
  Engine::RectTransform& Element() const { return *Engine::RectTransform::Of(Object()); }
  Engine::Vector2 _home;
};

}  // namespace

void AddWorldStick(const Ui& canvas, CatchState state) {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  const Ui controls = canvas.AddPanel("Controls");
  ShowIn(controls, state);
  const Ui stick = controls.AddPanel("Stick");
  stick.Object().AddComponent<StickPlace>();  // before the stick reads the finger
  assets.Get<Engine::Template>("element/joystick")->builder(stick);
  stick.At({0, 0}, {8, 8});
  stick.Get<GameJoystick>().currentInput = assets.Get<CurrentInput>();
}

namespace {

// Beside the stick, where no hand lies.
void AddLevelBar(const Ui& canvas) {
  const Ui place = canvas.AddPanel("Level");
  ShowIn(place, CatchState::Hub);
  const Ui button = place.AddRowButton().Padding(0).Named("Your level").Size(124, 44).At({0, 0}, {196, 6});
  const Ui card = button.AddColumn().Padding({8, 2}).Spacing(-3).Background(CatchNight.WithAlpha(0.85f), 14);
  card.Size(124, 44).Get<Engine::Image>().catchesPointers = false;
  const Ui row = card.AddRow().Spacing(6);
  row.AddIcon("star").color = Gold;
  Engine::Label& count = row.AddText("0");
  count.color = Color::White;
  count.SetBold(true);
  Engine::Image& progress = row.AddProgress(0);
  progress.color = Gold;
  Ui(*progress.Object().Parent()).Grow().Get<Engine::Image>().catchesPointers = false;
  Engine::Label& stars = card.AddSmallText("");
  stars.color = Color::White;
  stars.SetAlign(Engine::TextAlign::Center);
  auto& bar = card.Get<LevelBar>();
  button.Get<Engine::Button>().onClick.Add(bar, [&bar] { bar.Explain(); });
  bar.countText = &count;
  bar.xpText = &stars;
  bar.xpFill = &progress;
  bar.particleMover = &card.Get<ParticleMover>();
  bar.particlePoint = &card.Object();
}

// A card in the middle that tells one thing.
Ui AddNews(const Ui& canvas, const char* name, CatchState state, const char* icon) {
  const Ui panel = canvas.AddPanel(name);
  ShowIn(panel, state);
  const Ui card =
      panel.AddColumn().Padding(20).Spacing(12).Background(CatchNight.WithAlpha(0.94f), 20).Width(300);
  card.At({0.5f, 0.5f}).FitContents().Aligned(Engine::Align::Center);
  if (icon) card.AddIcon(icon).color = Gold;
  return card;
}

Engine::Label& AddLine(const Ui& card, const char* text, bool isTitle) {
  Engine::Label& line = isTitle ? card.AddHeading(text) : card.AddText(text);
  line.color = isTitle ? Color::White : Color::White.WithAlpha(0.85f);
  line.SetAlign(Engine::TextAlign::Center);
  return line;
}

void AddDeadPanel(const Ui& canvas) {
  const Ui card = AddNews(canvas, "Dead", CatchState::Dead, "heart");
  card.At({0.5f, 0.28f});  // below whoever lies there
  AddLine(card, "Knocked out!", true);
  AddLine(card, "Your catch got away. Rest at the ship and try again.", false);
  Kit::AddNextStep(card, "refresh", "Back to the ship", [] { DeadPanel::Exit(); });
  card.Object().Parent()->AddComponent<DeadPanel>();
}

// Tells which feature an area has opened.
class AreaUnlockPanel final : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon;
  Engine::Ref<Engine::Label> title, description;
  Engine::Ref<SceneObject> continueButton;
  float continueDelay = 0.8f;  // seconds

  void OnEnabled() override {
    const auto feature = StateOf<AreaUnlocks>()->pendingUnlock;
    icon->sprite = feature ? feature->icon : nullptr;
    title->SetText(feature ? feature->title : "");
    description->SetText(feature ? feature->description : "");
    description->Object().SetActive(!description->Text().empty());
    StartRoutine(Show());
  }
  static void Exit() {
    StateOf<AreaUnlocks>()->pendingUnlock = nullptr;
    Engine::App::Current().assets.Get<VoidEvent>(CatchChannels::CameraReturnToPlayer)->Invoke();
    CatchFSM::ChangeState(CatchState::Hub);
  }

 private:
  Engine::Routine Show() const {
    continueButton->SetActive(false);
    PlaySound(SFX::OnLevelUp);
    co_await Engine::Wait::Seconds(double(continueDelay));
    continueButton->SetActive(true);
  }
};

void AddAreaUnlockPanel(const Ui& canvas) {
  const Ui card = AddNews(canvas, "New feature", CatchState::AreaUnlock, nullptr);
  Engine::Image& icon = card.AddImage(nullptr, {48, 48});
  auto& panel = card.Object().Parent()->AddComponent<AreaUnlockPanel>();
  // Clear of the new bridge.
  Kit::OnShape(card, [card](ScreenShape shape) {
    card.At(shape == ScreenShape::Upright ? Engine::Vector2(0.5f, 0.2f) : Engine::Vector2(0.94f, 0.5f));
  });
  panel.title = &AddLine(card, "", true);
  panel.description = &AddLine(card, "", false);
  panel.icon = &icon;
  panel.continueButton = &Kit::AddNextStep(card, "check", "Great", [] { AreaUnlockPanel::Exit(); }).Object();
  Cover::AddTo(*panel.continueButton, [] { AreaUnlockPanel::Exit(); });
}

// In the hub below what it is about, and beside the buttons at the right edge. Where the view
// shows something there are none, and the middle belongs to that.
class RibbonPlace final : public Engine::Component {
 public:
  void OnCreated() override {
    Kit::OnShape(Ui(Object()), [this](ScreenShape shape) {
      _isUpright = shape == ScreenShape::Upright;
      Place();
    });
  }
  void OnEnabled() override { Place(); }
  void OnUpdate() override { Place(); }

 private:
  void Place() const {
    const Ui ribbon(Object());
    if (CatchFSM::currentState() == CatchState::Hub)
      ribbon.At({0.5f, 0}, {_isUpright ? -32.0f : 0.0f, _isUpright ? 270.0f : 56.0f});
    else
      ribbon.At({0.5f, 1}, {0, _isUpright ? -64.0f : -16.0f});
  }
  bool _isUpright = true;
};

Engine::Label& AddRibbon(const Ui& banner, const char* text) {
  const Ui ribbon = banner.AddColumn().Padding({24, 12}).Spacing(2).Background(Gold, 22);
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
  ShowIn(sequence, CatchState::PreLevelUp);
}

}  // namespace

void AddCatchView(Engine::Scene& scene) {
  AddWorldCamera(scene, CatchSea);
  // Above all that stands in the world, and on its plane: stars fly to the level. Below the
  // other screens, which may cover it.
  const Ui screen = Ui::Screen(scene, "Catch controls", 90);
  screen.Get<Engine::Canvas>().mode = Engine::CanvasMode::Camera;
  const Ui canvas = AddAboveBanner(screen);
  AddWorldStick(canvas, CatchState::Hub);
  AddLevelBar(canvas);
  AddDeadPanel(canvas);
  AddAreaUnlockPanel(canvas);
  AddLevelUp(scene, canvas);
  CatchKit::AddClickSounds(canvas);
  SceneObject& preview = scene.Create("Area preview");
  preview.AddComponent<AreaUnlockPreview>();
  ShowIn(preview, CatchState::AreaUnlockPreview);
  SceneObject& quest = scene.Create("Quest preview");
  quest.AddComponent<QuestPreview>().cameraManager = scene.Find<CatchCamera>(true);
  ShowIn(quest, CatchState::QuestPreview);
  SceneObject& transformation = scene.Create("Ship transformation");
  transformation.AddComponent<ShipTransformSequence>();
  ShowIn(transformation, CatchState::ShipTransform);
}

Engine::AudioSource& AddWorldMusic(Engine::Scene& scene, const char* clip) {
  auto& music = scene.Create("Music").AddComponent<Engine::AudioSource>();
  music.loop = music.isBackground = true;
  music.group = CatchMixers::Music();
  music.volume = 0.5f;
  if (clip) music.clip = Engine::App::Current().assets.Get<Engine::AudioClip>(clip);
  music.playsOnStart = clip != nullptr;
  return music;
}

}  // namespace Kelbo::Scenes
