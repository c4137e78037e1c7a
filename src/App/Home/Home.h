#pragma once

#include <functional>
#include <memory>
#include <string>

#include "Engine/Core/Event.h"
#include "Runtime/PlayMode.h"

namespace Engine {
class Ui;
}

namespace Kelbo {

class FlashText;
class LoadingUI;
class MainUI;
struct GameData;

// What the pages and panels of the home scene share: they ask each other for things
// through its events. One of these stands on the screen that holds all of them;
// `Home::Of(element)` finds it.
class Home final : public Engine::Component, public ILoadingOverlay {
 public:
  // Throws where the element is in no home scene.
  static Home& Of(const Engine::Component& element);

  Engine::Ref<MainUI> mainUI;
  Engine::Ref<LoadingUI> loadingUI;
  Engine::Ref<FlashText> message;

  // For panels to listen to.
  Engine::Event<std::shared_ptr<GameData>> onShowComments;
  // `UserProfileData` says whose.
  Engine::Event<> onShowProfile;
  // Where "back" leads from the profile that shows; if empty, to the page below it.
  std::function<void()> afterProfile;
  // Any game of the player, by its GUID.
  Engine::Event<const std::string&> onDraftDeleted;

  // What players own has become more or less.
  Engine::Event<> onCurrencyChanged;
  // For panels that cover the pages.
  Engine::Event<> onShowPage;

  // By the name under which the page was added: "feed", "make", "mine", ….
  void ShowPage(const std::string& name);
  // One sentence over the pages, for a few seconds.
  void Say(std::string sentence);

  // ---- The ways out of the home scene
  void PlayGame(const GameData& game, const std::string& collection = "public");
  void EditDraft(std::string guid);
  // A copy of a game of that collection, opened in the editor. Ends with whether that
  // worked; the home scene is gone then.
  Engine::Task<bool> MakeDraft(const GameData& origin, const std::string& collection,
                               const std::string& hint);

  std::shared_ptr<void> CreateLoadingBlock(const std::string& text) override;

  // A link to a game or a profile, alone or in a friend's message, or the code of a
  // friend's draft. Says why where it leads nowhere.
  void OpenShared(const std::string& linkOrCode);

  void OnStart() override;

 private:
  Engine::Task<> OpenLink(std::string link);
  Engine::Task<> OpenCode(std::string code);
  Engine::Task<> PlayShared(std::string guid);
  Engine::Task<> SayIfFailed(Engine::Task<> opening);
};

// The same as soon as there is a home scene, for links that start the program.
Engine::Task<> OpenSharedAtHome(std::string linkOrCode);

namespace Invites {
enum class Result { Found, NoInvite, NoGame, IsPublic };
struct Answer {
  Result result = Result::NoInvite;
  std::string gameGuid;
};
// Fails where the cloud cannot be reached.
Engine::Task<Answer> Find(std::string code);
// The link that a message holds; empty where there is none.
std::string FindLink(const std::string& text);
}  // namespace Invites

}  // namespace Kelbo
