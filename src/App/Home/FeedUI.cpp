#include "App/Home/FeedUI.h"

#include "App/Home/Home.h"
#include "App/Home/VerticalPageScroll.h"
#include "Database/CurrentUser.h"
#include "Database/FeedDataProvider.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneObject.h"
#include "Storage/GameData.h"
#include "Widgets/HomeState.h"

namespace Kelbo {

using Engine::Task;

// ---- Games for the pages

FeedUI::Game FeedUI::GetElementData(int index) {
  const FeedDataProviderBase& feed = *provider;
  if (index < 0 || feed.IsLoading()) return nullptr;
  const int count = feed.Count();
  if (index < feed.StartIndex()) {
    // All that came after it may be gone.
    Load(count > 0 ? provider->LoadBeforeAsync(feed[std::min(count - 1, LOAD_OFFSET)])
                   : provider->LoadInitialAsync());
    return nullptr;
  }
  if (index >= feed.EndIndex()) {
    if (count == feed.capacity) Load(provider->LoadAfterAsync(feed[std::max(count - 1 - LOAD_OFFSET, 0)]));
    return nullptr;
  }
  const int place = index - feed.StartIndex();
  if (place > count) return nullptr;
  // Behind the last one stands the end of the feed: a game without a GUID.
  return place == count ? std::make_shared<GameData>() : feed[place].data;
}

bool FeedUI::IsFeedShorterThan(int index) const {
  return provider->Count() < provider->capacity && index > provider->StartIndex() + provider->Count();
}

// Says whether others came before the player's game, or went.
bool FeedUI::FollowGame() {
  if (_feedUIData->game.empty()) return false;
  for (int place = 0; place < provider->Count(); ++place) {
    const auto& element = (*provider)[place];
    if (element.data->guid == _feedUIData->game)
      return std::exchange(_feedUIData->currentIndex, element.index) != element.index;
  }
  return false;
}

void FeedUI::OnDataLoaded() {
  const bool hasMoved = FollowGame();
  int& index = _feedUIData->currentIndex;
  // The feed may have shrunk since the player was there.
  const int wanted = scroll->IsInitialized() && !hasMoved ? scroll->MiddlePageIndex() : index;
  const bool isCut = IsFeedShorterThan(wanted);
  if (isCut) index = std::max(0, provider->StartIndex() + provider->Count() - 1);
  if (scroll->IsInitialized() && !hasMoved && !isCut) {
    scroll->UpdateData();
    OnPageShown(wanted);
  } else {
    scroll->Initialize([this](int page) { return GetElementData(page); }, index);
  }
  // What lies further on is read next; until then there is nothing to look at.
  loadingPanel->SetActive(provider->IsLoading() && !scroll->ActiveGameData());
  failedPanel->SetActive(false);
}

// ---- Loading

Task<> FeedUI::Watch(Task<> load) {
  try {
    co_await load;
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (...) {
    Engine::Log::CurrentException(this);
    loadingPanel->SetActive(false);
    failedPanel->SetActive(true);
  }
}

Task<> FeedUI::Begin() {
  const Task<> signedIn = _currentUser->SignedIn();
  co_await signedIn;
  failedPanel->SetActive(false);
  Load(provider->LoadInitialAsync());
}

// A first start without a connection: signing in goes on by itself.
Task<> FeedUI::WaitForPlayer() {
  constexpr double patience = 4;
  co_await Engine::Wait::RealSeconds(patience);
  if (_currentUser->SignedIn().IsDone()) co_return;
  loadingPanel->SetActive(false);
  failedPanel->SetActive(true);
}

void FeedUI::Reload() {
  const bool isWaiting = std::exchange(_isWaitingForPlayer, !_currentUser->SignedIn().IsDone());
  failedPanel->SetActive(false);
  // What there was before shows until the new games are there.
  loadingPanel->SetActive(!scroll->ActiveGameData());
  if (_isWaitingForPlayer) WaitForPlayer().Detach();
  if (!isWaiting || !_isWaitingForPlayer) Begin().Detach();
}

void FeedUI::OnEnabled() {
  provider->onDataLoaded.Add(*this, [this] { OnDataLoaded(); });
  scroll->UpdatePageState();
  scroll->OnPageSnappedEvent.Add(*this, [this](int index, const Game&) { OnPageShown(index); });
  scroll->OnNewPageSelectedEvent.Add(*this, [this](int index, const Game& game) { Remember(index, game); });
  // The scroll may have come to rest while this page was away.
  if (scroll->IsInitialized()) OnPageShown(scroll->MiddlePageIndex());
  // From an earlier visit.
  const int place = _feedUIData->currentIndex - provider->StartIndex();
  if (!provider->IsLoading() && place >= 0 && place < provider->Count()) OnDataLoaded();
  if (!_hasStarted) return;
  // Whoever comes from another page only looks, whatever he played before.
  if (const Game game = ActiveGameData()) Remember(scroll->MiddlePageIndex(), game);
  LookForNews().Detach();
}

void FeedUI::OnStart() {
  _hasStarted = true;
  Reload();
}

// Games come, go and are played while another page shows. Without an answer, those that are there
// stay, and so does who is far down, where the news are not.
Task<> FeedUI::LookForNews() {
  if (provider->IsLoading()) co_return Reload();
  const int page = scroll->MiddlePageIndex();
  const auto wantsTop = [=, this] {
    return page > 0 && page == scroll->MiddlePageIndex() && _feedUIData->currentIndex == 0;
  };
  if (provider->StartIndex() > 0 && !wantsTop()) co_return;
  const auto reading = provider->GetInitialSnapshots();
  const Engine::TaskEnd end{reading.State()};
  co_await end;
  if (reading.HasFailed() || !Object().IsActiveInHierarchy()) co_return;
  if (wantsTop()) scroll->SetIndex(0, true);
  Load(provider->LoadInitialAsync(reading));
}

void FeedUI::OnDisabled() {
  provider->onDataLoaded.Remove(*this);
  scroll->OnPageSnappedEvent.Remove(*this);
  scroll->OnNewPageSelectedEvent.Remove(*this);
}

// ---- The player

// Whoever has reached the end has seen all, and so has, as far as he knows, who is back at what was
// the first page. Both come back to the top, where the news are.
void FeedUI::Remember(int index, const Game& game) {
  const bool hasSeenAll = game->guid.empty() || game->guid == _feedUIData->first;
  _feedUIData->currentIndex = hasSeenAll ? 0 : index;
  _feedUIData->game = _feedUIData->currentIndex > 0 ? game->guid : "";
}

void FeedUI::OnPageShown(int index) {
  helperText->SetActive(index == 0 && provider->Count() > 1);
  if (const Game game = ActiveGameData(); index == 0 && game) _feedUIData->first = game->guid;
}

FeedUI::Game FeedUI::ActiveGameData() const { return scroll->ActiveGameData(); }

void FeedUI::PlayGame(const Game& game, const std::string& collection) {
  if (!game || game->guid.empty()) return;
  // The player comes back to it, also where something new comes first by then.
  _feedUIData->currentIndex = scroll->MiddlePageIndex();
  _feedUIData->game = game->guid;
  Home::Of(*this).PlayGame(*game, collection);
}

}  // namespace Kelbo
