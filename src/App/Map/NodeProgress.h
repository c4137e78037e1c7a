#pragma once

#include "App/Map/NodeProvider.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"

// The ways in which the nodes of a map open up, and what answers to a node's end.
namespace Kelbo {

// One after the other, through the whole map.
class NodeStateManagerGlobal final : public NodeStateManager {
 public:
  void Reload() override {}
  INode::State GetNodeState(int nodeIndex, int nodeIndexInGroup, int currentNodeIndex,
                            const INodeGroup* group) const override;
  // The player's place on the map says it.
  void AdvanceNode(int, const INodeGroup*) override {}
};

// One after the other within each game. Needs groups.
class NodeStateManagerGrouped final : public NodeStateManager {
 public:
  static void Describe(Engine::Fields<NodeStateManagerGrouped>& f);
  std::string gameProgressKey = "grouped_progress";

  void Reload() override;
  INode::State GetNodeState(int nodeIndex, int nodeIndexInGroup, int currentNodeIndex,
                            const INodeGroup* group) const override;
  void AdvanceNode(int nodeIndex, const INodeGroup* group) override;
  std::string GetNodeLabel(int, int nodeIndexInGroup) const override {
    return std::to_string(nodeIndexInGroup + 1);
  }

 private:
  Engine::OrderedMap<std::string, int> _gamesProgress;  // the next node of each game
};

// All are open; those that were won pay no more.
class NodeStateManagerIndividual final : public NodeStateManager {
 public:
  static void Describe(Engine::Fields<NodeStateManagerIndividual>& f);
  std::string nodeListKey = "won_nodes";

  void Reload() override;
  INode::State GetNodeState(int nodeIndex, int nodeIndexInGroup, int currentNodeIndex,
                            const INodeGroup* group) const override;
  void AdvanceNode(int nodeIndex, const INodeGroup* group) override;
  bool CanReceiveReward(int nodeIndex) const override { return !IsCompleted(nodeIndex); }

 private:
  bool IsCompleted(int nodeIndex) const;
  std::vector<int> _nodesCompleted;
};

// ---- In the scene that plays a node

class NodeCompletionHandler final : public Engine::Component {
 public:
  std::shared_ptr<NodeProvider> nodeProvider;
  float delay = 0.8f;
  // After the delay: a game's last node, or any other.
  Engine::Event<> onNodeCompleted, onNodeGroupCompleted;

  void OnNodeCompleted();
};

class NodeFailureHandler final : public Engine::Component {
 public:
  float delay = 0.8f;
  Engine::Event<> onNodeFailed;

  void OnNodeFailed();
};

}  // namespace Kelbo
