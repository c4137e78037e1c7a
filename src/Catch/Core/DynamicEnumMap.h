#pragma once

#include <memory>
#include <vector>

#include "Catch/Core/StringHash.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/OrderedMap.h"

namespace Kelbo {

// From an id to the asset that describes it: the one of class TData that bears
// the member's name.
template <class TEnum, class TData>
class DynamicEnumMap : public Engine::Asset {
 public:
  void OnLoaded() override {
    for (const auto& data : Engine::App::Current().assets.All<TData>())
      AddItem(TEnum(StringHash(std::string_view(data->name))), data);
  }

  // Throws a MissingKeyError.
  const std::shared_ptr<TData>& operator[](TEnum id) const {
    if (const auto* data = _map.Find(id)) return *data;
    Engine::ThrowMissingKey(Engine::Class::Of<TData>().Name() + " " + std::to_string(int(id)));
  }
  std::shared_ptr<TData> Find(TEnum id) const {
    const auto* data = _map.Find(id);
    return data ? *data : nullptr;
  }
  std::vector<std::shared_ptr<TData>> values() const {
    std::vector<std::shared_ptr<TData>> all;
    for (const auto& [id, data] : _map) all.push_back(data);
    return all;
  }
  void AddItem(TEnum id, std::shared_ptr<TData> data) { _map.Set(id, std::move(data)); }
  void Clear() { _map.Clear(); }

 private:
  Engine::OrderedMap<TEnum, std::shared_ptr<TData>> _map;
};

}  // namespace Kelbo
