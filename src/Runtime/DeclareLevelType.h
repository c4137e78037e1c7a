#pragma once

#include "Engine/Assets/AssetStore.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/LevelBase.h"
#include "Runtime/LevelBuilderBase.h"

namespace Kelbo {

// Declares a kind of level: its class, its stored record and what shows it. Games store the GUID.
template <class Level, class Data, class Builder>
std::shared_ptr<LevelType> DeclareLevelType(Engine::AssetStore& assets, const char* name,
                                            const char* displayName, std::string_view guid,
                                            const LevelTraits& traits) {
  return assets.Declare<LevelType>(name, [&](LevelType& type) {
    type.guid = guid;
    type.displayName = displayName;
    type.traits = traits;
    type.documentConverter = ConvertLevel<Data>;
    type.factory = []() -> std::shared_ptr<LevelBase> { return std::make_shared<Level>(); };
    type.addBuilder = [](Engine::SceneObject& object) -> LevelBuilderBase& {
      return object.AddComponent<Builder>();
    };
  });
}

}  // namespace Kelbo
