#include "EditorUI/Creators/CreatorScreen.h"

#include "Engine/Core/Log.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

using Engine::ButtonLook;
using Engine::Theme;
using Engine::Ui;

CreatorScreen& CreatorScreen::AddTo(const Ui& screen) {
  const Ui page = screen.AddColumn().Spacing(0).Background(Theme::Get().background).Named("Creator");
  auto& made = page.Get<CreatorScreen>();
  const Ui bar = page.AddRow().Padding({8, 6}).Spacing(8).Named("Bar");
  bar.AddIconButton("back", [&made] { made.AskToLeave(); });
  bar.Get<Engine::ToggleGroup>();
  made._bar = &bar.Object();
  made._content = &page.AddPanel("Pages").Grow().Object();
  made.loadingUI = &LoadingUI::AddTo(screen);

  const Ui card = screen.AddDialog();
  made._question = card.Object().Parent();
  card.AddTitle("Leave without saving?");
  card.AddText("What you painted just now will be gone.");
  card.AddButton(
      "Keep painting", [&made] { made._question->SetActive(false); }, ButtonLook::Primary);
  card.AddButton(
      "Leave", [&made] { made.onLeave(); }, ButtonLook::Danger);
  made._question->SetActive(false);
  return made;
}

Ui CreatorScreen::AddPage(const std::string& name, Action onShown) {
  const int index = int(_pages.size());
  const Ui page = Ui(*_content).AddPanel(name).Hidden(index > 0);
  Engine::Toggle& tab = Ui(*_bar).AddTab(name, _bar->GetComponent<Engine::ToggleGroup>());
  Ui(tab).Padding({4, 0}).Grow();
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
  if (hasChanges && hasChanges()) return _question->SetActive(true);
  onLeave();
}

// ---- Saving

PublishForm PublishForm::AddTo(const Ui& page, bool hasSubcategory, std::function<void()> onSave) {
  PublishForm form;
  const Ui column = page.AddScrollColumn().Padding(16).Spacing(12);
  const Ui frame = column.AddRow().Aligned(Engine::Align::Center).Height(132);
  const Ui picture = frame.AddPanel("Picture").Size(132, 132);
  form.picture = &picture.Get<Engine::RawImage>();
  form.title = &column.AddInput("Its name");
  form.category = &column.AddInput("What kind is it? Nature, houses, ...");
  if (hasSubcategory) form.subcategory = &column.AddInput("And of these? Trees, roofs, ...");
  Engine::Label& trouble = column.AddText("That did not work. Is there a connection? Try again.");
  trouble.color = Theme::Get().danger;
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
