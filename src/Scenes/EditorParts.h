#pragma once

namespace Engine {
class Scene;
}

// What the editor's scene has beside its core; each part joins itself to that.
namespace Kelbo::Scenes {

struct EditorObjects;

// Grids, previews and the like lie on it: they are for whoever builds, and in no picture
// of the game.
constexpr int EditorToolsLayer = 14;

// The camera follows fingers, mouse and focus; the paint plane follows the camera.
void AddEditorView(Engine::Scene& scene, const EditorObjects& editor);
// Handles around the selected thing, and around the selected element of the screen.
void AddTransformWidgets(Engine::Scene& scene, const EditorObjects& editor);
// Outlines, ghosts and greys, bounds, and the pictures of worlds and drafts.
void AddEditorLooks(Engine::Scene& scene, const EditorObjects& editor);
// Sets `editor.worldGrid`. It needs the looks.
void AddWorldGrid(Engine::Scene& scene, EditorObjects& editor);
// Sets `editor.kits`.
void AddKits(Engine::Scene& scene, EditorObjects& editor);

}  // namespace Kelbo::Scenes
