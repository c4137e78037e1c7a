#include "App/Map/SingleGamePlaytestList.h"

#include "App/Map/MapUI.h"
#include "App/Map/NodeProgress.h"
#include "Engine/Scene/Template.h"
#include "Widgets/Effects.h"

namespace Kelbo {

void SingleGamePlaytestList::OnStart() {
  nodeProvider->SetStateManager(nodeStateManager);
  for (const auto& group : nodeProvider->Groups())
    groupPrefab->Instantiate<NodeGroupUI>(content.Get())
        .Initialize(
            *group, [this](const auto& node) { OnLevelTapped(node); }, false);
}

void SingleGamePlaytestList::OnLevelTapped(const std::shared_ptr<INode>& node) {
  const int index = nodeProvider->GetNodeIndex(*node);
  if (index > 0 && node->GetState() == INode::State::Locked)
    return GameMap::FlashLocked(*flashText, lockedMessageFormat, *nodeProvider->GetNode(index - 1));
  nodeProvider->SelectNode(index);
  GameMap::Play(node, nodeProvider, loadingUI, Scenes::PlayLevel).Detach();
}

}  // namespace Kelbo
