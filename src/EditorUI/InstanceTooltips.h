#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "Editor/EditorState.h"
#include "Editor/EditorWidgets.h"
#include "Engine/Animation/Tween.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Camera;
class Image;
}  // namespace Engine

namespace Kelbo {

class EntityPaletteData;
class InstanceTooltipManager;

// The sign above a placed thing: a dot, or a bubble with its name. Tapping the bubble,
// or holding the thing until the bubble is full, selects the thing.
class InstanceTooltip final : public Engine::Component {
 public:
  static constexpr float pressDuration = 0.5f, expandDuration = 0.15f;
  static constexpr float verticalOffset = 1.8f;  // world units above the thing

  static InstanceTooltip& AddTo(Engine::SceneObject& root, Instance& instance);

  Instance* GetInstance() const { return _instance.Get(); }
  bool IsPressed() const { return _pressTween.IsPlaying(); }
  void Activate(bool startSelection);
  void Minimize();
  // Without its name it leaves room for taps beside it.
  void ShowName(bool shows) const;
  // Nothing is selected, and the bubble is empty again.
  void CancelSelection();
  // From its dot, in widths of that; infinite while it is a bubble or out of sight.
  float DistanceTo(Engine::Vector2 point) const;
  void Follow(const Engine::Camera& camera, bool isVisible, bool isErasing);

 private:
  void AddBubble();
  void Select() const;

  Engine::Ref<Instance> _instance;
  Engine::Ref<Engine::SceneObject> _minimized, _expanded, _name;
  Engine::Ref<Engine::Image> _circleFill;
  Engine::Tween _pressTween;
};

// Owns the signs of all things; one at a time is open.
class InstanceTooltipManager final : public Engine::Component, public IInstanceTooltipManager {
 public:
  // ---- Set by the scene
  std::vector<std::shared_ptr<Entity>> ignoreTooltips;  // prototypes
  Engine::Ref<Engine::SceneObject> tooltipRoot;         // on an overlay canvas
  Engine::Ref<Engine::Camera> camera;
  Engine::Ref<Stage> stage;
  std::vector<EntityFocusMode> focusModes;  // in which they show

  void AddTooltip(Instance& instance, bool activate) override;
  void SpawnTooltips() override;
  void ClearAllTooltips() override;
  void ActivateTooltip(Instance& instance, bool startSelection) override;
  void DeactivateTooltip() override;
  Instance* FindSigned(Engine::Vector2 point) const override;
  void SetFocus(const EditorFocusState& state);
  // Null for none.
  InstanceTooltip* GetTooltip(const Instance& instance) const;

  void OnLateUpdate() override;

 private:
  bool HasSign(const Instance& instance) const;
  void MakeActive(InstanceTooltip* tooltip);

  SharedState<EntityPaletteData> _entityPalette;
  std::unordered_map<const Instance*, Engine::Ref<InstanceTooltip>> _tooltips;
  Engine::Ref<InstanceTooltip> _activeTooltip;
  bool _visible = true;
};

}  // namespace Kelbo
