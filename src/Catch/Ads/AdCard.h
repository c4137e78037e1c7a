#pragma once

#include <limits>
#include <memory>
#include <optional>

#include "Catch/Util/TimeStop.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"
#include "Services/AdService.h"

namespace Engine {
class Image;
class Label;
class Template;
}  // namespace Engine

// Stands in for a service that brings ads.
namespace Kelbo {

// Covers the screen in place of an ad, and counts down. The game stands still
// meanwhile. Whoever closes it before the end earns nothing.
class AdCard : public Engine::Component {
 public:
  static constexpr int duration = 5;  // seconds

  Engine::Ref<Engine::Label> countText;
  Engine::Ref<Engine::SceneObject> end;  // shown once it is over
  Engine::Ref<Engine::Image> fill;

  void Init(std::shared_ptr<Services::FullScreenAd> ad);
  void Close();

  void OnEnabled() override { _stop.emplace(); }
  void OnDisabled() override { _stop.reset(); }
  void OnDestroyed() override { Close(); }

 private:
  Engine::Routine Count();

  std::shared_ptr<Services::FullScreenAd> _ad;
  std::optional<TimeStop> _stop;
};

class CardAds : public Services::AdService {
 public:
  CardAds(std::shared_ptr<Engine::Template> card, std::shared_ptr<Engine::Template> banner)
      : _card(std::move(card)), _banner(std::move(banner)) {}

  // Of ads that cover the screen. With fewer one sees what becomes of a player who gets none.
  int stock = std::numeric_limits<int>::max();

  Engine::Task<> Start() override;
  Engine::Task<std::shared_ptr<Services::FullScreenAd>> Load(Services::AdFormat, std::string) override;
  std::shared_ptr<Services::BannerAd> CreateBanner(std::string, int width, int height) override;

 private:
  std::shared_ptr<Engine::Template> _card;
  std::shared_ptr<Engine::Template> _banner;  // who has read it does not need it again
};

}  // namespace Kelbo
