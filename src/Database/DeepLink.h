#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Core/Task.h"
#include "Foundation/StatefulObject.h"
#include "Services/ShareLinks.h"

namespace Kelbo {

// Without the "#".
struct ShareHashTagDeepLinkReceived {
  std::string hashtagName;
  std::string userId;
};
struct ShareGameDeepLinkReceived {
  std::string gameGuid;
  std::string userId;
};
struct SharePublicUserProfileDeepLinkReceived {
  std::string userId;
};

// Links to games, hashtags and profiles that players share, and what arrives when
// somebody opens one. The web site is the address "site" of the settings, the
// short links begin with the address "shortLinks".
class DeepLink : public StatefulObject {
 public:
  static std::string GenerateShareGameLink(const std::string& gameId, const std::string& userId);
  static std::string GenerateShareHashTagLink(const std::string& hashtag, const std::string& userId);
  static std::string GenerateSharePublicProfileLink(const std::string& userId);

  static Services::ShareLinkDescription CreateShareGameDynamicLink(const std::string& gameId,
                                                                   const std::string& gameName,
                                                                   const std::string& userId,
                                                                   const std::string& thumbnailUrl);
  // The name begins with its "#".
  static Services::ShareLinkDescription CreateShareHashTagDynamicLink(const std::string& hashtagName,
                                                                      const std::string& userName,
                                                                      const std::string& userId);
  static Services::ShareLinkDescription CreateShareUserPublicProfileDynamicLink(const std::string& userId,
                                                                                const std::string& userName);
  // None, with a line in the log, where the service fails.
  static Engine::Task<std::optional<Services::ShortLink>> GetShortLink(
      Services::ShareLinkDescription description);

  // The sharing user's id is empty where the link has none.
  Engine::Event<const ShareGameDeepLinkReceived&> OnGameDeepLinkReceived;
  Engine::Event<const ShareHashTagDeepLinkReceived&> OnHashTagDeepLinkReceived;
  Engine::Event<const SharePublicUserProfileDeepLinkReceived&> OnPublicUserProfileDeepLinkReceived;
  // Mistyped, or not ours.
  Engine::Event<> OnUnknownLinkReceived;

  // From here on the events are raised for links that open the program.
  void RegisterDeepLinkEventHandler();
  void UnregisterDeepLinkEventHandler();

  // By their keys in lower case; values are taken as they stand.
  static Engine::OrderedMap<std::string, std::string> GetHttpQueryParameters(std::string_view link);

 private:
  void OnDynamicLink(const std::string& link) const;
  // False if it leads nowhere.
  bool Parse(const std::string& link) const;
  bool ParseGameDeepLink(const std::string& link) const;
  bool ParseHashTagDeepLink(const std::string& link) const;
  bool ParseUserPublicProfileDeepLink(const std::string& link) const;
};

}  // namespace Kelbo
