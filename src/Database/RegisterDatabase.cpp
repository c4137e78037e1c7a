#include "Database/RegisterDatabase.h"

#include "Database/Auth.h"
#include "Database/CohortValue.h"
#include "Database/CurrentApp.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentGameQueue.h"
#include "Database/CurrentUser.h"
#include "Database/FeedDataProvider.h"
#include "Database/GameDataLoader.h"
#include "Database/GamesQuery.h"
#include "Database/Loader.h"
#include "Database/NodeFeedback.h"
#include "Database/PlayedGames.h"
#include "Database/ThumbnailCache.h"
#include "Database/UserCaches.h"

namespace Kelbo {

void RegisterDatabase(Engine::AssetStore& assets) {
  assets.RegisterKind<CurrentApp>("CurrentApp");
  assets.RegisterKind<CurrentGame>("CurrentGame");
  assets.RegisterKind<CurrentGameQueue>("CurrentGameQueue");
  assets.RegisterKind<CurrentUser>("CurrentUser");

  assets.RegisterKind<SelectedBuildTarget>("SelectedBuildTarget");
  assets.RegisterKind<SimpleLoaderStrategy>("SimpleLoaderStrategy");
  assets.RegisterKind<SingleLoaderStrategy>("SingleLoaderStrategy");
  assets.RegisterKind<AdvancedLoaderStrategy>("AdvancedLoaderStrategy");

  assets.RegisterKind<Auth>("Auth");
  assets.RegisterKind<GameDataCache>("GameDataCache");
  assets.RegisterKind<PlayedGames>("PlayedGames");
  assets.RegisterKind<ThumbnailCache>("ThumbnailCache");
  assets.RegisterKind<UserDataCache>("UserDataCache");
  assets.RegisterKind<UserThumbnailCache>("UserThumbnailCache");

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
  assets.RegisterKind<HomeFeedDataProvider>("HomeFeedDataProvider");
  assets.RegisterKind<GamesQuery>("GamesQuery");
  assets.RegisterKind<PlaytestQuery>("PlaytestQuery");

  assets.RegisterKind<NodeFeedbackManager>("NodeFeedbackManager");
}

}  // namespace Kelbo
