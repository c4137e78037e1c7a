#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Database/CohortValue.h"
#include "Foundation/INodeProvider.h"
#include "Foundation/StatefulObject.h"

// The map of games: a list of games, maybe with the world in which each starts, that a
// player works through one by one.
namespace Kelbo {

class PlayedGames;

// One stop.
class NodeData {
 public:
  static void Describe(Engine::Fields<NodeData>& f);
  NodeData() = default;
  NodeData(std::string gameGuid, std::string worldGuid)
      : _gameGuid(std::move(gameGuid)), _worldGuid(std::move(worldGuid)) {}

  const std::string& GameGuid() const { return _gameGuid; }
  const std::string& WorldGuid() const { return _worldGuid; }
  void SetGameGuid(std::string guid) { _gameGuid = std::move(guid); }
  void SetWorldGuid(std::string guid) { _worldGuid = std::move(guid); }

 private:
  std::string _gameGuid, _worldGuid;
};

class NodeDataCollection final : public Engine::Asset {
 public:
  using Nodes = std::vector<std::shared_ptr<NodeData>>;
  static void Describe(Engine::Fields<NodeDataCollection>& f);

  const Nodes& GetNodes() const { return _nodes; }
  void AddNode(std::shared_ptr<NodeData> node) { _nodes.push_back(std::move(node)); }
  void RemoveNodeAt(int position);
  void RemoveNode(const NodeData& node);

 private:
  Nodes _nodes;
};

class NodeDataCollectionCohortValue final : public CohortValue<std::shared_ptr<NodeDataCollection>> {};

// The list that players have, or the one that is being tried.
class NodeDataCollectionAdapter final : public Engine::Asset {
 public:
  enum class NodeCollectionType { Unknown, Prod, Dev };
  static void Describe(Engine::Fields<NodeDataCollectionAdapter>& f);

  std::shared_ptr<NodeDataCollection> prodCollection, devCollection;

  void SetCollectionType(NodeCollectionType type) { _collectionType = type; }
  NodeDataCollection& Collection() const;
  const NodeDataCollection::Nodes& GetNodes() const { return Collection().GetNodes(); }
  void AddNode(std::shared_ptr<NodeData> node) const { Collection().AddNode(std::move(node)); }
  void RemoveNodeAt(int position) const { Collection().RemoveNodeAt(position); }
  void RemoveNode(const NodeData& node) const { Collection().RemoveNode(node); }
  // Each game once, in the order in which they come.
  std::vector<std::string> GetGameGuids() const;

 private:
  NodeCollectionType _collectionType = NodeCollectionType::Prod;
};

class Node final : public INode {
 public:
  Node(const NodeData& node, std::string label, State state)
      : _label(std::move(label)), _gameGuid(node.GameGuid()), _worldGuid(node.WorldGuid()), _state(state) {}

  std::string Label() const override { return _label; }
  std::string Icon() const override { return ""; }
  std::string Flavor() const override { return ""; }
  State GetState() const override { return _state; }
  std::string GameGuid() const override { return _gameGuid; }
  std::string WorldGuid() const override { return _worldGuid; }
  std::string QuestGuid() const override { return ""; }

 private:
  std::string _label, _gameGuid, _worldGuid;
  State _state;
};

// Decides how nodes open up.
class NodeStateManager : public Engine::Asset {
 public:
  // Reads the stored progress again.
  virtual void Reload() = 0;
  // Without a group, the nodes count as one list.
  virtual INode::State GetNodeState(int nodeIndex, int nodeIndexInGroup, int currentNodeIndex,
                                    const INodeGroup* group) const = 0;
  // The node was won.
  virtual void AdvanceNode(int nodeIndex, const INodeGroup* group) = 0;
  virtual bool CanReceiveReward(int /*nodeIndex*/) const { return true; }
  virtual std::string GetNodeLabel(int nodeIndex, int /*nodeIndexInGroup*/) const {
    return std::to_string(nodeIndex + 1);
  }
};

class NodeProvider final : public StatefulObject, public INodeProvider {
 public:
  using NodeList = std::vector<std::shared_ptr<INode>>;
  static void Describe(Engine::Fields<NodeProvider>& f);

  std::shared_ptr<NodeDataCollectionCohortValue> nodeCollection;
  std::string groupCaptionFormat = "Game {0}";
  std::shared_ptr<NodeStateManager> nodeStateManager;
  std::shared_ptr<NodeStateManager> nodeStateManagerOverride;  // of the map that shows

  // Neighbours of one game. The list is read afresh each time.
  std::vector<std::shared_ptr<INodeGroup>> Groups() override;
  // One list, for policies that need no groups.
  NodeList Nodes();
  int NodeCount() const override { return int(Records().size()); }
  int CurrentNodeIndex() const override;
  int SelectedNodeIndex() const override { return _selectedNodeIndex; }
  void SelectNode(int index) override { _selectedNodeIndex = index; }
  void SetStateManager(std::shared_ptr<NodeStateManager> manager) {
    nodeStateManagerOverride = std::move(manager);
  }
  // -1 where there is none with this game and world.
  int GetNodeIndex(const INode& node) const;
  std::shared_ptr<INode> GetSelectedNode() override { return GetNode(_selectedNodeIndex); }
  std::shared_ptr<INode> GetNode(int nodeIndex) override;
  std::shared_ptr<INodeGroup> GetNodeGroup(int nodeIndex);
  int GetGroupIndex(int nodeIndex) override;
  GameToOpen GameOf(const INode& node) override;
  bool IsLastInGroup(int nodeIndex);

  // The game whose reward has not been paid; empty where there is none.
  std::string PendingGameReward() const;
  void ClearPendingReward();

  // The selected node was won.
  void CompleteNode();
  // The same, and the player goes on to the next one.
  void Advance() override;

 private:
  const NodeDataCollection::Nodes& Records() const;
  NodeStateManager& Policy() const;

  SharedState<PlayedGames> _playedGames;
  int _selectedNodeIndex = -1;
};

}  // namespace Kelbo
