#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Event.h"
#include "Foundation/StatefulObject.h"

namespace Services {
class DocumentListener;
class DocumentSnapshot;
}  // namespace Services

namespace Kelbo {

// What the cloud says about this app: whether it may be used, and whether there
// is a newer one.
class CurrentApp : public StatefulObject {
 public:
  static void Describe(Engine::Fields<CurrentApp>& f);

  int version = 1;  // of this build
  // Where to get a newer one.
  std::string iosLink;
  std::string androidLink;

  Engine::Event<> onVersionMismatch;
  Engine::Event<bool> onBlockApp;  // at every change, also while it stays free

  // Starts to listen.
  void Initialize();
  void ResetListener() { _listener = nullptr; }

 private:
  void CheckApp(const Services::DocumentSnapshot& snapshot);

  std::shared_ptr<Services::DocumentListener> _listener;
};

}  // namespace Kelbo
