#include "App/Account/SignIn.h"
#include "App/Comments/CommentsUI.h"
#include "App/CommentsPanel.h"
#include "App/Home/FeedPageElement.h"
#include "App/Home/Home.h"
#include "App/Home/HomeWidgets.h"
#include "App/HomePages.h"
#include "Database/CurrentUser.h"
#include "Database/FeedbackForm.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Runtime/Entity.h"
#include "Runtime/EntitySpriteGenerator.h"
#include "Runtime/InstanceFactory.h"
#include "Widgets/FitText.h"
#include "Widgets/HomeState.h"
#include "Widgets/IconNames.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/ScreenLayout.h"
#include "Widgets/SmallWidgets.h"
#include "Widgets/UserPictures.h"

// People: the player's own page, and those of others.
namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::InterfaceTheme;
using Engine::Ui;

void Open(const char* scene) { Engine::App::Current().scenes.Load(scene).Detach(); }

// A large, round picture.
UserProfileImage& AddFace(const Ui& parent, std::shared_ptr<UserProfileData> who) {
  const Ui frame = parent.AddPanel("Face").Background(InterfaceTheme::Get().accent, 36).Size(72, 72);
  frame.Get<Engine::Image>().catchesPointers = false;
  auto& picture = frame.AddPanel("Picture").Fill(4).Get<Engine::RawImage>();
  picture.catchesPointers = false;
  picture.radius = 32;
  return frame.Object().AddComponentWith<UserProfileImage>([&](UserProfileImage& made) {
    made.profileData = std::move(who);
    made.image = &picture;
    made.defaultProfileSprite = Assets().Find<Engine::Sprite>("icon/player");
  });
}

// ---- The player

// Tells the picture who plays, as soon as that is known.
class OwnProfile final : public Engine::Component {
 public:
  std::shared_ptr<UserProfileData> data;
  Engine::Ref<Engine::SceneObject> face;  // hidden until then
  void OnEnabled() override { Show().Detach(); }

 private:
  Engine::Task<> Show() {
    const auto player = StateOf<CurrentUser>();
    const Engine::Task<> signedIn = player->SignedIn();
    co_await signedIn;
    data->SetUserID(player->user.guid);
    face->SetActive(true);
  }
};

// The hero, for those who have no picture of their own.
void AddAvatar(const Ui& face) {
  const Ui frame = face.AddPanel("Avatar");
  face.Background(InterfaceTheme::Get().paleAccent, 36);
  auto& avatar = frame.Get<MainUIAvatarControl>();
  avatar.playerEntity = Assets().Get<Entity>("Hero");
  avatar.picture = &frame.AddImage(nullptr, {72, 72});
  Ui(*avatar.picture).At({0.5f, 0.5f}).Hidden();
  frame.Object().SetSiblingIndex(0);
  Engine::SceneObject& studio = frame.Object().GetScene().Create("Studio");
  Engine::SceneObject& sun = studio.AddChild("Sun");
  sun.transform.SetEuler({50, -30, 0});
  sun.AddComponent<Engine::Light>().castsShadows = false;
  auto& camera = studio.AddComponent<EntitySpriteGenerator>();
  camera.spriteDimension = 256;
  camera.instanceFactory = &studio.AddComponent<InstanceFactory>();
  avatar.camera = &camera;
}

void AddWhoAmI(const Ui& column) {
  const Ui card = column.AddCard();
  const Ui row = card.AddRow().Spacing(16);
  auto& own = card.Get<OwnProfile>();
  own.data = std::make_shared<UserProfileData>();
  UserProfileImage& face = AddFace(row, own.data);
  face.defaultProfileSprite = nullptr;
  AddAvatar(Ui(face));
  own.face = &Ui(face).Hidden().Object();
  const Ui words = row.AddColumn().Spacing(4).Grow();
  Engine::Label& name = words.AddTitle("");
  SetLines(name, 1);
  words.Get<PersonalProfileUsernameUI>().usernameText = &name;
  const Ui coins = words.AddRow().Spacing(6);
  coins.AddIcon("coin").color = InterfaceTheme::Get().gold;
  Engine::Label& count = coins.AddText("");
  coins.Get<CurrencyCountUI>().countText = &count;
}

// Two taps for what cannot be taken back.
Ui AddQuestion(const Ui& column, const char* icon, const char* text, const char* question, const char* answer,
               Ui::Action onConfirmed) {
  const Ui area = column.AddColumn().Spacing(8);
  const Ui box = Ui(area.Object());
  Engine::Button& ask = box.AddButton(icon, text, {}, ButtonLook::Quiet);
  const Ui choice =
      box.AddColumn().Spacing(8).Padding(12).Background(InterfaceTheme::Get().field, 12).Hidden();
  choice.Get<ScrollsIntoView>();
  choice.AddText(question);
  const Ui row = choice.AddRow().Spacing(8);
  Ui(row.AddButton("No", [choice] { choice.Hidden(); })).Grow();
  Ui(row.AddButton(answer, std::move(onConfirmed), ButtonLook::Danger)).Grow();
  ask.onClick.Add([choice] { choice.Hidden(choice.Object().IsActive()); });
  return area;
}

// Anonymous again: the screens must not show whoever left.
Engine::Task<> LeaveAccount(Engine::Ref<Home> home) {
  const std::shared_ptr<void> block = home->CreateLoadingBlock("Bye!");
  ComeBackInvitation::Forget();
  StateOf<Auth>()->Signout();
  constexpr double patience = 5;
  const double start = Engine::App::Current().clock.UnscaledTime();
  const Engine::Task<> signedIn = StateOf<CurrentUser>()->SignedIn();
  const auto other = Engine::Wait::Until(
      [=] { return signedIn.IsDone() || Engine::App::Current().clock.UnscaledTime() > start + patience; });
  co_await other;
  Open(Scenes::Title);
}

void AddAccount(const Ui& column, Engine::Component& page) {
  auto& settings = column.Get<SettingsUI>();
  const Ui invitation = column.AddCard();
  invitation.AddText("Get a name to talk to other players, and to find your games on every device.");
  Kit::AddNextStep(invitation, "user", "Get a name", [] { Open(Scenes::EmailLogin); });
  const Ui leave = AddQuestion(column, "leave", "Leave my account", "Your games stay in your account.",
                               "Leave", [&page] { LeaveAccount(&Home::Of(page)).Detach(); });
  settings.anonymousButtons = {&invitation.Object()};
  settings.loggedInButtons = {&leave.Object()};
}

void AddForgetting(const Ui& column) {
  const auto add = [&](const char* question) {
    const auto forget = [] { Open(Scenes::Reset); };
    return &AddQuestion(column, "trash", "Forget me on this device", question, "Forget me", forget).Object();
  };
  auto& settings = column.Get<SettingsUI>();
  settings.anonymousButtons.emplace_back(add("Games that you have not shared, and your coins, are lost."));
  settings.loggedInButtons.emplace_back(
      add("With your name you find your games again. Your coins and your way on the map are lost."));
}

void AddContact(const Ui& column) {
  const Ui card = column.AddCard();
  card.AddTitle("Shall we write to you?");
  auto& contact = card.Get<StoreUserContact>();
  const Ui question = card.AddColumn().Spacing(8);
  question.AddText("Now and then, with news about Kelbo. Ask your parents.");
  const Ui row = question.AddRow().Spacing(8);
  contact.inputField = &row.AddInput("E-mail", [&contact](const std::string&) { contact.OnInputChanged(); });
  contact.submitButton = &row.AddIconButton("send", [&contact] { contact.OnSubmitTapped(); });
  IconName::Set(*contact.submitButton, "Send", "An address looks like mia@example.org.");
  const Ui thanks = card.AddRow().Spacing(8).Hidden();
  thanks.AddIcon("check").color = InterfaceTheme::Get().success;
  Ui(thanks.AddText("Thank you! You will hear from us.")).Grow();
  contact.inputContainer = &question.Object();
  contact.confirmationContainer = &thanks.Object();
}

class FindsLoading final : public Engine::Component {
 public:
  void OnCreated() override {
    LoadingUI* overlay = Home::Of(*this).loadingUI.Get();
    for (auto* contact : Object().AllInChildren<StoreUserContact>(true)) contact->loadingUI = overlay;
    for (auto* face : Object().AllInChildren<UserProfileImage>(true)) face->loadingUI = overlay;
  }
};

void AddFeedback(const Ui& column) {
  const Ui card = column.AddCard();
  auto& form = card.Get<FeedbackForm>();
  form.title = &card.AddTitle(form.defaultTitleText);
  const Ui fields = card.AddColumn().Spacing(8);
  form.form = &fields.Object();
  form.feedback = &fields.AddTextArea("What is fun? What is missing?", 88);
  form.email = &fields.AddInput("E-mail, if you want an answer");
  form.submitButton = &fields.AddButton("send", "Send", [&form] { form.SubmitForm(); });
  // One message a visit is enough; the next time the form is there again.
  form.onHide.Add([card] { card.Hidden(); });
}

}  // namespace

void AddMePage(const Ui& page) {
  page.Get<FindsLoading>();
  const Ui column = page.AddColumn().Spacing(0);
  const Ui bar = Kit::AddTopBar(column, "Me");
  const Ui list = column.AddScrollColumn().Padding({16, 12}).Spacing(16);
  KeepColumn(page, bar, list, 560);
  AddWhoAmI(list);
  AddAccount(list, page.Get<FindsLoading>());
  AddFeedback(list);
  AddContact(list);
  AddForgetting(list);
}

// ---- Others

void AddProfile(const Ui& screen) {
  const Ui panel = screen.AddPanel("Profile").Background(InterfaceTheme::Get().background).Hidden();
  panel.Get<FindsLoading>();
  const Ui column = panel.AddColumn().Spacing(0);
  Home& home = screen.Get<Home>();
  const Ui bar = Kit::AddTopBar(column, "Player", [panel, &home] {
    panel.Hidden();
    if (const auto next = std::exchange(home.afterProfile, {})) next();
  });
  const Ui place = column.AddColumn();
  KeepColumn(panel, bar, place, widestList);
  const Ui head = place.AddRow().Spacing(16);
  const auto who = StateOf<UserProfileData>();
  AddFace(head, who);
  Engine::Label& name = head.AddTitle("");
  Ui(name).Grow();
  head.Object().AddComponentWith<UserProfileUsername>([&](UserProfileUsername& made) {
    made.profileData = who;
    made.usernameText = &name;
  });
  const Ui games = column.AddPanel("Games");
  games.Get<Engine::LayoutElement>().flexible = {1, 1};
  AddProfileGames(games);
  home.onShowProfile.Add([panel, &home] {
    home.afterProfile = {};
    // What it shows loads when it appears.
    panel.Hidden();
    panel.Hidden(false);
  });
  home.onShowPage.Add([panel] { panel.Hidden(); });
}

void AddComments(const Ui& screen) {
  Home& home = screen.Get<Home>();
  CommentsUI& comments = AddCommentsPanel(screen, *home.loadingUI);
  comments.onUserClicked.Add([&home](const auto& game) {
    home.onShowProfile();
    home.afterProfile = [&home, game] { home.onShowComments(game); };
  });
  home.onShowComments.Add([&comments](const auto& game) { comments.Show(game, true); });
  comments.onSubmitted.Add([&home](bool) {
    for (auto* button : home.Object().AllInChildren<CommentButton>(true))
      if (button->Game()) button->SetData(button->Game());
  });
}

}  // namespace Kelbo::Scenes
