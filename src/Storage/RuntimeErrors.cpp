#include "Storage/RuntimeErrors.h"

namespace Kelbo {

MissingRuntimeElementException::MissingRuntimeElementException(Engine::Class type, std::string_view guid)
    : MissingKeyError("Missing element of type `" + type.FullName() + "`, guid: `" + std::string(guid) +
                      "`") {}

}  // namespace Kelbo
