#pragma once

#include <functional>
#include <string>

#include "Storage/RuleData.h"

namespace Kelbo {

// Rules as designers of the sample games write them:
//
//   if game every 20
//     game say 'Here they come!'
//   end
//
// A word is an entry's text (with _ for a space), a number, a 'text', true, false,
// NAME:VALUE for an entry that carries a value, or else a variable.
namespace RuleText {

// Finds the GUID of what a game made itself.
using FindGuid = std::function<std::string(const std::string& name)>;

// Throws FormatError for what cannot be read.
FunctionData Parse(const std::string& page, const FindGuid& findGuid);

}  // namespace RuleText
}  // namespace Kelbo
