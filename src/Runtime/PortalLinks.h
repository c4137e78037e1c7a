#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Foundation/RuleObject.h"
#include "Storage/WorldData.h"

namespace Kelbo {

class Entity;

// Where a game's portals lead.
class PortalLinks final : public RuleObject {
 public:
  // How far from a portal one comes out.
  static constexpr float stepBeside = 1.5f;

  // Those that a portal entity holds; null where it has none.
  static std::shared_ptr<PortalLinks> Of(const Entity& entity);

  using Link = std::shared_ptr<PortalLinkData>;
  std::vector<Link> links;

  // The first link by which one can enter the portal, and the first from one world
  // to the other; null if there is none.
  Link Get(std::string_view portalGuid) const;
  Link GetByWorlds(std::string_view entryWorldGuid, std::string_view exitWorldGuid) const;
  struct End {
    std::string worldGuid, portalGuid;
  };
  // Where one comes out who enters the portal; empty where that is nowhere.
  End OtherEnd(std::string_view portalGuid) const;
  // All that start or end in the world.
  std::vector<Link> GetByWorld(std::string_view worldGuid) const;
  void Add(Link link) { links.push_back(std::move(link)); }
  void Remove(const Link& link);

  std::shared_ptr<RuleObject> Clone() const override;
};

}  // namespace Kelbo
