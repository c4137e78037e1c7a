#include "Editor/VectorInput.h"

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

void VectorInput::SetVector(Engine::Vector3 vector) {
  _vector = vector;
  UpdateText();
}

void VectorInput::UpdateText() const {
  for (size_t axis = 0; axis < 3; ++axis) fields[axis]->SetTextSilently(Engine::ToText(_vector[int(axis)]));
}

// What is no number changes nothing, here or in the other fields.
void VectorInput::OnTyped(size_t axis, const std::string& text) {
  float& number = _vector[int(axis)];
  try {
    number = TMProUtils::GetValue(text);
  } catch (const Engine::FormatError&) {
    return fields[axis]->SetTextSilently(Engine::ToText(number));
  }
  if (onUpdated) onUpdated(_vector);
}

}  // namespace Kelbo
