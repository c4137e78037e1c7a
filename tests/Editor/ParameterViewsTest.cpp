#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Behaviours/InstanceSkinSprite.h"
#include "Behaviours/InstanceSkinUI.h"
#include "Content/CustomSprite.h"
#include "Database/CurrentUser.h"
#include "Editor/EditorLoader.h"
#include "Editor/GameEditor.h"
#include "Editor/SelectedInstanceData.h"
#include "EditorUI/EditorUIEvents.h"
#include "EditorUI/Parameters/EntryViews.h"
#include "EditorUI/Parameters/ParameterPage.h"
#include "EditorUI/Parameters/ParameterTypeList.h"
#include "EditorUI/Parameters/ParameterUI.h"
#include "EditorUI/Parameters/ParameterViews.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Dropdown.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CreationState.h"
#include "Foundation/Scenes.h"
#include "RuleSystem/AniNumber.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/Tags.h"
#include "Runtime/EditorParameters.h"
#include "Runtime/EnumParameter.h"
#include "Runtime/Instance.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Tables/ColorLibrary.h"
#include "Tables/MaterialData.h"
#include "Tables/Theme.h"
#include "Widgets/ZuboButton.h"
#include "tests/Editor/EditorGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using Engine::Ui;
using Engine::Vector3;

// Shows one value in the settings of a behaviour, and lets a player change it.
class ParameterViewsTest : public testing::Test {
 protected:
  ParameterViewsTest() {
    game.Selection().SetInstance(*game.All("Hero")[0], true);
    game.Selection().SelectRule(0, true);
    game.Run(0.5f);
    factory = game.app.scenes.FindFirst<ParameterPage>()->factory.Get();
  }

  template <class T>
  std::shared_ptr<T> Make(const std::function<void(T&)>& setUp = {}) {
    auto type = std::make_shared<T>();
    type->displayName = "Value";
    if (setUp) setUp(*type);
    return type;
  }
  void Show(const char* name, const std::shared_ptr<IParameter>& value) {
    changes = 0;
    value->onValueChanged.Add([this] { ++changes; });
    factory->ShowParameterValue(value);
    game.Run(0.1f);
    EXPECT_EQ(changes, 0) << name << ": only players change values";
  }
  void ShowInAllShapes(const char* name, const std::shared_ptr<IParameter>& value) {
    Show(name, value);
    EXPECT_THAT(ScreenCheck(game.app, std::string("value-") + name).InAllShapes(), testing::IsEmpty());
  }
  // Into the field that shows this text.
  void Write(const char* shown, const std::string& text, size_t length) {
    game.TapButton(shown);
    auto input = Engine::ScriptedInput(game.app.System<Engine::Input>());
    for (size_t i = 0; i < length; ++i) input.Press(Engine::Key::Backspace);
    input.Type(text).Press(Engine::Key::Enter).Finish();
    game.Run(0.1f);
  }

  // That of the value, not those of the page around it.
  ToggleStrip* Strip() const { return factory->content->GetInChildren<ToggleStrip>(); }

  EditorGame game;
  ParameterUIFactory* factory;
  int changes = 0;
};

TEST_F(ParameterViewsTest, ATapSetsEveryKindThatIsPicked) {
  auto& assets = game.app.assets;
  const std::pair<const char*, std::shared_ptr<ParameterType>> kinds[] = {
      {"switch", Make<BoolParameterType>()},
      {"sound", Make<AudioParameterType>()},
      {"ease", Make<EasingParameterType>()},
      {"effect", Make<EffectParameterType>()},
      {"thing", Make<EntityParameterType>()},
      {"things", Make<EntityListParameterType>()},
      {"choice", Make<TypedEnumParameterType<UIAnchor>>([](auto& type) {
         type.guid = "choice";
         type.AddAll();
       })},
      {"material",
       Make<MaterialParameterType>([&](auto& type) { type.materials = assets.All<MaterialData>(); })},
      {"theme", Make<ThemeParameterType>([&](auto& type) { type.themes = assets.All<Theme>(); })},
      {"filter", Make<CameraFilterParameterType>()},
      {"colour", Make<ColorParameterType>()},
      {"model", Make<SimpleSkinDataParameterType>()},
      {"character", Make<CharacterSkinDataParameterType>()},
      {"icon",
       Make<StringParameterType>([&](auto& type) { type.uiPrefab = assets.Get<ParameterViews>()->Icons(); })},
  };
  for (const auto& [name, type] : kinds) {
    const auto value = type->CreateValue();
    ShowInAllShapes(name, value);
    const auto* strip = Strip();
    ASSERT_GT(strip->Buttons().size(), 1u) << name;
    const int other = strip->CurrentSelection() == 1 ? 0 : 1;
    game.Tap(Engine::RectTransform::Of(strip->Buttons()[size_t(other)]->Object())->ScreenCenter());
    EXPECT_EQ(changes, 1) << name;
    // Read back by a new view.
    Show(name, value);
    EXPECT_EQ(Strip()->CurrentSelection(), other) << name;
  }
  EXPECT_EQ(game.Complaints(), "");
}

// Nothing is lit before something is chosen, so that everything can be.
TEST_F(ParameterViewsTest, TheFirstOfManyCanBeChosenFirst) {
  const std::pair<const char*, std::shared_ptr<ParameterType>> kinds[] = {
      {"sound", Make<AudioParameterType>()},
      {"ease", Make<EasingParameterType>()},
      {"icon", Make<StringParameterType>(
                   [&](auto& type) { type.uiPrefab = game.app.assets.Get<ParameterViews>()->Icons(); })}};
  for (const auto& [name, type] : kinds) {
    const auto value = type->CreateValue();
    Show(name, value);
    game.Tap(Engine::RectTransform::Of(Strip()->Buttons()[0]->Object())->ScreenCenter());
    EXPECT_EQ(changes, 1) << name;
  }
}

TEST_F(ParameterViewsTest, EverySettingOfABehaviourHasAView) {
  const auto views = game.app.assets.Get<ParameterViews>();
  for (const auto& property : game.app.assets.All<Property>()) {
    if (!property->HasCategory() || property->IsHidden()) continue;
    for (const auto& type : property->ParameterTypes()) {
      if (type->IsHidden() || std::dynamic_pointer_cast<IHiddenParameterType>(type)) continue;
      EXPECT_TRUE(views->For(*type->CreateValue())) << property->handlerName << ": " << type->displayName;
    }
  }
  for (const auto& prototype : game.app.assets.Get<RuntimeLibrary>()->prototypes)
    for (const auto& state : prototype->Properties()) {
      const auto property = state->GetProperty();
      EXPECT_TRUE(property->icon || property->IsHidden()) << property->handlerName;
    }
}

TEST_F(ParameterViewsTest, WhoActsFirstIsSeen) {
  auto& assets = game.app.assets;
  const auto turn = assets.Get<PropertyExecutionOrder>();
  EXPECT_TRUE(turn->HasCategory()) << "players cannot add it";
  Instance& hero = *game.All("Hero")[0];
  game.app.scenes.FindFirst<GameEditor>()->AddProperty(turn, &hero).Detach();
  const auto value = hero.GetEntity().GetPropertyState(*turn)->ParametersValues().front();
  ShowInAllShapes("turn", value);
  const auto order = [&] {
    std::vector<std::string> names;
    for (const auto& button : Strip()->Buttons())
      names.push_back(button->Object().GetInChildren<Engine::Label>()->Text());
    return names;
  };
  EXPECT_THAT(order(), testing::ElementsAre("0\nAll others", "0\nHero"));
  Write("0", "-2", 1);
  EXPECT_THAT(order(), testing::ElementsAre("-2\nHero", "0\nAll others"));
}

TEST_F(ParameterViewsTest, PaintedPicturesAreChosenAndPainted) {
  auto& assets = game.app.assets;
  const auto painted = CustomSprite::Create(16);
  painted->SetMetadata("Dragon", "Monsters");
  painted->AddAnim().name = "Fly";
  assets.Get<CustomSpriteLibrary>()->AddLocalSprite(painted->data, painted->spriteSheet);
  const auto type =
      Make<StringParameterType>([&](auto& made) { made.uiPrefab = assets.Get<ParameterViews>()->Sprites(); });
  const auto value = type->CreateValue();
  ShowInAllShapes("painting", value);
  game.TapButton("Choose a picture");
  game.TapButton("Dragon");
  EXPECT_EQ(value->Get<std::string>(), painted->data.guid);
  EXPECT_EQ(changes, 1);

  const auto events = assets.Get<EditorUIEvents>();
  const auto current = assets.Get<CurrentCustomSprite>();
  events->onGoToSpriteCreator.Clear();
  Show("painting", value);
  // Somebody else's can only be copied.
  EXPECT_THROW(game.TapButton("Paint on"), Engine::MissingObjectError);
  game.TapButton("Paint a copy");
  EXPECT_NE(current->spriteData->data.guid, painted->data.guid);
  assets.Get<CustomSpriteLibrary>()->GetCustomSprite(painted->data.guid)->data.author =
      assets.Get<CurrentUser>()->user.guid;
  ShowInAllShapes("own-painting", value);
  game.TapButton("Paint on");
  EXPECT_EQ(current->spriteData->data.guid, painted->data.guid);
  EXPECT_EQ(value->Get<std::string>(), painted->data.guid);
}

TEST_F(ParameterViewsTest, APictureMovesAsOneChooses) {
  const auto library = game.app.assets.Get<CustomSpriteLibrary>();
  const auto painted = CustomSprite::Create(16);
  for (const char* name : {"Fly", "Sleep"}) painted->AddAnim().name = name;
  library->AddLocalSprite(painted->data, painted->spriteSheet);
  auto& editor = *game.app.scenes.FindFirst<GameEditor>();
  const auto entity = editor.CreateEntity(*game.app.assets.Get<Entity>("Painting"));
  Instance& thing = editor.SpawnInstance(entity, Vector3(2.5f, 0, 0.5f));
  const PropertyState& skin = *entity->GetPropertyState<SkinPropertySprite>();
  std::shared_ptr<IParameter> animation;
  for (const auto& value : skin.ParametersValues()) {
    if (value->Name() == "Picture") value->SetValue(RuleValue::Create(painted->data.guid));
    if (value->Name() == "Animation") animation = value;
  }
  skin.GetProperty()->UpdateInstance(thing, skin);
  game.Selection().SetInstance(thing, false);
  ShowInAllShapes("animation", animation);
  game.TapButton("Sleep");
  EXPECT_EQ(animation->Get<std::string>(), painted->Anims()[1].guid);
  Show("animation", animation);
  EXPECT_EQ(Strip()->CurrentSelection(), 2);
  game.TapButton("None");
  EXPECT_EQ(animation->Get<std::string>(), "");
}

// A skin's part keeps its colour only with its material.
TEST_F(ParameterViewsTest, PartsOfSkinsAreDressedAndColoured) {
  const auto value =
      std::static_pointer_cast<SubmeshDataParameter>(Make<SubmeshDataParameterType>()->CreateValue());
  const auto& colors = game.app.assets.Get<ColorLibrary>()->colors;
  value->submesh.availableMaterials = {{.name = "Paint", .guid = "paint", .colors = {Engine::Color::Red}},
                                       {.name = "Glitter", .guid = "gold"}};
  value->Set({"Paint", "paint", colors[3]->guid});
  ShowInAllShapes("part", value);
  const auto strips = factory->content->AllInChildren<ToggleStrip>();
  ASSERT_EQ(strips.size(), 2u);
  EXPECT_EQ(strips[1]->CurrentSelection(), 3);
  game.Tap(Engine::RectTransform::Of(strips[1]->Buttons()[5]->Object())->ScreenCenter());
  EXPECT_EQ(value->Get().colorGuid, colors[5]->guid);
  game.TapButton("Glitter");
  EXPECT_EQ(value->Get(), (SubmeshData{"Glitter", "gold", ""}));
  EXPECT_TRUE(strips[1]->Buttons().empty());
}

TEST_F(ParameterViewsTest, NumbersAreDraggedAndTyped) {
  const auto type = Make<NumberParameterType>([](auto& made) {
    made.maxValue = 10;
    made.defaultValue = 4;
  });
  const auto number = std::static_pointer_cast<ParameterValue<Number>>(type->CreateValue());
  ShowInAllShapes("number", number);
  const auto* slider = factory->content->GetInChildren<Engine::Slider>();
  const Engine::Vector2 middle = Engine::RectTransform::Of(slider->Object())->ScreenCenter();
  Engine::ScriptedInput(game.app.System<Engine::Input>())
      .Drag(middle, middle + Engine::Vector2(20, 0))
      .Finish();
  EXPECT_EQ(float(number->Get()), std::floor(slider->Value()));
  EXPECT_GT(float(number->Get()), 4);
  // Typed numbers may lie beyond the slider's ends, and between its steps.
  Write("6", "12.347", 1);
  EXPECT_EQ(float(number->Get()), 12.347f);
  EXPECT_EQ(slider->Value(), 10);

  const auto moving = std::static_pointer_cast<ParameterValue<std::shared_ptr<AniNumber>>>(
      Make<AniNumberParameterType>([](auto& made) {
        made.defaultValue = std::make_shared<AniNumber>(Number(7));
      })->CreateValue());
  ShowInAllShapes("moving-number", moving);
  Write("7", "-2.5", 1);
  EXPECT_EQ(float(moving->Get()->GetSettledValue()), -2.5f);
}

TEST_F(ParameterViewsTest, CountersKeepToTheirLimits) {
  const auto type = Make<IncrementedFloatParameterType>([](auto& made) {
    made.maxValue = 1;
    made.increment = 0.5f;
    made.defaultValue = 0.5f;
  });
  const auto value = std::make_shared<FloatInstanceParameter>(type);
  ShowInAllShapes("counter", value);
  for (int i = 0; i < 3; ++i) game.TapButton("plus");
  EXPECT_EQ(float(value->Get()), 1);
  game.TapButton("minus");
  EXPECT_EQ(float(value->Get()), 0.5f);
  game.TapButton("All of them");
  EXPECT_TRUE(value->ApplyToAll());

  const auto own = std::make_shared<BoolInstanceParameter>(Make<BoolParameterType>());
  ShowInAllShapes("own-switch", own);
  game.TapButton("On");
  EXPECT_TRUE(own->Get());
}

TEST_F(ParameterViewsTest, TextsVectorsAndTagsAreTyped) {
  const auto text = Make<StringParameterType>([](auto& type) { type.defaultValue = "Hey"; })->CreateValue();
  ShowInAllShapes("text", text);
  Write("Hey", "Hello!", 3);
  EXPECT_EQ(text->Get<std::string>(), "Hello!");

  const auto vector =
      Make<VectorParameterType>([](auto& type) { type.defaultValue = Vector3(1, 2, 3); })->CreateValue();
  ShowInAllShapes("vector", vector);
  Write("2", "8.5", 1);
  EXPECT_EQ(vector->Get<Vector3>(), Vector3(1, 8.5f, 3));

  const auto tags = Make<TagsParameterType>()->CreateValue();
  ShowInAllShapes("tags", tags);
  game.TapButton("+ new");
  Write("New tag", "boss", 0);
  game.TapButton("+ new");
  game.Write("New tag", "fast");
  game.TapButton("check");
  EXPECT_THAT(tags->Get<std::shared_ptr<Tags>>()->GetTags(), testing::ElementsAre("boss", "fast"));

  const auto list = Make<TextListParameterType>([](auto& type) {
                      type.defaultValue = std::make_shared<TextList>(std::vector<std::string>{"a", "b", "c"});
                    })->CreateValue();
  ShowInAllShapes("texts", list);
  EXPECT_EQ(factory->content->GetInChildren<Engine::Label>()->Text(), "a,b,c");
}

// Every thing with the rule has the values that the rule knows.
TEST_F(ParameterViewsTest, RulesGetValuesOfTheirOwn) {
  RuntimeLibrary& library = *game.app.assets.Get<RuntimeLibrary>();
  const auto rule = library.rulePrototype->Clone();
  library.AddCustomRuntime(rule);
  Instance& hero = *game.All("Hero")[0];
  game.app.scenes.FindFirst<GameEditor>()->AddProperty(rule, &hero).Detach();
  const Ui card = Ui::Screen(game.app.scenes.Active(), "Values", 50).AddCard().Size(360, 600);
  auto& list = ParameterTypeListUI::AddTo(card.At({0.5f, 0.5f}).AddScrollColumn());
  list.LoadRule(rule, true, nullptr);
  game.Run(0.1f);
  const auto values = [&] {
    std::vector<std::string> texts;
    for (const auto& type : rule->PublicParameterTypes())
      texts.push_back(hero.GetEntity().GetPropertyState(*rule)->GetParameter(*type)->Value().ToText());
    return texts;
  };
  // The library behind has such a button, too.
  const auto add = [&] {
    for (auto* button : list.Object().AllInChildren<Engine::Button>())
      if (const auto* label = button->Object().GetInChildren<Engine::Label>();
          label && label->Text() == "Add")
        return game.Tap(Engine::RectTransform::Of(button->Object())->ScreenCenter());
  };
  add();
  add();
  ASSERT_THAT(values(), testing::ElementsAre("0", "0"));
  EXPECT_NE(rule->PublicParameterTypes()[0]->guid, rule->PublicParameterTypes()[1]->guid);
  EXPECT_THAT(ScreenCheck::Now(), testing::IsEmpty());
  game.TakePicture("value-types");
  const auto* shown = list.Object().GetInChildren<NumberParameterUI>();
  Engine::TextField& field = *shown->displayValue;
  game.Tap(Engine::RectTransform::Of(field.Object())->ScreenCenter());
  Engine::ScriptedInput(game.app.System<Engine::Input>())
      .Press(Engine::Key::Backspace)
      .Type("3")
      .Press(Engine::Key::Enter)
      .Finish();
  EXPECT_THAT(values(), testing::ElementsAre("3", "0"));
  // What one placed thing has for itself goes with them.
  const auto type = rule->PublicParameterTypes()[0];
  game.Selection().Descriptor().overrides.emplace_back(rule->guid, type->CreateValue());
  game.Selection().StoreDescriptor();
  list.RemoveLastParameterType();
  list.RemoveLastParameterType();
  list.RemoveLastParameterType();
  EXPECT_THAT(values(), testing::IsEmpty());
  EXPECT_EQ(game.Content().find(type->guid), std::string::npos);
  game.Selection().StoreDescriptor();
  EXPECT_EQ(game.Content().find(type->guid), std::string::npos);

  // A thing is the first one that is listed, not nobody.
  auto& kinds = *list.Object().GetInChildren<Engine::Dropdown>();
  kinds.SetIndex(int(std::ranges::find(kinds.Options(), "Object") - kinds.Options().begin()));
  add();
  EXPECT_THAT(values(), testing::ElementsAre("Hero"));
  list.RemoveLastParameterType();

  // One that no rule has is left over.
  library.AddCustomRuntime(library.parameterTypePrototypes[0]->Clone());
  list.LoadRule(rule, true, nullptr);
  auto& cleaner = *list.Object().GetInChildren<ParameterTypeCleanerUI>();
  EXPECT_EQ(cleaner.GetUnusedParameters().size(), 1u);
  cleaner.ClearUnusedParameterTypes();
  game.Run(0.5f);
  EXPECT_TRUE(cleaner.GetUnusedParameters().empty());
}

// The workshop opens with a model that the game keeps from then on.
TEST_F(ParameterViewsTest, ModelsAreMadeOnce) {
  const auto model = Make<ModelParameterType>()->CreateValue();
  ShowInAllShapes("workshop", model);
  const auto context = game.app.assets.Get<WorkshopContext>();
  const auto isOpen = [&] { return game.app.scenes.Find(Scenes::Workshop) != nullptr; };
  for (const std::string caption : {"Build a model", "Change the model"}) {
    Show("workshop", model);
    game.TapButton(caption);
    EXPECT_TRUE(game.RunUntil(isOpen));
    EXPECT_EQ(context->guid, model->Get<std::string>());
    EXPECT_EQ(changes > 0, caption == "Build a model");
    game.app.assets.Get<EditorLoader>()->UnloadLastScene(nullptr);
    EXPECT_TRUE(game.RunUntil([&] { return !isOpen(); }));
    game.Run(0.2f);
  }
  EXPECT_TRUE(game.app.assets.Get<RuntimeLibrary>()->ContainsRuntime(context->guid));
}

}  // namespace
}  // namespace Kelbo
