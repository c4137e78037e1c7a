/*
 * Submits the feedback, email and node question forms and checks what is sent and what the player
 * then sees. The fixture registers a SentForms as the web service, so a submitted form ends up in
 * web->sent, and it puts the player into an A/B cohort whose display names the expected entries
 * contain. Build lays out the widgets for the first two kinds of form; the node question test
 * wires its form by hand because it also needs a button template, an open game and a node
 * provider. After a submit the tests run frames, since thanks, failure and hiding show up over
 * time.
 */
#include "Database/CohortValue.h"
#include "Database/CurrentGame.h"
#include "Database/FeedbackForm.h"
#include "Database/NodeFeedback.h"
#include "Database/PlayedGame.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Device.h"
#include "Foundation/INodeProvider.h"
#include "Services/WebRequests.h"
#include "Storage/GameData.h"
#include "tests/Database/SentForms.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Kelbo {
namespace {

using Engine::Ui;
using testing::ElementsAre;
using testing::Pair;

// A node provider with fixed answers. The current node is 0 and the selected one 5, so the test
// can tell which of the two the form reports: it expects "5".
class NodeMap : public INodeProvider {
 public:
  std::vector<std::shared_ptr<INodeGroup>> Groups() override { return {}; }
  int NodeCount() const override { return 9; }
  int CurrentNodeIndex() const override { return 0; }
  int SelectedNodeIndex() const override { return 5; }
  void SelectNode(int) override {}
  void Advance() override {}
  std::shared_ptr<INode> GetSelectedNode() override { return {}; }
  std::shared_ptr<INode> GetNode(int) override { return {}; }
  int GetGroupIndex(int) override { return 0; }
  GameToOpen GameOf(const INode&) override { return {}; }
};

class FeedbackTest : public Engine::InterfaceTest {
 protected:
  FeedbackTest() {
    app.AddSystem(std::shared_ptr<Services::WebRequests>(web));
    // The key is the guid of the test declared below and the value the guid of its cohort, so this
    // preference places the player in that cohort.
    app.preferences.SetText("test", "cohort");
    // Guid and display name differ on purpose in the checks: the sent forms must hold "Blue" and
    // "Sky", not "cohort" and "test".
    auto cohort =
        app.assets.Declare<Cohort>("C", [](Cohort& c) { c.guid = "cohort", c.displayName = "Blue"; });
    auto test = app.assets.Declare<ABTest>("T", [&](ABTest& t) {
      t.guid = "test", t.displayName = "Sky", t.cohorts = {{cohort, 1}};
    });
    app.assets.Declare<ABTestManager>("M", [&](ABTestManager& m) { m.activeABTests = {test}; });
    app.assets.Link();
    // Comes back as the text "12" in the feedback form.
    app.preferences.SetInt("current_node_index", 12);
  }

  // Works for form types that have these five fields. The component sits on the screen's object
  // while form.form is the column, so hiding the form does not switch off the object that the
  // component itself runs on.
  template <class Form>
  Form& Build() {
    Ui page = screen.AddColumn();
    Form& form = screen.Object().AddComponent<Form>();
    form.form = &page.Object();
    form.title = &page.AddText("Hello");
    form.feedback = &page.AddInput("Text");
    form.email = &page.AddInput("E-mail");
    // The lambda refers to the component, not to a local of Build, so it stays valid after the
    // return for as long as the component lives.
    form.submitButton = &page.AddButton("Send", [&form] { form.SubmitForm(); });
    return form;
  }

  // Initialised before the constructor's body runs, which hands the same object to the app. Tests
  // therefore see what the forms send.
  std::shared_ptr<SentForms> web = std::make_shared<SentForms>();
};

TEST_F(FeedbackTest, FeedbackIsSentAndThankedFor) {
  auto& form = Build<FeedbackForm>();
  int hidden = 0;
  form.onHide.Add([&] { ++hidden; });
  form.submitButton->Click();
  EXPECT_TRUE(web->sent.empty()) << "there is no text";

  form.feedback->SetText("Nice");
  form.email->SetText("a@b.example");
  form.submitButton->Click();
  // No frame has run since the first click, so that submit is still being dealt with. This click
  // must not send the form a second time.
  form.submitButton->Click();
  ASSERT_EQ(web->sent.size(), 1u);
  EXPECT_EQ(web->sent[0].name, "feedbackForm");
  // ElementsAre checks the order as well. The first entry joins text and address with " - ", and
  // the address is sent once more in an entry of its own.
  EXPECT_THAT(
      web->sent[0].form,
      ElementsAre(Pair("entry.800179034", "Nice - a@b.example"), Pair("entry.1379679566", "12"),
                  Pair("entry.1147775082", "Blue"), Pair("entry.1224694079", "Sky"),
                  Pair("entry.907203875", "a@b.example"), Pair("entry.771444005", Device::Get().model)));
  // After 30 frames the thanks are still showing; after 90 more, 120 in all, the form has hidden
  // itself once and is reset for its next use.
  app.RunFrames(30);
  EXPECT_EQ(form.title->Text(), form.thankYouText);
  EXPECT_EQ(hidden, 0);
  app.RunFrames(90);
  EXPECT_EQ(hidden, 1);
  EXPECT_FALSE(form.form->IsActive());
  EXPECT_EQ(form.title->Text(), form.defaultTitleText);
  EXPECT_EQ(form.feedback->Text(), "");
  EXPECT_TRUE(form.submitButton->IsInteractable());
}

TEST_F(FeedbackTest, WhatIsRefusedIsNotThankedForAndStandsThereStill) {
  auto& form = Build<FeedbackForm>();
  form.feedback->SetText("Nice");
  // The submit now throws. The text must stay in the field, and the button must work again, so
  // that the same words can be sent once the connection is back.
  web->fails = true;
  form.submitButton->Click();
  app.RunFrames(30);
  EXPECT_EQ(form.title->Text(), form.failedText);
  EXPECT_EQ(form.feedback->Text(), "Nice");
  web->fails = false;
  form.submitButton->Click();
  app.RunFrames(30);
  EXPECT_EQ(form.title->Text(), form.thankYouText);
}

TEST_F(FeedbackTest, TheEmailFormSendsTheAddressAlone) {
  auto& form = Build<EmailForm>();
  // EmailForm takes the address from the feedback field; the email field that Build also makes
  // stays empty and adds no entry.
  form.feedback->SetText("a@b.example");
  form.SubmitForm();
  ASSERT_EQ(web->sent.size(), 1u);
  EXPECT_EQ(web->sent[0].name, "emailForm");
  EXPECT_THAT(web->sent[0].form, ElementsAre(Pair("entry.22012339", "a@b.example")));
}

TEST_F(FeedbackTest, ANodesQuestionIsAnsweredWithOneTap) {
  auto manager = app.assets.Declare<NodeFeedbackManager>("Questions");
  // Both rounds below must show the second question. The first has no answers and 0 as its last
  // value.
  manager->questions = {{"Never", {}, 0}, {"Was it fun?", {"Yes", "No"}, 1}};
  auto game = app.assets.Get<CurrentGame>();
  auto data = std::make_shared<GameData>();
  data->title = "Boats";
  auto quest = std::make_shared<Quest>("q");
  quest->name = "Fish";
  game->Open({"g", "public", "", "q"});
  game->SetGameData(data, {quest});

  auto button = std::make_shared<Engine::Template>("Button", [](Engine::SceneObject& object) {
    auto& answer = object.AddComponent<NodeFeedbackButton>();
    answer.title = &Ui(object).AddText("");
  });
  // The object is switched off before the component is added, so the fields can be filled in
  // before the form first becomes active.
  Engine::SceneObject& object = screen.Object().AddChild("Form");
  object.SetActive(false);
  auto& form = object.AddComponent<NodeFeedbackForm>();
  form.responseButton = form.skipButton = button;
  form.questionTitle = &screen.AddText("");
  form.responses = &screen.AddRow().Object();
  form.nodeProvider = std::make_shared<NodeMap>();

  auto answers = [&] {
    std::vector<std::string> texts;
    // Buttons of the round before may still hang among the children while they are dying, so they
    // are left out.
    for (auto* answer : form.responses->AllInChildren<NodeFeedbackButton>())
      if (!answer->IsDying()) texts.push_back(answer->title->Text());
    return texts;
  };
  EXPECT_FALSE(manager->HasNodeFormShown(0));
  for (int i = 0; i < 2; ++i) {
    object.SetActive(true);
    EXPECT_EQ(form.questionTitle->Text(), "Was it fun?");
    EXPECT_THAT(answers(), ElementsAre("Yes", "No", "skip"));
    // The next line counts buttons without the filter for dying ones, so a frame passes first.
    // Index 0 is "Yes" in the first round and index 2 is "skip" in the second.
    app.RunFrame();
    form.responses->AllInChildren<NodeFeedbackButton>()[i ? 2 : 0]->SubmitResponse();
    EXPECT_FALSE(object.IsActive());
  }
  // The form is remembered for the selected node 5, and its neighbour 6 is untouched.
  EXPECT_TRUE(manager->HasNodeFormShown(5));
  EXPECT_FALSE(manager->HasNodeFormShown(6));

  ASSERT_EQ(web->sent.size(), 2u);
  EXPECT_THAT(web->sent[0].form,
              ElementsAre(Pair("entry.2138616106", "Sky"), Pair("entry.711401971", "Blue"),
                          Pair("entry.1367392553", "5"), Pair("entry.344109490", "Boats"),
                          Pair("entry.2106612491", "Fish"), Pair("entry.623264754", "Was it fun?"),
                          Pair("entry.683027456", "Yes")));
  // Skipping is sent like an answer, in the last entry.
  EXPECT_EQ(web->sent[1].form.back().second, "skip");
}

}  // namespace
}  // namespace Kelbo
