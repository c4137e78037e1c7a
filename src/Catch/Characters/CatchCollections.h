#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Engine {
class Sprite;
}

// All designer data of the catching game by kind, in the order of the data files.
namespace Kelbo::CatchCollections {

template <class T>
std::vector<std::shared_ptr<T>> Get() {
  return Engine::App::Current().assets.All<T>();
}

// The icon of the creature, else the currency, else the hero with this guid; null
// if there is none.
std::shared_ptr<Engine::Sprite> GetSprite(const std::string& guid);

// Joins the data with what the player has saved about it.
void Load();

}  // namespace Kelbo::CatchCollections
