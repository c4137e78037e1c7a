#pragma once

#include <functional>
#include <vector>

#include "Catch/Currency/Cost.h"
#include "Engine/Core/Ref.h"
#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Label;
}  // namespace Engine

namespace Kelbo {

class CostUI;

// A price that can be tapped while the player can pay it. It never spends: what it
// calls does.
class CurrencyButton : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> countText;
  Engine::Ref<Engine::Image> background;
  Engine::Ref<Engine::Image> currencyIcon;
  Engine::Color availableColor, unavailableColor;
  Engine::Color sufficientColor, insufficientColor;

  void SetData(std::vector<CostIdleNum> costs, bool isAvailable, std::function<void()> onBuy);
  void SetData(const CostIdleNum& cost, bool isAvailable, std::function<void()> onBuy) {
    SetData(std::vector{cost}, isAvailable, std::move(onBuy));
  }
  void Click() const;
  void Clear() { _onBuy = nullptr; }

  void OnEnabled() override { Refresh(); }
  // The balance may change while it shows.
  void OnUpdate() override;

 protected:
  // The first cost; a button with room for several shows all.
  virtual void ShowCosts(const std::vector<CostIdleNum>& costs);

 private:
  void Refresh();

  std::vector<CostIdleNum> _costs;
  bool _isAvailable = false;
  bool _canPay = false;
  std::function<void()> _onBuy;
};

// Shows as many costs as it has places for.
class MultiCurrencyButton : public CurrencyButton {
 public:
  std::vector<Engine::Ref<CostUI>> costsUIs;

 protected:
  void ShowCosts(const std::vector<CostIdleNum>& costs) override;
};

}  // namespace Kelbo
