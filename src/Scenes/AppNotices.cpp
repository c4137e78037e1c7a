#include "Scenes/AppNotices.h"

#include "Database/AppChecker.h"
#include "Database/CurrentApp.h"
#include "Database/GameDataDbCommon.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/WebPage.h"
#include "Foundation/OpenPanels.h"
#include "Services/PushTopics.h"
#include "Services/WebRequests.h"
#include "Storage/GameData.h"
#include "Widgets/Effects.h"
#include "Widgets/Kit.h"

namespace Kelbo::Scenes {

using Engine::Ui;

static Ui AddNotice(const Ui& screen) {
  const Ui notice = screen.AddPanel("Notice").Background(Engine::InterfaceTheme::Get().background).Hidden();
  Cover::AddTo(notice);
  return notice;
}

// The page where there is a newer Kelbo, if the settings name one.
static std::string DownloadPage() {
  const auto* web = Engine::App::Current().FindSystem<Services::WebRequests>();
  return web ? web->Address("download") : "";
}

namespace {

// Somebody spoke to the player, who hears of it in all scenes.
class MentionNotice final : public Engine::Component {
 public:
  Engine::Ref<FlashText> sentence;

  void OnEnabled() override {
    if (auto* push = Engine::App::Current().FindSystem<Services::PushTopics>())
      push->received.Add(*this, [this](const Engine::Value& message) {
        _telling = Tell(message, _telling);
        _telling.Detach();
      });
  }

 private:
  // Several may have waited for the player.
  Engine::Task<> Tell(Engine::Value message, Engine::Task<> before) {
    if (before.IsSet()) {
      const Engine::TaskEnd end{before.State()};
      co_await end;
    }
    const std::string speaker = message.Find("mentionedBy")->AsText();
    const auto search = GameDataDbCommon::GetGameDataByGuid(message.Find("gameId")->AsText(), "public");
    const auto game = co_await search;
    constexpr float seconds = 6;
    if (!game) co_return;
    sentence->Show(speaker + " wrote to you about \"" + game->title + "\"", seconds);
    co_await Engine::Wait::RealSeconds(seconds);
  }

  Engine::Task<> _telling;
};

}  // namespace

void AddAppNotices(Engine::Scene& scene) {
  const Ui screen = Ui::Screen(scene, "App notices", 95);
  screen.Get<MentionNotice>().sentence = &FlashText::AddTo(screen);
  const Ui update = AddNotice(screen);
  const Ui reason = Kit::AddEmpty(update, "download", "There is a newer Kelbo. Get it to go on!");
  if (const std::string page = DownloadPage(); !page.empty())
    Kit::AddNextStep(reason, "download", "Get it", [page] { Engine::OpenWebPage(page); });
  const Ui blocked = AddNotice(screen);
  Kit::AddEmpty(blocked, "clock", "Kelbo is being repaired. Come back soon!");
  screen.Object().AddComponentWith<AppChecker>([&](AppChecker& checker) {
    checker.app = StateOf<CurrentApp>();
    checker.updateCanvas = &update.Object();
    checker.blockCanvas = &blocked.Object();
  });
}

}  // namespace Kelbo::Scenes
