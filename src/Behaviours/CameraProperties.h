#pragma once

#include <memory>

#include "Engine/Core/OrderedMap.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"
#include "Storage/EnumParameter.h"
#include "Tables/CameraPresets.h"

namespace Engine {
class AssetStore;
}  // namespace Engine

// How a game is seen: what its camera entity says.
namespace Kelbo {

class BoolParameterType;
class CameraManager;
class CameraPresetsParameterType;
class Entity;
class EntityParameterType;
class InstanceSkin;
class NumberParameterType;
class VectorParameterType;

using CameraTypeParameterType = TypedEnumParameterType<CameraType>;

// Declares the kinds of this file.
void RegisterCameraProperties(Engine::AssetStore& assets);

// The kind of view, and how the camera stands in it.
class InstancePropertyCameraConfig final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyCameraConfig>& f);

  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game&) override { ApplyToCamera(); }
  void OnParameterUpdated() override { ApplyToCamera(); }

 private:
  void ApplyToCamera();

  CameraType _type{};
  InstanceParameter<Number> _distance, _fov, _pitch, _yaw, _roll, _damping;
  InstanceParameter<bool> _orthographic;
  Engine::OrderedMap<CameraType, int> _defaultPitches;
};
class PropertyCameraConfig final : public PropertyOf<PropertyCameraConfig, InstancePropertyCameraConfig> {
 public:
  static void Describe(Engine::Fields<PropertyCameraConfig>& f);
  PropertyCameraConfig();

  // In degrees; what players set comes on top.
  Engine::OrderedMap<CameraType, int> defaultPitches{{CameraType::ThirdPerson, 30},
                                                     {CameraType::TopDown, 70},
                                                     {CameraType::TwoHalfD, 45},
                                                     {CameraType::FirstPerson, 0},
                                                     {CameraType::SideScrolling, 8}};

 private:
  std::shared_ptr<CameraTypeParameterType> _type;
  std::shared_ptr<NumberParameterType> _distance, _fov, _pitch, _yaw, _roll, _damping;
  std::shared_ptr<BoolParameterType> _orthographic;
};

// Keeps the first instance of an entity in the picture, and its own instance with
// the camera.
class InstancePropertyCameraFollow final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyCameraFollow>& f);

  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;
  void OnParameterUpdated() override { ApplyOffset(); }
  void OnDisabled() override;

 private:
  void ApplyOffset();
  void Follow(Engine::SceneObject* target, CameraManager& cameras);

  InstanceParameter<Engine::Ref<Entity>> _followTarget;
  InstanceParameter<Engine::Vector3> _offset;
  Engine::Ref<Engine::SceneObject> _currentTarget;
  bool _isFollowing = false;
  Engine::Ref<InstanceSkin> _skinHidden;  // in first person
};
class PropertyCameraFollow final : public PropertyOf<PropertyCameraFollow, InstancePropertyCameraFollow> {
 public:
  static void Describe(Engine::Fields<PropertyCameraFollow>& f);
  PropertyCameraFollow();

 private:
  std::shared_ptr<EntityParameterType> _followTarget;
  std::shared_ptr<VectorParameterType> _offset;
};

// ---- Of games that are older than these kinds

// Each of its instances remembers a preset of its own.
class LegacyInstancePropertyCamera final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<LegacyInstancePropertyCamera>& f);

  void StartProperty(Game& game) override;
  CameraPreset ToPreset() const;
  void SetType(CameraType type);
  void SetZoom(float zoom);
  void SetFollowsCharacter(bool follows);

 private:
  void Save();

  CameraType _type{};
  bool _followsCharacter = false;
  bool _perspective = false;
  Number _height, _zoom;
  std::shared_ptr<CameraPresets> _presets;
};
class LegacyPropertyCamera final : public PropertyOf<LegacyPropertyCamera, LegacyInstancePropertyCamera> {
 public:
  static void Describe(Engine::Fields<LegacyPropertyCamera>& f);
  LegacyPropertyCamera();

 private:
  std::shared_ptr<CameraTypeParameterType> _type;
  std::shared_ptr<BoolParameterType> _followsCharacter, _perspective;
  std::shared_ptr<NumberParameterType> _height, _zoom;
  std::shared_ptr<CameraPresetsParameterType> _presets;
};

// Its instance is what the camera follows.
class LegacyInstancePropertyCameraTarget final : public InstanceProperty {
 public:
  void OnInstanceReloaded() override;
};
class LegacyPropertyCameraTarget final
    : public PropertyOf<LegacyPropertyCameraTarget, LegacyInstancePropertyCameraTarget> {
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

class LegacyInstancePropertyCameraType final : public LegacyInstancePropertyCameraBase {
 public:
  static void Describe(Engine::Fields<LegacyInstancePropertyCameraType>& f);

 private:
  void ChangePreset(CameraPreset& preset) const override;
  CameraType _type{};
};
class LegacyPropertyCameraType final
    : public PropertyOf<LegacyPropertyCameraType, LegacyInstancePropertyCameraType> {
 public:
  static void Describe(Engine::Fields<LegacyPropertyCameraType>& f);
  LegacyPropertyCameraType();

 private:
  std::shared_ptr<CameraTypeParameterType> _type;
};

class LegacyInstancePropertyCameraZoom final : public LegacyInstancePropertyCameraBase {
 public:
  static void Describe(Engine::Fields<LegacyInstancePropertyCameraZoom>& f);

 private:
  void ChangePreset(CameraPreset& preset) const override { preset.zoom = _zoom; }
  Number _zoom;
};
class LegacyPropertyCameraZoom final
    : public PropertyOf<LegacyPropertyCameraZoom, LegacyInstancePropertyCameraZoom> {
 public:
  static void Describe(Engine::Fields<LegacyPropertyCameraZoom>& f);
  LegacyPropertyCameraZoom();

 private:
  std::shared_ptr<NumberParameterType> _zoom;
};

}  // namespace Kelbo
