/*
 * Fills the scenes of the catch game with their objects and makes them known to the app.
 * DeclareCatch is the way in: it declares the assets, loads the data and then ties each scene name
 * to the function that builds it. The loader scene shows the title and any trouble at the start,
 * while the catch scene holds the world, the managers that work on the save, and the hub. Most
 * objects are wired up by reference while their scene is being built, so the order of the lines in
 * a builder matters.
 */
#include "Scenes/Catch/Scenes.h"

#include "App/GamePlayUI.h"
#include "Catch/Ads/AdScreens.h"
#include "Catch/Ads/AdsManager.h"
#include "Catch/Ads/RegionTierHandler.h"
#include "Catch/Buffs/PlayerBuffHandler.h"
#include "Catch/Buildings/CatchGameHandler.h"
#include "Catch/Buildings/CatchGameLoader.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/Core/State/StateObjects.h"
#include "Catch/Currency/CurrencyGenerator.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Heroes/ActiveHeroHandler.h"
#include "Catch/Heroes/HeroController.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Player/PlayerPositionSaver.h"
#include "Catch/Quests/BadgeQuestManager.h"
#include "Catch/Quests/CatchQuestManager.h"
#include "Catch/Quests/DailyQuestManager.h"
#include "Catch/RegisterCatch.h"
#include "Catch/Reminders/PNManager.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/SaveLoad/SaveNotice.h"
#include "Catch/Settings/InAppReviewHandler.h"
#include "Catch/Settings/SettingsManager.h"
#include "Catch/Skins/CatchSkinData.h"
#include "Catch/Skins/SkinHandler.h"
#include "Catch/Start/AppReload.h"
#include "Catch/Start/CatchAuth.h"
#include "Catch/Start/CatchLoader.h"
#include "Catch/Start/CatchWorldLoader.h"
#include "Catch/Start/CrashReportingInitializer.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Scenes.h"
#include "Runtime/TestGamesLoadable.h"
#include "Scenes/AppNotices.h"
#include "Scenes/Catch/Arenas.h"
#include "Scenes/Catch/Buildings.h"
#include "Scenes/Catch/Hub.h"
#include "Scenes/Catch/Onboarding.h"
#include "Scenes/Catch/Pictures.h"
#include "Scenes/Catch/Things.h"
#include "Scenes/Catch/View.h"
#include "Scenes/Catch/Weather.h"
#include "Scenes/Catch/Worlds.h"
#include "Scenes/PlayScene.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Scene;
using Engine::Ui;

// Stands ten units in front of the flat world, whose things differ only slightly in depth. As the
// view is orthographic, that distance does not change their size.
void AddCamera(Scene& scene) {
  auto& camera = scene.Create("Camera").AddComponent<Engine::Camera>();
  camera.GetTransform().SetLocalPosition({0, 0, -10});
  camera.orthographic = true;
  camera.clear = Engine::Camera::Clear::Color;
  camera.background = CatchNight;
}

// Each stands alone: a second one removes its own object.
template <class... T>
void AddManagers(Scene& scene) {
  (scene.Create(Engine::Class::Of<T>().Name()).template AddComponent<T>(), ...);
}

// Waits for the player: the other window may be one that hangs.
void AddAlreadyOpen(const Ui& screen, Engine::Label& text, Kelbo::CatchLoader& loader) {
  const Ui choice = screen.AddRow().Spacing(16).FitContents(true, true).At({0.5f, 0.5f}, {0, -90}).Hidden();
  choice.AddButton("Close", [] { Engine::App::Current().Quit(); });
  choice.AddButton(
      "Try again",
      [&text, choice, &loader] {
        // Hidden before the new attempt: if that finds the other window still open, onAlreadyOpen
        // shows the buttons again, and hiding them afterwards would undo it.
        choice.Hidden();
        text.SetText("Kelbo Catch");
        loader.TryAgain();
      },
      Engine::ButtonLook::Primary);
  loader.onAlreadyOpen.Add(text, [&text, choice] {
    text.SetText("Kelbo Catch is open already, in another window.");
    text.SetSize(20);
    choice.Hidden(false);
  });
}

// The component sits on the screen and not on the part it shows and hides, so it keeps running
// while the notice is hidden.
void AddSaveNotice(Scene& scene) {
  const Ui screen = Ui::Screen(scene, "Save notice", 90);
  const Ui shown = AddAboveBanner(screen).Hidden();
  const Ui notice = shown.AddRow().Padding({14, 8}).Background(CatchNight, 16).FitContents(true, true);
  // Over no control of any screen.
  Kit::OnShape(notice, [notice](ScreenShape shape) {
    // Upright, the notice hangs 215 below the middle of the upper edge; sideways, it stands 190
    // above the lower left corner; in any other shape it is 8 below the upper edge.
    if (shape == ScreenShape::Upright)
      notice.At({0.5f, 1}, {0, -215});
    else if (shape == ScreenShape::Sideways)
      notice.At({0, 0}, {12, 190});
    else
      notice.At({0.5f, 1}, {0, -8});
  });
  notice.AddText("Not saved! Is there room on this device?").color = Engine::Color::White;
  screen.Object().AddComponent<SaveNotice>().notice = &shown.Object();
}

// What the game needs in every scene. Managers that keep records of a save stand
// in the catch scene: the first start replaces the save.
void BuildCatchLoader(Scene& scene) {
  // They are created in the order of this list, the save controller first.
  AddManagers<SaveLoadController, CatchAuth, FeatureController, GameEffectManager, AudioManager,
              CoroutineInstance, RegionTierHandler, AppReloadTrigger, AdsManager, PNManager,
              CrashReportingInitializer>(scene);
  AddCatchLayers(scene);
  AddCamera(scene);
  const Ui screen = Ui::Screen(scene, "Boot");
  Engine::Label& text = screen.AddHeading("Kelbo Catch");
  text.color = Engine::Color::White;
  text.SetAlign(Engine::TextAlign::Center);
  Ui(text).At({0.5f, 0.5f}).Size(300, 120);
  // Written with its namespace because plain CatchLoader is the name of the scene in here, as
  // DeclareCatch uses it.
  auto& loader = scene.Create("CatchLoader").AddComponent<Kelbo::CatchLoader>();
  // The reason that comes with the event is not shown. The smaller size lets the longer sentence
  // fit the box made for the title.
  loader.onFailed.Add(text, [&text](const std::string&) {
    text.SetText("Your progress cannot be read. Make some room on this device and start again.");
    text.SetSize(20);
  });
  AddAlreadyOpen(screen, text, loader);
  AddSaveNotice(scene);
  AddAppNotices(scene);
}

void AddMusic(Scene& scene) {
  Engine::AudioSource& source = AddWorldMusic(scene);
  Engine::SceneObject& object = source.Object();
  auto& music = object.AddComponent<AudioBGMController>();
  // It holds its breath while the player lies there.
  object.AddComponentWith<CatchStateHandler>([&source, full = source.volume](CatchStateHandler& down) {
    down.state = CatchState::Dead;
    down.onChangeState.Add([&source, full] { source.volume = full * 0.3f; });
    down.onExitState.Add([&source, full] { source.volume = full; });
  });
  // Passes the weather on to the music. The responder is on the same object as the controller it
  // refers to, so neither outlasts the other.
  object.AddComponentWith<WeatherEventResponder>([&music](WeatherEventResponder& responder) {
    responder.event = Engine::App::Current().assets.Get<WeatherEvent>();
    responder.response.Add([&music](const auto& weather) { music.OnWeatherChange(weather); });
  });
}

// Tells the saver about each change of world through the shared channel, so that whoever changes
// the world need not know of it.
void AddPositionSaver(Scene& scene) {
  Engine::SceneObject& object = scene.Create("Player position");
  auto& saver = object.AddComponent<PlayerPositionSaver>();
  object.AddComponentWith<IntEventResponder>([&saver](IntEventResponder& responder) {
    responder.event = Engine::App::Current().assets.Get<IntEvent>(CatchChannels::WorldChange);
    responder.response.Add([&saver](int index) { saver.OnChangeWorld(index); });
  });
}

void BuildCatch(Scene& scene) {
  // First, so that all others find what is in the world.
  auto& world = scene.Create("World").AddComponent<CatchWorldLoader>();
  AddManagers<CurrencyGenerator, PlayerCargoPersister, CatchGameHandler, ActiveHeroHandler, CatchQuestManager,
              DailyQuestManager, BadgeQuestManager, PlayerBuffHandler>(scene);
  // Only the fallback is set here; the asset "blue" has to be declared before this scene is built.
  scene.Create("Skins").AddComponent<SkinHandler>().defaultSkin =
      Engine::App::Current().assets.Get<CatchSkinData>("blue");
  auto& games = scene.Create("Games").AddComponent<CatchGameLoader>();
  AddRecurringAds(scene);
  scene.Create("Review").AddComponent<InAppReviewHandler>();
  AddMusic(scene);
  AddPositionSaver(scene);
  scene.Create("Touches").AddComponent<WorldPointers>();
  AddCatchView(scene);
  AddWeather(scene);
  AddLanding(scene);
  // The hub makes the one loading screen, and both loaders share it. They are created earlier than
  // the hub, so their pointers can only be filled in here, and neither may show it before this
  // line.
  world.loadingUI = games.loadingUI = &AddCatchHub(scene);
  scene.Create("States").AddComponent<CatchStateObjectHandler>();
}

// A machine's game: what the machine has to say stands above it.
void BuildMachineGame(Scene& scene) {
  BuildPlayWithoutCard(scene);
  scene.Create("Volume").AddComponent<MiniGameVolume>();
  // Panels that are still hidden are included, as a pause panel normally is when the scene has
  // just been built.
  for (auto* panel : scene.FindAll<Pause>(true)) panel->hasComments = false;
  const Ui screen = Ui::Screen(scene, "Machine", 3);
  const Ui shown = screen.AddColumn().Padding({14, 6}).Spacing(4).Background(CatchNight.WithAlpha(0.85f), 16);
  shown.FitContents(true, true).At({1, 1}, {-66, -16});  // beside the pause button
  // The title only informs, so touches on it go through to the game.
  shown.Get<Engine::Image>().catchesPointers = false;
  // Nothing here adds the loader beforehand, so this relies on Get to make one. It sits on the
  // card itself and is given the empty title to fill in.
  auto& machine = shown.Get<MiniGameLoader>();
  machine.gameTitle = &shown.AddText("");
  machine.gameTitle->color = Engine::Color::White;
  machine.gameTitle->SetBold(true);
}

// Plays the first level of each machine; the log says how it went.
void BuildTestGamesLoadable(Scene& scene) {
  auto& test = scene.Create("Test").AddComponent<TestGamesLoadable>();
  // Machines that cannot be played are passed over. The level count is checked before the first
  // level of the first collection is read, so an empty machine is skipped, too, instead of being
  // read past its end.
  for (const auto& machine : Engine::App::Current().assets.All<Machine>())
    if (machine->isPlayable && machine->GetLevelCount(0) > 0)
      test.machines.push_back({machine->name, machine->gameGuid, machine->nodeCollections[0][0]});
}

void BuildCatchReload(Scene& scene) { scene.Create("Reload").AddComponent<AppReloadSequence>(); }

}  // namespace

// The order counts: assets are declared before the data is loaded, and the screens are declared
// before and prepared after that. Scenes come last; only their builders are handed over here, and
// these look up assets when they run.
void DeclareCatch(Engine::App& app) {
  DeclareCatchPictures(app.assets);
  DeclareCatchBuildings(app.assets);
  DeclareCatchThings(app.assets);
  DeclareCatchWorlds(app.assets);
  DeclareCatchArenas(app.assets);
  RegisterCatch(app);
  DeclareCatchScreens(app);
  LoadCatchData(app);
  PrepareCatchScreens(app);
  app.scenes.Declare(CatchLoader, BuildCatchLoader);
  app.scenes.Declare(Catch, BuildCatch);
  app.scenes.Declare(CatchOnboarding, BuildCatchOnboarding);
  app.scenes.Declare(CatchBoss, BuildCatchBoss);
  app.scenes.Declare(CatchRaid, BuildCatchRaid);
  app.scenes.Declare(CatchReload, BuildCatchReload);
  app.scenes.Declare("Scenes/TestGamesLoadable", BuildTestGamesLoadable);
  // Under this profile alone, the scene for playing a level is built as a machine's game.
  if (app.options.profile == "catching") app.scenes.Declare(PlayLevel, BuildMachineGame);
}

}  // namespace Kelbo::Scenes
