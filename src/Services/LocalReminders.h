#pragma once

#include "Engine/Core/Value.h"
#include "Services/Reminders.h"

namespace Services {

// Keeps them in a file, from which the desktop can show them:
// {"channels": …, "reminders": {"17": {"title", "text", "time", …}}, "opened": "17"}.
// Whoever opens the program from one names it there as "opened".
class LocalReminders : public Reminders {
 public:
  explicit LocalReminders(std::string path) : _path(std::move(path)) {}

  void RegisterChannel(const std::string& id, const std::string& name, const std::string& description,
                       int importance) override;
  int Schedule(const std::string& channel, const Reminder& reminder) override;
  void Cancel(int id) override;
  std::string OpenedBy() override;

 private:
  Engine::Value::Map Read() const;
  void Write(const Engine::Value::Map& content) const;

  std::string _path;  // empty: nothing is kept
};

}  // namespace Services
