#pragma once

#include <memory>

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Icon;
class Image;
class Label;
}  // namespace Engine

// Small cards that tell about heroes.
namespace Kelbo {

class HeroData;
class LevelToLevel;

// What kind of ability a hero has.
class HeroAttributeUI : public Engine::Component {
 public:
  Engine::Ref<Engine::Icon> icon;
  void Init(const HeroData& hero) const;
};

// So many copies of a hero that were won.
class SummonHeroItem : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon, frame;
  Engine::Ref<Engine::Label> heroName, heroQuantity, heroDescription;
  Engine::Ref<HeroAttributeUI> attribute;

  void SetData(const std::shared_ptr<HeroData>& hero, int quantity);
  const std::shared_ptr<HeroData>& data() const { return _data; }
  int count() const { return _count; }

 private:
  std::shared_ptr<HeroData> _data;
  int _count = 0;
};

// How a hero has grown.
class HeroEnhanceSummary : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> icon, frame;
  Engine::Ref<Engine::Label> heroName;
  Engine::Ref<LevelToLevel> levels;

  // Levels from 0.
  void Init(const HeroData& hero, int previousLevel, int newLevel);
};

}  // namespace Kelbo
