#include <gmock/gmock.h>

#include "Runtime/EntityCollisionHandler.h"
#include "tests/Runtime/PlayGame.h"

namespace Kelbo {
namespace {

class EntityCollisionHandlerTest : public PlayGame, public testing::Test {};

TEST_F(EntityCollisionHandlerTest, KnowsWhoTouchedWhom) {
  using testing::ElementsAre;
  Start();
  Instance *player = &Find("hero"), *one = &Find("coin 1"), *two = &Find("coin 2");
  EntityCollisionHandler contacts;
  const std::pair<Instance*, Instance*> pairs[] = {{player, one}, {two, player},  {player, one},
                                                   {player, two}, {one, nullptr}, {nullptr, one}};
  for (const auto& [instance, other] : pairs) contacts.RecordCollision(instance, other);
  EXPECT_THAT(contacts.GetCollidingInstances(), ElementsAre(one, player, two));
  EXPECT_THAT(contacts.GetCollidingWith(two, {one}), ElementsAre(one, player));
  EXPECT_TRUE(contacts.CollidesWithPlayer(*two));
  EXPECT_FALSE(contacts.CollidesWithPlayer(*one)) << "only the other way round";
  std::vector<Instance*> found;
  EXPECT_TRUE(contacts.FindCollidingInstances(coin->guid, &found));
  EXPECT_THAT(found, ElementsAre(player, player));
  EXPECT_FALSE(contacts.FindCollidingInstances(gate->guid));

  one->Object().Destroy();
  app.RunFrame();
  EXPECT_THAT(contacts.GetCollidingInstances(), ElementsAre(player, two));
  contacts.Clear();
  EXPECT_FALSE(contacts.CollidesWithPlayer(*two));
}

}  // namespace
}  // namespace Kelbo
