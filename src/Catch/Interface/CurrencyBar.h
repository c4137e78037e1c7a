#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Label;
class SceneObject;
}  // namespace Engine

namespace Kelbo {

class Bank;
class Currency;
class ParticleMover;
struct CurrencyParticleInfo;

// Tells where to get it and what it is for, if anybody knows.
void ExplainCurrency(const std::shared_ptr<Currency>& currency);

// Shows a balance for as long as it is shown itself.
class CurrencyBar : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon;
  Engine::Ref<Engine::Label> countText;

  Engine::Ref<ParticleMover> particleMover;  // optional: for currency that flies here

  // While the bar is hidden.
  void SetCurrency(std::shared_ptr<Currency> currency) { _currency = std::move(currency); }
  const std::shared_ptr<Currency>& GetCurrency() const { return _currency; }

  // Tells what the currency is for.
  void OnClick() const { ExplainCurrency(_currency); }

  // Gives the currencies to the bars below this object, and hides those left over.
  static void ShowAll(Engine::SceneObject& root, const std::vector<std::shared_ptr<Currency>>& currencies);

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void Refresh() const;
  void OnCurrencyParticleEvent(const CurrencyParticleInfo& info) const;

  std::shared_ptr<Currency> _currency;
  Engine::Subscription _subscription = 0;
  Engine::Subscription _particles = 0;
};

}  // namespace Kelbo
