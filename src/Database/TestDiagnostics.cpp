#include "Database/TestDiagnostics.h"

#include "Engine/Core/Log.h"

namespace Kelbo {

namespace {
constexpr double delay = 0.3;
}

void TestDiagnostics::ThrowException() { throw Engine::Error("TestDiagnostics.ThrowException"); }

Engine::Task<> TestDiagnostics::ThrowExceptionAsync() {
  co_await Engine::Wait::RealSeconds(delay);
  ThrowException();
}

Engine::Routine TestDiagnostics::ThrowInRoutine() {
  co_await Engine::Wait::RealSeconds(delay);
  ThrowException();
}

void TestDiagnostics::LogException() { Engine::Log::Exception(Engine::Error("LogException")); }

}  // namespace Kelbo
