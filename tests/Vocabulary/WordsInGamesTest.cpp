#include <gmock/gmock.h>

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
        .Function({"cf7a3f2e-33a8-4a1a-9f5e-8b7a1f3f9d12", "Answer", "answer", ""},
                  [this](EvaluationContext& context, const RuleValue& value) {
                    answers[context.GetInstanceRule().GetRule().handlerName] += PlainText(value) + " ";
                  })
        .Prefix(Precedence::Min);
    Vocabulary(app.assets)
        .Function({"cf7a3f2e-33a8-4a1a-9f5e-8b7a1f3f9d13", "Notice", "notice", ""},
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
                 {"Lift", "Scenery", {"Movable"}, {{-5.5f, 0, 0.5f}}}};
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
    const auto rule = rules->NewRule("this set_size 2");
    rule->guid = quietRule;
    library.AddCustomRuntime(rule);
    things["Box"]->AddProperty(rule);
  }
};

struct Promise {
  std::string page;
  std::string answers;
  std::string touches = {};
};

// Those in one table change nothing for each other, so all run in one play.
const std::vector<Promise> together = {
    {"answer 2 + 3", "5 "},
    {"answer 5 - 3", "2 "},
    {"answer 2 * vector:1,2,3", "(2.00, 4.00, 6.00) "},
    {"answer 7 / 2", "3.5 "},
    {"answer 2 ^ 10", "1024 "},
    {"answer 1 = 1", "True "},
    {"answer 'a' ≠ 'A'", "True "},
    {"answer 2 < 3", "True "},
    {"answer 3 ≤ 3", "True "},
    {"answer 3 > 3", "False "},
    {"answer 3 ≥ 3", "True "},
    {"answer true and false", "False "},
    {"answer true or false", "True "},
    {"answer not true", "False "},
    {"answer abs -3", "3 "},
    {"answer cos 60", "0.5 "},
    {"answer sin 30", "0.5 "},
    {"answer tan 45", "1 "},
    {"answer round 2.5", "2 "},
    {"answer round_vector vector:1.5,2.5,-1.2", "(2.00, 2.00, -1.00) "},
    {"answer square_root 16", "4 "},
    {"answer 5 clamp 1 3", "3 "},
    {"answer vector:5,0,9 clamp_vector 1 3", "(3.00, 1.00, 3.00) "},
    {"answer 5 inverse_lerp 0 10", "0.5 "},
    {"answer 15 inverse_lerp_unclamped 0 10", "1.5 "},
    {"answer 2 lerp 10 20", "20 "},
    {"answer 2 lerp_unclamped 10 20", "30 "},
    {"answer 0.5 lerp_vector vector:0,0,0 vector:2,4,6", "(1.00, 2.00, 3.00) "},
    {"answer 5.5 number_to_text", "5.5 "},
    {"answer vector:1,2,3 vector_to_text", "(1.00, 2.00, 3.00) "},
    {"answer vector:255,0,0 to_color RGB", "(255.00, 0.00, 0.00) "},
    {"answer vector:120,100,100 to_HSV_color RGB", "(0.00, 255.00, 0.00) "},
    {"answer math delta_angle 350 10", "20 "},
    {"answer math make_vector 1 2 3", "(1.00, 2.00, 3.00) "},
    {"answer math max 3 7", "7 "},
    {"answer math min 3 7", "3 "},
    {"answer math remap 5 0 10 100 200", "150 "},
    {"answer math remap_unclamped 50 0 10 100 200", "600 "},
    {"answer math repeat 7 3", "1 "},
    {"answer math sign -4", "-1 "},
    {"answer math smooth 0.5", "0.5 "},
    {"set m math random_point_in_sphere magnitude\nanswer m ≤ 1\nanswer m > 0", "True True "},
    {"answer 'hello' contains 'ell'\nanswer 'hello' contains 'le'", "True False "},
    {"answer 'hello' starts_with 'he'\nanswer 'hello' starts_with 'ell'", "True False "},
    {"answer 'hello' ends_with 'lo'\nanswer 'hello' ends_with 'ell'", "True False "},
    {"answer 'hello' index_of 'l'", "2 "},
    {"answer 'hello' length", "5 "},
    {"answer 'hello' replace 'l' 'L'", "heLLo "},
    {"answer 'hello' substring 1 3", "ell "},
    {"answer 'go' to_event", "go "},
    {"answer '(1,2,3)' to_vector", "(1.00, 2.00, 3.00) "},
    {"answer '42' to_number", "42 "},
    {"answer 'red' to_tag", "red "},
    {"answer true to_0_or_1", "1 "},
    {"answer to_text 100000000", "100000000 "},
    {"answer to_text color:#ff0000 RGB", "(255.00, 0.00, 0.00) "},
    {"answer to_text this", "Crate "},
    {"answer to_text 'a,b' split_at ','", "a, b "},
    {"answer vector:1,2,3 multiply_components vector:2,2,2", "(2.00, 4.00, 6.00) "},
    {"answer vector:3,4,0 magnitude", "5 "},
    {"answer vector:3,4,0 normalized", "(0.60, 0.80, 0.00) "},
    {"answer vector:0,1,1 pitch", "-45 "},
    {"answer vector:0,0,1 yaw", "90 "},
    {"answer vector:1,2,3 element", "1 "},
    {"answer vector:1,2,3 set_element 9", "(9.00, 2.00, 3.00) "},
    {"answer ( 'a,b,c' split_at ',' ) item 1", "b "},
    {"answer ( 'a,b,c' split_at ',' ) size", "3 "},
    {"set a 'a,b' split_at ','\nset b a clone\nb add_text 'c'\nanswer a size\nanswer b size", "2 3 "},
    {"answer ( 'a,b' split_at ',' ) join ( 'c' split_at ',' ) to_text_with '-'", "a-b-c "},
    {"answer ( 'a,b,c' split_at ',' ) position_of 'b'", "1 "},
    {"answer new_text_list size", "0 "},
    {"answer tags:red join_tags tags:blue", "blue,red "},
    {"answer tags:red set_tag 'blue' true", "blue,red "},
    {"answer color:#ff8000 alpha", "255 "},
    {"answer color:#ff8000 HSV", "(30.12, 100.00, 100.00) "},
    {"answer color:#ff8000 set_alpha 100 alpha", "100 "},
    {"answer block_type:2", "2 "},
    {"answer nothing is_valid", "False "},
    {"answer game first object:Coin", "Coin "},
    {"answer game all object:Coin", "Coin, Coin, Coin "},
    {"answer game number_of object:Coin", "3 "},
    {"answer game all_with_tags tags:red", "Box "},
    {"answer game stands_at object:Crate ( this position )", "True "},
    {"answer game stands_at object:Crate vector:0,9,0", "False "},
    {"answer ( game all object:Coin ) nearest_to vector:5,0,7 position", "(5.50, 0.00, 6.50) "},
    {"answer ( game all object:Coin ) furthest_from vector:5,0,7 position", "(5.50, 0.00, 0.50) "},
    {"answer ( game all object:Coin ) any_of_them", "Coin "},
    {"answer ( game all object:Coin ) instance 1 position", "(5.50, 0.00, 2.50) "},
    {"answer ( game all object:Coin ) where_enabled_is true count", "3 "},
    {"answer ( game all object:Coin ) where_enabled_is false count", "0 "},
    {"answer ( game all object:Coin ) without ( game first object:Coin ) count", "2 "},
    {"answer game order_of ( ( game all object:Coin ) instance 2 )", "2 "},
    {"answer round_vector this position", "(4.00, 0.00, 4.00) "},
    {"answer round_vector this own_position", "(4.00, 0.00, 4.00) "},
    {"answer this rotation", "0 "},
    {"answer this all_rotations", "(0.00, 0.00, 0.00) "},
    {"answer this own_rotation", "(0.00, 0.00, 0.00) "},
    {"answer this scale", "1 "},
    {"answer this all_scales", "(1.00, 1.00, 1.00) "},
    {"answer this forward", "(0.00, 0.00, 1.00) "},
    {"answer this right", "(1.00, 0.00, 0.00) "},
    {"answer this up", "(0.00, 1.00, 0.00) "},
    {"answer round ( ( this centre ) * vector:0,10,0 )", "5 "},
    {"answer round_vector ( this to_world_position vector:0,1,0 )", "(4.00, 1.00, 4.00) "},
    {"answer round_vector ( this to_own_position vector:0,0,0 )", "(-4.00, 0.00, -4.00) "},
    {"answer this is_enabled", "True "},
    {"answer this has_started", "True "},
    {"answer this has_started_or_was_enabled\nwait 0.1\nanswer this has_started_or_was_enabled",
     "True False "},
    {"answer this was_enabled", "False "},
    {"answer this was_destroyed", "False "},
    {"answer this parent is_valid", "False "},
    {"answer this entity", "Crate "},
    {"answer this has_tags tags:red", "False "},
    {"answer game first object:Box has_tags tags:red", "True "},
    {"answer this has any_property:Pushable", "True "},
    {"answer this has any_property:Health", "False "},
    {"answer ( this get any_property:Pushable velocity magnitude ) < 1", "True "},
    {"answer ( this property:Pushable velocity magnitude ) < 1", "True "},
    {"answer game time_speed", "1 "},
    {"answer game has_checkpoint", "False "},
    {"answer game has_loaded_checkpoint", "False "},
    {"answer ( game frame_time ) > 0", "True "},
    {"set n game random_number 1 6\nanswer n ≤ 6\nanswer n < 1", "True False "},
    {"answer game random_whole_number 3 3", "3 "},
    {"set m game random_direction magnitude\nanswer m < 1.001\nanswer m > 0", "True True "},
    {"answer game has_world_at vector:0,0,0", "True "},
    {"answer game has_world_at vector:40,40,0", "False "},
    {"answer game world_at vector:0,0,0 = ( game world_at vector:0,0,0 )", "True "},
    {"answer game block_at vector:0.5,9,0.5", "0 "},
    {"answer game screen 0 screen_is_shown", "True "},
    {"answer game screen 0 screen_opacity", "1 "},
    {"answer game screen 0 screen_offset", "(0.00, 0.00, 0.00) "},
    {"answer game screen 0 screen_rotation", "0 "},
    {"answer game screen 0 screen_scale", "(1.00, 1.00, 1.00) "},
    {"answer ( game world_to_screen ( this position ) magnitude ) > 0", "True "},
    {"answer game ray vector:0,0,0 vector:0,0,5 ray_start", "(0.00, 0.00, 0.00) "},
    {"answer game ray vector:0,0,0 vector:0,0,5 ray_end", "(0.00, 0.00, 5.00) "},
    {"answer game ray vector:0,5,0 vector:0,-5,0 at_height 2", "(0.00, 2.00, 0.00) "},
    {"answer ( game ray_from_screen vector:160,90,0 ray_start magnitude ) > 0", "True "},
    {"answer ( game ray vector:2.5,5,2.5 vector:2.5,-5,2.5 ) hit_ground hit_position", "(2.50, 0.00, 2.50) "},
    {"answer ( game ray vector:0,5,0 vector:0,-5,0 ) hit_ground hit_position", "(0.00, 0.00, 0.00) "},
    {"answer ( game ray vector:2.5,5,2.5 vector:2.5,-5,2.5 ) hit_ground hit_direction",
     "(0.00, 1.00, 0.00) "},
    {"answer ( game ray vector:3.5,5,3.5 vector:3.5,0.5,3.5 ) hit hit_instance", "Crate "},
    {"answer ( game ray vector:3.5,5,3.5 vector:3.5,0.5,3.5 ) hit_tag tags:red has_hit", "False "},
    {"answer ( game ray vector:3.5,5,3.5 vector:3.5,0.5,3.5 ) all_hits size", "1 "},
    {"answer ( game ray vector:3.5,5,3.5 vector:3.5,0.5,3.5 ) all_hits_of_tag tags:red size", "0 "},
    {"answer ( game ray vector:-3.5,5,3.5 vector:-3.5,0.5,3.5 ) hit_tag tags:red hit_instance", "Box "},
    {"answer ( game ray vector:-9,0.5,3.5 vector:5,0.5,3.5 ) all_hits_of_tag tags:red size", "1 "},
    {"answer this property:Collisions covers_point vector:3.5,0.5,3.5", "True "},
    {"answer this property:Collisions covers_point vector:0,50,0", "False "},
    {"answer this property:Collisions is_touching object:Hero", "False "},
    {"answer this property:Collisions is_touching_tag tags:red", "False "},
    {"answer this property:Collisions has_touched object:Hero", "False "},
    {"answer this property:Collisions has_touched_tag tags:red", "False "},
    {"answer this property:Collisions touched object:Hero is_valid", "False "},
    {"answer this property:Collisions touched_tag tags:red is_valid", "False "},
    {"answer this property:Collisions has_left object:Hero", "False "},
    {"answer this property:Collisions has_left_tag tags:red", "False "},
    {"answer input game_button:0 is_held", "False "},
    {"answer input game_button:0 was_just_pressed", "False "},
    {"answer input game_button:0 was_just_let_go", "False "},
    {"answer input touch:1 happens", "False "},
    {"answer input touch:1 touched_thing is_valid", "False "},
    {"set l 'a,b,c' split_at ','\nl remove_item 0\nanswer l to_text_with '-'", "b-c "},
    {"set l 'a,b,c' split_at ','\nl add_text 'd'\nanswer l to_text_with '-'", "a-b-c-d "},
    {"set l 'a,b,c' split_at ','\nl insert_text 1 'd'\nanswer l to_text_with '-'", "a-d-b-c "},
    {"set l 'a,b,c' split_at ','\nl set_text 1 'd'\nanswer l to_text_with '-'", "a-d-c "},
    {"3\nanswer call:two + #0", "5 "},
    {"set h ( game first object:Hen ) property:SkinSprite\nh change_setting:SkinSprite.Picture 'Hen'\nset p "
     "h "
     "animation_player\nh play_animation:_guid=walk\np set_animation_time 0.5\nanswer p animation_time\nh "
     "play_animation_named 'Sit'\nanswer p animation_time",
     "0.5 0 "},
    {"set h ( game create_at vector:0,0,0 object:Banner ) property:UISprite\nh "
     "change_setting:UISprite.Picture 'Hen'\nset p h screen_animation_player\nh "
     "play_screen_animation:_guid=walk\np set_animation_time 0.5\nanswer p animation_time\nh "
     "play_screen_animation_named 'Sit'\nanswer p animation_time",
     "0.5 0 "},
    {"if 1 = 1\nanswer 'yes'\nend", "yes "},
    {"while true\nanswer 'in'\nleave_loop\nend\nanswer 'out'", "in out "},
    {"true stop_page\nanswer 'never'", ""},
    {"while 1 = 1\nanswer 'before'\nwait 1000\nreturn_nothing\nend", "before "},
    {"wait 0.5\nanswer round ( ( game time ) * 10 )", "5 "},
    {"wait_a_frame\nanswer this has_started", "False "},
    {"answer true once", "True "},
    {"set n 0\n"
     "while n < 5\n"
     "answer ( n > 1 ) changed\n"
     "set n n + 1\n"
     "end",
     "False False True False False "},
    {"set n 0\n"
     "while n < 4\n"
     "set c color:#ff0000\n"
     "if n > 0\n"
     "set c color:#00ff00\n"
     "end\n"
     "if n > 2\n"
     "set c c set_alpha 9\n"
     "end\n"
     "answer c changed\n"
     "set n n + 1\n"
     "end",
     "False True False True "},
    {"answer to_text world:here", "(0, 0) "},
    {"wait 0.5\nanswer round ( ( this time_since_start ) * 10 )", "5 "},
    {"send_event event:go\nwait_a_frame\nanswer on_event event:go\nwait 0.2\nanswer on_event event:go",
     "True False "},
    {"game save_value 'k' 7\nanswer game saved_value 'k'\ngame save_value 'k' 8\nanswer game saved_value 'k'",
     "7 8 "},
    {"game set_game_value 'a' ( ( game game_value 'a' ) + 1 )\nanswer game game_value 'a'", "1 "},
    {"game set_random_seed 'x'\nset a game random_number 0 1\ngame set_random_seed 'x'\nanswer a = ( game "
     "random_number 0 1 )",
     "True "},
    {"if 1 = 2\nanswer 'yes'\nelse\nanswer 'no'\nend", "no "},
    {"answer false stop_page_with true", "True "},
    {"true stop_page_with true\nanswer 'never'", ""},
    {"answer sound:Coin", "Coin "},
    {"answer ease:Linear evaluate_at 0.5", "0.5 "},
    {"answer this_world is_valid", "True "},
    {"answer camera is_valid", "True "},
    {"print 'hello'\nanswer 'said'", "said "},
    {"while ( game time ) < 0.9\nif game every 0.25\nanswer round ( ( game time ) * 4 "
     ")\nend\nwait_a_frame\nend",
     "1 2 3 "},
    {"answer input touch:9 touched_ground", ""},
    {"answer material:horizon/grass = material:horizon/grass", "True "},
    {"change_own_setting:speed 3\nanswer own_setting:speed", "3 "},
    {"own_setting:glow animate_to 10 1 ease:Linear then_wait 1\nanswer own_setting:glow is_animating\nanswer "
     "own_setting:glow final_value\nwait 0.5\nanswer round ( own_setting:glow value )\nanswer round ( ( "
     "own_setting:glow time_remaining ) * 2 )\nown_setting:glow stop_animation\nanswer own_setting:glow "
     "is_animating\nown_setting:glow stop_and_set 2\nanswer own_setting:glow value",
     "True 10 5 3 False 2 "},
    {"answer input touch:9 ray_from_touch ray_start", ""},
    {"answer round_vector ( game position_in_world world:here object:Lift )", "(-6.00, 0.00, 0.00) "},
};
const std::vector<Promise> alone = {
    {"answer 'start'\nwait 1\ngame restart", "start start start "},
    {"game save_checkpoint\nwait_a_frame\nanswer game has_loaded_checkpoint\nwait 1\ngame load_checkpoint",
     "False True True "},
    {"answer 'a'\nhold_all_pages 0.5\nanswer round ( ( game time ) * 10 )", "a 5 "},
    {"answer 'a'\nhold_all_pages_a_frame\nanswer 'b'", "a b "},
    {"set b game first object:Box\nanswer b property:Grow is_rule_enabled\nb property:Grow set_rule_enabled "
     "false\nanswer b property:Grow is_rule_enabled\nb set_size 1\nwait 0.2\nanswer b scale\nb property:Grow "
     "set_rule_enabled true\nwait "
     "0.2\nanswer b scale",
     "True False 1 2 "},
    {"this property:Collisions change_setting:Collisions.Can_be_walked_through true\nanswer this "
     "property:Collisions setting:Collisions.Can_be_walked_through",
     "True "},
    {"this move_to vector:3.5,2,3.5\nwhile not ( this property:Collisions has_touched_the_ground "
     ")\nwait_a_frame\nend\nanswer 'ground'",
     "ground "},
    {"set b game first object:Box\nb move_to vector:5.5,0,-5.5\nthis move_to vector:5.5,3,-5.5\nwhile not ( "
     "this property:Collisions touched object:Box is_valid )\nwait_a_frame\nend\nanswer this "
     "property:Collisions has_touched_anything",
     "True "},
    {"if ( game game_value 'a' ) = 0\ngame set_game_value 'a' 1\ngame go_to_world ( game world_at "
     "vector:0,0,0 "
     ") vector:2,0,2\nelse\nanswer round_vector ( game first object:Hero position )\nend",
     "(2.00, 0.00, 2.00) "},
    {"if ( game game_value 'a' ) = 0\ngame set_game_value 'a' 1\ngame go_to_world_at vector:0,0,0 "
     "vector:2,0,2\nelse\nanswer round_vector ( game first object:Hero position )\nend",
     "(2.00, 0.00, 2.00) "},
    {"if ( game game_value 'a' ) = 0\ngame set_game_value 'a' 1\n( game first object:Box ) destroy\ngame "
     "go_to_new_world ( game world_at vector:0,0,0 ) vector:2,0,2\nelse\nanswer game number_of "
     "object:Box\nend",
     "1 "},
    {"while not ( input touch:9 happens )\nwait_a_frame\nend\nanswer input touch:9 place_on_screen\nanswer "
     "input touch:9 movement_on_screen\nanswer input touch:9 ray_from_touch hit_ground has_hit\nanswer round "
     "( "
     "( input touch:9 touched_ground ) * vector:0,1,0 )",
     "(160.00, 60.00, 0.00) (0.00, 0.00, 0.00) True 0 ", "0.5 down 1 160 60"},
    {"set j game first object:Joystick\nanswer j property:UIJoystick is_touched\nwait 1\nanswer j "
     "property:UIJoystick is_touched",
     "False True ", "0.5 down 1 Joystick"},
    {"wait 1\nanswer game first object:Joystick property:UIJoystick direction", "(1.00, 0.00, 0.00) ",
     "0.5 key D 2"},
    {"set b game first object:Jump\nwhile not ( b property:UIButton button_was_pressed "
     ")\nwait_a_frame\nend\nanswer b property:UIButton button_is_held\nwhile not ( b property:UIButton "
     "button_was_tapped )\nwait_a_frame\nend\nanswer b property:UIButton button_is_held",
     "True False ", "0.5 down 1 Jump\n0.5 up 1"},
    {"game win", "Won "},
    {"game lose", "Lost "},
    {"game end_game", "Ended "},
    {"( game first object:Hero ) destroy", "Lost "},
    {"game screen 0 set_screen_shown false\nanswer game screen 0 screen_is_shown", "False "},
    {"game screen 0 set_screen_opacity 0.5\nanswer game screen 0 screen_opacity\ngame screen 0 "
     "set_screen_opacity 5\nanswer game screen 0 screen_opacity",
     "0.5 1 "},
    {"game screen 0 set_screen_offset vector:5,0,0\nanswer game screen 0 screen_offset",
     "(5.00, 0.00, 0.00) "},
    {"game screen 0 set_screen_rotation 30\nanswer round ( game screen 0 screen_rotation )", "30 "},
    {"game screen 0 set_screen_scale vector:2,2,1\nanswer game screen 0 screen_scale", "(2.00, 2.00, 1.00) "},
    {"game set_time_speed 2\nanswer game time_speed", "2 "},
    {"game save_checkpoint\nwait_a_frame\nanswer game has_checkpoint\ngame delete_checkpoint\nanswer game "
     "has_checkpoint",
     "True False "},
    {"game say 'Hello'\nwait_a_frame", "says Hello "},
    {"game say_for 'Hello' 9\nwait_a_frame", "says Hello "},
    {"while ( game time ) < 1\ngame say 'Hello'\ngame say ''\nwait_a_frame\nend", "says Hello "},
    {"set c game create_at vector:2,0,2 object:Coin\nanswer game number_of object:Coin\nc set_enabled "
     "false\nanswer c is_enabled",
     "4 False "},
    {"( game all object:Coin ) set_all_enabled false\nanswer ( game first object:Coin ) is_enabled",
     "False "},
    {"game set_block_at vector:2.5,0.5,2.5 1\nwait_a_frame\nanswer game block_at vector:2.5,0.5,2.5\ngame "
     "set_block_at vector:2.5,0.5,2.5 0\nwait_a_frame\nanswer game block_at vector:2.5,0.5,2.5",
     "1 0 "},
    {"this move_to vector:2,1,2\nanswer this position", "(2.00, 1.00, 2.00) "},
    {"this move_inside_to vector:2,1,2\nanswer this own_position", "(2.00, 1.00, 2.00) "},
    {"this turn_to 90\nanswer round ( this rotation )", "90 "},
    {"this turn_inside_to vector:0,90,0\nanswer round ( this rotation )", "90 "},
    {"this turn_to_angles vector:0,40,0\nanswer round ( this rotation )", "40 "},
    {"this set_sizes vector:1,3,1\nanswer this all_scales", "(1.00, 3.00, 1.00) "},
    {"this set_size 2\nanswer this scale", "2 "},
    {"while ( game time ) < 1\nthis set_size ( ( this scale ) - 0.1 )\nwait_a_frame\nend\nanswer ( this "
     "scale ) > 0",
     "True "},
    {"this property:Pushable push vector:5,0,0\nwait 0.5\nanswer ( ( this position ) * vector:1,0,0 ) > 4",
     "True "},
    {"this property:Pushable set_velocity vector:3,0,0\nwait 0.3\nanswer ( ( this position ) * vector:1,0,0 "
     ") > 4",
     "True "},
    {"while ( game time ) < 1\nthis property:Pushable push_a_little vector:30,0,0\nwait_a_frame\nend\nanswer "
     "( ( this position ) * vector:1,0,0 ) > 4",
     "True "},
    {"this property:Pushable spin vector:0,5,0\nwait 0.3\nanswer ( this rotation ) > 10", "True "},
    {"set l game first object:Lift\nwhile ( game time ) < 1\nl property:Movable move "
     "vector:1,0,0\nwait_a_frame\nend\nanswer ( ( l position ) * vector:1,0,0 ) > -5",
     "True "},
    {"set l game first object:Lift\nl property:Movable rotate vector:0,90,0\nwait_a_frame\nanswer round ( l "
     "rotation )",
     "90 "},
    {"set l game first object:Lift\nl property:Movable set_rotation vector:0,45,0\nanswer round ( l rotation "
     ")",
     "45 "},
    {"set l game first object:Lift\nl property:Movable look_at vector:9,0,0.5\nwait_a_frame\nanswer round ( "
     "l rotation )",
     "90 "},
    {"set b game first object:Bob\nwhile ( game time ) < 1\nb property:Controllable walk "
     "vector:2,0,0\nwait_a_frame\nend\nanswer ( ( b position ) * vector:1,0,0 ) > -2.5",
     "True "},
    {"set b game first object:Bob\nb property:Controllable turn_towards vector:9,0,-3.5\nwait 1\nanswer "
     "round ( b rotation )",
     "90 "},
    {"set b game first object:Bob\nb turn_to 90\nwait 1\nanswer round ( b rotation )", "90 "},
    {"set b game first object:Bob\nwait 0.5\nanswer b property:Controllable is_on_the_ground\nb "
     "property:Controllable jump_up 2\nwait 0.3\nanswer ( ( b position ) * vector:0,1,0 ) > 0.5",
     "True True "},
    {"set b game first object:Bob\nwait 0.5\nanswer b property:Navigation can_reach vector:0,0,-3\nb "
     "property:Navigation go_to vector:0,0,-3\nwait 2\nanswer ( ( b position ) * vector:1,0,0 ) > -1",
     "True True "},
    {"set h game first object:Hero\nthis move_to vector:0.5,2,0.5\nthis attach_to h\nwait 0.5\nh move_to "
     "vector:-2,0,-2\nwait 0.5\nanswer round_vector this position",
     "(-2.00, 2.00, -2.00) "},
    {"this move_to vector:3.5,9,3.5\nwait 0.2\nanswer this property:Collisions has_touched_anything\nanswer "
     "this property:Collisions has_touched_the_ground",
     "False False "},
    {"wait 0.5\nanswer game first object:Bob property:Navigation can_reach vector:500,0,500", "False "},
    {"debug pause\n"
     "answer notice 'pauses'",
     "1 "},
    {"vibration light\n"
     "vibration medium\n"
     "vibration heavy\n"
     "vibration soft\n"
     "vibration hard\n"
     "vibration success\n"
     "vibration mistake\n"
     "answer notice 'vibrations'",
     "6;1;0;4;3;16;17; "},
    {"game play sound:Coin at_pitch 2 at_volume 0.5\n"
     "wait_a_frame\n"
     "answer notice 'sounds'",
     "Coin pitch 2 volume 0.5 "},
    {"game show_effect_at vector:0,1,0 effect:sparkle turned_by vector:0,90,0 in_size 2\n"
     "answer notice 'effects'",
     "height 1 turn 90 size 2 "},
    {"answer notice 'screen'\n"
     "game show_screen_effect screen_effect:flash\n"
     "answer notice 'screen'",
     "0 1 "},
    {"game ray vector:0,0,0 vector:0,5,0 ray_color color:#ff0000 ray_width 0.2 draw\n"
     "wait_a_frame\n"
     "answer notice 'lines'",
     "#FF0000FF 0.2 "},
    {"game show_screen 1\n"
     "answer game screen 0 screen_is_shown\n"
     "answer game screen 1 screen_is_shown",
     "False True "},
    {"set b game first object:Bob\n"
     "wait 0.5\n"
     "b property:Controllable jump_up 1\n"
     "wait 0.25\n"
     "answer b property:Controllable is_on_the_ground\n"
     "b property:Controllable jump_up 1\n"
     "wait 0.25\n"
     "answer ( ( b position ) * vector:0,1,0 ) > 1.4",
     "False True "},
    {"while ( game time ) < 1\n"
     "this set_sizes ( ( this all_scales ) - vector:0.1,0.1,0.1 )\n"
     "wait_a_frame\n"
     "end\n"
     "answer this all_scales\n"
     "this set_sizes vector:-2,1,1\n"
     "answer this all_scales",
     "(0.01, 0.01, 0.01) (-2.00, 1.00, 1.00) "},
    {"set c this property:Collisions\n"
     "this move_to vector:3.5,3,3.5\n"
     "( game first object:Box ) move_to vector:3.5,0,3.5\n"
     "while not ( c has_touched object:Box )\n"
     "wait_a_frame\n"
     "end\n"
     "answer c has_touched_tag tags:red\n"
     "answer c touched_tag tags:red\n"
     "wait 0.1\n"
     "answer c has_touched object:Box\n"
     "answer c is_touching object:Box\n"
     "answer c is_touching_tag tags:red\n"
     "this move_to vector:3.5,9,3.5\n"
     "while not ( c has_left object:Box )\n"
     "wait_a_frame\n"
     "end\n"
     "answer c has_left_tag tags:red",
     "True Box False True True True "},
    {"set b game first object:Box\n"
     "wait 0.2\n"
     "b set_enabled false\n"
     "wait 0.2\n"
     "b set_enabled true\n"
     "answer b was_enabled\n"
     "wait 0.2\n"
     "answer b was_enabled\n"
     "b destroy\n"
     "answer b was_destroyed",
     "True False True "},
    {"this attach_to ( game first object:Box )\n"
     "answer this parent",
     "Box "},
    {"this turn_to_angles vector:0,40,0\n"
     "answer round_vector this all_rotations\n"
     "answer round_vector this own_rotation",
     "(0.00, 40.00, 0.00) (0.00, 40.00, 0.00) "},
    {"this property:Pushable set_velocity vector:3,0,0\n"
     "answer this get any_property:Pushable velocity",
     "(3.00, 0.00, 0.00) "},
    {"while not ( input game_button:0 was_just_pressed )\n"
     "wait_a_frame\n"
     "end\n"
     "wait 0.2\n"
     "answer input game_button:0 was_just_pressed\n"
     "answer input game_button:0 is_held\n"
     "while not ( input game_button:0 was_just_let_go )\n"
     "wait_a_frame\n"
     "end\n"
     "answer input game_button:0 is_held",
     "False True False ", "0.5 down 1 Jump\n0.5 up 1"},
    {"while not ( input touch:10 happens )\n"
     "wait_a_frame\n"
     "end\n"
     "answer ( ( input touch:10 movement_on_screen ) * vector:1,0,0 ) > 0",
     "True ", "0.5 drag 120 100 220 100"},
    {"wait 0.3\n"
     "set ground ( game ray_from_screen vector:200,100,0 ) hit_ground hit_position\n"
     "this move_to ground\n"
     "while not ( input touch:9 happens )\n"
     "wait_a_frame\n"
     "end\n"
     "answer input touch:9 touched_thing\n"
     "answer ( ground magnitude ) > 1\n"
     "answer ( ( ( input touch:9 touched_ground ) - ground ) magnitude ) < 0.5",
     "Crate True True ", "1 down 1 200 100"},
    {"while not ( input touch:9 happens )\n"
     "wait_a_frame\n"
     "end\n"
     "answer input touch:9 ray_from_touch hit_ground has_hit\n"
     "answer input touch:9 touched_ground",
     "False (0.00, 0.00, 0.00) ", "0.5 down 1 310 178"},
};

// What the compiler makes of blocks, and what only functions of older games have.
const std::set<std::string> untried = {"jump", "jump if false", "block start", "block end", "argument"};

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
  for (const auto* table : {&together, &alone})
    for (const Promise& promise : *table) AddWords(promise.page, used);
  for (const auto& entry : game.library.GetRuntimes<TokenDefinition>())
    if (!entry->IsHidden() && !untried.contains(entry->displayName)) {
      EXPECT_TRUE(used.contains(entry->displayName))
          << "\"" << entry->displayName << "\" needs a line in the tables above.";
    }
}

TEST(WordsInGamesTest, DoWhatTheySay) {
  MeadowGame game;
  std::vector<std::string> pages;
  for (const Promise& promise : together) pages.push_back(promise.page);
  game.Play(pages, 1);
  for (const Promise& promise : together)
    EXPECT_EQ(game.answers[promise.page], promise.answers) << promise.page;
  for (const Promise& promise : alone) {
    game.Play({promise.page}, 2.7f, promise.touches);
    EXPECT_EQ(game.answers[promise.page] + game.seen, promise.answers) << promise.page;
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
