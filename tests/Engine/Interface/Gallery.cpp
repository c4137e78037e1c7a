/*
 * Builds a demonstration scene with a card for each group of controls. Build makes the screen, the
 * top bar and one or three scrolling columns, and then hands a column to each of the Add
 * functions, which append their card to it. A Ui works as a handle to a place in the tree, so the
 * functions take it by const reference and still add to it.
 */
#include "tests/Engine/Interface/Gallery.h"

#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Scene.h"

namespace Engine::Gallery {
namespace {

std::shared_ptr<Sprite> Checkers() {
  auto texture = std::make_shared<Texture>(4, 4);
  for (int y = 0; y < 4; ++y)
    for (int x = 0; x < 4; ++x)
      texture->SetPixel(x, y, (x + y) % 2 ? Color32{90, 79, 207, 255} : Color32{255, 196, 84, 255});
  // Without smoothing, the 4 by 4 texture keeps hard edges when it is drawn at 56 by 56.
  texture->filter = TextureFilter::Point;
  return std::make_shared<Sprite>(texture);
}

void AddButtons(const Ui& list) {
  Ui card = list.AddCard();
  card.AddTitle("Buttons");
  Ui row = card.AddRow();
  Ui(row.AddButton("Play", {}, ButtonLook::Primary)).Grow();
  Ui(row.AddButton("Share")).Grow();
  // Only the variable is reused; the first row stays in the card and a new one follows beneath it.
  row = card.AddRow();
  Ui(row.AddButton("Later", {}, ButtonLook::Quiet)).Grow();
  Ui(row.AddButton("Delete", {}, ButtonLook::Danger)).Grow();
  row = card.AddRow();
  for (const char* icon : {"home", "search", "heart", "settings"}) row.AddIconButton(icon);
  row.AddIconButton("plus", {}, ButtonLook::Primary);
  Button& off = card.AddButton("Not now", {}, ButtonLook::Primary);
  // Shows how a control looks when it is switched off.
  off.SetInteractable(false);
}

void AddChoices(const Ui& list) {
  Ui card = list.AddCard();
  card.AddTitle("Choices");
  card.AddSwitch("Sound", true);
  card.AddSwitch("Vibration");
  card.AddCheckbox("Show my name", true);
  card.AddCheckbox("Send me news");
  Ui tabs = card.AddRow();
  ToggleGroup& group = tabs.Get<ToggleGroup>();
  // One tab is on from the start, and set silently, since this is no choice by the user.
  tabs.AddTab("Games", &group).SetOnSilently(true);
  for (const char* name : {"Drafts", "Liked"}) tabs.AddTab(name, &group);
  // All tabs grow alike and so share the width of the row, whatever the length of their names.
  for (SceneObject* tab : tabs.Object().Children()) Ui(*tab).Grow();
  card.AddDropdown({"Easy", "Normal", "Hard"}, 1);
  card.AddSlider(0, 100, 40);
}

void AddTyping(const Ui& list) {
  Ui card = list.AddCard();
  card.AddTitle("Typing");
  card.AddInput("Title of your game");
  card.AddInput("Name").SetText("Mira");
  card.AddPassword("Password").SetText("secret");
  card.AddTextArea("What is it about?", 90);
}

void AddTexts(const Ui& list) {
  Ui card = list.AddCard();
  card.AddHeading("Texts");
  card.AddText("A plain text shows <b>tags</b> as they stand, and breaks its lines where it has to.");
  card.AddRichText(
      "Rich texts may be <b>bold</b>, <i>slanted</i>, <s>struck</s>, <u>underlined</u>, "
      "<color=#C93A50>red</color> or <size=22>large</size>.");
  card.AddSmallText("Small texts explain.");
  card.AddLine();
  card.AddProgress(0.65f);
}

void AddPictures(const Ui& list) {
  Ui card = list.AddCard();
  card.AddTitle("Pictures");
  Ui row = card.AddRow().Aligned(Align::Start);
  row.AddImage(Checkers(), {56, 56});
  // A radius of 28 is half of 56, which turns the square into a circle.
  row.AddImage(Checkers(), {56, 56}).radius = 28;
  Image& fill = row.AddImage(Checkers(), {56, 56});
  fill.kind = ImageKind::Filled;
  fill.fillMethod = FillMethod::Clockwise;
  fill.fillAmount = 0.7f;
  // With no sprite there is only a plain area, on which the gradient and the outline can be seen.
  Image& framed = row.AddImage(nullptr, {56, 56});
  framed.radius = 12;
  framed.Object().AddComponent<ColorGradient>().second = InterfaceTheme::Get().accent;
  framed.Object().AddComponent<Outline>().color = InterfaceTheme::Get().accent;
  Ui icons = card.AddGrid({34, 34});
  // Goes through all known names, so a new icon appears here without a change.
  for (const std::string& name : Icon::Names()) icons.AddIcon(name);
}

void AddScrolling(const Ui& list) {
  Ui card = list.AddCard();
  card.AddTitle("Scrolling");
  Ui strip = card.AddScrollRow().Spacing(8);
  // Twelve buttons are more than the row can show at once, so there is something to scroll.
  for (int i = 1; i <= 12; ++i) strip.AddButton("Item " + std::to_string(i));
  Ui(strip.GetScrollView()).Height(48);
  card.AddJoystick(120);
}

}  // namespace

void Build(Scene& scene) {
  Ui screen = Ui::Screen(scene, "Gallery");
  screen.AddPanel("Background").Background(InterfaceTheme::Get().background);
  Ui page = screen.AddColumn().Spacing(0);
  Ui bar = page.AddRow().Background(InterfaceTheme::Get().surface).Padding({8, 6});
  bar.AddIconButton("back");
  // The growing title takes up the free width and pushes the last button to the far edge.
  Ui(bar.AddTitle("Gallery")).Grow();
  bar.AddIconButton("more");
  page.AddLine();

  Ui columns = page.AddRow().Grow().Spacing(0);
  // The width is read once, while building, so the screen size must be set before the scene is
  // loaded. At 1280 there are three columns, at 390 one.
  bool isWide = InterfaceSystem::Get().screen.Size().x > 800;
  Ui first = columns.AddScrollColumn().Padding(16);
  // On a narrow screen all three names mean the same column, and the cards stand in the order of
  // the calls below: buttons, texts, choices, typing, pictures, scrolling.
  Ui second = isWide ? columns.AddScrollColumn().Padding(16) : first;
  Ui third = isWide ? columns.AddScrollColumn().Padding(16) : first;
  AddButtons(first);
  AddTexts(first);
  AddChoices(second);
  AddTyping(third);
  AddPictures(third);
  AddScrolling(second);
}

}  // namespace Engine::Gallery
