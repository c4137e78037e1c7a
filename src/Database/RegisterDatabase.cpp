#include "Database/RegisterDatabase.h"

#include "Database/CohortValue.h"
#include "Database/FeedDataProvider.h"
#include "Database/GamesQuery.h"
#include "Database/NodeFeedback.h"

namespace Kelbo {

void RegisterDatabase(Engine::AssetStore& assets) {
  assets.RegisterKind<Cohort>("Cohort");
  assets.RegisterKind<ABTest>("ABTest");
  assets.RegisterKind<ABTestManager>("ABTestManager");
  assets.RegisterKind<BoolCohortValue>("BoolCohortValue");
  assets.RegisterKind<FloatCohortValue>("FloatCohortValue");
  assets.RegisterKind<IntCohortValue>("IntCohortValue");
  assets.RegisterKind<StringCohortValue>("StringCohortValue");

  assets.RegisterKind<CollectionFeedDataProvider>("CollectionFeedDataProvider");
  assets.RegisterKind<CuratedDataProvider>("CuratedDataProvider");
  assets.RegisterKind<GameQueueDataProvider>("GameQueueDataProvider");
  assets.RegisterKind<GamesQuery>("GamesQuery");
  assets.RegisterKind<PlaytestQuery>("PlaytestQuery");

  assets.RegisterKind<NodeFeedbackManager>("NodeFeedbackManager");
}

}  // namespace Kelbo
