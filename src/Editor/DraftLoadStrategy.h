#pragma once

#include "Foundation/StatefulObject.h"
#include "Runtime/Bootstrapper.h"

namespace Kelbo {

class OpenGame;

// A draft from the cloud. The open game learns what is stored of it.
class DraftLoadStrategy final : public RemoteLoadStrategy {
 public:
 private:
  void OnRead(const GameData& game, const GameDataStore& content) override;

  SharedState<OpenGame> _openGame;
};

}  // namespace Kelbo
