#pragma once

#include <string>
#include <vector>

#include "Storage/EntityData.h"

namespace Kelbo {

struct VisualEffectData {
  static void Describe(Engine::Fields<VisualEffectData>& f);
  int Version = 1;  // stored under this very name
  std::string filter;
};

struct WorldData : VersionedData {
  static constexpr int currentVersion = 7;
  static void Describe(Engine::Fields<WorldData>& f);
  WorldData() { version = currentVersion; }

  std::string guid;
  std::string entityGuid;
  std::string cameraGuid;
  Vector2IntData position;  // the cell on the game's grid of worlds
  std::string music;
  std::string ambientSound;
  float ambientVolume = 1;
  std::vector<InstanceData> instances;
  std::vector<VisualEffectData> visualEffects;
  std::string levelGuid;
};

// The instances of a game's interface; its one document is named "View".
struct ViewData : VersionedData {
  static void Describe(Engine::Fields<ViewData>& f);
  std::vector<InstanceData> instances;
};

enum class CameraType { ThirdPerson, TopDown, TwoHalfD, FirstPerson, SideScrolling };

struct CameraData : VersionedData {
  static void Describe(Engine::Fields<CameraData>& f);
  std::string ToText() const;
  CameraType type = CameraType::ThirdPerson;
  bool followsCharacter = false;
  bool perspective = false;
  float height = 0;
  float zoom = 0;
  float fov = 0;
  float pitch = 0;
  float yaw = 0;
  float roll = 0;
  float damping = 0;
  Vector3Data offset;
};

// A link between two portals, maybe of different worlds.
struct PortalLinkData {
  static void Describe(Engine::Fields<PortalLinkData>& f);
  std::string guid;
  std::string entryRoomGuid;
  std::string entryPortalGuid;
  std::string exitRoomGuid;
  std::string exitPortalGuid;
  bool twoWay = false;

  // Whether it starts or ends in the room.
  bool IsLinking(std::string_view roomGuid) const;
  // Whether one can go from the first room to the second.
  bool IsLinking(std::string_view entryRoom, std::string_view exitRoom) const;
  // Whether one can enter at the portal.
  bool HasEntryPortal(std::string_view portalGuid) const;
};

}  // namespace Kelbo
