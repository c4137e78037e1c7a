/*
 * Runs the rule words about instances, properties, lists, contacts, rays and views by name and
 * compares what they return. WordRunner takes a word with its operands and gives back a value or
 * nothing; AsText turns nothing into "failed", while Ask throws. TypeOf asks the same words for
 * the type they would return, without running them. The hero stands at x = 1, the gate at 2 and
 * the coins at 3 and 4, and the expected numbers follow from that.
 */
#include "Engine/Rendering/MeshRenderer.h"
#include "Runtime/InstanceTransform.h"
#include "Runtime/LayerData.h"
#include "Runtime/UIContainer.h"
#include "Runtime/WorldRay.h"
#include "Tables/ColorLibrary.h"
#include "tests/Behaviours/BodiesGame.h"
#include "tests/Vocabulary/WordRunner.h"

namespace Kelbo {
namespace {

using Engine::Vector3;
using testing::ElementsAre;
using Operands = WordRunner::Operands;

class InstanceWordsTest : public BodiesGame {
 protected:
  void SetUp() override {
    Start();
    this->hero = &Find("hero");
    first = &Find("coin 1");
    second = &Find("coin 2");
  }
  // For words that have to succeed: a failure ends the test with the word's name.
  RuleValue Ask(const std::string& word, Operands operands) {
    auto result = words.Run(word, std::move(operands), Controller().GetGame());
    if (!result) throw Engine::Error(word + " failed");
    return *result;
  }
  // For comparing by text, also where a failure is the expected result.
  std::string AsText(const std::string& word, Operands operands) {
    const auto result = words.Run(word, std::move(operands), Controller().GetGame());
    return result ? result->ToText() : "failed";
  }
  // An answer that names no instance becomes nullptr, which is not the same as a failed word.
  Instance* Pick(const std::string& word, Operands operands) {
    return Ask(word, std::move(operands)).GetValue<Engine::Ref<Instance>>().Get();
  }
  // Creates a token of the word and lets the definition work out its type from the operand types
  // alone.
  RuleType TypeOf(const std::string& word, std::vector<RuleType> input) {
    const auto entry = app.assets.Get<TokenDefinition>(word);
    return entry->EvaluateType(*entry->CreateToken(), input);
  }
  // Lists are shared, so a word that changes its operand changes the test's list, too.
  static std::shared_ptr<InstanceList> List(std::vector<Engine::Ref<Instance>> items) {
    return std::make_shared<InstanceList>(std::move(items));
  }

  // This hero hides the entity of the same name in the base class. In these tests hero is the
  // instance, while coin is still the entity.
  Engine::Ref<Instance> hero, first, second;
  WordRunner words{app};
};

TEST_F(InstanceWordsTest, WhereAnInstanceIs) {
  hero->SetRotation({10, -90, 30});
  hero->SetSize(2);
  const struct {
    std::string word, result;
  } cases[] = {{"GetPositionFunction", "(1.00, 0.00, 0.00)"},
               {"GetRotationFunction", "270"},
               {"GetRotationVectorFunction", "(10.00, 270.00, 30.00)"},
               {"GetScaleFunction", "2"},
               {"GetInstanceGuidFunctionDefinition", "hero"},
               {"GetEnabledFunction", "True"},
               {"IsInStateFunction.Started", "True"},
               {"IsInStateFunction.Destroyed", "False"},
               {"IsInStatesFunction", "True"}};
  for (const auto& each : cases) EXPECT_EQ(AsText(each.word, {hero}), each.result) << each.word;
  first->SetRotation({0, 90, 0});
  EXPECT_EQ(AsText("GetForwardFunction", {first}), "(1.00, 0.00, 0.00)");
  // Turned by 90 degrees, the coin's forward axis points along x, so two steps ahead of 3 is 5.
  EXPECT_EQ(AsText("GetLocalToWorldPositionFunctionDefinition", {first, Vector3(0, 0, 2)}),
            "(5.00, 0.00, 0.00)");
  // Without anything to draw, the centre is the position. With a picture it is the picture's
  // centre, wherever the instance itself stands.
  EXPECT_EQ(AsText("GetCenterFunction", {first}), "(3.00, 0.00, 0.00)");
  auto& picture = first->Object().AddChild("Picture");
  picture.transform.SetPosition({7, 0, 0});
  picture.AddComponent<Engine::MeshRenderer>().mesh = Engine::Mesh::Box();
  EXPECT_EQ(AsText("GetCenterFunction", {first}), "(7.00, 0.00, 0.00)");
  // Of all its parts together.
  auto& other = first->Object().AddChild("Other part");
  other.transform.SetPosition({9, 0, 0});
  other.AddComponent<Engine::MeshRenderer>().mesh = Engine::Mesh::Box();
  // The boxes around 7 and 9 span 6.5 to 9.5 together, with the middle at 8.
  EXPECT_EQ(AsText("GetCenterFunction", {first}), "(8.00, 0.00, 0.00)");
}

TEST_F(InstanceWordsTest, DestroyedInstancesAreValidUntilTheFrameEnds) {
  // The order counts from 0 among the instances of the same entity: coin 2 comes after coin 1, and
  // moves up once that is gone.
  EXPECT_EQ(AsText("GetEntityOrderFunction", {Engine::Ref<Game>(&Controller().GetGame()), second}), "1");
  GetStage().Destroy(*first);
  EXPECT_EQ(AsText("InstanceIsValidFunction", {first}), "True");
  EXPECT_EQ(AsText("IsInStateFunction.Destroyed", {first}), "True");
  // Kept over the end of the frame, to see that a value made earlier notices the destruction.
  const RuleValue held = first;
  app.RunFrame();
  EXPECT_EQ(AsText("InstanceIsValidFunction", {held}), "False");
  EXPECT_EQ(AsText("GetPositionFunction", {held}), "failed");
  EXPECT_EQ(AsText("GetEntityOrderFunction", {Engine::Ref<Game>(&Controller().GetGame()), second}), "0");
}

TEST_F(InstanceWordsTest, PropertiesOfAnyKind) {
  const RuleValue touch = collisions, teleport = app.assets.Get<PropertyTeleport>();
  EXPECT_EQ(AsText("HasAnyPropertyFunctionDefinition", {hero, touch}), "True");
  EXPECT_EQ(AsText("HasAnyPropertyFunctionDefinition", {hero, teleport}), "False");
  EXPECT_EQ(Ask("GetAnyPropertyFunctionDefinition", {hero, touch})
                .GetValue<Engine::Ref<InstanceCollisions>>()
                .Get(),
            &Touched("hero"));
  // A property that is not there gives an absent value and not a failure, or Ask would throw.
  EXPECT_TRUE(Ask("GetAnyPropertyFunctionDefinition", {hero, teleport}).IsAbsent());
  const RuleType kind = RuleType::PropertyType(*collisions), instance = RuleType::InstanceType(coin.get());
  // The result has the type of the property that was asked for, so the words for that property
  // accept it.
  EXPECT_EQ(TypeOf("GetAnyPropertyFunctionDefinition", {instance, kind}), kind);
  // The first operand has to be an instance. A property in its place is a type error.
  EXPECT_EQ(TypeOf("GetAnyPropertyFunctionDefinition", {kind, kind}), RuleType::Error);
  EXPECT_EQ(TypeOf("HasAnyPropertyFunctionDefinition", {instance, kind}), RuleType::Bool);
  EXPECT_EQ(TypeOf("HasAnyPropertyFunctionDefinition", {instance, RuleType::Number}), RuleType::Error);
  // Its component is what the words about contacts take.
  EXPECT_EQ(TypeOf("HasCollidedFunction", {kind}), RuleType::Bool);
}

TEST_F(InstanceWordsTest, ListsOfInstances) {
  const auto all = List({hero, first, second});
  // 3.5 is equally far from both coins, so the one that comes first in the list is chosen.
  EXPECT_EQ(Pick("GetNearestInstanceFunction", {all, Vector3(3.5f, 0, 0)}), first.Get()) << "the earlier one";
  EXPECT_EQ(Pick("GetFurthestInstanceFunction", {all, Vector3()}), second.Get());
  // The hero is at that very point. A distance of 0 does not count as far, so there is no
  // furthest.
  EXPECT_EQ(Pick("GetFurthestInstanceFunction", {List({hero}), Vector3(1, 0, 0)}), nullptr);
  EXPECT_EQ(Pick("GetRandomInstanceFunction", {List({})}), nullptr);
  EXPECT_EQ(Pick("GetRandomInstanceFunction", {List({first})}), first.Get());
  // Positions count from 0 and 1.5 is rounded to 2, which is the last of the three. Position 3
  // lies past the end and fails.
  EXPECT_EQ(Pick("GetInstanceFromListFunction", {all, 1.5}), second.Get());
  EXPECT_EQ(AsText("GetInstanceFromListFunction", {all, 3}), "failed");
  EXPECT_EQ(AsText("GetNearestInstanceFunction", {List({nullptr}), Vector3()}), "failed");

  first->SetInstanceEnabled(false);
  // The empty entry is dropped along with the disabled coin, whereas the nearest word above fails
  // on such an entry.
  const auto enabled = Ask("FilterListByEnabledFunction", {List({nullptr, hero, first}), true});
  EXPECT_THAT(enabled.GetValue<std::shared_ptr<InstanceList>>()->items, ElementsAre(hero));
  const auto rest = Ask("ExcludeInstanceFunction", {all, first}).GetValue<std::shared_ptr<InstanceList>>();
  // Compares pointers: the word removes from the list it was given and returns that same list.
  EXPECT_EQ(rest, all);
  EXPECT_THAT(all->items, ElementsAre(hero, second));

  const RuleType coins = RuleType::ListInstanceType(coin.get()), place = RuleType::Make<Vector3>();
  // The kind of the list's items carries over to the result, and a list without a kind gives an
  // instance without one.
  EXPECT_EQ(TypeOf("GetNearestInstanceFunction", {coins, place}), RuleType::InstanceType(coin.get()));
  EXPECT_EQ(TypeOf("ExcludeInstanceFunction", {coins, RuleType::Make<Instance>()}), coins);
  EXPECT_EQ(TypeOf("GetNearestInstanceFunction", {RuleType::Make<InstanceList>(), place}),
            RuleType::Make<Instance>());
}

TEST_F(InstanceWordsTest, Contacts) {
  std::string answers;
  Instance* touched = nullptr;
  // Contacts have to be asked during an update, so the words run there and the answers are
  // compared after the frame.
  behaviours.onUpdate["Hero"] = [&](Instance&, Game&) {
    const RuleValue own = Engine::Ref<InstanceCollisions>(&Touched("hero")), kind = coin;
    // Four answers in a row: anything begun, a coin begun, a coin still touching, a coin that
    // left.
    answers = AsText("HasCollidedFunction", {own}) + AsText("HasCollidedWithFunction", {own, kind}) +
              AsText("IsCollidingWithFunction", {own, kind}) +
              AsText("HasStoppedCollidingWithFunction", {own, kind});
    touched = Pick("GetCollidedFunction", {own, kind});
  };
  Move(*second, 1.5f);
  Frame();
  EXPECT_EQ(answers, "TrueTrueFalseFalse");
  EXPECT_EQ(touched, second.Get());
  Frame();
  EXPECT_EQ(answers, "FalseFalseTrueFalse");
  Move(*second, 30);
  Frame();
  EXPECT_EQ(answers, "FalseFalseFalseTrue");
  EXPECT_EQ(
      TypeOf("GetCollidedFunction", {RuleType::PropertyType(*collisions), RuleType::EntityType(coin.get())}),
      RuleType::InstanceType(coin.get()));
}

TEST_F(InstanceWordsTest, Rays) {
  const RuleValue run = Engine::Ref<Game>(&Controller().GetGame());
  const RuleValue ray = Ask("CreateRayFunction", {run, Vector3(0, 5, 0), Vector3(0, -5, 0)});
  EXPECT_EQ(AsText("GetRayPlaneIntersectionFunction", {ray, 2}), "(0.00, 2.00, 0.00)");
  // The ray ends at y = -5 before it reaches the plane at -6, so its end is returned.
  EXPECT_EQ(AsText("GetRayPlaneIntersectionFunction", {ray, -6}), "(0.00, -5.00, 0.00)");
  EXPECT_EQ(AsText("GetRayEndFunction", {ray}), "(0.00, -5.00, 0.00)");
  // Both words change the ray they are given and return it. That allows nesting, and the checks
  // below can read the first ray.
  Ask("SetRayWidthFunction",
      {Ask("SetRayColorFunction", {ray, std::make_shared<ColorData>(Engine::Color::Red)}), 2});
  EXPECT_EQ(ray.GetValue<std::shared_ptr<WorldRay>>()->width, 2);
  EXPECT_EQ(ray.GetValue<std::shared_ptr<WorldRay>>()->color, Engine::Color::Red);
  EXPECT_EQ(AsText("SetRayWidthFunction", {Engine::Ref<Instance>(), 2}), "failed");

  // Through the hero, the gate, and both coins, up to the ground.
  Engine::SceneObject& wall = app.scenes.Active().Create("Wall");
  wall.transform.SetPosition({10, 0, 0});
  wall.SetLayer(LayerData::Terrain);
  wall.AddComponent<Engine::BoxCollider>();
  const RuleValue along = Ask("CreateRayFunction", {run, Vector3(-5, 0, 0), Vector3(20, 0, 0)});
  const RuleValue hit = Ask("GetRayHitInstanceResultFunction", {along});
  EXPECT_EQ(AsText("RayHitFunction", {hit}), "True");
  // The ray meets the hero's surface 0.45 before its centre at x = 1.
  EXPECT_EQ(AsText("RayGetHitLocationFunction", {hit}), "(0.55, 0.00, 0.00)");
  EXPECT_EQ(Pick("RayGetInstanceFunction", {hit}), hero.Get());
  const RuleValue ground = Ask("GetRayHitTerrainResultFunction", {along});
  // The wall is one wide and stands at 10, so its near side is at 9.5. The bodies on the way do
  // not stop a search for terrain.
  EXPECT_EQ(AsText("RayGetHitLocationFunction", {ground}), "(9.50, 0.00, 0.00)");
  EXPECT_EQ(Pick("RayGetInstanceFunction", {ground}), hero.Get());

  const RuleValue hits = Ask("GetRayHitAllInstancesFunction", {along});
  EXPECT_EQ(AsText("GetListSizeFunctionDefinition", {hits}), "4");
  // The hits follow the ray: hero, gate, coin 1, coin 2. Position 1 is therefore the gate, and the
  // wall is not among them.
  EXPECT_EQ(Pick("RayGetInstanceFunction", {Ask("GetListItemFunctionDefinition", {hits, 1})}),
            &Find("gate in"));
  const RuleType list = TypeOf("GetRayHitAllInstancesFunction", {RuleType::Make<WorldRay>()});
  EXPECT_EQ(
      TypeOf("RayGetInstanceFunction", {TypeOf("GetListItemFunctionDefinition", {list, RuleType::Number})}),
      RuleType::Make<Instance>());

  // Sets the tag on coin 1 alone, not on its entity, so coin 2 remains without it.
  first->GetProperty<InstancePropertyTags>()->SetParameter(
      app.assets.Get<PropertyTags>()->ParameterTypes().front()->guid, Tags::Parse("gold"));
  const RuleValue gold = Tags::Parse("gold");
  EXPECT_EQ(AsText("GetListSizeFunctionDefinition", {Ask("GetRayHitTaggedInstancesFunction", {along, gold})}),
            "1");
  EXPECT_EQ(Pick("RayGetInstanceFunction", {Ask("GetRayHitTaggedInstanceResultFunction", {along, gold})}),
            first.Get());
}

TEST_F(InstanceWordsTest, Screens) {
  UIContainer& container = *GetStage().uiContainer;
  const RuleValue view = container.views[2];
  EXPECT_EQ(AsText("IsViewEnabledFunction", {view}), "False");
  // Returns the view it was given, so that the words for views can be nested as below.
  EXPECT_EQ(Ask("SetViewEnabledFunction", {view, true}), view);
  EXPECT_EQ(AsText("IsViewEnabledFunction", {view}), "True");
  // Enabling one view leaves another enabled.
  EXPECT_TRUE(container.IsViewEnabled(0));
  Ask("SetViewScaleFunction", {Ask("SetViewAlphaFunction", {view, 0.5}), Vector3(2, 2, 1)});
  EXPECT_EQ(AsText("GetViewAlphaFunction", {view}), "0.5");
  EXPECT_EQ(AsText("GetViewScaleFunction", {view}), "(2.00, 2.00, 1.00)");
}

}  // namespace
}  // namespace Kelbo
