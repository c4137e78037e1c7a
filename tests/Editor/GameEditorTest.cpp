#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Behaviours/ContentKinds.h"
#include "Behaviours/EntitySettings.h"
#include "Behaviours/SkinKinds.h"
#include "Editor/GameEditor.h"
#include "Editor/ParameterController.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/VectorInput.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Build.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/EnumParameter.h"
#include "Runtime/Instance.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuleBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "tests/Editor/EditorGame.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// Remembers what it shows.
class TestPanel final : public Engine::Component, public IParameterPanel {
 public:
  void ShowParameters(const Items& parameters, int index) override {
    titles.clear();
    for (const IDataProvider* each : parameters) titles.push_back(each->Title());
    chosen = index;
  }
  void ShowParameterValue(const std::shared_ptr<IParameter>& parameter) override { value = parameter; }
  void ClearParameterValue() override { value = nullptr; }
  void DisplayHeader(const std::vector<std::shared_ptr<RuleBase>>&, int) override {}
  void ShowEditRulesButton(bool shows) override { canWrite = shows; }

  std::vector<std::string> titles;
  std::shared_ptr<IParameter> value;
  int chosen = -1;
  bool canWrite = false;
};

class GameEditorTest : public testing::Test {
 protected:
  Instance& Spawn(const char* prototype, Vector3 place) {
    return editor.SpawnInstance(editor.CreateEntity(*game.app.assets.Get<Entity>(prototype)), place);
  }
  // Selects the instance and opens the row of one of its kinds.
  ParameterController& Open(Instance& instance, const char* kind) {
    game.Selection().SetInstance(instance, true);
    const auto& abilities = game.Selection().Abilities();
    for (int i = 0; i < int(abilities.size()); ++i)
      if (const auto* ability = dynamic_cast<PropertyRule*>(abilities[size_t(i)].get());
          ability && ability->State()->GetProperty() == EntitySettings::FindKind(kind))
        game.Selection().SelectRule(i, true);
    Engine::SceneObject& object = game.app.scenes.Active().Create("Panel");
    panel = &object.AddComponent<TestPanel>();
    return object.AddComponentWith<ParameterController>([&](auto& made) {
      made.stage = &game.Edited();
      made.panel = panel;
    });
  }
  int IndexOf(const std::string& title) const {
    return int(std::ranges::find(panel->titles, title) - panel->titles.begin());
  }

  EditorGame game;
  GameEditor& editor = *game.app.scenes.FindFirst<GameEditor>();
  TestPanel* panel = nullptr;
};

TEST_F(GameEditorTest, ValuesBelongToTheEntityOrToOneInstance) {
  Instance& first = Spawn("Spikes", {2, 0, 0});
  const auto entity = editor.library->entities.GetByGuid(first.GetEntity().guid);
  Instance& second = editor.SpawnInstance(entity, {4, 0, 0});
  ParameterController& controller = Open(first, "Damager");
  ASSERT_FALSE(panel->titles.empty());
  EXPECT_FALSE(panel->canWrite);

  int own = -1;
  for (int i = 0; i < int(panel->titles.size()); ++i)
    if (const auto& type = controller.Parameters()[size_t(i)].Parameter()->Type();
        type->isPerInstance && std::dynamic_pointer_cast<NumberParameterType>(type))
      own = i;
  ASSERT_GE(own, 0);
  const std::string typeGuid = controller.Parameters()[size_t(own)].Parameter()->Type()->guid;
  const auto valueOf = [&](Instance& instance) {
    for (const auto& property : instance.Properties())
      if (property->GetParameters().Contains(typeGuid)) return property->GetParameter(typeGuid).ToText();
    return std::string();
  };
  const auto set = [&](float value) {
    std::dynamic_pointer_cast<ParameterValue<Number>>(panel->value)->Set(value);
  };

  if (controller.CurrentParameterIndex() != own) controller.SelectElement(own);
  const std::string before = valueOf(second);
  set(7);
  EXPECT_EQ(valueOf(first), "7");
  EXPECT_EQ(valueOf(second), "7");
  controller.SelectElement(own);  // again: it is the instance's own now, and was meant to be
  EXPECT_TRUE(controller.Parameters()[size_t(own)].IsOverriden());
  set(9);
  EXPECT_EQ(valueOf(first), "9");
  EXPECT_EQ(valueOf(second), before);
  const auto stored = [&] { return game.Rooms().CurrentWorld()->TryGetInstance(first.Guid())->overrides; };
  ASSERT_EQ(stored().size(), 1u);
  EXPECT_EQ(stored()[0].Value().ToText(), "9");
  // Moved meanwhile, it stays where it is.
  first.SetPosition({6, 0, 0});
  game.Rooms().CurrentWorld()->AddOrUpdateInfo(first);
  set(8);
  EXPECT_EQ(game.Rooms().CurrentWorld()->TryGetInstance(first.Guid())->info.position.x, 6);
  controller.SelectElement(own);
  EXPECT_TRUE(stored().empty());
}

// What one thing has for itself decides which of its settings there are.
TEST_F(GameEditorTest, OneThingHasTheSettingsOfItsOwnKind) {
  Instance& thing = Spawn("My model", {2, 0, 0});
  ParameterController& controller = Open(thing, "Model");
  const auto isSizeOffered = [&] { return IndexOf("Its size") < int(panel->titles.size()); };
  const auto toggleOwn = [&] {
    const int solid = IndexOf("Solid part");
    if (controller.CurrentParameterIndex() != solid) controller.SelectElement(solid);
    controller.SelectElement(solid);
    EXPECT_EQ(panel->chosen, IndexOf("Solid part"));
  };
  const auto choose = [&](const char* form) {
    dynamic_cast<EnumParameter&>(*panel->value).ReadName(form);
    EXPECT_EQ(panel->chosen, IndexOf("Solid part"));
  };
  toggleOwn();
  EXPECT_FALSE(isSizeOffered());
  choose("BoxOverride");
  EXPECT_TRUE(isSizeOffered());
  toggleOwn();
  EXPECT_FALSE(isSizeOffered()) << "it is like the others again";
  // Chosen for all, and then meant for this one alone.
  choose("BoxOverride");
  toggleOwn();
  EXPECT_TRUE(isSizeOffered());
  for (const auto& value : thing.GetEntity().GetPropertyState<PropertyModel>()->ParametersValues())
    if (const auto* form = dynamic_cast<const EnumParameter*>(value.get())) {
      EXPECT_EQ(form->EnumName(), "Box");
    }
}

// Games change values, too, while nothing is selected.
TEST_F(GameEditorTest, AClosedPageLeavesValuesAlone) {
  Instance& spikes = Spawn("Spikes", {2, 0, 0});
  ParameterController& controller = Open(spikes, "Damager");
  controller.Object().SetActive(false);
  game.Selection().Deselect();
  for (const auto& each : controller.Parameters()) {
    const auto number = std::dynamic_pointer_cast<ParameterValue<Number>>(each.Parameter());
    if (!number) continue;
    EXPECT_NO_THROW(number->Set(float(number->Get()) + 1)) << number->Name();
  }
  EXPECT_NO_THROW(controller.OnEnabled());
}

TEST_F(GameEditorTest, ANewSkinTakesThePlaceOfTheOldOne) {
  Instance& crate = Spawn("Crate", {2, 0, 0});
  Entity& entity = crate.GetEntity();
  const auto adding = editor.AddProperty(game.app.assets.Get<SkinPropertyCharacter>(), &crate);
  ASSERT_TRUE(game.RunUntil([&] { return adding.IsDone(); }));
  EXPECT_FALSE(adding.HasFailed());
  EXPECT_FALSE(entity.HasProperty<SkinPropertySimple>());
  EXPECT_TRUE(crate.GetProperty<InstanceSkinCharacter>());
  EXPECT_FALSE(crate.GetProperty<InstanceSkinSimple>());
}

TEST_F(GameEditorTest, PaintedThingsKeepTheirDistanceFromTheirOwnKind) {
  const auto entity = editor.CreateEntity(*game.app.assets.Get<Entity>("Coin"));
  for (const float x : {0.0f, 0.9f, 1.0f, 1.5f, 2.0f}) editor.SpawnInstanceOnGrid(entity, {x, 0, 3}, 1);
  EXPECT_EQ(game.Edited().GetInstanceCount(*entity), 3);
  const auto other = editor.CreateEntity(*game.app.assets.Get<Entity>("Heart"));
  editor.SpawnInstanceOnGrid(other, {0, 0, 3}, 1);
  EXPECT_EQ(game.Edited().GetInstanceCount(*other), 1);
}

TEST_F(GameEditorTest, AnElementOfTheScreenGoesWithItsEntity) {
  Instance& button = *game.All("Jump button")[0];
  const std::string entity = button.GetEntity().guid;
  editor.DeleteAnyInstance(button);
  EXPECT_FALSE(editor.library->entities.GetByGuid(entity));
  EXPECT_FALSE(game.Rooms().GetView().HasInstance(entity));
}

TEST_F(GameEditorTest, VectorsAreTyped) {
  const Engine::Ui screen = Engine::Ui::Screen(game.app.scenes.Active(), "Screen", 30);
  VectorInput& input = VectorInput::AddTo(screen);
  std::vector<Vector3> heard;
  input.onUpdated = [&](Vector3 vector) { heard.push_back(vector); };
  input.SetVector({1, 2.5f, -3});
  EXPECT_TRUE(heard.empty());
  EXPECT_EQ(input.fields[1]->Text(), "2.5");
  input.fields[0]->SetText("-");
  input.fields[1]->SetText("0,5");
  EXPECT_THAT(heard, testing::ElementsAre(Vector3(0, 2.5f, -3), Vector3(0, 0.5f, -3)));
}

}  // namespace
}  // namespace Kelbo
