#pragma once

#include <functional>

#include "Engine/Scene/Component.h"

namespace Kelbo {

// The social network that an app shop or phone may bring along. An app system;
// Linux has none.
class SocialPlatform {
 public:
  virtual ~SocialPlatform() = default;
  virtual bool IsInitialized() const = 0;
  virtual void Initialize(std::function<void()> done) = 0;
  virtual void ReportActivation() = 0;
};

// Tells the social network, if there is one, that the app was opened.
class AppActivationTracker : public Engine::Component {
 public:
  void OnCreated() override;
};

}  // namespace Kelbo
