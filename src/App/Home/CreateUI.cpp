#include "App/Home/CreateUI.h"

#include "App/Home/Home.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataDbCommon.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"
#include "Engine/Text/Strings.h"
#include "Widgets/ScreenLayout.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {

using Engine::Task;

// ---- A draft out of a template

Task<> CreateUI::CreateDraft(std::shared_ptr<GameData> gameTemplate) {
  if (std::exchange(_isCreatingDraft, true)) co_return;
  GameData origin = *gameTemplate;
  // It speaks to makers, not to those who play what they make.
  origin.teaser.clear();
  const Task<bool> making = Home::Of(*this).MakeDraft(origin, "templates", loadingHintText);
  const bool isMade = co_await making;
  // After a success the editor takes over.
  if (!isMade) _isCreatingDraft = false;
}

// ---- Cards

void GameTemplateItem::Initialize(CreateUI& createUI, std::shared_ptr<GameData> gameTemplate, int index,
                                  int count) {
  _createUI = &createUI;
  _template = std::move(gameTemplate);
  title->SetText(_template->title);
  description->SetText(_template->description.empty() ? _template->teaser : _template->description);
  counter->SetText(Engine::Format("{0} / {1}", index, count));
  thumbnail->SetData(ThumbnailType::Draft, *_template);
}

void UserGameItem::Initialize(std::shared_ptr<GameData> game) {
  _gameData = std::move(game);
  title->SetText(_gameData->title.empty() ? "Your game" : _gameData->title);
  std::string text = Engine::DateTime::ShortDate(_gameData->publishedAt.LocalParts());
  if (!_gameData->description.empty()) text += "\n" + _gameData->description;
  description->SetText(text);
  thumbnail->SetData(ThumbnailType::Draft, *_gameData);
}

void UserGameItem::Edit() { Home::Of(*this).EditDraft(_gameData->guid); }

// ---- What friends share

// A link may open something over this page, or beside it.
void GameGuidLoader::OnStart() {
  Home& home = Home::Of(*this);
  for (auto* opening : {&home.onShowProfile, &home.onShowPage})
    opening->Add(*this, [this] { inviteCode->SetText(""); });
}

void GameGuidLoader::Load() {
  const std::string typed = Engine::Trim(inviteCode->Text());
  if (typed.empty()) return inviteCode->Focus();
  errorText->Object().SetActive(false);
  if (!Invites::FindLink(typed).empty()) return Home::Of(*this).OpenShared(typed);
  button->SetInteractable(false);
  LoadAsync(typed).Detach();
}

Task<> GameGuidLoader::LoadAsync(std::string code) {
  try {
    const auto search = Invites::Find(std::move(code));
    const Invites::Answer answer = co_await search;
    button->SetInteractable(true);
    switch (answer.result) {
      case Invites::Result::Found:
        Home::Of(*this).EditDraft(answer.gameGuid);
        break;
      case Invites::Result::NoInvite:
        ShowError(inviteCodeDoesntExistError);
        break;
      case Invites::Result::NoGame:
        ShowError(gameDoesntExistError);
        break;
      case Invites::Result::IsPublic:
        ShowError(gameIsPublicError);
        break;
    }
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (...) {
    Engine::Log::CurrentException(this);
    ShowError(GameDataDbCommon::WhyNotOpened(std::current_exception(), offlineError));
  }
}

void GameGuidLoader::ShowError(const std::string& text) {
  errorText->SetText(text);
  errorText->Object().SetActive(true);
  button->SetInteractable(true);
}

// ---- The carousel

void GameTemplateList::OnStart() {
  Home::Of(*this).onDraftDeleted.Add(*this,
                                     [this](const std::string& guid) { OnLastEditedDraftDeleted(guid); });
}

void GameTemplateList::Show() {
  viewPort->SetActive(true);
  LoadItems().Detach();
}

void GameTemplateList::Hide() { viewPort->SetActive(false); }

Task<> GameTemplateList::LoadItems() {
  if (std::exchange(_isLoading, true)) co_return;
  loader->SetActive(true);
  const Task<> loading = LoadMissing();
  const Engine::TaskEnd end{loading.State()};
  co_await end;
  _isLoading = false;
  loader->SetActive(false);
  scrollSnap->Initialize();
  loading.Result();
}

Task<> GameTemplateList::LoadMissing() {
  const Task<> signedIn = _currentUser->SignedIn();
  co_await signedIn;
  if (!_guidLoader) AddGameGuidLoader();
  if (!_lastEditedDraft) {
    const Task<> draft = LoadLastEditedDraft();
    co_await draft;
  }
  if (_templates.empty()) {
    const Task<> templates = LoadTemplates();
    co_await templates;
  }
}

Task<> GameTemplateList::LoadLastEditedDraft() {
  Services::Query query{Services::StorePath{"drafts"}};
  query.Where("userId", _currentUser->user.guid).Where("isPublished", false);
  query.OrderBy("publishedAt", true).Limit(1);
  const auto search = GameDataDbCommon::GetGamesFromQuery(query);
  const auto games = co_await search;
  if (games.empty()) co_return;
  _lastEditedDraft = std::make_shared<GameData>(games.front());
  _draftItem = &userGameItem->Instantiate<UserGameItem>(content.Get());
  _draftItem->Initialize(_lastEditedDraft);
  _draftItem->Object().SetSiblingIndex(0);
}

Task<> GameTemplateList::LoadTemplates() {
  const auto search = GameDataDbCommon::GetMostRecentGames(limit, "templates");
  const auto games = co_await search;
  if (_failed) _failed->Destroy();
  // There are always some.
  if (games.empty()) _failed = &failedItem->Instantiate(content.Get());
  for (const GameData& game : games) _templates.push_back(std::make_shared<GameData>(game));
  for (size_t i = 0; i < _templates.size(); ++i)
    templateItem->Instantiate<GameTemplateItem>(content.Get())
        .Initialize(*createUI, _templates[i], int(i) + 1, int(_templates.size()));
  _guidLoader->Object().SetSiblingIndex(int(content->Children().size()));
}

void GameTemplateList::AddGameGuidLoader() {
  _guidLoader = &guidLoader->Instantiate<GameGuidLoader>(content.Get());
}

void GameTemplateList::OnLastEditedDraftDeleted(const std::string& guid) {
  if (!_lastEditedDraft || _lastEditedDraft->guid != guid) return;
  _lastEditedDraft = nullptr;
  _draftItem->Object().Destroy();
  // The carousel looks for the next one when it shows again.
  if (IsLive()) LoadItems().Detach();
}

}  // namespace Kelbo
