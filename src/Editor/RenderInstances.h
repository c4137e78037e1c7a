#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Material;
struct ExtraPass;
}  // namespace Engine

namespace Kelbo {

class Instance;
class Stage;

// An extra pass of the running app, for as long as this lives.
class InstancePass {
 public:
  InstancePass(std::shared_ptr<Engine::Material> material, bool allSubMeshes);
  InstancePass(const InstancePass&) = delete;
  ~InstancePass();

 protected:
  std::shared_ptr<Engine::ExtraPass> _pass;
};

// Draws instances once more with one material.
class RenderInstancesWithMaterial final : public InstancePass {
 public:
  explicit RenderInstancesWithMaterial(std::shared_ptr<Engine::Material> material)
      : InstancePass(std::move(material), true) {}

  // Again where its look has changed.
  void RenderInstance(Instance& instance);
  void RemoveInstance(const Instance& instance);
  void Clear();
  // Before drawing. Many changes in a frame cost no more than one.
  void Update();

 private:
  std::map<const Instance*, Engine::Ref<Instance>> _instances;
  bool _isStale = false;
};

// A strong colour for each GUID, by chance, but always the same.
class UniqueColorPicker {
 public:
  Engine::Color GetColor(const std::string& guid);

 private:
  std::map<std::string, Engine::Color> _colorMap;
};

// Draws instances once more, in a colour for each entity.
class RenderColouredInstances final : public InstancePass {
 public:
  static constexpr const char* colorName = "Color_E13EDBFE";
  explicit RenderColouredInstances(std::shared_ptr<Engine::Material> material)
      : InstancePass(std::move(material), false) {}

  void SetInstances(const std::vector<Engine::Ref<Instance>>& instances, UniqueColorPicker& colors);
  void Clear();
};

// What is hidden when the game starts shows like a ghost in the editor.
class InstanceVisibilityManager final : public Engine::Component {
 public:
  explicit InstanceVisibilityManager(std::shared_ptr<Engine::Material> material)
      : _renderFeature(std::move(material)) {}

  Engine::Ref<Stage> stage;  // set by the scene

  void OnCreated() override;
  void OnLateUpdate() override { _renderFeature.Update(); }

 private:
  void OnInstanceCreated(Instance& instance);
  void OnInstanceDataUpdated(Instance& instance);
  void OnInstanceDestroyed(Instance& instance);

  RenderInstancesWithMaterial _renderFeature;
};

}  // namespace Kelbo
