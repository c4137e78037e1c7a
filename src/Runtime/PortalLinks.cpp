#include "Runtime/PortalLinks.h"

#include <algorithm>

#include "Foundation/Collections.h"
#include "Runtime/Entity.h"
#include "Runtime/ParameterKinds.h"

namespace Kelbo {

std::shared_ptr<PortalLinks> PortalLinks::Of(const Entity& entity) {
  for (const auto& state : entity.Properties())
    for (const auto& value : state->ParametersValues())
      if (dynamic_cast<PortalLinksParameterType*>(value->Type().get()))
        return value->Get<std::shared_ptr<PortalLinks>>();
  return nullptr;
}

PortalLinks::Link PortalLinks::Get(std::string_view portalGuid) const {
  return Find(links, [&](const Link& link) { return link->HasEntryPortal(portalGuid); });
}

PortalLinks::End PortalLinks::OtherEnd(std::string_view portalGuid) const {
  const Link link = Get(portalGuid);
  if (!link) return {};
  if (link->entryPortalGuid == portalGuid) return {link->exitRoomGuid, link->exitPortalGuid};
  return {link->entryRoomGuid, link->entryPortalGuid};
}

PortalLinks::Link PortalLinks::GetByWorlds(std::string_view entryWorldGuid,
                                           std::string_view exitWorldGuid) const {
  return Find(links, [&](const Link& link) { return link->IsLinking(entryWorldGuid, exitWorldGuid); });
}

std::vector<PortalLinks::Link> PortalLinks::GetByWorld(std::string_view worldGuid) const {
  std::vector<Link> found;
  std::copy_if(links.begin(), links.end(), std::back_inserter(found),
               [&](const Link& link) { return link->IsLinking(worldGuid); });
  return found;
}

void PortalLinks::Remove(const Link& link) {
  const auto found = std::find(links.begin(), links.end(), link);
  if (found != links.end()) links.erase(found);
}

std::shared_ptr<RuleObject> PortalLinks::Clone() const {
  auto copy = std::make_shared<PortalLinks>();
  for (const Link& link : links) copy->Add(std::make_shared<PortalLinkData>(*link));
  return copy;
}

}  // namespace Kelbo
