/*
 * Runs the services around the document database against real local files and sockets: file
 * storage, short links, push messages, analytics and web requests. The fixture holds one host that
 * is signed in, and further hosts opened on the same folder play other devices. Calls return
 * tasks, which Wait drives to their result and FailureOf to their kind of error. WebServer gives
 * the web tests a real peer on the loopback address with answers fixed beforehand.
 */
#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <sstream>

#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Services/FileStore.h"
#include "Services/Functions.h"
#include "Services/LocalAnalyticsLog.h"
#include "Services/PushTopics.h"
#include "Services/ShareLinks.h"
#include "Services/WebRequests.h"
#include "tests/Services/TestHost.h"

namespace Services {
namespace {

using Kind = ServiceError::Kind;

class ServicesTest : public ServiceTest {
 protected:
  // "ann" is the name of the device; the player on it is signed in anonymously and gets a user
  // name only where a test stores one.
  std::unique_ptr<ServiceHost> host = OpenSignedIn("ann");
};

TEST_F(ServicesTest, FilesAreKeptReplacedAndReadByAddress) {
  FileStore& files = host->files;
  const std::string address = files.Root() + "sprites/s1.png";
  EXPECT_EQ(FailureOf(files.GetUrl(address)), Kind::NotFound);
  Wait(files.Upload(address, {1, 2, 3}, "image/png"));
  // The path without the root means the same file as the full address, so these two bytes replace
  // the three from before.
  Wait(files.Upload("sprites/s1.png", {0, 255}, "image/png"));
  EXPECT_EQ(Wait(files.Download(address)), (Bytes{0, 255}));
  // The limit is in bytes: two are stored and one is allowed.
  EXPECT_EQ(FailureOf(files.Download(address, 1)), Kind::TooLarge);
  EXPECT_EQ(Wait(files.GetMetadata(address)).size, 2);
  WebRequest request;
  request.url = Wait(files.GetUrl(address));
  EXPECT_EQ(Wait(host->web.Send(request)).body, (Bytes{0, 255}));

  auto other = OpenSignedIn("bob");
  EXPECT_EQ(FailureOf(other->files.Upload(address, {9})), Kind::Denied);
  EXPECT_EQ(FailureOf(other->files.Delete(address)), Kind::Denied);
  std::string ann = host->accounts.Current()->id;
  EXPECT_EQ(FailureOf(other->files.Upload("images/user_profiles/" + ann + ".jpg", {9})), Kind::Denied);
  // Bob is refused the thumbnail because the draft "g" belongs to Ann, though the path itself does
  // not name her.
  Wait(host->documents.Set({"drafts", "g"}, Map({{"userId", ann}})));
  EXPECT_EQ(FailureOf(other->files.Upload("thumbnails/entities/g/e.png", {9})), Kind::Denied);
  // Empty, absolute and climbing paths, empty parts, spaces and percent signs are refused as wrong
  // arguments, not as a ServiceError.
  for (std::string path : {"", "/etc/passwd", "../x", "a//b", "a/../b", "a b.png", "a%2f.png"})
    EXPECT_THROW(Wait(files.Upload(path, {1})), Engine::ArgumentError) << path;
  Wait(files.Delete(address));
  EXPECT_EQ(FailureOf(files.Download(address)), Kind::NotFound);
}

TEST_F(ServicesTest, ShortLinksLeadToTheLongOnes) {
  ShareLinkDescription description;
  description.link = "https://kelbo.invalid/g/?gid=g1&uid=u1";
  description.domainPrefix = "https://links.kelbo.invalid";
  std::string url = Wait(host->links.Shorten(description)).url;
  // The same description gives the same short link again instead of using up a new one.
  EXPECT_EQ(Wait(host->links.Shorten(description)).url, url);
  EXPECT_LT(url.size(), description.domainPrefix.size() + 20);
  std::vector<std::string> received;
  host->links.received.Add([&](const std::string& link) { received.push_back(link); });
  // The third link has the end of the real short link under another domain. It must arrive as it
  // was opened, and so must the last one, which is no web address at all.
  for (std::string link :
       {url, description.link, "https://evil.invalid" + url.substr(url.rfind('/')), std::string("x/../.")})
    Wait(host->links.Open(link));
  EXPECT_EQ(received[0], description.link);
  EXPECT_EQ(received[1], description.link);
  EXPECT_TRUE(received[2].starts_with("https://evil"));
  EXPECT_EQ(received.size(), 4u);
}

TEST_F(ServicesTest, AMentionReachesTheOtherDeviceOnceUnderTheSendersOwnName) {
  auto bob = OpenSignedIn("bob");
  std::string bobId = bob->accounts.Current()->id;
  std::string token = Wait(bob->push.GetToken());
  EXPECT_EQ(Wait(bob->push.GetToken()), token);
  Wait(bob->push.Subscribe("gameRelease"));
  Wait(bob->documents.Set({"users", bobId}, Map({{"notificationToken", token}})));
  Wait(host->documents.Set({"users", host->accounts.Current()->id}, Map({{"username", "ann"}})));
  std::vector<Value> received;
  bob->push.received.Add([&](const Value& message) { received.push_back(message); });

  Value call =
      Map({{"userId", bobId}, {"gameId", "g"}, {"gameDescription", nullptr}, {"mentionedBy", "the queen"}});
  Wait(host->functions.Call("notifyMention", call));
  ASSERT_TRUE(RunUntil([&] { return !received.empty(); }));
  // Bob's program starts again with the same device name. A first message delivered twice would
  // show up here as a third entry in received.
  bob = OpenSignedIn("bob");
  bob->push.received.Add([&](const Value& message) { received.push_back(message); });
  Wait(host->functions.Call("notifyMention", call));
  ASSERT_TRUE(RunUntil([&] { return received.size() > 1; }));
  EXPECT_EQ(received.size(), 2u);
  // The name comes from the sender's own user document; the "mentionedBy" text in the call is
  // ignored.
  EXPECT_EQ(received[0].Find("mentionedBy")->AsText(), "ann");
  EXPECT_EQ(FailureOf(host->documents.Get(Query({"devices"}))), Kind::Denied);
}

TEST_F(ServicesTest, OneDeviceTellsEachPlayerOnlyWhatIsForThem) {
  auto device = OpenSignedIn("shared");
  const std::string token = Wait(device->push.GetToken());
  std::vector<std::string> received;
  device->push.received.Add(
      [&](const Value& message) { received.push_back(message.Find("gameId")->AsText()); });
  const auto tell = [&](const std::string& player, const char* game) {
    Wait(host->functions.Call("notifyMention", Map({{"userId", player}, {"gameId", game}})));
  };
  const auto receive = [&](const std::vector<std::string>& games) {
    RunUntil([&] { return received.size() >= games.size(); });
    // The result of RunUntil is not needed, since missing messages make this comparison fail. The
    // exchange also empties the list for the next call.
    EXPECT_EQ(std::exchange(received, {}), games);
  };
  const auto play = [&](const std::string& player) {
    // Both players store the same device token, so the token alone cannot tell for whom a message
    // is.
    Wait(device->documents.Merge({"users", player}, Map({{"notificationToken", token}})));
  };
  const std::string bob = Wait(device->accounts.LinkEmail("bob@kelbo.test", "secret-1")).id;
  play(bob);
  device->accounts.SignOut();
  const std::string guest = Wait(device->accounts.SignInAnonymously()).id;
  play(guest);
  // Bob is signed out at this point. His message must neither reach the guest nor get lost, but
  // wait until he signs in again.
  tell(bob, "for Bob");
  tell(guest, "for the next one");
  receive({"for the next one"});
  Wait(device->accounts.SignIn("bob@kelbo.test", "secret-1"));
  receive({"for Bob"});
}

TEST_F(ServicesTest, TheAnalyticsLogKeepsEventsInOrderAndStaysSmall) {
  std::string path = (folder / "events.log").string();
  {
    LocalAnalyticsLog log(app.scheduler, path, 2000);
    log.LogEvent("too early", {});
    log.SetCollecting(true);
    for (int i = 0; i < 100; ++i) log.LogEvent("game_start", {{"score", i}, {"time", 0.5}});
    log.SetUserProperty("test", "cohort");
  }
  std::string text = Engine::Files::ReadText(path + ".old") + Engine::Files::ReadText(path);
  // The limit of 2000 bytes holds for each of the two files, the current one and the older one.
  EXPECT_LE(text.size(), 4000u);
  std::vector<Value> lines;
  std::istringstream stream(text);
  for (std::string line; std::getline(stream, line);) lines.push_back(Engine::Json::Parse(line));
  ASSERT_GT(lines.size(), 3u);
  EXPECT_EQ(lines.back().Find("userProperty")->AsText(), "test");
  // The last entry is the user property and the ones before it are the newest events without a
  // gap. With 21 entries, the first has score 101 + 0 - 21 = 80 and the twentieth 99.
  for (size_t i = 0; i + 1 < lines.size(); ++i)
    EXPECT_EQ(lines[i].Find("parameters")->Find("score")->AsInt(), int64_t(101 + i - lines.size()));
}

// Answers one request after the other with fixed texts.
class WebServer {
 public:
  explicit WebServer(std::vector<std::string> answers) : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(_socket, reinterpret_cast<sockaddr*>(&address), size);
    // The port in the address is 0, so the system picks a free one, which getsockname then reads
    // back. Listening starts before the thread, so a request that comes at once waits in the
    // queue.
    listen(_socket, 8);
    getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size);
    url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/form";
    _thread = std::thread([this, answers] {
      for (const std::string& answer : answers) {
        int client = accept(_socket, nullptr, nullptr);
        std::string request;
        char buffer[4096];
        do {
          ssize_t count = recv(client, buffer, sizeof buffer, 0);
          if (count <= 0) break;
          // The form may arrive after the headers. A POST that still ends with the blank line has
          // no body yet, so reading goes on; other requests are done after one read.
          request.append(buffer, count);
        } while (request.starts_with("POST") && request.ends_with("\r\n\r\n"));
        // Stored before the answer goes out, so a test that has its answer can look at the
        // request.
        requests.push_back(request);
        // Without MSG_NOSIGNAL, a client that has already hung up would end the whole test program
        // with SIGPIPE.
        send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
        close(client);
      }
    });
  }
  ~WebServer() {
    // The thread ends after its last answer, so a test has to send as many requests as it gave
    // answers, or this waits for ever.
    _thread.join();
    close(_socket);
  }
  std::string url;
  std::vector<std::string> requests;

 private:
  int _socket;
  std::thread _thread;
};

TEST_F(ServicesTest, WebRequestsPostFormsReadJsonAndKeepTheirLimits) {
  const std::string ok = "HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n";
  {
    WebServer server({ok + R"({"country": "DE"})", ok, ok + std::string(100, 'x'),
                      "HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n",
                      "HTTP/1.1 302 Found\r\nLocation: file:///etc/passwd\r\nConnection: close\r\n\r\n"});
    EXPECT_EQ(Wait(host->web.GetJson(server.url)).Find("country")->AsText(), "DE");
    WebRequest post{server.url, {{"entry.1", "a&b=c ä"}, {"entry.2", ""}}};
    Wait(host->web.Send(post));
    EXPECT_TRUE(server.requests[1].ends_with("\r\n\r\nentry.1=a%26b%3Dc%20%C3%A4&entry.2="))
        << server.requests[1];
    // The body has 100 bytes, one more than the 99 allowed here.
    WebRequest small{server.url, {}, 20, 99};
    EXPECT_EQ(FailureOf(host->web.Send(small)), Kind::TooLarge);
    EXPECT_EQ(FailureOf(host->web.Send({server.url})), Kind::NotFound);
    // The last answer redirects to a local file, which must not be followed.
    EXPECT_EQ(FailureOf(host->web.Send({server.url})), Kind::Unavailable);
  }
  EXPECT_EQ(FailureOf(host->web.Send({"file:///etc/passwd"})), Kind::Unavailable);
  EXPECT_EQ(FailureOf(host->web.Send({host->web.Address("feedback")})), Kind::NotConfigured);
  Engine::Files::WriteText((folder / "services.json").string(),
                           R"({"addresses": {"feedback": "https://f"}})");
  // The addresses are read by a newly opened host; the one of the fixture started without them.
  EXPECT_EQ(Open()->web.Address("feedback"), "https://f");
}

TEST_F(ServicesTest, FormsWithoutAnAddressAreKept) {
  // The line break in the first text must be escaped, because forms.log is read back with one form
  // on each line.
  for (const char* text : {"Nice\ngame", "Bye"}) Wait(host->web.SendForm("feedback", {{"entry.1", text}}));
  host->SetOffline(true);
  EXPECT_EQ(FailureOf(host->web.SendForm("feedback", {{"entry.1", "lost"}})), Kind::Unavailable);
  std::istringstream lines(Engine::Files::ReadText((folder / "forms.log").string()));
  std::vector<std::string> texts;
  for (std::string line; std::getline(lines, line);) {
    const Value kept = Engine::Json::Parse(line);
    EXPECT_EQ(*kept.Find("form"), Value("feedback"));
    texts.push_back(kept.Find("fields")->Find("entry.1")->AsText());
  }
  EXPECT_EQ(texts, (std::vector<std::string>{"Nice\ngame", "Bye"}));
}

TEST_F(ServicesTest, AreFoundByTheirInterfaces) {
  Engine::App other;
  ServiceHost& added = ServiceHost::AddTo(other, {folder.string()});
  // The same addresses show that the app hands out the services of the host itself and not copies.
  EXPECT_EQ(&other.System<DocumentStore>(), &added.documents);
  EXPECT_EQ(&other.System<WebRequests>(), &added.web);
}

}  // namespace
}  // namespace Services
