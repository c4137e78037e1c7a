/*
 * Builds a thumbnail that tells its owner when a drag on it begins; `Init` has to follow `AddTo`
 * to supply the index, the icon and the callback.
 */
#include "Widgets/DragIcon.h"

#include "Engine/Interface/Build.h"
#include "Foundation/IDataProvider.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {

DragIcon& DragIcon::AddTo(const Engine::Ui& parent, const Engine::Vector2& size) {
  Thumbnail& picture = Thumbnail::AddTo(parent, size);
  picture.image->catchesPointers = true;
  Engine::Ui(*picture.image).Fill(size.x / 8);
  auto& icon = picture.Object().AddComponent<DragIcon>();
  icon.thumbnail = &picture;
  return icon;
}

void DragIcon::Init(int index, const IDataProvider& data, OnDragged onDragged) {
  _index = index;
  _onDragged = std::move(onDragged);
  thumbnail->Load(data.Icon());
}

void DragIcon::OnDragBegin(const Engine::Pointer& pointer) {
  // Before `Init` there is no callback, and a drag passes unnoticed.
  if (_onDragged) _onDragged(_index, pointer.position);
}

}  // namespace Kelbo
