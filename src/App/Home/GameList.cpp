#include "App/Home/GameList.h"

#include <algorithm>

#include "App/Home/FeedPageElement.h"
#include "App/Home/Home.h"
#include "Database/CommentsDb.h"
#include "Database/CurrentUser.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Scene/Template.h"
#include "Widgets/HomeState.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {

using Engine::Task;
using Services::DocumentSnapshot;

// ---- A row

void GameListElement::Initialize(Game game, Actions actions) {
  _gameData = std::move(game);
  _actions = std::move(actions);
  const GameData& data = *_gameData;
  thumbnail->SetData(data.isPublished ? ThumbnailType::Game : ThumbnailType::Draft, data);
  // Often several drafts are of one day.
  const auto changed = data.publishedAt.LocalParts();
  createdText->SetText(Engine::DateTime::ShortDate(changed) +
                       (data.isPublished ? "" : Engine::DateTime::Format(changed, ", HH:mm")));
  titleText->SetText(data.title.empty() ? "No name yet" : data.title);
  descriptionText->SetText(data.description);
  descriptionText->Object().SetActive(!data.description.empty());
  for (const auto& button : buttons) button->SetData(_gameData);
  for (const auto& object : draftOnly) object->SetActive(!data.isPublished);
  for (const auto& object : publishedOnly) object->SetActive(data.isPublished);
  const bool isOwn = StateOf<CurrentUser>()->user.guid == data.userId;
  for (const auto& object : ownOnly) object->SetActive(isOwn && object->IsActive());
  if (!data.isPublished) collabButton->SetData(_gameData);
}

void GameListElement::OnTapped() const { Call(_gameData->isPublished ? _actions.play : _actions.edit); }

void GameListElement::OnEnabled() { confirmationBox->SetActive(false); }

void GameListElement::Call(const Action& action) const {
  if (action) action(_gameData);
}

// ---- Pages

void PaginationControl::Initialize(std::function<void()> onNextClicked, std::function<void()> onPrevClicked) {
  _onNextClicked = std::move(onNextClicked);
  _onPrevClicked = std::move(onPrevClicked);
}

void PaginationControl::Show(bool next, bool previous) {
  nextButton->Object().SetActive(next);
  prevButton->Object().SetActive(previous);
}

void PaginationControl::OnNextClicked() const {
  if (_onNextClicked) _onNextClicked();
}
void PaginationControl::OnPrevClicked() const {
  if (_onPrevClicked) _onPrevClicked();
}

// ---- Loading

std::string GameList::UserId() const { return _currentUser->user.guid; }

void GameList::OnEnabled() { LoadForUser().Detach(); }

Task<> GameList::LoadForUser() {
  const Task<> signedIn = _currentUser->SignedIn();
  if (!signedIn.IsDone()) WaitForPlayer().Detach();
  co_await signedIn;
  const Task<> loading = LoadInitial();
  co_await loading;
}

// A first start without a connection: signing in goes on by itself.
Task<> GameList::WaitForPlayer() {
  constexpr double patience = 4;
  failedPanel->SetActive(false);
  co_await Engine::Wait::RealSeconds(patience);
  if (!_currentUser->SignedIn().IsDone()) failedPanel->SetActive(true);
}

Task<> GameList::LoadInitial() {
  return Load(query->GetGamesAfter(query->GetNextQuery(UserId(), queryLimit), {}), Place::First);
}
Task<> GameList::LoadAfter(DocumentSnapshot document) {
  return Load(query->GetGamesAfter(query->GetNextQuery(UserId(), queryLimit), std::move(document)),
              Place::Later);
}
Task<> GameList::LoadBefore(DocumentSnapshot document) {
  return Load(query->GetGamesBefore(query->GetPreviousQuery(UserId(), queryLimit), std::move(document)),
              Place::Earlier);
}

Task<> GameList::Load(Task<PaginatedGames> reading, Place place) {
  const LoadingBlock block = Home::Of(*this).loadingUI->CreateLoadingBlock(loadHintText);
  const int load = ++_loads;
  const PaginatedGames page = co_await reading;
  if (load != _loads) co_return;
  // What shows already is better than nothing.
  if (page.hasFailed && place != Place::First) {
    Home::Of(*this).Say("The games can't get here. Are you online?");
    co_return;
  }
  const bool isFull = int(page.games.size()) >= queryLimit;
  // The start of the list, maybe without some that were deleted: it begins anew.
  if (place == Place::Earlier && !isFull) {
    const Task<> first = LoadInitial();
    co_await first;
    co_return;
  }
  if (page.games.empty() && place == Place::Later) co_return;
  emptyPanel->SetActive(page.games.empty() && page.friendsGames.empty() && !page.hasFailed);
  failedPanel->SetActive(page.hasFailed);
  ClearList();
  PopulateList(page);
  const bool hasNext = place == Place::Earlier || isFull;
  const bool hasPrevious = place != Place::First;
  _isFirstPage = !hasPrevious;
  if (hasNext || hasPrevious) AddPaginationElement(hasNext, hasPrevious);
}

void GameList::ClearList() {
  content->DestroyChildren();
  scrollRect->SetVerticalPosition(1);
  _games.clear();
}

void GameList::PopulateList(const PaginatedGames& page) {
  _firstDocument = page.firstDocument;
  _lastDocument = page.lastDocument;
  const GameListElement::Actions actions{[this](const auto& game) { OnGamePlay(*game); },
                                         [this](const auto& game) { Home::Of(*this).EditDraft(game->guid); },
                                         [this](const auto& game) { DeleteGameAsync(game).Detach(); },
                                         [this](const auto& game) { Home::Of(*this).onShowComments(game); }};
  std::vector<GameData> games = page.games;
  games.resize(std::min(games.size(), size_t(queryLimit - 1)));
  games.insert(games.end(), page.friendsGames.begin(), page.friendsGames.end());
  std::ranges::stable_sort(games, std::greater<>(), &GameData::publishedAt);
  for (GameData& game : games) {
    _games.push_back(std::make_shared<GameData>(std::move(game)));
    row->Instantiate<GameListElement>(content.Get()).Initialize(_games.back(), actions);
  }
}

void GameList::AddPaginationElement(bool hasNext, bool hasPrevious) {
  auto& control = paginationElement->Instantiate<PaginationControl>(content.Get());
  control.Initialize([this] { Next(); }, [this] { Previous(); });
  if (!hasNext) control.HideNextButton();
  if (!hasPrevious) control.HidePrevButton();
}

// ---- What rows do

void GameList::OnGamePlay(const GameData& game) {
  Home::Of(*this).PlayGame(game, CloneButton::GetCollection(game.isPublished));
}

Task<> GameList::DeleteGameAsync(std::shared_ptr<GameData> game) {
  const Engine::Ref<Home> home = &Home::Of(*this);
  try {
    const LoadingBlock block = home->loadingUI->CreateLoadingBlock(deleteHintText);
    const Task<> deletion = Functions::DeleteGame(CloneButton::GetCollection(game->isPublished), game->guid);
    co_await deletion;
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (...) {
    Engine::Log::CurrentException(this);
    home->Say("It is still there. Are you online?");
    co_return;
  }
  home->onDraftDeleted(game->guid);
  const Task<> reload = ReloadWithout(game->guid);
  co_await reload;
}

Task<> GameList::ReloadWithout(std::string guid) {
  if (_isFirstPage) return LoadInitial();
  for (const auto& game : _games)
    if (game->guid != guid)
      return LoadAfter({Services::StorePath{CloneButton::GetCollection(game->isPublished), game->guid},
                        std::make_shared<const Engine::Value>(Engine::ToValue(*game))});
  return LoadBefore(_firstDocument);
}

// ---- Profiles

void UserProfileGameList::OnEnabled() {
  if (_userId == _user->UserId()) return;
  _userId = _user->UserId();
  Reload();
}

}  // namespace Kelbo
