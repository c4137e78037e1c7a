/*
 * Ties the fields of the identity assets and game records to the text names they are described
 * under.
 */
#include "Foundation/ObjectID.h"

#include "Engine/Core/Fields.h"

namespace Kelbo {

void ObjectID::Describe(Engine::Fields<ObjectID>& f) { f.Field("displayName", &ObjectID::displayName); }

// Takes in the base's description first, so a category has displayName as well as priority; a
// field added to ObjectID reaches it without a change here.
void TokenCategoryID::Describe(Engine::Fields<TokenCategoryID>& f) {
  f.Base<ObjectID>().Field("priority", &TokenCategoryID::priority);
}

void SingleGameGuid::Describe(Engine::Fields<SingleGameGuid>& f) {
  f.Field("guid", &SingleGameGuid::guid).Field("worldGuid", &SingleGameGuid::worldGuid);
}

void SingleGame::Describe(Engine::Fields<SingleGame>& f) {
  f.Field("title", &SingleGame::title)
      .Field("guid", &SingleGame::guid)
      .Field("worldGuid", &SingleGame::worldGuid);
}

void SingleGameGuidList::Describe(Engine::Fields<SingleGameGuidList>& f) {
  f.Field("guids", &SingleGameGuidList::guids);
}

}  // namespace Kelbo
