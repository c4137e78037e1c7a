#pragma once

#include <memory>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class SceneObject;
class StateMachine;
}  // namespace Engine

namespace Kelbo {

class AreaData;
class CatchCamera;
class CharacterChatData;
class DialogueData;
class PlayerController;
class VoidEvent;

// The player falls into the first world, wakes up and is greeted. Shown in its state.
class InitialTutorialSequence : public Engine::Component {
 public:
  std::shared_ptr<CharacterChatData> playerChat;
  std::shared_ptr<DialogueData> robotDialogue;
  std::shared_ptr<VoidEvent> beginTutorialEvent;
  Engine::Ref<Engine::SceneObject> fireballInDarkness;
  Engine::Ref<Engine::SceneObject> inWorldFireball;           // moved by its `Translate`
  Engine::Ref<Engine::StateMachine> inWorldFireballAnimator;  // "land"
  Engine::Ref<Engine::SceneObject> landingExplosion;
  std::shared_ptr<VoidEvent> cameraShakeEvent;
  Engine::Event<> bgmEnable, bgmDisable;  // what is heard while falling
  std::shared_ptr<AreaData> area0, area1;

  void OnCreated() override;
  void OnEnabled() override;
  // The player is there, whatever ended it.
  void OnDisabled() override;

 private:
  Engine::Routine RunSequence();
  Engine::Routine Land();
  void Report() const;

  Engine::Ref<PlayerController> _player;
  Engine::Ref<CatchCamera> _camera;
};

}  // namespace Kelbo
