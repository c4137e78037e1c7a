/*
 * Stores link descriptions under "links" by a short code and finds them again. Shorten derives the
 * code from the description itself, so no counter or random number is needed. Open turns a short
 * link back into the long one and raises `received` with it; a link that it does not know is
 * raised unchanged.
 */
#include "Services/LocalShareLinks.h"

#include "Engine/Core/Json.h"
#include "Services/LocalDocumentStore.h"
#include "Services/SecretFile.h"

namespace Services {

namespace {

constexpr size_t codeLength = 12;
constexpr size_t maxBytes = 8192;
const Caller server{"", true};

bool IsWebAddress(const std::string& link) {
  return link.starts_with("https://") || link.starts_with("http://");
}

}  // namespace

Engine::Task<ShortLink> LocalShareLinks::Shorten(ShareLinkDescription description) {
  return _documents.Serve([description = std::move(description)](DocumentDatabase& database, const Caller&) {
    if (!IsWebAddress(description.link) || !IsWebAddress(description.domainPrefix))
      throw Engine::ArgumentError("A shared link must be a web address.");
    Value data;
    // Every field set up to the digest takes part in the code. Adding one here changes the links
    // of all descriptions made afterwards.
    data["link"] = description.link;
    data["androidPackage"] = description.androidPackage;
    data["iosBundle"] = description.iosBundle;
    data["fallbackLink"] = description.fallbackLink;
    data["title"] = description.title;
    data["description"] = description.description;
    data["imageUrl"] = description.imageUrl;
    // The same description always gets the same link.
    std::string code =
        DigestOf(description.domainPrefix + "\n" + Engine::Json::Write(data)).substr(0, codeLength);
    std::string url = description.domainPrefix + "/" + code;
    // Added only after the digest, since the address contains the code. It counts towards the size
    // limit, and Open compares against it.
    data["url"] = url;
    if (!data.FitsIn(maxBytes))
      throw ServiceError(ServiceError::Kind::TooLarge, "The shared link is too long.");
    database.Apply({{WriteBatch::Kind::Set, {"links", code}, data}}, server);
    return ShortLink{url, {}};
  });
}

Engine::Task<> LocalShareLinks::Open(std::string link) {
  auto finding = _documents.Serve([link](DocumentDatabase& database, const Caller&) {
    // Takes what follows the last slash. Without a slash, rfind gives npos and npos + 1 is 0, so
    // the whole text is taken.
    std::string code = link.substr(link.rfind('/') + 1);
    if (code.size() != codeLength) return link;
    DocumentSnapshot found = database.Get({"links", code}, server).document;
    // The whole address must match, not just the code: another site's link may happen to end in
    // the same 12 characters.
    return found.Exists() && found.Data().AsMap().At("url") == Value(link) ? found.Find("link")->AsText()
                                                                           : link;
  });
  std::string longLink = co_await finding;
  received.Raise(longLink);
}

}  // namespace Services
