/*
 * Turns moments of play into named events with parameters and hands them to the analytics service.
 * The public event methods gather their parameters, partly from arguments and partly from the
 * current state of the game, and all of them end in FireEvent. That one writes to the log, sends
 * to the service, or does both or neither, depending on two separate switches. Sending starts with
 * Initialize; events fired before it are not kept for later.
 */
#include "Database/Analytics.h"

#include "Database/ABTest.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Text/Numbers.h"
#include "Services/AnalyticsLog.h"
#include "Storage/GameData.h"
#include "Storage/GameValues.h"

namespace Kelbo {

using Engine::DateTime;
using Engine::Value;

namespace {

Services::AnalyticsLog& Service() { return Engine::App::Current().System<Services::AnalyticsLog>(); }

// Reads the shared state at the moment of the event, so an event has to be fired while that state
// still belongs to it.
template <class T>
std::shared_ptr<T> State() {
  return Engine::App::Current().assets.Get<T>();
}

// Parameters that several events have.
using Parameter = Value::Map::Entry;
// The largest unit comes first and each has a fixed width, so sorting the texts sorts the times.
// It has no time zone; the parameter's name tells which clock it was.
constexpr const char* sortable = "yyyy-MM-ddTHH:mm:ss";

// The game that is current when the event fires. Events about another game take its guid as an
// argument instead.
Parameter CurrentGuid() { return {"game_guid", State<CurrentGame>()->Guid()}; }
Parameter CurrentName() {
  const auto& game = State<CurrentGame>()->GetGameData();
  // Without a loaded game the parameter is still sent, with an empty name.
  return {"game_name", game ? game->title : ""};
}
// Local and UTC time each ask the clock anew, so the two in one event may be a moment apart.
Parameter LocalTime() { return {"time_local", DateTime::Format(DateTime::UtcNow().LocalParts(), sortable)}; }
Parameter UtcTime() { return {"time_utc", DateTime::UtcNow().Format(sortable)}; }
Parameter Score(const GameRun& run) { return {"score", run.score}; }
Parameter Seconds(const GameRun& run) { return {"unscaled_elapsed_time", run.unscaledElapsedTime}; }
// Sent as a number: 1 for a win, 0 for anything else.
Parameter Result(const GameRun& run) { return {"result", int(run.isWon)}; }
// Whatever the end text holds right now, so it must be set before the event of the game's end.
Parameter SpecificValue() { return {"game_specific_value", State<GameEndText>()->text}; }

// For the log only; the service gets the values with their own types. What is neither text nor a
// whole number is read as a double and shortened to a float.
std::string ToText(const Value& value) {
  if (value.GetKind() == Value::Kind::Text) return value.AsText();
  if (value.GetKind() == Value::Kind::Int) return Engine::ToText(value.AsInt());
  return Engine::ToText(float(value.AsDouble()));
}

}  // namespace

void Analytics::Initialize() {
  Service().SetCollecting(true);
  // The cohorts have to be drawn by now, or there are none to report. They are set before events
  // may pass, so that the first event already counts for its cohort.
  State<ABTestManager>()->SetAnalyticsUserProperties();
  _isEnabled = true;
  Engine::Log::Info("ANALYTICS ENABLED");
}

void Analytics::FireEvent(const Event& event) const {
  // Does not depend on the switch below: events can be read in the log while nothing is sent.
  if (shouldLogEvents) {
    std::string lines;
    // One line for each parameter, for example "    score : 12".
    for (const auto& [name, value] : event.parameters) lines += "    " + name + " : " + ToText(value) + "\n";
    Engine::Log::Info("\n---ANALYTICS---\nEvent: " + event.eventID + "\nParams: \n" + lines + "\n");
  }
  if (_isEnabled) Service().LogEvent(event.eventID, event.parameters);
}

void Analytics::EventGameStarted() const {
  FireEvent({"game_start", {CurrentGuid(), LocalTime(), UtcTime()}});
}

void Analytics::EventGameRestarted(float unscaledElapsedTime) const {
  // Takes the time played as a number, not from a run, and sends neither score nor clock times.
  FireEvent({"game_restart", {CurrentGuid(), {"unscaled_elapsed_time", unscaledElapsedTime}}});
}

void Analytics::EventGameEnded(const GameRun& run) const {
  FireEvent(
      {"game_ended",
       {CurrentGuid(), LocalTime(), UtcTime(), Score(run), SpecificValue(), Seconds(run), Result(run)}});
}

void Analytics::EventGameExit(const GameRun& run, const std::string& context) const {
  // Much like the end of a game, but it says where the player left from and leaves out the clock
  // times.
  FireEvent({"game_exit",
             {CurrentGuid(), Score(run), SpecificValue(), Seconds(run), Result(run), {"origin", context}}});
}

void Analytics::EventTierUnlocked(const std::string& tierGuid, int tierIndex) const {
  FireEvent({"tier_unlocked", {CurrentGuid(), {"tier_guid", tierGuid}, {"tier_index", tierIndex}}});
}

void Analytics::EventGameOfDayDisplayed() const {
  FireEvent({"game_of_day_displayed", {CurrentGuid(), LocalTime(), UtcTime()}});
}

void Analytics::EventGameClicked(const std::string& origin) const {
  // `origin` tells where the click came from, under the same parameter name that leaving a game
  // uses.
  FireEvent({"game_clicked", {CurrentGuid(), LocalTime(), UtcTime(), {"origin", origin}}});
}

void Analytics::EventMainSceneDisplayed() const { FireEvent({"main_scene_displayed"}); }

// The shared body of the four node events that concern the current game. Only the name differs, so
// a parameter added here reaches all four.
void Analytics::FireNodeEvent(const std::string& name, int nodeIndex, const std::string& nodeName) const {
  FireEvent({name, {{"node_index", nodeIndex}, CurrentGuid(), CurrentName(), {"node_name", nodeName}}});
}
void Analytics::EventNodeCompleted(int nodeIndex, const std::string& nodeName) const {
  FireNodeEvent("node_completed", nodeIndex, nodeName);
}
void Analytics::EventNodeStarted(int nodeIndex, const std::string& nodeName) const {
  FireNodeEvent("node_started", nodeIndex, nodeName);
}
void Analytics::EventNodeFailed(int nodeIndex, const std::string& nodeName) const {
  FireNodeEvent("node_failed", nodeIndex, nodeName);
}
void Analytics::EventNodeRestarted(int nodeIndex, const std::string& nodeName) const {
  FireNodeEvent("node_restarted", nodeIndex, nodeName);
}

void Analytics::EventNodeSkipped(const std::string& gameGuid, const std::string& gameName, int nodeIndex,
                                 const std::string& nodeName) const {
  // Has the same parameters as the other node events, but the caller names the game, so it need
  // not be the current one.
  FireEvent({"node_skipped",
             {{"node_index", nodeIndex},
              {"game_guid", gameGuid},
              {"game_name", gameName},
              {"node_name", nodeName}}});
}

void Analytics::EventGameUnlocked(const std::string& gameGuid, const std::string& gameName) const {
  // The game is named by the caller here too, and no clock times are sent.
  FireEvent({"game_unlocked", {{"game_guid", gameGuid}, {"game_name", gameName}}});
}

void Analytics::EventLaunchedFromNotification(const std::string& intentKey) const {
  FireEvent({"launched_from_notification", {{"intent_key", intentKey}, LocalTime(), UtcTime()}});
}

// Ordinary and daily quests send the same parameters; only the event's name tells them apart.
void Analytics::FireQuestEvent(const std::string& name, const std::string& questGuid,
                               const std::string& questName, int questIndex) const {
  FireEvent({name,
             {{"quest_guid", questGuid},
              {"quest_name", questName},
              {"quest_index", questIndex},
              LocalTime(),
              UtcTime()}});
}
void Analytics::EventQuestCompleted(const std::string& questGuid, const std::string& questName,
                                    int questIndex) const {
  FireQuestEvent("quest_completed", questGuid, questName, questIndex);
}
void Analytics::EventDailyQuestCompleted(const std::string& questGuid, const std::string& questName,
                                         int questIndex) const {
  FireQuestEvent("daily_quest_completed", questGuid, questName, questIndex);
}

void Analytics::EventDailyChestClaimed() const {
  FireEvent({"daily_chest_claimed", {LocalTime(), UtcTime()}});
}

void Analytics::EventDailyMegaChestClaimed() const {
  FireEvent({"daily_megachest_claimed", {LocalTime(), UtcTime()}});
}

void Analytics::EventCargoProcessed(const std::string& coinAmount) const {
  // The amount arrives as text and is sent as text, so the service can't add it up as a number.
  // The same holds for the event below.
  FireEvent({"cargo_processed", {{"cargo_coin_amount", coinAmount}, LocalTime(), UtcTime()}});
}

void Analytics::EventCargoAdClicked(const std::string& coinAmount) const {
  FireEvent({"cargo_ad_clicked", {{"cargo_coin_amount", coinAmount}, LocalTime(), UtcTime()}});
}

void Analytics::EventOnboardingStarted() const {
  FireEvent({"onboarding_started", {LocalTime(), UtcTime()}});
}

void Analytics::EventOnboardingEnded() const { FireEvent({"onboarding_ended", {LocalTime(), UtcTime()}}); }

void Analytics::EventMiniGameCompleted(const std::string& gameGuid, const std::string& gameName, int tier,
                                       int node) const {
  // The game comes from the arguments and not from the current state.
  FireEvent({"minigame_completed",
             {LocalTime(),
              UtcTime(),
              {"game_guid", gameGuid},
              {"game_name", gameName},
              {"tier_index", tier},
              {"node_index", node}}});
}

void Analytics::EventAdWatched(const std::string& source) const {
  FireEvent({"ad_watched", {LocalTime(), UtcTime(), {"ad_source", source}}});
}

void Analytics::EventGacha(const std::string& gachaGuid, const std::string& rollType, int level) const {
  FireEvent({"roll_gacha",
             {LocalTime(),
              UtcTime(),
              {"gacha_guid", gachaGuid},
              {"gacha_roll_type", rollType},
              {"gacha_level", level}}});
}

void Analytics::EventRaidLevelComplete(const std::string& raidGuid, const std::string& raidTitle, int level,
                                       bool won) const {
  // The result is a word here, "win" or "lose", whereas the events of a game send 1 or 0.
  FireEvent({"raid_level_complete",
             {LocalTime(),
              UtcTime(),
              {"raid_guid", raidGuid},
              {"raid_title", raidTitle},
              {"raid_level", level},
              {"raid_result", won ? "win" : "lose"}}});
}

void Analytics::EventShopItemPurchased(const std::string& itemGuid) const {
  // Here and in the next event the parameter is just "guid", so only the event's name tells what
  // kind of thing it belongs to.
  FireEvent({"shop_item_purchase", {LocalTime(), UtcTime(), {"guid", itemGuid}}});
}

void Analytics::EventConsumableEffectUsed(const std::string& effectGuid) const {
  FireEvent({"consumable_effect_used", {LocalTime(), UtcTime(), {"guid", effectGuid}}});
}

void Analytics::EventAreaUnlocked(const std::string& areaName, int level) const {
  // The level goes out under the name "area_index", which is the one to look for in reports.
  FireEvent({"area_unlocked", {LocalTime(), UtcTime(), {"area_name", areaName}, {"area_index", level}}});
}

}  // namespace Kelbo
