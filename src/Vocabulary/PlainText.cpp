/*
 * Turns rule values into text for display. PlainText looks at the class of a referenced value and
 * picks a name or a list of names for the kinds it knows; everything else falls back to the
 * value's own ToText.
 */
#include "Vocabulary/PlainText.h"

#include "Engine/Audio/AudioClip.h"
#include "RuleSystem/EvaluationContext.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Runtime/World.h"
#include "Tables/ColorLibrary.h"

namespace Kelbo {
namespace {

std::string NamesOf(const InstanceList& list) {
  std::string names;
  for (const auto& instance : list.items) {
    // Empty references are skipped before the separator is added, so a list of A, an empty entry
    // and B gives "A, B".
    if (!instance) continue;
    RuleLimits::CheckText(names.size());
    names += (names.empty() ? "" : ", ") + instance->GetEntity().entityName;
  }
  return names;
}

}  // namespace

std::string PlainText(const RuleValue& value) {
  // Absent values leave here, before any branch below dereferences what it gets.
  if (value.Tag() != RuleValueType::Reference || value.IsAbsent()) return value.ToText();
  const Engine::Class type = value.GetValueType();
  // The class tested and the holder asked for must match: instances are held by Engine::Ref, the
  // other kinds by shared_ptr.
  if (type == Engine::Class::Of<Instance>())
    return value.GetValue<Engine::Ref<Instance>>()->GetEntity().entityName;
  if (type == Engine::Class::Of<InstanceList>())
    return NamesOf(*value.GetValue<std::shared_ptr<InstanceList>>());
  if (type == Engine::Class::Of<TextList>()) return value.GetValue<std::shared_ptr<TextList>>()->Join(", ");
  if (type == Engine::Class::Of<ColorData>())
    return value.GetValue<std::shared_ptr<ColorData>>()->displayName;
  if (type == Engine::Class::Of<Engine::AudioClip>())
    return value.GetValue<std::shared_ptr<Engine::AudioClip>>()->name;
  if (type == Engine::Class::Of<World>()) return PlainText(*value.GetValue<std::shared_ptr<World>>());
  return value.ToText();
}

std::string PlainText(const World& world) {
  return "(" + std::to_string(world.Position().x) + ", " + std::to_string(world.Position().y) + ")";
}

}  // namespace Kelbo
