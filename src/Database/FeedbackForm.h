#pragma once

#include <string>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Button;
class Label;
class TextField;
}  // namespace Engine

namespace Kelbo {

// Where players say what they think.
class FeedbackForm : public Engine::Component {
 public:
  Engine::Ref<Engine::TextField> feedback;
  Engine::Ref<Engine::TextField> email;
  Engine::Ref<Engine::SceneObject> form;
  Engine::Ref<Engine::Label> title;
  Engine::Ref<Engine::Button> submitButton;

  std::string defaultTitleText = "What do you think?";
  std::string thankYouText = "Thank you!";
  std::string failedText = "That did not get through. Try again!";
  float scaleUp = 1.2f;
  float scaleDuration = 0.4f;
  float pauseDuration = 1;

  Engine::Event<> onHide;

  // For the button.
  void SubmitForm();
  void Show(bool show);

  void OnCreated() override;
  // Whoever left it in the middle finds it as it was.
  void OnDisabled() override;

 protected:
  virtual Engine::Task<> PostForm();
  // What is wrong with what was typed; nothing if it can be sent.
  virtual std::string FindFault() const { return ""; }

 private:
  Engine::Routine Submit();
  Engine::Routine ShowThankYou();
};

// Asks for an e-mail address, which is typed into the feedback field.
class EmailForm : public FeedbackForm {
 protected:
  Engine::Task<> PostForm() override;
  std::string FindFault() const override;
};

}  // namespace Kelbo
