#pragma once

#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"

namespace Services {

// What a shared link leads to and how other programs show it.
struct ShareLinkDescription {
  std::string link;          // the long link, with its query keys
  std::string domainPrefix;  // what the short link begins with
  std::string androidPackage;
  std::string iosBundle;
  std::string fallbackLink;
  std::string title;
  std::string description;
  std::string imageUrl;
};

struct ShortLink {
  std::string url;
  std::vector<std::string> warnings;
};

class ShareLinks {
 public:
  virtual ~ShareLinks() = default;
  virtual Engine::Task<ShortLink> Shorten(ShareLinkDescription description) = 0;
  // To be called with the link that the program was opened with, short or long.
  virtual Engine::Task<> Open(std::string link) = 0;

  // Gives the long link.
  Engine::Event<const std::string&> received;
};

}  // namespace Services
