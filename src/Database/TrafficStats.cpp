#include "Database/TrafficStats.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Text/Format.h"
#include "Engine/Text/Utf.h"

namespace Kelbo {

namespace {

using Engine::Value;

// The characters of the values written out line by line, each with its name.
int64_t SizeOf(const Value& value) {
  switch (value.GetKind()) {
    case Value::Kind::Text:
      return Engine::Utf16Length(value.AsText()) + 1;
    case Value::Kind::Int:
      return int64_t(std::to_string(value.AsInt()).size()) + 1;
    case Value::Kind::Double: {
      // Most are of single precision, and shorter as such.
      const double number = value.AsDouble();
      const bool isSingle = double(float(number)) == number;
      const std::string text =
          isSingle ? Engine::Format("{0}", float(number)) : Engine::Format("{0}", number);
      return int64_t(text.size()) + 1;
    }
    case Value::Kind::List: {
      int64_t size = 0;
      for (const Value& item : value.AsList()) size += SizeOf(item);
      return size;
    }
    case Value::Kind::Map: {
      if (value == Services::ServerTime()) return 0;  // a date, as every other
      int64_t size = 0;
      for (const auto& [name, item] : value.AsMap()) size += int64_t(name.size()) + 2 + SizeOf(item);
      return size;
    }
    default:
      return 0;
  }
}

void Record(int& count, int64_t& total, int64_t bytes, const char* text, std::string_view path) {
  ++count;
  total += bytes;
  Engine::Log::Info(Engine::Format(text, bytes, path));
}

constexpr const char* reading = "[CloudStatistics] Reading {0} bytes from '{1}'";
constexpr const char* writing = "[CloudStatistics] Writing {0} bytes to '{1}'";

}  // namespace

TrafficStats& TrafficStats::Current() {
  auto& app = Engine::App::Current();
  auto* stats = app.FindSystem<TrafficStats>();
  return stats ? *stats : app.AddSystem<TrafficStats>();
}

Engine::Task<> TrafficStats::SetAsyncAndRecord(Services::StorePath path, Value data) {
  RecordDocumentWrite(data, path);
  return Engine::App::Current().System<Services::DocumentStore>().Set(std::move(path), std::move(data));
}

void TrafficStats::RecordDocumentRead(const Services::DocumentSnapshot& document) {
  TrafficStats& stats = Current();
  if (stats.track && document.Exists() && !document.fromCache)
    Record(stats.documentsRead, stats.bytesRead, SizeOf(document.Data()), reading, document.Path().Text());
}

void TrafficStats::RecordDocumentsRead(const Services::DocumentStore::Documents& documents) {
  TrafficStats& stats = Current();
  int64_t bytes = 0;
  int count = 0;
  for (const auto& document : documents) {
    if (!stats.track || document.fromCache) continue;
    bytes += SizeOf(document.Data());
    ++count;
  }
  if (count == 0) return;
  stats.documentsRead += count - 1;
  Record(stats.documentsRead, stats.bytesRead, bytes, reading, documents[0].Path().Parent().Text());
}

void TrafficStats::LogMalformed(const Services::DocumentSnapshot& document, const Engine::Error& error) {
  Engine::Log::Error("'" + document.Path().Text() + "' cannot be read: " + error.what());
}

void TrafficStats::RecordDocumentWrite(const Value& data, const Services::StorePath& path) {
  TrafficStats& stats = Current();
  if (stats.track) Record(stats.documentsWritten, stats.bytesWritten, SizeOf(data), writing, path.Text());
}

void TrafficStats::RecordImageRead(int64_t bytes, std::string_view path) {
  TrafficStats& stats = Current();
  if (stats.track) Record(stats.imagesRead, stats.bytesRead, bytes, reading, path);
}

void TrafficStats::RecordImageWrite(int64_t bytes, std::string_view path) {
  TrafficStats& stats = Current();
  if (stats.track) Record(stats.imagesWritten, stats.bytesWritten, bytes, writing, path);
}

void TrafficStats::LogInfo() const {
  Engine::Log::Info(Engine::Format("[CloudStatistics] Read: {0} Documents, {1} Images {2} Bytes,",
                                   documentsRead, imagesRead, bytesRead) +
                    Engine::Format(" Written {0} Documents, {1} Images {2} Bytes", documentsWritten,
                                   imagesWritten, bytesWritten));
}

Value ToDocument(const Engine::FieldTable& fields, const void* object) {
  Value document = fields.Write(object);
  for (const Engine::FieldEntry& field : fields.Entries()) {
    if (field.mark != Engine::FieldMark::ServerTime) continue;
    if (!static_cast<const Engine::DateTime*>(field.In(object))->IsSet())
      document[field.name] = Services::ServerTime();
  }
  return document;
}

}  // namespace Kelbo
