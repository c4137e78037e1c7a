#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"

namespace Services {
class BannerAd;
}

namespace Kelbo {

// Once banners are open, its element takes room in the layout around it, and the service
// shows a banner of that size at the bottom of the screen.
class AdsBanner : public Engine::Component {
 public:
  std::string bannerAdUnitID = "catch-banner";

  void OnCreated() override;
  void OnUpdate() override;
  void OnDestroyed() override;

 private:
  Engine::Routine Load();

  std::shared_ptr<Services::BannerAd> _bannerView;
  Engine::Routine _loading;
  bool _initialised = false;
};

}  // namespace Kelbo
