#include "App/Home/VerticalPageScroll.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentGameQueue.h"
#include "Engine/Interface/Control.h"
#include "Engine/Interface/Icon.h"
#include "Engine/Rendering/Renderer.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Storage/GameData.h"
#include "tests/App/HomeApp.h"
#include "tests/App/Person.h"

namespace Kelbo {
namespace {

using Engine::Vector2;

// Someone who has just got the app, and a finger.
class Newcomer : public HomeApp {
 public:
  Newcomer(const std::filesystem::path& folder, const std::string& name)
      : HomeApp((folder / name).string(), (folder / "cloud").string(), name, false, true) {
    // Games are shared with a picture of them.
    if (!app.FindSystem<Engine::Renderer>())
      app.AddSystem<Engine::Renderer>(Engine::RendererOptions{.size = {390, 844}});
    for (const char* answer : {"Next", "Next", "Let's go!"}) Tap(answer);
  }

  using HomeApp::Tap;
  void Tap(const Vector2& point) {
    player->Tap(point).Finish();
    Run(0.5f);
  }
  void TapIcon(const std::string& name, float wait = 0.5f) {
    for (const auto* icon : app.scenes.FindAll<Engine::Icon>()) {
      if (icon->Name() != name || !icon->IsLive()) continue;
      const Vector2 point = Engine::RectTransform::Of(icon->Object())->ScreenCenter();
      const Engine::Graphic* hit = Engine::InterfaceSystem::Get().FindAt(point);
      const auto* button = hit ? hit->Object().GetInParents<Engine::Control>() : nullptr;
      if (!button || !icon->Object().IsUnder(button->Object())) continue;
      Tap(point);
      return Run(wait);
    }
    ADD_FAILURE() << "Nothing to tap shows \"" << name << "\".";
  }
  bool WaitFor(const std::string& text, float seconds) {
    for (float time = 0; time < seconds && !Shows(text); time += 0.1f) Run(0.1f);
    return Shows(text);
  }

  std::string FirstOfFeed() const {
    const auto& game = app.scenes.FindFirst<VerticalPageScroll>()->ActiveGameData();
    return game ? game->description : "";
  }
  int CountBlocks(const std::string& name) const {
    const LevelBuilderBase& level = *app.assets.Get<RoomManagerReference>()->Reference()->CurrentBuilder();
    int count = 0;
    for (int x = -12; x <= 12; ++x)
      for (int y = -3; y <= 5; ++y)
        for (int z = -12; z <= 12; ++z) {
          const int piece = level.GetPiece({float(x) + 0.5f, float(y) + 0.5f, float(z) + 0.5f});
          count += level.GetPieceSets().at(size_t(piece))->Title() == name;
        }
    return count;
  }
  std::shared_ptr<GameData> Game() const { return app.assets.Get<CurrentGame>()->GetGameData(); }
};

// Free ground beside the hero of the first template, below the sign of the gem.
constexpr Vector2 left{150, 414}, right{230, 428};

void ChangeLevel(Newcomer& maker) {
  const int before = maker.CountBlocks("Stone");
  maker.Tap("Stone");
  maker.Tap(left);
  EXPECT_EQ(maker.CountBlocks("Stone"), before + 1);
}

// Whoever touches it has lost.
void AddEnemy(Newcomer& maker) {
  for (const char* step : {"Things", "More", "Slime"}) maker.Tap(step);
  maker.Tap(right);
  maker.TapIcon("edit");
  for (const char* step : {"Add", "New rule", "Write the rule", "Begin with “if”", "this", "Touch",
                           "has touched", "object", "Hero", "Done", "What happens?", "game", "lose"})
    maker.Tap(step);
  maker.TapIcon("back");
  maker.TapIcon("close");
  maker.Tap("Done");
}

void LoseATest(Newcomer& maker) {
  maker.Tap("Try it", 1);
  maker.player->Down(1, {114, 114}).Move(1, {175, 114}).Finish();
  EXPECT_TRUE(maker.WaitFor("Oh no!", 10));
  maker.player->Up(1).Finish();
  maker.Tap("Play again", 0.05f);
  EXPECT_FALSE(maker.Shows("Oh no!"));
  maker.TapIcon("edit");
}

void Share(Newcomer& maker) {
  maker.TapIcon("share", 1);
  maker.Tap("Jump over the spikes and ...");
  maker.player->Type("Mind the slime!").Finish();
  maker.Run(0.1f);
  maker.Tap("Get a name to share it", 1);
  GiveName(maker, "Nina");
  // The dialog is open again, with what was typed.
  EXPECT_TRUE(maker.WaitFor("Share it", 3));
  maker.Run(1);
  maker.Tap("Share it", 3);
}

class FirstTenMinutesTest : public HomeTest {};

TEST_F(FirstTenMinutesTest, FromAnIdeaToAGameThatOthersRemix) {
  std::string shared;
  {
    Newcomer maker(folder, "nina");
    maker.Tap("Make");
    maker.Tap("Start with this", 1.5f);
    ASSERT_TRUE(maker.IsAt(Scenes::Edit));
    ChangeLevel(maker);
    AddEnemy(maker);
    LoseATest(maker);
    // What editors chose stands before it; the maker sees it all the same.
    maker.app.assets.Get<CurrentGameQueue>()->EnqueueGame("6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01");
    Share(maker);
    shared = maker.Game()->guid;
    EXPECT_EQ(maker.FirstOfFeed(), "Mind the slime!");
    maker.Tap("Yes, tell me", 1);  // what others say about it
    maker.Tap("Mine", 1);
    EXPECT_TRUE(maker.Shows("Mind the slime!")) << "what was just shared";
  }
  Newcomer other(folder, "ben");
  ASSERT_EQ(other.FirstOfFeed(), "Mind the slime!");
  other.Tap("Remix", 1.5f);
  ASSERT_TRUE(other.IsAt(Scenes::Edit));
  EXPECT_EQ(other.Game()->originGuid, shared);
  EXPECT_NE(other.Game()->guid, shared);
  other.Tap("Things");
  EXPECT_TRUE(other.Shows("Slime"));
}

}  // namespace
}  // namespace Kelbo
