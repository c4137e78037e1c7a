#pragma once

#include <memory>
#include <string>

#include "Foundation/RuntimeBase.h"

namespace Engine {
class Material;
}

namespace Kelbo {

// A material that players pick, for a horizon or a sky.
class MaterialData : public RuntimeBase, public IDataProvider {
 public:
  static void Describe(Engine::Fields<MaterialData>& f);

  std::string displayName;
  std::shared_ptr<Engine::Sprite> icon;
  std::shared_ptr<Engine::Material> material;
  float light = 1;  // of a sky: how bright it is below it

  ThumbnailData Icon() const override { return ThumbnailData(icon); }
  std::string Title() const override { return displayName; }
};

}  // namespace Kelbo
