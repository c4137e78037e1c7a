#pragma once

#include <gmock/gmock.h>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/RegisterStorage.h"
#include "Runtime/RuntimeLibrary.h"
#include "Vocabulary/RegisterRuleSystem.h"

namespace Kelbo {

// The rule system as the app has it, without a game.
class RuleTest : public testing::Test {
 protected:
  RuleTest() {
    RegisterStorage(app.assets);
    RegisterRuleSystem(app.assets);
    app.assets.Link();
    library.Initialize();
    TakeLog();
  }
  std::vector<std::string> TakeLog() { return std::exchange(_log, {}); }

  Engine::App app;
  RuntimeLibrary& library = *app.assets.Get<RuntimeLibrary>();

 private:
  std::vector<std::string> _log;
  std::shared_ptr<void> _listener =
      Engine::Log::Listen([this](const Engine::LogLine& line) { _log.push_back(line.text); });
};

}  // namespace Kelbo
