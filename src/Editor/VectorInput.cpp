#include "Editor/VectorInput.h"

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
  for (const auto& field : fields) {
    field->filter = TMProUtils::OnValidateCharacterForInputField;
    field->onChanged.Add(*this, [this](const std::string&) { OnValueChanged(); });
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

void VectorInput::OnValueChanged() {
  for (size_t axis = 0; axis < 3; ++axis) _vector[int(axis)] = TMProUtils::GetValue(fields[axis]->Text());
  if (onUpdated) onUpdated(_vector);
}

}  // namespace Kelbo
