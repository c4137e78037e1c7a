/*
 * Maps a kind of thumbnail to its folder in the file store, handing back one of the constant paths
 * from the header.
 */
#include "Storage/CloudCollections.h"

#include "Engine/Core/Errors.h"

namespace Kelbo {

CloudStoragePaths::Path CloudStoragePaths::GetThumbnailStorageUrl(ThumbnailType type) {
  switch (type) {
    case ThumbnailType::Entity:
      return EntityThumbnailEntityUrl;
    case ThumbnailType::Room:
      return EntityThumbnailRoomUrl;
    case ThumbnailType::Game:
      return EntityThumbnailGameUrl;
    case ThumbnailType::Draft:
      return EntityThumbnailDraftUrl;
    case ThumbnailType::Comment:
      return EntityThumbnailCommentUrl;
    case ThumbnailType::Model:
      return EntityThumbnailModelUrl;
    case ThumbnailType::BoxArt:
      return GameBoxArtUrl;
    // Leaves the switch for the throw below it, where a value that no case names ends up too.
    case ThumbnailType::Sprite:
      break;
  }
  throw Engine::ArgumentError("Pictures of this kind are not kept in the file store.");
}

}  // namespace Kelbo
