/*
 * Schedules reminders with the device when the player leaves or the app quits, and takes them back
 * on return. Each PushNotification asset is asked through its trigger whether and when it is due.
 * The ids that the service returns go as a JSON list into the preferences, which is how a later
 * run can cancel what this one scheduled. `_isAway` lets one departure queue only once, and
 * cancelling resets it.
 */
#include "Catch/Reminders/PNManager.h"

#include "Catch/Reminders/PushNotification.h"
#include "Database/Analytics.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Input/Background.h"
#include "Engine/Text/Format.h"
#include "Engine/Text/Numbers.h"
#include "Foundation/Collections.h"
#include "Services/Reminders.h"

namespace Kelbo {
namespace {

// The ids of what is scheduled.
constexpr const char* cacheKey = "CachedNotifications";
constexpr const char* channelID = "kelboDefaultChannel";
constexpr const char* sendPNFormat =
    "\n---SEND PUSH NOTIFICATION---\nTitle: {0}\nMessage: {1}\nID: {2}\nScheduled at: {3}\n";
constexpr const char* cancelPNFormat = "\n---CANCEL PUSH NOTIFICATION---\nID: {0}\n";

Engine::Preferences& Stored() { return Engine::App::Current().preferences; }

}  // namespace

// Without a reminder service no background callback is added, so that callback can use `_pnSystem`
// unchecked. The cancelling here also takes back what an earlier run left scheduled.
void PNManager::Initialize() {
  _pnSystem = Engine::App::Current().FindSystem<Services::Reminders>();
  if (!_pnSystem) return;
  _pnSystem->RegisterChannel(channelID, "Default Channel", "Generic notifications", 3);
  TrySendNotificationLaunchEvent();
  CancelNotifications();
  Engine::Background::Get().changed.Add(*this, [this](bool isAway) {
    if (isAway) return QueueNotifications();
    TrySendNotificationLaunchEvent();
    CancelNotifications();
  });
}

// Closing the program is leaving it, too.
void PNManager::OnLateUpdate() {
  if (Engine::App::Current().IsQuitting()) QueueNotifications();
}

void PNManager::TrySendNotificationLaunchEvent() {
  const std::string key = _pnSystem->OpenedBy();
  const auto* analytics = Analytics::Instance();
  if (!key.empty() && analytics) analytics->EventLaunchedFromNotification(key);
}

void PNManager::QueueNotifications() {
  // Leaving and quitting can both arrive, and the quit check repeats with each late update; only
  // the first call since the last cancel gets past this.
  if (!_pnSystem || std::exchange(_isAway, true)) return;
  // One that fails must not stop the others.
  for (const auto& notification : Engine::App::Current().assets.All<PushNotification>()) try {
      TryQueueNotification(*notification);
    } catch (const Engine::Error& error) {
      Engine::Log::Exception(error, this);
    }
  // Flushed at once, since the process may be ended while it is in the background, and the next
  // start needs the ids.
  Stored().Flush();
}

void PNManager::TryQueueNotification(const PushNotification& notification) {
  if (!notification.trigger->ShouldTrigger()) return;
  const Engine::DateTime time =
      Engine::DateTime::UtcNow() + Engine::TimeSpan::Seconds(notification.trigger->TimeUntilTriggered());
  const std::string text = notification.text();
  const int id = _pnSystem->Schedule(channelID, {notification.header, text, notification.smallIcon,
                                                 notification.largeIcon, time, notification.intentKey});
  Engine::Log::Info(Engine::Format(sendPNFormat, notification.header, text, id,
                                   Engine::DateTime::Format(time.LocalParts(), "dd/MM/yyyy HH:mm:ss")));
  // Stored after each notification and not once at the end, so the ids already scheduled are kept
  // if a later one throws. With "4" stored, id 7 makes the list "4", "7".
  std::vector<std::string> ids = GetNotificationIDs();
  AddUnique(ids, std::to_string(id));
  Stored().SetText(cacheKey, Engine::Json::Write(Engine::Value::List(ids.begin(), ids.end())));
}

std::vector<std::string> PNManager::GetNotificationIDs() {
  std::vector<std::string> ids;
  const std::string text = Stored().GetText(cacheKey);
  if (text.empty()) return ids;
  // A damaged list must not end all reminders.
  try {
    const Engine::Value stored = Engine::Json::Parse(text);
    for (const Engine::Value& id : stored.AsList()) ids.push_back(id.AsText());
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
  }
  return ids;
}

void PNManager::CancelNotifications() {
  _isAway = false;
  for (const std::string& id : GetNotificationIDs()) {
    // An entry that is no number is skipped, and the ids after it are still cancelled.
    if (const auto number = Engine::ParseInt64(id)) _pnSystem->Cancel(int(*number));
    Engine::Log::Info(Engine::Format(cancelPNFormat, id));
  }
  Stored().Delete(cacheKey);
}

}  // namespace Kelbo
