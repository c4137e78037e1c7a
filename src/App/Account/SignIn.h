#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Database/Auth.h"
#include "Engine/Core/Event.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Button;
class Canvas;
class Label;
class TextField;
}  // namespace Engine

// Accounts with an e-mail address. Each page checks what is typed while it is
// typed, and says why a request failed.
namespace Kelbo {

class CurrentUser;
class LoadingUI;

class BaseAuthUI : public Engine::Component {
 public:
  static constexpr int passwordLength = 6;

  Engine::Ref<Engine::Label> errorText;
  // What is still missing from what was typed, while the button waits for it.
  // Optional.
  Engine::Ref<Engine::Label> hintText;
  Engine::Ref<Engine::SceneObject> loader;
  Engine::Ref<Engine::Button> loginBtn;
  Engine::Ref<Engine::TextField> email,
      password;  // no password where none is asked for
  Engine::Event<> onAuthSuccess;

  virtual void OnInputChanged();
  virtual void Login();
  void HandleAuthResult(const Auth::Result& result);
  void ShowError(const std::string& message);
  void HideError();
  void ShowLoader();
  void HideLoader();
  static bool IsValidEmail(std::string_view text);
  static bool IsValidPassword(std::string_view text);

  void OnEnabled() override;

 protected:
  Engine::Task<> Send(Auth::ResultTask request);
  void AllowLogin(bool isAllowed);
  // Empty where nothing is missing, or nothing was typed yet.
  virtual std::string FindMissing() const;
  std::string TypedEmail() const;

  SharedState<Auth> auth;
};

class SignupUI final : public BaseAuthUI {
 public:
  static constexpr int usernameLength = 3;
  static constexpr int longestUsername = 50;  // as the service has it
  Engine::Ref<Engine::TextField> username;
  std::vector<std::string> reservedWords = {"admin",    "administrator", "anonymous", "kelbo", "moderator",
                                            "official", "root",          "support",   "system"};

  // Says what is wrong with one that is long enough.
  bool IsValidUsername(const std::string& text);
  void OnInputChanged() override;
  void Login() override;

 protected:
  std::string FindMissing() const override;
};

class LoginUI final : public BaseAuthUI {
 public:
  void Login() override;
};

class ForgotPassUI final : public BaseAuthUI {
 public:
  Engine::Ref<Engine::SceneObject> letter;

  // Takes the place of the button until another address is typed.
  void ShowLetter(bool isThere);
  void OnInputChanged() override;
  void Login() override;
};

// Goes on with the code from the letter.
class NewPasswordUI final : public BaseAuthUI {
 public:
  Engine::Ref<Engine::TextField> code;

  void OnInputChanged() override;
  void Login() override;
};

// One of the pages shows; the others keep what was typed.
class EmailAuthUI final : public Engine::Component {
 public:
  using Page = Engine::Ref<Engine::Canvas>;
  std::vector<Page> pages;
  Page signupPage, loginPage, forgotPasswordPage;

  void ShowPage(const Page& page);
  void ShowSignupPage() { ShowPage(signupPage); }
  void ShowLoginPage() { ShowPage(loginPage); }
  void ShowForgotPasswordPage() { ShowPage(forgotPasswordPage); }
  void Exit();

  void OnStart() override { ShowSignupPage(); }
};

// Asks once on each device for an address to write to.
class StoreUserContact final : public Engine::Component {
 public:
  Engine::Ref<Engine::TextField> inputField;
  Engine::Ref<Engine::Button> submitButton;
  Engine::Ref<Engine::SceneObject> inputContainer, confirmationContainer;
  Engine::Ref<LoadingUI> loadingUI;
  std::string playerPrefsKey = "contact_stored";

  void OnInputChanged();
  void OnSubmitTapped() { Submit().Detach(); }
  Engine::Task<> Submit();
  void UpdateInputAvailability();

  void OnStart() override;

 private:
  SharedState<CurrentUser> _currentUser;
};

}  // namespace Kelbo
