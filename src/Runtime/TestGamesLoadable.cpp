#include "Runtime/TestGamesLoadable.h"

#include <algorithm>

#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Log;
using Engine::Wait;

void TestGamesLoadable::OnStart() {
  _currentGame->Open({});
  if (!_currentGame->IsEmpty()) return Log::Error("Please disable CurrentaGame.UseOverride!");
  Object().SurviveLoads();
  _listener = Log::Listen([this](const Engine::LogLine& line) {
    if (line.level >= Engine::LogLevel::Error) Check(line.text);
  });
  StartRoutine(TestAll());
}

void TestGamesLoadable::Check(const std::string& error) {
  const auto isMeant = [&](const std::string& allowed) { return error.find(allowed) != std::string::npos; };
  if (std::ranges::any_of(allowedErrors, isMeant)) return;
  _errorEncountered = true;
  Log::Error("Invalid error in " + _currentGame->Guid() + " " + Title() + ": " + error);
}

std::string TestGamesLoadable::Title() const {
  return _currentGame->IsLoaded() ? _currentGame->GetGameData()->title : "";
}

Engine::Routine TestGamesLoadable::TestAll() {
  std::string names;
  for (const Subject& machine : machines) names += (names.empty() ? "" : ",") + machine.name;
  Log::Info("Machines: " + std::to_string(machines.size()) + " " + names);
  for (size_t i = 0; i < machines.size() && !_errorEncountered; ++i) {
    const Subject& machine = machines[i];
    Log::Info("Test machine: " + machine.name);
    _currentGame->Open({machine.gameGuid, "public", machine.worldGuid});
    const Engine::Task<> loading = Engine::App::Current().scenes.Load(Scenes::PlayLevel);
    loading.Detach();
    while (!loading.IsDone()) co_await Wait::RealSeconds(1);
    for (float played = 0; played < playDuration && !_errorEncountered; ++played)
      co_await Wait::RealSeconds(1);
    Log::Info(Title() + " test finished.");
  }
  Log::Info(std::string("All tests finished: ") + (_errorEncountered ? "ERROR" : "OK"));
}

}  // namespace Kelbo
