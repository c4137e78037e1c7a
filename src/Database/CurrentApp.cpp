/*
 * Listens to the cloud's app document and turns each snapshot into store links and events.
 * Initialize starts the listener, whose snapshots go to CheckApp.
 */
#include "Database/CurrentApp.h"

#include "Database/GameDataDbCommon.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"
#include "Engine/Text/Format.h"
#include "Services/DocumentStore.h"
#include "Storage/UserData.h"

namespace Kelbo {

void CurrentApp::Describe(Engine::Fields<CurrentApp>& f) { f.Field("version", &CurrentApp::version); }

void CurrentApp::Initialize() {
  // Lets go of the old listener before the new one starts; the assignment alone would have both
  // alive for a moment.
  ResetListener();
  _listener = GameDataDbCommon::AppDataChangeListener(
      "app", [this](const Services::DocumentSnapshot& snapshot) { CheckApp(snapshot); });
}

void CurrentApp::CheckApp(const Services::DocumentSnapshot& snapshot) {
  AppData data;
  try {
    Engine::FromValue(data, snapshot.Data());
  } catch (const Engine::Error& error) {
    // Nobody is shut out because the document is missing or malformed.
    return Engine::Log::Exception(error, this);
  }
  // Set before the events are raised, so that their handlers find the current links.
  iosLink = data.iosLink;
  androidLink = data.androidLink;
  onBlockApp(data.isBlocked);
  if (data.isBlocked) Engine::Log::Error("The app is blocked", this);
  // At version 3, a stored 3 ends quietly here and a stored 4 raises onVersionMismatch.
  if (version >= data.version) return;
  onVersionMismatch();
  Engine::Log::Error(Engine::Format("Version mismatch: you are on {0}. App is on {1}", version, data.version),
                     this);
}

}  // namespace Kelbo
