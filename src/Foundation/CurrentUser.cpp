#include "Foundation/CurrentUser.h"

#include "Database/CohortValue.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Preferences.h"
#include "Foundation/Collections.h"
#include "Foundation/PlayedGame.h"

namespace Kelbo {

namespace {
Engine::Preferences& ThisDevice() { return Engine::App::Current().preferences; }
}  // namespace

void CurrentUser::Describe(Engine::Fields<CurrentUser>& f) {
  f.Field("currentNodeIndexKey", &CurrentUser::currentNodeIndexKey)
      .Field("currentCountKey", &CurrentUser::currentCountKey)
      .Field("initialCurrencyValue", &CurrentUser::initialCurrencyValue);
}

void CurrentUser::Initialize(UserData userData, bool anonymous) {
  user = std::move(userData);
  isAnonymous = anonymous;
  _signedIn.Set();
}

void CurrentUser::SetPlayedGames(std::vector<std::shared_ptr<PlayedGame>> playedGames) {
  _playedGames = std::move(playedGames);
}

std::shared_ptr<PlayedGame> CurrentUser::GetOrCreatePlayedGame(std::string_view guid) {
  auto known = Find(_playedGames, [&](const auto& game) { return game->guid == guid; });
  if (known) return known;
  if (!tierLibrary) throw Engine::MissingObjectError("There are no tiers for a played game.");
  _playedGames.push_back(std::make_shared<PlayedGame>(std::string(guid), tierLibrary->GetDefaultTierGuid()));
  return _playedGames.back();
}

std::shared_ptr<PlayedGame> CurrentUser::ResetPlayedGame(std::string_view guid) {
  std::erase_if(_playedGames, [&](const auto& game) { return game->guid == guid; });
  return GetOrCreatePlayedGame(guid);
}

int CurrentUser::CurrentNodeIndex() const { return ThisDevice().GetInt(currentNodeIndexKey); }

void CurrentUser::AdvanceNode() const {
  ThisDevice().SetInt(currentNodeIndexKey, CurrentNodeIndex() + 1);
  ThisDevice().Flush();
}

int CurrentUser::GetCurrency() const {
  if (!ThisDevice().Has(currentCountKey))
    SetCurrency(initialCurrencyValue ? initialCurrencyValue->Value() : 0);
  return ThisDevice().GetInt(currentCountKey);
}

void CurrentUser::SetCurrency(int amount) const { ThisDevice().SetInt(currentCountKey, amount); }

}  // namespace Kelbo
