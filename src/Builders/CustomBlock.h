#pragma once

#include <array>
#include <memory>
#include <string>

#include "Foundation/IDataProvider.h"
#include "Storage/KitData.h"

namespace Kelbo {

// A block that a player painted. Its texture is 32 x 32 pixels large: the side at
// the top left, the top below it, and the bottom at its right.
class CustomBlock : public IDataProvider {
 public:
  enum class Face { Side, Top, Bottom };
  static constexpr int faceDimension = 16, generatedDimension = 32;

  explicit CustomBlock(std::string id) : guid(std::move(id)) {}

  std::string guid;  // also of its piece set
  std::string author;
  std::string title;
  std::string category;
  std::string subcategory;
  std::shared_ptr<Engine::Texture> blockTexture;
  bool isStandIn = false;  // its own texture could not be had
  // How it looks in lists.
  std::shared_ptr<const IDataProvider> pieceSet;

  void Initialize(const CustomBlockData& data);
  // All but the author, whom the publisher sets.
  void WriteTo(CustomBlockData& data) const;
  void SetMetadata(std::string newTitle, std::string newCategory, std::string newSubcategory);

  // Where top or bottom were never painted, the side shows.
  bool HasFace(Face face) const { return _hasFace[size_t(face)]; }
  std::shared_ptr<Engine::Texture> GetFace(Face face) const;
  void SetFace(Face face, const Engine::Texture& picture);

  // Shares no pixels with this one. `Clone` has a new GUID and no author.
  std::shared_ptr<CustomBlock> Copy() const;
  std::shared_ptr<CustomBlock> Clone() const;

  ThumbnailData Icon() const override { return pieceSet ? pieceSet->Icon() : ThumbnailData(); }
  std::string Title() const override { return title; }

 private:
  std::array<bool, 3> _hasFace{};
};

}  // namespace Kelbo
