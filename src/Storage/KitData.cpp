/*
 * Lists the stored fields of kits, models with their shapes, and custom blocks and sprites with
 * their animations. Each record starts from the fields of VersionedData and adds its own, and the
 * text beside a member is its key in the document. Members can be renamed freely, but a changed
 * key loses touch with what is already stored.
 */
#include "Storage/KitData.h"

namespace Kelbo {

// Here publishedAt is registered with ServerTime, whereas GameData registers its field of that
// name with Field, so the two need not be handled alike.
void KitData::Describe(Engine::Fields<KitData>& f) {
  f.Base<VersionedData>()
      .Field("guid", &KitData::guid)
      .Field("userId", &KitData::userId)
      .ServerTime("publishedAt", &KitData::publishedAt)
      .Field("name", &KitData::name)
      .Field("description", &KitData::description)
      .Field("category", &KitData::category)
      .Field("isPublic", &KitData::isPublic)
      .Field("isUI", &KitData::isUI)
      .Field("numUses", &KitData::numUses)
      .Field("icon", &KitData::icon)
      .Field("appVersion", &KitData::appVersion)
      .Field("blocks", &KitData::blocks)
      .Field("sprites", &KitData::sprites);
}

void ShapeData::Describe(Engine::Fields<ShapeData>& f) {
  f.Base<VersionedData>()
      .Field("guid", &ShapeData::guid)
      .Field("shape", &ShapeData::shape)
      .Field("color", &ShapeData::color)
      .Field("position", &ShapeData::position)
      .Field("size", &ShapeData::size)
      .Field("scale", &ShapeData::scale)
      .Field("rotation", &ShapeData::rotation);
}

void ModelData::Describe(Engine::Fields<ModelData>& f) {
  f.Base<VersionedData>()
      .Field("guid", &ModelData::guid)
      .ServerTime("publishedAt", &ModelData::publishedAt)
      .Field("userId", &ModelData::userId)
      .Field("description", &ModelData::description)
      .Field("isBanned", &ModelData::isBanned)
      .Field("shapes", &ModelData::shapes);
}

// The key here is author, as it is for sprites, while kits and models use userId; a lookup by key
// cannot treat them the same.
void CustomBlockData::Describe(Engine::Fields<CustomBlockData>& f) {
  f.Base<VersionedData>()
      .Field("guid", &CustomBlockData::guid)
      .Field("author", &CustomBlockData::author)
      .Field("title", &CustomBlockData::title)
      .Field("category", &CustomBlockData::category)
      .Field("subcategory", &CustomBlockData::subcategory)
      .ServerTime("paintedAt", &CustomBlockData::paintedAt);
}

void SpriteAnimData::Describe(Engine::Fields<SpriteAnimData>& f) {
  f.Base<VersionedData>()
      .Field("guid", &SpriteAnimData::guid)
      .Field("name", &SpriteAnimData::name)
      .Field("shouldLoop", &SpriteAnimData::shouldLoop)
      .Field("fps", &SpriteAnimData::fps)
      .Field("frames", &SpriteAnimData::frames);
}

// GameLibrary stores these records in its Sprites folder, named by guid, and their pictures apart
// from them in SpriteTextures. Nothing here ties frameCount to the frames that the animations
// list.
void CustomSpriteData::Describe(Engine::Fields<CustomSpriteData>& f) {
  f.Base<VersionedData>()
      .Field("guid", &CustomSpriteData::guid)
      .Field("author", &CustomSpriteData::author)
      .Field("title", &CustomSpriteData::title)
      .Field("category", &CustomSpriteData::category)
      .Field("frameCount", &CustomSpriteData::frameCount)
      .Field("anims", &CustomSpriteData::anims)
      .ServerTime("paintedAt", &CustomSpriteData::paintedAt);
}

}  // namespace Kelbo
