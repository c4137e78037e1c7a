/*
 * Builds the web addresses that players share for games, hashtags and profiles, has them
 * shortened, and turns an opened address back into an event. Going out, a Generate function writes
 * path and query, a Create function adds title and text, and GetShortLink sends the result to the
 * share service. Coming in, a received link passes through OnDynamicLink and Parse to the parser
 * for its path letter, which reads the query through Parameters and raises its event. Path letters
 * and query keys are written in one half and read in the other, so both halves have to change
 * together. Links arrive only between registering and unregistering.
 */
#include "Database/DeepLink.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Services/StorePath.h"
#include "Services/WebRequests.h"

namespace Kelbo {

using Engine::App;
using Engine::Log;
using Services::ShareLinkDescription;

namespace {

constexpr const char* appIdentifier = "example.kelbo";

// Asks for the setting on each call and keeps nothing, so the answer follows the settings; an
// empty address gives the fallback.
std::string AddressOr(std::string_view setting, const char* fallback) {
  std::string address = App::Current().System<Services::WebRequests>().Address(setting);
  return address.empty() ? fallback : address;
}
std::string KelboSiteLink() { return AddressOr("site", "https://kelbo.example"); }
std::string DeepLinkURIPrefix() { return AddressOr("shortLinks", "https://go.kelbo.example"); }

// The fields are filled by position, so their order here must follow that of ShareLinkDescription.
// The app identifier goes in twice, and without an image the last field is empty.
ShareLinkDescription MakeDescription(std::string link, std::string title, std::string description,
                                     std::string imageUrl = "") {
  return {std::move(link), DeepLinkURIPrefix(), appIdentifier,          appIdentifier,
          KelboSiteLink(), std::move(title),    std::move(description), std::move(imageUrl)};
}

// A link is typed by anybody, and its ids become parts of document paths.
void CheckId(const std::string& id) { Services::StorePath{"users", id}; }

// Made from a kind and a link; the values are then parsed from that link. Members are initialised
// in the order they are declared, so link must stay before values. It keeps a reference, so the
// link has to outlive it.
struct Parameters {
  // What the link is called in the log.
  std::string kind;
  const std::string& link;
  Engine::OrderedMap<std::string, std::string> values = DeepLink::GetHttpQueryParameters(link);

  std::string Missing(const std::string& key) const {
    return "[DeepLink] " + kind + " deep link parameters " + link + " does not contain " + key + " parameter";
  }
  // Null, with an error in the log, if the key is missing. A key with nothing after its "=" counts
  // as found and gives an empty text. The pointer leads into values and ends with this object.
  const std::string* Required(const std::string& key) const {
    const std::string* value = values.Find(key);
    if (!value) Log::Error(Missing(key));
    return value;
  }
  // Optional, unlike what Required reads: a missing or empty id costs a warning and the link still
  // works. An id that CheckId refuses throws instead, and then the whole link is dropped.
  std::string SharingUser() const {
    const std::string* id = values.Find("uid");
    // The app itself makes links without one while nobody is signed in.
    if (!id || id->empty()) {
      Log::Warning(Missing("uid"));
      return "";
    }
    CheckId(*id);
    return *id;
  }
};

}  // namespace

// Game "a1" shared by user "b2" gives the site followed by /g/?gid=a1&uid=b2. Parse looks for the
// "/g", ParseGameDeepLink for "gid", and SharingUser for "uid".
std::string DeepLink::GenerateShareGameLink(const std::string& gameId, const std::string& userId) {
  return KelboSiteLink() + "/g/?gid=" + gameId + "&uid=" + userId;
}

// The hashtag has to come without its "#", because GetHttpQueryParameters ends a value there and
// would read back an empty name.
std::string DeepLink::GenerateShareHashTagLink(const std::string& hashtag, const std::string& userId) {
  return KelboSiteLink() + "/h/?ht=" + hashtag + "&uid=" + userId;
}

std::string DeepLink::GenerateSharePublicProfileLink(const std::string& userId) {
  return KelboSiteLink() + "/u/?uid=" + userId;
}

ShareLinkDescription DeepLink::CreateShareGameDynamicLink(const std::string& gameId,
                                                          const std::string& gameName,
                                                          const std::string& userId,
                                                          const std::string& thumbnailUrl) {
  return MakeDescription(GenerateShareGameLink(gameId, userId), gameName, "Play on Kelbo", thumbnailUrl);
}

ShareLinkDescription DeepLink::CreateShareHashTagDynamicLink(const std::string& hashtagName,
                                                             const std::string& userName,
                                                             const std::string& userId) {
  // Cuts off the "#" for the link, so "#fun" becomes ht=fun, while the title keeps it. An empty
  // name starts at 0, since substr(1) of an empty text would throw.
  return MakeDescription(GenerateShareHashTagLink(hashtagName.substr(hashtagName.empty() ? 0 : 1), userId),
                         "Kelbo: " + hashtagName,
                         "Your friend " + userName + " shared this hashtag with you");
}

ShareLinkDescription DeepLink::CreateShareUserPublicProfileDynamicLink(const std::string& userId,
                                                                       const std::string& userName) {
  return MakeDescription(GenerateSharePublicProfileLink(userId), "Kelbo User: " + userName,
                         "Check out @" + userName + " on Kelbo");
}

// Takes the description by value, so that it lives as long as the coroutine. Cancellation and
// standard exceptions both end in the log and as nullopt, so a caller tests the result instead of
// catching them. Warnings of the service do not stop the link from being returned.
Engine::Task<std::optional<Services::ShortLink>> DeepLink::GetShortLink(ShareLinkDescription description) {
  try {
    auto shortening = App::Current().System<Services::ShareLinks>().Shorten(std::move(description));
    Services::ShortLink link = co_await shortening;
    for (const std::string& warning : link.warnings) Log::Warning("[DeepLink] Warning " + warning);
    co_return link;
  } catch (const Engine::CancelledError&) {
    Log::Error("GetShortLinkAsync was canceled.");
  } catch (const std::exception& error) {
    Log::Error("GetShortLinkAsync encountered an error: " + std::string(error.what()));
  }
  co_return std::nullopt;
}

void DeepLink::RegisterDeepLinkEventHandler() {
  // Removing first means that registering twice does not deliver each link twice.
  UnregisterDeepLinkEventHandler();
  App::Current().System<Services::ShareLinks>().received.Add(
      *this, [this](const std::string& link) { OnDynamicLink(link); });
}

void DeepLink::UnregisterDeepLinkEventHandler() {
  App::Current().System<Services::ShareLinks>().received.Remove(*this);
}

void DeepLink::OnDynamicLink(const std::string& link) const {
  bool isKnown = false;
  // CheckId can report a bad id only by throwing. Such a link leaves isKnown false and ends in the
  // same event as one that Parse does not recognize.
  try {
    isKnown = Parse(link);
  } catch (...) {
    Log::CurrentException(this);
  }
  if (!isKnown) OnUnknownLinkReceived();
}

// The first letter after the site's slash decides, and the three letters differ, so the order of
// the tests does not matter.
bool DeepLink::Parse(const std::string& link) const {
  const std::string site = KelboSiteLink();
  if (link.starts_with(site + "/h")) return ParseHashTagDeepLink(link);
  if (link.starts_with(site + "/g")) return ParseGameDeepLink(link);
  if (link.starts_with(site + "/u")) return ParseUserPublicProfileDeepLink(link);
  Log::Warning("[DeepLink] Deep link URL " + link + " is not recognized");
  return false;
}

bool DeepLink::ParseGameDeepLink(const std::string& link) const {
  const Parameters parameters{"GameShare", link};
  const std::string* game = parameters.Required("gid");
  if (!game) return false;
  CheckId(*game);
  // SharingUser runs while the event's argument is being built, so a bad sharing id throws before
  // a listener hears of the game.
  OnGameDeepLinkReceived({*game, parameters.SharingUser()});
  return true;
}

bool DeepLink::ParseHashTagDeepLink(const std::string& link) const {
  const Parameters parameters{"HashTagShare", link};
  const std::string* hashtag = parameters.Required("ht");
  if (hashtag) OnHashTagDeepLinkReceived({*hashtag, parameters.SharingUser()});
  // The pointer turns into true where "ht" was found.
  return hashtag;
}

bool DeepLink::ParseUserPublicProfileDeepLink(const std::string& link) const {
  const Parameters parameters{"Public user profile", link};
  // Here "uid" is the profile to show and not the one who shared it, so it is required.
  const std::string* user = parameters.Required("uid");
  if (!user) return false;
  CheckId(*user);
  OnPublicUserProfileDeepLinkReceived({*user});
  return true;
}

// Walks from one "?" or "&" to the next. In "?GID=a1&uid=b2#x" the first key runs from 1 to the
// "=" at 4 and its value ends at the "&" at 7, giving gid=a1. The search goes on from 7 and gives
// uid=b2, which ends at the "#" at 14. No separator follows, so find_first_of returns npos and the
// loop ends.
Engine::OrderedMap<std::string, std::string> DeepLink::GetHttpQueryParameters(std::string_view link) {
  Engine::OrderedMap<std::string, std::string> parameters;
  for (size_t i = link.find_first_of("?&"); i < link.size(); i = link.find_first_of("?&", i)) {
    size_t equals = link.find_first_of("&=", ++i);
    // Skips a piece without "=" or without a key. As i already stands behind the separator, the
    // next search moves on: "?a&b=1" gives b alone.
    if (equals >= link.size() || link[equals] != '=' || equals == i) continue;
    // A second "=" ends the value too, so "x=1=2" gives 1. The min turns npos into the link's
    // length for a value that runs to the end.
    size_t end = std::min(link.find_first_of("&=#", equals + 1), link.size());
    std::string key(link.substr(i, equals - i));
    for (char& letter : key)
      if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    parameters.Set(std::move(key), std::string(link.substr(equals + 1, end - equals - 1)));
    i = end;
  }
  return parameters;
}

}  // namespace Kelbo
