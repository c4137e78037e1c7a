#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <tuple>
#include <utility>
#include <vector>

#include "Engine/Core/Fields.h"

namespace Kelbo {

// One record in a save object: a balance, a hero.
class SaveSubObject {
 public:
  using Visitor = std::function<void(const SaveSubObject&)>;

  SaveSubObject() = default;
  SaveSubObject(const SaveSubObject&) = default;
  SaveSubObject& operator=(const SaveSubObject&) = default;
  virtual ~SaveSubObject() = default;

  // It or anything in it is to be saved.
  bool dirty() const;

  // The records in it that are marked by themselves.
  virtual void VisitSubObjects(const Visitor&) const {}

 protected:
  void SetDirty() const { _dirty = true; }

 private:
  friend class SaveLoadController;
  void ClearDirty() const;

  mutable bool _dirty = false;
};

// One kind of the player's progress, stored in a file of its own. The registry
// holds the one object of each kind; see SaveLoadController.
class SaveObject : public SaveSubObject {
 public:
  // After each load, for what is worked out from the stored fields.
  virtual void Process() {}
};

// A record is only read, except through `Edit`: so whatever changes is saved.
//
//   class HeroSave : public Editable<HeroSave> { … };
//   hero->Edit()->level++;
template <class T, class Base = SaveSubObject>
class Editable : public Base {
 public:
  T* Edit() const {
    this->SetDirty();
    return const_cast<T*>(static_cast<const T*>(this));
  }
};

// The records of a save object. They stay where they are while the list grows and
// when it is loaded again, so others may hold them. `T::Key` ties the texts by which
// a record is known.
template <class T>
class SaveList : public std::vector<std::shared_ptr<const T>> {
 public:
  SaveList() = default;
  SaveList(const SaveList&) = default;
  // Those that were there take over what was loaded. Of the others only those that
  // somebody holds go on, as new ones.
  SaveList& operator=(const SaveList& loaded) {
    if (this == &loaded) return *this;
    SaveList before;
    before.swap(*this);
    for (const auto& record : loaded) {
      auto known = std::find_if(before.begin(), before.end(),
                                [&](const auto& old) { return old && T::Key(*old) == T::Key(*record); });
      this->push_back(known == before.end() ? record : std::exchange(*known, nullptr));
      if (this->back() != record) *this->back()->Edit() = *record;
    }
    for (const auto& record : before) {
      if (!record || record.use_count() == 1) continue;
      T blank;
      T::Key(blank) = T::Key(*record);
      *record->Edit() = blank;
      this->push_back(record);
    }
    return *this;
  }

  void Visit(const SaveSubObject::Visitor& visitor) const {
    for (const auto& record : *this) visitor(*record);
  }
  // Null if there is none with this key.
  template <class... Text>
  std::shared_ptr<const T> Find(const Text&... key) const {
    for (const auto& record : *this)
      if (T::Key(*record) == std::tie(key...)) return record;
    return nullptr;
  }
  // Otherwise a new one, which the owner of this list has to save.
  template <class Owner, class... Text>
  std::shared_ptr<const T> GetOrAdd(const Owner& owner, const Text&... key) const {
    if (auto known = Find(key...)) return known;
    auto record = std::make_shared<T>();
    T::Key(*record) = std::tie(key...);
    owner.Edit();
    const_cast<SaveList*>(this)->push_back(record);
    return record;
  }
};

}  // namespace Kelbo

template <class T>
requires std::is_base_of_v<Kelbo::SaveSubObject, T>
struct Engine::FieldCodec<std::shared_ptr<const T>> {
  static Value Write(const std::shared_ptr<const T>& record) { return record ? ToValue(*record) : Value(); }
  static void Read(std::shared_ptr<const T>& target, const Value& value, const FieldContext& context) {
    std::shared_ptr<T> record;
    FieldCodec<std::shared_ptr<T>>::Read(record, value, context);
    target = std::move(record);
  }
};

template <class T>
struct Engine::FieldCodec<Kelbo::SaveList<T>> {
  using List = std::vector<std::shared_ptr<const T>>;
  static Value Write(const Kelbo::SaveList<T>& records) { return FieldCodec<List>::Write(records); }
  static void Read(Kelbo::SaveList<T>& target, const Value& value, const FieldContext& context) {
    FieldCodec<List>::Read(target, value, context);
    std::erase(target, nullptr);
  }
};
