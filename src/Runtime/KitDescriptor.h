#pragma once

#include <memory>
#include <string>

namespace Engine {
class Sprite;
}

namespace Kelbo {

class RuntimeLibrary;
struct KitData;

// What a list of kits shows of one.
struct KitDescriptor {
  std::string guid;
  std::string userId;
  std::string name;
  std::string description;
  std::string category;
  bool isPublic = false;
  bool isUI = false;
  std::string icon;  // GUID of an entity
  std::shared_ptr<Engine::Sprite> iconSprite;

  void Initialize(const KitData& data);
  // Throws MissingRuntimeElementException where the icon's entity is unknown.
  void ReadFrom(const KitData& data, RuntimeLibrary& library);
  void WriteTo(KitData& data) const;
};

}  // namespace Kelbo
