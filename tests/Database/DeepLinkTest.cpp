/*
 * Sends links through the services' link handling and checks which event DeepLink raises for them,
 * and with what. The fixture's handlers turn each event into a line of text in one list, so a test
 * can compare kind, content and order at once. Links come from DeepLink's own builders in one test
 * and are written by hand in another. The query parser is tested by itself, without an app.
 */
#include <gmock/gmock.h>

#include "Database/DeepLink.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Log.h"
#include "tests/Services/TestHost.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;

class DeepLinkTest : public Services::ServiceTest {
 protected:
  // The three handlers are added before the link handler is registered, so no link can arrive
  // while nobody listens.
  DeepLinkTest() {
    links->OnGameDeepLinkReceived.Add(
        [this](const auto& game) { opened.push_back("game " + game.gameGuid + " by " + game.userId); });
    links->OnHashTagDeepLinkReceived.Add(
        [this](const auto& tag) { opened.push_back("hashtag " + tag.hashtagName + " by " + tag.userId); });
    links->OnPublicUserProfileDeepLinkReceived.Add(
        [this](const auto& profile) { opened.push_back("profile " + profile.userId); });
    links->RegisterDeepLinkEventHandler();
  }
  void Open(const std::string& link) { Wait(host.links.Open(link)); }

  // Members are initialized in this order, so the services are part of the app before DeepLink is
  // taken from it.
  Services::ServiceHost& host = Services::ServiceHost::AddTo(app, {folder.string()});
  std::shared_ptr<DeepLink> links = app.assets.Get<DeepLink>();
  std::vector<std::string> opened;
};

TEST_F(DeepLinkTest, SharedLinksOpenWhatTheyWereMadeFrom) {
  Wait(host.accounts.SignInAnonymously());
  links->RegisterDeepLinkEventHandler();  // a second time changes nothing
  const Services::ShareLinkDescription shared[] = {
      DeepLink::CreateShareGameDynamicLink("g1", "Boats", "u1", "https://files/b.png"),
      DeepLink::CreateShareHashTagDynamicLink("#fun", "Ann", "u1"),
      DeepLink::CreateShareUserPublicProfileDynamicLink("u1", "Ann"),
  };
  for (const auto& description : shared) {
    auto link = Wait(DeepLink::GetShortLink(description));
    ASSERT_TRUE(link);
    Open(link->url);
  }
  // The leading # of "#fun" is dropped on the way through the link, while the title checked below
  // keeps it.
  EXPECT_THAT(opened, ElementsAre("game g1 by u1", "hashtag fun by u1", "profile u1"));

  EXPECT_TRUE(shared[0].link.ends_with("/g/?gid=g1&uid=u1")) << shared[0].link;
  EXPECT_EQ(shared[1].title, "Kelbo: #fun");
  EXPECT_EQ(shared[1].description, "Your friend Ann shared this hashtag with you");
  EXPECT_EQ(shared[2].description, "Check out @Ann on Kelbo");
}

TEST_F(DeepLinkTest, LinksThatSomebodyTypedAreChecked) {
  const std::string site = "https://kelbo.example";
  std::vector<std::string> log;
  auto listening = Engine::Log::Listen([&](const Engine::LogLine& line) { log.push_back(line.text); });
  // A parameter's name may be in capitals and the part from # on is ignored. The missing uid is
  // logged, yet the game opens with an empty user.
  Open(site + "/g/?GID=g1#part");
  // An id that looks like a path is refused and logged, and no game opens.
  Open(site + "/g/?gid=../users&uid=u1");
  Open(site + "/g/?uid=u1");
  Open(site + "/news");
  EXPECT_THAT(opened, ElementsAre("game g1 by "));
  using testing::HasSubstr;
  EXPECT_THAT(log, ElementsAre(HasSubstr("does not contain uid parameter"), HasSubstr("../users"),
                               "[DeepLink] GameShare deep link parameters " + site +
                                   "/g/?uid=u1 does not contain gid parameter",
                               "[DeepLink] Deep link URL " + site + "/news is not recognized"));
  links->UnregisterDeepLinkEventHandler();
  // This link would open a game if the handler were still registered, so the count stays at 1.
  Open(site + "/g/?gid=g2&uid=u1");
  EXPECT_EQ(opened.size(), 1u);
}

TEST_F(DeepLinkTest, WithoutAConnectionThereIsNoShortLink) {
  host.SetOffline(true);
  EXPECT_FALSE(Wait(DeepLink::GetShortLink(DeepLink::CreateShareGameDynamicLink("g", "", "u", ""))));
}

TEST(DeepLinkQueryTest, ParametersAreReadAsTheyStand) {
  using Map = Engine::OrderedMap<std::string, std::string>;
  // Names are lowered and the last value wins, so a=1&A=2 gives a=2. A # hides text up to the next
  // &, values aren't decoded, a part without = or without a name is dropped, and 4=5 is cut to 4.
  const std::pair<const char*, Map> cases[] = {
      {"https://a/b", {}},
      {"?a=1&b=2", {{"a", "1"}, {"b", "2"}}},
      {"?a=1&A=2", {{"a", "2"}}},
      {"?a=x#b&c=%20", {{"a", "x"}, {"c", "%20"}}},
      {"?a&b=&=3&c=4=5", {{"b", ""}, {"c", "4"}}},
      {"?", {}},
  };
  for (const auto& [link, expected] : cases)
    EXPECT_EQ(DeepLink::GetHttpQueryParameters(link), expected) << link;
}

}  // namespace
}  // namespace Kelbo
