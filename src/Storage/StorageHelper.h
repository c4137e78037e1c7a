#pragma once

#include <algorithm>
#include <iterator>
#include <memory>
#include <utility>
#include <vector>

#include "Engine/Core/Log.h"
#include "Storage/RuntimeErrors.h"

// Lists of stored objects. An object has `Initialize(record)`, which takes its
// identity and plain values, `ReadFrom(record, library)`, which resolves GUIDs once
// everything is registered, and `WriteTo(record)`. Element i belongs to record i.
// Lists hold the objects themselves or pointers to them.
namespace Kelbo::StorageHelper {

template <class T>
auto& Item(T& element) {
  if constexpr (requires { *element; })
    return *element;
  else
    return element;
}

template <class T, class Record, class Make>
void Initialize(std::vector<T>& list, const std::vector<Record>& records, Make make) {
  list.clear();
  list.reserve(records.size());
  for (const Record& record : records) {
    T element = make();
    Item(element).Initialize(record);
    list.push_back(std::move(element));
  }
}
template <class T, class Record>
void Initialize(std::vector<T>& list, const std::vector<Record>& records) {
  Initialize(list, records, [] {
    if constexpr (requires { typename T::element_type; })
      return T(new typename T::element_type());
    else
      return T();
  });
}

// From the last to the first. An element that cannot be read is logged and dropped; gives the
// places of these, in order.
template <class T, class Record, class Library>
std::vector<size_t> ReadFromData(std::vector<T>& list, const std::vector<Record>& records, Library& library) {
  std::vector<size_t> failed;
  for (size_t i = list.size(); i-- > 0;) try {
      Item(list[i]).ReadFrom(records[i], library);
    } catch (const Engine::Error& error) {
      Engine::Log::Exception(error);
      failed.push_back(i);
    }
  std::ranges::reverse(failed);
  // All at once: there may be thousands.
  size_t place = 0;
  std::erase_if(list, [&](const T&) { return std::ranges::binary_search(failed, place++); });
  return failed;
}

template <class T, class Record>
void WriteToData(const std::vector<T>& list, std::vector<Record>& records) {
  records.clear();
  records.reserve(list.size());
  for (const T& element : list) Item(element).WriteTo(records.emplace_back());
}

// Records that could not be read, with their places, in order. Whoever keeps them
// writes them back unchanged, so that nothing is lost that another version knows.
template <class Record>
using Unread = std::vector<std::pair<size_t, Record>>;

// Keeps the record of an element that fails, for whatever reason.
template <class T, class Record, class Library>
void ReadFromData(std::vector<T>& list, const std::vector<Record>& records, Library& library,
                  Unread<Record>& unread) {
  unread.clear();
  for (const size_t place : ReadFromData(list, records, library)) unread.emplace_back(place, records[place]);
}

template <class Record>
void Restore(std::vector<Record>& records, const Unread<Record>& unread) {
  if (unread.empty()) return;
  std::vector<Record> all;
  all.reserve(records.size() + unread.size());
  auto next = records.begin();
  for (const auto& [place, record] : unread) {
    while (all.size() < place && next != records.end()) all.push_back(std::move(*next++));
    all.push_back(record);
  }
  std::move(next, records.end(), std::back_inserter(all));
  records = std::move(all);
}
template <class T, class Record>
void WriteToData(const std::vector<T>& list, std::vector<Record>& records, const Unread<Record>& unread) {
  WriteToData(list, records);
  Restore(records, unread);
}

}  // namespace Kelbo::StorageHelper
