#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "Engine/Core/Task.h"
#include "Engine/Core/Value.h"

namespace Services {

using Engine::Task;

struct WebRequest {
  std::string url;  // http or https
  // Fields of a form, which is posted; without any, the address is read.
  std::vector<std::pair<std::string, std::string>> form;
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

  Task<Engine::Value> GetJson(std::string url);
};

}  // namespace Services
