#pragma once

#include <memory>

#include "Catch/Currency/Cost.h"
#include "Engine/Core/Ref.h"
#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Label;
class SceneObject;
}  // namespace Engine

namespace Kelbo {

class EnemyData;

// One row that shows so many of a currency or creature: a price, a reward, or what is
// still missing.
class CostUI : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon;
  Engine::Ref<Engine::Label> text;
  Engine::Ref<Engine::SceneObject> complete;  // optional
  Engine::Ref<Engine::Label> title;           // optional: its name
  bool showCompleteState = false;             // where nothing is missing any more
  bool countUp = false;                       // "18/30" instead of what is missing
  Engine::Color sufficientColor = Engine::Color::White, insufficientColor = Engine::Color::Red;

  // Coloured by whether the player can pay it.
  void SetCost(const CostIdleNum& cost);
  // -1 stands for an amount that nobody knows yet.
  void SetReward(const CostIdleNum& cost);
  void SetReward(const CostIdleNum& missing, const IdleNum& required);
  void SetEnemy(const EnemyData& enemy, int missing, int required);
  // What a currency is for.
  void Explain() const;

 private:
  void ShowCurrency(const std::shared_ptr<Currency>& currency);
  void ShowComplete(bool isComplete);

  std::shared_ptr<Currency> _currency;
};

}  // namespace Kelbo
