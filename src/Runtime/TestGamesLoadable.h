#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class CurrentGame;

// For developers: opens published games one after the other, lets each play for a
// while and tells whether an error was logged.
class TestGamesLoadable final : public Engine::Component {
 public:
  struct Subject {
    std::string name;
    std::string gameGuid;
    std::string worldGuid;
  };

  std::vector<Subject> machines;
  // An error that contains one of these does not count.
  std::vector<std::string> allowedErrors;
  float playDuration = 10;  // real seconds

  void OnStart() override;

 private:
  Engine::Routine TestAll();
  void Check(const std::string& error);
  std::string Title() const;

  SharedState<CurrentGame> _currentGame;
  bool _errorEncountered = false;
  std::shared_ptr<void> _listener;
};

}  // namespace Kelbo
