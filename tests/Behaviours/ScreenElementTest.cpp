#include <gmock/gmock.h>

#include "Behaviours/InstanceSkinUI.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/Template.h"
#include "Runtime/UIContainer.h"
#include "tests/Runtime/PlayGame.h"

namespace Kelbo {
namespace {

using Engine::SceneObject;
using Engine::Vector3;

class ScreenElementTest : public PlayGame, public testing::Test {
 protected:
  ScreenElementTest() {
    auto bar = std::make_shared<Engine::Template>("Bar", [](SceneObject& object) {
      Engine::RectTransform::GetOrAdd(object).SetSize({40, 20});
      SceneObject& fill = object.AddChild("Fill");
      fill.AddComponent<UIRuntimeComponent>().key = "fill";
      fill.SetActive(false);
    });
    app.assets.Get<UILibrary>()->templates = {{"bar", bar}};
    lives = AddEntity<PropertyTagUI>("Lives");
    state = &lives->AddProperty(kind);
    Set(0, std::string("bar"));
    Start();
  }
  template <class T>
  void Set(size_t parameter, T value) {
    state->GetParameter(*kind->ParameterTypes()[parameter])->SetValue(RuleValue::Create(value));
  }
  void SetAnchor(UIAnchor anchor) {
    auto& type = dynamic_cast<EnumParameterType&>(*kind->ParameterTypes()[4]);
    state->GetParameter(type)->SetValue(type.FindValue(int(anchor)));
  }
  Instance& Create(int view, int layer = 0) {
    Set(3, Number(view));
    Set(2, Number(layer));
    Instance& instance = GetStage().CreateInstance(lives, Vector3());
    instance.StartInstance(Controller().GetGame());
    return instance;
  }
  static const Engine::OpacityGroup& Group(Instance& instance) {
    return *instance.GetProperty<InstanceSkinUI>()
                ->CurrentSkinInstance()
                ->GetComponent<Engine::OpacityGroup>();
  }
  UIContainer& Container() { return *GetStage().uiContainer; }

  std::shared_ptr<SkinPropertyUI> kind = app.assets.Declare<SkinPropertyUI>("SkinUI");
  std::shared_ptr<Entity> lives;
  PropertyState* state;
};

TEST_F(ScreenElementTest, ItsAnchorAndPlaceDecideWhereItStands) {
  const struct {
    UIAnchor anchor;
    bool centered;
    Engine::Vector2 at, pivot;
  } cases[] = {{UIAnchor::TopLeft, false, {0, 1}, {0, 1}},
               {UIAnchor::Right, false, {1, 0.5f}, {1, 0.5f}},
               {UIAnchor::BottomRight, false, {1, 0}, {1, 0}},
               {UIAnchor::BottomRight, true, {1, 0}, {0.5f, 0.5f}}};
  for (const auto& each : cases) {
    SetAnchor(each.anchor);
    Set(5, each.centered);
    const auto& rect = *Engine::RectTransform::Of(Create(0).Object());
    EXPECT_EQ(rect.AnchorMin(), each.at) << int(each.anchor);
    EXPECT_EQ(rect.AnchorMax(), each.at);
    EXPECT_EQ(rect.Pivot(), each.pivot);
    EXPECT_EQ(rect.Size(), Engine::Vector2(40, 20));
  }
  // It never leaves the screen.
  Set(1, Vector3(5000, -5000, 0));
  const Vector3 place = Create(0).GetTransform().Position();
  EXPECT_EQ(place.x, float(Engine::RenderWorld::Get().screenSize.x));
  EXPECT_EQ(place.y, 0);
}

TEST_F(ScreenElementTest, PartsAreFoundByTheirKeys) {
  const auto& skin = *Create(0).GetProperty<InstanceSkinUI>();
  EXPECT_EQ(skin.FindObject("fill")->name, "Fill");
  EXPECT_FALSE(skin.FindObject("frame"));
}

TEST_F(ScreenElementTest, AnUnknownLookStopsNobodyElse) {
  Set(0, std::string("gone"));
  EXPECT_FALSE(Create(0).GetProperty<InstanceSkinUI>()->CurrentSkinInstance());
  EXPECT_THAT(TakeLog(), testing::Contains("Lives has an unknown look: gone"));
  Set(0, std::string("bar"));
  EXPECT_TRUE(Create(0).GetProperty<InstanceSkinUI>()->CurrentSkinInstance());
}

TEST_F(ScreenElementTest, OnlyElementsOfShownViewsAreEnabled) {
  Instance& first = Create(0);
  Instance& third = Create(2);
  EXPECT_TRUE(first.IsInstanceEnabled());
  EXPECT_FALSE(third.IsInstanceEnabled());
  EXPECT_EQ(Group(third).alpha, 0);
  EXPECT_FALSE(Group(third).catchesPointers);

  app.RunFrame();
  Container().SetViewEnabled(2, true);
  EXPECT_TRUE(first.IsInstanceEnabled());
  EXPECT_EQ(third.state, ExecutionState::Enabled);
  EXPECT_EQ(Group(third).alpha, 1);
  EXPECT_TRUE(Group(third).catchesPointers);

  // Its own values count beside the view's.
  third.GetProperty<InstanceSkinUI>()->SetParameter(kind->ParameterTypes()[7]->guid, Number(0.5f));
  third.GetProperty<InstanceSkinUI>()->SetParameter(kind->ParameterTypes()[6]->guid, false);
  EXPECT_EQ(Group(third).alpha, 0.5f);
  EXPECT_FALSE(Group(third).catchesPointers);

  Container().SetCurrentView(1);
  EXPECT_FALSE(first.IsInstanceEnabled());
  EXPECT_FALSE(third.IsInstanceEnabled());
  GetStage().Destroy(third);
  app.RunFrame();
  Container().ResetView();
  EXPECT_TRUE(first.IsInstanceEnabled());
}

TEST_F(ScreenElementTest, BeforeTheStartAllElementsShow) {
  Set(3, Number(2));
  EXPECT_EQ(Group(GetStage().CreateInstance(lives, Vector3())).alpha, 1);
}

TEST_F(ScreenElementTest, ItStandsInOneLayerOfOneView) {
  Instance& instance = Create(1, 99);
  EXPECT_EQ(instance.Object().Parent(), Container().views[1]->layers.back().Get());
  EXPECT_EQ(instance.GetTransform().LocalScale(), Vector3::One);
  auto& skin = *instance.GetProperty<InstanceSkinUI>();
  Set(3, Number(3));
  kind->UpdateInstance(instance, *state);
  EXPECT_EQ(instance.Object().Parent()->Parent(), &Container().views[3]->Object());
  Container().SetCurrentView(1);
  EXPECT_FALSE(instance.IsInstanceEnabled());
  Container().SetCurrentView(3);
  EXPECT_TRUE(instance.IsInstanceEnabled());
  EXPECT_EQ(skin.viewIndex.Value(), 3);
}

TEST_F(ScreenElementTest, RulesMoveWholeViewsUntilTheReset) {
  EXPECT_EQ(&Container().GetUIView(-3), Container().views.front().Get());
  EXPECT_EQ(&Container().GetUIView(99), Container().views.back().Get());
  UIView& view = Container().GetUIView(1);
  view.GetTransform().SetLocalEuler({10, 20, 0});
  view.SetRotation(45);
  const Vector3 angles = view.GetTransform().LocalEuler();
  EXPECT_NEAR(angles.x, 10, 1e-3);
  EXPECT_NEAR(angles.y, 20, 1e-3);
  EXPECT_NEAR(angles.z, 45, 1e-3);
  view.SetAlpha(0.5f);
  view.SetScale({2, 2, 1});
  Container().ResetView();
  EXPECT_EQ(view.Alpha(), 1);
  EXPECT_EQ(view.Scale(), Vector3::One);
  EXPECT_NEAR(float(view.Rotation()), 0, 1e-3);
}

}  // namespace
}  // namespace Kelbo
