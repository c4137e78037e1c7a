#pragma once

#include <memory>
#include <optional>
#include <string>

#include "Engine/Core/Value.h"

namespace Engine {
class Texture;
}

namespace Kelbo {

// Something that was painted and not saved yet: its document and its pixels. It lies on this
// device, so that it outlives whatever ends the program.
struct BegunPainting {
  Engine::Value document;
  std::shared_ptr<Engine::Texture> picture;

  bool operator==(const BegunPainting& other) const;

  // New ones, changes and copies of each original have names of their own. `kind` is that of the
  // new one; without an original there is none.
  static std::string NameOf(std::string kind, const std::string& original, const std::string& painted);

  // Nothing where there is none, or where its file is damaged.
  static std::optional<BegunPainting> Find(const std::string& name);
  // Throws a FileError where there is no room.
  void Keep(const std::string& name) const;
  static void Forget(const std::string& name);
};

}  // namespace Kelbo
