#include "App/Map/NodeProgress.h"

#include <algorithm>
#include <charconv>
#include <functional>
#include <set>

#include "Engine/Core/Preferences.h"
#include "Engine/Text/Strings.h"

namespace Kelbo {

using State = INode::State;

static Engine::Preferences& ThisDevice() { return Engine::App::Current().preferences; }

static State StateBefore(int nodeIndex, int next) {
  return nodeIndex < next ? State::Completed : nodeIndex > next ? State::Locked : State::Default;
}

static int ToIndex(const std::string& text) {
  int index = 0;
  const char* end = text.data() + text.size();
  const auto [rest, error] = std::from_chars(text.data(), end, index);
  if (error != std::errc() || rest != end) throw Engine::FormatError("\"" + text + "\" is no node.");
  return index;
}

// ---- The whole map

State NodeStateManagerGlobal::GetNodeState(int nodeIndex, int, int currentNodeIndex,
                                           const INodeGroup*) const {
  return StateBefore(nodeIndex, currentNodeIndex);
}

// ---- Each game

void NodeStateManagerGrouped::Describe(Engine::Fields<NodeStateManagerGrouped>& f) {
  f.Field("gameProgressKey", &NodeStateManagerGrouped::gameProgressKey);
}

static Engine::OrderedMap<std::string, int> ToProgress(const std::string& text) {
  Engine::OrderedMap<std::string, int> progress;
  if (text.empty()) return progress;
  for (const std::string& entry : Engine::Split(text, ",")) {
    const std::vector<std::string> pair = Engine::Split(entry, ":");
    if (pair.size() != 2 || !progress.Insert(pair[0], ToIndex(pair[1])))
      throw Engine::FormatError("\"" + entry + "\" is no progress of a game.");
  }
  return progress;
}

void NodeStateManagerGrouped::Reload() { _gamesProgress = ToProgress(ThisDevice().GetText(gameProgressKey)); }

State NodeStateManagerGrouped::GetNodeState(int nodeIndex, int nodeIndexInGroup, int,
                                            const INodeGroup* group) const {
  if (!group) throw Engine::ArgumentError("Only the nodes of a game can open one after the other.");
  const int* next = _gamesProgress.Find(group->GameGuid());
  if (next) return StateBefore(nodeIndex, *next);
  return nodeIndexInGroup == 0 ? State::Default : State::Locked;
}

void NodeStateManagerGrouped::AdvanceNode(int nodeIndex, const INodeGroup* group) {
  ThisDevice().ChangeText(gameProgressKey, [won = group->GameGuid(), nodeIndex](const std::string& text) {
    auto progress = ToProgress(text);
    // Whoever plays an earlier one again keeps the later ones.
    progress[won] = std::max(progress[won], nodeIndex + 1);
    std::vector<std::string> entries;
    for (const auto& [game, next] : progress) entries.push_back(game + ":" + std::to_string(next));
    return Engine::Join(entries, ",");
  });
  Reload();
}

// ---- Each node

void NodeStateManagerIndividual::Describe(Engine::Fields<NodeStateManagerIndividual>& f) {
  f.Field("nodeListKey", &NodeStateManagerIndividual::nodeListKey);
}

static std::vector<int> ToIndices(const std::string& text) {
  std::vector<int> indices;
  for (const std::string& piece : Engine::Split(text, ","))
    if (!piece.empty()) indices.push_back(ToIndex(piece));
  return indices;
}

void NodeStateManagerIndividual::Reload() { _nodesCompleted = ToIndices(ThisDevice().GetText(nodeListKey)); }

bool NodeStateManagerIndividual::IsCompleted(int nodeIndex) const {
  return std::ranges::find(_nodesCompleted, nodeIndex) != _nodesCompleted.end();
}

State NodeStateManagerIndividual::GetNodeState(int nodeIndex, int, int, const INodeGroup*) const {
  return IsCompleted(nodeIndex) ? State::Completed : State::Default;
}

void NodeStateManagerIndividual::AdvanceNode(int nodeIndex, const INodeGroup*) {
  ThisDevice().ChangeText(nodeListKey, [nodeIndex](const std::string& text) {
    const std::vector<int> before = ToIndices(text);
    std::set<int> won(before.begin(), before.end());
    won.insert(nodeIndex);
    std::vector<std::string> pieces;
    for (int index : won) pieces.push_back(std::to_string(index));
    return Engine::Join(pieces, ",");
  });
  Reload();
}

// ---- In play

static Engine::Routine After(float seconds, std::function<void()> raise) {
  co_await Engine::Wait::Seconds(seconds);
  raise();
}

void NodeCompletionHandler::OnNodeCompleted() {
  // Now: the selection may have moved on after the delay.
  const bool isGroup = nodeProvider->IsLastInGroup(nodeProvider->SelectedNodeIndex());
  StartRoutine(After(delay, [this, isGroup] { (isGroup ? onNodeGroupCompleted : onNodeCompleted)(); }));
}

void NodeFailureHandler::OnNodeFailed() {
  StartRoutine(After(delay, [this] { onNodeFailed(); }));
}

}  // namespace Kelbo
