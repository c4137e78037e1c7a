/*
 * Asks the player a random question about a map node and sends the answer to a web form. Each time
 * the form is enabled it draws a question from the manager and builds one button per response,
 * plus one to skip. A pressed button calls back into SubmitForm, which notes the node on the
 * device, sends the answer and hides the form.
 */
#include "Database/NodeFeedback.h"

#include "Database/ABTest.h"
#include "Database/CurrentGame.h"
#include "Database/PlayedGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Scene/Template.h"
#include "Foundation/INodeProvider.h"
#include "Foundation/RandomChoice.h"
#include "Services/WebRequests.h"
#include "Storage/GameData.h"

namespace Kelbo {

namespace {
// One number for all nodes: the index last answered.
constexpr const char* answeredNode = "node_feedback";
}

void NodeFeedbackQuestion::Describe(Engine::Fields<NodeFeedbackQuestion>& f) {
  f.Field("question", &NodeFeedbackQuestion::question)
      .Field("responses", &NodeFeedbackQuestion::responses)
      .Field("weight", &NodeFeedbackQuestion::weight);
}

void NodeFeedbackManager::Describe(Engine::Fields<NodeFeedbackManager>& f) {
  f.Field("questions", &NodeFeedbackManager::questions);
}

NodeFeedbackQuestion NodeFeedbackManager::GetRandomQuestion() const {
  std::vector<float> weights;
  // The weights must stand in the same order as the questions, as the two lists are matched by
  // position.
  for (const auto& question : questions) weights.push_back(float(question.weight));
  return SampleWeighted(questions, weights);
}

void NodeFeedbackManager::SetNodeFormAnswered(int nodeIndex) const {
  Engine::App::Current().preferences.SetInt(answeredNode, nodeIndex);
}

bool NodeFeedbackManager::HasNodeFormShown(int nodeIndex) const {
  const Engine::Preferences& device = Engine::App::Current().preferences;
  // Earlier nodes count as shown too: after an answer at node 4, nodes 0 to 4 give true and 5
  // gives false. Without the Has test, the fallback of -1 would pass for a node index of -1.
  return device.Has(answeredNode) && device.GetInt(answeredNode, -1) >= nodeIndex;
}

void NodeFeedbackButton::Initialize(const std::string& response,
                                    std::function<void(const std::string&)> callback) {
  title->SetText(response);
  _callback = std::move(callback);
}

void NodeFeedbackButton::SubmitResponse() const {
  // The label's text is itself the answer, so changing what a button shows changes what is sent.
  if (_callback) _callback(title->Text());
}

void NodeFeedbackForm::OnEnabled() {
  // The form can be enabled more than once, and buttons of the previous question would otherwise
  // remain.
  responses->DestroyChildren();
  const auto question = Engine::App::Current().assets.Get<NodeFeedbackManager>()->GetRandomQuestion();
  questionTitle->SetText(question.question);
  for (const std::string& response : question.responses) AddButton(*responseButton, response);
  // Skipping takes the same path as an answer, so it also marks the node as answered.
  AddButton(*skipButton, "skip");
}

void NodeFeedbackForm::AddButton(const Engine::Template& button, const std::string& response) {
  // The callback holds a bare pointer to the form, so a button must not be pressed after the form
  // is gone.
  button.Instantiate<NodeFeedbackButton>(responses.Get())
      .Initialize(response, [this](const std::string& text) { SubmitForm(text); });
}

void NodeFeedbackForm::SubmitForm(const std::string& response) {
  auto& assets = Engine::App::Current().assets;
  const int node = nodeProvider->SelectedNodeIndex();
  // Noted before sending, so the node counts as answered even if the request fails.
  assets.Get<NodeFeedbackManager>()->SetNodeFormAnswered(node);

  auto experiments = assets.Get<ABTestManager>();
  auto game = assets.Get<CurrentGame>();
  auto quest = game->GetSelectedQuest();
  // Without a loaded game or a selected quest, those entries are sent as empty text.
  const Services::WebForm form = {{"entry.2138616106", experiments->GetActiveABTestNames()},
                                  {"entry.711401971", experiments->GetActiveCohortNames()},
                                  {"entry.1367392553", std::to_string(node)},
                                  {"entry.344109490", game->IsLoaded() ? game->GetGameData()->title : ""},
                                  {"entry.2106612491", quest ? quest->name : ""},
                                  {"entry.623264754", questionTitle->Text()},
                                  {"entry.683027456", response}};
  // Nothing waits for the request, so the form closes at once.
  Engine::App::Current().System<Services::WebRequests>().SendForm("nodeFeedbackForm", form).Detach();
  Hide();
}

void NodeFeedbackForm::Hide() { Object().SetActive(false); }

}  // namespace Kelbo
