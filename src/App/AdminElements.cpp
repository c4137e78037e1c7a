#include "App/Home/AdminButtons.h"
#include "App/Home/Home.h"
#include "App/Home/VerticalPageScroll.h"
#include "App/HomePages.h"
#include "Engine/Interface/Build.h"
#include "Widgets/IconNames.h"
#include "Widgets/Kit.h"

namespace Kelbo::Scenes {

using Engine::InterfaceTheme;
using Engine::Ui;

namespace {

// A white card: these are tools, not part of the picture.
Ui AddToolbar(const Ui& parent, const Engine::Vector2& corner, const Engine::Vector2& offset) {
  const Ui bar = parent.AddRow().Spacing(8).Padding(6).Background(InterfaceTheme::Get().surface, 16);
  return bar.FitContents(true, true).At(corner, offset).Floating();
}

template <class T>
T& AddToggle(const Ui& bar, const char* text) {
  Engine::Toggle& toggle = bar.AddTab(text, nullptr);
  return toggle.Object().AddComponentWith<T>([&](T& made) { made.toggle = &toggle; });
}

}  // namespace

void AddAdminElements(const Ui& contents, VerticalPageScrollElement& page) {
  const Ui bar = AddToolbar(contents, {0, 1}, {12, -136}).Named("Editors");
  auto& gate = bar.Get<AdminFeedPageElement>();
  Engine::Button& edit = bar.AddIconButton("edit");
  auto& editing = Ui(edit).Get<EditGameAdmin>();
  edit.onClick.Add([&editing] { editing.ExecuteAction(); });
  auto& queued = AddToggle<EnqueueGameAdmin>(bar, "Queue");
  auto& picked = AddToggle<PickGameAdmin>(bar, "Pick");
  IconName::Set(edit, "Change this game");
  IconName::Set(*queued.toggle, "Offer it to everybody first");
  IconName::Set(*picked.toggle, "Offer it after the queue");

  const Ui place = bar.AddRow().Spacing(4);
  auto& index = place.Get<ShowIndexGameAdmin>();
  Engine::Toggle& opener = place.AddTab("1", nullptr);
  Ui(opener).Width(48);
  index.toggle = &opener;
  IconName::Set(opener, "Its place in the queue");
  index.text = opener.Object().GetInChildren<Engine::Label>(true);
  Engine::TextField& input = place.AddInput("to");
  index.inputField = &input;
  Ui(input).Width(56).Hidden();
  opener.onChanged.Add(
      [field = Engine::Ref<Engine::TextField>(&input)](bool isOn) { field->Object().SetActive(isOn); });
  input.onEndEdit.Add([&index](const std::string&) { index.ExecuteMove(); });
  for (FeedPageElement* element :
       std::initializer_list<FeedPageElement*>{&gate, &editing, &queued, &picked, &index})
    page.feedPageElements.push_back(element);
}

void AddAdminBar(const Ui& page) {
  // Below the hint to swipe.
  const Ui bar = AddToolbar(page, {0, 1}, {12, -72}).Named("Editor tools").Hidden();
  auto& buttons = page.Get<MainAdminButtons>();
  buttons.adminOnlyButtons = &bar.Object();
  IconName::Set(bar.AddIconButton("copy", [&buttons] { buttons.CopyUserGuid(); }), "Copy my id");
  IconName::Set(bar.AddIconButton("refresh", [&buttons] { buttons.OnResetQueueTapped(); }),
                "Get the games of a new player");
  buttons.onSceneReset.Add([&buttons] { Home::Of(buttons).Say("You have the games of a new player."); });
}

}  // namespace Kelbo::Scenes
