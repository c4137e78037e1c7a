#pragma once

#include <cstdint>
#include <string>

#include "Engine/Scene/Component.h"

namespace Engine {
class Label;
}

namespace Kelbo {

// Shows how much this run has read from the cloud and written there. It stays
// through all scenes.
class TrafficStatsUI final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> readsText, writesText;
  // {d} documents, {i} pictures, {b} bytes.
  std::string format = "{d} documents, {i} pictures, {b}";

  static std::string FormatBytes(int64_t bytes);

  void OnCreated() override;
  void OnUpdate() override;

 private:
  std::string Describe(int documents, int images, int64_t bytes) const;
};

}  // namespace Kelbo
