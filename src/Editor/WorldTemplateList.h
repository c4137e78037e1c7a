#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Scene/Component.h"

namespace Engine {
class Sprite;
class Ui;
}  // namespace Engine

namespace Kelbo {

class World;
class WorldGridUI;
class WorldTemplate;

// What a new world can start as: a template, or a copy of another world.
class WorldTemplateList final : public Engine::Component {
 public:
  // Fills its screen; hidden until `Show`.
  static WorldTemplateList& AddTo(const Engine::Ui& screen, WorldGridUI& createUI);

  void Show(const std::vector<std::shared_ptr<World>>& worlds);
  void Hide();
  void Clear();

 private:
  void AddTemplate(const WorldTemplate& worldTemplate, size_t index, size_t count);
  void AddClone(const std::shared_ptr<World>& original);
  Engine::Ui AddItem(const std::string& title, const std::string& description,
                     std::function<void()> onChosen);

  std::shared_ptr<Engine::Sprite> PictureOf(const WorldTemplate& worldTemplate);

  Engine::Ref<WorldGridUI> _createUI;
  std::map<const WorldTemplate*, std::shared_ptr<Engine::Sprite>> _pictures;
  Engine::Ref<Engine::SceneObject> _content;
};

}  // namespace Kelbo
