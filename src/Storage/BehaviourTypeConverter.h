#pragma once

#include <string>

#include "Engine/Core/Value.h"

// The kind of a behaviour, as older documents name it in a text.
namespace Kelbo::BehaviourTypeConverter {

// A retired name reads as its successor. What is no text throws ArgumentError.
std::string FromDocument(const Engine::Value& value);
inline Engine::Value ToDocument(const std::string& behaviourType) { return behaviourType; }

}  // namespace Kelbo::BehaviourTypeConverter
