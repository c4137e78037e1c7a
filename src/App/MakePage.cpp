#include "App/Home/CreateUI.h"
#include "App/HomePages.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Strings.h"
#include "Storage/ParameterEnums.h"
#include "Widgets/FitText.h"
#include "Widgets/Kit.h"
#include "Widgets/ScreenLayout.h"
#include "Widgets/SmallWidgets.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Align;
using Engine::InterfaceTheme;
using Engine::Ui;

constexpr float cardWidth = 288;

Ui FillCard(const Ui& card) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  card.Get<Engine::ColumnLayout>();
  card.Padding(12).Spacing(8).Background(look.surface, look.surfaceRadius).Width(cardWidth);
  return card.Floating(6);
}

// Takes the height that the words leave.
Thumbnail& AddPicture(const Ui& card) {
  Thumbnail& picture = Thumbnail::AddTo(card, {cardWidth - 24, 80});
  auto& size = Ui(picture).Get<Engine::LayoutElement>();
  size.flexible = {1, 1};
  picture.type = ThumbnailType::Draft;
  picture.focus = Thumbnail::CloseUp;
  return picture;
}

Engine::Label& AddLine(const Ui& parent, Engine::Label& label, int lines) {
  SetLines(label, lines);
  Ui(label).Get<Engine::LayoutElement>().flexible.x =
      parent.Object().GetComponent<Engine::RowLayout>() ? 1 : -1;
  return label;
}

// Cards beside each other line up, however long their texts are.
Engine::Label& AddDescription(const Ui& card) {
  Engine::Label& text = AddLine(card, card.AddSmallText(""), 2);
  Ui(text).Height(2 * 1.3f * InterfaceTheme::Get().smallText);
  return text;
}

void BuildTemplate(Engine::SceneObject& object) {
  const Ui card = FillCard(Ui(object));
  auto& item = card.Get<GameTemplateItem>();
  item.thumbnail = &AddPicture(card);
  const Ui top = card.AddRow().Spacing(8);
  item.title = &AddLine(top, top.AddTitle(""), 1);
  item.counter = &top.AddSmallText("");
  item.description = &AddDescription(card);
  card.AddButton("plus", "Start with this", [&item] { item.Create(); });
}

void BuildDraft(Engine::SceneObject& object) {
  const Ui card = FillCard(Ui(object));
  auto& item = card.Get<UserGameItem>();
  item.thumbnail = &AddPicture(card);
  item.title = &AddLine(card, card.AddTitle(""), 1);
  item.description = &AddDescription(card);
  item.button = &card.AddButton(
      "edit", "Go on making", [&item] { item.Edit(); }, Engine::ButtonLook::Primary);
}

void BuildInvite(Engine::SceneObject& object) {
  const Ui card = FillCard(Ui(object));
  auto& item = card.Get<GameGuidLoader>();
  const Ui picture = card.AddPanel("Picture").Background(InterfaceTheme::Get().paleAccent, 12);
  picture.Get<Engine::Image>().catchesPointers = false;
  picture.Get<Engine::LayoutElement>().preferred = {cardWidth - 24, 0};
  picture.Get<Engine::LayoutElement>().flexible = {1, 1};
  Engine::Icon& sign = picture.AddIcon("people");
  sign.size = 44;
  sign.color = InterfaceTheme::Get().accent;
  Ui(sign).Size(44, 44).At({0.5f, 0.5f});
  card.AddTitle("Make one together");
  Engine::Label& error = card.AddSmallText("");
  error.color = InterfaceTheme::Get().danger;
  Ui(error).Hidden();
  Engine::TextField& code = card.AddInput("Your friend's code or link");
  item.inviteCode = &code;
  item.errorText = &error;
  item.button = &card.AddButton("people", "Join in", [&item] { item.Load(); });
  code.onEndEdit.Add(item, [&item](const std::string& typed) {
    const auto& keys = Engine::App::Current().System<Engine::Input>();
    if (keys.WasPressed(Engine::Key::Enter) && !Engine::IsBlank(typed)) item.Load();
  });
}

// Nothing came to start with.
void BuildFailed(Engine::SceneObject& object, GameTemplateList& list) {
  const Ui card = FillCard(Ui(object));
  const Ui column = Kit::AddEmpty(card, "cloud", "The templates can't get here. Are you online?");
  Kit::AddNextStep(column, "refresh", "Try again", [&list] { list.Show(); });
}

std::shared_ptr<Engine::Template> Card(const char* name, std::function<void(Engine::SceneObject&)> build) {
  return std::make_shared<Engine::Template>(name, std::move(build));
}

// A swipe goes on by one card.
void SnapAfterDrags(const Ui& view, HorizontalScrollSnap& snap) {
  auto& scroll = view.Get<Engine::ScrollView>();
  // Where several cards fit, it would only jerk.
  Kit::OnShape(view, [&scroll](ScreenShape shape) { scroll.hasInertia = shape != ScreenShape::Upright; });
  view.Get<Engine::DragEvents>().onEnd.Add([&snap, &scroll](const Engine::Pointer& pointer) {
    if (scroll.hasInertia) return;
    constexpr float flick = 40;
    const float way = pointer.position.x - pointer.pressPosition.x;
    if (scroll.content->Width() <= Engine::RectTransform::Of(scroll.Object())->Width()) return;
    snap.ProcessGesture(way < -flick  ? InputGesture::FlickLeft
                        : way > flick ? InputGesture::FlickRight
                                      : InputGesture::Release);
  });
}

// As high as a poster, not as a tower.
void PlaceCards(const Engine::RectTransform& area, Engine::RectTransform& view) {
  constexpr float highest = 560;
  const float rest = std::max(area.Height() - highest, 0.0f);
  view.Fill(0, rest * 0.6f, 0, rest * 0.4f);
}

}  // namespace

void AddMakePage(const Ui& page) {
  const Ui column = page.AddColumn().Spacing(0);
  Kit::AddTopBar(column, "Make a game");
  const Ui area = column.AddPanel("Cards");
  area.Get<Engine::LayoutElement>().flexible = {1, 1};
  const Ui cards =
      area.AddScrollRow().Padding({16, 16, 16, 4}).Spacing(12).Aligned(Align::Start, Align::Start);
  cards.Get<Engine::RowLayout>().stretches = true;
  const Ui view(cards.GetScrollView());
  area.Element().onResized.Add([area, view] { PlaceCards(area.Element(), view.Element()); });

  auto& list = page.Get<GameTemplateList>();
  list.createUI = &page.Get<CreateUI>();
  list.viewPort = &view.Object();
  list.content = &cards.Object();
  auto& snap = cards.Get<HorizontalScrollSnap>();
  snap.scrollRect = &cards.GetScrollView();
  list.scrollSnap = &snap;
  SnapAfterDrags(view, snap);
  list.templateItem = Card("Template", BuildTemplate);
  list.userGameItem = Card("Last draft", BuildDraft);
  list.guidLoader = Card("Invite", BuildInvite);
  list.failedItem = Card("No templates", [&list](auto& object) { BuildFailed(object, list); });

  Engine::Icon& wheel = area.AddIcon("refresh");
  wheel.size = 36;
  wheel.color = InterfaceTheme::Get().accent;
  Ui(wheel).Size(36, 36).At({0.5f, 0.5f}).Hidden().Get<Spinner>();
  list.loader = &wheel.Object();
}

}  // namespace Kelbo::Scenes
