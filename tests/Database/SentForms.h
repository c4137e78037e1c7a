/*
 * A web service for tests that puts submitted forms into a list, in the order they come, and can
 * be told to fail.
 */
#pragma once

#include <string>
#include <vector>

#include "Services/WebRequests.h"

namespace Kelbo {

// Keeps what would be sent.
class SentForms : public Services::WebRequests {
 public:
  struct Sent {
    std::string name;
    Services::WebForm form;
  };
  std::vector<Sent> sent;
  bool fails = false;

  std::string Address(std::string_view) const override { return ""; }
  Engine::Task<Services::WebResponse> Send(Services::WebRequest) override {
    co_return Services::WebResponse();
  }
  Engine::Task<> SendForm(std::string name, Services::WebForm form) override {
    // Comes before the throw, so a refused form is in the list as well.
    sent.push_back({std::move(name), std::move(form)});
    if (fails) throw Engine::Error("There is no connection.");
    co_return;
  }
};

}  // namespace Kelbo
