#include "App/AccountScenes.h"

#include "App/Account/SignIn.h"
#include "App/HomePages.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Text/Strings.h"
#include "Foundation/Scenes.h"
#include "Services/Accounts.h"
#include "Widgets/HomeState.h"
#include "Widgets/Kit.h"
#include "Widgets/ScreenLayout.h"
#include "Widgets/ScreenSounds.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::InterfaceTheme;
using Engine::Ui;

struct PageParts {
  Ui page;    // the canvas
  Ui column;  // where fields and buttons go
};

SharingData& Sharing() { return *StateOf<SharingData>(); }

void Leave(EmailAuthUI& pages) {
  Sharing().gameGuid.clear();
  pages.Exit();
}

// Whoever was sharing a game is back in the dialog, with a name now.
void GoOn(EmailAuthUI& pages) {
  Engine::App& app = Engine::App::Current();
  if (Sharing().gameGuid.empty()) return pages.Exit();
  app.assets.Get<CurrentGame>()->Open({Sharing().gameGuid, "drafts"});
  app.scenes.Load(Edit).Detach();
}

// A page's column is as wide as a phone, wherever it shows.
PageParts AddPage(Engine::Scene& scene, EmailAuthUI& pages, const char* title) {
  const Ui canvas = Ui::Screen(scene, title);
  canvas.AddPanel("Ground").Background(InterfaceTheme::Get().background);
  const Ui screen = canvas.AddPanel("Screen");
  screen.Get<SafeArea>();
  const Ui page = screen.AddColumn().Spacing(0);
  const Ui bar = Kit::AddTopBar(page, title, [&pages] { Leave(pages); });
  const Ui column = page.AddScrollColumn().Padding(16).Spacing(12);
  KeepColumn(screen, bar, column, 420);
  return {canvas, column};
}

// The button, and below it what has to be said: above, it would push the button away from
// under the finger.
void AddEnd(const Ui& column, BaseAuthUI& page, const char* icon, const char* text) {
  page.loginBtn = &Kit::AddNextStep(column, icon, text, [&page] { page.Login(); });
  Engine::Label& error = column.AddText("");
  error.color = InterfaceTheme::Get().danger;
  page.errorText = &error;
  page.hintText = &column.AddSmallText("");
  Ui(*page.hintText).Hidden();
  const Ui wait = column.AddRow().Aligned(Engine::Align::Center).Hidden();
  Engine::Icon& wheel = wait.AddIcon("refresh");
  wheel.color = InterfaceTheme::Get().accent;
  Ui(wheel).Get<Spinner>();
  page.loader = &wait.Object();
  Engine::TextField& last = page.password ? *page.password : *page.email;
  last.onEndEdit.Add(page, [&page](const std::string&) {
    const auto& keys = Engine::App::Current().System<Engine::Input>();
    if (keys.WasPressed(Engine::Key::Enter) && page.loginBtn->IsInteractable()) page.Login();
  });
}

Engine::TextField& AddField(const Ui& column, BaseAuthUI& page, const char* hint) {
  return column.AddInput(hint, [&page](const std::string&) { page.OnInputChanged(); });
}

Engine::TextField& AddPassword(const Ui& column, BaseAuthUI& page, const char* hint) {
  Engine::TextField& field = *TogglePassword::AddTo(column, hint).password;
  field.onChanged.Add([&page](const std::string&) { page.OnInputChanged(); });
  return field;
}

template <class T>
T& AddAuth(const PageParts& parts) {
  return parts.column.Object().AddComponent<T>();
}

void AddSignup(Engine::Scene& scene, EmailAuthUI& pages) {
  const PageParts parts = AddPage(scene, pages, "Get a name");
  const Ui& column = parts.column;
  auto& page = AddAuth<SignupUI>(parts);
  column.AddText(Sharing().gameGuid.empty()
                     ? "With a name you can share your games and talk to others. What you made comes along."
                     : "Others see who made your game, so it needs your name. Then you can share it.");
  page.username = &AddField(column, page, "Name");
  // Names are stored that way: better seen here than wondered at later.
  page.username->filter = [](const std::string&, int, char32_t typed) {
    return typed >= 'A' && typed <= 'Z' ? typed + ('a' - 'A') : typed;
  };
  page.email = &AddField(column, page, "E-mail (ask your parents)");
  page.password = &AddPassword(column, page, "Password, 8 letters or more");
  AddEnd(column, page, "check", "That's me!");
  column.AddButton(
      "I was here before", [&pages] { pages.ShowLoginPage(); }, ButtonLook::Quiet);
  page.onAuthSuccess.Add([&pages] { GoOn(pages); });
  pages.signupPage = &parts.page.Get<Engine::Canvas>();
}

void AddLogin(Engine::Scene& scene, EmailAuthUI& pages) {
  const PageParts parts = AddPage(scene, pages, "Welcome back");
  const Ui& column = parts.column;
  auto& page = AddAuth<LoginUI>(parts);
  column.AddText(Sharing().gameGuid.empty() ? "Your games wait for you." : "What you made here comes along.");
  page.email = &AddField(column, page, "E-mail");
  page.password = &AddPassword(column, page, "Password");
  AddEnd(column, page, "user", "Come in");
  column.AddButton(
      "I forgot my password", [&pages] { pages.ShowForgotPasswordPage(); }, ButtonLook::Quiet);
  column.AddButton(
      "I am new here", [&pages] { pages.ShowSignupPage(); }, ButtonLook::Quiet);
  page.onAuthSuccess.Add([&pages] { GoOn(pages); });
  pages.loginPage = &parts.page.Get<Engine::Canvas>();
}

// What the letter is for. Its place is long, so it can be copied.
Ui AddLetter(const Ui& column, EmailAuthUI& pages, ForgotPassUI& request) {
  const Ui letter = column.AddColumn().Spacing(12).Hidden();
  auto& page = letter.Get<NewPasswordUI>();
  letter.AddText("Your letter lies on this computer. Open it, and copy its code.");
  const Ui row = letter.AddRow().Spacing(8);
  auto& place = row.Get<CopyText>();
  place.text = &row.AddSmallText("");
  Ui(*place.text).Grow();
  row.AddIconButton("copy", [&place] { place.Copy(); });
  page.code = &AddField(letter, page, "The code from the letter");
  page.email = request.email;
  page.password = &AddPassword(letter, page, "New password, 8 letters or more");
  AddEnd(letter, page, "check", "Take it");
  page.onAuthSuccess.Add([&pages] { GoOn(pages); });
  request.onAuthSuccess.Add([&request, &place] {
    request.HideLoader();
    place.text->SetText(
        Engine::App::Current().System<Services::Accounts>().LetterTo(Engine::Trim(request.email->Text())));
    request.ShowLetter(true);
  });
  return letter;
}

void AddForgotten(Engine::Scene& scene, EmailAuthUI& pages) {
  const PageParts parts = AddPage(scene, pages, "New password");
  const Ui& column = parts.column;
  auto& page = AddAuth<ForgotPassUI>(parts);
  column.AddText("We write you a letter. Its code leads to a new password.");
  page.email = &AddField(column, page, "E-mail");
  AddEnd(column, page, "send", "Send it");
  page.letter = &AddLetter(column, pages, page).Object();
  column.AddButton(
      "Back", [&pages] { pages.ShowLoginPage(); }, ButtonLook::Quiet);
  pages.forgotPasswordPage = &parts.page.Get<Engine::Canvas>();
}

}  // namespace

void BuildEmailLogin(Engine::Scene& scene) {
  scene.Create("Camera").AddComponent<Engine::Camera>().orthographic = true;
  ScreenSounds::AddTo(scene, "At home");
  auto& pages = scene.Create("Pages").AddComponent<EmailAuthUI>();
  AddSignup(scene, pages);
  AddLogin(scene, pages);
  AddForgotten(scene, pages);
  pages.pages = {pages.signupPage, pages.loginPage, pages.forgotPasswordPage};
  // Only one is seen from the first frame on.
  pages.ShowSignupPage();
}

}  // namespace Kelbo::Scenes
