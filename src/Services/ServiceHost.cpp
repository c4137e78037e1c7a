/*
 * Builds the services of one data folder, wires them together and hands them out through their
 * interfaces. One connection record is shared by sign-in, the document store and web requests;
 * files, functions, links and push are built on the document store. The switches for being offline
 * and for refusing a request only change that record. Rescuing data works on the folder's files
 * without a host and comes before one is built.
 */
#include "Services/ServiceHost.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "Services/AccountDatabase.h"
#include "Services/DocumentDatabase.h"
#include "Services/LocalAccounts.h"
#include "Services/LocalAnalyticsLog.h"
#include "Services/LocalDocumentStore.h"
#include "Services/LocalFileStore.h"
#include "Services/LocalFunctions.h"
#include "Services/LocalPushTopics.h"
#include "Services/LocalShareLinks.h"
#include "Services/LocalWebRequests.h"

namespace Services {

namespace {

// Without the file there are no addresses. A failure halfway is logged, and the addresses read
// before it stay.
LocalWebRequests::Addresses ReadAddresses(const std::string& file) {
  LocalWebRequests::Addresses addresses;
  if (!Engine::Files::Exists(file)) return addresses;
  try {
    Value settings = Engine::Json::Parse(Engine::Files::ReadText(file));
    if (const Value* set = settings.Find("addresses"))
      for (const auto& [name, address] : set->AsMap()) addresses[name] = address.AsText();
  } catch (const Engine::Error& error) {
    Engine::Log::Error("The settings in '" + file + "' cannot be read: " + error.what());
  }
  return addresses;
}

}  // namespace

// Members are built in the order of their declaration and destroyed in reverse. So the connection
// comes first and the document store precedes what is built on it.
struct ServiceHost::Parts {
  Parts(Engine::Scheduler& scheduler, const ServiceOptions& options)
      : accounts(scheduler, options.folder, options.device, connection),
        documents(scheduler, options.folder + "/documents.db", accounts, connection, options.asServer),
        files(documents),
        functions(documents, options.folder),
        links(documents),
        push(documents, accounts, options.folder + "/" + options.device + ".push"),
        analytics(scheduler, options.folder + "/analytics.log"),
        crashes(scheduler, options.folder + "/crashes.log"),
        web(scheduler, ReadAddresses(options.folder + "/services.json"), options.folder + "/forms.log",
            connection) {
    // The function keeps a pointer to this object, which therefore must stay where it is on the
    // heap. As the last member, web goes before the files it calls.
    web.AddSite(files.Root(),
                [this](std::string url, size_t maxBytes) { return files.Download(url, maxBytes); });
  }

  Connection connection;
  LocalAccounts accounts;
  LocalDocumentStore documents;
  LocalFileStore files;
  LocalFunctions functions;
  LocalShareLinks links;
  LocalPushTopics push;
  LocalAnalyticsLog analytics, crashes;
  LocalWebRequests web;
};

// Both results are taken before they are combined; a short-circuit would leave the documents
// unrescued whenever the accounts were damaged.
bool ServiceHost::RescueData(const std::string& folder) {
  const bool accounts = AccountDatabase::Rescue(folder + "/accounts.db");
  const bool documents = DocumentDatabase::Rescue(folder + "/documents.db");
  return accounts || documents;
}

void ServiceHost::NameEditor(const std::string& folder, const std::string& email, bool isEditor) {
  const std::string account = AccountDatabase(folder + "/accounts.db").FindAccount(email);
  DocumentDatabase(folder + "/documents.db")
      .Apply({{WriteBatch::Kind::Update, {"users", account}, Value::Map({{"isAdmin", isEditor}})}},
             {"", true});
}

ServiceHost::ServiceHost(Engine::Scheduler& scheduler, ServiceOptions options)
    : ServiceHost(std::make_unique<Parts>(scheduler, options)) {}

// The references bind to _parts, not to the emptied parameter. That relies on _parts being
// declared before them.
ServiceHost::ServiceHost(std::unique_ptr<Parts> parts)
    : _parts(std::move(parts)),
      accounts(_parts->accounts),
      analytics(_parts->analytics),
      crashes(_parts->crashes),
      documents(_parts->documents),
      files(_parts->files),
      functions(_parts->functions),
      push(_parts->push),
      links(_parts->links),
      web(_parts->web) {}

// Defined here because the unique_ptr can delete Parts only where that type is complete.
ServiceHost::~ServiceHost() = default;

ServiceHost& ServiceHost::AddTo(Engine::App& app, ServiceOptions options) {
  auto host = std::make_shared<ServiceHost>(app.scheduler, std::move(options));
  app.AddSystem(host);
  // Each pointer shares ownership of the whole host, so the host lives as long as any service is
  // held. T is the interface type of the reference.
  auto add = [&]<class T>(T& service) { app.AddSystem(std::shared_ptr<T>(host, &service)); };
  add(host->accounts);
  add(host->analytics);
  add(host->documents);
  add(host->files);
  add(host->functions);
  add(host->push);
  add(host->links);
  add(host->web);
  return *host;
}

Engine::Task<> ServiceHost::CheckAndFix() {
  return _parts->documents.Serve([](DocumentDatabase&, const Caller&) {});
}

void ServiceHost::SetOffline(bool offline) { _parts->connection.offline = offline; }
bool ServiceHost::IsOffline() const { return _parts->connection.offline; }

// Counting starts again from zero, so after RefuseRequest(3) two requests pass and the third
// fails.
void ServiceHost::RefuseRequest(int number) {
  _parts->connection.requests = 0;
  _parts->connection.refused = number;
}
int ServiceHost::RequestCount() const { return _parts->connection.requests; }

}  // namespace Services
