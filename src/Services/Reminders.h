#pragma once

#include <string>

#include "Engine/Core/DateTime.h"

namespace Services {

// What the device shows while the program is closed.
struct Reminder {
  std::string title, text;
  std::string smallIcon, largeIcon;
  Engine::DateTime time;
  std::string intent;  // comes back if the reminder opens the program
};

class Reminders {
 public:
  virtual ~Reminders() = default;
  virtual void RegisterChannel(const std::string& id, const std::string& name, const std::string& description,
                               int importance) = 0;
  // Gives its id.
  virtual int Schedule(const std::string& channel, const Reminder& reminder) = 0;
  virtual void Cancel(int id) = 0;
  // Of the one that opened the program; empty: none did.
  virtual std::string OpenedBy() = 0;
};

}  // namespace Services
