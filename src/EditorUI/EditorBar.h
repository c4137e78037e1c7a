#pragma once

#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Rect.h"
#include "Engine/Scene/Component.h"
#include "Widgets/Kit.h"

namespace Kelbo {
class EditorUI;
class Stage;
}  // namespace Kelbo

namespace Kelbo::Scenes {

struct EditorObjects;

// A panel at the lower edge. It has two lines, or one where the screen is wide: the game
// has to stay visible. The game's own buttons stand at the edge, too, so while they are
// edited the bar floats: in the middle, or as near to it as they leave room.
class EditorBar final : public Engine::Component {
 public:
  // With an `EditorPanel` for its pages.
  static EditorBar& AddTo(const Engine::Ui& screen, const char* name, EditorUI& ui,
                          const EditorObjects& editor);

  Engine::Ref<Engine::SceneObject> firstLine, secondLine;
  Engine::Ref<Engine::SceneObject> title;  // in the first line; may be absent

  void SetShape(ScreenShape shape);
  void Place();
  void OnLateUpdate() override;

 private:
  struct Obstacle {
    Engine::Rect area;
    float weight;
    bool operator==(const Obstacle&) const = default;
  };
  struct Surroundings {
    Engine::Rect screen;
    Engine::Vector2 barSize;
    std::vector<Obstacle> obstacles;
    bool operator==(const Surroundings&) const = default;
    Engine::Vector2 FindPlace() const;
  };

  std::vector<Obstacle> FindObstacles() const;
  void FloatAt(Engine::Vector2 share);

  Engine::Ref<Stage> _stage;
  Engine::Ref<Engine::SceneObject> _handles;
  ScreenShape _shape = ScreenShape::Upright;
  bool _floats = false;
  Surroundings _around;  // for which its place was found
};

}  // namespace Kelbo::Scenes
