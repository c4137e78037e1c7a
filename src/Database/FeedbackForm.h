#pragma once

#include <string>
#include <utility>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Button;
class Label;
class TextField;
}  // namespace Engine

namespace Kelbo {

// Sends a hosted web form; its address is a setting. The answer is not read, and a
// failure only reaches the log.
void PostWebForm(std::string_view addressSetting, std::vector<std::pair<std::string, std::string>> fields);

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
  float scaleUp = 1.2f;
  float scaleDuration = 0.4f;
  float pauseDuration = 1;

  Engine::Event<> onHide;

  // For the button.
  void SubmitForm();
  void Show(bool show);

  // Whoever left it in the middle finds it as it was.
  void OnDisabled() override;

 protected:
  virtual void PostForm();

 private:
  Engine::Routine Submit();
  Engine::Routine ShowThankYou();
};

// Asks for an e-mail address, which is typed into the feedback field.
class EmailForm : public FeedbackForm {
 protected:
  void PostForm() override;
};

}  // namespace Kelbo
