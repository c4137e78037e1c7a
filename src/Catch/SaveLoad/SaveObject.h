#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Engine/Core/Fields.h"

namespace Kelbo {

// One record in a save object: a balance, a hero. Whoever changes it marks it.
class SaveSubObject {
 public:
  using Visitor = std::function<void(SaveSubObject&)>;

  SaveSubObject() = default;
  SaveSubObject(const SaveSubObject&) = default;
  SaveSubObject& operator=(const SaveSubObject&) = default;
  virtual ~SaveSubObject() = default;

  // Itself or anything in it.
  bool dirty() const;
  void SetDirty() { _dirty = true; }
  void ClearDirty();

  // The records in it that are marked by themselves.
  virtual void VisitSubObjects(const Visitor&) const {}

 private:
  bool _dirty = false;
};

// One kind of the player's progress, stored in a file of its own. The registry
// holds the one object of each kind; see SaveLoadController.
class SaveObject : public SaveSubObject {
 public:
  // After each load, for what is worked out from the stored fields.
  virtual void Process() {}
};

// The records of a save object. They stay where they are while the list grows,
// so others may hold them.
template <class T>
class SaveList : public std::vector<std::shared_ptr<T>> {
 public:
  void Visit(const SaveSubObject::Visitor& visitor) const {
    for (const auto& record : *this) visitor(*record);
  }
  template <class Match>
  std::shared_ptr<T> Find(Match match) const {
    for (const auto& record : *this)
      if (match(*record)) return record;
    return nullptr;
  }
  // The record with this text in its field; otherwise a new one, which marks its owner.
  std::shared_ptr<T> GetOrAdd(std::string T::*key, const std::string& text, SaveSubObject& owner) {
    if (auto known = Find([&](const T& record) { return record.*key == text; })) return known;
    auto record = std::make_shared<T>();
    (*record).*key = text;
    this->push_back(record);
    owner.SetDirty();
    return record;
  }
};

}  // namespace Kelbo

template <class T>
struct Engine::FieldCodec<Kelbo::SaveList<T>> {
  using List = std::vector<std::shared_ptr<T>>;
  static Value Write(const Kelbo::SaveList<T>& records) { return FieldCodec<List>::Write(records); }
  static void Read(Kelbo::SaveList<T>& target, const Value& value, const FieldContext& context) {
    FieldCodec<List>::Read(target, value, context);
    std::erase(target, nullptr);
  }
};
