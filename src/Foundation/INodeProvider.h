#pragma once

#include <memory>
#include <string>
#include <vector>

namespace Kelbo {

struct GameToOpen;

// A stop on the map of games.
class INode {
 public:
  // Default: the one to play next.
  enum class State { Default, Locked, Completed };

  virtual ~INode() = default;
  virtual std::string Label() const = 0;
  virtual std::string Icon() const = 0;
  virtual std::string Flavor() const = 0;
  virtual State GetState() const = 0;
  virtual std::string GameGuid() const = 0;
  // Empty: the game's own first world.
  virtual std::string WorldGuid() const = 0;
  virtual std::string QuestGuid() const = 0;
};

// Neighbours on the map that belong to one game.
class INodeGroup {
 public:
  virtual ~INodeGroup() = default;
  virtual std::string GameGuid() const = 0;
  virtual std::string Caption() const = 0;
  virtual std::string Color() const = 0;
  virtual std::vector<std::shared_ptr<INode>> Nodes() const = 0;
};

// The whole map. Nodes are counted from 0 across all groups.
class INodeProvider {
 public:
  virtual ~INodeProvider() = default;
  virtual std::vector<std::shared_ptr<INodeGroup>> Groups() = 0;
  virtual int NodeCount() const = 0;
  // The first node that the player has not passed.
  virtual int CurrentNodeIndex() const = 0;
  virtual int SelectedNodeIndex() const = 0;
  virtual void SelectNode(int index) = 0;
  virtual void Advance() = 0;
  // Null for an index without a node.
  virtual std::shared_ptr<INode> GetSelectedNode() = 0;
  virtual std::shared_ptr<INode> GetNode(int index) = 0;
  virtual int GetGroupIndex(int nodeIndex) = 0;
  // The node's game; winning it counts on this map.
  virtual GameToOpen GameOf(const INode& node) = 0;
};

}  // namespace Kelbo
