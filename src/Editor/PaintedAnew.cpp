#include <algorithm>
#include <set>
#include <string>
#include <vector>

#include "Behaviours/InstanceSkin.h"
#include "Builders/CustomPieceLibrary.h"
#include "Builders/PaintedContentLoader.h"
#include "Content/CustomSprite.h"
#include "Database/CurrentGame.h"
#include "Editor/EditorLoaderActions.h"
#include "Editor/EditorParts.h"
#include "Editor/GameEditor.h"
#include "Editor/PaletteData.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/TakeIn.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Scene.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/GameData.h"

namespace Kelbo::Scenes {
namespace {

// Blocks and sprites that a friend paints again, or the player himself in another window, show in the
// open game as they are now.
class PaintedAnew final : public Engine::Component {
 public:
  EditorObjects editor;

  void OnCreated() override {
    StateOf<CustomPieceLibrary>()->onPaintedAnew.Add(*this, [this] { _hasNewBlocks = true; });
    StateOf<CustomSpriteLibrary>()->onPaintedAnew.Add(
        *this, [this](const std::string& guid) { _newSprites.insert(guid); });
  }

  void OnUpdate() override {
    const auto game = StateOf<CurrentGame>()->GetGameData();
    if (game && (game->blocks != _blocks || game->sprites != _sprites)) {
      _blocks = game->blocks;
      _sprites = game->sprites;
      _listeners = FollowPictures(*game);
    }
    if (IsBusy(editor)) return;
    if (std::exchange(_hasNewBlocks, false)) ShowBlocks();
    for (const std::string& guid : std::exchange(_newSprites, {})) ShowSprite(guid);
  }

 private:
  void ShowBlocks() {
    if (LevelBuilderBase* builder = editor.play.rooms->CurrentBuilder()) builder->UpdateCustomPieceSets();
    StateOf<WorldPaletteData>()->onPaletteUpdated();
  }

  void ShowSprite(const std::string& guid) {
    const auto sprite = StateOf<CustomSpriteLibrary>()->GetCustomSprite(guid);
    const auto action = StateOf<UpdateSpriteInstancesEditorAction>();
    action->SetUpdatedSprite(guid, sprite->data, sprite->spriteSheet);
    action->Run(editor.editor->Object().Require<EditorLoaderActionHandler>());
    std::vector<std::shared_ptr<Entity>> wearers;
    for (const auto& kind : editor.editor->library->entities.GetByProperty<ISpriteProperty>()) {
      const PropertyState& state = *kind->GetPropertyState<ISpriteProperty>();
      if (kind->HasProperty<SkinProperty>() &&
          state.GetProperty<ISpriteProperty>()->GetSpriteValue(state) == guid)
        wearers.push_back(kind);
    }
    const auto selection = StateOf<SelectedInstanceData>();
    const auto isSelected = [&](const auto& kind) { return kind->guid == selection->GetEntity().guid; };
    if (selection->GetInstance() && std::ranges::any_of(wearers, isSelected)) selection->Renew();
    ShowIcons(editor.loader->helpers.spriteGenerator, std::move(wearers)).Detach();
  }

  std::vector<std::string> _blocks, _sprites;  // of the game, when it was followed
  std::vector<GameDataDbCommon::Listener> _listeners;
  bool _hasNewBlocks = false;
  std::set<std::string> _newSprites;
};

}  // namespace

void AddPaintedAnew(Engine::Scene& scene, const EditorObjects& editor) {
  scene.Create("Painted anew").AddComponent<PaintedAnew>().editor = editor;
}

}  // namespace Kelbo::Scenes
