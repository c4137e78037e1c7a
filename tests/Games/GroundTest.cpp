#include <gtest/gtest.h>

#include <cmath>
#include <queue>
#include <set>

#include "Behaviours/ControllableProperty.h"
#include "Behaviours/EntitySettings.h"
#include "Builders/Voxel/BlockPalette.h"
#include "Builders/WalkableGround.h"
#include "Editor/RegisterEditor.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Paths.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Text/Strings.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/LayerData.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"
#include "Runtime/WorldTemplate.h"
#include "tests/Games/Bot.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

GameController& Controller() {
  return *Engine::App::Current().assets.Get<GameControllerReference>()->Reference();
}

// The ground that the hero gets to from where it stands, measured once for each cell.
class Ground {
 public:
  explicit Ground(Bot& bot)
      : _canJump(!bot.All("Jump").empty()),
        _locks(Controller().stage->player->GetProperty<InstancePropertyControllable>()->Locks()),
        _start(bot.MiddleOfCell(bot.Place())) {
    Explore();
    FindWaysBack();
  }

  bool LeadsBack(Vector3 place) const {
    const int x = CellOf(place.x - _start.x), z = CellOf(place.z - _start.z);
    for (const Spot& spot : _spots)
      if (spot.leadsBack && spot.x == x && spot.z == z && std::abs(spot.place.y - place.y) < 0.4f)
        return true;
    return false;
  }

  // The lowest of each area from which no way leads back; then where the ground ends, which
  // may be the end of the game.
  std::vector<Vector3> Traps() const {
    std::vector<Vector3> traps;
    std::set<size_t> seen;
    for (size_t first = 0; first < _spots.size(); ++first) {
      if (_spots[first].leadsBack || !seen.insert(first).second) continue;
      std::vector<size_t> area{first};
      size_t lowest = first;
      for (size_t i = 0; i < area.size(); ++i) {
        if (_spots[area[i]].place.y < _spots[lowest].place.y) lowest = area[i];
        for (const size_t next : _spots[area[i]].next)
          if (!_spots[next].leadsBack && seen.insert(next).second) area.push_back(next);
      }
      traps.push_back(_spots[lowest].place);
    }
    traps.insert(traps.end(), _edges.begin(), _edges.end());
    return traps;
  }

  size_t Size() const { return _spots.size(); }

  // Where a roof hides the hero from an eye that goes along with him.
  std::vector<Vector3> FindHidden(Vector3 eye) const {
    auto& physics = Engine::App::Current().System<Engine::PhysicsWorld>();
    const Engine::QueryFilter solid{.layers = LayerData::GetMask(LayerData::RaycastMask::Obstacles),
                                    .withTriggers = false};
    std::vector<Vector3> hidden;
    for (const Spot& spot : _spots) {
      const Vector3 head = spot.place + Vector3::Up * 0.8f;
      if (physics.Raycast({head, Vector3::Up}, 20, solid) &&
          physics.Raycast({head, eye.Normalized()}, eye.Length(), solid))
        hidden.push_back(spot.place);
    }
    return hidden;
  }

 private:
  struct Spot {
    int x, z;
    Vector3 place;
    std::vector<size_t> next;
    bool leadsBack = false;
  };

  static int CellOf(float way) { return int(std::lround(way)); }

  void Explore() {
    _spots.push_back({0, 0, _start, {}});
    for (size_t i = 0; i < _spots.size() && i < 4000; ++i)
      for (const auto& [x, z] : {std::pair{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) Step(i, x, z);
  }

  void Step(size_t from, int x, int z) {
    auto& physics = Engine::App::Current().System<Engine::PhysicsWorld>();
    const Engine::QueryFilter solid{.layers = LayerData::GetMask(LayerData::RaycastMask::Obstacles),
                                    .withTriggers = false};
    const float climb = _canJump ? 1.1f : 0.2f;
    const Vector3 way{float(x), 0, float(z)};
    if (_locks.Free(way) != way) return;
    const Spot spot = _spots[from];
    const Vector3 above = spot.place + Vector3::Up * (climb + 0.4f);
    if (physics.SphereCast({above, way}, 0.3f, 1, solid)) return;
    const auto ground = physics.Raycast({above + way, Vector3::Down}, 60, solid);
    if (!ground) {
      // One on each side is enough.
      if (_open.insert({x, z}).second) _edges.push_back(above + way);
      return;
    }
    const Vector3 place = ground->point;
    const int column = spot.x + x, row = spot.z + z;
    const auto known = std::ranges::find_if(_spots, [&](const Spot& other) {
      return other.x == column && other.z == row && std::abs(other.place.y - place.y) < 0.3f;
    });
    _spots[from].next.push_back(size_t(known - _spots.begin()));
    if (known == _spots.end()) _spots.push_back({column, row, place, {}});
  }

  void FindWaysBack() {
    _spots[0].leadsBack = true;
    for (bool isChanged = true; std::exchange(isChanged, false);)
      for (Spot& spot : _spots)
        if (!spot.leadsBack)
          for (const size_t next : spot.next)
            if (_spots[next].leadsBack) isChanged = spot.leadsBack = true;
  }

  bool _canJump;
  Engine::AxisLocks _locks;
  Vector3 _start;
  std::vector<Spot> _spots;
  std::vector<Vector3> _edges;
  std::set<std::pair<int, int>> _open;
};

// Tries each direction, as somebody does who is caught.
bool GetsOutOf(Bot& bot, const Ground& ground, Vector3 trap) {
  const bool canJump = !bot.All("Jump").empty();
  bool isOut = false;
  for (int eighth = 0; eighth < 8 && !isOut && !bot.HasLost(); ++eighth) {
    Controller().stage->player->SetPosition(trap + Vector3::Up * 0.1f);
    bot.Wait(0.2f);  // it is moved in the next steps
    const float angle = float(eighth) * Engine::Pi / 4;
    bot.Play(
        2.5f,
        [&] {
          isOut |= ground.LeadsBack(bot.Place());
          if (isOut) return;
          bot.Walk({std::cos(angle), 0, std::sin(angle)});
          if (canJump) bot.Jump();
        },
        4);
  }
  return isOut || bot.HasLost();
}

void ExpectWaysOn(Bot& bot, const std::string& name, const std::function<void()>& begin) {
  begin();
  const Ground ground(bot);
  EXPECT_GT(ground.Size(), 10u) << name;
  const Vector3 eye = Engine::Camera::Main()->GetTransform().Position() - bot.Place();
  if (const auto hidden = ground.FindHidden(eye); !hidden.empty())
    ADD_FAILURE() << name << ": hidden at " << hidden[0].x << ", " << hidden[0].y << ", " << hidden[0].z;
  for (const Vector3& trap : ground.Traps()) {
    begin();
    EXPECT_TRUE(GetsOutOf(bot, ground, trap))
        << name << ": caught at " << trap.x << ", " << trap.y << ", " << trap.z << ", now at "
        << bot.Place().x << ", " << bot.Place().y << ", " << bot.Place().z;
  }
}

// In all shapes of a screen, after something that may move it.
void ExpectHeroOnScreen(Bot& bot, const std::string& name, const std::function<void()>& act) {
  auto& screen = Engine::RenderWorld::Get().screenSize;
  const auto usual = screen;
  for (const Engine::Vector2Int shape : {Engine::Vector2Int(390, 844), {844, 390}, {1280, 720}}) {
    screen = shape;
    act();
    const auto& camera = *Engine::Camera::Main();
    if (Vector3::Distance(camera.GetTransform().Position(), bot.Place()) < 1.5f) continue;  // his own eyes
    const Vector3 hero = camera.WorldToViewport(bot.Place() + Vector3::Up * 0.4f);
    EXPECT_TRUE(hero.x > 0.02f && hero.x < 0.98f && hero.y > 0.02f && hero.y < 0.98f && hero.z > 0)
        << name << " at " << shape.x << " x " << shape.y << ": " << hero.x << ", " << hero.y;
    bot.TakePicture(std::to_string(shape.x));
  }
  screen = usual;
}

class GroundTest : public testing::TestWithParam<const char*> {};

TEST_P(GroundTest, ShowsTheHeroAndLetsItGoOn) {
  const std::string folder = Engine::Paths::DataFolder() + "/" + GetParam();
  for (const std::string& guid : Engine::Split(Engine::Files::ReadText(folder + "/Order.txt"), "\n")) {
    if (guid.empty()) continue;
    std::vector<std::string> worlds{""};
    for (size_t i = 0; i < worlds.size(); ++i) {
      Bot bot(guid, "ground-" + guid + "-" + std::to_string(i), GetParam(), worlds[i]);
      if (i == 0)
        for (const auto& world : Controller().roomManager->GetWorlds())
          if (world != Controller().roomManager->CurrentWorld()) worlds.push_back(world->Guid());
      const std::string name = guid + ", world " + std::to_string(i);
      const auto start = [&] { bot.StartAgain(); };
      ExpectHeroOnScreen(bot, name, start);
      ExpectWaysOn(bot, name, start);
    }
  }
}

INSTANTIATE_TEST_SUITE_P(, GroundTest, testing::Values("GameLibrary", "TemplateLibrary"));

// Whoever walks about by himself turns round at the edge of the ground.
TEST_P(GroundTest, KeepsThoseWhoWalkAbout) {
  const std::string folder = Engine::Paths::DataFolder() + "/" + GetParam();
  for (const std::string& guid : Engine::Split(Engine::Files::ReadText(folder + "/Order.txt"), "\n")) {
    if (guid.empty()) continue;
    Bot bot(guid, "edges-" + guid, GetParam());
    std::vector<Engine::Ref<Instance>> walkers;
    for (const auto& instance : Controller().stage->Instances())
      if (instance->GetEntity().HasProperty(*EntitySettings::FindKind("Wander"))) walkers.push_back(instance);
    bot.Play(20, [&] {
      for (auto& walker : walkers)
        if (walker && Bot::PlaceOf(*walker).y < -2) {
          ADD_FAILURE() << guid << ": " << walker->GetEntity().entityName << " fell";
          walker = nullptr;
        }
    });
  }
}

// Also from the hedge around it, if he gets up there.
TEST_P(GroundTest, KeepsThoseWhoJumpAtItsEnd) {
  const std::string folder = Engine::Paths::DataFolder() + "/" + GetParam();
  for (const std::string& guid : Engine::Split(Engine::Files::ReadText(folder + "/Order.txt"), "\n")) {
    if (guid.empty()) continue;
    Bot bot(guid, "end-" + guid, GetParam());
    if (bot.All("Jump").empty()) continue;
    const WalkableGround ground(*Controller().roomManager->CurrentWorld()->Level());
    for (const Vector3 way : {Vector3::Left, Vector3::Right, Vector3::Forward, Vector3::Back}) {
      if (bot.IsSeenFromSide() && way.z != 0) continue;
      bot.StartAgain();
      bot.Put(ground.FindNear(way * 1000) + Vector3::Up * 0.1f);
      bot.Play(3, [&] {
        bot.Walk(way);
        bot.Jump();
      });
      EXPECT_TRUE(bot.HasLost() || bot.Place().y > -4)
          << guid << ": out of the world at " << way.x << ", " << way.z;
    }
  }
}

// The camera of this game follows nobody.
TEST(FixedCameraTest, ShowsTheHeroInEachCorner) {
  Bot bot("3b8e7a52-94d1-4c0d-bf1a-7d5e90c46a02", "corners");
  for (const Vector3 corner : {Vector3(-12, 0.1f, -8), {12, 0.1f, -8}, {-12, 0.1f, 8}, {12, 0.1f, 8}})
    ExpectHeroOnScreen(bot, "Corner " + std::to_string(corner.x) + ", " + std::to_string(corner.z), [&] {
      Controller().stage->player->SetPosition(corner);
      bot.Wait(2);
    });
}

// Also in games in which nobody can jump.
TEST(NewWorldsTest, LetTheHeroGoOn) {
  for (const char* game : {"c2b1a0de-3f64-4d0e-8a41-5b7f10c4e103", "c2b1a0de-3f64-4d0e-8a41-5b7f10c4e107"}) {
    size_t count = 1;
    for (size_t i = 0; i < count; ++i) {
      Bot bot(game, "new-worlds", "TemplateLibrary");
      RegisterEditor(bot.app.assets);
      VoxelLevelEditor::BlockPalette().Update();
      const auto& templates = bot.app.assets.Get<WorldTemplateCollection>()->templates;
      count = templates.size();
      const auto world = templates.at(i)->CreateWorld({}, *Controller().library);
      Controller().roomManager->AddWorld(world);
      const Vector3 start = WalkableGround(*world->Level()).FindNear({});
      bool isNew = true;
      ExpectWaysOn(bot, templates[i]->Title(), [&] {
        Controller().SetWorld(world->Guid(), start + Vector3::Up * 0.2f);
        bot.Wait(0.5f);
        if (std::exchange(isNew, false))
          bot.TakePicture(templates[i]->Title() + (bot.All("Jump").empty() ? " without jump" : ""));
      });
    }
  }
}

// Over the spikes to the lift, up, and on to the coin.
void FetchFromAbove(Bot& bot, Vector3 coin) {
  const auto lifts = bot.All("Platform_0");
  const auto distance = [&](const Instance* lift) { return std::abs(Bot::PlaceOf(*lift).x - coin.x); };
  const Vector3 way = Bot::PlaceOf(**std::ranges::min_element(lifts, {}, distance)) - bot.Place();
  const float spikes = Bot::PlaceOf(*bot.Nearest("Spikes_0")).x - bot.Place().x;
  const bool isAbove = bot.Place().y > coin.y - 1, isOnLift = std::abs(way.x) < 0.9f && way.y < 0;
  const bool isHigh = isOnLift && bot.Place().y > 2;
  if (isAbove || isHigh) {
    if (isHigh) bot.Jump();
    return bot.Walk({coin.x - bot.Place().x, 0, 0});
  }
  const bool isBesideLift = std::abs(way.x) < 2, waits = isOnLift || (isBesideLift && way.y > 0);
  if (!waits && (isBesideLift || (spikes * way.x > 0 && std::abs(spikes) < 1.7f))) bot.Jump();
  bot.Walk({waits ? 0 : way.x, 0, 0});
}

TEST(NewWorldsTest, AllCoinsAlongTheRoadCanBeTaken) {
  Bot bot("c2b1a0de-3f64-4d0e-8a41-5b7f10c4e107", "road", "TemplateLibrary");
  RegisterEditor(bot.app.assets);
  VoxelLevelEditor::BlockPalette().Update();
  const auto world = bot.app.assets.Get<WorldTemplate>("Road")->CreateWorld({}, *Controller().library);
  Controller().roomManager->AddWorld(world);
  // Who takes turns is asked at the start.
  Controller().Stop();
  Controller().Play();
  bot.Wait(0.5f);
  Controller().SetWorld(world->Guid(), WalkableGround(*world->Level()).FindNear({}) + Vector3::Up * 0.2f);
  bot.Wait(0.5f);
  const auto high = [&] {
    auto coins = bot.All("Coin");
    std::erase_if(coins, [](const Instance* coin) { return Bot::PlaceOf(*coin).y < 2.5f; });
    return coins;
  };
  EXPECT_EQ(high().size(), 4u);
  ASSERT_EQ(bot.All("Platform_0").size(), 2u) << "there are lifts";
  bot.Play(60, [&] {
    if (const auto coins = high(); !coins.empty()) FetchFromAbove(bot, Bot::PlaceOf(*coins[0]));
  });
  EXPECT_TRUE(high().empty()) << bot.Place().x << " " << bot.Place().y;
}

}  // namespace
}  // namespace Kelbo
