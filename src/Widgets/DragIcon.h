#pragma once

#include <functional>

#include "Engine/Interface/Pointer.h"

namespace Engine {
class Ui;
}

namespace Kelbo {

class IDataProvider;
class Thumbnail;

// An item of a palette that is dragged out of it.
class DragIcon final : public Engine::Component, public Engine::DragHandler {
 public:
  // The item, and where on the screen the drag began.
  using OnDragged = std::function<void(int index, const Engine::Vector2& position)>;

  Engine::Ref<Thumbnail> thumbnail;

  static DragIcon& AddTo(const Engine::Ui& parent, const Engine::Vector2& size);

  void Init(int index, const IDataProvider& data, OnDragged onDragged);
  void OnDragBegin(const Engine::Pointer& pointer) override;

 private:
  int _index = -1;
  OnDragged _onDragged;
};

}  // namespace Kelbo
