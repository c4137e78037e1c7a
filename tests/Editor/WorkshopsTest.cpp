#include <gtest/gtest.h>

#include "Behaviours/InstanceSkinSprite.h"
#include "Content/ModelEntityController.h"
#include "Editor/Bounds.h"
#include "Editor/GameEditor.h"
#include "Editor/SelectedInstanceData.h"
#include "EditorUI/Creators/BlockCreator.h"
#include "EditorUI/Creators/GridPainter.h"
#include "EditorUI/Creators/SpriteCreator.h"
#include "EditorUI/EditorPages.h"
#include "EditorUI/Workshop/WorkshopStage.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/Entity.h"
#include "Runtime/EnumParameter.h"
#include "Runtime/Instance.h"
#include "Runtime/Property.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/Stage.h"
#include "Storage/ParameterEnums.h"
#include "Widgets/ToggleStrip.h"
#include "Widgets/ZuboButton.h"
#include "tests/Editor/EditorGame.h"

namespace Kelbo {
namespace {

using Engine::Vector2;
using Engine::Vector3;

// Goes from a thing in the world into a workshop and back, by touches alone.
class Maker : public EditorGame {
 public:
  using EditorGame::EditorGame;

  // Selects it, too.
  Instance& Place(const char* name, Vector3 place) {
    TapButton("Things");
    TakeNew(name);
    Tap(place);
    Instance& placed = *All(name).back();
    Hold(place + Vector3::Up * 0.4f);
    EXPECT_EQ(Selection().GetInstance(), &placed);
    Run(0.3f);
    return placed;
  }
  template <class T>
  void WaitFor(bool isOpen) {
    ASSERT_TRUE(RunUntil([&] { return (app.scenes.FindFirst<T>() != nullptr) == isOpen; }));
    Run(0.5f);
  }
  void DragShape(const std::string& name, Vector3 to) {
    Vector2 from;
    for (const auto* element : app.scenes.FindAll<Engine::RectTransform>())
      if (element->Object().name == name) from = element->ScreenCenter();
    const Vector2 target = app.scenes.FindFirst<WorkshopStage>()->mainCamera->WorldToScreen(to).XY();
    Engine::ScriptedInput(app.System<Engine::Input>()).Drag(from, target, 0.5f).Finish();
    Run(0.3f);
  }
  void Fill(int color) {
    auto& painter = *app.scenes.FindFirst<GridPainter>();
    painter.OnColorSelected(color);
    painter.paintTools.at(PaintMode::Fill)->SetOn(true);
    Tap(Engine::RectTransform::Of(painter.Object())->ScreenCenter());
  }
  template <class Creator>
  void Save(const char* name) {
    TapButton("Save");
    Write("Its name", name);
    TapButton("Save and use it");
    WaitFor<Creator>(false);
  }
  size_t ShapesOn(const Instance& thing) const {
    return thing.Object().AllInChildren<Engine::MeshRenderer>().size();
  }
};

TEST(WorkshopsTest, AModelIsBuiltForAThingInTheWorld) {
  Maker game;
  const Engine::Ref<Instance> thing = &game.Place("My model", {2.5f, 0, 0.5f});
  game.TapButton("Own model");
  game.Run(0.3f);
  game.TapButton("Build a model");
  game.WaitFor<WorkshopStage>(true);
  game.DragShape("Box", {0, 0.5f, 0});
  game.DragShape("Ball", {0, 1.5f, 0});
  game.TakePicture("model-workshop");
  game.TapButton("Done");
  game.WaitFor<WorkshopStage>(false);
  EXPECT_EQ(game.ShapesOn(*thing), 2u);
  game.TapButton("Change the model");
  game.WaitFor<WorkshopStage>(true);
  game.DragShape("Cone", {0, 2.5f, 0});
  game.TapButton("Done");
  game.WaitFor<WorkshopStage>(false);
  EXPECT_EQ(game.ShapesOn(*thing), 3u);
  game.TapButton("close");
  game.Run(0.5f);
  game.TapButton("Done");
  game.TakePicture("model-back");
  game.Tap(Vector3(-1.5f, 0, 0.5f));
  ASSERT_EQ(game.All("My model").size(), 2u);
  EXPECT_EQ(game.ShapesOn(*game.All("My model")[1]), 3u);
  game.TakePicture("model-placed");
  auto& editor = *game.app.scenes.FindFirst<GameEditor>();
  const auto kind = editor.library->entities.GetByGuid(thing->GetEntity().guid);
  editor.ForgetAbility(kind, *std::ranges::find(kind->Properties(), "Own model", [](const auto& state) {
                         return state->GetProperty()->Title();
                       }));
  game.Run(0.1f);
  EXPECT_FALSE(thing->Object().GetInChildren<ModelEntityController>(true));
  game.TakePicture("model-forgotten");
  game.TapButton("Bring it back");
  game.Run(0.5f);
  EXPECT_EQ(game.ShapesOn(*thing), 3u);
  EXPECT_EQ(game.Complaints(), "");
}

TEST(WorkshopsTest, APictureIsPaintedForAThingInTheWorld) {
  Maker game;
  const Engine::Ref<Instance> thing = &game.Place("Painting", {2.5f, 0, 0.5f});
  game.TapButton("Painting");
  game.Run(0.3f);
  game.TapButton("Choose a picture");
  game.Run(0.3f);
  game.TapButton("New");
  game.WaitFor<SpriteCreator>(true);
  for (int frame = 0; frame < 4; ++frame) {
    if (frame) game.TapButton("New");
    game.Fill(frame * 3 + 2);
  }
  game.TapButton("Moves");
  game.TapButton("New move");
  game.TapButton("New move");
  game.TapButton("trash");
  game.TapButton("New move");
  game.Save<SpriteCreator>("Flame");
  const auto& renderer = *thing->Object().GetInChildren<Engine::SpriteRenderer>();
  ASSERT_TRUE(renderer.sprite);
  EXPECT_EQ(renderer.sprite->rect.width, 16) << "it is on the thing at once";
  game.TakePicture("sprite-back");
  game.TapButton("Animation");
  game.Run(0.3f);
  game.TakePicture("sprite-animation");  // it moves without a choice
  game.TapButton("Move 3");
  game.TapButton("Picture");
  game.Run(0.3f);
  game.TapButton("Paint a copy");
  game.WaitFor<SpriteCreator>(true);
  game.Save<SpriteCreator>(" II");
  const auto* shown = thing->GetProperty<InstanceSkinSprite>();
  EXPECT_EQ(shown->SpriteData()->Title(), "Flame II");
  EXPECT_EQ(shown->anim.Value(), shown->SpriteData()->Anims().at(1).guid) << "as its original did";
  game.TapButton("close");
  game.Run(0.5f);
  game.TapButton("Try it");
  game.Run(2);
  std::set<std::pair<float, float>> frames;
  for (int frame = 0; frame < 40; ++frame) {
    game.Run(0);
    for (const auto* each : game.app.scenes.FindAll<Engine::SpriteRenderer>())
      if (each->sprite && each->sprite->rect.width == 16)
        frames.emplace(each->sprite->rect.x, each->sprite->rect.y);
  }
  EXPECT_EQ(frames.size(), 4u);
  EXPECT_EQ(game.Complaints(), "");
}

TEST(WorkshopsTest, TheBoxOfASolidPartIsShownWhereItWillBe) {
  for (const auto& [name, ability] : {std::pair("Painting", "Painting"), {"My model", "Own model"}}) {
    SCOPED_TRACE(name);
    Maker game;
    const Instance& thing = game.Place(name, {2.5f, 0, 0.5f});
    const Vector3 place = thing.GetTransform().Position();
    for (const auto& state : thing.GetEntity().Properties())
      for (const auto& value : state->ParametersValues()) {
        if (value->Name() == "Its middle") value->SetValue(RuleValue::Create(Vector3(1, 2, 0)));
        if (value->Name() == "Solid part")
          dynamic_cast<EnumParameter&>(*value).TrySetEnum(int64_t(DynamicBounds::BoxOverride));
      }
    for (const auto& state : thing.GetEntity().Properties())
      state->GetProperty()->UpdateInstances(game.Edited().GetInstances(thing.GetEntity()), *state);
    game.TapButton(ability);
    game.Run(0.3f);
    game.TakePicture(std::string("solid-") + name);
    const auto* box =
        game.app.scenes.FindFirst<BoundsRenderer>()->container->GetInChildren<Engine::MeshRenderer>();
    ASSERT_TRUE(box);
    const Vector3 shown = box->WorldBounds().center;
    EXPECT_GT((shown - place).Length(), 2);
    if (name != std::string("Painting")) continue;  // a model without shapes is not solid
    game.TapButton("close");
    game.Run(0.5f);
    game.TapButton("Try it");
    game.Run(1);
    EXPECT_TRUE(std::ranges::any_of(game.app.scenes.FindAll<Engine::Collider>(), [&](const auto* solid) {
      return (solid->WorldBounds().center - shown).Length() < 0.01f;
    }));
  }
}

TEST(WorkshopsTest, AnOwnBlockIsInSightWhenItIsChosen) {
  Maker maker;
  maker.TapButton("plus");
  maker.TapButton("New");
  maker.WaitFor<BlockCreator>(true);
  maker.Fill(2);
  maker.Save<BlockCreator>("Ruby");
  ToggleStrip& strip = *maker.app.scenes.FindFirst<WorldPage>()->editorPage->strip;
  const auto isSeen = [&] {
    const auto& block = *Engine::RectTransform::Of(strip.Buttons().back()->Object());
    return strip.CurrentSelection() == int(strip.Buttons().size()) - 1 &&
           block.WorldCorners()[2].x <=
               Engine::RectTransform::Of(strip.scrollRect->Object())->WorldCorners()[2].x + 1;
  };
  maker.TakePicture("new-block");
  EXPECT_TRUE(isSeen()) << "when it is new";
  maker.TapButton("Cloud");
  strip.scrollRect->SetHorizontalPosition(1);
  maker.Run(0.5f);
  maker.TapButton("Ruby");
  EXPECT_TRUE(isSeen()) << "when its buttons take their room";
}

TEST(WorkshopsTest, OneLooksThroughWhatWasErasedOfABlock) {
  Maker maker;
  maker.TapButton("plus");
  maker.TapButton("New");
  maker.WaitFor<BlockCreator>(true);
  maker.Fill(2);
  const auto& painter = *maker.app.scenes.FindFirst<GridPainter>();
  painter.paintTools.at(PaintMode::Rect)->SetOn(true);
  painter.eraseToggle->SetOn(true);
  const auto& sheet = *Engine::RectTransform::Of(painter.Object());
  const Vector2 quarter = (sheet.WorldCorners()[2] - sheet.WorldCorners()[0]).XY() / 4;
  Engine::ScriptedInput(maker.app.System<Engine::Input>())
      .Drag(sheet.ScreenCenter() - quarter, sheet.ScreenCenter() + quarter, 0.5f)
      .Finish();
  maker.Run(0.1f);
  maker.TakePicture("hole-painted");
  maker.Save<BlockCreator>("Window");
  maker.Tap(Vector3(2.5f, 0, 2.5f));
  ASSERT_EQ(maker.BlockAt(2, 0, 2), "Window");
  maker.TakePicture("hole");
  const Vector2 middle = maker.OnScreen({2.5f, 1, 2.5f});
  const auto picture = maker.app.System<Engine::Renderer>().Capture();
  EXPECT_GT(picture->GetPixel(int(middle.x), int(middle.y)).g, 80) << "the grass below it";
}

// What one player made, another finds in the libraries.
TEST(WorkshopsTest, AllPlayersFindWhatWasMade) {
  const Engine::TemporaryFolder folder;
  {
    Maker first(folder.path);
    first.TapButton("plus");
    first.TapButton("New");
    first.WaitFor<BlockCreator>(true);
    first.Fill(2);
    first.Save<BlockCreator>("Ruby");
    first.Place("Painting", {2.5f, 0, 0.5f});
    first.TapButton("Painting");
    first.TapButton("Choose a picture");
    first.TapButton("New");
    first.WaitFor<SpriteCreator>(true);
    first.Fill(5);
    first.Save<SpriteCreator>("Flame");
    first.TapButton("close");
    first.Run(0.5f);
    first.TapButton("Done");
    first.Place("My model", {-2.5f, 0, 0.5f});
    first.TapButton("Own model");
    first.TapButton("Build a model");
    first.WaitFor<WorkshopStage>(true);
    first.DragShape("Box", {0, 0.5f, 0});
    first.TapButton("Done");
    first.WaitFor<WorkshopStage>(false);
    EXPECT_EQ(first.Complaints(), "");
  }
  Maker second(folder.path, "", "", "another");
  second.Run(1);
  second.TapButton("plus");
  second.TapButton("Ruby");
  second.Tap(Vector3(2.5f, 0, 2.5f));
  EXPECT_EQ(second.BlockAt(2, 0, 2), "Ruby");
  const Engine::Ref<Instance> painting = &second.Place("Painting", {0.5f, 0, -2.5f});
  second.TapButton("Painting");
  second.TapButton("Choose a picture");
  second.TapButton("Flame");
  second.Run(0.5f);
  const auto& shown = *painting->Object().GetInChildren<Engine::SpriteRenderer>();
  const auto pixel = [&] { return shown.sprite->texture->GetPixel(3, 3); };
  const Engine::Color32 flame = pixel();
  // It is not theirs, but a copy is.
  EXPECT_THROW(second.TapButton("Paint on"), Engine::MissingObjectError);
  second.TapButton("Paint a copy");
  second.WaitFor<SpriteCreator>(true);
  second.Fill(8);
  second.Save<SpriteCreator>("Leaf");
  EXPECT_NE(pixel(), flame);
  second.TapButton("Paint on");
  second.WaitFor<SpriteCreator>(true);
  second.TapButton("back");
  second.WaitFor<SpriteCreator>(false);
  second.TapButton("Choose a picture");
  second.TapButton("Flame");
  second.Run(0.3f);
  EXPECT_EQ(pixel(), flame);
  second.TapButton("close");
  second.Run(0.5f);
  second.TapButton("Done");
  const Engine::Ref<Instance> model = &second.Place("My model", {-2.5f, 0, 0.5f});
  second.TapButton("Own model");
  second.TapButton("Build a model");
  second.WaitFor<WorkshopStage>(true);
  second.TapButton("people");
  second.Run(1);
  second.Tap(Engine::RectTransform::Of(second.app.scenes.FindFirst<ToggleStrip>()->Buttons().at(0)->Object())
                 ->ScreenCenter());
  second.TapButton("Done");
  second.WaitFor<WorkshopStage>(false);
  EXPECT_EQ(second.ShapesOn(*model), 1u);
  EXPECT_EQ(second.Complaints(), "");
}

}  // namespace
}  // namespace Kelbo
