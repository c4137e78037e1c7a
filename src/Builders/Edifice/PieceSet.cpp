/*
 * Gives a kind of block its picture: the icon if one is set, otherwise a photo that is taken once
 * and kept.
 */
#include "Builders/Edifice/PieceSet.h"

#include "Builders/Edifice/EdificeLevelBuilder.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo::EdificeLevelEditor {

ThumbnailData PieceSet::Icon() const {
  // The empty kind, type 0, gets no photo.
  if (!icon && !_photo && type > 0) {
    Engine::SceneObject& object = Engine::App::Current().scenes.Active().Create("Block");
    _photo = object.AddComponent<EdificeLevelBuilder>().TakePhoto(type);
    object.DestroyNow();
  }
  return ThumbnailData(icon ? icon : _photo);
}

}  // namespace Kelbo::EdificeLevelEditor
