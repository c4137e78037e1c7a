#include "App/Home/HomeWidgets.h"
#include "App/HomePages.h"
#include "App/Map/NodeProvider.h"
#include "Database/AppChecker.h"
#include "Database/CurrentApp.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/OpenPanels.h"
#include "Foundation/Scenes.h"
#include "Scenes/HomeScene.h"
#include "Storage/GameData.h"
#include "Widgets/Kit.h"

// What comes up over the pages without being asked for.
namespace Kelbo::Scenes {
namespace {

using Engine::InterfaceTheme;
using Engine::Ui;

// Asks after the first game that was played or shared, not before there is anything to like.
class AskAfterAGame final : public Engine::Component {
 public:
  Engine::Ref<NotificationPermissionRequest> request;
  void OnStart() override {
    const auto game = StateOf<CurrentGame>();
    // One thing at a time: a reward comes first.
    const bool isFree = StateOf<NodeProvider>()->PendingGameReward().empty();
    const bool isOut =
        game->Collection() == "public" || (game->IsLoaded() && game->GetGameData()->isPublished);
    if (isFree && !game->IsEmpty() && isOut && !request->WasPermissionRequested())
      request->TryRequestPermission();
  }
};

class GreetsNewPlayers final : public Engine::Component {
 public:
  Engine::Ref<IntroScreen> intro;
  void OnStart() override {
    if (intro->CanBeShown()) intro->Show();
  }
};

}  // namespace

void AddNotificationPrompt(const Ui& screen) {
  const Ui card = screen.AddDialog(320);
  const Ui shade(*card.Object().Parent());
  shade.Hidden().Named("Notifications");
  auto& request = shade.Get<NotificationPermissionRequest>();
  Cover::AddTo(shade, [&request] { request.Dismiss(); });
  Engine::Label& question = card.AddTitle("Shall we tell you when somebody writes to you?");
  question.SetAlign(Engine::TextAlign::Center);
  card.AddButton(
      "bell", "Yes, tell me", [&request] { request.RequestPermission(); }, Engine::ButtonLook::Primary);
  card.AddButton(
      "No, thanks", [&request] { request.Dismiss(); }, Engine::ButtonLook::Quiet);
  screen.Get<AskAfterAGame>().request = &request;
}

void AddIntro(const Ui& screen) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  // The first game waits behind it.
  const Ui cover = screen.AddPanel("Intro").Background(look.shade).Hidden();
  auto& intro = cover.Get<IntroScreen>();
  Cover::AddTo(cover, [&intro] { intro.OnNextTapped(); });
  const struct {
    const char* icon;
    Engine::Color color;
    const char *sentence, *next;
  } pages[] = {{"controller", look.play, "Play games that others made", "Next"},
               {"magic", look.accent, "Make your own, without any code", "Next"},
               {"people", look.thingWord, "Share them with your friends", "Let's go!"}};
  for (const auto& [icon, color, sentence, next] : pages) {
    const Ui page = cover.AddPanel("Page").Hidden();
    const Ui card = page.AddCard().Padding(20).Spacing(20).Width(320).At({0.5f, 0.5f}).FitContents();
    const Ui sky = card.AddPanel("Sky").Background(color, look.radius).Height(140);
    Engine::Icon& sign = sky.AddIcon(icon);
    sign.size = 84;
    sign.color = look.onAccent;
    Ui(sign).Size(84, 84).At({0.5f, 0.5f});
    card.AddHeading(sentence).SetAlign(Engine::TextAlign::Center);
    Kit::AddNextStep(card, "forward", next, [&intro] { intro.OnNextTapped(); });
    intro.pages.emplace_back(&page.Object());
  }
  screen.Get<GreetsNewPlayers>().intro = &intro;
}

void AddComeBackInvitation(const Ui& screen) {
  const Ui card = screen.AddDialog(320);
  const Ui shade(*card.Object().Parent());
  shade.Hidden().Named("Come back");
  Cover::AddTo(shade, [shade] { shade.Hidden(); });
  screen.Get<ComeBackInvitation>().panel = &shade.Object();
  card.AddTitle("You are not in your account any more.").SetAlign(Engine::TextAlign::Center);
  card.AddText("Your games wait there for you.").SetAlign(Engine::TextAlign::Center);
  Kit::AddNextStep(card, "user", "Go back in",
                   [] { Engine::App::Current().scenes.Load(EmailLogin).Detach(); });
  card.AddButton(
      "Not now", [shade] { shade.Hidden(); }, Engine::ButtonLook::Quiet);
}

void BuildReset(Engine::Scene& scene) { scene.Create("Reset").AddComponent<Cleaner>(); }

}  // namespace Kelbo::Scenes
