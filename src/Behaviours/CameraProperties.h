#pragma once

#include "Behaviours/ParameterSetup.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Math/Quaternion.h"
#include "Runtime/PropertyFor.h"
#include "Tables/CameraPresets.h"

namespace Engine {
class AssetStore;
}  // namespace Engine

// How a game is seen: what its camera entity says.
namespace Kelbo {

class CameraManager;
class InstanceSkin;

using CameraTypeParameterType = TypedEnumParameterType<CameraType>;

// Declares the kinds of this file.
void RegisterCameraProperties(Engine::AssetStore& assets);

// What the camera follows of somebody: in first person the eyes, else where it stands.
Engine::SceneObject& CameraTargetOf(const Instance& instance, const CameraManager& cameras);

inline void AllCameraTypes(CameraTypeParameterType& type) { type.AddAll(); }

// ---- The kind of view, and how the camera stands in it

struct CameraConfigSettings {
  SharedSetting<CameraType> type{"type", "View", AllCameraTypes};
  Setting<Number> distance{"distance", "Distance", NumberBetween(-35, 35, 0)};
  Setting<Number> fov{"fov", "Wide angle", NumberBetween(20, 100, 60)};
  Setting<Number> pitch{"pitch", "Look down", NumberBetween(-90, 90, 0)};
  Setting<Number> yaw{"yaw", "Turn", NumberBetween(-180, 180, 0)};
  Setting<Number> roll{"roll", "Tilt", NumberBetween(-180, 180, 0)};
  Setting<Number> damping{"damping", "Lag", NumberBetween(0, 5, 0.3f)};
  Setting<bool> orthographic{"orthographic", "Flat picture", Switch(false)};
  // In degrees; what players set comes on top.
  Engine::OrderedMap<CameraType, int> defaultPitches{{CameraType::ThirdPerson, 30},
                                                     {CameraType::TopDown, 70},
                                                     {CameraType::TwoHalfD, 45},
                                                     {CameraType::FirstPerson, 0},
                                                     {CameraType::SideScrolling, 8}};
};
class InstancePropertyCameraConfig final : public InstanceProperty, public CameraConfigSettings {
 public:
  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game&) override { ApplyToCamera(); }
  void OnParameterUpdated() override { ApplyToCamera(); }

 private:
  void ApplyToCamera();
};
class PropertyCameraConfig final : public PropertyFor<InstancePropertyCameraConfig, CameraConfigSettings> {
 public:
  PropertyCameraConfig();
};

// ---- Keeps the first instance of an entity in the picture, and its own with the camera

struct CameraFollowSettings {
  Setting<Entity> followTarget{"followTarget", "Who"};
  Setting<Engine::Vector3> offset{"offset", "Look beside them"};
};
class InstancePropertyCameraFollow final : public InstanceProperty, public CameraFollowSettings {
 public:
  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;
  void OnParameterUpdated() override { ApplyOffset(); }
  void OnDisabled() override;

 private:
  void ApplyOffset();
  void FollowTarget(const Game& game, CameraManager& cameras);
  void Follow(Engine::SceneObject* target, CameraManager& cameras);
  Engine::SceneObject& LastPlace();

  Engine::Ref<Engine::SceneObject> _currentTarget;
  bool _isFollowing = false;
  // Where who is followed last stood.
  Engine::Vector3 _lastPlace;
  Engine::Quaternion _lastTurn;
  Engine::Ref<Engine::SceneObject> _lastTarget;
  Engine::Ref<InstanceSkin> _skinHidden;  // in first person
};
class PropertyCameraFollow final : public PropertyFor<InstancePropertyCameraFollow, CameraFollowSettings> {
 public:
  PropertyCameraFollow();
};

// ---- Of games that are older than these kinds

struct LegacyCameraSettings {
  SharedSetting<CameraType> type{"type", "View", AllCameraTypes};
  SharedSetting<bool> followsCharacter{"followsCharacter", "Follows the player", Switch(true)};
  SharedSetting<bool> perspective{"perspective", "Far things look smaller", Switch(true)};
  SharedSetting<Number> height{"height", "Height"};
  SharedSetting<Number> zoom{"zoom", "Distance"};
  SharedSetting<CameraPresetsParameterType> presets{"presets", "Of each camera"};
};
// Each of its instances remembers a preset of its own.
class LegacyInstancePropertyCamera final : public InstanceProperty, public LegacyCameraSettings {
 public:
  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game& game) override;
  void SetType(CameraType wanted);
  void SetZoom(float wanted);
  void SetFollowsCharacter(bool follows);

 private:
  void Save();

  CameraPreset _preset;
};
class LegacyPropertyCamera final : public PropertyFor<LegacyInstancePropertyCamera, LegacyCameraSettings> {
 public:
  LegacyPropertyCamera();
};

// Its instance is what the camera follows.
class LegacyInstancePropertyCameraTarget final : public InstanceProperty {
 public:
  void OnInstanceReloaded() override;
};
class LegacyPropertyCameraTarget final : public PropertyFor<LegacyInstancePropertyCameraTarget> {
 public:
  LegacyPropertyCameraTarget();
};

// Base of kinds that set one thing of the camera.
class LegacyInstancePropertyCameraBase : public InstanceProperty {
 public:
  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game&) override { UpdatePreset(); }

 protected:
  virtual void ChangePreset(CameraPreset& preset) const = 0;

 private:
  void UpdatePreset();
};

struct LegacyCameraTypeSettings {
  SharedSetting<CameraType> type{"type", "View", AllCameraTypes};
};
class LegacyInstancePropertyCameraType final : public LegacyInstancePropertyCameraBase,
                                               public LegacyCameraTypeSettings {
  void ChangePreset(CameraPreset& preset) const override;
};
class LegacyPropertyCameraType final
    : public PropertyFor<LegacyInstancePropertyCameraType, LegacyCameraTypeSettings> {
 public:
  LegacyPropertyCameraType();
};

struct LegacyCameraZoomSettings {
  SharedSetting<Number> zoom{"zoom", "Distance"};
};
class LegacyInstancePropertyCameraZoom final : public LegacyInstancePropertyCameraBase,
                                               public LegacyCameraZoomSettings {
  void ChangePreset(CameraPreset& preset) const override { preset.zoom = zoom.Value(); }
};
class LegacyPropertyCameraZoom final
    : public PropertyFor<LegacyInstancePropertyCameraZoom, LegacyCameraZoomSettings> {
 public:
  LegacyPropertyCameraZoom();
};

}  // namespace Kelbo
