#pragma once

#include "Database/GameDataDbCommon.h"
#include "Engine/Core/Log.h"
#include "Storage/LevelData.h"
#include "Storage/UserData.h"
#include "tests/Services/TestHost.h"

namespace Kelbo {

using Services::StorePath;

// Voxel levels are the only kind.
struct TestLevelTypes : ILevelDocumentConverterProvider {
  LevelDocumentConverter GetConverter(std::string_view typeGuid) const override {
    return typeGuid == "voxel" ? &ConvertLevel<VoxelLevelData> : nullptr;
  }
};

// A program whose player is signed in, and other programs on the same data folder.
class CloudTest : public Services::ServiceTest {
 protected:
  CloudTest() : host(Services::ServiceHost::AddTo(app, {folder.string()})) {
    user = Wait(host.accounts.SignInAnonymously()).id;
  }

  GameData NewGame(const std::string& title = "Game") const {
    GameData game = GameDataDbCommon::CreateGameDraft(user, "");
    game.title = title;
    return game;
  }
  void Commit(const std::function<void(WriteOnlyTransaction&)>& fill) {
    WriteOnlyTransaction batch;
    fill(batch);
    Wait(batch.CommitAsync());
  }
  void Save(const GameData& game, const std::string& collection = "drafts") {
    Commit([&](auto& batch) { GameDataDbCommon::SaveGameDataToDb(batch, game, collection); });
  }

  Services::ServiceHost& host;
  std::string user;
  std::shared_ptr<TestLevelTypes> types = std::make_shared<TestLevelTypes>();
};

}  // namespace Kelbo
