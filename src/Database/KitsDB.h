#pragma once

#include <string>
#include <vector>

#include "Engine/Core/Task.h"
#include "Storage/KitData.h"
#include "Storage/RuleData.h"
#include "Storage/WorldData.h"

namespace Services {
class Query;
}

namespace Kelbo {

struct UserData;

// An entity and what it needs, ready to be put into a game.
struct KitContents {
  std::vector<EntityData> entities;
  std::vector<RuleData> customRules;
  std::vector<ParameterTypeData> customParameters;
  std::vector<ModelData> models;
  std::vector<std::string> blocks, sprites;  // see `KitData`
};

namespace KitsDB {
// Written by versions of the app that know this format.
constexpr int appVersion = 15;

Engine::Task<> CreateKit(KitData data, KitContents contents);
Engine::Task<KitContents> GetKitContents(std::string kitGuid);
Engine::Task<> DeleteKit(std::string guid);

// Newest first.
Engine::Task<std::vector<KitData>> GetPersonalKits(const UserData& user);
Engine::Task<std::vector<KitData>> GetPublicKits();
Engine::Task<std::vector<KitData>> GetKits(Services::Query query);
}  // namespace KitsDB

}  // namespace Kelbo
