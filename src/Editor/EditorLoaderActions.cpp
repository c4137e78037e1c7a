#include "Editor/EditorLoaderActions.h"

#include "Behaviours/ContentKinds.h"
#include "Content/CustomSprite.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Texture.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBase.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"

namespace Kelbo {

void EditorLoaderActionHandler::OnCreated() {
  _editorLoader->onSceneUnloaded.Add(*this, [this] { OnSceneUnloaded(); });
}

void EditorLoaderActionHandler::OnSceneUnloaded() {
  const auto action = _editorLoader->PostUnloadAction();
  _editorLoader->ClearPostActions();
  if (action) action->Run(*this);
}

// ---- Blocks

void UpdateBlocksEditorAction::Run(EditorLoaderActionHandler&) {
  if (LevelBuilderBase* builder = StateOf<RoomManagerReference>()->Reference()->CurrentBuilder())
    builder->UpdateCustomPieceSets();
}

// ---- Models

void UpdateModelInstancesEditorAction::Run(EditorLoaderActionHandler& context) {
  // An instance may show another one than its entity.
  const auto selection = StateOf<SelectedInstanceData>();
  for (const auto& entity : _library->entities.GetByProperty<PropertyModel>())
    for (const auto& instance : selection->InstancesOf(*entity, *context.stage)) {
      auto* model = instance->GetProperty<InstancePropertyModel>();
      if (model && model->model.Value() == _modelGuid) model->OnModelUpdated();
    }
}

// ---- Sprites

void UpdateSpriteInstancesEditorAction::SetUpdatedSprite(std::string guid, CustomSpriteData data,
                                                         std::shared_ptr<Engine::Texture> texture) {
  _spriteGuid = std::move(guid);
  _spriteData = std::move(data);
  _spriteTexture = std::move(texture);
}

void UpdateSpriteInstancesEditorAction::Clear() { SetUpdatedSprite("", {}, nullptr); }

void UpdateSpriteInstancesEditorAction::Run(EditorLoaderActionHandler& context) {
  // One that the game had already was painted over in its place.
  if (!_spriteLibrary->GetCustomSprite(_spriteGuid))
    _spriteLibrary->AddLocalSprite(_spriteData, _spriteTexture);
  const auto selection = StateOf<SelectedInstanceData>();
  for (const auto& entity : _library->entities.GetByProperty<ISpriteProperty>()) {
    const PropertyState& state = *entity->GetPropertyState<ISpriteProperty>();
    const bool isItsOwn = state.GetProperty<ISpriteProperty>()->GetSpriteValue(state) == _spriteGuid;
    for (const auto& instance : selection->InstancesOf(*entity, *context.stage)) {
      const auto* shown = instance->GetProperty<ISpriteInstanceProperty>();
      const auto sprite = shown ? shown->SpriteData() : nullptr;
      if (isItsOwn || (sprite && sprite->data.guid == _spriteGuid)) instance->ReloadInstance();
    }
  }
  Clear();
}

}  // namespace Kelbo
