#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Core/DynamicEnumMap.h"
#include "Catch/Core/Ids.h"
#include "Foundation/Singleton.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class AreaData;

// A condition beside a feature's area.
class CustomFeatureUnlock : public Engine::Asset {
 public:
  virtual bool IsUnlocked() const = 0;
};

class WorldsFeatureUnlock : public CustomFeatureUnlock {
 public:
  bool IsUnlocked() const override { return true; }
};

// Named like its member of `Feature`.
class FeatureData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<FeatureData>& f);

  std::shared_ptr<AreaData> requiredArea;  // opens the feature
  std::string title;
  std::string description;
  std::string requiredText;
  std::shared_ptr<Engine::Sprite> icon;
  bool suppressPopup = false;
  std::shared_ptr<CustomFeatureUnlock> customUnlock;
};

class FeatureMap : public DynamicEnumMap<Feature, FeatureData> {
 public:
  using StartsEmpty = void;
};

class FeatureController : public Singleton<FeatureController> {
 public:
  // Also asked where there is no controller, and so no feature.
  static bool IsOpen(Feature feature);
  bool IsFeatureUnlocked(Feature feature) const;
  // Throws a MissingKeyError for one without data.
  std::shared_ptr<FeatureData> GetFeature(Feature feature) const { return (*_features)[feature]; }
  std::vector<std::shared_ptr<FeatureData>> features() const { return _features->values(); }

 protected:
  void Initialize() override;

 private:
  std::shared_ptr<FeatureMap> _features;
};

}  // namespace Kelbo
