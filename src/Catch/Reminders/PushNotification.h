#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"

namespace Kelbo {

// Whether the player is to be reminded of something, and when.
class PNTriggerBase : public Engine::Asset {
 public:
  virtual bool ShouldTrigger() const = 0;
  virtual int TimeUntilTriggered() const = 0;  // seconds
  // What it is about, for the {0} in the text.
  virtual std::string Subject() const { return ""; }
};

class SimpleTimerTrigger : public PNTriggerBase {
 public:
  static void Describe(Engine::Fields<SimpleTimerTrigger>& f);
  int time = 0;
  bool ShouldTrigger() const override { return true; }
  int TimeUntilTriggered() const override { return time; }
};

// The wheel can be turned again.
class BuffWheelRefreshTrigger : public PNTriggerBase {
 public:
  bool ShouldTrigger() const override;
  int TimeUntilTriggered() const override;
};

// Of the generator whose upgrade began first.
class BuildingUpgradeEventTrigger : public PNTriggerBase {
 public:
  bool ShouldTrigger() const override;
  int TimeUntilTriggered() const override;
  std::string Subject() const override;
};

// Tomorrow's weather is a special one.
class WeatherEventTrigger : public PNTriggerBase {
 public:
  bool ShouldTrigger() const override;
  int TimeUntilTriggered() const override;
  std::string Subject() const override;
};

class PushNotification : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<PushNotification>& f);

  std::string header;
  std::string smallIcon, largeIcon;
  std::string intentKey;  // reported when it opens the game
  std::shared_ptr<PNTriggerBase> trigger;
  std::string text() const;

 private:
  std::string _text;
};

}  // namespace Kelbo
