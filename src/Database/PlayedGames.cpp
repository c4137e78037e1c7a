#include "Database/PlayedGames.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <utility>

#include "Database/CohortValue.h"
#include "Database/CurrentUser.h"
#include "Database/PlayedGame.h"
#include "Database/QuestDB.h"
#include "Database/WriteOnlyTransaction.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Text/Strings.h"
#include "Foundation/Collections.h"
#include "Services/DocumentStore.h"
#include "Tables/TierLibrary.h"

namespace Kelbo {

using Engine::Task;
using Engine::Value;

namespace {

constexpr const char* openRewardKey = "open_reward";

Engine::Preferences& ThisDevice() { return Engine::App::Current().preferences; }

TierLibrary& Tiers() { return *Engine::App::Current().assets.Get<TierLibrary>(); }

// Tools play without a cloud.
bool HasCloud() { return Engine::App::Current().FindSystem<Services::DocumentStore>() != nullptr; }

// ---- Records that have not reached the cloud wait on this device, by game

std::string UnsentKey(const std::string& userId) { return "unsent_played_games_" + userId; }

Value::Map Unsent(const std::string& userId) {
  const std::string text = ThisDevice().GetText(UnsentKey(userId));
  try {
    return text.empty() ? Value::Map() : Engine::Json::Parse(text).AsMap();
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
    return {};
  }
}

void SetUnsent(const std::string& userId, const Value::Map& records) {
  if (records.IsEmpty()) return ThisDevice().Delete(UnsentKey(userId));
  ThisDevice().SetText(UnsentKey(userId), Engine::Json::Write(records));
}

PlayedGameData ToRecord(const Value& value) {
  PlayedGameData data;
  Engine::FromValue(data, value);
  return data;
}

// Each by itself: one that the cloud refuses keeps no other from it.
Task<> Send(std::string userId, std::string guid, Value record) {
  WriteOnlyTransaction batch;
  QuestDB::SavePlayedGame(batch, userId, ToRecord(record));
  const Task<> writing = batch.CommitAsync();
  co_await writing;
  Value::Map waiting = Unsent(userId);
  const Value* now = waiting.Find(guid);
  if (now && *now == record) waiting.Erase(guid);
  SetUnsent(userId, waiting);
}

}  // namespace

void PlayedGames::Describe(Engine::Fields<PlayedGames>& f) {
  f.Field("currentNodeIndexKey", &PlayedGames::currentNodeIndexKey)
      .Field("currentCountKey", &PlayedGames::currentCountKey)
      .Field("initialCurrencyValue", &PlayedGames::initialCurrencyValue);
}

// ---- Quests and tiers

void PlayedGames::FollowAccount() {
  const std::string& player = _currentUser->user.guid;
  const bool wasGuest = std::exchange(_isGuest, _currentUser->isAnonymous);
  if (player == _userId) return;
  const std::string before = std::exchange(_userId, player);
  // What was played before there was an account belongs to the first one, and guests take
  // theirs along when they sign in.
  const bool isFirst = before.empty(), comesAlong = isFirst || (wasGuest && !_isGuest);
  if (!isFirst) _games.clear();
  _loading = {};
  for (const auto& [guid, record] : Unsent(player)) Join(ToRecord(record));
  if (comesAlong) {
    for (const auto& [guid, record] : Unsent(before)) {
      Join(ToRecord(record));
      Save(guid);
    }
    SetUnsent(before, {});
  }
  if (!player.empty()) Load().Detach();
}

// Whatever another window earns passes through the preferences. Until it has joined these
// records, none of them is sent: they would take its place.
void PlayedGames::FollowOtherWindows() {
  const int writes = ThisDevice().ForeignWrites();
  if (std::exchange(_foreignWrites, writes) == writes || _userId.empty()) return;
  for (const auto& [guid, record] : Unsent(_userId)) Join(ToRecord(record));
  _loading = {};
  Load().Detach();
}

Task<> PlayedGames::Load() {
  if (!HasCloud()) co_return;
  const Task<> signedIn = _currentUser->SignedIn();
  co_await signedIn;
  FollowAccount();
  if (!_loading.IsSet() || (_loading.IsDone() && _loading.HasFailed())) _loading = Read(_userId);
  const Task<> loading = _loading;
  co_await loading;
  SendUnsent().Detach();
}

Task<> PlayedGames::Read(std::string userId) {
  const auto reading = QuestDB::LoadPlayedGames(userId);
  const std::vector<PlayedGameData> records = co_await reading;
  if (userId != _userId) co_return;
  for (const PlayedGameData& data : records) Join(data);
  for (const auto& [guid, record] : Unsent(userId)) Save(guid);
}

// What was played before the answer came counts, too.
void PlayedGames::Join(const PlayedGameData& data) {
  PlayedGame stored;
  stored.Initialize(data);
  stored.Validate(Tiers());
  const auto game = Record(data.guid);
  if (!Tiers().IsTierCollected(stored.tier, game->tier)) {
    game->tier = stored.tier;
    game->collectedOn = stored.collectedOn;
  }
  for (const auto& quest : stored.progress) {
    QuestProgress& record = game->GetOrCreateQuestProgress(quest->guid);
    record.progress = std::max(record.progress, quest->progress);
    record.completed = record.completed || quest->completed;
  }
}

std::shared_ptr<PlayedGame> PlayedGames::GetOrCreatePlayedGame(std::string_view guid) {
  FollowAccount();
  FollowOtherWindows();
  return Record(guid);
}

std::shared_ptr<PlayedGame> PlayedGames::ResetPlayedGame(std::string_view guid) {
  const auto before = GetOrCreatePlayedGame(guid);
  std::erase(_games, before);
  return Record(guid);
}

std::shared_ptr<PlayedGame> PlayedGames::Record(std::string_view guid) {
  const auto known = Find(_games, [&](const auto& game) { return game->guid == guid; });
  if (known) return known;
  _games.push_back(std::make_shared<PlayedGame>(std::string(guid), Tiers().GetDefaultTierGuid()));
  return _games.back();
}

void PlayedGames::Save(const std::string& gameGuid) {
  if (!HasCloud()) return;
  PlayedGameData data;
  GetOrCreatePlayedGame(gameGuid)->WriteTo(data);
  Value::Map waiting = Unsent(_userId);
  waiting.Set(gameGuid, Engine::ToValue(data));
  SetUnsent(_userId, waiting);
  SendUnsent().Detach();
}

// Never over what is not known yet: the records wait until it is.
Task<> PlayedGames::SendUnsent() {
  if (!_loading.IsSet() || !_loading.IsDone() || _loading.HasFailed()) co_return;
  for (const auto& [guid, record] : Unsent(_userId)) Send(_userId, guid, record).Detach();
}

// ---- The map

int PlayedGames::CurrentNodeIndex() const { return ThisDevice().GetInt(currentNodeIndexKey); }

void PlayedGames::AdvanceNode() const {
  ThisDevice().ChangeInt(currentNodeIndexKey, 0,
                         [next = CurrentNodeIndex() + 1](int index) { return std::max(index, next); });
}

int PlayedGames::GetCurrency() const {
  if (!ThisDevice().Has(currentCountKey))
    ThisDevice().ChangeInt(currentCountKey, initialCurrencyValue ? initialCurrencyValue->Value() : 0,
                           [](int coins) { return coins; });
  return ThisDevice().GetInt(currentCountKey);
}

// By the difference: another window may earn or spend at the same moment.
void PlayedGames::SetCurrency(int amount) const {
  const int64_t gain = int64_t(amount) - ThisDevice().GetInt(currentCountKey);
  ThisDevice().ChangeInt(currentCountKey, 0,
                         [gain](int coins) { return int(std::clamp<int64_t>(coins + gain, 0, INT_MAX)); });
}

std::string PlayedGames::OpenReward() const {
  return Engine::Split(ThisDevice().GetText(openRewardKey), ",").back();
}

void PlayedGames::SetOpenReward(const std::string& gameGuid) {
  const std::string closed = gameGuid.empty() ? OpenReward() : _ownReward;
  _ownReward = gameGuid;
  ThisDevice().ChangeText(openRewardKey, [closed, gameGuid](const std::string& text) {
    std::vector<std::string> games = Engine::Split(text, ",");
    if (const auto found = std::ranges::find(games, closed); found != games.end()) games.erase(found);
    games.push_back(gameGuid);
    std::erase(games, "");
    return Engine::Join(games, ",");
  });
}

}  // namespace Kelbo
