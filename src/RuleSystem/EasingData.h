#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Math/Curve.h"
#include "Foundation/IDataProvider.h"

namespace Kelbo {

// A curve from progress to factor that players pick by name.
class EasingData : public Engine::Asset, public IDataProvider {
 public:
  static void Describe(Engine::Fields<EasingData>& f);

  std::string title;
  std::string guid;
  Engine::Curve curve;

  std::string Title() const override { return title; }
};

// All eases that a game can use.
class EasingLibrary : public Engine::Asset {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<EasingLibrary>& f);

  std::vector<std::shared_ptr<EasingData>> eases;

  // Null, with an error in the log, for an unknown one.
  std::shared_ptr<EasingData> GetEase(std::string_view guid) const;
};

}  // namespace Kelbo
