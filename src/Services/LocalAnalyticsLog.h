#pragma once

#include "Services/AnalyticsLog.h"
#include "Services/Worker.h"

namespace Services {

// One line of JSON for each event. A full file becomes the old one, so that both
// together never take more than twice the limit.
class LocalAnalyticsLog : public AnalyticsLog {
 public:
  static constexpr size_t maxFileBytes = 4u << 20;

  LocalAnalyticsLog(Engine::Scheduler& scheduler, std::string path, size_t maxBytes = maxFileBytes)
      : _path(std::move(path)), _maxBytes(maxBytes), _worker(scheduler) {}

  void SetCollecting(bool collecting) override { _collecting = collecting; }
  void LogEvent(std::string name, Engine::Value::Map parameters) override;
  void SetUserProperty(std::string name, std::string value) override;

 private:
  void Write(Engine::Value::Map entry);

  std::string _path;
  size_t _maxBytes;
  bool _collecting = false;
  Worker _worker;
};

}  // namespace Services
