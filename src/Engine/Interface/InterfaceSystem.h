#pragma once

#include <cstdint>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Interface/Device.h"
#include "Engine/Interface/LayoutPass.h"
#include "Engine/Interface/PointerDispatcher.h"

namespace Engine {

class App;
class Canvas;
class Graphic;
class TextField;

// What all canvases share: pointers, the field that is typed into, and layout.
// An app system. It needs `Input`, and adds it if the app has none yet. Make it
// before the data folder is loaded, which holds the theme.
class InterfaceSystem : public Trackable {
 public:
  explicit InterfaceSystem(App& app);
  InterfaceSystem(const InterfaceSystem&) = delete;
  ~InterfaceSystem() override;

  // The one of the running app; made when first used.
  static InterfaceSystem& Get();

  ScreenInfo screen;
  Clipboard clipboard;
  PointerDispatcher pointers;
  LayoutPass layout;

  // Each frame, once everything has its place.
  Event<> onAfterLayout;

  // Lays the object's subtree out at once, the sizes of texts included.
  static void RebuildLayout(SceneObject& object);
  // The object, or the group around it, is laid out anew in this frame.
  static void MarkLayout(const SceneObject& object);
  static void MarkLayoutAround(const SceneObject& object);

  // Shown canvases with elements of their own, from front to back.
  std::vector<Canvas*> CanvasesByOrder() const;
  // The topmost element that catches pointers there; null if there is none.
  Graphic* FindAt(const Vector2& screenPoint) const;

  // The field that gets the keys; null if there is none.
  TextField* Focused() const { return _focused.Get(); }
  void SetFocused(TextField* field);

  // For canvases and what is on them.
  void Add(Canvas& canvas);
  void Remove(Canvas& canvas);
  static void MarkStructureChanged();
  int64_t StructureVersion() const { return _structureVersion; }

 private:
  void RunInput();
  void RunLayout();

  App& _app;
  std::vector<Canvas*> _canvases;
  int64_t _structureVersion = 0;
  Ref<TextField> _focused;
};

}  // namespace Engine
