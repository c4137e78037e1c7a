#include "Engine/Assets/AssetStore.h"
#include "Main/StartRuntime.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/Tags.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Tables/ColorLibrary.h"
#include "Widgets/ColorCreator.h"
#include "Widgets/ColorInput.h"
#include "Widgets/DragIcon.h"
#include "Widgets/TagsInput.h"
#include "Widgets/ToggleStrip.h"
#include "Widgets/ZuboButton.h"
#include "tests/Engine/Interface/InterfaceTest.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ValueInputsTest : public Engine::InterfaceTest {
 protected:
  ValueInputsTest() { StartRuntime(app); }
  void TapItem(const ToggleStrip& strip, int index) { Tap(*strip.Buttons()[size_t(index)]); }
};

// ---- Colours

class ColorCreatorTest : public ValueInputsTest {
 protected:
  ColorCreatorTest() {
    colors.onColorChanged.Add([this](const auto& color) { told.push_back(color->displayName); });
  }
  void Show(const std::shared_ptr<ColorData>& color) {
    colors.Initialize(color);
    app.RunFrame();
  }
  ColorCreator& colors = ColorCreator::AddTo(screen.AddColumn());
  const std::vector<std::shared_ptr<ColorData>>& palette = colors.colorLibrary->colors;
  std::vector<std::string> told;
};

TEST_F(ColorCreatorTest, ShowsTheColourThatItIsGiven) {
  Show(palette[2]);
  EXPECT_EQ(colors.strip->CurrentSelection(), 2);
  Show(nullptr);
  EXPECT_EQ(colors.strip->CurrentSelection(), -1);
  EXPECT_TRUE(colors.colorGrid->IsActive());
  Show(std::make_shared<ColorData>(Engine::Color::Red));
  EXPECT_FALSE(colors.colorGrid->IsActive());
  EXPECT_EQ(colors.colorInput->customColor, Engine::Color::Red);
  EXPECT_THAT(told, IsEmpty()) << "nobody has chosen anything";
}

TEST_F(ColorCreatorTest, TellsWhatIsTappedAndMixed) {
  Show(palette[2]);
  Show(palette[2]);
  TapItem(*colors.strip, 0);
  EXPECT_THAT(told, ElementsAre(palette[0]->displayName));
  TapItem(*colors.strip, int(palette.size()));
  colors.CloseCustomInput();
  EXPECT_EQ(told.back(), palette[0]->displayName) << "who only looks keeps the old one";
  EXPECT_EQ(colors.strip->CurrentSelection(), 0);
  TapItem(*colors.strip, int(palette.size()));
  colors.colorInput->SetValueHex("112233");
  colors.CloseCustomInput();
  EXPECT_TRUE(colors.colorGrid->IsActive());
  EXPECT_EQ(told.back(), "112233");
  Show(nullptr);
  TapItem(*colors.strip, int(palette.size()));
  EXPECT_EQ(told.back(), "FFFFFF") << "there was none";
}

// ---- Tags

class TagsInputTest : public ValueInputsTest {
 protected:
  TagsInput& Show(const char* text, bool isExclusionAllowed = true) {
    auto& input = TagsInput::AddTo(screen.AddColumn(), isExclusionAllowed);
    value = Tags::Parse(text);
    input.onValuesUpdated.Add([this](const TagsInput::Value& changed) {
      value = changed;
      ++changes;
    });
    input.Initialize([this] { return std::dynamic_pointer_cast<Tags>(value->Clone()); });
    app.RunFrame();
    return input;
  }
  static std::vector<std::string> Titles(const TagsInput& input) {
    std::vector<std::string> titles;
    for (const auto& button : input.strip->Buttons()) titles.push_back(button->text->Text());
    return titles;
  }
  void AddRule(const char* tags) {
    auto token = std::dynamic_pointer_cast<UserValueToken<TagsInput::Value>>(
        library.CreateToken("082d1093-fec4-42c7-bb32-f8764ff8d622"));
    token->SetUserValue(Tags::Parse(tags));
    auto rule = library.rulePrototype->Clone();
    rule->AddFunction();
    rule->Functions().back()->segments.AddSegment(std::make_shared<LineSegment>(Tokens{token}));
    library.AddCustomRuntime(rule);
  }
  void AddEntity(const char* tags) {
    auto entity = Entity::Create();
    entity->guid = tags;
    const auto property = library.GetRuntimes<PropertyTags>().front();
    const auto& values = entity->AddProperty(property).ParametersValues();
    dynamic_cast<ParameterValue<TagsInput::Value>&>(*values.front()).Set(Tags::Parse(tags));
    library.entities.AddEntity(entity);
  }

  RuntimeLibrary& library = *app.assets.Get<RuntimeLibrary>();
  TagsInput::Value value;
  int changes = 0;
};

TEST_F(TagsInputTest, OffersWhatTheGameUses) {
  EXPECT_THAT(Titles(Show("")), ElementsAre("+ new"));
  AddRule("enemy,boss");
  AddRule("coin,enemy");
  AddEntity("boss,tree");
  const TagsInput& input = Show("mine,!tree");
  EXPECT_THAT(Titles(input), ElementsAre("enemy", "boss", "coin", "tree", "mine", "+ new"));
  using State = ThreeStateToggle::State;
  const auto state = [&](size_t i) {
    return dynamic_cast<ThreeStateToggle&>(*input.strip->Buttons()[i]).GetState();
  };
  EXPECT_EQ(state(0), State::Deselected);
  EXPECT_EQ(state(3), State::Excluded);
  EXPECT_EQ(state(4), State::Selected);
  EXPECT_EQ(changes, 0);
}

TEST_F(TagsInputTest, TapsIncludeExcludeAndRemove) {
  AddRule("enemy");
  const TagsInput& input = Show("");
  for (const char* expected : {"enemy", "!enemy", ""}) {
    TapItem(*input.strip, 0);
    EXPECT_EQ(value->ToText(), expected);
  }
  const TagsInput& plain = Show("", false);
  for (const char* expected : {"enemy", "", "enemy"}) {
    TapItem(*plain.strip, 0);
    EXPECT_EQ(value->ToText(), expected) << "without exclusion";
  }
}

TEST_F(TagsInputTest, ANewTagIsTypedIn) {
  TagsInput& input = Show("");
  TapItem(*input.strip, 0);
  EXPECT_TRUE(input.inputObject->IsActive());
  EXPECT_EQ(changes, 0);
  player.Type("big, bad!").Finish();
  input.AddNewTag();
  EXPECT_THAT(value->GetTags(), ElementsAre("big bad"));
  EXPECT_THAT(Titles(input), ElementsAre("big bad", "+ new"));
  input.AddNewTag();
  EXPECT_EQ(changes, 1) << "an empty one is none";
}

TEST_F(TagsInputTest, TheFieldForANewTagClosesAgain) {
  TagsInput& input = Show("");
  TapItem(*input.strip, 0);
  TapItem(*input.strip, 0);
  EXPECT_FALSE(input.inputObject->IsActive());
  const auto& last = dynamic_cast<ThreeStateToggle&>(*input.strip->Buttons()[0]);
  EXPECT_EQ(last.GetState(), ThreeStateToggle::State::Deselected);
  TapItem(*input.strip, 0);
  EXPECT_TRUE(input.inputObject->IsActive());
  player.Type("  boss ").Finish();
  input.AddNewTag();
  EXPECT_THAT(value->GetTags(), ElementsAre("boss")) << "a stored list loses blanks at its ends";
}

// ---- Icons that are dragged out

TEST_F(ValueInputsTest, ADragTellsOnceWhereItBegan) {
  auto& icon = DragIcon::AddTo(screen, {64, 64});
  std::vector<int> told;
  icon.Init(3, ToggleData("Star"), [&](int index, const Engine::Vector2& place) {
    told.push_back(index);
    EXPECT_LT(Engine::Vector2::Distance(place, Center(icon)), 20);
  });
  Tap(icon);
  EXPECT_THAT(told, IsEmpty());
  Drag(icon, {100, 0});
  EXPECT_THAT(told, ElementsAre(3));
}

}  // namespace
}  // namespace Kelbo
