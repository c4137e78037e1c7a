/*
 * Finds out what a class is called and what it derives from, out of the type information that the
 * C++ ABI keeps. Names are made on first use and held in one table for all threads; bases are
 * found by walking the ABI's records anew each time.
 */
#include "Engine/Core/Class.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>
#include <mutex>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Ref.h"

namespace Engine {
namespace {

struct Names {
  std::string shortName;
  std::string fullName;
};

Names MakeNames(const std::type_info& type) {
  int status = 0;
  std::unique_ptr<char, void (*)(void*)> text(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                              std::free);
  // If the name cannot be demangled, the raw one is used.
  std::string name = text ? text.get() : type.name();
  Names names;
  for (size_t i = 0; i < name.size(); ++i) {
    bool separator = name.compare(i, 2, "::") == 0;
    names.fullName += separator ? '.' : name[i];
    // Skips the second colon, so that `::` becomes a single dot.
    i += separator;
  }
  // Template arguments go first, as they may hold dots too: `A.List<B.C>` gives `List`, not `C>`.
  std::string outer = names.fullName.substr(0, names.fullName.find('<'));
  names.shortName = outer.substr(outer.rfind('.') + 1);
  return names;
}

const Names& NamesOf(const std::type_info& type) {
  static std::mutex mutex;
  static std::unordered_map<std::type_index, Names> known;
  std::lock_guard lock(mutex);
  auto found = known.find(type);
  if (found == known.end()) found = known.emplace(type, MakeNames(type)).first;
  // The reference outlives the lock: entries are not removed, and an unordered_map leaves them in
  // place as it grows.
  return found->second;
}

bool DerivesFrom(const std::type_info& type, const std::type_info& base) {
  if (type == base) return true;
  if (auto* single = dynamic_cast<const abi::__si_class_type_info*>(&type))
    return DerivesFrom(*single->__base_type, base);
  // The record for several, virtual or non-public bases. Access is not looked at, so a private
  // base counts as well.
  if (auto* many = dynamic_cast<const abi::__vmi_class_type_info*>(&type)) {
    for (unsigned i = 0; i < many->__base_count; ++i)
      if (DerivesFrom(*many->__base_info[i].__base_type, base)) return true;
  }
  return false;
}

}  // namespace

const std::string& Class::Name() const { return NamesOf(*_type).shortName; }
const std::string& Class::FullName() const { return NamesOf(*_type).fullName; }
bool Class::IsA(Class other) const { return DerivesFrom(*_type, *other._type); }

void ThrowMissing(const std::type_info& type) {
  throw MissingObjectError("The " + Class(type).Name() + " is gone or was never set.");
}

}  // namespace Engine
