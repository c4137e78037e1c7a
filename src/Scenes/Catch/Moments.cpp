/*
 * Turns results in the catch world into sound, particles and camera shake. One component,
 * CatchMoments, learns of them in two ways: by listening to events, and by comparing health, quest
 * and skin with the previous frame in its late update. Both ways end in Show, which looks the
 * moment up in a table and does what its row asks for. Code outside the component, such as the
 * building watcher further down, comes in through ShowMoment, which does nothing if it finds no
 * such component.
 */
#include "Scenes/Catch/Moments.h"

#include <array>

#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Core/Audio/CatchMixers.h"
#include "Catch/Core/CurrentQuests.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/CurrencyParticleInfo.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Shop/Shop.h"
#include "Catch/Skins/SkinHandler.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Events/Events.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::Vector3;

Engine::App& App() { return Engine::App::Current(); }

// What Show does for one moment. The parts are independent: a null sound, a count of 0 or a false
// shakes leaves out just that part.
struct Look {
  const char* sound;    // none: something else is heard already
  const char* picture;  // of what flies; none: soft dots
  Color color;
  int count;
  float speed;
  bool shakes;
};
// Show indexes the table by the number of the moment, so a new moment needs its row at the same
// place as in the enum. The size comes from Victory, which therefore has to stay the last value.
constexpr Color Gold{1, 0.82f, 0.3f};
// In the order of `Moment`.
constexpr std::array<Look, size_t(Moment::Victory) + 1> looks = {{
    {"Hurt", nullptr, {1, 0.42f, 0.4f}, 8, 2.4f, false},
    {nullptr, nullptr, {1, 0.42f, 0.4f}, 0, 0, true},  // a hard hit
    {"Pop", nullptr, {1, 0.95f, 0.7f}, 6, 1.2f, false},
    {"Coin", nullptr, Gold, 0, 0, false},
    {"Gem", nullptr, Gold, 0, 0, false},
    {nullptr, "up", {0.55f, 0.9f, 0.65f}, 12, 2, false},
    {nullptr, "star", Gold, 30, 4, false},
    {"Magic", "star", {0.8f, 0.7f, 1}, 18, 2.4f, false},
    {"Checkpoint", "star", Gold, 26, 3.4f, true},
    {"Checkpoint", nullptr, Gold, 0, 0, false},
    {"Power up", nullptr, Gold, 0, 0, false},
    {"Swoosh", nullptr, Gold, 0, 0, false},
    {"Win", "star", Gold, 40, 4.5f, false},
}};

// Builds the particle system for one look without emitting yet. Speeds spread from 40% of the
// look's speed up to all of it, so 2.4 gives 0.96 to 2.4.
Engine::ParticleSystem& AddBurst(Engine::SceneObject& parent, const Look& look) {
  auto& burst = parent.AddChild("Burst").AddComponent<Engine::ParticleSystem>();
  // Both off, so that particles come only from the Emit call in Show.
  burst.playsOnEnable = burst.emits = false;
  burst.shape = Engine::ParticleShape::Circle;
  burst.startColor = look.color;
  burst.startLifetime = {0.4f, 0.9f};
  burst.startSpeed = {look.speed * 0.4f, look.speed};
  burst.startSize = look.picture ? Engine::FloatRange(0.16f, 0.36f) : Engine::FloatRange(0.1f, 0.22f);
  burst.drag = 2;
  burst.sortingOrder = 10;
  if (look.picture) burst.sprite = App().assets.Get<Engine::Sprite>(std::string("icon/") + look.picture);
  return burst;
}

// Hears and sees what happens, and shows it.
class CatchMoments final : public Engine::Component {
 public:
  void Show(Moment moment, const Vector3& place) {
    const Look& look = looks[size_t(moment)];
    // Play may swallow the sound if the same moment was heard just before; the shake and the
    // particles still follow.
    if (look.sound) Play(moment, look.sound);
    if (moment == Moment::Victory) Engine::Audio::Current().HushBackground(2.5f);
    if (look.shakes) App().assets.Get<VoidEvent>(CatchChannels::CameraShake)->Invoke();
    // Has to come after the sound and the shake: a hard hit has no particles, yet it shakes the
    // camera.
    if (look.count == 0) return;
    auto& burst = _bursts[size_t(moment)];
    // Made at first use and then kept, so a moment that comes again moves and reuses its own
    // system.
    if (!burst) burst = &AddBurst(Object(), look);
    burst->GetTransform().SetPosition(place + Vector3(0, 0, -0.6f));
    burst->Emit(look.count);
  }

  // The player is looked up later, in OnStart. An event that arrives before that finds none, and
  // ShowAtPlayer drops it.
  void OnCreated() override {
    Engine::AssetStore& assets = App().assets;
    _quests = assets.Get<CurrentQuests>();
    assets.Get<AddToCargoEvent>()->AddListener(*this, [this](const auto&) { StartRoutine(LandCatch()); });
    assets.Get<CurrencyParticleEvent>()->AddListener(
        *this, [this](const CurrencyParticleInfo& flight) { HearFlight(flight); });
    assets.Get<StringEvent>(CatchChannels::SkillUpgraded)->AddListener(*this, [this](const auto&) {
      ShowAtPlayer(Moment::Grown);
    });
    assets.Get<WeatherEvent>()->AddListener(*this, [this](const auto&) { ShowAtPlayer(Moment::Weather); });
    CatchFSM::onChangeState().Add(*this, [this](CatchState state) {
      if (state == CatchState::RaidWin || state == CatchState::BossFinish) ShowAtPlayer(Moment::Victory);
    });
  }

  // Takes the present health and skin as the starting point. Without the skin, the first late
  // update would compare with null and celebrate a look that was already worn.
  void OnStart() override {
    _player = PlayerController::Instance();
    if (_player) _health = _player->currHP();
    if (const auto* skins = SkinHandler::Instance()) _skin = skins->currentSkin();
    if (auto* shop = Shop::Instance())
      shop->onPurchaseComplete.Add(*this, [this](const auto&) { ShowAtPlayer(Moment::Bought); });
  }

  void OnLateUpdate() override {
    if (!_player) return;
    WatchHealth();
    WatchQuest();
    const auto* skins = SkinHandler::Instance();
    // The exchange returns the old skin and stores the new one. The comparison takes its right
    // side by reference and reads it after the store, so this is old against new.
    if (skins && std::exchange(_skin, skins->currentSkin()) != _skin) ShowAtPlayer(Moment::NewLook);
  }

 private:
  // Many at once are one sound.
  void Play(Moment moment, const char* sound) {
    // Seconds, counted for each moment apart. Coins landing 0.05 after the last heard ones are
    // silent, at 0.2 they sound again. A swallowed sound does not move the stored time on.
    constexpr double pause = 0.12;
    const double now = App().clock.UnscaledTime();
    if (now < _heard[size_t(moment)] + pause) return;
    _heard[size_t(moment)] = now;
    if (auto* audio = AudioManager::Instance())
      audio->PlayOneShot(App().assets.Get<Engine::AudioClip>(sound));
  }

  void ShowAtPlayer(Moment moment) {
    if (_player) Show(moment, _player->GetTransform().Position() + Vector3(0, 0.7f, 0));
  }

  // Compares with the health of the previous frame. With a limit of 100, falling from 80 to 70
  // shows Hurt alone; falling to 65 loses 15, more than 12, and adds HardHit. Healing shows
  // nothing, nor does a loss that ends at zero or below.
  void WatchHealth() {
    const float before = std::exchange(_health, _player->currHP());
    const float lost = before - _health;
    // A smaller limit also lowers it.
    if (lost <= 0 || before > _player->maxHP() || _health <= 0) return;
    ShowAtPlayer(Moment::Hurt);
    if (lost > 0.12f * _player->maxHP()) ShowAtPlayer(Moment::HardHit);
  }

  void WatchQuest() {
    const auto& quests = _quests->quests;
    const bool isDone =
        quests && quests->currentQuest() && quests->state() == ICatchQuests::QuestState::Complete;
    // The exchange stands first so that the new value is stored on every call, whatever the second
    // test says. Only a step from not done to done shows the moment; a quest that stays complete
    // is told once.
    if (!std::exchange(_isQuestDone, isDone) && isDone) ShowAtPlayer(Moment::QuestDone);
  }

  // When the hook has brought it.
  Engine::Routine LandCatch() {
    // The player's place is read after the wait, so the burst appears where the player is by then.
    co_await Engine::Wait::Seconds(0.4);
    ShowAtPlayer(Moment::Caught);
  }

  // When the first of it arrives.
  void HearFlight(const CurrencyParticleInfo& flight) {
    const auto bank = StateOf<Bank>();
    if (!flight.fromTransform) return;
    if (flight.currency == bank->softCurrency) StartRoutine(Land(Moment::Coins));
    if (flight.currency == bank->hardCurrency) StartRoutine(Land(Moment::Gems));
  }
  // Each flight waits in a routine of its own, so several can overlap; the pause in Play then
  // merges those that land together.
  Engine::Routine Land(Moment moment) {
    co_await Engine::Wait::Seconds(0.6);
    ShowAtPlayer(moment);
  }

  std::shared_ptr<CurrentQuests> _quests;
  Engine::Ref<PlayerController> _player;
  std::shared_ptr<CatchSkinData> _skin;
  float _health = 0;
  bool _isQuestDone = true;  // one that waits from the last time is no news
  std::array<Engine::Ref<Engine::ParticleSystem>, looks.size()> _bursts;
  std::array<double, looks.size()> _heard{};
};

// Plays its clip once, at the place the object has when it starts. The name is kept as a bare
// pointer and read only in OnStart, after AddSound has set it, so the text must live until then,
// as a string literal does.
class SoundOfAppearing final : public Engine::Component {
 public:
  const char* clip = nullptr;

  void OnStart() override {
    Engine::Audio::Current().PlayAt(App().assets.Get<Engine::AudioClip>(clip), GetTransform().Position(), 1,
                                    CatchMixers::Sounds());
  }
};

// Watches the slot on its own object and celebrates when the state was Constructing a frame ago
// and the building is now constructed. One already finished at the start goes from the initial
// Unconstructed straight to finished and passes quietly.
class BuildingCelebration final : public Engine::Component {
 public:
  void OnStart() override { _slot = &Object().Require<CatchBuildingSlot>(); }
  void OnLateUpdate() override {
    const auto before = std::exchange(_state, _slot->state());
    if (before != CatchBuildingSlot::State::Constructing || !_slot->isConstructed()) return;
    ShowMoment(Moment::Built, GetTransform().Position() + Vector3(0, 0.9f, 0));
  }

 private:
  Engine::Ref<CatchBuildingSlot> _slot;
  CatchBuildingSlot::State _state = CatchBuildingSlot::State::Unconstructed;
};

}  // namespace

void AddCatchMoments(Engine::Scene& scene) { scene.Create("Moments").AddComponent<CatchMoments>(); }

// Takes the first component found. Were there two, the second would still react to its own events
// but not to calls made here.
void ShowMoment(Moment moment, const Vector3& place) {
  if (auto* moments = App().scenes.FindFirst<CatchMoments>()) moments->Show(moment, place);
}

void AddSound(Engine::SceneObject& made, const char* clip) {
  made.AddComponent<SoundOfAppearing>().clip = clip;
}

void CelebrateBuilding(Engine::SceneObject& slot) { slot.AddComponent<BuildingCelebration>(); }

}  // namespace Kelbo::Scenes
