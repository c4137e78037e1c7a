#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class SpriteRenderer;
class StateMachine;
}  // namespace Engine

// What built buildings tell from afar.
namespace Kelbo {

class CatchBuildingSlot;

// That a generator holds no more.
class GeneratorAnimation : public Engine::Component {
 public:
  Engine::Ref<CatchBuildingSlot> slot;
  Engine::Ref<Engine::StateMachine> animator;  // "full"

  void OnUpdate() override;
};

// How far a converter is with the next piece.
class ConverterProgress : public Engine::Component {
 public:
  Engine::Ref<CatchBuildingSlot> slot;
  Engine::Ref<Engine::SpriteRenderer> icon;
  Engine::Ref<Engine::SpriteRenderer> fill;    // as wide as its share
  Engine::Ref<Engine::StateMachine> animator;  // "converting"

  void OnCreated() override;
  void OnUpdate() override;
};

// What watching an ad pays here.
class InWorldRewardedAdVisuals : public Engine::Component {
 public:
  Engine::Ref<CatchBuildingSlot> slot;
  Engine::Ref<Engine::SpriteRenderer> rewardSprite;
  Engine::Ref<Engine::SpriteRenderer> fillSprite;  // in the currency's colour

  void OnCreated() override;
};

}  // namespace Kelbo
