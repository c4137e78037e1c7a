/*
 * Runs a form that sends typed text to a web form and uses its own title to show faults, failure
 * and thanks. SubmitForm checks the text and starts Submit, which sends it through PostForm,
 * waits, and either offers another try or thanks and hides the form. EmailForm brings its own
 * PostForm and FindFault. Whatever Submit changes on the button and the title, OnDisabled puts
 * back.
 */
#include "Database/FeedbackForm.h"

#include "Database/ABTest.h"
#include "Database/PlayedGames.h"
#include "Engine/Animation/Tween.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/Device.h"
#include "Foundation/TextUtils.h"
#include "Services/WebRequests.h"

namespace Kelbo {

static Services::WebRequests& Web() { return Engine::App::Current().System<Services::WebRequests>(); }

// What stands before the title is not covered when it grows.
void FeedbackForm::OnCreated() { title->Object().Require<Engine::RectTransform>().SetPivot({0, 0.5f}); }

// An empty text is ignored without a word; a fault replaces the title, and nothing is sent.
void FeedbackForm::SubmitForm() {
  if (feedback->Text().empty()) return;
  const std::string fault = FindFault();
  if (!fault.empty()) return title->SetText(fault);
  StartRoutine(Submit());
}

void FeedbackForm::Show(bool show) {
  form->SetActive(show);
  if (!show) onHide();
}

Engine::Routine FeedbackForm::Submit() {
  // Off while sending, so that a second press does not send the text twice. The ways out below
  // turn it on again.
  submitButton->SetInteractable(false);
  const Engine::Task<> sending = PostForm();
  // The routine looks again and again whether the task is done. The lambda holds its own copy of
  // the task.
  const auto arrival = Engine::Wait::Until([sending] { return sending.IsDone(); });
  co_await arrival;
  if (sending.HasFailed()) {
    // What was typed is still there.
    sending.Detach();
    title->SetText(failedText);
    submitButton->SetInteractable(true);
    co_return;
  }
  feedback->SetText("");
  // Waited for, because the title must not be reset or the form hidden before the thanks were
  // shown.
  auto thanking = StartRoutine(ShowThankYou());
  co_await thanking;
  submitButton->SetInteractable(true);
  title->SetText(defaultTitleText);
  Show(false);
}

// Restores what a Submit cut short would leave behind: a dead button, another title and a
// half-grown scale.
void FeedbackForm::OnDisabled() {
  submitButton->SetInteractable(true);
  title->SetText(defaultTitleText);
  // Before the scale is set, or a running tween would change it again.
  Engine::Tween::KillAll(title->Object());
  title->Object().transform.SetLocalScale(Engine::Vector3::One);
}

// Half of scaleDuration goes into growing, and the text changes at full size. The shrinking is
// started but not waited for, so the routine ends after scaleDuration / 2 + pauseDuration.
Engine::Routine FeedbackForm::ShowThankYou() {
  Engine::Tween::Scale(title->Object(), scaleUp, scaleDuration / 2);
  co_await Engine::Wait::Seconds(scaleDuration / 2);
  title->SetText(thankYouText);
  co_await Engine::Wait::Seconds(pauseDuration);
  Engine::Tween::Scale(title->Object(), 1, scaleDuration / 2);
}

Engine::Task<> FeedbackForm::PostForm() {
  auto& assets = Engine::App::Current().assets;
  auto experiments = assets.Get<ABTestManager>();
  // The keys must match the fields of the web form. The email goes out twice, behind the text and
  // in a field of its own.
  return Web().SendForm("feedbackForm",
                        {{"entry.800179034", feedback->Text() + " - " + email->Text()},
                         {"entry.1379679566", std::to_string(assets.Get<PlayedGames>()->CurrentNodeIndex())},
                         {"entry.1147775082", experiments->GetActiveCohortNames()},
                         {"entry.1224694079", experiments->GetActiveABTestNames()},
                         {"entry.907203875", email->Text()},
                         {"entry.771444005", Device::Get().model}});
}

// In this form the address is typed into the feedback field, which FindFault checks as well.
Engine::Task<> EmailForm::PostForm() {
  return Web().SendForm("emailForm", {{"entry.22012339", feedback->Text()}});
}

// An empty answer means that the text may be sent; anything else is shown as the title.
std::string EmailForm::FindFault() const {
  return InputUtils::IsValidEmail(feedback->Text()) ? "" : "It needs an @ and a dot";
}

}  // namespace Kelbo
