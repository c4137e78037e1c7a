#pragma once

#include <memory>

#include "Engine/Core/Ref.h"
#include "Foundation/Singleton.h"

namespace Engine {
class Image;
}

namespace Kelbo {

class CatchSkinData;
class SkinCollection;

// Dresses the player, in each scene where there is one.
class SkinHandler : public Singleton<SkinHandler> {
 public:
  std::shared_ptr<CatchSkinData> defaultSkin;  // while no other one is worn

  bool destroyOnReload() const override { return true; }
  const std::shared_ptr<CatchSkinData>& currentSkin() const { return _currentSkin; }

  // Whether the player owns it is not looked at.
  void EquipSkin(const CatchSkinData& skin);
  // A new level may bring a skin, which is put on at once.
  void OnLevelUp();

 protected:
  void Initialize() override;

 private:
  void ActivateSkin();

  std::shared_ptr<const SkinCollection> _save;
  std::shared_ptr<CatchSkinData> _currentSkin;
};

// Shows what the player wears.
class SkinIconFetcher : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> player;
  void OnEnabled() override;
};

}  // namespace Kelbo
