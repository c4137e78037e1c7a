/*
 * Keeps the model being built, its instances in the scene and the selection in step, and saves the
 * model. OpenWorkshop leaves a GUID in the shared WorkshopContext before the scene loads, and
 * OnStart reads it there. Adding or deleting a shape changes the model first, then the list of
 * instances, then the selection, which tells its listeners. _saved is the state that HasChanges
 * compares with and ExitWithoutSaving goes back to. Below the stage are the raycaster that finds
 * shapes under a finger, the tap that selects them and the maker of the model's picture.
 */
#include "EditorUI/Workshop/WorkshopStage.h"

#include <algorithm>

#include "Builders/Workshop/WorkshopGrid.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/ThumbnailCache.h"
#include "Database/ThumbnailUtils.h"
#include "Editor/Autosave.h"
#include "Editor/EditorLoader.h"
#include "Editor/OpenGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Input/Input.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CreationState.h"
#include "Foundation/Scenes.h"
#include "Runtime/LayerData.h"
#include "Runtime/Model.h"
#include "Runtime/ModelFactory.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Tables/ColorLibrary.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

using Engine::Task;
using Engine::Vector2;
using Engine::Vector3;

WorkshopStage::WorkshopStage()
    : grid(Assets().Get<WorkshopGrid>()),
      _currentGame(StateOf<CurrentGame>()),
      _currentUser(StateOf<CurrentUser>()),
      _context(StateOf<WorkshopContext>()),
      _library(StateOf<RuntimeLibrary>()),
      _autosaveData(StateOf<AutosaveData>()) {}

std::string OpenWorkshop(std::string modelGuid) {
  if (modelGuid.empty()) modelGuid = Engine::NewGuid();
  const auto library = StateOf<RuntimeLibrary>();
  // A new model has to be in the library before the scene loads, because Load looks it up there by
  // its GUID. The caller gets the GUID back, as it may have been made here.
  if (!library->ContainsRuntime(modelGuid)) {
    auto model = std::make_shared<Model>();
    model->guid = modelGuid;
    library->AddCustomRuntime(model);
  }
  const auto context = StateOf<WorkshopContext>();
  context->guid = modelGuid;
  context->hasComeFromEditor = true;
  StateOf<EditorLoader>()->LoadScene(Scenes::Workshop);
  return modelGuid;
}

void WorkshopStage::OnStart() {
  // There is something to build on, also where the model cannot be found.
  _model = std::make_shared<Model>();
  _model->guid = Engine::NewGuid();
  // Without this copy an untouched new model would count as changed.
  _saved = Copy();
  if (_context->hasComeFromEditor)
    Load(_context->guid);
  else
    _context->guid = _model->guid;
}

// The editor below rests, but its game holds the model. What others have saved meanwhile shows
// when the player is back there.
void WorkshopStage::OnLateUpdate() { _autosaveData->TryAutosave(); }

// ---- The model

ShapeInstance* WorkshopStage::GetShapeInstance(const Shape& shape) const {
  for (const auto& instance : _shapeInstances)
    if (instance && instance->GetShape().get() == &shape) return instance.Get();
  return nullptr;
}

ModelData WorkshopStage::Copy() const {
  ModelData copy;
  _model->WriteTo(copy);
  return copy;
}

void WorkshopStage::Load(const std::string& guid) {
  // This is the library's own object, not a copy, so edits reach it at once. That is why leaving
  // without saving has to write the old state back.
  _model = _library->GetRuntime<Model>(guid);
  _saved = Copy();
  Show();
}

// Not by its GUID: a model that belongs to no game is in no library.
void WorkshopStage::RemixModel(const Model& source) {
  // _saved stays as it was, so a remix counts as an unsaved change and can be taken back on
  // leaving.
  _model->RemixFrom(source);
  Show();
}

void WorkshopStage::Show() {
  const ModelFactory::Objects objects = ModelFactory::Render(*_model, *stage);
  _shapeInstances.clear();
  // Objects and shapes are paired by index, so Render has to return them in the order of Shapes().
  for (size_t i = 0; i < objects.size(); ++i)
    _shapeInstances.emplace_back(&ModelFactory::AddShapeInstance(*objects[i], _model->Shapes()[i]));
  // The former selection may point to an instance that has just left the list.
  SetSelected(nullptr);
}

bool WorkshopStage::HasChanges() const {
  // Compares contents, so a change that was undone by hand is none.
  return _model && Engine::ToValue(Copy()) != Engine::ToValue(_saved);
}

// ---- Its shapes

ShapeInstance& WorkshopStage::AddShapeInstance(const std::shared_ptr<Shape>& shape) {
  _model->AddShape(shape);
  ShapeInstance& instance = ModelFactory::RenderShapeInstance(shape, *stage);
  // Listed before it is selected, since SetSelected gives layers only to what is in the list.
  // Listeners of onShapeCreated find the shape already selected.
  _shapeInstances.emplace_back(&instance);
  SetSelected(&instance);
  onShapeCreated(instance);
  return instance;
}

void WorkshopStage::CreateShape(const std::string& shapeTypeGuid, Vector3 position) {
  auto shape = std::make_shared<Shape>();
  shape->guid = Engine::NewGuid();
  shape->shapeType = _library->GetRuntime<ShapeType>(shapeTypeGuid);
  shape->size = grid->SnapSize(shape->shapeType->defaultSize);
  shape->scale = Vector3::One;
  shape->position = grid->SnapPosition(position);
  // Takes the camera's angles, snapped, so that a new shape lines up with the view it was dropped
  // into.
  shape->rotation = grid->SnapRotationAngles(mainCamera->GetTransform().Euler());
  shape->color = _library->colorLibrary->colors.at(0);
  AddShapeInstance(shape);
}

void WorkshopStage::CloneShape(const ShapeInstance& origin, Vector3 position) {
  const auto shape = origin.GetShape()->Clone();
  // Used as given: unlike CreateShape, this does not snap it, so the caller decides.
  shape->position = position;
  AddShapeInstance(shape);
}

void WorkshopStage::DeleteShape(ShapeInstance& instance) {
  _model->RemoveShape(*instance.GetShape());
  // Out of the list before the object is destroyed, so that SetSelected does not touch it. The
  // selection is cleared whichever shape was deleted.
  std::erase_if(_shapeInstances, [&](const auto& each) { return each.Get() == &instance; });
  instance.Object().Destroy();
  SetSelected(nullptr);
}

void WorkshopStage::SetSelected(ShapeInstance* instance) {
  using Layer = LayerData::InstanceLayer;
  for (const auto& each : _shapeInstances) {
    if (!each) continue;
    // With a selection, the chosen shape is outlined and the others step back. Without one, all
    // look normal.
    const Layer others = instance ? Layer::Blockout : Layer::Normal;
    LayerData::SetLayer(each->Object(), each.Get() == instance ? Layer::Outline : others);
  }
  // Set before the listeners are called, because they ask the stage for the selected shape. They
  // are called even if it is the same one as before.
  _selected = instance;
  onSelectionChanged();
}

// ---- Saving and leaving

Task<> WorkshopStage::Publish() {
  const Task<std::string> saving = ModelSaveLoadManager::Save(*_model);
  const std::string publicGuid = co_await saving;
  // An empty model is saved too, but there is nothing to take a picture of.
  if (_model->Shapes().empty()) co_return;
  const Task<> picture = ModelSpriteGenerator::GenerateModelSprite(_model, publicGuid);
  co_await picture;
}

Task<> WorkshopStage::SaveEverywhere() {
  const Task<> signingIn = _currentUser->SignedIn();
  co_await signingIn;
  std::vector<Task<>> saves{Publish()};
  // A new game may not be stored yet, so all of it is. Opened by itself, the model
  // belongs to no game.
  const auto editor = StateOf<OpenGame>();
  // With a game open in the editor the whole game is saved. Otherwise, if there is a current game,
  // only this model goes into its drafts. With neither, publishing is all.
  if (editor->IsOpen())
    saves.push_back(editor->Save());
  else if (!_currentGame->IsEmpty())
    saves.push_back(SaveManager::SaveModel(_currentGame->Guid(), *_model, "drafts"));
  const Task<> all = Engine::WhenAll(saves);
  co_await all;
}

Task<> WorkshopStage::Save() {
  const LoadingBlock block = loadingUI->CreateLoadingBlock("Saving...");
  // Taken before the wait, so that edits made while saving still count as changes afterwards.
  const ModelData copy = Copy();
  try {
    const Task<> saving = SaveEverywhere();
    co_await saving;
  } catch (const ShutOutError&) {
    // It is saved, in a draft of the player's own.
  } catch (...) {
    onSaveFailed();
    throw;
  }
  // Reached after a ShutOutError too. After other errors _saved keeps its old state, so HasChanges
  // goes on reporting the edits.
  _saved = copy;
  _wasSaved = true;
  onSaved();
}

Task<> WorkshopStage::SaveAndExit() {
  const Task<> saving = Save();
  // A failed save throws here, so onFinished is not called and the workshop stays open.
  co_await saving;
  onFinished(_model->guid);
}

void WorkshopStage::ExitWithoutSaving() {
  if (HasChanges()) {
    // Writes into the same Model object, so whoever else holds it sees the old state as well.
    _model->Initialize(_saved);
    _model->ReadFrom(_saved, *_library);
  }
  // Passes the GUID on only if a save went through during this visit.
  onFinished(_wasSaved ? _model->guid : "");
}

// ---- Finding shapes

std::vector<ShapeInstance*> WorkshopRaycaster::FindAll(Vector2 screenPosition) {
  // The hits go into a buffer that is used again each time, so only the first count entries belong
  // to this ray. A shape with several colliders can be found more than once.
  const size_t count = Engine::App::Current().System<Engine::PhysicsWorld>().RaycastAll(
      mainCamera->ScreenToRay(screenPosition), _raycastHits, Engine::PhysicsWorld::Endless,
      {.layers = LayerData::GetMask(LayerData::RaycastMask::Instance)});
  std::vector<ShapeInstance*> found;
  for (size_t i = 0; i < count; ++i)
    if (auto* instance = _raycastHits[i].collider->Object().GetInParents<ShapeInstance>())
      found.push_back(instance);
  return found;
}

ShapeInstance* WorkshopRaycaster::Raycast(Vector2 screenPosition) {
  const auto found = FindAll(screenPosition);
  return found.empty() ? nullptr : found.front();
}
bool WorkshopRaycaster::RaycastShapeInstance(Vector2 screenPosition, const ShapeInstance& instance) {
  const auto found = FindAll(screenPosition);
  // Searches all hits, so the shape is found even where another one lies in front of it.
  return std::ranges::find(found, &instance) != found.end();
}

void ShapeSelect::OnEnabled() {
  Engine::App::Current().System<Engine::Input>().onTap.Add(*this, [this](const Engine::Finger& finger) {
    // The second of two makes a copy, which stays selected.
    if (!finger.startedOverInterface && finger.tapCount != 2) SelectAt(finger.position);
  });
}
void ShapeSelect::SelectAt(Vector2 point) const { stage->SetSelected(raycaster->Raycast(point)); }
void ShapeSelect::OnDisabled() { Engine::App::Current().System<Engine::Input>().onTap.Remove(*this); }

// ---- Pictures

Task<> ModelSpriteGenerator::GenerateModelSprite(std::shared_ptr<const Model> model, std::string publicGuid) {
  Engine::SceneObject& sitter = Engine::App::Current().scenes.Active().Create("Model");
  std::shared_ptr<Engine::Texture> picture;
  try {
    ModelFactory::Render(*model, sitter);
    picture = Engine::PreviewRenderer::Get().Render(sitter, spriteDimension);
  } catch (...) {
    sitter.DestroyNow();
    throw;
  }
  // Before anything waits: nobody sees it standing there.
  sitter.DestroyNow();
  // Kept under the model's own GUID but uploaded under the public one. Caching comes first, so the
  // new picture is there even if the upload fails.
  StateOf<ThumbnailCache>()->CacheThumbnail(model->guid, picture);
  const Task<> uploading = ThumbnailUtils::UploadModelThumbnail(picture, std::move(publicGuid));
  co_await uploading;
}

}  // namespace Kelbo
