#include <algorithm>
#include <cmath>
#include <limits>

#include "Database/CurrentGame.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Haptics.h"
#include "RuleSystem/RuleEventBus.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/EffectsPool.h"
#include "Runtime/Game.h"
#include "Runtime/GameAudio.h"
#include "Runtime/GameController.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RandomNumberGenerator.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/ScreenEffects.h"
#include "Runtime/ScriptableCheckpoint.h"
#include "Runtime/Stage.h"
#include "Runtime/UIContainer.h"
#include "Storage/GameValues.h"
#include "Tables/EffectsLibrary.h"
#include "Vocabulary/Receivers.h"
#include "Vocabulary/Vocabulary.h"

// The game as a whole: its run, clocks, worlds, screen and sounds. What is missing
// ends the page, so all is reached through references.
namespace Kelbo {
namespace {

using Engine::Ref;
using Engine::Vector3;

// Names are kept in any number, so they cannot be as long as texts.
void CheckName(const std::string& name) {
  if (name.size() > 1000) throw RuleLimitError("The name is too long.");
}

void RequestEndOfFrame(Vocabulary& words, const Word& word, EndOfFrameAction action) {
  words.Function(word, [action](Game& game) { Ref(game.Controller())->SetEndOfFrameAction(action); });
}

void EndGame(Vocabulary& words, const Word& word, Result result) {
  words.Function(word, [result](Game& game) { game.EndGameWithResult(result); });
}

void RegisterRun(Vocabulary& words) {
  words.Category("Game");
  EndGame(words, {"e125bf0b-a62d-47a8-8f05-e65c622c0d7d", "EndGameAction.Win", "win"}, Result::Win);
  EndGame(words, {"a4af5d4e-42b2-4365-a409-ec57a22984df", "EndGameAction.Lose", "lose"}, Result::Lose);
  EndGame(words, {"d9b9bd78-b5f2-46a1-9f97-b02296f2a63c", "EndGameAction.None", "end game"}, Result::None);
  RequestEndOfFrame(words, {"0e56bbc2-fdc7-4cec-9099-b1e009ba9bf5", "RestartGameAction", "restart"},
                    EndOfFrameAction::Restart);
  RequestEndOfFrame(words, {"038387ed-5eaf-4a17-9500-051b9bf78b76", "SaveStateAction", "save checkpoint"},
                    EndOfFrameAction::SaveCheckpoint);
  RequestEndOfFrame(words, {"ecca8357-470c-4808-a0b9-b007f45b42a2", "LoadStateAction", "load checkpoint"},
                    EndOfFrameAction::LoadCheckpoint);
  words.Function({"000564d1-d19e-4562-9ab7-03b2d60a4c88", "ClearStateAction", "delete checkpoint"},
                 [](Game& game) { Ref(game.Controller())->checkpoint->Clear(); });
  words.Function({"6afe73f2-704e-457b-b25c-737342843b5c", "HasSaveStateFunction", "has checkpoint"},
                 [](Game& game) { return Ref(game.Controller())->checkpoint->HasCheckpoint(); });
  words.Function({"ca9ef987-d5c2-4310-a9c8-6430f1ba94ec", "HasLoadedStateFunction", "has loaded checkpoint"},
                 [](Game& game) { return Ref(game.Controller())->HasLoadedCheckpoint(); });

  const auto values = words.assets.Get<GameValues>();
  words.Function({"1e1326de-3c26-4bfe-a0ef-d52adb36c808", "GetGameValueFunction", "game value"},
                 [values](Game&, const std::string& key) { return Number(values->GetValue(key)); });
  words.Function({"d73e611c-cc55-4d2e-b8ba-d7db06b43a0d", "SetGameValueAction", "set game value"},
                 [values](Game&, const std::string& key, Number value) {
                   RuleLimits::CheckList(values->values.Size());
                   CheckName(key);
                   values->SetValue(key, value);
                 });
  words
      .Function({"dd721a09-552d-48c5-8525-01e9d1dce3cb", "AddEventAction", "send event"},
                [](EvaluationContext& context, const RuleEvent& event) {
                  CheckName(event.eventID);
                  Ref(context.GetGame().Controller())->eventBus->AddEvent(event.eventID);
                })
      .Prefix(Precedence::Action);
  words
      .Function({"113e82e1-f81b-44b3-a10b-99d1636ecaf4", "HasEventFunction", "on event"},
                [](EvaluationContext& context, const RuleEvent& event) {
                  return Ref(context.GetGame().Controller())->eventBus->HasEvent(event.eventID);
                })
      .Prefix();

  const auto current = words.assets.Get<CurrentGame>();
  words.Function({"cd59311e-cf90-4327-900d-da82a7106fec", "IsTutorialCompleteFunction", "is tutorial done"},
                 [current](Game&) { return current->HasCompletedTutorial(); });
  words.Function({"c9175512-e6e5-460a-86ae-a6b12abca9b0", "SetTutorialCompleteAction", "set tutorial done"},
                 [current](Game&, bool done) { current->SetCompletedTutorial(done); });
  // The screen around the game may listen.
  words.Function({"8d38e0a9-168b-4b09-9dce-087559ba6390", "PauseActionDefinition", "pause"},
                 [pause = words.assets.Declare<VoidEvent>("Pause")](const RuleDebug&) { pause->Invoke(); });
}

// True in the frames in which the game's time passes a multiple of the interval. Its
// time stands still once the game is decided.
bool PassesMultiple(const Game& game, float interval) {
  if (!(interval > 0) || game.GetResult() != Result::InProgress) return false;
  const float before = game.elapsedTime - Engine::App::Current().clock.DeltaTime();
  return std::floor(game.elapsedTime / interval) > std::max(std::floor(before / interval), 0.0f);
}

void RegisterTime(Vocabulary& words) {
  words.Category("Time");
  words.Function({"c61586b9-7328-4453-89ec-bcd44f0c7738", "GetElapsedTimeFunction", "time"},
                 [](const Game& game) { return Number(game.elapsedTime); });
  words.Function({"838ecf85-eeb0-43e0-99a9-18ba22e10b9e", "GetDeltaTimeFunction", "frame time"},
                 [](Game& game) { return Number(Ref(game.Controller())->DeltaTime()); });
  words.Function({"bf84b2d4-7c45-4928-95ff-0756247aec04", "GetUnscaledDeltaTimeFunction", "real frame time"},
                 [](Game&) { return Number(Engine::App::Current().clock.UnscaledDeltaTime()); });
  words.Function({"149b3ee5-1e15-4585-84f9-821f2550f3de", "RepeatEveryFunction", "every"},
                 [](const Game& game, Number interval) { return PassesMultiple(game, interval); });
  words.Function({"8b4556e7-28bd-4aad-946a-e60eb848c2d8", "GetTimeScaleFunction", "time speed"},
                 [](const Game& game) { return Number(game.timeScale); });
  words.Function({"6ad1c2b1-ecda-43c5-b6b9-f8868b93f413", "SetTimeScaleAction", "set time speed"},
                 [](Game& game, Number scale) { game.SetTimeScale(scale); });
}

void RegisterRandom(Vocabulary& words) {
  const auto random = words.assets.Get<RandomNumberGenerator>();
  words.Category("Random");
  words.Function({"c11d3005-8b18-4695-a3a3-aed4546502f7", "GetRandomNumberFunction", "random number"},
                 [random](Game&, Number from, Number to) { return random->GetRange(from, to); });
  words.Function(
      {"5e0b7c1a-9d34-4f6e-8b21-3c7a90d5e4f8", "GetRandomWholeNumberFunction", "random whole number"},
      [random](Game&, Number from, Number to) {
        const int low = std::min(from.ToInt(), to.ToInt()), high = std::max(from.ToInt(), to.ToInt());
        return Number(random->GetRange(low, std::min(high, std::numeric_limits<int>::max() - 1) + 1));
      });
  words.Function({"0c878dd4-3845-4ae9-9916-2cfacf2edfd6", "GetRandomDirectionFunction", "random direction"},
                 [random](Game&) {
                   const Engine::Vector2 point = random->GetPointInsideUnitCircle();
                   return Vector3(point.x, 0, point.y);
                 });
  words.Function({"7c31eb91-bd2d-4741-a54b-3a1799c7f455", "SetSeedActionDefinition", "set random seed"},
                 [random](Game&, const std::string& seed) { random->SetSeed(seed); });
}

void GoTo(Game& game, const World& world, Vector3 position) {
  game.SaveCurrentWorld();
  game.SetNextWorld(world.Guid(), position);
}

std::shared_ptr<World> FindWorld(const Game& game, Vector3 gridPosition) {
  return Ref(game.Controller())->roomManager->GetWorldAtPosition(gridPosition);
}

void RegisterWorlds(Vocabulary& words) {
  words.Category("Worlds");
  words.Function({"6db38a7b-0d3c-4342-948f-c65c410f01d4", "SetWorldAction", "go to world"},
                 [](Game& game, const World& world, Vector3 position) { GoTo(game, world, position); });
  words.Function(
      {"f4256fef-865e-43f0-8039-3f5ea38cdc71", "SetWorldByPositionActionDefinition", "go to world at"},
      [](Game& game, Vector3 gridPosition, Vector3 position) {
        if (const auto world = FindWorld(game, gridPosition)) GoTo(game, *world, position);
      });
  words.Function({"79a6f483-988c-4dee-b637-86d4cf29664f", "SetWorldResetAction", "go to new world"},
                 [](Game& game, const World& world, Vector3 position) {
                   const GameController& controller = *Ref(game.Controller());
                   const auto reset = Needed(controller.roomManager->GetWorld(world.Guid()));
                   // Saved first, so that the current world can be the one that is reset.
                   game.SaveCurrentWorld();
                   reset->Reset(*controller.replayCheckpoint, *controller.library);
                   game.SetNextWorld(reset->Guid(), position);
                 });
  words.Function({"e7d54519-b164-472c-8fff-bc26cc830a01", "GetWorldByPositionFunction", "world at"},
                 [](Game& game, Vector3 gridPosition) { return FindWorld(game, gridPosition); });
  words.Function(
      {"cfb2ca94-db6d-4737-8cd9-79e91307596c", "HasWorldAtPositionFunctionDefinition", "has world at"},
      [](Game& game, Vector3 gridPosition) { return FindWorld(game, gridPosition) != nullptr; });
  words.Function({"232f92be-a662-465b-b6dc-942ab8296760", "GetWorldInstancePosition", "position in world"},
                 [](Game& game, const World& world, const Entity& entity) {
                   const InstanceDescriptor* stored = world.GetFirstInstance(entity);
                   if (!stored)
                     throw Engine::MissingObjectError("The world has no " + entity.entityName + ".");
                   return Ref(game.GetStage())->instanceRoot->transform.TransformPoint(stored->info.position);
                 });

  words.Function(
      {"1a14c548-62f2-44a5-9b42-556c16001c26", "GetBlockTypeFunction", "block at"},
      [](Game& game, Vector3 position) { return Number(Ref(game.LevelBuilder())->GetPiece(position)); });
  words.Function({"db21e7ab-b719-4ebd-a3a6-abd66967ab9b", "SetBlockTypeAction", "set block at"},
                 [](Game& game, Vector3 position, Number type) {
                   const Ref<LevelBuilderBase> level = game.LevelBuilder();
                   const int last = int(level->GetPieceSets().size()) - 1;
                   if (!level->RequestPiece(position, std::max(std::min(type.ToInt(), last), 0)))
                     game.TellOfLimit("There are too many blocks in the world. No more are added.");
                 });
}

void RegisterScreen(Vocabulary& words) {
  words.Category("Screen");
  words.Function({"1fce351a-a624-403f-9d13-c1028b5c1cd2", "ShowTextAction", "say"},
                 [](EvaluationContext& context, Game& game, const std::string& text) {
                   game.ShowDialogue(context.GetInstance(), text, 3);
                 });
  words.Function({"bdca5c80-21ea-401c-9009-199a761a5736", "ShowTextForAction", "say for"},
                 [](EvaluationContext& context, Game& game, const std::string& text, Number seconds) {
                   game.ShowDialogue(context.GetInstance(), text, seconds);
                 });
  words.Function({"7c71ce3c-48d7-438a-9810-934cc41cbf32", "ApplyScreenEffectAction", "show screen effect"},
                 [](Game& game, const ScreenEffectAsset& effect) {
                   Ref(game.Controller())->roomManager->screenEffects->ApplyEffect(effect);
                 });
  words.Function(
      {"eb34994f-45f8-4ca3-81ce-a98238ad8389", "ChangeViewAction", "show screen"},
      [](Game& game, Number view) { Ref(game.GetStage())->uiContainer->SetCurrentView(view.ToInt()); });
  words.Function({"a887fdb6-fb9b-4f35-b822-9b3773313e2f", "GetViewFunction", "screen"},
                 [](Game& game, Number view) {
                   return Ref<UIView>(&Ref(game.GetStage())->uiContainer->GetUIView(view.ToInt()));
                 });
  words.Function({"2c5e486a-9007-4bf2-97df-aa0305654c65", "GetUIScaleFunction", "interface scale"},
                 [](Game& game) { return Number(Ref(game.GetStage())->CanvasScale().x); });

  using Engine::Camera;
  words.Function({"fa8f10d3-5876-46ba-9d22-455bb465ece2", "WorldToScreenPositionFunction", "world to screen"},
                 [](Game&, Vector3 point) { return Ref(Camera::Main())->WorldToScreen(point); });
  words.Function(
      {"9dd6241d-c411-45d7-bf1a-bfdb5fd54752", "ScreenToViewportPositionFunction", "screen to fraction"},
      [](Game&, Vector3 point) { return Ref(Camera::Main())->ScreenToViewport(point); });
  words.Function(
      {"5cb1915c-8615-44f1-8e0f-cb89b9896a8d", "ViewportToScreenPositionFunction", "fraction to screen"},
      [](Game&, Vector3 point) { return Ref(Camera::Main())->ViewportToScreen(point); });
}

void RegisterSoundsAndEffects(Vocabulary& words) {
  using Engine::AudioSource;
  words.Category("Sounds and effects");
  words
      .Function({"9b337e4e-0a8b-45cb-97f1-71f0b92d48aa", "PlaySoundFunction", "play"},
                [](Game& game, const std::shared_ptr<Engine::AudioClip>& clip) {
                  return Ref<AudioSource>(&Ref(game.Audio())->PlayClip(clip));
                })
      .AlsoActs();
  words
      .Function({"0557b16d-6af8-42d0-b264-fe67d183ca23", "SetSoundPitchFunction", "at pitch"},
                [](AudioSource& source, Number pitch) {
                  source.pitch = pitch;
                  return Ref<AudioSource>(&source);
                })
      .AlsoActs();
  words
      .Function({"dd30ad50-bb13-4fe3-b977-550ac55c00c4", "SetSoundVolumeFunction", "at volume"},
                [](AudioSource& source, Number volume) {
                  source.volume = volume;
                  return Ref<AudioSource>(&source);
                })
      .AlsoActs();

  using Effect = std::shared_ptr<EffectReference>;
  words
      .Function({"ffc7e445-d345-4174-8ce0-26cac5dc3606", "SpawnVisualEffectFunction", "show effect at"},
                [](Game& game, Vector3 position, const EffectAsset& effect) {
                  Engine::SceneObject& object = Ref(game.Controller())->effectsPool->Get(effect);
                  object.transform.SetPosition(position);
                  return std::make_shared<EffectReference>(object);
                })
      .AlsoActs();
  words
      .Function({"e0231ebf-f69d-4b74-9fd2-ee692f60c119", "SetVisualEffectRotationFunction", "turned by"},
                [](const Effect& effect, Vector3 degrees) {
                  Needed(effect)->SetRotation(degrees);
                  return effect;
                })
      .AlsoActs();
  words
      .Function({"ad1a9852-ae7d-44f4-b68d-8e612e21f4a3", "SetVisualEffectSizeFunction", "in size"},
                [](const Effect& effect, Number size) {
                  Needed(effect)->SetSize(size);
                  return effect;
                })
      .AlsoActs();

  using Feedback = Haptics::Feedback;
  const auto vibrate = [&](const Word& word, Feedback feedback) {
    words.Function(word, [feedback](const HapticsContext&) { Haptics::TriggerFeedback(feedback); });
  };
  words.Category("Vibration");
  vibrate({"a5f022a3-4af6-43ce-bab9-10cfac6081b0", "TriggerHapticsFeedbackActionDefinition.Light", "light"},
          Feedback::light);
  vibrate({"b2412b0d-f25f-4b09-8f80-cbd72023f992", "TriggerHapticsFeedbackActionDefinition.Medium", "medium"},
          Feedback::medium);
  vibrate({"84d320dd-723c-43c0-9abb-3276b0a3d335", "TriggerHapticsFeedbackActionDefinition.Heavy", "heavy"},
          Feedback::heavy);
  vibrate({"cc4340d3-3b01-4c6a-bcda-bb36c396762c", "TriggerHapticsFeedbackActionDefinition.Soft", "soft"},
          Feedback::soft);
  vibrate({"f46ddaa1-889e-4d99-a188-3be2525b3332", "TriggerHapticsFeedbackActionDefinition.Rigid", "hard"},
          Feedback::rigid);
  vibrate(
      {"9a186822-f82d-43d8-9fdf-e9fba6e4a7fe", "TriggerHapticsFeedbackActionDefinition.Success", "success"},
      Feedback::success);
  vibrate({"85b110d1-aff7-4da6-a2f4-a0a8182351cf", "TriggerHapticsFeedbackActionDefinition.Error", "mistake"},
          Feedback::error);
}

}  // namespace

void RegisterGameTokens(Vocabulary& words) {
  RegisterRun(words);
  RegisterTime(words);
  RegisterRandom(words);
  RegisterWorlds(words);
  RegisterScreen(words);
  RegisterSoundsAndEffects(words);
}

}  // namespace Kelbo
