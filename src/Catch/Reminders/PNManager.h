#pragma once

#include <string>
#include <vector>

#include "Foundation/Singleton.h"

namespace Services {
class Reminders;
}

namespace Kelbo {

class PushNotification;

// Lets the device remind the player of the game, but only while they are away: what is
// due is scheduled when they leave, and cancelled when they are back.
class PNManager : public Singleton<PNManager> {
 public:
  void QueueNotifications();
  void CancelNotifications();

  void OnLateUpdate() override;

 protected:
  void Initialize() override;

 private:
  void TrySendNotificationLaunchEvent();
  void TryQueueNotification(const PushNotification& notification);
  static std::vector<std::string> GetNotificationIDs();

  Services::Reminders* _pnSystem = nullptr;
  bool _isAway = false;
};

}  // namespace Kelbo
