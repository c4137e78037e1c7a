#include "Services/LocalAnalyticsLog.h"

#include "Engine/Core/DateTime.h"
#include "Engine/Core/Log.h"
#include "Services/LineLog.h"

namespace Services {

using Engine::Value;

void LocalAnalyticsLog::LogEvent(std::string name, Value::Map parameters) {
  if (_collecting) Write({{"event", std::move(name)}, {"parameters", std::move(parameters)}});
}

void LocalAnalyticsLog::SetUserProperty(std::string name, std::string value) {
  Write({{"userProperty", std::move(name)}, {"value", std::move(value)}});
}

void LocalAnalyticsLog::Write(Value::Map entry) {
  entry.Set("time", Engine::DateTime::UtcNow().ToIso());
  _worker.Add([this, entry = std::move(entry)] {
    try {
      AppendLine(_path, entry, _maxBytes);
    } catch (const Engine::Error& error) {
      Engine::Log::Exception(error);
    }
  });
}

}  // namespace Services
