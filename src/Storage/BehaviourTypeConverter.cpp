/*
 * Reads a behaviour type from a document value: "BehaviourWalk" becomes "BehaviourMove", other
 * text passes unchanged, and null or another kind of value throws an ArgumentError.
 */
#include "Storage/BehaviourTypeConverter.h"

#include "Engine/Core/Errors.h"
#include "Engine/Text/Format.h"

namespace Kelbo {

std::string BehaviourTypeConverter::FromDocument(const Engine::Value& value) {
  if (value.IsNull()) throw Engine::ArgumentError("The argument \"value\" is missing.");
  if (value.GetKind() != Engine::Value::Kind::Text)
    throw Engine::ArgumentError(
        Engine::Format("Unexpected data: {0}", Engine::Value::NameOf(value.GetKind())));
  return value.AsText() == "BehaviourWalk" ? "BehaviourMove" : value.AsText();
}

}  // namespace Kelbo
