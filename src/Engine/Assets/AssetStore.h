#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Class.h"
#include "Engine/Core/Fields.h"

namespace Engine {

class JsonDocument;

// All designer data, kept for the whole run. Entries come from code or from
// data files, which hold {"Kind/name": {fields…}, …}. Data may also set fields
// of an entry that code declares.
class AssetStore : public FieldContext {
 public:
  AssetStore();
  ~AssetStore() override;
  AssetStore(const AssetStore&) = delete;
  AssetStore& operator=(const AssetStore&) = delete;

  // Makes a class known to data files. Classes that only code declares need no
  // registration: their kind has the name of the class.
  template <class T>
  void RegisterKind(std::string_view name) {
    AddKind({std::string(name), Class::Of<T>(), &FieldTable::Of<T>(), Maker<T>()});
  }

  template <class T>
  std::shared_ptr<T> Declare(std::string_view name, const std::function<void(T&)>& setUp = nullptr) {
    auto asset = std::static_pointer_cast<T>(Make(KindOf<T>()));
    Add(KindOf<T>(), name, asset);
    if (setUp) setUp(*asset);
    if (_linked) Announce();
    return asset;
  }

  // Makes the entries of every *.json in and below the folder; `Link` fills them.
  void LoadFolder(const std::string& path);
  // Sets the fields of loaded entries, joins references, then calls OnLoaded in
  // the order of declaration. Throws one FormatError with a line for each fault
  // in the data, with its file and line.
  void Link();

  // The entry with this name among those of the class and classes derived from it;
  // null if there is none.
  template <class T>
  std::shared_ptr<T> Find(std::string_view name) const {
    return std::dynamic_pointer_cast<T>(FindNamed(Class::Of<T>(), name));
  }
  // As Find, but throws MissingKeyError.
  template <class T>
  std::shared_ptr<T> Get(std::string_view name) const {
    if (auto asset = Find<T>(name)) return asset;
    ThrowMissingKey(Class::Of<T>().Name() + "/" + std::string(name));
  }
  // The single entry of a class. What code fills `StartsEmpty` and comes into being on first
  // use; what a designer has to write throws MissingKeyError where it is missing. Throws
  // ArgumentError if there are several.
  template <class T>
  std::shared_ptr<T> Get() {
    if (auto asset = FindSingle(Class::Of<T>())) return std::dynamic_pointer_cast<T>(asset);
    if constexpr (requires { typename T::StartsEmpty; })
      return Declare<T>(KindOf<T>().name);
    else
      ThrowMissingKey(Class::Of<T>().Name());
  }
  // In the order of declaration, derived classes included.
  template <class T>
  std::vector<std::shared_ptr<T>> All() const {
    std::vector<std::shared_ptr<T>> all;
    for (const auto& asset : AllOf(Class::Of<T>())) all.push_back(std::dynamic_pointer_cast<T>(asset));
    return all;
  }

  // A run-time copy with the same class and fields, which belongs to the caller.
  template <class T>
  std::shared_ptr<T> Clone(const T& asset) {
    if (Class::Of(asset) == Class::Of<T>()) KindOf<T>();
    return std::dynamic_pointer_cast<T>(CloneAny(asset));
  }

  std::shared_ptr<Asset> FindAsset(std::string_view reference) const override;

 private:
  using MakeAsset = std::shared_ptr<Asset> (*)();
  struct Kind {
    std::string name;
    Class type;
    const FieldTable* fields;
    MakeAsset make;  // null for a class that cannot be made without arguments
  };
  struct DataFile;

  template <class T>
  static MakeAsset Maker() {
    if constexpr (std::is_default_constructible_v<T>)
      return [] { return std::shared_ptr<Asset>(std::make_shared<T>()); };
    else
      return nullptr;
  }
  template <class T>
  const Kind& KindOf() {
    if (const Kind* kind = FindKind(Class::Of<T>())) return *kind;
    RegisterKind<T>(Class::Of<T>().Name());
    return *FindKind(Class::Of<T>());
  }

  void AddKind(Kind kind);
  const Kind* FindKind(Class type) const;
  static std::shared_ptr<Asset> Make(const Kind& kind);
  void Add(const Kind& kind, std::string_view name, std::shared_ptr<Asset> asset);
  void Announce();
  std::shared_ptr<Asset> FindNamed(Class type, std::string_view name) const;
  std::shared_ptr<Asset> FindSingle(Class type) const;
  const std::vector<std::shared_ptr<Asset>>& AllOf(Class type) const;
  std::shared_ptr<Asset> CloneAny(const Asset& asset);
  void LoadFile(const std::string& path);
  void AddFromData(DataFile& file, const std::string& reference, const Value& fields);
  void FillFromData(const DataFile& file);
  const Kind* FindKind(std::string_view name) const;

  std::unordered_map<Class, Kind> _kinds;
  OrderedMap<std::string, std::shared_ptr<Asset>> _assets;  // by reference
  mutable std::unordered_map<Class, std::vector<std::shared_ptr<Asset>>> _byClass;
  std::vector<DataFile> _files;
  std::vector<std::string> _faults;
  size_t _announced = 0;
  bool _linked = false;
};

}  // namespace Engine
