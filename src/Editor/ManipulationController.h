#pragma once

#include "Editor/GestureController.h"
#include "Runtime/TranslationManipulator.h"

namespace Kelbo {

class EntitySpriteGenerator;

// Moves the selected instance; a tap selects another one under the finger, however
// many stand there.
class ManipulationController final : public GestureController {
 public:
  // ---- Set by the scene; the widget may be absent
  Engine::Ref<ITransformWidget> transformWidget;
  Engine::Ref<EntitySpriteGenerator> entitySpriteGenerator;

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void Process(const Gesture& gesture) override;
  void Initialize();
  bool CanReach() const;
  void SelectAt(const Gesture& tap);
  void StartDrag(const Gesture& gesture);
  void StopDrag(const Gesture& gesture);
  void Drag(const Gesture& gesture);
  void ShowTranslation(const Gesture& gesture) const;

  Engine::Ref<Instance> _edited;                                     // since the state began
  std::unique_ptr<ITranslationManipulator> _translationManipulator;  // during a drag
  bool _hasMoved = false;                                            // since the last press
  Stage::InstanceList _otherInstances;                               // of the same entity
};

}  // namespace Kelbo
