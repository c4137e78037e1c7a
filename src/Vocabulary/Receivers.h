#pragma once

#include "Foundation/RuleObject.h"

// Words that carry nothing: each stands before the functions of its family, so that a
// line reads "Math max 1 2".
namespace Kelbo {

class Math final : public RuleObject {};
class HapticsContext final : public RuleObject {};
class RuleDebug final : public RuleObject {};

}  // namespace Kelbo
