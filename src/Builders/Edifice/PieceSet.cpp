#include "Builders/Edifice/PieceSet.h"

#include "Builders/Edifice/EdificeLevelBuilder.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo::EdificeLevelEditor {

ThumbnailData PieceSet::Icon() const { return ThumbnailData(_photo); }

}  // namespace Kelbo::EdificeLevelEditor
