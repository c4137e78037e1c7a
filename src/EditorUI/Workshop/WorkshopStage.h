#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Scene/Component.h"
#include "Runtime/ShapeInstance.h"
#include "Storage/KitData.h"

namespace Engine {
class Camera;
}

namespace Kelbo {

class AutosaveData;
class CurrentGame;
class CurrentUser;
class LoadingUI;
class Model;
class RuntimeLibrary;
class WorkshopContext;
class WorkshopGrid;

// Opens the workshop above the editor. A model that the open game does not have is made
// first. Gives the model's GUID, for whatever is to show it.
std::string OpenWorkshop(std::string modelGuid);

// The model that the player builds, one object for each of its shapes, and the shape
// that is selected.
class WorkshopStage final : public Engine::Component {
 public:
  WorkshopStage();

  // ---- Set by the scene
  Engine::Ref<Engine::SceneObject> stage;  // holds the shapes
  Engine::Ref<Engine::Camera> mainCamera;
  Engine::Ref<LoadingUI> loadingUI;

  const std::shared_ptr<WorkshopGrid> grid;

  // It may be dragged on under the finger that made it.
  Engine::Event<ShapeInstance&> onShapeCreated;
  Engine::Event<> onSelectionChanged;
  Engine::Event<> onSaved, onSaveFailed;
  // The workshop is done. Names the model if it was saved, else it is as it was.
  Engine::Event<const std::string&> onFinished;

  const std::shared_ptr<Model>& GetModel() const { return _model; }
  // Null for none.
  ShapeInstance* Selected() const { return _selected.Get(); }
  // It stands out, and all others step back.
  void SetSelected(ShapeInstance* instance);

  // Null if it is not on the stage.
  ShapeInstance* GetShapeInstance(const Shape& shape) const;

  // A new shape looks to the camera, and is selected.
  void CreateShape(const std::string& shapeTypeGuid, Engine::Vector3 position);
  void CloneShape(const ShapeInstance& origin, Engine::Vector3 position);
  void DeleteShape(ShapeInstance& instance);

  void Load(const std::string& guid);
  // Its own shapes go.
  void RemixModel(const Model& source);

  // Into the game, into the library of all players, and with a picture.
  Engine::Task<> Save();
  Engine::Task<> SaveAndExit();
  bool HasChanges() const;
  // All since the last save is taken back.
  void ExitWithoutSaving();

  void OnStart() override;
  void OnLateUpdate() override;

 private:
  ModelData Copy() const;
  void Show();
  ShapeInstance& AddShapeInstance(const std::shared_ptr<Shape>& shape);
  Engine::Task<> Publish();
  Engine::Task<> SaveEverywhere();

  std::shared_ptr<CurrentGame> _currentGame;
  std::shared_ptr<CurrentUser> _currentUser;
  std::shared_ptr<WorkshopContext> _context;
  std::shared_ptr<RuntimeLibrary> _library;
  std::shared_ptr<AutosaveData> _autosaveData;

  std::vector<Engine::Ref<ShapeInstance>> _shapeInstances;
  std::shared_ptr<Model> _model;
  Engine::Ref<ShapeInstance> _selected;
  ModelData _saved;
  bool _wasSaved = false;
};

// Which shape lies under a point of the screen.
class WorkshopRaycaster final : public Engine::Component {
 public:
  Engine::Ref<Engine::Camera> mainCamera;

  // The nearest; null for none.
  ShapeInstance* Raycast(Engine::Vector2 screenPosition);
  // Also behind others.
  bool RaycastShapeInstance(Engine::Vector2 screenPosition, const ShapeInstance& instance);

 private:
  std::vector<ShapeInstance*> FindAll(Engine::Vector2 screenPosition);
  std::vector<Engine::RayHit> _raycastHits{100};
};

// A tap selects what it hits, or nothing.
class ShapeSelect final : public Engine::Component {
 public:
  Engine::Ref<WorkshopStage> stage;
  Engine::Ref<WorkshopRaycaster> raycaster;

  void SelectAt(Engine::Vector2 point) const;
  void OnEnabled() override;
  void OnDisabled() override;
};

// Takes a model's picture for all who see it in a list.
namespace ModelSpriteGenerator {
inline constexpr int spriteDimension = 256;
Engine::Task<> GenerateModelSprite(std::shared_ptr<const Model> model, std::string publicGuid);
}  // namespace ModelSpriteGenerator

}  // namespace Kelbo
