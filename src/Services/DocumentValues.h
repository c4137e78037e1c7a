#pragma once

#include <string>
#include <string_view>

#include "Engine/Core/Value.h"

// How the local document store handles field values: finding, changing, keeping
// and comparing them.
namespace Services {

using Engine::Value;

// Follows a dotted path through maps; null where there is nothing.
const Value* FindField(const Value& data, std::string_view path);

// Each replaces the values that the service works out (server time, increments,
// deletions) by what they amount to now.
void ResolveSet(Value& data);
void ApplyMerge(Value& target, const Value& data);
void ApplyUpdate(Value& target, const Value& fields);

// Maps and lists within each other, beyond what can be stored.
bool IsTooDeep(const Value& value);

// The stored form: exact, and independent of the machine. Unpack throws a
// FormatError for bytes that are no value.
std::string Pack(const Value& value);
Value Unpack(std::string_view bytes);

// Appends bytes that sort as the values do: null, booleans, numbers (integers and
// doubles together), times, texts, lists, maps. No key begins another one.
void AppendKey(std::string& key, const Value& value);
void AppendKey(std::string& key, std::string_view text);
// The same with the order turned round.
void AppendDescendingKey(std::string& key, const Value& value);

}  // namespace Services
