#pragma once

#include "Catch/Interface/Popups.h"

namespace Engine {
class Template;
}

namespace Kelbo {

class HeroData;

struct EnhanceAllMetadata {
  std::shared_ptr<HeroData> hero;
  int previous = 0, current = 0;  // levels from 0
};

// One card after the other for each hero that grew.
class EnhanceAllSummaryPopup : public SimplePopup {
 public:
  Engine::Ref<Engine::SceneObject> root;
  std::shared_ptr<Engine::Template> prefab;  // with a HeroEnhanceSummary
  float cardRevealInterval = 0.2f;           // seconds

  void SetData(std::vector<EnhanceAllMetadata> lines);

 private:
  Engine::Routine Reveal(std::vector<Engine::Ref<Engine::SceneObject>> cards);
};

}  // namespace Kelbo
