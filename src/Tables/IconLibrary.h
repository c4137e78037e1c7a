#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Foundation/IDataProvider.h"

namespace Kelbo {

// A picture that interface elements of games can show.
class IconAsset : public Engine::Asset, public IDataProvider {
 public:
  std::string title;
  std::string guid;
  std::shared_ptr<Engine::Sprite> icon;

  ThumbnailData Icon() const override { return ThumbnailData(icon); }
  std::string Title() const override { return title; }
};

class IconLibrary : public Engine::Asset {
 public:
  using StartsEmpty = void;
  std::vector<std::shared_ptr<IconAsset>> icons;

  // Null for an unknown one.
  std::shared_ptr<Engine::Sprite> GetIcon(std::string_view guid) const {
    for (const auto& entry : icons)
      if (entry->guid == guid) return entry->icon;
    return nullptr;
  }
};

}  // namespace Kelbo
