#pragma once

#include <string>

#include "Foundation/ObjectID.h"

namespace Kelbo {

// How a top-down level is dressed; levels store its identifier.
class Theme : public ObjectID {
 public:
  static void Describe(Engine::Fields<Theme>& f);

  std::string identifier;
};

}  // namespace Kelbo
