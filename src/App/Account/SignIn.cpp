#include "App/Account/SignIn.h"

#include <algorithm>

#include "App/Home/Home.h"
#include "Database/CurrentUser.h"
#include "Database/UserDataDb.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Text/Compare.h"
#include "Engine/Text/Strings.h"
#include "Engine/Text/Utf.h"
#include "Foundation/Scenes.h"
#include "Widgets/HomeState.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

using Engine::Task;
using Engine::Trim;

// ---- What all pages share

void BaseAuthUI::OnEnabled() {
  HideError();
  HideLoader();
  OnInputChanged();
}

bool BaseAuthUI::IsValidEmail(std::string_view text) {
  const std::string typed = Trim(text);
  return Engine::Utf16Length(typed) >= 6 && Engine::Contains(typed, "@") && Engine::Contains(typed, ".");
}

bool BaseAuthUI::IsValidPassword(std::string_view text) {
  return Engine::Utf16Length(Trim(text)) >= passwordLength;
}

std::string BaseAuthUI::TypedEmail() const { return Trim(email->Text()); }

void BaseAuthUI::AllowLogin(bool isAllowed) {
  loginBtn->SetInteractable(isAllowed && !loader->IsActive());
  if (!hintText) return;
  const std::string missing = FindMissing();
  hintText->SetText(missing);
  hintText->Object().SetActive(!missing.empty());
}

std::string BaseAuthUI::FindMissing() const {
  if (!email->Text().empty() && !IsValidEmail(email->Text())) return "An e-mail address has an @ and a dot.";
  // The service asks for more than the button does.
  constexpr int wantedLength = 8;
  const int typed = password ? Engine::Utf16Length(Trim(password->Text())) : 0;
  return typed > 0 && typed < wantedLength ? "A password has 8 letters or more." : "";
}

void BaseAuthUI::OnInputChanged() {
  AllowLogin(IsValidEmail(email->Text()) && IsValidPassword(password->Text()));
}

void BaseAuthUI::Login() { ShowLoader(); }

Task<> BaseAuthUI::Send(Auth::ResultTask request) {
  Auth::Result result;
  try {
    result = co_await request;
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (const std::exception& error) {
    Engine::Log::CurrentException(this);
    result = Auth::CreateResult(error);
  }
  HandleAuthResult(result);
}

void BaseAuthUI::HandleAuthResult(const Auth::Result& result) {
  if (result.success) {
    Engine::Log::Info("Login/Signup process completed + username set");
    return onAuthSuccess();
  }
  HideLoader();
  OnInputChanged();
  ShowError(result.errorMessage);
}

void BaseAuthUI::ShowError(const std::string& message) {
  errorText->SetText(message);
  errorText->Object().SetActive(true);
}
void BaseAuthUI::HideError() { errorText->Object().SetActive(false); }
// While a request runs, another one would only confuse it.
void BaseAuthUI::ShowLoader() {
  loader->SetActive(true);
  loginBtn->SetInteractable(false);
}
void BaseAuthUI::HideLoader() { loader->SetActive(false); }

// ---- The pages

bool SignupUI::IsValidUsername(const std::string& text) {
  const std::string name = Trim(text);
  if (Engine::Utf16Length(name) < usernameLength) return false;
  if (Engine::Utf16Length(name) > longestUsername) {
    ShowError("This username is too long");
    return false;
  }
  if (std::ranges::find(reservedWords, Engine::ToLower(name)) != reservedWords.end()) {
    ShowError("This username is reserved");
    return false;
  }
  constexpr std::string_view allowed = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789._";
  if (name.find_first_not_of(allowed) != name.npos) {
    ShowError("Username can only contain letters, numbers, underscore and period");
    return false;
  }
  HideError();
  return true;
}

std::string SignupUI::FindMissing() const {
  const int typed = Engine::Utf16Length(Trim(username->Text()));
  return typed > 0 && typed < usernameLength ? "A name has 3 letters or more." : BaseAuthUI::FindMissing();
}

void SignupUI::OnInputChanged() {
  const bool isNameValid = IsValidUsername(username->Text());
  AllowLogin(isNameValid && IsValidEmail(email->Text()) && IsValidPassword(password->Text()));
}

void SignupUI::Login() {
  ShowLoader();
  Send(auth->SignupAsync(Engine::ToLower(Trim(username->Text())), TypedEmail(), password->Text())).Detach();
}

// Who wants to share a game under their name has made it, whoever left this device before.
static bool BringsGame() { return !StateOf<SharingData>()->gameGuid.empty(); }

void LoginUI::Login() {
  ShowLoader();
  Send(auth->LoginAsync(TypedEmail(), password->Text(), BringsGame())).Detach();
}

void ForgotPassUI::OnInputChanged() {
  AllowLogin(IsValidEmail(email->Text()));
  ShowLetter(false);
}

void ForgotPassUI::ShowLetter(bool isThere) {
  letter->SetActive(isThere);
  loginBtn->Object().SetActive(!isThere);
}

void ForgotPassUI::Login() {
  HideError();
  ShowLoader();
  Send(auth->ResetPasswordAsync(TypedEmail())).Detach();
}

void NewPasswordUI::OnInputChanged() {
  AllowLogin(!Trim(code->Text()).empty() && IsValidPassword(password->Text()));
}

void NewPasswordUI::Login() {
  ShowLoader();
  Send(auth->ReplacePasswordAsync(Trim(code->Text()), password->Text(), BringsGame())).Detach();
}

void EmailAuthUI::ShowPage(const Page& page) {
  for (const Page& each : pages) each->SetEnabled(each == page);
}

void EmailAuthUI::Exit() { Engine::App::Current().scenes.Load(Scenes::Title).Detach(); }

// ---- An address to write to

static Engine::Preferences& ThisDevice() { return Engine::App::Current().preferences; }

void StoreUserContact::OnStart() {
  UpdateInputAvailability();
  OnInputChanged();
}

void StoreUserContact::UpdateInputAvailability() {
  const bool isStored = ThisDevice().Has(playerPrefsKey);
  inputContainer->SetActive(!isStored);
  confirmationContainer->SetActive(isStored);
}

void StoreUserContact::OnInputChanged() {
  submitButton->SetInteractable(BaseAuthUI::IsValidEmail(inputField->Text()));
}

Task<> StoreUserContact::Submit() {
  const LoadingBlock block = loadingUI->CreateLoadingBlock("Loading");
  const Task<> storing = UserContactDataDb::CreateUserContact(_currentUser->user.guid, inputField->Text());
  const Engine::TaskEnd end{storing.State()};
  co_await end;
  if (storing.HasFailed()) {
    storing.Detach();  // the log says why
    Home::Of(*this).Say("That did not get through. Are you online?");
    co_return;
  }
  ThisDevice().SetInt(playerPrefsKey, 1);
  ThisDevice().Flush();
  UpdateInputAvailability();
}

}  // namespace Kelbo
