#include "Database/PlayedGames.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <utility>

#include "Database/CohortValue.h"
#include "Database/CurrentUser.h"
#include "Database/PlayedGame.h"
#include "Database/QuestDB.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Text/Strings.h"
#include "Foundation/Collections.h"
#include "Services/DocumentStore.h"
#include "Services/PlayedRecords.h"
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

Value::Map Parse(const std::string& records) {
  try {
    return records.empty() ? Value::Map() : Engine::Json::Parse(records).AsMap();
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
    return {};
  }
}

Value::Map Unsent(const std::string& userId) { return Parse(ThisDevice().GetText(UnsentKey(userId))); }

// Other windows have theirs in the same place.
void ChangeUnsent(const std::string& userId, std::function<void(Value::Map&)> change) {
  ThisDevice().ChangeText(UnsentKey(userId), [change = std::move(change)](const std::string& text) {
    Value::Map records = Parse(text);
    change(records);
    return records.IsEmpty() ? "" : Engine::Json::Write(records);
  });
}

PlayedGameData ToRecord(const Value& value) {
  PlayedGameData data;
  Engine::FromValue(data, value);
  return data;
}

Value ToValue(const PlayedGame& game) {
  PlayedGameData data;
  game.WriteTo(data);
  return Engine::ToValue(data);
}

// Each by itself: one that the cloud refuses keeps no other from it.
Task<> Send(std::string userId, std::string guid, Value record) {
  const Task<> writing = QuestDB::SavePlayedGame(userId, ToRecord(record));
  co_await writing;
  ChangeUnsent(userId, [guid, record](Value::Map& waiting) {
    const Value* now = waiting.Find(guid);
    if (now && *now == record) waiting.Erase(guid);
  });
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
  const bool isFirst = before.empty(),
             comesAlong = isFirst || (wasGuest && !_isGuest && !_currentUser->hasReturned);
  if (!isFirst) _games.clear();
  _loading = {};
  for (const auto& [guid, record] : Unsent(player)) Join(record);
  if (comesAlong) {
    for (const auto& [guid, record] : Unsent(before)) {
      Join(record);
      Save(guid);
    }
    ChangeUnsent(before, [](Value::Map& waiting) { waiting.Clear(); });
  }
  if (!player.empty()) Load().Detach();
}

Task<> PlayedGames::Load() {
  if (!HasCloud()) co_return;
  const Task<> signedIn = _currentUser->SignedIn();
  co_await signedIn;
  FollowAccount();
  if (!_loading.IsSet() || _loading.IsDone()) _loading = Read(_userId);
  const Task<> loading = _loading;
  co_await loading;
}

Task<> PlayedGames::Read(std::string userId) {
  const auto reading = QuestDB::LoadPlayedGames(userId);
  const std::vector<PlayedGameData> records = co_await reading;
  if (userId != _userId) co_return;
  for (const PlayedGameData& data : records) Join(Engine::ToValue(data));
  // What other windows have earned, too.
  for (const auto& [guid, record] : Unsent(userId)) Join(record);
  SendUnsent();
}

// What was played before the answer came counts, too.
void PlayedGames::Join(const Value& known) {
  const auto game = Record(ToRecord(known).guid);
  const PlayedGameData joined =
      ToRecord(Services::JoinPlayedGames(ToValue(*game), known, QuestDB::TierOrder()));
  game->tier = joined.tier;
  game->collectedOn = joined.collectedOn;
  for (const QuestProgressData& quest : joined.progress)
    static_cast<QuestProgressData&>(game->GetOrCreateQuestProgress(quest.guid)) = quest;
}

std::shared_ptr<PlayedGame> PlayedGames::GetOrCreatePlayedGame(std::string_view guid) {
  FollowAccount();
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
  const Value record = ToValue(*GetOrCreatePlayedGame(gameGuid));
  ChangeUnsent(_userId, [gameGuid, record, tiers = QuestDB::TierOrder()](Value::Map& waiting) {
    Value& other = waiting[gameGuid];
    other = Services::JoinPlayedGames(other, record, tiers);
  });
  SendUnsent();
}

void PlayedGames::SaveAnew(const std::string& gameGuid) {
  if (!HasCloud()) return;
  GetOrCreatePlayedGame(gameGuid);
  ChangeUnsent(_userId, [gameGuid](Value::Map& waiting) { waiting.Erase(gameGuid); });
  QuestDB::DeletePlayedGame(_userId, gameGuid).Detach();
  Save(gameGuid);
}

void PlayedGames::SendUnsent() {
  if (_userId.empty()) return;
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
