#pragma once

#include <string>
#include <typeindex>
#include <typeinfo>

namespace Engine {

// The identity of a C++ class at run time: its names and its bases. Nothing
// needs to be declared for it.
class Class {
 public:
  template <class T>
  static Class Of() {
    return Class(typeid(T));
  }
  // The class that the object really has, not the one it is seen through.
  template <class T>
  static Class Of(const T& object) {
    return Class(typeid(object));
  }
  explicit Class(const std::type_info& type) : _type(&type) {}

  // "Entity"; template arguments and outer names are left out.
  const std::string& Name() const;
  // "Kelbo.Runtime.Entity"
  const std::string& FullName() const;
  // True for the class itself and for every class or interface it derives from.
  bool IsA(Class other) const;
  template <class T>
  bool IsA() const {
    return IsA(Of<T>());
  }

  bool operator==(Class other) const { return *_type == *other._type; }
  const std::type_info& Type() const { return *_type; }
  size_t Hash() const { return _type->hash_code(); }

 private:
  const std::type_info* _type;
};

}  // namespace Engine

template <>
struct std::hash<Engine::Class> {
  size_t operator()(Engine::Class c) const { return c.Hash(); }
};
