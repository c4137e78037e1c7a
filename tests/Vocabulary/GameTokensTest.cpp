#include <gmock/gmock.h>

#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Scene/Template.h"
#include "RuleSystem/TokenFactory.h"
#include "Runtime/EffectsPool.h"
#include "Runtime/GameAudio.h"
#include "Runtime/InstanceTransform.h"
#include "Storage/GameValues.h"
#include "Tables/AudioLibrary.h"
#include "Tables/EffectsLibrary.h"
#include "tests/Runtime/PlayGame.h"

namespace Kelbo {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class GameTokensTest : public testing::Test, public PlayGame {
 protected:
  // What the hero's rule reports in each frame.
  std::string Run(const std::string& page, int frames = 1) {
    AddRule(*hero, page);
    Start();
    return RunFrames(frames);
  }
  std::string RunFrames(int frames) {
    runner.reported.clear();
    for (int i = 0; i < frames; ++i) {
      app.RunFrame(0.25f);
      if (frames > 1) runner.reported += "| ";
    }
    return runner.reported;
  }
};

TEST_F(GameTokensTest, AnswerQuestions) {
  play.rooms->GetWorld("cave")->MoveTo({2, 2});
  const std::pair<const char*, const char*> questions[] = {
      {"game number_of object:Coin", "2"},
      {"game number_of object:gone", "0"},
      {"( game first object:Hero ) = this", "True"},
      {"( game with_ID 'hero' ) = this", "True"},
      {"( game first object:gone ) = nothing", "True"},
      {"( game with_ID 'gone' ) = nothing", "True"},
      {"this_world = nothing", "True"},
      {"game stands_at object:Coin vector:3,0,0", "True"},
      {"game stands_at object:Coin vector:3.001,0,0", "False"},
      {"game stands_at object:Coin vector:3.5,0,0", "False"},
      // Halves go to the even cell.
      {"( game world_at vector:1.5,2.5,9 ) = world:cave", "True"},
      {"game has_world_at vector:1,2,0", "False"},
      {"game position_in_world world:cave object:Coin", "(21.00, 0.00, 0.00)"},
      {"game game_value 'never'", "0"},
      {"game time_speed", "1"},
      {"( game random_number 5 5 ) = 5", "True"},
      {"game has_checkpoint", "False"},
  };
  std::string page, expected;
  for (const auto& [question, answer] : questions) {
    page += std::string("report ") + question + "\n";
    expected += std::string(answer) + " ";
  }
  EXPECT_EQ(Run(page), expected);
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(GameTokensTest, WhatIsMissingEndsThePage) {
  for (const char* line :
       {"game position_in_world world:cave object:Hero", "game go_to_world world:gone vector:0,0,0",
        "game create_at vector:0,0,0 object:gone", "nothing destroy",
        "game show_screen_effect screen_effect:"})
    AddRule(*hero, std::string(line) + "\nreport 'never'");
  EXPECT_EQ(Run("report 'others'"), "others ");
  EXPECT_GE(TakeLog().size(), 1u);
}

TEST_F(GameTokensTest, EventsAreSeenByAllInTheNextFrame) {
  AddRule(*coin, "if on_event event:go \n report 'coin' \n end");
  EXPECT_EQ(Run(R"(
    if on_event event:go
      report 'hero'
    end
    if true once
      send_event event:go
      send_event event:go
    end)",
                3),
            "| hero coin coin | | ");
}

TEST_F(GameTokensTest, EventsOutlastAPauseButNoRestart) {
  EXPECT_EQ(Run("if on_event event:go \n report 'seen' \n end \n send_event event:go", 2), "| seen | ");
  Controller().SetPaused(true);
  EXPECT_EQ(RunFrames(3), "| | | ");
  Controller().SetPaused(false);
  EXPECT_EQ(RunFrames(1), "seen ");
  Controller().SetEndOfFrameAction(EndOfFrameAction::Restart);
  EXPECT_EQ(RunFrames(3), "seen | | seen | ");
}

TEST_F(GameTokensTest, RepeatsWithTheTimeOfTheGame) {
  const std::string frames = Run(R"(
    if game every 1
      report game time
    end
    if game every 0
      report 'never'
    end)",
                                 9);
  EXPECT_EQ(frames, "| | | 1 | | | | 2 | | ");
  // A decided game stands still.
  RunFrames(3);
  Controller().WinGame();
  EXPECT_EQ(RunFrames(3), "| | | ");
}

TEST_F(GameTokensTest, NewInstancesRunInTheSameFrame) {
  AddRule(*coin, "report 'coin'");
  EXPECT_EQ(Run(R"(
    if true once
      set new game create_at vector:7,0,0 object:Coin
      new set_sizes vector:1,2,3
      new attach_to this
      ( game first object:Coin ) attach_to this
      ( game first object:Coin ) attach_to nothing
      report game number_of object:Coin
      ( game first object:Coin ) destroy
      report game number_of object:Coin
    end)",
                2),
            "3 3 coin coin coin | coin coin | ");
  EXPECT_EQ(Find("hero").Children().size(), 1u);
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(GameTokensTest, InstancesAreMovedAndTurned) {
  auto button = AddEntity<PropertyTagUI>("Button");
  Run(R"(
    this move_to vector:5,6,7
    this turn_to 90
    this set_size 2
    set button game create_at vector:0,0,0 object:Button
    button turn_to 30
    this set_size ( 'x' to_number ))");
  const auto& transform = Find("hero").GetTransform();
  EXPECT_EQ(transform.Position(), Engine::Vector3(5, 6, 7));
  EXPECT_EQ(transform.LocalEuler(), Engine::Vector3(0, 90, 0));
  EXPECT_EQ(transform.LocalScale(), Engine::Vector3(2, 2, 2));
  EXPECT_EQ(GetStage().FindFirst(*button)->GetTransform().LocalEuler(), Engine::Vector3(0, 0, 30));
  EXPECT_THAT(TakeLog(), Contains(HasSubstr("Scale is NaN")));
}

TEST_F(GameTokensTest, WorldsAreLeftAsTheyWereOrResetAndStayKnownAfterARestart) {
  AddRule(*hero, R"(
    if ( game game_value 'go' ) = 1
      game go_to_world world:cave vector:5,0,0
    end
    if ( game game_value 'go' ) = 2
      game go_to_world world:meadow vector:6,0,0
    end
    if ( game game_value 'go' ) = 3
      game go_to_new_world world:meadow vector:7,0,0
    end
    game set_game_value 'go' 0)");
  const auto values = app.assets.Get<GameValues>();
  const auto go = [&](int where) {
    values->SetValue("go", float(where));
    app.RunFrame();
    return Find("hero").GetTransform().Position().x;
  };
  Start();
  GetStage().Destroy(Find("coin 1"));
  app.RunFrame();
  EXPECT_EQ(go(1), 5);
  EXPECT_EQ(play.rooms->CurrentWorld()->Guid(), "cave");
  EXPECT_EQ(go(2), 6);
  EXPECT_EQ(GetStage().GetInstanceCount(*coin), 1);
  // Also the one in which it stands.
  EXPECT_EQ(go(3), 7);
  EXPECT_EQ(GetStage().GetInstanceCount(*coin), 2);

  Controller().SetEndOfFrameAction(EndOfFrameAction::Restart);
  app.RunFrame();
  EXPECT_EQ(go(1), 5);
  EXPECT_EQ(play.rooms->CurrentWorld()->Guid(), "cave");
}

TEST_F(GameTokensTest, TheLastRequestOfAFrameCounts) {
  EXPECT_EQ(Run(R"(
    if game has_loaded_checkpoint
      report 'loaded'
    end
    if ( game time ) = 0.5
      game save_checkpoint
    end
    if ( game time ) = 1
      game save_checkpoint
      game load_checkpoint
    end
    report game time)",
                6),
            "0.25 | 0.5 | 0.75 | 1 | loaded 0.75 | 1 | ");
}

// ---- Properties

TEST_F(GameTokensTest, ReadAndWriteTheValuesOfProperties) {
  const std::string value = ":" + script->ParameterTypes()[0]->guid, property = " property:" + script->guid;
  const std::string coins = "( game first object:Coin )" + property;
  EXPECT_EQ(Run(coins + " change_setting" + value + " 4 \n" +              //
                "report " + coins + " setting" + value + "\n" +            //
                "report this" + property + " setting" + value + "\n" +     //
                "game" + property + " change_setting" + value + " 5 \n" +  //
                "report ( game first object:Game )" + property + " setting" + value + "\n" +
                "report nothing" + property + " setting" + value),
            "4 0 5 ");
  EXPECT_EQ(Find("coin 1").GetProperty<InstanceScript>()->number.Value(), 4);
  EXPECT_EQ(Find("coin 2").GetProperty<InstanceScript>()->number.Value(), 0);
}

TEST_F(GameTokensTest, RulesHaveValuesOfTheirOwn) {
  auto type = std::make_shared<NumberParameterType>();
  type->guid = "speed";
  type->defaultValue = 3;
  type->isPerInstance = true;
  library.AddCustomRuntime(type);
  const auto rule =
      runner.NewRule("change_own_setting:speed ( own_setting:speed + 1 ) \n report own_setting:speed");
  rule->PushParameterType(type);
  library.AddCustomRuntime(rule);
  hero->AddProperty(rule);
  AddRule(*hero, "report this property:" + rule->guid + " setting:speed");
  Start();
  EXPECT_EQ(RunFrames(2), "4 4 | 5 5 | ");
}

// A page goes on at the places that its rule keeps for it, so such a rule never runs.
TEST_F(GameTokensTest, LinesCannotTouchTheStateOfRunningRules) {
  const Rule& rule = *library.rulePrototype;
  for (const auto& type : {rule.statementIndex->guid, rule.instructionIndexes->guid})
    AddRule(*hero, "report 'a' \n change_own_setting:" + type + " own_setting:" + type + "\n report 'b'");
  EXPECT_EQ(Run("report 'c'", 2), "a a c | a a c | ") << "the line fails";
}

// ---- What players see

TEST_F(GameTokensTest, BubblesSoundsAndEffectsAppear) {
  struct Bubble final : Engine::Component, IDialogue {
    void FlashDialogue(const std::string& text, float seconds) override {
      Object().name = text + " " + std::to_string(int(seconds));
    }
  };
  app.assets.Declare<Engine::Template>("Dialogue", [](Engine::Template& bubble) {
    bubble.builder = [](Engine::SceneObject& object) { object.AddComponent<Bubble>(); };
  });
  const auto clip = std::make_shared<Engine::AudioClip>("Bell", std::vector<float>(100));
  app.assets.Get<AudioLibrary>()->tables = {{AudioLibrary::AssetType::Sound, {clip}}};
  const auto spark = app.assets.Declare<EffectAsset>("Spark", [](EffectAsset& effect) {
    effect.guid = "spark";
    effect.effectTemplate = std::make_shared<Engine::Template>("Spark", [](Engine::SceneObject&) {});
  });
  app.assets.Get<EffectsLibrary>()->effects = {spark};
  Run(R"(
    game say 'hello'
    game say_for 'bye' 5
    game play sound:Bell at_pitch 2 at_volume 0.5
    game show_effect_at vector:1,2,3 effect:spark in_size 4
    game show_screen 1.5)");
  EXPECT_THAT(TakeLog(), IsEmpty());
  std::vector<std::string> texts;
  for (const auto* bubble : GetStage().dialogueRoot->Children()) texts.push_back(bubble->name);
  EXPECT_THAT(texts, ElementsAre("hello 3", "bye 5"));
  const Engine::AudioSource* source = nullptr;
  for (auto* each : Controller().gameAudio->Object().AllInChildren<Engine::AudioSource>())
    if (each->clip == clip) source = each;
  ASSERT_TRUE(source);
  EXPECT_EQ(source->pitch, 2);
  EXPECT_EQ(source->volume, 0.5f);
  const Engine::SceneObject* effect = Controller().effectsPool->Object().Children().back();
  EXPECT_EQ(effect->transform.Position(), Engine::Vector3(1, 2, 3));
  EXPECT_EQ(effect->transform.LocalScale(), Engine::Vector3(4, 4, 4));
}

TEST_F(GameTokensTest, PickedThingsAreShownAndStored) {
  play.rooms->GetWorld("cave")->MoveTo({2, -1});
  const auto prototype = Entity::Create();
  prototype->guid = "prototype of chests";
  auto chest = prototype->Clone("Chest");
  chest->guid = "chest";
  library.entities.AddEntity(chest);
  const struct {
    const char* entry;
    const char* stored;
    const char* text;
    const char* written;
  } cases[] = {
      {"EntityTokenDefinition", "Coin", "Coin", "Coin"},
      {"EntityTokenDefinition", "prototype of chests", "Chest", "chest"},
      {"EntityTokenDefinition", "gone", "", ""},
      {"WorldTokenDefinition", "cave", "(2, -1)", "cave"},
      {"WorldTokenDefinition", "gone", "", ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.entry) + " " + c.stored);
    const auto token = std::dynamic_pointer_cast<Token>(runner.Entry(c.entry).CreateToken());
    token->ReadFrom({{}, "", c.stored}, library);
    EXPECT_EQ(token->ValueString(), c.text);
    TokenData data;
    token->WriteTo(data);
    EXPECT_EQ(data.value, Engine::Value(c.written));
  }
  // The line loses it.
  const auto material =
      std::dynamic_pointer_cast<Token>(runner.Entry("MaterialDataTokenDefinition").CreateToken());
  EXPECT_THROW(material->ReadFrom({{}, "", "gone"}, library), MissingRuntimeElementException);

  // What names a parameter that is gone still names it when it is stored again.
  const auto value =
      std::dynamic_pointer_cast<Token>(runner.Entry("GetParameterTokenDefinition").CreateToken());
  value->ReadFrom({{}, "", "gone"}, library);
  TokenData data;
  value->WriteTo(data);
  EXPECT_EQ(data.value, Engine::Value("gone"));
  EXPECT_THAT(TakeLog(), ElementsAre("Token of parameter type not found: gone "));
}

TEST_F(GameTokensTest, PropertiesAndTheirValuesAreOfferedWhereTheyFit) {
  AddRule(*game, "1");
  game->Properties().back()->GetProperty()->handlerName = "Rule of the game";
  AddRule(*hero, "1");
  const auto rule = std::dynamic_pointer_cast<Rule>(hero->Properties().back()->GetProperty());
  rule->handlerName = "Rule of the hero";
  script->handlerName = "Script";
  Start();
  TokenDefinitions entries;
  for (const auto& entry : library.GetRuntimes<TokenDefinition>()) entries.push_back(entry.get());
  Parser parser(entries);
  TokenFactory factory(rule, *runner.processor, &Find("hero"));
  const auto offer = [&](const std::string& line, const char* entry) {
    factory.SetCurrentExpression(ExpressionGroup::Action, 0, parser, runner.Line(line));
    std::vector<std::string> names;
    for (const auto& token : factory.CreateTokens(runner.Entry(entry))) names.push_back(token->Name());
    return names;
  };
  const char* property = "GetPropertyTokenDefinition";
  EXPECT_THAT(offer("this", property), ElementsAre("Script", "Rule of the hero"));
  EXPECT_THAT(offer("game first object:Coin", property), ElementsAre("Script", "Tags"));
  EXPECT_THAT(offer("game", property), ElementsAre("Rule of the game"));
  EXPECT_THAT(offer("game with_ID 'x'", property), IsEmpty());
  EXPECT_THAT(offer("1", property), IsEmpty());

  const std::string script = "this property:" + this->script->guid;
  EXPECT_THAT(offer(script, "GetParameterTokenDefinition"), ElementsAre("Number"));
  this->script->ParameterTypes()[0]->isReadOnly = true;
  EXPECT_THAT(offer(script, "SetParameterTokenDefinition"), IsEmpty());
  EXPECT_THAT(offer("this property:" + rule->guid, "GetParameterTokenDefinition"), IsEmpty());

  EXPECT_THAT(offer("this", "DestroyInstanceAction"), ElementsAre("destroy"));
  EXPECT_THAT(offer("game first object:Coin", "DestroyInstanceAction"), IsEmpty());
  EXPECT_THAT(offer("this", "AnyPropertyTokenDefinition"), IsEmpty());
}

}  // namespace
}  // namespace Kelbo
