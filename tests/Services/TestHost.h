/*
 * Gives the service tests a temporary data folder, an app and helpers that open hosts on both.
 * Hosts share the app's scheduler, so a test has to keep frames running while it waits: Wait and
 * FailureOf do this through RunUntil.
 */
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Services/Accounts.h"
#include "Services/DocumentStore.h"
#include "Services/ServiceError.h"
#include "Services/ServiceHost.h"

namespace Services {

// A data folder that goes with the test, and the programs that use it.
class ServiceTest : public testing::Test {
 protected:
  std::unique_ptr<ServiceHost> Open(std::string device = "device", bool asServer = false) {
    return std::make_unique<ServiceHost>(app.scheduler, ServiceOptions{folder.string(), device, asServer});
  }
  // Another program whose player is signed in.
  std::unique_ptr<ServiceHost> OpenSignedIn(std::string device) {
    auto host = Open(device);
    Wait(host->accounts.SignInAnonymously());
    return host;
  }

  // Checks once more after the time is up, so the result is that of the condition and not of the
  // clock.
  bool RunUntil(std::function<bool()> condition, int seconds = 60) {
    auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
    while (!condition() && std::chrono::steady_clock::now() < end) {
      app.RunFrame();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
  }
  template <class T>
  T Wait(Task<T> task) {
    // A task that hangs becomes an exception after the default 60 seconds, and one that failed
    // throws its own error from Result.
    if (!RunUntil([&] { return task.IsDone(); })) throw std::runtime_error("The task does not end.");
    return task.Result();
  }
  // How a task that must fail did so.
  template <class T>
  ServiceError::Kind FailureOf(Task<T> task) {
    try {
      Wait(std::move(task));
    } catch (const ServiceError& error) {
      return error.kind;
    }
    throw std::runtime_error("The task did not fail.");
  }

  // Members are destroyed in reverse order, so the app goes before the folder is removed.
  const Engine::TemporaryFolder temporary;
  std::filesystem::path folder = temporary.path;
  Engine::App app;
};

inline Value Map(std::initializer_list<std::pair<std::string, Value>> entries) { return Value::Map(entries); }

}  // namespace Services
