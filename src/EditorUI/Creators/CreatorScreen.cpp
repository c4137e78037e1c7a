#include "EditorUI/Creators/CreatorScreen.h"

#include "Database/CurrentUser.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Errors.h"
#include "Foundation/OpenPanels.h"
#include "Foundation/StatefulObject.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

using Engine::ButtonLook;
using Engine::InterfaceTheme;
using Engine::Ui;

CreatorScreen& CreatorScreen::AddTo(const Ui& screen) {
  const Ui page = screen.AddColumn().Spacing(0).Background(InterfaceTheme::Get().background).Named("Creator");
  auto& made = page.Get<CreatorScreen>();
  const Ui bar = page.AddRow().Padding({8, 6}).Spacing(8).Named("Bar");
  bar.AddIconButton("back", [&made] { made.AskToLeave(); });
  Cover::AddTo(page, [&made] { made.AskToLeave(); });
  bar.Get<Engine::ToggleGroup>();
  made._bar = &bar.Object();
  made._content = &page.AddPanel("Pages").Grow().Object();
  made.loadingUI = &LoadingUI::AddTo(screen);

  const Ui card = screen.AddDialog();
  made._question = card.Object().Parent();
  card.AddTitle("Leave without saving?");
  card.AddText("This device has no room for it: what you painted just now will be gone.");
  card.AddButton(
      "Keep painting", [&made] { made._question->SetActive(false); }, ButtonLook::Primary);
  card.AddButton(
      "Leave", [&made] { made.onLeave(); }, ButtonLook::Danger);
  made._question->SetActive(false);
  Cover::AddTo(*made._question, [&made] { made._question->SetActive(false); });

  const Ui notice = screen.AddDialog();
  made._missing = notice.Object().Parent();
  notice.AddTitle("Your picture did not come");
  notice.AddText("Are you online? Nothing of it is lost.");
  notice.AddButton(
      "Try again", [&made] { made._tryAgain(); }, ButtonLook::Primary);
  notice.AddButton("Back", [&made] { made.onLeave(); });
  made._missing->SetActive(false);
  Cover::AddTo(*made._missing, [&made] { made.onLeave(); });

  const Ui offer = screen.AddDialog();
  made._offer = offer.Object().Parent();
  offer.AddTitle("Go on painting?");
  offer.AddText("You have not saved what you painted here last.");
  offer.AddButton(
      "Go on", [&made] { made._goOn(); }, ButtonLook::Primary);
  offer.AddButton(
      "Throw it away",
      [&made] {
        BegunPainting::Forget(made._name);
        made._offer->SetActive(false);
      },
      ButtonLook::Danger);
  made._offer->SetActive(false);
  Cover::AddTo(*made._offer, [&made] { made.onLeave(); });
  return made;
}

Ui CreatorScreen::AddPage(const std::string& name, Action onShown) {
  const int index = int(_pages.size());
  const Ui page = Ui(*_content).AddPanel(name).Hidden(index > 0);
  Engine::Toggle& tab = Ui(*_bar).AddTab(name, _bar->GetComponent<Engine::ToggleGroup>());
  Ui(tab).Padding({4, 0});
  Kit::OnShape(Ui(tab), [&tab](ScreenShape shape) {
    const bool isNarrow = shape == ScreenShape::Upright;
    Ui(tab).Width(isNarrow ? 56 : 140).Grow(isNarrow ? 1 : 0);
  });
  tab.SetOnSilently(index == 0);
  tab.onChanged.Add([this, index](bool isOn) {
    if (isOn && index != _current) ShowPage(index);
  });
  _pages.push_back({&page.Object(), &tab, std::move(onShown)});
  return page;
}

void CreatorScreen::ShowPage(int index) {
  onPageLeft();
  _current = index;
  _pages.at(size_t(index)).tab->SetOnSilently(true);
  for (size_t i = 0; i < _pages.size(); ++i) _pages[i].object->SetActive(int(i) == index);
  if (_pages[size_t(index)].onShown) _pages[size_t(index)].onShown();
}

void CreatorScreen::AskToLeave() {
  try {
    Keep();
  } catch (const Engine::FileError&) {
    return _question->SetActive(true);
  }
  onLeave();
}

// ---- What was begun

void CreatorScreen::KeepWork(const std::string& name, std::function<BegunPainting()> read,
                             std::function<void(const BegunPainting&)> show) {
  // Whoever signs in next on this device finds nothing of it.
  _name = StateOf<CurrentUser>()->user.guid + " " + name;
  _read = std::move(read);
  _untouched = _kept = _read();
  const auto begun = BegunPainting::Find(_name);
  _offer->SetActive(begun.has_value());
  if (!begun) return;
  _goOn = [this, begun, show = std::move(show)] {
    _offer->SetActive(false);
    show(*begun);
  };
}

void CreatorScreen::ForgetWork() {
  _read = nullptr;
  BegunPainting::Forget(_name);
}

void CreatorScreen::Keep() {
  if (!_read) return;
  BegunPainting now = _read();
  if (now == _kept) return;
  // Nobody wants to go on with what was undone altogether.
  now == _untouched ? BegunPainting::Forget(_name) : now.Keep(_name);
  _kept = std::move(now);
}

// So much can be lost at most where the program does not end by itself.
void CreatorScreen::OnUpdate() {
  constexpr double Period = 3;
  const double now = Engine::App::Current().clock.UnscaledTime();
  if (now < _nextKeep) return;
  _nextKeep = now + Period;
  Keep();
}

void CreatorScreen::OnDestroyed() { Keep(); }

Engine::Task<> CreatorScreen::FetchAndOpen(std::function<Engine::Task<bool>()> fetch,
                                           std::function<void()> open) {
  _missing->SetActive(false);
  bool isHere = false;
  {
    const LoadingBlock block = loadingUI->CreateLoadingBlock("Fetching your picture");
    const Engine::Task<bool> fetching = fetch();
    isHere = co_await fetching;
  }
  if (isHere) {
    open();
    co_return;
  }
  _tryAgain = [this, fetch, open] { FetchAndOpen(fetch, open).Detach(); };
  _missing->SetActive(true);
}

// ---- Saving

// The picture above the fields, or beside them.
static void PlaceForm(const Ui& picture, const Ui& fields, ScreenShape shape) {
  const bool isUpright = shape == ScreenShape::Upright;
  const float size = shape == ScreenShape::Window ? 280 : 150;
  picture.Size(size, size);
  if (isUpright) {
    picture.At({0.5f, 1}, {0, -16});
    fields.Fill({16, 0, 16, size + 32});
    return;
  }
  picture.At({0.25f, 0.5f});
  const bool isWindow = shape == ScreenShape::Window;
  Engine::RectTransform& element = fields.Element();
  element.SetAnchors({0.5f, 0}, {isWindow ? 0.82f : 0.95f, 1});
  element.SetPivot({0, 0.5f});
  element.SetSizeDelta({0, isWindow ? -320.0f : -16.0f});
  element.SetAnchoredPosition({0, 0});
}

PublishForm PublishForm::AddTo(const Ui& page, bool hasSubcategory, std::function<void()> onSave) {
  PublishForm form;
  const Ui picture = page.AddPanel("Picture");
  form.picture = &picture.Get<Engine::RawImage>();
  const Ui column = page.AddScrollColumn().Spacing(12);
  const Ui fields(column.GetScrollView());
  Kit::OnShape(page, [picture, fields](ScreenShape shape) { PlaceForm(picture, fields, shape); });
  form.title = &column.AddInput("Its name");
  form.category = &column.AddInput("What kind is it? Nature, houses, ...");
  if (hasSubcategory) form.subcategory = &column.AddInput("And of these? Trees, roofs, ...");
  Engine::Label& trouble = column.AddText("That did not work. Is there a connection? Try again.");
  trouble.color = InterfaceTheme::Get().danger;
  Ui(trouble).Hidden();
  form.trouble = &trouble;
  Kit::AddNextStep(column, "check", "Save and use it", std::move(onSave));
  for (const auto& field : {form.title, form.category, form.subcategory})
    if (field) field->characterLimit = 60;
  return form;
}

Engine::Task<> PublishForm::Save(PublishForm form, Engine::Ref<LoadingUI> overlay,
                                 std::function<Engine::Task<>()> work) {
  form.trouble->Object().SetActive(false);
  const LoadingBlock block = overlay->CreateLoadingBlock("Saving...");
  const Engine::Task<> saving = work();
  const Engine::TaskEnd end{saving.State()};
  co_await end;
  if (saving.HasFailed() && form.trouble) form.trouble->Object().SetActive(true);
  saving.State()->ThrowIfFailed();
}

}  // namespace Kelbo
