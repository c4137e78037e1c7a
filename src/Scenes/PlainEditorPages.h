#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo::Scenes {

struct EditorObjects;

// The least by which the editor can be used: a strip of blocks, things or screens,
// the way out, and the test. The real pages take the place of this call.
void AddPlainEditorPages(Engine::Scene& scene, const EditorObjects& editor);

}  // namespace Kelbo::Scenes
