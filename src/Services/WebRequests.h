#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "Engine/Core/Task.h"
#include "Engine/Core/Value.h"

namespace Services {

using Engine::Task;

using WebForm = std::vector<std::pair<std::string, std::string>>;  // fields with their texts

struct WebRequest {
  std::string url;  // http or https
  WebForm form;     // is posted; without fields, the address is read
  double timeoutSeconds = 20;
  size_t maxBytes = 16u << 20;
};

struct WebResponse {
  int status = 0;
  std::string contentType;
  std::vector<uint8_t> body;
};

// Requests to other machines. A status of 400 or more fails the task, too.
class WebRequests {
 public:
  virtual ~WebRequests() = default;
  // An address that is a setting; empty while it is not set.
  virtual std::string Address(std::string_view setting) const = 0;
  virtual Task<WebResponse> Send(WebRequest request) = 0;
  // To the address of that setting. While it is not set, the service keeps what arrives.
  virtual Task<> SendForm(std::string setting, WebForm form) = 0;

  Task<Engine::Value> GetJson(std::string url);
};

}  // namespace Services
