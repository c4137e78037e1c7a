#include "Catch/Characters/EnemyController.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Interface/StatePanel.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Quests/WaySign.h"
#include "Catch/Region/CatchCamera.h"
#include "Catch/Ship/CatchBase.h"
#include "Engine/Animation/CameraRig.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Events/Events.h"
#include "Scenes/Catch/Moments.h"
#include "Scenes/Catch/Pictures.h"
#include "Scenes/Catch/View.h"

namespace Kelbo::Scenes {
namespace {

using Engine::CameraRig;
using Engine::SceneObject;
using Engine::Vector2;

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
    FollowShip();
    const Vector2 toBoss = FollowBoss();
    const float size = FindSize(toBoss);
    const Vector2 half(size * Engine::Camera::Main()->Aspect(), size);
    const Vector2 place = Vector2(0, RigHeight) + BesidePanels(half) + Towards(toBoss, half);
    rigs->playerCam->orthographicSize = size;
    rigs->playerCam->offset = Engine::Vector3(place + Vector2(0, TowardsGoal(half, place.y)));
    ShowElsewhere(size);
  }

 private:
  // What a fighter takes to the top, below and beside the feet.
  static constexpr float tall = 4.2f, low = 1.6f, wide = 2;
  static constexpr float playerHeight = 2.6f, playerWide = 1.2f;

  // Half the height of the picture.
  static float FindSize(const Vector2& toBoss) {
    constexpr float area = 135;  // square units
    const float aspect = Engine::Camera::Main()->Aspect();
    return std::max({std::sqrt(area / aspect) / 2, (std::abs(toBoss.y) + tall + low) / 2,
                     (std::abs(toBoss.x) + 2 * wide) / 2 / aspect});
  }

  // Whoever mends her sees what becomes of her, from anywhere.
  void FollowShip() {
    const CatchState state = CatchFSM::currentState();
    const bool isShown = _ship && (state == CatchState::ShipUpgrade || state == CatchState::ShipTransform);
    if (std::exchange(_isShipShown, isShown) == isShown) return;
    rigs->playerCam->follow = isShown ? &_ship->Object() : &StateOf<AIBlackboard>()->player->Object();
  }

  // The way to the boss, as far as it can be shown.
  Vector2 FollowBoss() {
    auto* player = PlayerController::Instance();
    Vector2 way;
    if (CatchFSM::currentState() == CatchState::BossFight && player) {
      if (!_boss) _boss = Engine::App::Current().scenes.FindFirst<EnemyController>();
      if (_boss) way = (_boss->GetTransform().Position() - player->GetTransform().Position()).XY();
      if (way.Length() > 7) way = way.Normalized() * 7;
    }
    return _toBoss = Vector2::Lerp(_toBoss, way, Share(4));
  }
  static Vector2 Towards(const Vector2& way, const Vector2& half) {
    return {Missing(way.x, wide, half.x),
            Missing(way.y, way.y > 0 ? tall - RigHeight : low + RigHeight, half.y)};
  }
  static float Share(float pace) {
    return Engine::Clamp01(Engine::App::Current().clock.UnscaledDeltaTime() * pace);
  }
  // How far the view has to move to show that.
  static float Missing(float way, float size, float half) {
    return std::copysign(std::max(0.0f, std::abs(way) + size - half), way);
  }

  // Panels cover the right half, or the lower two thirds.
  Vector2 BesidePanels(const Vector2& half) {
    if (std::exchange(_state, CatchFSM::currentState()) != CatchFSM::currentState())
      _hasPanel = _state != CatchState::InWorldQuestEnd &&  // that is but a few words
                  Engine::App::Current().scenes.FindFirst<StatePanel>() != nullptr;
    const Vector2 free = half.x > half.y ? Vector2(half.x / 2, 0) : Vector2(0, -half.y * 0.66f);
    return _aside = Vector2::Lerp(_aside, _hasPanel ? free : Vector2(), Share(7));
  }

  // How much higher the view has to look for player and goal to lie free together.
  float TowardsGoal(const Vector2& half, float present) {
    return _toGoal = Engine::Lerp(_toGoal, FindWayToGoal(half, present), Share(2.5f));
  }
  // Creatures that wander, and come nearer than others, must not sway the view of whoever stands still.
  std::optional<Engine::Vector3> FollowGoal(const Engine::Vector3& player) {
    const bool isWalking = std::exchange(_lastPlace, player) != player;
    if (isWalking || !_goal) _goal = _sign ? _sign->goal() : std::nullopt;
    return _goal;
  }
  // The player always lies free, and away from the edge. A goal that is too far away changes nothing.
  float FindWayToGoal(const Vector2& half, float present) {
    constexpr float height = playerHeight, foot = 0.8f, fading = 8;
    auto* player = PlayerController::Instance();
    const auto goal = player ? FollowGoal(player->GetTransform().Position()) : std::nullopt;
    if (!player || CatchFSM::currentState() != CatchState::Hub) return 0;
    const Vector2 atPlayer = FindFree(0, half, playerWide);
    const float edge = half.y * 0.6f;
    const float lowest = height - std::min(atPlayer.y, edge);
    const float highest = std::max(lowest, -foot - std::max(atPlayer.x, -edge));
    const float alone = Engine::Clamp(present, lowest, highest);
    const Vector2 way = goal ? (*goal - player->GetTransform().Position()).XY() : Vector2();
    if (!goal || std::abs(way.x) > half.x + wide) return alone - present;
    const Vector2 atGoal = FindFree(way.x, half);
    const float wanted =
        way.y > 0 ? std::max(present, way.y + height - atGoal.y) : std::min(present, way.y - foot - atGoal.x);
    const float possible = Engine::Clamp(wanted, lowest, highest);
    return Engine::Lerp(possible, alone, std::abs(wanted - possible) / fading) - present;
  }

  // The heights between which nothing covers what is so far beside the middle of the view.
  Vector2 FindFree(float aside, const Vector2& half, float width = wide) const {
    const Vector2 middle = Engine::Camera::Main()->GetTransform().Position().XY();
    Vector2 free(-half.y, half.y);
    for (const auto& cover : covers) {
      if (!cover || !cover->Object().IsActiveInHierarchy()) continue;
      const auto corners = cover->WorldCorners();
      const Vector2 from = corners[0].XY() - middle, to = corners[2].XY() - middle;
      if (to.x < aside - width || from.x > aside + width) continue;
      if (from.y + to.y > 0)
        free.y = std::min(free.y, from.y);
      else
        free.x = std::max(free.x, to.y);
    }
    return free;
  }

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
    const Vector2 way = (StateOf<AIBlackboard>()->playerPosition - place).XY();
    const Vector2 half(camera.orthographicSize * camera.Aspect(), camera.orthographicSize);
    const float free = 1 + FindFree(way.x / 2, half).y / half.y;  // of the height, in halves
    const float needed = std::abs(way.y) + playerHeight + ground;
    view.orthographicSize = std::max({size, needed / free, (std::abs(way.x) / 2 + wide) / camera.Aspect()});
    const float spare = view.orthographicSize * free - needed;
    const float lowest = std::min(way.y, 0.0f) - ground - spare / 2;
    view.offset = Engine::Vector3(way.x / 2, lowest + view.orthographicSize, 0);
  }

  CatchState _state = CatchState::None;
  bool _hasPanel = false;
  Vector2 _aside, _toBoss;
  float _toGoal = 0;
  std::optional<Engine::Vector3> _goal;
  Engine::Vector3 _lastPlace;  // of the player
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

void AddWorldCamera(Engine::Scene& scene, const Engine::Color& background) {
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

void KeepViewFreeOf(const Engine::Ui& element) { element.Object().AddComponent<ViewCover>(); }

}  // namespace Kelbo::Scenes
