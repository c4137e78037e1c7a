#pragma once

#include <memory>
#include <string>

#include "Editor/EditorLoader.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"
#include "Storage/KitData.h"

namespace Engine {
class Texture;
}

namespace Kelbo {

class CustomSpriteLibrary;
class RuntimeLibrary;
class Stage;

// Stands in the editor's scene and lets the action run that a closed scene left.
class EditorLoaderActionHandler final : public Engine::Component {
 public:
  Engine::Ref<Stage> stage;  // the edited one

  void OnCreated() override;

 private:
  void OnSceneUnloaded();
  SharedState<EditorLoader> _editorLoader;
};

// The level shows painted blocks as they are now.
class UpdateBlocksEditorAction final : public EditorLoaderAction {
 public:
  void Run(EditorLoaderActionHandler& context) override;
};

// All instances that show the model load it again.
class UpdateModelInstancesEditorAction final : public EditorLoaderAction {
 public:
  void SetUpdatedModel(std::string modelGuid) { _modelGuid = std::move(modelGuid); }
  void Run(EditorLoaderActionHandler& context) override;

 private:
  SharedState<RuntimeLibrary> _library;
  std::string _modelGuid;
};

// A new sprite joins the game's; all instances that show it load it again.
class UpdateSpriteInstancesEditorAction final : public EditorLoaderAction {
 public:
  void SetUpdatedSprite(std::string guid, CustomSpriteData data, std::shared_ptr<Engine::Texture> texture);
  void Clear();
  void Run(EditorLoaderActionHandler& context) override;

 private:
  SharedState<RuntimeLibrary> _library;
  SharedState<CustomSpriteLibrary> _spriteLibrary;
  std::string _spriteGuid;
  CustomSpriteData _spriteData;
  std::shared_ptr<Engine::Texture> _spriteTexture;
};

}  // namespace Kelbo
