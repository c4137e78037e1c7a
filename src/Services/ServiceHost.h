#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Task.h"

namespace Engine {
class App;
class Scheduler;
}  // namespace Engine

namespace Services {

class Accounts;
class AnalyticsLog;
class DocumentStore;
class FileStore;
class Functions;
class PushTopics;
class ShareLinks;
class WebRequests;

struct ServiceOptions {
  // What the services keep; several running programs may share one folder.
  std::string folder;
  // Programs with different names for it are different devices: each has its own
  // sign-in.
  std::string device = "device";
  // For maintenance tools: may write everything, whoever is signed in.
  bool asServer = false;
};

// All hosted services, done by this machine for one data folder. Addresses are
// read from "services.json" in that folder: {"addresses": {"name": "https://…"}}.
class ServiceHost {
  struct Parts;
  std::unique_ptr<Parts> _parts;

 public:
  // Before the services of a folder are used: puts damaged databases aside and keeps
  // what can be read of them. Says whether there were any.
  static bool RescueData(const std::string& folder);
  // Gives the account with that e-mail address the rights of an editor, or takes them away.
  static void NameEditor(const std::string& folder, const std::string& email, bool isEditor);

  ServiceHost(Engine::Scheduler& scheduler, ServiceOptions options);
  ~ServiceHost();

  // Makes the services known to the program, each under its own interface.
  static ServiceHost& AddTo(Engine::App& app, ServiceOptions options);

  // Ends when the services can be used.
  Engine::Task<> CheckAndFix();
  // Every call completes while offline, too: with a failure, but for what this
  // device knows by itself (who is signed in).
  void SetOffline(bool offline);
  bool IsOffline() const;
  // Lets one request fail, and no other: the next one is number 1.
  void RefuseRequest(int number);
  // How many were made since then.
  int RequestCount() const;

  Accounts& accounts;
  AnalyticsLog& analytics;
  AnalyticsLog& crashes;  // what went wrong, in a file beside it
  DocumentStore& documents;
  FileStore& files;
  Functions& functions;
  PushTopics& push;
  ShareLinks& links;
  WebRequests& web;

 private:
  explicit ServiceHost(std::unique_ptr<Parts> parts);
};

}  // namespace Services
