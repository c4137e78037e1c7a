/*
 * Keeps channels and reminders in one JSON file, without a copy in memory. Each public method
 * reads the whole file, changes the map and writes it back, so a change made by the desktop
 * between two calls is seen. With an empty path Read gives an empty map and Write does nothing, so
 * Schedule then returns 1 each time.
 */
#include "Services/LocalReminders.h"

#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"

namespace Services {

using Engine::Value;

Value::Map LocalReminders::Read() const {
  if (_path.empty() || !Engine::Files::Exists(_path)) return {};
  try {
    // Content that raises an Engine::Error counts as empty, and the next Write replaces the file.
    return Engine::Json::Parse(Engine::Files::ReadText(_path)).AsMap();
  } catch (const Engine::Error& error) {
    Engine::Log::Warning("The reminders begin anew: " + std::string(error.what()));
    return {};
  }
}

void LocalReminders::Write(const Value::Map& content) const {
  if (!_path.empty()) Engine::Files::WriteText(_path, Engine::Json::Write(content, true));
}

// Makes the entry a map if it is missing or of another kind. The result refers into `content`, so
// changes to it are written along with that.
static Value::Map& Part(Value::Map& content, const char* name) {
  Value& part = content[name];
  if (part.GetKind() != Value::Kind::Map) part = Value::Map();
  return part.AsMap();
}

static std::string TextOf(const Value* value) {
  return value && value->GetKind() == Value::Kind::Text ? value->AsText() : "";
}

void LocalReminders::RegisterChannel(const std::string& id, const std::string& name,
                                     const std::string& description, int importance) {
  Value::Map content = Read();
  Part(content, "channels")
      .Set(id, Value::Map{{"name", name}, {"description", description}, {"importance", int64_t(importance)}});
  Write(content);
}

int LocalReminders::Schedule(const std::string& channel, const Reminder& reminder) {
  Value::Map content = Read();
  Value::Map& reminders = Part(content, "reminders");
  // Takes the lowest free number: with 1, 2 and 4 in the file the new one is 3. The number of a
  // cancelled reminder can therefore come back.
  int id = 1;
  while (reminders.Contains(std::to_string(id))) ++id;
  reminders.Set(std::to_string(id), Value::Map{{"channel", channel},
                                               {"title", reminder.title},
                                               {"text", reminder.text},
                                               {"smallIcon", reminder.smallIcon},
                                               {"largeIcon", reminder.largeIcon},
                                               {"time", reminder.time.ToIso()},
                                               {"intent", reminder.intent}});
  Write(content);
  return id;
}

void LocalReminders::Cancel(int id) {
  Value::Map content = Read();
  if (Part(content, "reminders").Erase(std::to_string(id))) Write(content);
}

std::string LocalReminders::OpenedBy() {
  Value::Map content = Read();
  const std::string opened = TextOf(content.Find("opened"));
  if (opened.empty()) return "";
  // A reminder that was cancelled meanwhile gives an empty key, but the mark is still removed, so
  // that a second call does not report the same opening again.
  const Value* reminder = Part(content, "reminders").Find(opened);
  const std::string key = reminder ? TextOf(reminder->Find("intent")) : "";
  content.Erase("opened");
  Write(content);
  return key;
}

}  // namespace Services
