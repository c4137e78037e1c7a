#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"
#include "Foundation/ScriptableReference.h"
#include "Tables/CameraPresets.h"

namespace Engine {
class Camera;
class CameraRig;
class Material;
class Sprite;
class Texture;
}  // namespace Engine

namespace Kelbo {

// The camera of the game: one rig for each kind of view, and a preset that says
// which is on and how it stands. Setters wait for `UpdateFromSettings`.
class CameraManager final : public Engine::Component {
 public:
  static constexpr size_t cameraTypeCount = 5;
  // Maps the scale of presets, -35 to 35, to what a rig needs.
  struct ValueRange {
    float min = 0, center = 0, max = 0;
    float GetValue(float zoom) const;
  };
  // What a preset's height and zoom mean for one kind of view.
  struct Ranges {
    std::optional<ValueRange> cameraDistance, cameraHeight, orthographicSize, followOffset;
  };
  CameraManager();

  // ---- Set by the scene
  std::array<Ranges, cameraTypeCount> parameters;
  std::array<Engine::Ref<Engine::CameraRig>, cameraTypeCount> rigs;  // by CameraType
  uint32_t defaultCullingMask = ~0u;
  // What is followed when nothing else is.
  Engine::Ref<Engine::SceneObject> roomTarget;
  Engine::Ref<Engine::Camera> cameraMain;
  std::shared_ptr<Engine::Material> customSkyboxGradientMaterial;

  // Whoever sets a whole preset; the editor's camera panel listens.
  Engine::Event<const CameraPreset&> onCameraPreset;

  const CameraPreset& GetPreset() const { return _cameraPreset; }
  void SetCameraType(CameraType type) { _cameraPreset.type = type; }
  void SetCameraZoom(float zoom) { _cameraPreset.zoom = zoom; }
  void SetCameraFov(float fov) { _cameraPreset.fov = fov; }
  void SetCameraPitch(float degrees) { _cameraPreset.pitch = degrees; }
  void SetCameraYaw(float degrees) { _cameraPreset.yaw = degrees; }
  void SetCameraRoll(float degrees) { _cameraPreset.roll = degrees; }
  void SetCameraDamping(float damping) { _cameraPreset.damping = damping; }
  void SetCameraOffset(Engine::Vector3 offset);
  void SetCameraOrthographic(bool orthographic) { _cameraPreset.perspective = !orthographic; }
  void SetCameraFollowsPlayer(bool follows) { _cameraPreset.followsCharacter = follows; }
  // None: the room.
  void SetFollowTarget(Engine::Ref<Engine::SceneObject> target) { _followTarget = target; }
  void UpdateFromSettings();
  void UpdateFromPreset(const CameraPreset& preset);

  // Off until the scene's play event, or in the editor the focus, switches it on.
  void SetCameraEnabled(bool enabled);
  bool IsCameraEnabled() const { return _cameraEnabled; }
  // Null for an unknown kind.
  Engine::CameraRig* GetCurrentCamera() const;

  // For so many seconds; -1: until it is cleared.
  void SetShake(float duration, float amplitude, float frequency);
  void ClearShake() { _shakeDuration = 0; }
  void SetSkyboxMaterial(const std::shared_ptr<Engine::Material>& material);
  void SetSkyboxColors(Engine::Color top, Engine::Color bottom);

  void OnCreated() override;
  void OnStart() override;
  void OnUpdate() override;
  void OnDestroyed() override;

 private:
  void ApplyPreset();
  void ApplyRanges(Engine::CameraRig& rig) const;
  void ShowWholePlace(Engine::CameraRig& rig);
  void SlideTowardsPlayer(Engine::CameraRig& rig);

  std::shared_ptr<CameraManagerReference> _reference;
  CameraPreset _cameraPreset;
  bool _cameraEnabled = false;
  float _shakeDuration = 0;
  float _shakeAmplitude = 0;
  float _shakeFrequency = 0;
  Engine::Ref<Engine::SceneObject> _followTarget;
  Engine::Vector3 _lastTarget;
  float _aspect = 0;       // of the screen for which the preset was applied
  float _hiddenWidth = 0;  // of the place, on either side
  float _slide = 0;        // to the right, from the place's middle
};

// Where the camera looks at a model.
class CharacterCameraTarget final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> cameraTarget;
};

// A camera filter that worlds name.
struct CameraFilterPreset {
  static void Describe(Engine::Fields<CameraFilterPreset>& f);
  std::string name;
  std::string guid;
  std::shared_ptr<Engine::Sprite> icon;
  std::shared_ptr<Engine::Texture> lutTexture;
};
class CameraFilterPresetSO final : public Engine::Asset {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<CameraFilterPresetSO>& f);
  std::vector<CameraFilterPreset> presets;
  // Null for an unknown one.
  const CameraFilterPreset* GetFilter(std::string_view guid) const;
};

// Changes the colours of the whole picture.
class CameraEffects final : public Engine::Component {
 public:
  struct ColorAdjustmentsData {
    float postExposure = 0;
    float contrast = 0;
    Engine::Color colorFilter = Engine::Color::White;
    float hueShift = 0;
    float saturation = 0;
  };
  CameraEffects();

  std::shared_ptr<CameraFilterPresetSO> filterPresets;

  void ApplyEffect(const VisualEffectData& effect);
  void ClearEffect();
  void ApplyColorAdjustments(const ColorAdjustmentsData& data);
  void ClearColorAdjustments();
};

}  // namespace Kelbo
