#include "Engine/Core/Preferences.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"

namespace Engine {

Preferences::Preferences(const std::string& playerFolder, const std::string& profile) {
  if (playerFolder.empty()) return;
  _path = playerFolder + "/preferences/" + Files::SafeName(profile) + ".json";
  if (Files::Exists(_path)) Load();
}

Preferences::~Preferences() {
  try {
    Flush();
  } catch (const std::exception& error) {
    Log::Exception(error);
  }
}

void Preferences::Load() {
  try {
    _entries = Json::Parse(Files::ReadText(_path)).AsMap();
  } catch (const Error& error) {
    std::string aside = _path + ".damaged";
    Log::Error("Preferences start empty, the old ones are kept as " + aside + ": " + error.what());
    Files::Move(_path, aside);
  }
}

int Preferences::GetInt(std::string_view key, int fallback) const {
  const Value* value = _entries.Find(key);
  if (!value || value->GetKind() != Value::Kind::Int) return fallback;
  return int(std::clamp<int64_t>(value->AsInt(), INT_MIN, INT_MAX));
}

float Preferences::GetFloat(std::string_view key, float fallback) const {
  const Value* value = _entries.Find(key);
  return value && value->GetKind() == Value::Kind::Double ? float(value->AsDouble()) : fallback;
}

std::string Preferences::GetText(std::string_view key, std::string_view fallback) const {
  const Value* value = _entries.Find(key);
  return value && value->GetKind() == Value::Kind::Text ? value->AsText() : std::string(fallback);
}

void Preferences::SetFloat(std::string_view key, float value) {
  if (!std::isfinite(value)) throw ArgumentError("A preference must be a finite number.");
  Set(key, value);
}

void Preferences::Set(std::string_view key, Value value) {
  const Value* old = _entries.Find(key);
  if (old && *old == value) return;
  _entries.Set(std::string(key), std::move(value));
  _changed = true;
}

void Preferences::Delete(std::string_view key) { _changed |= _entries.Erase(key); }

void Preferences::DeleteAll() {
  _changed |= !_entries.IsEmpty();
  _entries.Clear();
}

void Preferences::Flush() {
  if (!_changed || _path.empty()) return;
  const std::string text = Json::Write(_entries, true);
  _isUnsaved = true;  // until it is written
  // What no start could read would lose everything: the old file is better.
  if (text.size() > Json::maxBytes) throw FileError("The preferences are too long to be kept.");
  Files::WriteText(_path, text);
  _changed = _isUnsaved = false;
}

void Preferences::FlushSoon() {
  const auto now = std::chrono::steady_clock::now();
  if (!_changed || now < _nextFlush) return;
  _nextFlush = now + std::chrono::milliseconds(250);
  const bool isKnown = _isUnsaved;
  try {
    Flush();
  } catch (const Error& error) {
    if (!isKnown) Log::Exception(error);
  }
}

}  // namespace Engine
