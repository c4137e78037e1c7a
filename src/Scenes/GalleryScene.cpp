#include "Scenes/GalleryScene.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Mask.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/Template.h"
#include "RuleSystem/Tags.h"
#include "Scenes/KitCoreGallery.h"
#include "Scenes/KitEffectsGallery.h"
#include "Tables/ColorLibrary.h"
#include "Tables/MenuButtonLibrary.h"
#include "Widgets/ButtonMenu.h"
#include "Widgets/ColorCreator.h"
#include "Widgets/DragIcon.h"
#include "Widgets/LongPressListener.h"
#include "Widgets/MenuButton.h"
#include "Widgets/ParticleAttractor.h"
#include "Widgets/PictureAnimation.h"
#include "Widgets/ScrollDemos.h"
#include "Widgets/ScrollHelper.h"
#include "Widgets/ScrollSnap.h"
#include "Widgets/ScrollTabBar.h"
#include "Widgets/SlideMenu.h"
#include "Widgets/SmallWidgets.h"
#include "Widgets/TagsInput.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/ToggleStrip.h"

namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::Color;
using Engine::Label;
using Engine::Ui;

constexpr float ColumnWidth = 380;

const Engine::InterfaceTheme& Look() { return Engine::InterfaceTheme::Get(); }

std::shared_ptr<Engine::Sprite> Picture(const char* key) {
  return Engine::App::Current().assets.Find<Engine::Sprite>(std::string("icon/") + key);
}

// ---- What moves sideways

void ShowCarousels(const Ui& card) {
  card.AddTitle("Carousels");
  auto& tabs = card.Get<TestScrollTabBar>();
  tabs.tabBar = &TextScrollTabBar::AddTo(card);
  tabs.items = {"All", "Animals", "Buildings", "Plants", "Vehicles", "Weather"};
  auto& wheel = card.Get<TestScrollSnap>();
  wheel.scrollSnap = &TextScrollSnap::AddTo(card);
  wheel.items = {"Easy", "Normal", "Hard", "Heroic", "Mad"};
  card.AddButton("Add a word", [&wheel] { wheel.AppendItem(); });
}

void ShowNestedLists(const Ui& card) {
  card.AddTitle("A list in a list");
  const Ui view = card.AddPanel("Row").Background(Color::Clear).Height(72);
  view.Get<Engine::Mask>();
  view.Get<Engine::LayoutElement>().flexible.x = 1;
  const Ui items = view.AddRow().Spacing(8).FitContents(true, false);
  items.Element().SetAnchors({0, 0}, {0, 1});
  items.Element().SetPivot({0, 0.5f});
  auto& scroll = view.Get<ScrollRectNested>();
  scroll.content = &items.Element();
  scroll.horizontal = true;
  scroll.vertical = false;
  for (const char* name : {"star", "heart", "coin", "key", "flag", "gem", "crown", "flower"}) {
    const Ui item = items.AddPanel(name).Background(Look().paleAccent, 16).Size(72, 72);
    item.Get<Engine::Button>();
    Engine::Image& picture = item.AddImage(Picture(name), {44, 44});
    picture.color = Look().accent;
    Ui(picture).At({0.5f, 0.5f});
  }
}

SlideMenu::CategorizedData MenuEntries() {
  const auto entry = [](const Color& color, const char* icon, const char* title, const char* text,
                        int group) {
    return SlideMenu::SlideMenuElementData{color, title, text, icon, 0, group};
  };
  return {"All",
          {"", "Move", "Show", "Play"},
          {entry(Look().accent, "W", "Walk", "Goes along the ground", 1),
           entry(Look().accent, "J", "Jump", "As high as you say", 1),
           entry(Look().warning, "S", "Say something", "In a bubble over its head", 2),
           entry(Look().success, "R", "Ring a bell", "Any sound of the library", 3),
           entry(Look().danger, "E", "End the game", "Won or lost", 0)}};
}

void ShowMenus(const Ui& card, SlideMenu& menu) {
  card.AddTitle("Menus");
  Label& said = card.AddSmallText("Nothing is chosen yet.");
  card.AddButton(
      "Open the menu",
      [&menu, said = Engine::Ref<Label>(&said)] {
        menu.ShowMenu(MenuEntries());
        menu.onElementClickedEvent.Add(*said, [said](const auto& data) { said->SetText(data.title + "."); });
      },
      ButtonLook::Primary);

  const Ui options = card.AddRow().Spacing(8).Hidden().Named("Options");
  auto& choice = options.Get<ButtonMenu>();
  int index = 0;
  for (const char* text : {"Add", "Replace", "Leave"})
    Ui(options.AddButton(text, [&choice, i = index++] { choice.OnButtonClicked(i); })).Grow();
  card.AddButton("Ask me", [&choice] { choice.SelectOption().Detach(); });
}

// ---- Fingers

void ShowLongPress(const Ui& card) {
  card.AddTitle("Hold");
  Engine::Toggle& toggle = card.AddCheckbox("Tap it, or hold it");
  Label& count = card.AddSmallText("Held 0 times");
  auto& listener = toggle.Object().AddComponent<LongPressListener>();
  listener.toggle = &toggle;
  listener.onLongPress.Add(
      [&count, times = 0]() mutable { count.SetText("Held " + std::to_string(++times) + " times"); });
  SlideToConfirm::AddTo(card, "Slide to delete");
}

void ShowMenuButtons(const Ui& card) {
  card.AddTitle("Buttons of a game's menu");
  const auto data = std::make_shared<MenuButtonData>();
  data->title = "Shop";
  data->eventID = "shop";
  data->thumbnail = Picture("coin");

  const Ui button = card.AddRowButton().Background(Look().paleAccent, Look().radius);
  auto& shown = button.Get<MenuButton>();
  shown.icon = &button.AddImage(nullptr, {28, 28});
  shown.icon->color = Look().accent;
  shown.label = &button.AddText("");
  Ui(*shown.label).Grow();
  shown.Initialize(data);

  Engine::Toggle& toggle = card.AddSwitch("Shop");
  auto& option = toggle.Object().AddComponent<MenuButtonOption>();
  option.toggle = &toggle;
  option.label = toggle.Object().GetInChildren<Label>(true);
  option.Initialize(data, true);
  toggle.onChanged.Add([&option](bool isOn) { option.Toggle(isOn); });
  option.onToggled.Add([&shown](const std::string&, bool isOn) { shown.Object().SetActive(isOn); });
}

// ---- What edits a value

void ShowColors(const Ui& card) {
  card.AddTitle("Colours");
  auto& colors = ColorCreator::AddTo(card);
  Label& said = card.AddSmallText("Sky");
  colors.Initialize(colors.colorLibrary->colors[15]);
  colors.onColorChanged.Add([&said](const auto& color) { said.SetText(color->displayName); });
}

void ShowTags(const Ui& card) {
  card.AddTitle("Tags");
  auto& input = TagsInput::AddTo(card);
  auto value = std::make_shared<TagsInput::Value>(Tags::Parse("enemy,!boss,friend"));
  Label& said = card.AddSmallText((*value)->ToText());
  input.onValuesUpdated.Add([value, &said](const TagsInput::Value& changed) {
    *value = changed;
    said.SetText(changed->ToText());
  });
  input.Initialize([value] { return std::dynamic_pointer_cast<Tags>((*value)->Clone()); });
}

class GoldenItem final : public IDataProvider {
 public:
  explicit GoldenItem(const char* key) : _key(key) {}
  std::string Title() const override { return _key; }
  ThumbnailData Icon() const override { return ThumbnailData(Picture(_key), Look().gold); }

 private:
  const char* _key;
};

void ShowDragIcons(const Ui& card) {
  card.AddTitle("Drag one out");
  const Ui row = card.AddRow().Spacing(12);
  Label& said = card.AddSmallText("None is dragged yet.");
  static constexpr const char* keys[] = {"star", "heart", "gem"};
  for (int i = 0; i < 3; ++i)
    DragIcon::AddTo(row, {64, 64}).Init(i, GoldenItem(keys[i]), [&said](int index, const Engine::Vector2&) {
      said.SetText(std::string("The ") + keys[index] + " was dragged.");
    });
}

// ---- What tells something

void ShowRewards(const Ui& card) {
  card.AddTitle("Rewards");
  const Ui row = card.AddRow().Spacing(12);
  auto& bar = FillProgressBar::AddTo(row);
  Ui(bar).Grow();
  bar.SetProgress(3, 4);
  auto& mover = row.Get<ParticleMover>();
  mover.SetParticleCount(20);
  mover.SetSpeed(20'000);
  const auto effect = std::make_shared<Engine::Template>("Reward", [](Engine::SceneObject& object) {
    ParticleAttractor::AddTo(object, nullptr, Look().gold);
    object.Require<ParticleAttractor>().minDistance = 15;
  });
  Engine::Image& gem = card.AddImage(Picture("gem"), {56, 56});
  gem.color = Look().gold;
  gem.keepsAspect = true;
  const Engine::Ref<Engine::SceneObject> chest = &gem.Object();
  card.AddButton("Collect", [&mover, &bar, effect, chest] {
    mover.CreateParticles(*chest, bar.label->Object(), bar.Object(), *effect);
  });
}

void ShowSigns(const Ui& card) {
  card.AddTitle("Signs");
  const Ui row = card.AddRow().Spacing(16);
  row.AddIcon("refresh").Object().AddComponent<Spinner>();
  Engine::Image& image = row.AddImage(nullptr, {44, 44});
  image.color = Look().gold;
  image.Object().AddComponentWith<UISpriteAnimation>([&](auto& made) {
    made.image = &image;
    made.sprites = {Picture("star"), Picture("heart"), Picture("coin")};
    made.animationSpeed = 0.5f;
  });
  ToggleOperator::AddTo(card);
  TogglePassword::AddTo(card, "Password").password->SetText("secret");

  const Ui code = card.AddRow();
  Label& text = code.AddText("K3L-B0A");
  Ui(text).Grow();
  auto& copy = code.Get<CopyText>();
  copy.text = &text;
  code.AddIconButton("copy", [&copy] { copy.Copy(); });
}

// ---- The page

// Lays its cards out anew when the screen takes another shape.
class GalleryPage final : public Engine::Component {
 public:
  void OnCreated() override {
    Engine::RectTransform::GetOrAdd(Object()).onResized.Add(*this, [this] {
      StopRoutines();
      StartRoutine(FillNextFrame());
    });
    Fill();
  }

 private:
  Engine::Routine FillNextFrame() {
    co_await Engine::Wait::Frame();
    Fill();
  }

  void Fill() {
    Object().DestroyChildren();
    const Ui screen(Object());
    screen.AddPanel("Background").Background(Look().background);
    const Ui page = screen.AddColumn().Spacing(0);
    const Ui bar = page.AddRow().Background(Look().surface).Padding({16, 8});
    Ui(bar.AddTitle("Gallery")).Grow();
    page.AddLine();
    const int count = std::max(1, int(screen.Element().Width() / ColumnWidth));
    const Ui row = page.AddScrollColumn().Padding(16).AddRow().Spacing(16).Aligned(Engine::Align::Start,
                                                                                   Engine::Align::Start);
    const float width = (screen.Element().Width() - 32 - 16 * float(count - 1)) / float(count);
    std::vector<Ui> columns;
    for (int i = 0; i < count; ++i) columns.push_back(row.AddColumn().Spacing(16).Width(width));
    SlideMenu& menu = SlideMenu::AddTo(screen);

    int next = 0;
    const auto card = [&] { return columns[size_t(next++ % count)].AddCard(); };
    ShowKitCore(screen, card);
    ShowCarousels(card());
    ShowMenus(card(), menu);
    ShowNestedLists(card());
    ShowColors(card());
    ShowTags(card());
    ShowLongPress(card());
    ShowDragIcons(card());
    ShowRewards(card());
    ShowSigns(card());
    ShowMenuButtons(card());
    ShowKitEffects(screen, card);
  }
};

}  // namespace

void BuildGallery(Engine::Scene& scene) {
  scene.Create("Camera").AddComponent<Engine::Camera>().orthographic = true;
  Ui::Screen(scene, "Gallery").Get<GalleryPage>();
}

}  // namespace Kelbo::Scenes
