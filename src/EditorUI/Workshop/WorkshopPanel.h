#pragma once

#include <array>
#include <functional>
#include <memory>
#include <vector>

#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Ui;
struct Color;
}  // namespace Engine

// What the workshop offers: shapes to drag onto the stage, colours to drag onto
// shapes, exact numbers, and the models of other players.
namespace Kelbo {

class ColorData;
class ColorInput;
class LoadingUI;
class Model;
class ShapeInstance;
class ToggleStrip;
class VectorInput;
class WorkshopRaycaster;
class WorkshopStage;

// One of its pages shows at a time.
class WorkshopPanel final : public Engine::Component {
 public:
  static WorkshopPanel& AddTo(const Engine::Ui& parent, WorkshopStage& stage, WorkshopRaycaster& raycaster,
                              Engine::Image& colorPreview);

  void OnPageSelected(int index);

 private:
  std::vector<Engine::Ref<Engine::SceneObject>> _pages;
};

// A colour on its way to a shape.
class WorkshopColorDrag final : public Engine::Component {
 public:
  Engine::Ref<WorkshopStage> stage;
  Engine::Ref<WorkshopRaycaster> raycaster;
  Engine::Ref<Engine::Image> colorPreview;  // under the finger

  void Start(std::shared_ptr<ColorData> color);
  // For the selected shape, if there is one.
  void ColorSelected(std::shared_ptr<ColorData> color);

  void OnEnabled() override;
  void OnDisabled() override;
  void OnUpdate() override;

 private:
  void Drop(Engine::Vector2 screenPosition);
  static void Color(ShapeInstance& instance, std::shared_ptr<ColorData> color);
  std::shared_ptr<ColorData> _selectedColor;  // null while nothing is dragged
};

// Position, rotation and scale of the selected shape, as they are typed. It takes the place of the
// palette: anywhere else it would cover the shape on a small screen.
class ShapeTransformInput final : public Engine::Component {
 public:
  static ShapeTransformInput& AddTo(const Engine::Ui& palette, WorkshopStage& stage);

  // Shows or hides it.
  void ToggleInput();

  void OnCreated() override;
  // The shape may be dragged meanwhile.
  void OnUpdate() override;

 private:
  // Only while a shape is selected.
  void Show(bool isShown);

  Engine::Ref<WorkshopStage> _stage;
  Engine::Ref<VectorInput> _positionInput, _rotationInput, _scaleInput;
};

// All models that players shared. Picking one makes it the player's own.
class WorkshopLibrary final : public Engine::Component {
 public:
  static WorkshopLibrary& AddTo(const Engine::Ui& screen, WorkshopStage& stage, LoadingUI& loadingUI);

  void Show();
  void Hide();
  void OnModelSelectionChanged(int index);

 private:
  Engine::Task<> Load();

  Engine::Ref<WorkshopStage> _stage;
  Engine::Ref<LoadingUI> _loadingUI;
  Engine::Ref<ToggleStrip> _strip;
  Engine::Ref<Engine::SceneObject> _empty, _failed;
  std::vector<std::shared_ptr<Model>> _models;
};

}  // namespace Kelbo
