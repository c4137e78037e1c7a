#pragma once

#include <functional>
#include <map>

#include "Services/Connection.h"
#include "Services/WebRequests.h"
#include "Services/Worker.h"

namespace Services {

// Real requests, but for addresses that a service on this machine answers.
class LocalWebRequests : public WebRequests {
 public:
  using Addresses = std::map<std::string, std::string, std::less<>>;
  using Site = std::function<Task<std::vector<uint8_t>>(std::string url, size_t maxBytes)>;

  // Forms without an address go into the file, each as a line of JSON.
  LocalWebRequests(Engine::Scheduler& scheduler, Addresses addresses, std::string formsFile,
                   const Connection& connection);
  ~LocalWebRequests() override;

  // Addresses that begin so are read through the function.
  void AddSite(std::string prefix, Site site) { _sites[std::move(prefix)] = std::move(site); }

  std::string Address(std::string_view setting) const override;
  Task<WebResponse> Send(WebRequest request) override;
  Task<> SendForm(std::string setting, WebForm form) override;

 private:
  Addresses _addresses;
  std::string _formsFile;
  const Connection& _connection;
  std::map<std::string, Site> _sites;
  std::atomic<bool> _closing = false;
  Worker _worker;
};

}  // namespace Services
