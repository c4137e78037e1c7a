#pragma once

#include "Catch/Core/IPlayer.h"
#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

// What the player carries in the catch world, and has not brought to the ship yet.
class CarriedSave : public Editable<CarriedSave, SaveObject> {
 public:
  static void Describe(Engine::Fields<CarriedSave>& f) { f.Field("cargo", &CarriedSave::cargo); }

  IPlayer::Cargo cargo;
};

}  // namespace Kelbo
