#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/SaveLoad/SaveObject.h"
#include "Engine/Core/Class.h"

namespace Kelbo {

// The kinds of progress that there are. Each area adds its own when it registers.
class SaveKinds {
 public:
  struct Kind {
    std::string name;  // of the class; also of its file
    Engine::Class type;
    std::shared_ptr<SaveObject> (*make)();
    Engine::Value (*write)(const SaveObject& object);
    // A new object with the stored fields; throws an Engine::Error.
    std::shared_ptr<SaveObject> (*read)(const Engine::Value& stored);
    // Both are of this kind.
    void (*assign)(SaveObject& to, const SaveObject& from);
  };

  // Of the running app.
  static SaveKinds& Get();

  template <class T>
  void Add() {
    const Engine::Class type = Engine::Class::Of<T>();
    _kinds.push_back(
        {type.Name(), type, [] { return std::shared_ptr<SaveObject>(std::make_shared<T>()); },
         [](const SaveObject& object) { return Engine::ToValue(static_cast<const T&>(object)); },
         [](const Engine::Value& stored) {
           auto object = std::make_shared<T>();
           Engine::FromValue(*object, stored);
           return std::shared_ptr<SaveObject>(object);
         },
         [](SaveObject& to, const SaveObject& from) { static_cast<T&>(to) = static_cast<const T&>(from); }});
  }
  const std::vector<Kind>& All() const { return _kinds; }

 private:
  std::vector<Kind> _kinds;
};

}  // namespace Kelbo
