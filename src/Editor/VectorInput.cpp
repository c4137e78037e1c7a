#include "Editor/VectorInput.h"

#include <cmath>

#include "Engine/Core/Errors.h"
#include "Engine/Interface/Build.h"
#include "Engine/Text/Numbers.h"
#include "Foundation/TextUtils.h"

namespace Kelbo {

VectorInput& VectorInput::AddTo(const Engine::Ui& parent) {
  const Engine::Ui row = parent.AddRow().Named("Vector");
  return row.Object().AddComponentWith<VectorInput>([&row](VectorInput& input) {
    constexpr const char* names[] = {"X", "Y", "Z"};
    for (size_t axis = 0; axis < 3; ++axis) {
      const Engine::Ui column = row.AddColumn().Spacing(2).Grow();
      column.AddSmallText(names[axis]);
      input.fields[axis] = &column.AddInput("0");
    }
  });
}

void VectorInput::OnCreated() {
  for (size_t axis = 0; axis < 3; ++axis) {
    fields[axis]->filter = TMProUtils::OnValidateCharacterForInputField;
    fields[axis]->onChanged.Add(*this, [this, axis](const std::string& text) { OnTyped(axis, text); });
  }
  UpdateText();
}

// What turns and sums leave behind, such as -0.0000005, is nothing that anybody set.
static std::string Shown(float number) {
  constexpr double Finest = 1e4;
  return Engine::ToText(float(std::round(double(number) * Finest) / Finest) + 0.0f);
}

void VectorInput::SetVector(Engine::Vector3 vector) {
  _vector = vector;
  UpdateText();
}

void VectorInput::UpdateText() const {
  for (size_t axis = 0; axis < 3; ++axis) fields[axis]->SetTextSilently(Shown(_vector[int(axis)]));
}

// What is no number changes nothing, here or in the other fields.
void VectorInput::OnTyped(size_t axis, const std::string& text) {
  float& number = _vector[int(axis)];
  try {
    number = TMProUtils::GetValue(text);
  } catch (const Engine::FormatError&) {
    return fields[axis]->SetTextSilently(Shown(number));
  }
  if (onUpdated) onUpdated(_vector);
}

}  // namespace Kelbo
