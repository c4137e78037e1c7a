#pragma once

#include "Runtime/Bootstrapper.h"

namespace Kelbo {

class OpenGame;

// A draft from the cloud. The open game learns what is stored of it.
class DraftLoadStrategy final : public RemoteLoadStrategy {
 public:
  DraftLoadStrategy();

 private:
  void OnRead(const GameData& game, const GameDataStore& content) override;

  std::shared_ptr<OpenGame> _openGame;
};

}  // namespace Kelbo
