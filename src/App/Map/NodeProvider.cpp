#include "App/Map/NodeProvider.h"

#include <algorithm>

#include "Database/CurrentGame.h"
#include "Database/PlayedGames.h"
#include "Engine/Text/Format.h"

namespace Kelbo {

// ---- The list

void NodeData::Describe(Engine::Fields<NodeData>& f) {
  f.Field("gameGuid", &NodeData::_gameGuid).Field("worldGuid", &NodeData::_worldGuid);
}

void NodeDataCollection::Describe(Engine::Fields<NodeDataCollection>& f) {
  f.Field("nodes", &NodeDataCollection::_nodes);
}

void NodeDataCollection::RemoveNodeAt(int position) {
  if (position < 0 || position >= int(_nodes.size()))
    throw Engine::IndexError("There is no node " + std::to_string(position) + ".");
  _nodes.erase(_nodes.begin() + position);
}

void NodeDataCollection::RemoveNode(const NodeData& node) {
  const auto found = std::ranges::find(_nodes, &node, [](const auto& known) { return known.get(); });
  if (found != _nodes.end()) _nodes.erase(found);
}

void NodeDataCollectionAdapter::Describe(Engine::Fields<NodeDataCollectionAdapter>& f) {
  f.Field("prodCollection", &NodeDataCollectionAdapter::prodCollection)
      .Field("devCollection", &NodeDataCollectionAdapter::devCollection);
}

NodeDataCollection& NodeDataCollectionAdapter::Collection() const {
  if (_collectionType == NodeCollectionType::Prod) return *prodCollection;
  if (_collectionType == NodeCollectionType::Dev) return *devCollection;
  throw Engine::ArgumentError("There is no such list of nodes.");
}

std::vector<std::string> NodeDataCollectionAdapter::GetGameGuids() const {
  std::vector<std::string> guids;
  for (const auto& node : GetNodes())
    if (std::ranges::find(guids, node->GameGuid()) == guids.end()) guids.push_back(node->GameGuid());
  return guids;
}

// ---- Groups

namespace {

class NodeGroup final : public INodeGroup {
 public:
  NodeGroup(NodeDataCollection::Nodes nodes, int startIndex, int currentNodeIndex, std::string caption,
            std::shared_ptr<const Engine::Asset> owner, const NodeStateManager& policy)
      : _nodes(std::move(nodes)),
        _startIndex(startIndex),
        _currentNodeIndex(currentNodeIndex),
        _caption(std::move(caption)),
        _owner(std::move(owner)),
        _policy(policy) {}

  std::string GameGuid() const override { return _nodes.front()->GameGuid(); }
  std::string Caption() const override { return _caption; }
  std::string Color() const override { return ""; }
  std::vector<std::shared_ptr<INode>> Nodes() const override {
    std::vector<std::shared_ptr<INode>> made;
    for (int i = 0; i < int(_nodes.size()); ++i) {
      const int index = _startIndex + i;
      made.push_back(std::make_shared<Node>(*_nodes[size_t(i)], _policy.GetNodeLabel(index, i),
                                            _policy.GetNodeState(index, i, _currentNodeIndex, this)));
    }
    return made;
  }

 private:
  NodeDataCollection::Nodes _nodes;
  int _startIndex, _currentNodeIndex;
  std::string _caption;
  std::shared_ptr<const Engine::Asset> _owner;  // keeps the policy
  const NodeStateManager& _policy;
};

}  // namespace

// ---- The map

void NodeProvider::Describe(Engine::Fields<NodeProvider>& f) {
  f.Field("nodeCollection", &NodeProvider::nodeCollection)
      .Field("groupCaptionFormat", &NodeProvider::groupCaptionFormat)
      .Field("nodeStateManager", &NodeProvider::nodeStateManager);
}

const NodeDataCollection::Nodes& NodeProvider::Records() const { return nodeCollection->Value()->GetNodes(); }

NodeStateManager& NodeProvider::Policy() const {
  return nodeStateManagerOverride ? *nodeStateManagerOverride : *nodeStateManager;
}

int NodeProvider::CurrentNodeIndex() const { return _playedGames->CurrentNodeIndex(); }

std::string NodeProvider::PendingGameReward() const { return _playedGames->OpenReward(); }
void NodeProvider::ClearPendingReward() { _playedGames->SetOpenReward(""); }

std::vector<std::shared_ptr<INodeGroup>> NodeProvider::Groups() {
  NodeStateManager& policy = Policy();
  policy.Reload();
  const auto& records = Records();
  std::vector<std::shared_ptr<INodeGroup>> groups;
  for (auto start = records.begin(); start != records.end();) {
    const auto end = std::find_if(start, records.end(),
                                  [&](const auto& node) { return node->GameGuid() != (*start)->GameGuid(); });
    groups.push_back(std::make_shared<NodeGroup>(
        NodeDataCollection::Nodes(start, end), int(start - records.begin()), CurrentNodeIndex(),
        Engine::Format(groupCaptionFormat, groups.size() + 1), policy.shared_from_this(), policy));
    start = end;
  }
  return groups;
}

NodeProvider::NodeList NodeProvider::Nodes() {
  NodeStateManager& policy = Policy();
  policy.Reload();
  NodeList nodes;
  for (int i = 0; i < NodeCount(); ++i)
    nodes.push_back(std::make_shared<Node>(*Records()[size_t(i)], policy.GetNodeLabel(i, i),
                                           policy.GetNodeState(i, i, CurrentNodeIndex(), nullptr)));
  return nodes;
}

int NodeProvider::GetNodeIndex(const INode& node) const {
  const auto& records = Records();
  const auto found = std::ranges::find_if(records, [&](const auto& known) {
    return known->GameGuid() == node.GameGuid() && known->WorldGuid() == node.WorldGuid();
  });
  return found == records.end() ? -1 : int(found - records.begin());
}

std::shared_ptr<INode> NodeProvider::GetNode(int nodeIndex) {
  int index = 0;
  for (const auto& group : Groups())
    for (const auto& node : group->Nodes())
      if (index++ == nodeIndex) return node;
  return nullptr;
}

std::shared_ptr<INodeGroup> NodeProvider::GetNodeGroup(int nodeIndex) {
  if (nodeIndex < 0 || nodeIndex >= NodeCount()) return nullptr;
  return Groups()[size_t(GetGroupIndex(nodeIndex))];
}

int NodeProvider::GetGroupIndex(int nodeIndex) {
  const auto& records = Records();
  if (nodeIndex < 0 || nodeIndex >= NodeCount()) return 0;
  int group = 0;
  for (size_t i = 1; i <= size_t(nodeIndex); ++i)
    group += records[i]->GameGuid() != records[i - 1]->GameGuid();
  return group;
}

GameToOpen NodeProvider::GameOf(const INode& node) {
  return {node.GameGuid(), "public", node.WorldGuid(), node.QuestGuid(),
          std::static_pointer_cast<NodeProvider>(shared_from_this())};
}

bool NodeProvider::IsLastInGroup(int nodeIndex) {
  if (nodeIndex < 0 || nodeIndex >= NodeCount()) return false;
  return nodeIndex + 1 == NodeCount() || GetGroupIndex(nodeIndex + 1) != GetGroupIndex(nodeIndex);
}

void NodeProvider::CompleteNode() {
  // The list may have changed since the game was opened. Each stop counts once, however often
  // it is won.
  const auto node = GetSelectedNode();
  if (!node || node->GetState() == INode::State::Completed) return;
  const auto group = GetNodeGroup(_selectedNodeIndex);
  // Before the win counts: some pay for the first one only.
  if (Policy().CanReceiveReward(_selectedNodeIndex))
    _playedGames->SetOpenReward(Records()[size_t(_selectedNodeIndex)]->GameGuid());
  Policy().AdvanceNode(_selectedNodeIndex, group.get());
  // However the player leaves the game, the win counts.
  if (CurrentNodeIndex() <= _selectedNodeIndex) _playedGames->AdvanceNode();
}

void NodeProvider::Advance() {
  CompleteNode();
  _selectedNodeIndex = std::min(_selectedNodeIndex + 1, NodeCount() - 1);
}

}  // namespace Kelbo
