#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "Engine/Core/Fields.h"
#include "Services/DocumentStore.h"

namespace Kelbo {

// How much this run reads from the cloud and writes there, for the overlay that
// shows it. All documents pass through here on their way in and out.
class TrafficStats {
 public:
  static TrafficStats& Current();

  // Counts nothing while this is off. Bytes of documents are an estimate.
  bool track = false;
  int documentsRead = 0;
  int documentsWritten = 0;
  int imagesRead = 0;
  int imagesWritten = 0;
  int64_t bytesRead = 0;
  int64_t bytesWritten = 0;

  // None for a missing document; throws FieldError for a malformed one.
  template <class T>
  static std::optional<T> ConvertAndRecord(const Services::DocumentSnapshot& document) {
    if (!document.Exists()) return std::nullopt;
    T converted = Convert<T>(document);
    RecordDocumentRead(document);
    return converted;
  }
  // Anybody may write to the lists that all read: a malformed document is logged and
  // left out, and `onMalformed` gets it.
  using OnMalformed = std::function<void(const Services::DocumentSnapshot&)>;
  template <class T>
  static std::vector<T> ConvertAndRecord(const Services::DocumentStore::Documents& documents,
                                         const OnMalformed& onMalformed = nullptr) {
    std::vector<T> converted;
    for (const auto& document : documents) try {
        converted.push_back(Convert<T>(document));
      } catch (const Engine::Error& error) {
        LogMalformed(document, error);
        if (onMalformed) onMalformed(document);
      }
    RecordDocumentsRead(documents);
    return converted;
  }
  // Writes one document directly.
  static Engine::Task<> SetAsyncAndRecord(Services::StorePath path, Engine::Value data);

  static void RecordDocumentRead(const Services::DocumentSnapshot& document);
  // Of one collection, with one line in the log.
  static void RecordDocumentsRead(const Services::DocumentStore::Documents& documents);
  static void RecordDocumentWrite(const Engine::Value& data, const Services::StorePath& path);
  static void RecordImageRead(int64_t bytes, std::string_view path);
  static void RecordImageWrite(int64_t bytes, std::string_view path);
  void LogInfo() const;

 private:
  template <class T>
  static T Convert(const Services::DocumentSnapshot& document) {
    T converted;
    Engine::FromValue(converted, document.Data());
    // Whatever a stranger wrote there: two things with one name would be taken for each other.
    if constexpr (requires { converted.guid; }) converted.guid = document.Id();
    return converted;
  }
  static void LogMalformed(const Services::DocumentSnapshot& document, const Engine::Error& error);
};

// The document as it is sent: the server fills marked dates that are not set.
Engine::Value ToDocument(const Engine::FieldTable& fields, const void* object);
template <class T>
Engine::Value ToDocument(const T& object) {
  return ToDocument(Engine::FieldTable::Of<T>(), &object);
}

}  // namespace Kelbo
