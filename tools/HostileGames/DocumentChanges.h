#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Value.h"
#include "Engine/Math/Random.h"
#include "tools/HostileGames/RandomRules.h"

namespace Kelbo {

class Property;

// Damages the stored content of a game at random, as a fault, an old version or ill
// will could.
class DocumentChanges {
 public:
  // Pieces are taken from all these contents.
  DocumentChanges(const RuntimeLibrary& library, const std::vector<Engine::Value>& contents);

  void Apply(Engine::Value& content, Engine::Random& random) const;

 private:
  using Change = void (DocumentChanges::*)(Engine::Value& content, Engine::Random& random) const;

  // ---- Any part
  void ReplaceValue(Engine::Value& content, Engine::Random& random) const;
  void ChangeNumber(Engine::Value& content, Engine::Random& random) const;
  void RemoveField(Engine::Value& content, Engine::Random& random) const;
  void SwapGuid(Engine::Value& content, Engine::Random& random) const;
  void CopyRecord(Engine::Value& content, Engine::Random& random) const;
  void Multiply(Engine::Value& content, Engine::Random& random) const;
  void Shuffle(Engine::Value& content, Engine::Random& random) const;
  // ---- What games are made of
  void AddKinds(Engine::Value& content, Engine::Random& random) const;
  void AddRule(Engine::Value& content, Engine::Random& random) const;
  void CrowdInstances(Engine::Value& content, Engine::Random& random) const;

  Engine::Value OddValue(Engine::Random& random) const;
  Engine::Value StoredKind(const Property& kind, Engine::Random& random) const;

  std::vector<std::string> _guids;
  std::vector<std::shared_ptr<Property>> _kinds;
  std::vector<Engine::Value> _parameters;  // that some kind has
  RandomRules _rules;
};

}  // namespace Kelbo
