/*
 * Reads the front of a player's queue in one go and puts the documents back in queue order, since
 * GetByGuids drops duplicates and does not keep the order asked for.
 */
#include "Database/CollectedGameLoader.h"

#include <algorithm>

#include "Database/CurrentUser.h"
#include "Database/DatabaseInternal.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Games = std::vector<std::shared_ptr<GameData>>;

Engine::Task<Games> CollectedGameLoader::LoadGamesFromQueue(std::shared_ptr<CurrentUser> user, int count) {
  std::vector<std::string> guids = user->user.gameQueue;
  if (count < 0 || size_t(count) > guids.size())
    throw Engine::IndexError("The queue has no " + std::to_string(count) + " games.");
  guids.resize(size_t(count));
  const auto reading = DatabaseInternal::GetByGuids("public", guids);
  const auto found = co_await reading;
  Games games;
  for (const std::string& guid : guids) {
    // The query asks by the guid field but this matches the document's ID, so both must agree.
    // With a, b, c queued, count 2 and b gone, the result is a, null.
    const auto document = std::ranges::find(found, guid, &Services::DocumentSnapshot::Id);
    games.push_back(document == found.end()
                        ? nullptr
                        : std::make_shared<GameData>(GameData::ReadSound(document->Data(), guid)));
  }
  co_return games;
}

}  // namespace Kelbo
