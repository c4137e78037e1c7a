/*
 * A set of small independent widgets that share no state. Those with an AddTo build their own
 * objects there and store the references their methods work on; the others that refer to something
 * get it from whoever creates them. Apart from the slider in OnDisabled, references are used
 * without a check, so they must be set before the first call. Where a widget switches between
 * states, its flag changes first and its looks are then derived from it.
 */
#include "Widgets/SmallWidgets.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Text/Format.h"

namespace Kelbo {

// ---- SlideToConfirm

void SlideToConfirm::OnStart() {
  slider->onChanged.Add(*this, [this](float value) { CheckConfirm(value); });
}

// _resetSlider means that nothing is confirmed yet. It never becomes true again, so each component
// confirms at most once, and only at a full value of 1: 0.99 still counts as let go.
void SlideToConfirm::CheckConfirm(float value) {
  if (value < 1 || !_resetSlider) return;
  // Cleared before the listeners run, so that neither a change they make to the slider nor the
  // release that follows confirms again or sends the knob back.
  _resetSlider = false;
  slider->SetInteractable(false);
  onConfirmed();
}

void SlideToConfirm::OnPointerUp(const Engine::Pointer&) {
  if (!_resetSlider) return;
  slider->SetValue(0);
  Engine::Log::Warning("Slider confirmed cancelled", this);
}

// The screen went under the finger.
void SlideToConfirm::OnDisabled() {
  // Silent, so that nobody hears of a change while the object goes. The slider may be gone before
  // this component, hence the check.
  if (_resetSlider && slider) slider->SetValueSilently(0);
}

void SlideToConfirm::TestConfirm() const { Engine::Log::Info("SLIDE CONFIRMED. EVENT CALLED", this); }

SlideToConfirm& SlideToConfirm::AddTo(const Engine::Ui& parent, const std::string& text) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  // The knob is 56 - 2 * 4 = 48 wide. Its middle moves on a way that starts 28 from each end of
  // the track, so at either end 28 - 24 = 4 remain, the same rim as above and below.
  constexpr float Height = 56, Rim = 4, Knob = Height - 2 * Rim;
  const Engine::Ui track = parent.AddPanel("Slide to confirm").Background(look.paleAccent, Height / 2);
  track.Height(Height).Get<Engine::LayoutElement>().flexible.x = 1;
  Engine::Label& label = track.AddText(text);
  // Inset by the track's height, which keeps the text clear of the resting knob: that ends at 4 +
  // 48 = 52.
  Engine::Ui(label).Fill({Height, 0});
  label.SetAlign(Engine::TextAlign::Center);
  label.SetBold(true);
  label.color = look.accent;
  // The knob keeps within the ends.
  const Engine::Ui way = track.AddPanel("Way").Fill({Height / 2, Rim});
  const Engine::Ui knob = way.AddPanel("Knob").Background(look.accent, Knob / 2);
  knob.Element().SetAnchors({0, 0.5f});
  knob.Element().SetSize({Knob, Knob});
  const Engine::Ui arrow(knob.AddIcon("forward"));
  arrow.Fill().Get<Engine::Icon>().color = look.onAccent;

  auto& slider = track.Get<Engine::Slider>();
  slider.handle = &knob.Element();
  slider.ShowValue();
  return track.Object().AddComponentWith<SlideToConfirm>([&](auto& slide) { slide.slider = &slider; });
}

// ---- ToggleOperator

void ToggleOperator::OnStart() {
  button->onClick.Add(*this, [this] { Toggle(); });
  nestBtn->onClick.Add(*this, [this] { Nest(); });
  ifNotBtn->onClick.Add(*this, [this] { IfNot(); });
}

// One button spans both sides, so a touch anywhere on it switches, also on the side that is
// already selected.
void ToggleOperator::Toggle() {
  isAnd = !isAnd;
  andBg->color = isAnd ? selectedBg : deselectedBg;
  andText->color = isAnd ? selectedText : deselectedText;
  orBg->color = isAnd ? deselectedBg : selectedBg;
  orText->color = isAnd ? deselectedText : selectedText;
}

void ToggleOperator::Nest() {
  isNested = !isNested;
  nestBtn->GetTransform().SetLocalEuler({0, 0, isNested ? 180.0f : 0.0f});
}

void ToggleOperator::IfNot() {
  isNot = !isNot;
  // Only background and word change; the text keeps the color it was built with.
  ifNotBg->color = isNot ? notBg : selectedBg;
  ifNotText->SetText(isNot ? "NOT" : "IF");
}

ToggleOperator& ToggleOperator::AddTo(const Engine::Ui& parent) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  const Engine::Ui row = parent.AddRow().Spacing(8).Named("Operator");
  return row.Object().AddComponentWith<ToggleOperator>([&](ToggleOperator& shown) {
    // The colors come first because addSide reads them.
    shown.selectedBg = look.accent;
    shown.selectedText = look.onAccent;
    shown.deselectedBg = look.paleAccent;
    shown.deselectedText = look.accent;
    shown.notBg = look.danger;
    const auto addSide = [&](const Engine::Ui& place, const char* text, bool isSelected) {
      const Engine::Ui side = place.AddPanel(text).Size(64, look.controlHeight);
      side.Background(isSelected ? shown.selectedBg : shown.deselectedBg, look.radius);
      Engine::Label& label = side.AddText(text);
      label.SetAlign(Engine::TextAlign::Center);
      label.SetBold(true);
      label.color = isSelected ? shown.selectedText : shown.deselectedText;
      return std::pair(&side.Get<Engine::Image>(), &label);
    };
    // The sides start as IF, AND selected and OR not, which has to agree with the initial values
    // of isNot and isAnd. The first touch flips the flags without looking at what is displayed.
    std::tie(shown.ifNotBg, shown.ifNotText) = addSide(row, "IF", true);
    shown.ifNotBtn = &shown.ifNotBg->Object().AddComponent<Engine::Button>();
    const Engine::Ui both = row.AddRow().Spacing(2).Background(Engine::Color::Clear);
    shown.button = &both.Get<Engine::Button>();
    std::tie(shown.andBg, shown.andText) = addSide(both, "AND", true);
    std::tie(shown.orBg, shown.orText) = addSide(both, "OR", false);
    shown.nestBtn = &row.AddIconButton("forward");
  });
}

// ---- The others

void TogglePassword::ToggleVisibility() {
  showPassword = !showPassword;
  password->SetContent(showPassword ? Engine::TextContent::Standard : Engine::TextContent::Password);
  // The icon stands for what the next touch does: while the password can be read, it is the one
  // for hiding.
  icon->Show(showPassword ? hideIcon : showIcon);
}

TogglePassword& TogglePassword::AddTo(const Engine::Ui& parent, const std::string& placeholder) {
  const Engine::Ui row = parent.AddRow().Spacing(4).Named("Password");
  return row.Object().AddComponentWith<TogglePassword>([&](TogglePassword& made) {
    made.password = &row.AddPassword(placeholder);
    // The button lies in the row that carries the component, so the captured reference lasts as
    // long as the button's place in it.
    Engine::Button& eye = row.AddIconButton(made.showIcon, [&made] { made.ToggleVisibility(); });
    made.icon = eye.Object().GetInChildren<Engine::Icon>(true);
  });
}

void CopyText::Copy() const { Engine::InterfaceSystem::Get().clipboard.Set(text->Text()); }

// Runs anew each time the object is enabled. Without a scroll view among its parents it does
// nothing.
Engine::Routine ScrollsIntoView::Scroll() {
  co_await Engine::Wait::EndOfFrame();  // laid out by then
  if (auto* list = Object().GetInParents<Engine::ScrollView>())
    list->ScrollTo(*Engine::RectTransform::Of(Object()));
}

// Calls the other button's listeners directly, without a pointer event.
void ButtonWrapper::OnClick() const { button->onClick(); }

void Highlight::Select() const { highlight->SetActive(true); }
void Highlight::Deselect() const { highlight->SetActive(false); }

void Spinner::OnUpdate() {
  // At 200 degrees per second a frame of 0.02 seconds turns it by -4 degrees, and a full turn
  // takes 1.8 seconds. Each step is added to the rotation it already has.
  const float turn = -rotateSpeed * Engine::App::Current().clock.UnscaledDeltaTime();
  GetTransform().SetLocalRotation(GetTransform().LocalRotation() * Engine::Quaternion::Euler({0, 0, turn}));
}

void FillProgressBar::SetProgress(int current, int total) {
  // A total of 0 shows an empty bar instead of dividing by zero. The casts keep 3 of 4 at 0.75,
  // where whole numbers would give 0. Nothing is limited here: 5 of 4 passes on 1.25.
  imageFill->fillAmount = total > 0 ? float(current) / float(total) : 0;
  label->SetText(Engine::Format("{0}/{1}", current, total));
}

void FillProgressBar::SetColor(const Engine::Color& color) { imageFill->color = color; }

FillProgressBar& FillProgressBar::AddTo(const Engine::Ui& parent) {
  const Engine::Ui row = parent.AddRow().Named("Progress bar");
  auto& bar = row.Get<FillProgressBar>();
  bar.imageFill = &row.AddProgress();
  // The reference points to the fill, so its parent is what has to take the free width of the row.
  Engine::Ui(*bar.imageFill->Object().Parent()).Grow();
  bar.label = &row.AddSmallText("0/0");
  return bar;
}

}  // namespace Kelbo
