#pragma once

#include <memory>
#include <string>

#include "Foundation/IDataProvider.h"
#include "Storage/KitData.h"

namespace Kelbo {

// A block that a player painted. Its texture is 32 x 32 pixels large: the side at
// the top left, the top below it, and the bottom at its right.
class CustomBlock : public IDataProvider {
 public:
  explicit CustomBlock(std::string id) : guid(std::move(id)) {}

  std::string guid;  // also of its piece set
  std::string author;
  std::string title;
  std::string category;
  std::string subcategory;
  std::shared_ptr<Engine::Texture> blockTexture;
  std::shared_ptr<Engine::Sprite> sprite;

  void Initialize(const CustomBlockData& data) {
    guid = data.guid;
    author = data.author;
    title = data.title;
    category = data.category;
    subcategory = data.subcategory;
  }

  ThumbnailData Icon() const override { return ThumbnailData(sprite); }
  std::string Title() const override { return title; }
};

}  // namespace Kelbo
