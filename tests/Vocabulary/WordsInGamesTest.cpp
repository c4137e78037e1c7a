#include <gmock/gmock.h>

#include <fstream>
#include <set>
#include <sstream>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/GameControls.h"
#include "Builders/Voxel/VoxelLevelBuilder.h"
#include "Content/CustomSprite.h"
#include "Database/CurrentGame.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Paths.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Input/Input.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics2D/PhysicsWorld2D.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Text/Strings.h"
#include "Foundation/Device.h"
#include "Foundation/Events/Events.h"
#include "Main/StartRuntime.h"
#include "RuleSystem/Autocompleter.h"
#include "RuleSystem/EasingData.h"
#include "RuleSystem/TokenFactory.h"
#include "Runtime/BatchedLineRenderer.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/EffectsPool.h"
#include "Runtime/Game.h"
#include "Runtime/GameAudio.h"
#include "Runtime/GameController.h"
#include "Runtime/GameLibrary.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/PlayObjects.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/ScreenEffects.h"
#include "Runtime/Stage.h"
#include "Storage/GameData.h"
#include "Tables/EffectsLibrary.h"
#include "Tables/MaterialData.h"
#include "Vocabulary/PlainText.h"
#include "Vocabulary/PropertyTokens.h"
#include "tests/RuleSystem/RuleRunner.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// What players start their games from, with things from the library on its ground.
constexpr auto Meadow = "c2b1a0de-3f64-4d0e-8a41-5b7f10c4e107";

class MeadowGame {
 public:
  MeadowGame() {
    app.AddSystem<Engine::Input>(app);
    app.AddSystem<Engine::Renderer>(Engine::RendererOptions{.size = {320, 180}});
    app.AddSystem<Engine::Audio>(app, Engine::Audio::Output::None);
    app.AddSystem<Engine::PhysicsWorld>(app);
    app.AddSystem<Engine::PhysicsWorld2D>(app);
    app.AddSystem<Engine::NavigationWorld>();
    StartRuntime(app);
    rules = std::make_unique<RuleWriter>(app.assets);
    Vocabulary(app.assets)
        .Function({"cf7a3f2e-33a8-4a1a-9f5e-8b7a1f3f9d12", "Answer", "answer"},
                  [this](EvaluationContext& context, const RuleValue& value) {
                    answers[context.GetInstanceRule().GetRule().handlerName] += PlainText(value) + " ";
                  })
        .Prefix(Precedence::Min);
    Vocabulary(app.assets)
        .Function({"cf7a3f2e-33a8-4a1a-9f5e-8b7a1f3f9d13", "Notice", "notice"},
                  [this](const std::string& what) { return Notice(what); })
        .Prefix();
    app.assets.Get<VoidEvent>("Pause")->AddListener(library, [this] { ++_pauses; });
    library.Initialize();
    app.assets.Get<CustomSpriteLibrary>()->LoadLocalSprites(
        std::vector<CustomSpriteData>{
            {{},
             "hen",
             "",
             "Hen",
             "",
             4,
             {{{}, "walk", "Walk", true, 10, {0, 1, 2, 3}}, {{}, "sit", "Sit", false, 10, {3, 2}}}}},
        {});
    AddOwnValue<NumberParameterType>("speed");
    AddOwnValue<AniNumberParameterType>("glow");
    app.scenes.Declare("Play", [this](Engine::Scene& scene) {
      play = PlayObjects::Add(scene);
      play.AddLevelBuilder(scene.Create("Level").AddComponent<VoxelLevelEditor::VoxelLevelBuilder>());
    });
    app.scenes.Load("Play").Detach();
    app.RunFrame();
    OpenMeadow();
  }

  // Each page runs in a new play as the rule of a crate: once, with the usual last line.
  // Meanwhile somebody touches the screen, or what stands on it.
  void Play(const std::vector<std::string>& pages, float seconds, const std::string& touches = "",
            const char* lastLine = "wait 1000") {
    answers.clear();
    _pauses = 0;
    Vibrations().clear();
    for (auto* sound : play.controller->gameAudio->Object().AllInChildren<Engine::AudioSource>())
      sound->clip = nullptr;
    std::vector<std::shared_ptr<Rule>> added;
    for (const std::string& page : pages) {
      const auto& rule = added.emplace_back(rules->NewRule(Filled(page) + lastLine));
      rule->handlerName = page;
      rules->AddCallable(*rule, "two", "return 2");
      for (const auto& value : _ownValues) rule->PushParameterType(value);
      library.AddCustomRuntime(rule);
      things.at("Crate")->AddProperty(rule);
    }
    // As the maker left it.
    play.rooms->CurrentWorld()->ReplaceInstances(_placed);
    play.controller->Play();
    for (int i = 0; i < 20 && !play.controller->IsRunning(); ++i) app.RunFrame(frameSeconds);
    Engine::ScriptedInput player(app.System<Engine::Input>());
    player.Play(WithPlaces(touches));
    app.RunFrames(int(seconds / frameSeconds), frameSeconds);
    player.Up(1).Finish();
    Look();
    play.controller->Stop();
    for (const auto& rule : added) things.at("Crate")->RemoveProperty(*rule);
  }

  // Pages name kinds and effects as their assets are named.
  std::string Filled(const std::string& page) const {
    std::string text;
    std::istringstream lines(page);
    for (std::string line; std::getline(lines, line); text += "\n") {
      std::istringstream words(line);
      for (std::string word; words >> word; text += word + " ") {
        const size_t colon = word.find(':');
        const std::string kind = word.substr(0, colon), name = word.substr(colon + 1);
        if (kind == "property" || kind == "any_property")
          word = kind + ":" + (name == quietRule ? name : app.assets.Get<Property>(name)->guid);
        if (kind == "setting" || kind == "change_setting") word = kind + ":" + SettingGuid(name);
        if (kind == "screen_effect") word = kind + ":" + app.assets.Get<ScreenEffectAsset>(name)->guid;
        // The meadow may have things with these names.
        if (kind == "object" && things.contains(name))
          word = kind + ":" + things.at(name)->guid;
        else if (kind == "object")
          if (const auto entity =
                  library.entities.First([&](const Entity& e) { return e.entityName == name; }))
            word = kind + ":" + entity->guid;
        if (kind == "material") word = kind + ":" + app.assets.Get<MaterialData>(name)->guid;
        if (kind == "world") word = kind + ":" + play.rooms->CurrentWorld()->Guid();
        if (kind == "ease") word = kind + ":" + app.assets.Get<EasingData>(name)->guid;
        if (kind == "effect") word = kind + ":" + app.assets.Get<EffectAsset>(name)->guid;
      }
    }
    return text;
  }

  static constexpr float frameSeconds = 1 / 30.0f;
  static constexpr const char* quietRule = "Grow";  // of the box
  Engine::TemporaryFolder folder;
  mutable Engine::App app{{.dataFolder = folder.path}};
  RuntimeLibrary& library = *app.assets.Get<RuntimeLibrary>();
  std::unique_ptr<RuleWriter> rules;
  PlayObjects play;
  std::map<std::string, std::shared_ptr<Entity>> things;
  std::map<std::string, std::string> answers;  // by page
  std::string seen;                            // how the last play ended, and what was said

 private:
  std::vector<InstanceDescriptor> _placed;
  std::vector<std::shared_ptr<ParameterType>> _ownValues;  // of each rule

  int _pauses = 0;

  static std::vector<int>& Vibrations() {
    return dynamic_cast<RecordingDevice&>(Device::Get()).hapticEffects;
  }

  // What the player sees, hears or feels now, and no word can ask for.
  std::string Notice(const std::string& what) const {
    std::ostringstream text;
    const GameController& controller = *play.controller;
    if (what == "pauses") text << _pauses;
    if (what == "vibrations")
      for (const int effect : Vibrations()) text << effect << ";";
    if (what == "sounds")
      for (const auto* sound : controller.gameAudio->Object().AllInChildren<Engine::AudioSource>())
        if (sound->clip)
          text << sound->clip->name << " pitch " << sound->pitch << " volume " << sound->volume;
    if (what == "effects")
      for (const auto* effect : controller.effectsPool->Object().Children())
        if (effect->IsActive() && effect != controller.effectsPool->poolParent.Get())
          text << "height " << effect->transform.Position().y << " turn "
               << std::round(effect->transform.Euler().y) << " size " << effect->transform.LocalScale().x;
    if (what == "screen") text << app.scenes.FindAll<ScreenEffect>().size();
    if (what == "lines")
      for (const auto* line : controller.batchedLineRenderer->Object().AllInChildren<Engine::LineRenderer>())
        if (line->IsLive()) text << line->startColor.ToHtmlWithAlpha() << " " << line->startWidth;
    return text.str();
  }

  template <class T>
  void AddOwnValue(const char* guid) {
    const auto type = std::make_shared<T>();
    type->guid = guid;
    type->isPerInstance = true;
    library.AddCustomRuntime(type);
    _ownValues.push_back(type);
  }

  // "Property.Name_of_the_setting"
  std::string SettingGuid(const std::string& name) const {
    const size_t dot = name.find('.');
    std::string title = name.substr(dot + 1);
    std::ranges::replace(title, '_', ' ');
    for (const auto& type : app.assets.Get<Property>(name.substr(0, dot))->ParameterTypes())
      if (type->displayName == title) return type->guid;
    throw Engine::MissingKeyError(name);
  }

  std::string WithPlaces(std::string touches) const {
    for (const auto& instance : play.controller->GetGame().GetStage()->Instances()) {
      const std::string name = " " + instance->GetEntity().entityName;
      const size_t at = touches.find(name);
      if (at == std::string::npos) continue;
      const auto place = Engine::RectTransform::Of(instance->Object())->ScreenCenter();
      touches.replace(at, name.size(), " " + std::to_string(place.x) + " " + std::to_string(place.y));
    }
    return touches;
  }

  void Look() {
    constexpr const char* results[] = {"", "Won ", "Lost ", "Ended "};
    seen = results[size_t(play.controller->GetResult())];
    for (auto* bubble : app.scenes.FindAll<Dialogue>()) seen += "says " + bubble->text->Text() + " ";
  }

  void OpenMeadow() {
    const auto games = app.assets.Get<GameLibrary>();
    games->folder = Engine::Paths::DataFolder() + "/TemplateLibrary";
    app.assets.Get<CurrentGame>()->SetGameData(games->GetGameData(Meadow), {});
    GameDataProcessor::ProcessGameData(*games->GetGameDataStore(Meadow), library, *play.rooms,
                                       *app.assets.Get<CurrentGame>());
    std::vector<InstanceDescriptor> placed = play.rooms->CurrentWorld()->GetAllInstances();
    const struct {
      const char* name;
      const char* prototype;
      std::vector<const char*> more;
      std::vector<Vector3> places;
    } table[] = {{"Crate", "Crate", {}, {{3.5f, 0, 3.5f}}},
                 {"Hen", "Painting", {}, {{-1.5f, 0, 5.5f}}},
                 {"Banner", "Screen painting", {}, {}},
                 {"Box", "Crate", {"Tags"}, {{-3.5f, 0, 3.5f}}},
                 {"Coin", "Coin", {}, {{5.5f, 0, 0.5f}, {5.5f, 0, 2.5f}, {5.5f, 0, 6.5f}}},
                 {"Bob", "Friend", {"Controllable", "Navigation"}, {{-3.5f, 0, -3.5f}}},
                 {"Ann", "Friend", {}, {{-3.5f, 0, -5.5f}}},
                 {"Lift", "Scenery", {"Movable"}, {{-5.5f, 0, 0.5f}}},
                 {"Comet", "Crate", {"TrailRenderer"}, {}},
                 {"Sign", "Sign", {}, {}},
                 {"Sheep", "Scenery", {"Wander"}, {}},
                 {"Snail", "Scenery", {"Wander"}, {}}};
    for (const auto& each : table) {
      const auto entity = app.assets.Get<Entity>(each.prototype)->Clone(each.name);
      entity->guid = each.name;
      for (const char* kind : each.more)
        if (const auto property = app.assets.Get<Property>(kind); !entity->HasProperty(*property))
          entity->AddProperty(property);
      library.entities.AddEntity(entity);
      entity->ValidateParameterValues();
      things[each.name] = entity;
      for (const Vector3& place : each.places) {
        const std::string guid = each.name + std::to_string(placed.size());
        placed.push_back(
            InstanceDescriptor({guid, entity->guid, each.name, place, {}, Vector3::One, true}, {}));
      }
    }
    _placed = std::move(placed);
    EntitySettings::Apply({{"Tags.tags", "red"}}, *things["Box"]);
    EntitySettings::Apply({{"Wander.style", "Stationary"}}, *things["Snail"]);
    const auto rule = rules->NewRule("this set_size 2");
    rule->guid = quietRule;
    library.AddCustomRuntime(rule);
    things["Box"]->AddProperty(rule);
  }
};

struct Promise {
  std::string page, answers, touches;
  bool isAlone = false;
};

// What the file beside this one says.
std::vector<Promise> ReadPromises() {
  std::ifstream file("tests/Vocabulary/words.txt");
  std::vector<Promise> promises;
  Promise next;
  for (std::string line; std::getline(file, line);) {
    if (line.empty() || line.starts_with("//")) continue;
    if (line == "alone") {
      next.isAlone = true;
    } else if (constexpr std::string_view player = "player "; line.starts_with(player)) {
      next.touches += line.substr(player.size()) + "\n";
    } else {
      const size_t end = line.find("=>");
      next.page += line.substr(0, end) + "\n";
      if (end == std::string::npos) continue;
      next.answers = Engine::Trim(line.substr(end + 2));
      promises.push_back(std::exchange(next, {.isAlone = next.isAlone}));
    }
  }
  EXPECT_EQ(next.page, "") << "This has no \"=>\".";
  return promises;
}

// What the compiler makes of blocks.
const std::set<std::string> untried = {"jump", "jump if false", "block start", "block end"};

// Everything that a page says, by the texts that players read.
void AddWords(const std::string& page, std::set<std::string>& used) {
  std::istringstream words(page);
  for (std::string word; words >> word;) {
    word = word.substr(0, word.find(':'));
    std::ranges::replace(word, '_', ' ');
    used.insert(word);
  }
}

TEST(WordsInGamesTest, EveryOfferedWordIsTriedInAGame) {
  MeadowGame game;
  // Written without their names.
  std::set<std::string> used = {"number",   "true or false", "text",   "name",
                                "variable", "line",          "return", "report"};
  for (const Promise& promise : ReadPromises()) AddWords(promise.page, used);
  std::set<std::string> all, offered;
  for (const auto& entry : game.library.GetRuntimes<TokenDefinition>()) {
    all.insert(entry->displayName);
    if (!entry->IsHidden()) offered.insert(entry->displayName);
  }
  for (const std::string& word : all)
    if (!untried.contains(word)) {
      EXPECT_EQ(used.contains(word), offered.contains(word))
          << "\"" << word << "\" needs a program in words.txt, or a place where makers find it.";
    }
}

TEST(WordsInGamesTest, DoWhatTheySay) {
  MeadowGame game;
  const std::vector<Promise> promises = ReadPromises();
  std::vector<std::string> together;
  for (const Promise& promise : promises)
    if (!promise.isAlone) together.push_back(promise.page);
  game.Play(together, 1);
  for (const Promise& promise : promises) {
    if (promise.isAlone) game.Play({promise.page}, 2.7f, promise.touches);
    const std::string seen = promise.isAlone ? game.seen : "";
    EXPECT_EQ(Engine::Trim(game.answers[promise.page] + seen), promise.answers) << promise.page;
  }
  EXPECT_GT(promises.size(), 250u);
}

// The editor marks a line in which no word acts. What stands behind "answer" is only looked for, but for
// these.
TEST(WordsInGamesTest, WordsThatOnlyLookForSomethingMakeNoLine) {
  MeadowGame game;
  const std::set<std::string> actAsWell = {"without", "two", "stop page with"};
  for (const Promise& promise : ReadPromises()) {
    const auto rule = game.rules->NewRule(game.Filled(promise.page));
    for (const LineSegment* line : rule->Functions()[0]->GetResults()) {
      const Tokens& words = line->expression.tokens;
      const bool isAnswer = words.front()->Name() == "answer";
      const bool isValueForLater = words.front()->Name() == "number";
      std::string text;
      bool acts = false, shouldAct = !isAnswer && !isValueForLater;
      for (const auto& word : std::span(words).subspan(isAnswer)) {
        text += word->Name() + " ";
        acts |= word->Definition().Acts();
        shouldAct |= actAsWell.contains(word->Name());
      }
      EXPECT_EQ(acts, shouldAct) << text;
    }
  }
}

TEST(WordsInGamesTest, WhoDestroysItselfHearsOfItOnceAndDoesNothingTwice) {
  MeadowGame game;
  const std::string ask = "set word 'gone'\nif this was_destroyed\nanswer word\nend\n";
  const std::string isTime = "( ( game time ) > 0.2 )", ifTime = "if " + isTime + "\n";
  const std::string end = ifTime + "answer 'goes'\nthis destroy\nend\n";
  const struct {
    std::vector<std::string> pages;
    const char* answers;
  } cases[] = {
      {{ask + end}, "goes gone "},
      {{end + ask}, "goes gone "},
      {{ask, end}, "gone goes "},
      {{end, ask}, "goes gone "},
      // What stands before the question, around it or after it has had its turn.
      {{ifTime + "answer 'around'\n" + ask + "answer 'after'\nend\n" + end}, "around after goes gone "},
      {{"set a game create_at vector:2,0,2 object:Coin\nif this was_destroyed\n"
        "answer game number_of object:Coin\nend\nthis destroy\n"},
       "4 "},
      {{"if ( this was_destroyed ) or " + isTime + "\nanswer 'either'\nend\n" + end}, "either goes "},
      {{"if ( this was_destroyed ) and false\nanswer 'never'\nelse\n" + ifTime + "answer 'else'\nend\nend\n" +
        end},
       "else goes "},
      {{"if not ( this was_destroyed )\nset a 1\nelse\nanswer 'gone'\nend\n" + end}, "goes gone "},
      {{"if ( this was_destroyed ) = true\nanswer 'gone'\nend\n" + end}, "goes gone "},
      // Variables are as they were at the question.
      {{ask + "set word 'later'\n" + end}, "goes gone "},
      {{"while true\nif this was_destroyed\nanswer 'gone'\nleave_loop\nend\nleave_loop\nend\n" + end},
       "goes gone "},
      {{"set i 0\nwhile i < 2\nset i i + 1\nif this was_destroyed\nanswer i\nend\nthis destroy\nend\n"},
       "2 "}};
  for (const auto& each : cases) {
    game.Play(each.pages, 0.5f, "", "");
    std::string answers;
    for (const std::string& page : each.pages) answers += game.answers[page];
    EXPECT_EQ(answers, each.answers) << each.pages[0];
  }
}

TEST(WordsInGamesTest, WhoIsDestroyedAfterItsTurnHearsOfItAndCountsNoEventTwice) {
  MeadowGame game;
  const auto bomb =
      game.rules->NewRule(game.Filled("if this has_started\nsend_event event:boom\nend\n"
                                      "if on_event event:boom\n( game first object:Crate ) destroy\nend"));
  game.library.AddCustomRuntime(bomb);
  game.things.at("Box")->AddProperty(bomb);
  const std::string page =
      "if on_event event:boom\nanswer 'hit'\nend\nif this was_destroyed\nanswer 'gone'\nend\n";
  game.Play({page}, 0.5f, "", "");
  EXPECT_EQ(game.answers[page], "hit gone ");
}

TEST(WordsInGamesTest, TheEditorOffersToAskForProperties) {
  MeadowGame game;
  TokenDefinitions entries;
  for (const auto& entry : game.library.GetRuntimes<TokenDefinition>()) entries.push_back(entry.get());
  const auto parser = std::make_shared<Parser>(entries);
  const auto rule = game.rules->NewRule("1");
  TokenFactory factory(rule, dynamic_cast<const RuleProcessor&>(*game.library.ruleProcessor), {});
  factory.SelectPage(0);
  const auto offer = [&](const std::string& words) {
    std::set<std::string> names;
    for (const auto& word : Autocompleter(parser, factory)
                                .GenerateAutocomplete(game.rules->Line(words), Autocompleter::Goal::Condition,
                                                      rule->Functions()[0]->segments.list[0].get()))
      names.insert(word->Name());
    return names;
  };
  EXPECT_THAT(offer("this"), testing::IsSupersetOf({"has", "get"}));
  EXPECT_THAT(offer("this has"), testing::Contains("Health"));
  EXPECT_THAT(offer("this get"), testing::Contains("Health"));

  // What abilities remember for themselves is not the maker's to change.
  const std::string changeName = "SetParameterTokenDefinition";
  const TokenDefinition& change = game.rules->Entry(changeName);
  size_t offered = 0;
  for (const auto& kind : game.library.GetRuntimes<Property>()) {
    factory.SetCurrentExpression(ExpressionGroup::Action, 0, *parser,
                                 game.rules->Line("this property:" + kind->guid));
    for (const auto& word : factory.CreateTokens(change)) {
      ++offered;
      EXPECT_FALSE(ChangedSetting(dynamic_cast<const Token&>(*word))->IsHidden()) << word->Name();
    }
  }
  EXPECT_GT(offered, 100u);
}

}  // namespace
}  // namespace Kelbo
