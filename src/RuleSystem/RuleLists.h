#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Ref.h"
#include "Foundation/RuleObject.h"
#include "RuleSystem/RuleValue.h"

namespace Kelbo {

class Entity;
class Instance;

// A name of a variable, and of an event between rules.
struct Identifier {
  std::string identifier;
  bool operator==(const Identifier&) const = default;
  std::string ToText() const { return identifier; }
};
struct RuleEvent {
  std::string eventID;
  bool operator==(const RuleEvent&) const = default;
  std::string ToText() const { return eventID; }
};

// The lists that rules edit, whatever they hold. A bad index throws IndexError.
class ListBase : public RuleObject {
 public:
  virtual RuleValue GetValue(int index) const = 0;
  virtual void RemoveAt(int index) = 0;
  virtual int Count() const = 0;
  virtual std::string Join(std::string_view separator) const = 0;
  // Appends the other list, which must be of the same class.
  virtual void Append(const ListBase& other) = 0;
  // Bytes that its texts take; 0 for lists of other things.
  virtual size_t TextSize() const { return 0; }
};

// A list that is shared by all who hold it.
template <class T, class Base = RuleObject>
class SharedList : public Base {
 public:
  SharedList() = default;
  explicit SharedList(std::vector<T> values) : items(std::move(values)) {}
  std::vector<T> items;
};

class NumberList final : public SharedList<Number> {
 public:
  using SharedList::SharedList;
  std::shared_ptr<RuleObject> Clone() const override { return std::make_shared<NumberList>(items); }
};
class EntityList final : public SharedList<Engine::Ref<Entity>> {
 public:
  using SharedList::SharedList;
  std::shared_ptr<RuleObject> Clone() const override { return std::make_shared<EntityList>(items); }
};
class InstanceList final : public SharedList<Engine::Ref<Instance>> {
 public:
  using SharedList::SharedList;
  std::shared_ptr<RuleObject> Clone() const override { return std::make_shared<InstanceList>(items); }
};

// `Self` is the concrete list class; its elements need `RuleValue::Create`.
template <class Self, class T>
class ListGeneric : public SharedList<T, ListBase> {
 public:
  using SharedList<T, ListBase>::SharedList;
  using SharedList<T, ListBase>::items;

  T& At(int index) {
    if (index < 0 || size_t(index) >= items.size())
      throw Engine::IndexError("There is no element " + std::to_string(index) + " in the list.");
    return items[size_t(index)];
  }
  void Add(T value) { items.push_back(std::move(value)); }
  void InsertAt(int index, T value) {
    if (index != Count()) At(index);
    items.insert(items.begin() + index, std::move(value));
  }

  RuleValue GetValue(int index) const override {
    return RuleValue::Create(const_cast<ListGeneric*>(this)->At(index));
  }
  void RemoveAt(int index) override {
    At(index);
    items.erase(items.begin() + index);
  }
  int Count() const override { return int(items.size()); }
  std::string Join(std::string_view separator) const override {
    std::string text;
    for (const T& item : items) {
      if (&item != &items.front()) text += separator;
      text += Boxed<T>(item).ToText();
    }
    return text;
  }
  void Append(const ListBase& other) override {
    auto* same = dynamic_cast<const Self*>(&other);
    if (!same) throw Engine::ArgumentError("The lists hold different things.");
    std::vector<T> added = same->items;
    items.insert(items.end(), added.begin(), added.end());
  }
  std::shared_ptr<RuleObject> Clone() const override {
    return std::make_shared<Self>(static_cast<const Self&>(*this).items);
  }
};

// Its texts, also short ones, count among those that rules hold: there may be many
// lists of many texts.
class TextList final : public ListGeneric<TextList, std::string> {
 public:
  TextList() = default;
  explicit TextList(std::vector<std::string> texts);
  TextList(const TextList&) = delete;
  ~TextList() override { Hold(0); }

  int IndexOf(std::string_view text) const;
  void Set(int index, std::string text);
  void Add(std::string text) { InsertAt(Count(), std::move(text)); }
  void InsertAt(int index, std::string text);
  void RemoveAt(int index) override;
  void Append(const ListBase& other) override;
  size_t TextSize() const override { return _held; }

 private:
  void Hold(size_t size);

  size_t _held = 0;
};

}  // namespace Kelbo
