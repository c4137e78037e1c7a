/*
 * Lists the stored fields of worlds, interface views, cameras and portal links, and answers
 * questions about the last two. Versioned documents add the fields of VersionedData through f.Base
 * before their own. A link runs from its entry to its exit; twoWay lets the direction tests accept
 * it the other way round as well.
 */
#include "Storage/WorldData.h"

#include "Engine/Text/Format.h"
#include "Storage/ParameterEnums.h"

namespace Kelbo {

void VisualEffectData::Describe(Engine::Fields<VisualEffectData>& f) {
  // The capital V matters: this version is the struct's own, not the lower-case "version" of
  // VersionedData.
  f.Field("Version", &VisualEffectData::Version).Field("filter", &VisualEffectData::filter);
}

void WorldData::Describe(Engine::Fields<WorldData>& f) {
  f.Base<VersionedData>()
      .Field("guid", &WorldData::guid)
      .Field("entityGuid", &WorldData::entityGuid)
      .Field("cameraGuid", &WorldData::cameraGuid)
      .Field("position", &WorldData::position)
      .Field("music", &WorldData::music)
      .Field("ambientSound", &WorldData::ambientSound)
      .Field("ambientVolume", &WorldData::ambientVolume)
      .Field("instances", &WorldData::instances)
      .Field("visualEffects", &WorldData::visualEffects)
      .Field("levelGuid", &WorldData::levelGuid);
}

void ViewData::Describe(Engine::Fields<ViewData>& f) {
  f.Base<VersionedData>().Field("instances", &ViewData::instances);
}

void CameraData::Describe(Engine::Fields<CameraData>& f) {
  f.Base<VersionedData>()
      .Field("type", &CameraData::type)
      .Field("followsCharacter", &CameraData::followsCharacter)
      .Field("perspective", &CameraData::perspective)
      .Field("height", &CameraData::height)
      .Field("zoom", &CameraData::zoom)
      .Field("fov", &CameraData::fov)
      .Field("pitch", &CameraData::pitch)
      .Field("yaw", &CameraData::yaw)
      .Field("roll", &CameraData::roll)
      .Field("damping", &CameraData::damping)
      .Field("offset", &CameraData::offset);
}

// Covers the kind of camera and its main settings; pitch, yaw, roll, damping and offset are left
// out, so two cameras that differ only in those give the same text.
std::string CameraData::ToText() const {
  // The number is the fallback: a value without a matching member, say 9, is printed as "type 9",
  // while a known one is replaced by its name.
  std::string kind = std::to_string(int(type));
  for (const auto& member : MembersOf(Engine::Class::Of<CameraType>()))
    if (member.value == int64_t(type)) kind = member.name;
  return Engine::Format("type {0}, follow {1}, perspective {2}, height {3}, zoom {4}, fov {5}", kind,
                        followsCharacter ? "True" : "False", perspective ? "True" : "False", height, zoom,
                        fov);
}

void PortalLinkData::Describe(Engine::Fields<PortalLinkData>& f) {
  f.Field("guid", &PortalLinkData::guid)
      .Field("entryRoomGuid", &PortalLinkData::entryRoomGuid)
      .Field("entryPortalGuid", &PortalLinkData::entryPortalGuid)
      .Field("exitRoomGuid", &PortalLinkData::exitRoomGuid)
      .Field("exitPortalGuid", &PortalLinkData::exitPortalGuid)
      .Field("twoWay", &PortalLinkData::twoWay);
}

bool PortalLinkData::IsLinking(std::string_view roomGuid) const {
  // Direction plays no part here, so twoWay is not asked.
  return entryRoomGuid == roomGuid || exitRoomGuid == roomGuid;
}

bool PortalLinkData::IsLinking(std::string_view entryRoom, std::string_view exitRoom) const {
  // For a link from A to B, asking (A, B) is true at once; asking (B, A) is true only if twoWay is
  // set.
  return (entryRoomGuid == entryRoom && exitRoomGuid == exitRoom) ||
         (twoWay && exitRoomGuid == entryRoom && entryRoomGuid == exitRoom);
}

bool PortalLinkData::HasEntryPortal(std::string_view portalGuid) const {
  // The exit portal counts as an entrance only on a two-way link.
  return entryPortalGuid == portalGuid || (twoWay && exitPortalGuid == portalGuid);
}

}  // namespace Kelbo
