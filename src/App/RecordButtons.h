#pragma once

#include <functional>
#include <memory>

#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Button;
class Image;
class Sprite;
}  // namespace Engine

// For recordings of a game. What records drives them.
namespace Kelbo {

class RecordButton final : public Engine::Component {
 public:
  using Callback = std::function<void()>;

  Engine::Ref<Engine::Image> progress;  // optional
  Engine::Ref<Engine::SceneObject> start, stop;
  Engine::Ref<Engine::Button> button;

  void Reset();
  // Fills the progress in so many seconds of the game.
  void StartTimer(float seconds, Callback onComplete, bool isCancellable);
  void StopTimer(const Callback& onStopped);

 private:
  Engine::Routine Run(float seconds, Callback onComplete);
};

class RecordGifButton final : public Engine::Component {
 public:
  enum class State { Active, Stopped, Storing };

  Engine::Ref<Engine::Button> button;
  Engine::Ref<Engine::Image> buttonImage;
  std::shared_ptr<Engine::Sprite> spriteRecordActive, spriteRecordStopped, spriteRecordStoring;

  // What its picture says.
  State RecordActive() const;
  void SetRecordActive(State state);
  bool Interactable() const;
  void SetInteractable(bool interactable);

  void OnCreated() override { SetRecordActive(State::Stopped); }
};

}  // namespace Kelbo
