#pragma once

#include <memory>
#include <string>

#include "Engine/Scene/Component.h"

namespace Engine {
class Template;
}

namespace Kelbo {

class FlashText;
class INode;
class LoadingUI;
class NodeProvider;
class NodeStateManagerGrouped;

// All stops of the map by their games; a tap plays one at once.
class SingleGamePlaytestList final : public Engine::Component {
 public:
  std::shared_ptr<NodeProvider> nodeProvider;
  std::shared_ptr<NodeStateManagerGrouped> nodeStateManager;
  Engine::Ref<Engine::SceneObject> content;
  std::shared_ptr<Engine::Template> groupPrefab;
  Engine::Ref<LoadingUI> loadingUI;
  Engine::Ref<FlashText> flashText;
  std::string lockedMessageFormat = "Win number {0} first!";

  void OnLevelTapped(const std::shared_ptr<INode>& node);
  void OnStart() override;
};

}  // namespace Kelbo
