#include "EditorUI/Parameters/EntryViews.h"

#include "Behaviours/SpriteNames.h"
#include "Content/CustomSprite.h"
#include "Database/CurrentUser.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/VectorInput.h"
#include "EditorUI/EditorUIEvents.h"
#include "EditorUI/PaintedOriginals.h"
#include "EditorUI/Workshop/WorkshopStage.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/Slider.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Text/Numbers.h"
#include "Foundation/CreationState.h"
#include "Foundation/MathUtils.h"
#include "Foundation/TextUtils.h"
#include "RuleSystem/AniNumber.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/Tags.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RuleBase.h"
#include "Tables/ColorLibrary.h"
#include "Widgets/ColorCreator.h"
#include "Widgets/TagsInput.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {
namespace {

std::string GetValueString(float value) { return Engine::FormatNumber(value, "0.##"); }

}  // namespace

// ---- Numbers

template <class TParamVal, class TParam>
void SliderParameterUI<TParamVal, TParam>::Initialize() {
  slider->SetRange(this->type->minValue, this->type->maxValue);
  slider->SetValueSilently(Current());
  slider->onChanged.Remove(*this);
  slider->onChanged.Add(*this, [this](float value) { OnSliderValueChanged(value); });
  displayValue->SetTextSilently(GetValueString(Current()));
  displayValue->filter = TMProUtils::OnValidateCharacterForInputField;
  Tell();
}

template <class TParamVal, class TParam>
void SliderParameterUI<TParamVal, TParam>::OnSliderValueChanged(float value) {
  displayValue->SetTextSilently(GetValueString(FloatExtensions::RoundToNearest(value, roundToNearest)));
  if (this->type->isInteractive) SetValueRounded();
  Tell();
}

template <class TParamVal, class TParam>
void SliderParameterUI<TParamVal, TParam>::OnSliderPointerUp() {
  SetValueRounded();
  Tell();
}

template <class TParamVal, class TParam>
void SliderParameterUI<TParamVal, TParam>::SetValueRounded() {
  StoreRounded(FloatExtensions::RoundToNearest(slider->Value(), roundToNearest));
}

// Numbers beyond the slider's ends are allowed. What is no number changes nothing.
template <class TParamVal, class TParam>
void SliderParameterUI<TParamVal, TParam>::OnInputFieldChanged(const std::string& text) {
  // Looking at the field must not round the number behind it.
  if (text == GetValueString(Current())) return;
  try {
    const float value = TMProUtils::GetValue(text);
    slider->SetValueSilently(value);
    displayValue->SetTextSilently(GetValueString(value));
    StoreTyped(value);
  } catch (const Engine::FormatError&) {
    displayValue->SetTextSilently(GetValueString(Current()));
  }
  Tell();
}

template class SliderParameterUI<ParameterValue<Number>, NumberParameterType>;
template class SliderParameterUI<ParameterValue<std::shared_ptr<AniNumber>>, AniNumberParameterType>;

float AniNumberParameterUI::Current() const { return float(parameter->Get()->GetSettledValue()); }

void AniNumberParameterUI::StoreTyped(float value) {
  parameter->SetValueUnprocessed(std::make_shared<AniNumber>(Number(value)));
}

void FloatParameterCounterUI::Initialize() {
  ShowValue();
  incrementButton->onClick.Remove(*this);
  incrementButton->onClick.Add(*this, [this] { Increment(); });
  decrementButton->onClick.Remove(*this);
  decrementButton->onClick.Add(*this, [this] { Decrement(); });
  applyToAllToggle->onChanged.Remove(*this);
  applyToAllToggle->onChanged.Add(*this, [this](bool apply) { ToggleApplyToAll(apply); });
}

void FloatParameterCounterUI::Step(float change) {
  parameter->Set(Number(float(parameter->Get()) + change));
  ShowValue();
}

void FloatParameterCounterUI::ShowValue() {
  displayValue->Object().SetActive(showValue);
  displayValue->SetText(Engine::FormatNumber(float(parameter->Get()), "F1"));
}

// ---- Texts

void TextParameterUI::Initialize() {
  text->SetTextSilently(parameter->Get());
  text->onChanged.Remove(*this);
  text->onChanged.Add(*this, [this](const std::string& typed) { parameter->Set(typed); });
}

void TextListParameterUI::Initialize() { text->SetText(parameter->Get()->Join(",")); }

// ---- Composed ones

void VectorParameterUI::Initialize() {
  input->SetVector(parameter->Get());
  input->onUpdated = [this](Engine::Vector3 vector) { parameter->Set(vector); };
}

void ColorParameterUI::Initialize() {
  // Where nothing is chosen yet, the palette shows.
  const auto& color = parameter->Get();
  colorCreator->Initialize(color && colorCreator->colorLibrary->IsValid(*color) ? color : nullptr);
  colorCreator->onColorChanged.Remove(*this);
  colorCreator->onColorChanged.Add(
      *this, [this](const std::shared_ptr<ColorData>& color) { OnColorUpdated(color); });
}

namespace {
std::shared_ptr<Tags> CopyOf(const std::shared_ptr<Tags>& tags) {
  return tags ? std::static_pointer_cast<Tags>(tags->Clone()) : std::make_shared<Tags>();
}
}  // namespace

void TagsParameterUI::Initialize() {
  input->Initialize([this] { return CopyOf(parameter->Get()); });
  input->onValuesUpdated.Remove(*this);
  input->onValuesUpdated.Add(*this, [this](const std::shared_ptr<Tags>& tags) { UpdateValues(tags); });
}

void TagsParameterUI::UpdateValues(const std::shared_ptr<Tags>& tags) { parameter->Set(CopyOf(tags)); }

// ---- Made in workshops

void ModelParameterUI::Initialize() {
  buttonCaption->SetText(parameter->Get().empty() ? modelCreateCaption : modelEditCaption);
}

void ModelParameterUI::OnWorkshopTapped() {
  const std::string guid = OpenWorkshop(parameter->Get());
  if (parameter->Get() != guid) parameter->Set(guid);
}

void SpriteParameterUI::Initialize() {
  const auto events = StateOf<EditorUIEvents>();
  events->onSpriteSelected.Remove(*this);
  events->onSpriteSelected.Add(*this, [this](const std::string& guid) { OnSpriteSelected(guid); });
  Refresh();
}

void SpriteParameterUI::Refresh() {
  const auto sprite = StateOf<CustomSpriteLibrary>()->GetCustomSprite(parameter->Get());
  name->SetText(sprite ? sprite->Title() : "No picture yet");
  const bool isPainted = sprite && sprite->spriteSheet;
  picture->Object().SetActive(isPainted);
  if (isPainted) picture->Load(sprite->Icon());
  const bool isOwn = sprite && sprite->data.author == StateOf<CurrentUser>()->user.guid;
  editButton->SetActive(isOwn);
  cloneButton->SetActive(isPainted);
}

// A picture with moves would stand still until one of them is chosen. A copy goes on as its original did.
static void ChooseMove(const IParameter& picture, const std::string& spriteGuid) {
  const auto sprite = StateOf<CustomSpriteLibrary>()->GetCustomSprite(spriteGuid);
  const auto ability =
      std::dynamic_pointer_cast<PropertyRule>(StateOf<SelectedInstanceData>()->SelectedAbility());
  if (!sprite || !ability || ability->State()->GetParameter(*picture.Type()) != &picture) return;
  const auto before = StateOf<CustomSpriteLibrary>()->GetCustomSprite(picture.Get<std::string>());
  const std::string animGuid = RuntimeBase::DeriveGuid(ability->Guid(), "anim");
  for (const auto& value : ability->State()->ParametersValues()) {
    if (value->Type()->guid != animGuid) continue;
    const auto chosen = value->Get<std::string>();
    const SpriteAnimData* old = before ? before->GetSpriteAnim(chosen) : nullptr;
    std::string anim = FindAnim(sprite.get(), chosen, old ? old->name : "");
    if (!sprite->GetSpriteAnim(anim)) anim = sprite->Anims().empty() ? "" : sprite->Anims().front().guid;
    value->SetValue(RuleValue::Create(anim));
  }
}

void SpriteParameterUI::OnSpriteSelected(const std::string& spriteGuid) {
  ChooseMove(*parameter, spriteGuid);
  parameter->Set(spriteGuid);
  Refresh();
}

void SpriteParameterUI::Edit() { Paint(false).Detach(); }
void SpriteParameterUI::Clone() { Paint(true).Detach(); }

Engine::Task<> SpriteParameterUI::Paint(bool onCopy) {
  const Engine::Ref<SpriteParameterUI> self = this;
  const std::string guid = parameter->Get();
  const Engine::Task<bool> fetching = PaintedOriginals::FetchSprite(guid);
  const bool isThere = co_await fetching;
  const auto original = StateOf<CustomSpriteLibrary>()->GetCustomSprite(guid);
  if (!isThere || !self || (onCopy && !original)) co_return;
  const auto current = StateOf<CurrentCustomSprite>();
  current->spriteData = onCopy ? original->Clone() : original;
  current->currentSpriteGuid = guid;
  StateOf<EditorUIEvents>()->onGoToSpriteCreator();
}

}  // namespace Kelbo
