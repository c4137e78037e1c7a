#pragma once

#include <string>
#include <vector>

#include "Services/WebRequests.h"

namespace Kelbo {

// Keeps what would be sent, and fails: nobody reads the answer to a form.
class SentForms : public Services::WebRequests {
 public:
  std::vector<Services::WebRequest> sent;
  std::string Address(std::string_view setting) const override { return "https://" + std::string(setting); }
  Engine::Task<Services::WebResponse> Send(Services::WebRequest request) override {
    sent.push_back(std::move(request));
    throw Engine::Error("Nobody hears of this failure.");
    co_return Services::WebResponse();
  }
};

}  // namespace Kelbo
