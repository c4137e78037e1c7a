#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Label;
class Template;
}  // namespace Engine

// A question about a stop on the map of games, answered with one tap.
namespace Kelbo {

class INodeProvider;

struct NodeFeedbackQuestion {
  static void Describe(Engine::Fields<NodeFeedbackQuestion>& f);
  std::string question;
  std::vector<std::string> responses;
  int weight = 1;
};

class NodeFeedbackManager : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<NodeFeedbackManager>& f);
  std::vector<NodeFeedbackQuestion> questions;

  NodeFeedbackQuestion GetRandomQuestion() const;
  // This device remembers the last one.
  void SetNodeFormAnswered(int nodeIndex) const;
  // Also true for the nodes before an answered one.
  bool HasNodeFormShown(int nodeIndex) const;
};

class NodeFeedbackButton : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> title;

  void Initialize(const std::string& response, std::function<void(const std::string&)> callback);
  // For the button.
  void SubmitResponse() const;

 private:
  std::function<void(const std::string&)> _callback;
};

// Asks another question each time it becomes active.
class NodeFeedbackForm : public Engine::Component {
 public:
  std::shared_ptr<Engine::Template> responseButton;
  std::shared_ptr<Engine::Template> skipButton;
  Engine::Ref<Engine::Label> questionTitle;
  Engine::Ref<Engine::SceneObject> responses;
  std::shared_ptr<INodeProvider> nodeProvider;

  void OnEnabled() override;
  void SubmitForm(const std::string& response);
  void Hide();

 private:
  void AddButton(const Engine::Template& button, const std::string& response);
};

}  // namespace Kelbo
