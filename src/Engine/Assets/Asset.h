#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Trackable.h"

namespace Engine {

template <class T>
class Fields;

// Designer data and its run-time copies; compared by identity.
class Asset : public Trackable, public std::enable_shared_from_this<Asset> {
 public:
  Asset() = default;
  // Run-time copies come from the store, which copies the described fields.
  Asset(const Asset&) = delete;
  Asset& operator=(const Asset&) = delete;

  static void Describe(Fields<Asset>&) {}

  std::string name;

  // "Palette/Sunset": how data refers to it. Empty for run-time copies.
  const std::string& Reference() const { return _reference; }

  // Called once, when all references between assets are joined; for a copy, when
  // its fields are set.
  virtual void OnLoaded() {}

 private:
  friend class AssetStore;
  std::string _reference;
  bool _fromData = false;
};

}  // namespace Engine
