/*
 * Shows cards where ads would be. CardAds loads a CardAd, whose Show creates an AdCard and hands
 * itself over; the card then reports the reward and the closing back to it. The card shares
 * ownership, so the ad lives on while it is shown.
 */
#include "Catch/Ads/AdCard.h"

#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Scene/Template.h"
#include "Services/ServiceError.h"

namespace Kelbo {

using Engine::Task;
using Services::FullScreenAd;

void AdCard::Init(std::shared_ptr<FullScreenAd> ad) {
  _ad = std::move(ad);
  StartRoutine(Count());
}

// Uses unscaled time, as the card itself stops the game. After 4.2 of 5 seconds the text says 1
// and the bar stands at 0.84.
Engine::Routine AdCard::Count() {
  const Engine::Clock& clock = Engine::App::Current().clock;
  end->SetActive(false);
  for (float time = 0; time < duration; time += clock.UnscaledDeltaTime()) {
    countText->SetText(std::to_string(int(std::ceil(duration - time))));
    fill->fillAmount = time / duration;
    co_await Engine::Wait::Frame();
  }
  fill->fillAmount = 1;
  countText->Object().SetActive(false);
  end->SetActive(true);
  _ad->rewardEarned();
}

void AdCard::Close() {
  // Destroying the object leads back here through OnDestroyed. As _ad is emptied first, the second
  // call ends at this line and closed() is called once.
  if (!_ad) return;
  const auto ad = std::exchange(_ad, nullptr);
  if (!IsDying()) Object().Destroy();
  ad->closed();
}

// ---- The service

namespace {

class CardAd : public FullScreenAd, public std::enable_shared_from_this<CardAd> {
 public:
  explicit CardAd(std::shared_ptr<Engine::Template> card) : _card(std::move(card)) {}
  std::string ResponseInfo() const override { return _card->name; }
  // Each ad can be shown a single time; another needs another Load.
  bool CanShow() const override { return !_isShown; }
  void Show() override {
    _isShown = true;
    _card->Instantiate<AdCard>().Init(shared_from_this());
  }

 private:
  std::shared_ptr<Engine::Template> _card;
  bool _isShown = false;
};

class CardBanner : public Services::BannerAd {
 public:
  CardBanner(std::shared_ptr<Engine::Template> look, const Engine::Vector2& size)
      : _look(std::move(look)), _size(size) {}
  void Load() override {
    Destroy();
    // Without a look there is nothing to show, but the caller still hears that loading is over.
    if (!_look) return loaded();
    _shown = &_look->Instantiate();
    Engine::RectTransform::Of(_shown->GetInChildren<Engine::Image>()->Object())->SetSize(_size);
    loaded();
  }
  void Destroy() override {
    if (_shown) _shown->Destroy();
  }

 private:
  std::shared_ptr<Engine::Template> _look;
  Engine::Vector2 _size;
  Engine::Ref<Engine::SceneObject> _shown;
};

}  // namespace

Task<> CardAds::Start() { co_return; }

// Loading uses up the stock, whether or not the ad is ever shown. With a stock of 1 the second
// load fails with NotFound.
Task<std::shared_ptr<FullScreenAd>> CardAds::Load(Services::AdFormat, std::string) {
  if (stock <= 0) throw Services::ServiceError(Services::ServiceError::Kind::NotFound, "There is no ad.");
  --stock;
  co_return std::make_shared<CardAd>(_card);
}

std::shared_ptr<Services::BannerAd> CardAds::CreateBanner(std::string, int width, int height) {
  // The first banner takes the look with it; later ones get null and stay invisible.
  return std::make_shared<CardBanner>(std::exchange(_banner, nullptr),
                                      Engine::Vector2(float(width), float(height)));
}

}  // namespace Kelbo
