#pragma once

#include <memory>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class AreaData;
class YesNoPopupData;

class ReviewConfig : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<ReviewConfig>& f);
  std::vector<std::shared_ptr<AreaData>> promptAreas;
  std::shared_ptr<YesNoPopupData> reviewPrompt;
};

// Asks once for each new area whether the player likes the game enough to rate it,
// until they say yes.
class InAppReviewHandler : public Engine::Component {
 public:
  void OnCreated() override;
  void OnUpdate() override;

 private:
  void Ask() const;
  static Engine::Task<> TryShowReview();

  std::shared_ptr<ReviewConfig> _config;
};

}  // namespace Kelbo
