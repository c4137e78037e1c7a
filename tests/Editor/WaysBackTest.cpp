/*
 * Drives whole editor sessions with scripted taps, holds, drags and keys, and tests that slips can
 * be taken back and that the screen says what happened. Most tests build an EditorGame, put
 * something into its world, act through the captions or icons of buttons, and then judge by the
 * labels that Says finds or by Content() compared with an earlier snapshot. Where the kind of
 * ground matters, or the editor has to be called directly, they start from a Play, which holds
 * such a game. Order counts throughout: a snapshot must be taken after the setup and before the
 * change, and Run gives the game time to act before the next look. Many tests end by asking that
 * Complaints() be empty.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/SkinKinds.h"
#include "Editor/GameEditor.h"
#include "Editor/GameEditorCameraMovement.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/TransformWidget.h"
#include "EditorUI/BringBack.h"
#include "EditorUI/EditorPages.h"
#include "EditorUI/EditorPanel.h"
#include "EditorUI/EditorScreen.h"
#include "EditorUI/EditorUI.h"
#include "EditorUI/InstanceTooltips.h"
#include "EditorUI/PublishUI.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Control.h"
#include "Engine/Interface/Graphic.h"
#include "Engine/Interface/Icon.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Visual.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/CameraManager.h"
#include "Runtime/GameController.h"
#include "Runtime/Instance.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuleBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "tests/Editor/AbilityPlay.h"
#include "tests/Widgets/ScreenCheck.h"

// Whoever is new tries everything. Each of these has a way back, and says what it is.
namespace Kelbo {
namespace {

using Engine::Vector2;
using Engine::Vector3;

// Gives the middle of a cell at ground level, so a tap does not land on the edge between two
// blocks: On(2, 0) is (2.5, 0, 0.5), and On(-6, -5) is (-5.5, 0, -4.5).
Vector3 On(int x, int z) { return {float(x) + 0.5f, 0, float(z) + 0.5f}; }

// The whole text of a label has to match, not a part of it, and a label that is not live does not
// count. Captions of buttons are labels too, so this also tells whether a button such as “Bring it
// back” is on offer.
bool Says(const EditorGame& game, std::string_view text) {
  for (const auto* label : game.app.scenes.FindAll<Engine::Label>())
    if (label->Text() == text && label->IsLive()) return true;
  return false;
}

// The thing stays in hand afterwards, so a later tap on free ground puts down another one. Several
// tests build on that.
void Place(EditorGame& game, const char* thing, Vector3 place) {
  game.TapButton("Things");
  game.TakeNew(thing);
  game.Tap(place);
}

TEST(WaysBackTest, WhatWasDeletedComesBackAsItWas) {
  EditorGame game;
  Place(game, "Crate", On(2, 0));
  Instance& crate = *game.All("Crate").at(0);
  crate.SetRotation({0, 45, 0});
  // The crate was turned directly and not through the editor's tools, so the world's record is
  // brought up to date before the snapshot. The later comparison then covers the rotation as well.
  game.Rooms().CurrentWorld()->AddOrUpdateInfo(crate);
  const std::string before = game.Content();
  game.Selection().SetInstance(crate, true);
  game.Run(0.2f);
  game.TapButton("trash");
  ASSERT_TRUE(game.All("Crate").empty());
  EXPECT_TRUE(Says(game, "“Crate” is gone."));
  game.TakePicture("deleted");
  game.TapButton("Bring it back");
  ASSERT_EQ(game.All("Crate").size(), 1u);
  EXPECT_EQ(game.Content(), before);
  EXPECT_FALSE(Says(game, "“Crate” is gone."));

  // An element of the screen comes with its rules.
  game.TapButton("Screen");
  Instance& bar = *game.All("Health bar").at(0);
  // The guid is kept because the count alone would also be right for a newly made health bar. The
  // same guid shows that the element came back with its own entity.
  const std::string entity = bar.GetEntity().guid;
  game.Selection().SetInstance(bar, true);
  game.Run(0.2f);
  game.TapButton("trash");
  ASSERT_TRUE(game.All("Health bar").empty());
  game.TapButton("Bring it back");
  ASSERT_EQ(game.All("Health bar").size(), 1u);
  EXPECT_EQ(game.All("Health bar").at(0)->GetEntity().guid, entity);

  // It waits until the player goes on.
  game.TapButton("Things");
  // Aims a little above the ground, at the body of the crate, and holds to select it; the trash
  // button then works on that selection.
  game.Hold(On(2, 0) + Vector3::Up * 0.4f);
  game.Run(0.2f);
  game.TapButton("trash");
  game.TapButton("Ground");
  game.TapButton("Stone");
  game.Tap(On(4, 0));
  EXPECT_TRUE(Says(game, "“Crate” is gone.")) << "that was only a moment ago";
  // Twenty seconds without a touch must not end the offer. The tap right after the deletion left
  // it standing too, so it takes both some time and a further action, the tap below, to close it.
  game.Run(20);
  EXPECT_TRUE(Says(game, "“Crate” is gone."));
  game.Tap(On(6, 0));
  EXPECT_FALSE(Says(game, "“Crate” is gone."));
  EXPECT_EQ(game.Complaints(), "");
}

// Each with its settings and to its place, and nothing else changes.
TEST(WaysBackTest, AbilitiesComeBackAsTheyWere) {
  Play play(grounds[2]);
  EditorGame& game = play.game;
  for (const char* thing : {"Slime", "Spikes"}) {
    const EntityPtr entity = play.Take(thing);
    Instance& it = play.editor.SpawnInstance(entity, play.middle + Vector3(3, 0, 0));
    it.SetRotation({});  // whatever others of its kind do in a side view
    game.Rooms().CurrentWorld()->AddOrUpdateInfo(it);
    // Only a thing with this property can take the setting. It is applied before the snapshot, so
    // that it belongs to the state each ability has to come back to.
    if (entity->HasProperty(*EntitySettings::FindKind("Controllable")))
      EntitySettings::Apply({{"Controllable.constrainZ", false}}, *entity);
    game.Selection().SetInstance(it, true);
    game.Run(0.3f);
    // Taken once for each thing and not once for each ability. Whatever one round fails to restore
    // therefore shows in the rounds after it as well.
    const std::string before = game.Content();
    for (const auto& ability : entity->GetRules()) {
      SCOPED_TRACE(thing + (" " + ability->State()->GetProperty()->Title()));
      if (!ability->CanDelete()) continue;
      play.editor.ForgetAbility(entity, ability->State());
      // Comparing inside EXPECT_FALSE and EXPECT_TRUE keeps two whole game contents out of the
      // failure message, which EXPECT_EQ would print. This first comparison makes sure that
      // forgetting the ability changed something, else the way back would prove nothing.
      EXPECT_FALSE(game.Content() == before);
      game.Run(0.2f);
      game.TapButton("Bring it back");
      game.Run(0.5f);
      EXPECT_TRUE(game.Content() == before);
    }
  }
  EXPECT_EQ(game.Complaints(), "");
}

// All that shows of it, and how it is turned and stretched. Some breathe.
std::string LooksOf(const Instance& thing) {
  // Sorted by name, so the order of the children makes no difference, while two parts of the same
  // name still count as two.
  std::multiset<std::string> parts;
  for (const auto* visual : thing.Object().AllInChildren<Engine::Visual>()) {
    const Vector3 size = visual->WorldBounds().extents;
    // Depth is left out on purpose of the size test: a flat picture has no extent in z and still
    // shows. A part without width or height does not count.
    if (visual->IsLive() && size.x > 0 && size.y > 0) parts.insert(visual->Object().name);
  }
  const auto* look = thing.GetProperty<InstanceSkin>();
  // A thing without a visible part, or without a skin to read the transform from, gets this fixed
  // word, which the test below can ask for by name.
  if (parts.empty() || !look) return "nothing";
  const auto& transform = look->CurrentSkinInstance()->transform;
  std::string text = testing::PrintToString(parts);
  // Position, angles and scale are rounded to hundredths, so that tiny differences do not count:
  // 0.504 and 0.496 both become 50.
  for (const Vector3& part : {transform.LocalPosition(), transform.LocalEuler(), transform.LocalScale()})
    for (int axis = 0; axis < 3; ++axis) text += " " + std::to_string(std::lround(part[axis] * 100));
  return text;
}

// Else the editor shows what is no more when the game is opened again.
TEST(WaysBackTest, WhatAnAbilityShowsComesAndGoesWithIt) {
  Play play(grounds[0]);
  EditorGame& game = play.game;
  for (const char* kind : {"My model", "Sign", "Picture", "Crate", "Painting", "Slime"}) {
    const EntityPtr entity = play.Take(kind);
    It thing = &play.editor.SpawnInstance(entity, play.middle + Vector3(3, 0, 0));
    game.Run(0.1f);
    for (const auto& ability : entity->GetRules()) {
      if (!ability->CanDelete()) continue;
      SCOPED_TRACE(kind + (" without " + ability->State()->GetProperty()->Title()));
      // Taken anew for each ability, with the thing complete, and compared again at the end of the
      // round after the ability has come back.
      const std::string before = LooksOf(*thing);
      play.editor.ForgetAbility(entity, ability->State());
      game.Run(0.1f);
      const std::string shown = LooksOf(*thing);
      EXPECT_NE(shown, "nothing");
      // The descriptor has to be read while the instance still exists. Destroying it and building
      // it again from entity and descriptor stands for opening the game anew: what the live change
      // left on screen must equal what is built from the data alone.
      const InstanceDescriptor descriptor = play.editor.GetDescriptorForInstance(*thing);
      play.editor.stage->DestroyImmediate(*thing);
      thing = &play.editor.stage->CreateInstance(entity, descriptor);
      game.Run(0.1f);
      EXPECT_EQ(shown, LooksOf(*thing));
      // The offer has to work on the newly built instance, since the one that was there when the
      // ability was forgotten has been destroyed.
      game.TapButton("Bring it back");
      game.Run(0.2f);
      EXPECT_EQ(LooksOf(*thing), before);
    }
    // Clears the spot, as the next kind is put in the same place.
    play.editor.DeleteInstance(*thing);
  }
  EXPECT_EQ(game.Complaints(), "");
}

TEST(WaysBackTest, WhoDeletesOneAbilityAfterTheOtherKeepsHisPlace) {
  EditorGame game;
  game.Selection().SetInstance(*game.All("Hero").at(0), true);
  game.Run(0.5f);
  const EditorPage& page = *game.app.scenes.FindFirst<RulesPage>()->editorPage;
  page.strip->scrollRect->SetHorizontalPosition(1);
  game.Run(0.2f);
  // Without this the test could pass for nothing: the strip must really stand near its right end
  // before the last ability is deleted, or there would be no place to keep.
  ASSERT_GT(page.strip->scrollRect->NormalizedPosition().x, 0.9f);
  const size_t count = page.strip->Buttons().size();
  // Buttons count from zero, so count - 1 is the last one, the one beside which the strip has been
  // scrolled.
  page.strip->OnToggleDeleted(int(count) - 1);
  game.Run(0.5f);
  EXPECT_EQ(page.strip->Buttons().size(), count - 1);
  EXPECT_GT(page.strip->scrollRect->NormalizedPosition().x, 0.9f);
}

// It would be there, but nobody could find it.
TEST(WaysBackTest, NothingLosesItsLooksAltogether) {
  EditorGame game;
  Place(game, "Crate", On(2, 0));
  Instance& crate = *game.All("Crate").at(0);
  const auto& entity = crate.GetEntity();
  game.Selection().SetInstance(crate, true);
  game.Run(0.2f);
  auto& editor = *game.app.scenes.FindFirst<GameEditor>();
  // The library's shared pointer to the same entity is needed twice: to forget abilities, and to
  // look for the entity among those the palette offers.
  const auto owner = editor.library->entities.GetByGuid(entity.guid);
  // Forgets each state whose property is a kind of skin, whatever its exact type. A
  // SkinPropertyEditor has to be there afterwards in place of what was taken.
  for (const auto& state : Entity::States(entity.Properties()))
    if (std::dynamic_pointer_cast<SkinProperty>(state->GetProperty())) editor.ForgetAbility(owner, state);
  game.Run(0.2f);
  EXPECT_TRUE(entity.HasProperty<SkinPropertyEditor>());
  game.TapButton("Done");
  const auto offered = game.app.assets.Get<EntityPaletteData>()->PossibleEntities();
  EXPECT_NE(std::ranges::find(offered, owner), offered.end());
  game.TakePicture("helper");
  game.Hold(On(2, 0) + Vector3::Up * 0.4f);
  EXPECT_EQ(game.Selection().GetInstance(), &crate);
  game.TapButton("Done");
  game.TapButton("Bring it back");
  game.Run(0.2f);
  EXPECT_TRUE(entity.HasProperty<SkinPropertySimple>());
  EXPECT_FALSE(entity.HasProperty<SkinPropertyEditor>());
  EXPECT_EQ(game.Complaints(), "");
}

TEST(WaysBackTest, IconsSayTheirNames) {
  EditorGame game;
  auto& input = game.app.System<Engine::Input>();
  // Looks an icon up by its name and gives the middle of it on the screen. A missing icon throws,
  // so the test stops there instead of pressing on some other spot.
  const auto find = [&](std::string_view icon) {
    for (const auto* each : game.app.scenes.FindAll<Engine::Icon>())
      if (each->Name() == icon) return Engine::RectTransform::Of(each->Object())->ScreenCenter();
    throw Engine::MissingObjectError(std::string(icon));
  };
  const Vector2 map = find("map");
  // The finger goes down and is not lifted, so that the name can be read while it rests. It is
  // lifted further down, and that release must not count as a tap on the button.
  Engine::ScriptedInput(input).Down(1, map).Wait(0.8f).Finish();
  EXPECT_TRUE(Says(game, "Worlds"));
  game.TakePicture("icon-name");
  Engine::ScriptedInput(input).Up(1).Finish();
  game.Run(0.3f);
  EXPECT_FALSE(Says(game, "Worlds")) << "who asks does not open it";
  game.TapButton("map");
  game.Run(0.3f);
  EXPECT_TRUE(Says(game, "Worlds")) << "now it is the page's title";
  game.TapButton("back");

  // A mouse only has to rest there.
  input.Push(Engine::PointerEvent{.phase = Engine::PointerPhase::Move, .position = find("share")});
  // Nothing shows after 0.3 seconds, but the name is there after 0.7 in all. The delay may lie
  // anywhere between, and a mouse that only passes by is left alone.
  game.Run(0.3f);
  EXPECT_FALSE(Says(game, "Share your game"));
  game.Run(0.4f);
  EXPECT_TRUE(Says(game, "Share your game"));

  // What is off says why.
  game.TapButton("Things");
  game.TapButton("paint");
  game.TapButton("fill");
  EXPECT_TRUE(Says(game, "Only blocks can fill a box."));
  EXPECT_EQ(game.Complaints(), "");
}

TEST(WaysBackTest, ASignOpensItsThing) {
  EditorGame game;
  Place(game, "Coin", On(2, 0));
  // The next one is still in the player's hand.
  game.TapButton("edit");
  // The coin is still in hand, so a tap that went through the sign to the ground would have made a
  // second one.
  ASSERT_EQ(game.All("Coin").size(), 1u);
  EXPECT_EQ(game.Selection().GetInstance(), game.All("Coin").at(0));
}

// Whatever the player holds in his hand, and from wherever one sees it.
TEST(WaysBackTest, ATouchOnAThingOrItsDotMeansThatThing) {
  for (const Ground& ground : {grounds[0], grounds[2]}) {
    SCOPED_TRACE(ground.kind);
    Play play(ground);
    EditorGame& game = play.game;
    // The crate goes first and the coin second, so it is the coin that is in hand when the crate
    // is touched below.
    Place(game, "Crate", play.middle + Vector3(3, 0, 0));
    Place(game, "Coin", play.middle + Vector3(-3, 0, 0));
    ASSERT_EQ(game.All("Coin").size(), 1u);
    Instance& crate = *game.All("Crate").at(0);
    const Vector3 place = crate.GetTransform().Position();
    // The first height is that of the sign, the second that of the body. Both touches must lead to
    // the crate, and neither may put down a coin.
    for (const float height : {InstanceTooltip::verticalOffset, 0.4f}) {
      SCOPED_TRACE(height);
      game.Tap(place + Vector3::Up * height);
      EXPECT_EQ(game.All("Coin").size(), 1u);
      game.TapButton("edit");
      EXPECT_EQ(game.Selection().GetInstance(), &crate);
      game.TapButton("Done");
      Place(game, "Heart", play.middle + Vector3(-5, 0, 0));  // its sign is open now
      // Placing the heart changed what is in hand, so the coin is taken up again for the next
      // height and for the last tap of the test.
      game.TapButton("Coin");
    }
    // The counter-test: on free ground the same hand does put down a coin. Without it, the counts
    // above could be right just because nothing was in hand.
    game.Tap(play.middle + Vector3(5, 0, 0));
    EXPECT_EQ(game.All("Coin").size(), 2u);
  }
}

// Players hold a thing to drag it, and children are quick and press long. A tap closes what it opened.
TEST(WaysBackTest, WhatIsOpenStaysSoUnderAFingerThatHoldsOrDrags) {
  constexpr struct {
    const char* name;
    float pixels, seconds;
  } gestures[] = {{"tap", 0, 0.1f}, {"hold", 0, 0.8f}, {"nudge", 15, 0.8f}, {"quick drag", 60, 0.2f}};
  for (const Ground& ground : grounds) {
    SCOPED_TRACE(ground.kind);
    Play play(ground);
    EditorGame& game = play.game;
    const auto put = [&](const char* thing, float x) {
      return &play.editor.SpawnInstance(play.Take(thing), play.middle + Vector3(x, 0, 0));
    };
    Instance *crate = put("Crate", 3), *coin = put("Coin", -3);
    const auto press = [&](const Instance& thing, float pixels, float seconds) {
      const Vector2 from = game.OnScreen(thing.GetTransform().Position() + Vector3::Up * 0.4f);
      Engine::ScriptedInput(game.app.System<Engine::Input>())
          .Drag(from, from + Vector2(pixels, 0), seconds)
          .Finish();
      game.Run(0.5f);
    };
    // Each gesture starts with the crate selected again, since the tap before it may have closed
    // it, and measures from where the crate stands now.
    for (const auto& [name, pixels, seconds] : gestures) {
      game.Selection().SetInstance(*crate, true);
      game.Run(0.5f);
      const Vector3 before = crate->GetTransform().Position();
      press(*crate, pixels, seconds);
      // Only the tap, with its 0.1 seconds, fails this condition, so it alone must close the
      // crate; hold, nudge and quick drag must leave it open.
      EXPECT_EQ(game.Selection().GetInstance() == crate, seconds > 0.1f) << name;
      // Of the distances 0, 0, 15 and 60 only the last is over 20. The nudge of 15 pixels counts
      // as an unsteady finger and must not move the crate at all.
      EXPECT_EQ(crate->GetTransform().Position() != before, pixels > 20) << name;
    }
    // Another thing is open at this point, and holding the coin has to go over to it directly,
    // without closing the crate first.
    press(*coin, 0, 0.8f);
    EXPECT_EQ(game.Selection().GetInstance(), coin);
    game.Tap(game.OnScreen(coin->GetTransform().Position()) + Vector2(0, 220));
    EXPECT_FALSE(game.Selection().GetInstance()) << "a tap beside it leaves it";
    EXPECT_EQ(game.Complaints(), "");
  }
}

TEST(WaysBackTest, ASignKeepsNothingFromTheEraser) {
  EditorGame game;
  Place(game, "Flag", On(2, 0));
  game.TapButton("Eraser");
  game.Tap(game.All("Flag").at(0)->GetTransform().Position() + Vector3::Up * 1.75f);
  EXPECT_TRUE(game.All("Flag").empty());
  using Scenes::PageName;
  // These pages hide the offer but do not use it up. After going back it has to be there again,
  // for the same flag.
  for (const PageName library : {PageName::EntityLibrary, PageName::BlockLibrary, PageName::SpriteLibrary}) {
    game.app.scenes.FindFirst<EditorUI>()->ShowPage(*Scenes::EditorPageId(library));
    game.Run(0.2f);
    EXPECT_FALSE(Says(game, "Bring it back")) << "the world is out of sight";
    game.TapButton("back");
    EXPECT_TRUE(Says(game, "Bring it back"));
  }
}

TEST(WaysBackTest, WhatWasHardlyMeantCanBeTakenBack) {
  EditorGame game;
  Place(game, "Coin", On(2, 0));
  EXPECT_FALSE(Says(game, "Take it back"));
  game.Tap(On(4, 0));
  EXPECT_FALSE(Says(game, "Take it back")) << "that is far enough";
  // This lands at (3.1, 0, 0.8), about 0.67 from the first coin, which counts as a slip. The tap
  // before it was two cells away and brought no offer.
  game.Tap(On(2, 0) + Vector3(0.6f, 0, 0.3f));
  ASSERT_EQ(game.All("Coin").size(), 3u);
  game.Run(20);
  EXPECT_TRUE(Says(game, "That made another Coin."));
  game.TakePicture("another");
  game.TapButton("Take it back");
  EXPECT_EQ(game.All("Coin").size(), 2u);
  // Far from its neighbours, so closeness is not the reason here; the offer comes because the coin
  // has no ground below it.
  game.Tap(Vector3(30, 0, 4));
  ASSERT_EQ(game.All("Coin").size(), 3u);
  EXPECT_TRUE(Says(game, "There is no ground below it."));
  // As in other programs.
  auto& input = game.app.System<Engine::Input>();
  // Control goes down in an event of its own, ahead of Z, so that Z arrives while it is held. The
  // keys must do what the button does: three coins become two.
  input.Push(Engine::KeyEvent{.key = Engine::Key::Control});
  Engine::ScriptedInput(input).Press(Engine::Key::Z).Finish();
  EXPECT_EQ(game.All("Coin").size(), 2u);
  EXPECT_EQ(game.Complaints(), "");
}

// Who misses the button loses neither the offer nor the ground behind it.
TEST(WaysBackTest, ATapOnWhatTheOfferSaysChangesNothing) {
  for (const Engine::Vector2Int& size : {Engine::Vector2Int(390, 844), {844, 390}}) {
    SCOPED_TRACE(size.x);
    EditorGame game;
    // The size is set when the game is already up, so the layout needs the following Run before
    // positions on the screen are read.
    Engine::RenderWorld::Get().screenSize = size;
    game.Run(0.3f);
    // Taps the words of the offer and not its button. An ASSERT in here leaves the lambda and not
    // the test, so the steps after it still run when the words are missing.
    const auto tapWords = [&](const char* words) {
      ASSERT_TRUE(Says(game, words));
      const std::string before = game.Content();
      game.TakePicture("offer-" + std::to_string(size.x));
      for (const auto* label : game.app.scenes.FindAll<Engine::Label>())
        if (label->Text() == words) game.Tap(Engine::RectTransform::Of(label->Object())->ScreenCenter());
      EXPECT_TRUE(game.Content() == before);
    };
    Place(game, "Coin", On(1, 1));
    game.Tap(On(1, 1) + Vector3(0.6f, 0, 0.3f));
    tapWords("That made another Coin.");
    game.TapButton("Take it back");
    game.TapButton("Eraser");
    game.Tap(On(1, 1) + Vector3::Up * 0.4f);
    ASSERT_TRUE(game.All("Coin").empty());
    // Time passes and another palette is opened before the words are tapped, so the offer is tried
    // when it is no longer new.
    game.Run(7);
    game.TapButton("Ground");
    game.TapButton("Stone");
    tapWords("“Coin” is gone.");
    game.TapButton("Bring it back");
    EXPECT_EQ(game.All("Coin").size(), 1u);
  }
}

// It opens under the finger that erases.
TEST(WaysBackTest, AStrokeGoesOnBelowTheOffer) {
  EditorGame game;
  Engine::RenderWorld::Get().screenSize = {844, 390};
  game.Run(0.3f);
  Place(game, "Coin", On(-6, -5));
  auto& editor = *game.app.scenes.FindFirst<GameEditor>();
  const auto coin = editor.library->entities.GetByGuid(game.All("Coin").at(0)->GetEntity().guid);
  // Eleven coins from x = -5 to 5 join the one at -6, which makes a row of twelve. They are
  // spawned from the same entity, so All("Coin") counts them all.
  for (int x = -5; x <= 5; ++x) editor.SpawnInstance(coin, On(x, -5));
  game.TapButton("Eraser");
  // Switches to drawing, so that the drag works as a stroke of the eraser and does not move the
  // view.
  game.TapButton("paint");
  const Vector3 middle = Vector3::Up * 0.4f;
  Engine::ScriptedInput(game.app.System<Engine::Input>())
      .Drag(game.OnScreen(On(-6, -5) + middle), game.OnScreen(On(5, -5) + middle), 1)
      .Finish();
  // Fewer than six of twelve may be left, so at least seven must be gone. Some may stay, because
  // the offer opens during the stroke and its button does catch the finger.
  EXPECT_LT(game.All("Coin").size(), 6u) << "only its button is in the way";
}

TEST(WaysBackTest, WhatWasErasedComesBackAfterATest) {
  EditorGame game;
  Place(game, "Crate", On(2, 0));
  const std::string before = game.Content();
  game.TapButton("Eraser");
  game.Tap(On(2, 0) + Vector3::Up * 0.4f);
  ASSERT_TRUE(game.All("Crate").empty());
  game.TapButton("Try it");
  game.Run(7);
  EXPECT_FALSE(Says(game, "Bring it back"));
  auto& input = game.app.System<Engine::Input>();
  // Control and Z during the test must not spend the offer where nobody sees the effect. It has to
  // be waiting when the player is back in the editor.
  input.Push(Engine::KeyEvent{.key = Engine::Key::Control});
  Engine::ScriptedInput(input).Press(Engine::Key::Z).Finish();
  game.TapButton("edit");
  game.Run(0.5f);
  game.TapButton("Bring it back");
  EXPECT_EQ(game.All("Crate").size(), 1u);
  EXPECT_EQ(game.Content(), before);
  EXPECT_EQ(game.Complaints(), "");
}

// Else who taps them without looking deletes the next thing.
TEST(WaysBackTest, DoneAndAddStayWhereTheyAre) {
  EditorGame game;
  Place(game, "Crate", On(2, 0));
  for (const Engine::Vector2Int size : {Engine::Vector2Int(390, 844), {844, 390}, {1280, 720}}) {
    Engine::RenderWorld::Get().screenSize = size;
    // Begins empty for each size and gets two places for each thing, so the hero's are at 0 and 1
    // and the crate's at 2 and 3.
    std::vector<Vector2> places;
    for (const char* thing : {"Hero", "Crate"}) {
      game.Selection().SetInstance(*game.All(thing).at(0), true);
      game.Run(0.5f);
      game.TakePicture(std::string("done-") + thing + "-" + std::to_string(size.x));
      for (const auto* button : game.app.scenes.FindAll<Engine::Button>())
        if (const auto* label = button->Object().GetInChildren<Engine::Label>();
            label && (label->Text() == "Done" || label->Text() == "Add"))
          places.push_back(Engine::RectTransform::Of(button->Object())->ScreenCenter());
    }
    ASSERT_EQ(places.size(), 4u);
    // Compares each button with its counterpart two places on, 0 with 2 and 1 with 3, and allows
    // less than one pixel between them.
    for (const size_t i : {0, 1}) EXPECT_LT((places[i] - places[i + 2]).Length(), 1) << size.x;
  }
}

// Nobody stands on the page of a thing that is gone.
TEST(WaysBackTest, WhatIsOpenCanBeTakenBack) {
  EditorGame game;
  Place(game, "Coin", On(2, 0));
  // Close enough to the first coin to bring the offer. The second coin is then opened, down to one
  // of its abilities, so the way back removes the very thing whose page is showing.
  game.Tap(On(2, 0) + Vector3(0.6f, 0, 0.3f));
  game.Selection().SetInstance(*game.All("Coin").at(1), true);
  game.Run(0.3f);
  game.TapButton("Touch");
  game.Run(0.3f);
  game.TapButton("Take it back");
  game.Run(0.3f);
  EXPECT_EQ(game.All("Coin").size(), 1u);
  EXPECT_FALSE(game.Selection().GetInstance());
  // A last tap shows that the editor goes on working after the page has lost its thing.
  game.TapButton("More");
  EXPECT_EQ(game.Complaints(), "");
}

TEST(WaysBackTest, NothingIsOfferedWhereNothingChanged) {
  EditorGame game;
  game.TapButton("Grass");
  game.TapButton("paint");
  game.TapButton("refresh");
  game.Tap(On(2, -2));
  // Grass is expected to change nothing at this spot, so there is nothing to offer. Sand on the
  // same spot does change it, which shows that the tap itself arrived.
  EXPECT_FALSE(Says(game, "Take it back"));
  game.TapButton("Sand");
  game.Tap(On(2, -2));
  EXPECT_TRUE(Says(game, "Take it back"));
  game.TapButton("refresh");
  game.TapButton("Stone");
  // One free block needs no offer of its own, but it must end the older one for the sand, which
  // could otherwise take back more than the player sees named.
  game.Tap(On(2, 0));
  EXPECT_EQ(game.BlockAt(2, 0, 0), "Stone");
  EXPECT_FALSE(Says(game, "Take it back")) << "the stone would go, too";
}

// It is chosen to take one thing away, not whatever is tapped next.
TEST(WaysBackTest, TheEraserIsPutAway) {
  EditorGame game;
  Place(game, "Coin", On(2, 0));
  for (const char* elsewhere : {"Try it", "map", "Ground"}) {
    SCOPED_TRACE(elsewhere);
    game.TapButton("Eraser");
    game.TapButton(elsewhere);
    game.Run(2);
    // Each place has its own way out. The comparison goes through string_view, because comparing
    // two const char* would compare addresses and not text.
    game.TapButton(elsewhere == std::string_view("Try it") ? "edit"
                   : elsewhere == std::string_view("map")  ? "back"
                                                           : "Things");
    game.Run(0.5f);
    // With the eraser still in hand this would take the coin away; the count must stay at one
    // whichever way the player went.
    game.Tap(On(2, 0) + Vector3::Up * 0.4f);
    EXPECT_EQ(game.All("Coin").size(), 1u);
  }
}

TEST(WaysBackTest, OfSeveralHeroesOneStays) {
  EditorGame game;
  game.TapButton("Things");
  game.TapButton("Hero");
  game.Tap(On(3, 0));
  ASSERT_EQ(game.All("Hero").size(), 2u);
  game.Run(1);
  game.TapButton("Eraser");
  // Asks for the heroes anew each time, so the second tap goes to the one that is left. That tap
  // must not erase it.
  for (int i = 0; i < 2; ++i) game.Tap(game.All("Hero")[0]->GetTransform().Position() + Vector3::Up * 0.5f);
  EXPECT_EQ(game.All("Hero").size(), 1u);
}

TEST(WaysBackTest, StrokesCanBeTakenBack) {
  EditorGame game;
  game.TapButton("Stone");
  game.Drag(On(0, 3), On(4, 3));
  EXPECT_EQ(game.BlockAt(2, 0, 3), "Empty") << "that moved the view";
  EXPECT_TRUE(Says(game, "This moves the view. To draw, tap the palette first."));
  game.TakePicture("drag-hint");
  game.TapButton("paint");
  const std::string before = game.Content();
  game.Drag(On(0, 3), On(4, 3));
  EXPECT_EQ(game.BlockAt(2, 0, 3), "Stone");
  game.TakePicture("stroke");
  game.TapButton("Take it back");
  EXPECT_EQ(game.Content(), before);
  // On top of a wall a stroke begins higher, and goes on so.
  game.Drag(On(0, 3), On(4, 3));
  EXPECT_FALSE(Says(game, "It hangs in the air. Begin on the ground!"));
  // Begins one block up, on the wall at z = 3, and keeps that height to z = -1. So (2, 1, 3) rests
  // on stone, while (2, 1, 0) is beyond the wall and brings the hint.
  game.Drag(On(2, 3) + Vector3::Up, On(2, -1) + Vector3::Up);
  EXPECT_EQ(game.BlockAt(2, 1, 3), "Stone");
  EXPECT_EQ(game.BlockAt(2, 1, 0), "Stone");
  EXPECT_TRUE(Says(game, "It hangs in the air. Begin on the ground!"));
  EXPECT_THAT(ScreenCheck(game.app, "editor-floating-stroke").InAllShapes(), testing::IsEmpty());
  game.TapButton("Take it back");
  EXPECT_EQ(game.BlockAt(2, 1, 0), "Empty");
  // Just the last stroke goes: the wall from the stroke before it is still there.
  EXPECT_EQ(game.BlockAt(2, 0, 3), "Stone");
  EXPECT_EQ(game.Complaints(), "");
}

TEST(WaysBackTest, TheWayBackLiesOverNothingThatOneUses) {
  for (const Engine::Vector2Int& size : ScreenCheck::Shapes) {
    const std::string shape = std::to_string(size.x);
    SCOPED_TRACE(shape);
    EditorGame game;
    Engine::RenderWorld::Get().screenSize = size;
    game.Run(0.3f);
    game.TapButton("Things");
    auto& editor = *game.app.scenes.FindFirst<GameEditor>();
    const auto crate = editor.CreateEntity(*game.app.assets.Get<Entity>("Crate"));
    game.Selection().SetInstance(editor.SpawnInstance(crate, On(1, 0)), true);
    game.Run(0.2f);
    game.TapButton("trash");
    game.Run(7);
    EXPECT_TRUE(Says(game, "Bring it back"));
    // Selecting the hero brings up the handles and the panel, the things that the offer could
    // cover.
    Instance& hero = *game.All("Hero").at(0);
    game.Selection().SetInstance(hero, true);
    game.Run(0.3f);
    game.TakePicture("bring-back-" + shape);
    // Corners 0 and 2 lie opposite each other and serve as least and greatest point of the area on
    // the screen.
    const auto areaOf = [](const Engine::SceneObject& element) {
      const auto corners = Engine::RectTransform::Of(element)->WorldCorners();
      return Engine::Rect::FromMinMax(corners[0].XY(), corners[2].XY());
    };
    const Engine::SceneObject& card = *game.app.scenes.FindFirst<BringBack>()->Object().Children().at(0);
    // Goes through all controls below the two roots, at any depth, and names the one that the card
    // overlaps.
    for (const auto* root : {&game.app.scenes.FindFirst<TransformWidget>()->Object(),
                             &game.app.scenes.FindFirst<EditorPanel>()->Object()})
      for (const auto* control : root->AllInChildren<Engine::Control>())
        EXPECT_FALSE(areaOf(card).Overlaps(areaOf(control->Object()))) << control->Object().name;
    game.TapButton("Done");
    game.TapButton("share");
    game.Run(1);
    game.TakePicture("bring-back-share-" + shape);
    // Here it is enough that the offer cannot be hit where its card was. Nothing at all at that
    // point is fine too, hence the test for null.
    const auto* hit = Engine::InterfaceSystem::Get().FindAt(areaOf(card).Center());
    EXPECT_FALSE(hit && hit->Object().GetInParents<BringBack>());
  }
}

// Only what one tap has put where nothing was needs no way back but the eraser.
TEST(WaysBackTest, ATapThatTookSomethingAwayCanBeTakenBack) {
  EditorGame game;
  game.TapButton("Stone");
  game.Tap(On(2, 0));
  EXPECT_FALSE(Says(game, "Take it back"));
  const std::string before = game.Content();
  game.TapButton("Empty");
  // Aims at the top of the stone, one unit up, so that the tap meets the block itself and Empty
  // takes it away.
  game.Tap(On(2, 0) + Vector3::Up);
  ASSERT_EQ(game.BlockAt(2, 0, 0), "Empty");
  game.TapButton("Take it back");
  EXPECT_EQ(game.Content(), before);
}

// In a house or a block nobody sees it any more.
TEST(WaysBackTest, WhatIsBuiltOverAThingCanBeTakenBack) {
  for (const Ground& ground : {grounds[0], grounds[2], grounds[3]}) {
    SCOPED_TRACE(ground.kind);
    Play play(ground);
    EditorGame& game = play.game;
    const Vector3 place = ground.middle + Vector3(4, 0, 0);
    play.editor.SpawnInstance(play.Take("Coin"), place);
    game.TapButton("Ground");
    StateOf<WorldPaletteData>()->SetPieceIndex(1);
    const std::string empty = game.Content();
    // The same piece on free ground first: it changes the world but brings no offer. So the offer
    // after the second tap must come from the coin that stood there.
    game.Tap(ground.middle - Vector3(4, 0, 0));
    EXPECT_NE(game.Content(), empty);
    EXPECT_FALSE(Says(game, "Take it back"));
    const std::string before = game.Content();
    game.Tap(place + Vector3::Up * 0.1f);
    EXPECT_NE(game.Content(), before);
    game.TakePicture(std::string("built-over-") + ground.kind);
    ASSERT_TRUE(Says(game, "“Coin” stood there."));
    game.TapButton("Take it back");
    EXPECT_EQ(game.Content(), before);
    EXPECT_EQ(game.Complaints(), "");
  }
}

TEST(WaysBackTest, ASignThatOpensUnderAFingerHidesNothing) {
  EditorGame game;
  game.TapButton("Stone");
  const Vector3 hero = game.All("Hero").at(0)->GetTransform().Position();
  const Vector2 sign = game.OnScreen(hero + Vector3::Up * InstanceTooltip::verticalOffset);
  // Nine taps, from 20 pixels above the sign to 60 below it, in steps of ten. Each is measured
  // against a fresh snapshot and must change the world, so none may be swallowed by a sign that
  // opens.
  for (float below = -20; below <= 60; below += 10) {
    const std::string before = game.Content();
    game.Tap(sign - Vector2(0, below));
    EXPECT_NE(game.Content(), before) << below;
  }
}

TEST(WaysBackTest, AValueOfItsOwnComesBack) {
  EditorGame game;
  Place(game, "Spikes", On(2, 0));
  game.Selection().SetInstance(*game.All("Spikes").at(0), true);
  game.Run(0.2f);
  game.TapButton("Hurts");
  game.Run(0.5f);
  // Reads the world's record and not the live instance, so it shows what is kept for this one
  // thing. An empty text means that it has no value of its own.
  const auto own = [&] {
    const auto overrides =
        game.Rooms().CurrentWorld()->TryGetInstance(game.All("Spikes").at(0)->Guid())->overrides;
    return overrides.empty() ? "" : overrides.at(0).Value().ToText();
  };
  // Goes to each text field on the screen, types and confirms with Enter. It adds no step for
  // clearing the field, so the old number must give way by itself.
  const auto type = [&](const char* number) {
    for (auto* field : game.app.scenes.FindAll<Engine::TextField>()) {
      game.Tap(Engine::RectTransform::Of(field->Object())->ScreenCenter());
      Engine::ScriptedInput(game.app.System<Engine::Input>()).Type(number).Press(Engine::Key::Enter).Finish();
    }
  };
  game.TapButton("Health taken");
  type("50");
  game.TapButton("Only this one");
  // The first 50 went to the value that all spikes share. Switching to an own value has to start
  // from that number and not from a default.
  EXPECT_EQ(own(), "50") << "it begins as it is";
  type("7");
  EXPECT_EQ(own(), "7") << "what is typed takes the place of the old number";
  game.TapButton("Only this one");
  EXPECT_EQ(own(), "");
  EXPECT_TRUE(Says(game, "Its own “Health taken” is gone."));
  EXPECT_THAT(ScreenCheck(game.app, "editor-own-gone").InAllShapes(), testing::IsEmpty());
  // The own 7 must return, not the shared 50 from which it began.
  game.TapButton("Bring it back");
  EXPECT_EQ(own(), "7");
  EXPECT_EQ(game.Complaints(), "");
}

TEST(WaysBackTest, ReadyMadeAbilitiesAreOneTapAway) {
  EditorGame game;
  Place(game, "Coin", On(2, 0));
  game.Selection().SetInstance(*game.All("Coin").at(0), true);
  game.Run(0.2f);
  game.TapButton("Add");
  game.Run(0.3f);
  EXPECT_THAT(ScreenCheck(game.app, "editor-own-rules").InAllShapes(), testing::IsEmpty());
  game.TapButton("See what is ready-made");
  game.Run(0.2f);
  game.TakePicture("ready-made");
  game.TapButton("Checkpoint");
  game.Run(0.5f);
  EXPECT_TRUE(game.All("Coin").at(0)->GetEntity().HasProperty(*EntitySettings::FindKind("Checkpoint")));
  EXPECT_EQ(game.Complaints(), "");
}

TEST(WaysBackTest, ALostTestSaysWhy) {
  EditorGame game;
  game.TapButton("Try it");
  game.Run(2);
  const auto& play = *game.app.assets.Get<GameControllerReference>()->Reference();
  // Puts the hero far below the world at once, so the test need not play until he falls.
  play.stage->player->SetPosition({0, -50, 0});
  game.Run(0.2f);
  EXPECT_TRUE(Says(game, "Oh no!"));
  EXPECT_TRUE(Says(game, "Hero fell out of the world."));
  game.TakePicture("lost");
  game.TapButton("Play again");
  game.Run(2);
  EXPECT_FALSE(Says(game, "Hero fell out of the world."));
  EXPECT_EQ(game.Complaints(), "");
}

TEST(WaysBackTest, WhoChangesTheSkySeesIt) {
  EditorGame game;
  const auto& view = *game.app.scenes.FindFirst<GameEditorCameraMovement>();
  const float before = view.OrbitY();
  game.TapButton("cloud");
  game.Run(0.3f);
  EXPECT_LT(view.OrbitY(), before / 2);
  game.TapButton("Done");
  game.Run(0.3f);
  // An exact comparison of floats: leaving the sky must put back the very angle from before, not
  // one near it.
  EXPECT_EQ(view.OrbitY(), before);
  EXPECT_EQ(game.Complaints(), "");
}

// Through it one sees what players will see.
TEST(WaysBackTest, ACameraIsSetWhileOneLooksThroughIt) {
  EditorGame game;
  const auto& cameras = *game.app.assets.Get<CameraManagerReference>()->Reference();
  game.TapButton("camera");
  game.Run(0.3f);
  ASSERT_TRUE(game.Selection().GetInstance());
  EXPECT_TRUE(game.Selection().GetEntity().HasProperty<PropertyTagCamera>());
  EXPECT_TRUE(cameras.IsCameraEnabled());
  EXPECT_FALSE(game.app.scenes.FindFirst<RulesPage>()->deleteButton->IsActive()) << "each world needs one";
  game.TakePicture("camera");
  game.TapButton("Camera view");
  game.Run(0.5f);
  game.TapButton("Top Down");
  game.Run(0.3f);
  game.TakePicture("camera-top-down");
  EXPECT_EQ(cameras.GetPreset().type, CameraType::TopDown);
  game.TapButton("close");
  game.Run(0.5f);
  game.TapButton("Try it");
  game.Run(2);
  // The kind of camera chosen in the editor must also be the one in use while the game is tried.
  EXPECT_EQ(cameras.GetPreset().type, CameraType::TopDown);
  game.TapButton("edit");
  game.Run(0.5f);
  // Coming back from the test returns to the camera's view, as the player left it. Done is what
  // ends it, and building has to work again after that.
  EXPECT_TRUE(cameras.IsCameraEnabled());
  game.TapButton("Done");
  game.Run(0.3f);
  EXPECT_FALSE(cameras.IsCameraEnabled());
  game.TapButton("Stone");
  game.Tap(On(2, 2));
  EXPECT_EQ(game.BlockAt(2, 0, 2), "Stone");
  EXPECT_EQ(game.Complaints(), "");
}

// An open game costs nothing while nobody touches it.
TEST(WaysBackTest, CreaturesHoldStillWhenNobodyBuilds) {
  EditorGame game;
  Place(game, "Slime", On(2, 0));
  const Instance& slime = *game.All("Slime").at(0);
  // Takes one point of each visible part away from its origin, so that turning and stretching move
  // it just as shifting does.
  const auto pose = [&] {
    std::vector<Vector3> places;
    for (const auto* part : slime.Object().AllInChildren<Engine::Visual>())
      places.push_back(part->GetTransform().TransformPoint(Vector3::One));
    return places;
  };
  // Runs the game for 0.3 seconds and compares exactly, so even the smallest movement of one part
  // counts.
  const auto moves = [&] {
    const auto before = pose();
    game.Run(0.3f);
    return pose() != before;
  };
  EXPECT_TRUE(moves());
  // Five seconds without input must be enough for the slime to come to rest. The tap after that
  // has to set it moving again.
  game.Run(5);
  EXPECT_FALSE(moves());
  game.Tap(Vector2(640, 500));
  EXPECT_TRUE(moves());
}

}  // namespace
}  // namespace Kelbo
