#include "Builders/CustomBlock.h"

#include "Engine/Core/Errors.h"
#include "Engine/Core/Guid.h"
#include "Engine/Math/Vector2Int.h"
#include "Engine/Rendering/Texture.h"
#include "Runtime/PaintedTexture.h"

namespace Kelbo {

using Face = CustomBlock::Face;

static Engine::Vector2Int PlaceOf(Face face) {
  constexpr int size = CustomBlock::faceDimension;
  return {face == Face::Bottom ? size : 0, face == Face::Side ? size : 0};
}

void CustomBlock::Initialize(const CustomBlockData& data) {
  guid = data.guid;
  author = data.author;
  SetMetadata(data.title, data.category, data.subcategory);
}

void CustomBlock::WriteTo(CustomBlockData& data) const {
  data.guid = guid;
  data.title = title;
  data.category = category;
  data.subcategory = subcategory;
}

void CustomBlock::SetMetadata(std::string newTitle, std::string newCategory, std::string newSubcategory) {
  title = std::move(newTitle);
  category = std::move(newCategory);
  subcategory = std::move(newSubcategory);
}

std::shared_ptr<Engine::Texture> CustomBlock::GetFace(Face face) const {
  if (!HasFace(face)) throw Engine::MissingKeyError("This side of the block was never painted.");
  const Engine::Vector2Int place = PlaceOf(face);
  auto picture = PaintedTexture::CreatePaintedTexture(faceDimension);
  picture->SetPixels(blockTexture->GetPixels(place.x, place.y, faceDimension, faceDimension));
  return picture;
}

void CustomBlock::SetFace(Face face, const Engine::Texture& picture) {
  if (!blockTexture) blockTexture = PaintedTexture::CreatePaintedTexture(generatedDimension);
  _hasFace[size_t(face)] = true;
  for (const Face shown : {Face::Side, Face::Top, Face::Bottom}) {
    if (shown != face && (face != Face::Side || HasFace(shown))) continue;
    const Engine::Vector2Int place = PlaceOf(shown);
    blockTexture->SetPixels(place.x, place.y, faceDimension, faceDimension, picture.Pixels());
  }
  blockTexture->Apply();
}

std::shared_ptr<CustomBlock> CustomBlock::Copy() const {
  auto copy = std::make_shared<CustomBlock>(*this);
  copy->blockTexture = PaintedTexture::CreatePaintedTexture(generatedDimension);
  // A damaged file may have any size.
  const bool isSound = Engine::Shown(blockTexture) && blockTexture->Width() == generatedDimension &&
                       blockTexture->Height() == generatedDimension;
  if (isSound) copy->blockTexture->SetPixels(blockTexture->Pixels());
  copy->blockTexture->Apply();
  // What is stored has all of them.
  copy->_hasFace = {true, true, true};
  return copy;
}

std::shared_ptr<CustomBlock> CustomBlock::Clone() const {
  auto clone = Copy();
  clone->guid = Engine::NewGuid();
  clone->author.clear();
  return clone;
}

}  // namespace Kelbo
