#pragma once

#include <string>

#include "EditorUI/Parameters/ParameterUI.h"
#include "Engine/Core/Task.h"
#include "Runtime/EditorParameters.h"
#include "Runtime/ParameterKinds.h"

namespace Engine {
class Button;
class Label;
class Slider;
class TextField;
class Toggle;
}  // namespace Engine

// Views of values that are typed, dragged, counted or made elsewhere.
namespace Kelbo {

class ColorCreator;
class TagsInput;
class Thumbnail;
class VectorInput;

// A slider with a field beside it, which takes any number.
template <class TParamVal, class TParam>
class SliderParameterUI : public ParameterUIOf<TParamVal, TParam> {
 public:
  Engine::Ref<Engine::Slider> slider;
  Engine::Ref<Engine::TextField> displayValue;
  float roundToNearest = 1;  // the slider's step
  std::function<void()> onValueChanged;

  void OnSliderValueChanged(float value);
  void OnSliderPointerUp();
  void OnInputFieldChanged(const std::string& text);

 protected:
  void Initialize() override;
  virtual float Current() const = 0;
  virtual void StoreRounded(float value) = 0;
  virtual void StoreTyped(float value) = 0;

 private:
  void SetValueRounded();
  void Tell() const {
    if (onValueChanged) onValueChanged();
  }
};

class NumberParameterUI final : public SliderParameterUI<ParameterValue<Number>, NumberParameterType> {
 protected:
  float Current() const override { return float(parameter->Get()); }
  void StoreRounded(float value) override { parameter->Set(Number(value)); }
  void StoreTyped(float value) override { parameter->SetValueUnprocessed(Number(value)); }
};

// Edits what the number is while nothing moves it.
class AniNumberParameterUI final
    : public SliderParameterUI<ParameterValue<std::shared_ptr<AniNumber>>, AniNumberParameterType> {
 protected:
  float Current() const override;
  void StoreRounded(float value) override { StoreTyped(value); }
  void StoreTyped(float value) override;
};

class FloatParameterCounterUI final
    : public ParameterUIOf<FloatInstanceParameter, IncrementedFloatParameterType> {
 public:
  Engine::Ref<Engine::Button> incrementButton, decrementButton;
  Engine::Ref<Engine::Toggle> applyToAllToggle;
  Engine::Ref<Engine::Label> displayValue;
  bool showValue = true;

  void Increment() { Step(type->increment); }
  void Decrement() { Step(-type->increment); }
  void ToggleApplyToAll(bool apply) { parameter->SetApplyToAll(apply); }

 protected:
  void Initialize() override;

 private:
  void Step(float change);
  void ShowValue();
};

class TextParameterUI final : public ParameterUIOf<ParameterValue<std::string>, StringParameterType> {
 public:
  Engine::Ref<Engine::TextField> text;

 protected:
  void Initialize() override;
};

// Only shows them.
class TextListParameterUI final
    : public ParameterUIOf<ParameterValue<std::shared_ptr<TextList>>, TextListParameterType> {
 public:
  Engine::Ref<Engine::Label> text;

 protected:
  void Initialize() override;
};

class VectorParameterUI final : public ParameterUIOf<ParameterValue<Engine::Vector3>, VectorParameterType> {
 public:
  Engine::Ref<VectorInput> input;

 protected:
  void Initialize() override;
};

class ColorParameterUI final
    : public ParameterUIOf<ParameterValue<std::shared_ptr<ColorData>>, ColorParameterType> {
 public:
  Engine::Ref<ColorCreator> colorCreator;
  void OnColorUpdated(const std::shared_ptr<ColorData>& color) { parameter->Set(color); }

 protected:
  void Initialize() override;
};

class TagsParameterUI final : public ParameterUIOf<ParameterValue<std::shared_ptr<Tags>>, TagsParameterType> {
 public:
  Engine::Ref<TagsInput> input;
  void UpdateValues(const std::shared_ptr<Tags>& tags);

 protected:
  void Initialize() override;
};

// Opens the workshop with the model; without one it makes one first.
class ModelParameterUI final : public ParameterUIOf<ParameterValue<std::string>, ModelParameterType> {
 public:
  Engine::Ref<Engine::Label> buttonCaption;
  std::string modelCreateCaption = "Build a model", modelEditCaption = "Change the model";

  void OnWorkshopTapped();

 protected:
  void Initialize() override;
};

// Picks a painted picture, or opens it for painting: one's own itself, any other as a copy.
class SpriteParameterUI final : public ParameterUIOf<ParameterValue<std::string>, StringParameterType> {
 public:
  Engine::Ref<Engine::SceneObject> editButton, cloneButton;
  Engine::Ref<Engine::Label> name;
  Engine::Ref<Thumbnail> picture;

  void OnSpriteSelected(const std::string& spriteGuid);
  void Edit();
  void Clone();

 protected:
  void Initialize() override;

 private:
  Engine::Task<> Paint(bool onCopy);
  void Refresh();
};

}  // namespace Kelbo
