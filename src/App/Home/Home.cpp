#include "App/Home/Home.h"

#include "App/Home/MainUI.h"
#include "Database/CloneUtils.h"
#include "Database/CommentsDb.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/DeepLink.h"
#include "Database/GameDataDbCommon.h"
#include "Database/ThumbnailUtils.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Text/Compare.h"
#include "Engine/Text/Strings.h"
#include "Foundation/ObjectID.h"
#include "Foundation/Scenes.h"
#include "Runtime/LevelBase.h"
#include "Services/ServiceError.h"
#include "Services/ShareLinks.h"
#include "Storage/GameData.h"
#include "Widgets/Effects.h"
#include "Widgets/HomeState.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

namespace {

constexpr float messageSeconds = 4;

// Outlives the home scene, which the editor replaces.
Engine::Task<> OpenEditor(Engine::Ref<Home> home, std::string guid) {
  const std::shared_ptr<void> block = home->CreateLoadingBlock("Opening your game");
  Engine::App& app = Engine::App::Current();
  try {
    const Engine::Task<> making = CloneUtils::MakeMissingDraft(guid, app.assets.Get<LevelTypeCollection>());
    co_await making;
    const Engine::Task<> loading = app.scenes.Load(Scenes::Edit);
    co_await loading;
  } catch (...) {
    Engine::Log::CurrentException();
    if (home)
      home->Say(
          GameDataDbCommon::WhyNotOpened(std::current_exception(), "Your game did not open. Try again."));
  }
}

// Until its maker takes a new one, the copy looks like the game that it comes from.
Engine::Task<> CopyPicture(std::string collection, std::string originGuid, std::string draftGuid) {
  const ThumbnailType kind = collection == "public" ? ThumbnailType::Game : ThumbnailType::Draft;
  const auto download = ThumbnailUtils::GetThumbnail(kind, originGuid, originGuid);
  const TexturePointer picture = co_await download;
  if (!picture) co_return;
  const Engine::Task<> upload = ThumbnailUtils::Upload(picture, ThumbnailType::Draft, draftGuid, draftGuid);
  co_await upload;
}

Engine::Task<bool> CopyAndEdit(Engine::Ref<Home> home, GameData origin, std::string collection,
                               std::string hint) {
  const std::shared_ptr<void> block = home->CreateLoadingBlock(hint);
  Engine::AssetStore& assets = Engine::App::Current().assets;
  const std::string userId = assets.Get<CurrentUser>()->user.guid;
  try {
    const Engine::Task<> copying =
        CloneUtils::CloneAsync(userId, origin.guid, collection, assets.Get<LevelTypeCollection>(),
                               assets.Get<CurrentGame>(), origin);
    co_await copying;
    CopyPicture(collection, origin.guid, assets.Get<CurrentGame>()->Guid()).Detach();
    co_return true;
  } catch (...) {
    Engine::Log::CurrentException();
    hint = GameDataDbCommon::WhyNotOpened(std::current_exception(), "That did not work. Are you online?");
  }
  if (home) home->Say(hint);
  co_return false;
}

}  // namespace

Home& Home::Of(const Engine::Component& element) {
  if (Home* home = element.Object().GetInParents<Home>()) return *home;
  throw Engine::MissingObjectError("\"" + element.Object().name + "\" is in no home scene.");
}

void Home::ShowPage(const std::string& name) {
  onShowPage();
  const auto& pages = mainUI->pages;
  for (size_t i = 0; i < pages.size(); ++i)
    if (pages[i]->Object().name == name) return mainUI->ShowPage(int(i));
  throw Engine::MissingKeyError("The home scene has no page \"" + name + "\".");
}

void Home::Say(std::string sentence) { message->Show(std::move(sentence), messageSeconds); }

void Home::PlayGame(const GameData& game, const std::string& collection) {
  GameToOpen choice{game.guid, collection};
  choice.hasWorldMenu = choice.startsAtFirstWorld = true;
  PlaymodeController::PlayGame(choice, this).Detach();
}

void Home::EditDraft(std::string guid) {
  StateOf<CurrentGame>()->Open({guid, "drafts"});
  OpenEditor(this, std::move(guid)).Detach();
}

Engine::Task<bool> Home::MakeDraft(const GameData& origin, const std::string& collection,
                                   const std::string& hint) {
  return CopyAndEdit(this, origin, collection, hint);
}

std::shared_ptr<void> Home::CreateLoadingBlock(const std::string& text) {
  return std::make_shared<LoadingBlock>(loadingUI->CreateLoadingBlock(text));
}

// ---- What others share

std::string Invites::FindLink(const std::string& text) {
  const size_t scheme = text.find("://");
  if (scheme == std::string::npos) return "";
  const size_t start = std::min(text.rfind("http", scheme), scheme);
  const std::string link = text.substr(start, text.find_first_of(" \t\r\n", scheme) - start);
  // What ends a sentence belongs to no link.
  return link.substr(0, link.find_last_not_of(".,;:!?)\"'") + 1);
}

Engine::Task<Invites::Answer> Invites::Find(std::string code) {
  const auto inviteSearch = InviteDatabase::RetrieveInviteData(Engine::ToUpper(Engine::Trim(code)));
  const auto invite = co_await inviteSearch;
  if (!invite) co_return Answer{Result::NoInvite, ""};
  if (invite->isPublished) co_return Answer{Result::IsPublic, ""};
  const auto gameSearch = GameDataDbCommon::GetGameDataByGuid(invite->gameGuid, "drafts");
  const auto game = co_await gameSearch;
  if (!game) co_return Answer{Result::NoGame, ""};
  co_return Answer{game->isPublished ? Result::IsPublic : Result::Found, invite->gameGuid};
}

void Home::OnStart() {
  if (const std::string news = std::exchange(StateOf<NewsForHome>()->sentence, ""); !news.empty()) Say(news);
  const auto links = StateOf<DeepLink>();
  links->OnGameDeepLinkReceived.Add(*this, [this](const ShareGameDeepLinkReceived& shared) {
    SayIfFailed(PlayShared(shared.gameGuid)).Detach();
  });
  links->OnPublicUserProfileDeepLinkReceived.Add(
      *this, [this](const SharePublicUserProfileDeepLinkReceived& shared) {
        StateOf<UserProfileData>()->SetUserID(shared.userId);
        onShowProfile();
      });
  links->OnUnknownLinkReceived.Add(*this, [this] { Say("This link leads nowhere. Check the letters!"); });
  links->OnHashTagDeepLinkReceived.Add(*this,
                                       [this](const ShareHashTagDeepLinkReceived&) { ShowPage("feed"); });
}

void Home::OpenShared(const std::string& linkOrCode) {
  const std::string link = Invites::FindLink(linkOrCode);
  (link.empty() ? SayIfFailed(OpenCode(linkOrCode)) : OpenLink(link)).Detach();
}

Engine::Task<> Home::SayIfFailed(Engine::Task<> opening) {
  try {
    co_await opening;
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (...) {
    Engine::Log::CurrentException(this);
    Say(GameDataDbCommon::WhyNotOpened(std::current_exception(), "The game did not open. Are you online?"));
  }
}

Engine::Task<> Home::OpenLink(std::string link) {
  try {
    const Engine::Task<> opening = Engine::App::Current().System<Services::ShareLinks>().Open(link);
    co_await opening;
  } catch (const Services::ServiceError& error) {
    Engine::Log::Exception(error, this);
    Say("The link did not open. Are you online?");
  }
}

Engine::Task<> Home::OpenCode(std::string code) {
  const auto search = Invites::Find(std::move(code));
  const Invites::Answer answer = co_await search;
  if (answer.result == Invites::Result::Found)
    EditDraft(answer.gameGuid);
  else if (answer.result == Invites::Result::IsPublic)
    Say("This game is out already. Look for it under Play!");
  else
    Say("No game has this code. Check the letters!");
}

Engine::Task<> Home::PlayShared(std::string guid) {
  const std::shared_ptr<void> block = CreateLoadingBlock("Looking for the game");
  const auto search = GameDataDbCommon::GetGameDataByGuid(guid, "public");
  const auto game = co_await search;
  if (game)
    PlayGame(*game);
  else
    Say("This game is gone. Here are others!");
}

Engine::Task<> OpenSharedAtHome(std::string linkOrCode) {
  Engine::App& app = Engine::App::Current();
  const Engine::Task<> signedIn = app.assets.Get<CurrentUser>()->SignedIn();
  co_await signedIn;
  while (!app.scenes.FindFirst<Home>()) co_await Engine::Wait::Frame();
  // Its pages listen by then.
  co_await Engine::Wait::Frame();
  if (Home* home = app.scenes.FindFirst<Home>()) home->OpenShared(linkOrCode);
}

}  // namespace Kelbo
