#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "App/Map/NodeProvider.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"
#include "Foundation/Scenes.h"

namespace Engine {
class Button;
class Graphic;
class Image;
class Label;
class RectTransform;
class ScrollView;
class Shadow;
class Template;
}  // namespace Engine

// The map of games on the screen.
namespace Kelbo {

class FillProgressBar;
class FlashText;
class GameCurrencyDataCollection;
class LoadingUI;
class Plome;

using NodePointer = std::shared_ptr<INode>;
using NodeAction = std::function<void(const NodePointer&)>;

namespace GameMap {
// The selected node, or else the player's place. A selection of 0 counts as none.
int GetStartIndex(const INodeProvider& provider);
// Opens the node's game in that scene; failures are logged.
Engine::Task<> Play(NodePointer node, std::shared_ptr<NodeProvider> provider,
                    Engine::Ref<LoadingUI> loadingUI, const char* scene = Scenes::Play);
// "Win … first", for a few seconds.
void FlashLocked(FlashText& text, const std::string& format, const INode& before);
// Pays what is due for a won node; 0 where nothing is.
int TakeReward(NodeProvider& provider);
}  // namespace GameMap

class NodeUI final : public Engine::Component {
 public:
  // Each optional but the button.
  Engine::Ref<Engine::Label> numberText, icon, flavorText;
  Engine::Ref<Engine::Label> titleText;  // the game's
  Engine::Ref<Engine::SceneObject> lockedIcon, completedIcon, activeIcon;
  Engine::Ref<Engine::Button> button;
  Engine::Ref<Engine::Image> buttonImage;
  Engine::Ref<Engine::Shadow> shadow;
  Engine::Ref<Plome> plome;  // the game's card, with the tier that the player reached

  void Initialize(NodePointer data, NodeAction onTapped);
  const NodePointer& Data() const { return _nodeData; }
  void UpdateState(INode::State state);
  // Whether this is the one to play now.
  Engine::Event<bool> onNext;
  void SetTextVisible(bool visible);
  void SetColor(const Engine::Color& color);

 private:
  Engine::Task<> ShowSharedSince();

  NodePointer _nodeData;
};

class NodeGroupUI final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> titleText;
  Engine::Ref<Plome> plome;
  std::shared_ptr<Engine::Template> nodePrefab;
  Engine::Ref<Engine::SceneObject> nodeContainer;
  Engine::Ref<FillProgressBar> plomeProgress;
  Engine::Ref<Engine::SceneObject> groupLockedContent, groupCompletedContent;  // optional
  Engine::Color gameColor = Engine::Color::White;

  std::vector<Engine::Ref<NodeUI>> Initialize(const INodeGroup& group, const NodeAction& onTapped,
                                              bool isLocked);
  void SetContentsVisible(bool visible);
  void SetColor(const Engine::Color& color);
};

// Starts the selected node.
class StartNodeButton final : public Engine::Component {
 public:
  std::shared_ptr<NodeProvider> nodeProvider;
  Engine::Ref<LoadingUI> loadingUI;
  Engine::Ref<Engine::Label> labelText;
  std::string labelFormat = "Play {0}";
  Engine::Ref<Engine::Button> buttonComponent;
  Engine::Ref<Engine::Image> button;
  Engine::Ref<Engine::Shadow> shadow;

  void SetNode(NodePointer node);
  void OnTapped();
  void SetColor(const Engine::Color& color);

  void OnStart() override;

 private:
  NodePointer _selectedNode;
};

// Games side by side, each with its nodes.
class NodeListUI final : public Engine::Component {
 public:
  std::shared_ptr<Engine::Template> groupPrefab;
  Engine::Ref<Engine::SceneObject> groupContainer;
  Engine::Ref<Engine::RectTransform> pointer;
  Engine::Ref<StartNodeButton> startNodeButton;
  Engine::Ref<Engine::ScrollView> scrollRect;
  Engine::Ref<FlashText> flashText;
  std::string lockedMessageFormat = "Win number {0} first!";
  Engine::Ref<Engine::Image> background;
  Engine::Ref<Engine::Graphic> nodePointer;
  Engine::Ref<LoadingUI> loadingUI;
  Engine::Event<> onCreated, onNodeSelected;
  Engine::Event<int> onCreatedWithGroupSelected;

  void ShowNodes(std::shared_ptr<INodeProvider> provider);
  void SelectNode(const NodePointer& node);
  void ScrollToGroup(int groupIndex, int groupCount);
  void AlignPointer(Engine::SceneObject& node);
  void SetColor(int groupIndex);

 private:
  Engine::Routine Fill();
  std::shared_ptr<INodeProvider> _provider;
  std::vector<Engine::Ref<NodeUI>> _nodes;
  std::vector<Engine::Color> _gameColors;
};

// Shows the map as soon as its scene is there.
class NodeListMockup final : public Engine::Component {
 public:
  std::shared_ptr<NodeProvider> dataMockup;
  Engine::Ref<NodeListUI> nodeList;

  void OnStart() override { nodeList->ShowNodes(dataMockup); }
};

// One path of nodes, whose two kinds take turns.
class NodeMapUI final : public Engine::Component {
 public:
  std::vector<std::shared_ptr<Engine::Template>> itemPrefabs;
  Engine::Ref<Engine::SceneObject> container;
  Engine::Ref<Engine::ScrollView> scrollRect;
  Engine::Ref<Engine::RectTransform> pointer;
  Engine::Vector2 pointerOffset;
  std::shared_ptr<NodeProvider> nodeProvider;
  Engine::Ref<FlashText> flashText;
  std::string lockedMessageFormat = "Win number {0} first!";
  Engine::Ref<StartNodeButton> startNodeButton;
  Engine::Event<> onNodeSelected;

  void ShowNodes();
  void SelectNode(const NodePointer& node);

  void OnStart() override { ShowNodes(); }

 private:
  Engine::Routine ScrollTo(float position);
  std::vector<NodePointer> _nodes;
};

// ---- Coins

// The way past a node that is too hard, for a coin.
class SkipNodeButton final : public Engine::Component {
 public:
  Engine::Ref<Engine::Button> button;
  std::shared_ptr<NodeProvider> nodeProvider;
  Engine::Event<> onSkipped;

  void SkipNode();
  void OnEnabled() override;
};

class SkipButtonVisibilityController final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> skipButton;
  int requireNodeIndexComplete = 0;
  std::shared_ptr<NodeProvider> nodeProvider;

  void OnEnabled() override;
};

// Pays for a won node once the player is home again.
class GetRewardUI final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> panel, coinParticles;
  std::shared_ptr<NodeProvider> nodeProvider;
  Engine::Ref<Engine::Label> amountText;
  Engine::Ref<Engine::Button> claimButton;
  std::shared_ptr<GameCurrencyDataCollection> currencyData;
  float delay = 0.8f;
  Engine::Event<> onClaimed;

  void Show(int amount);
  void Claim();
  void OnStart() override;

 private:
  Engine::Routine Pay();
};

}  // namespace Kelbo
