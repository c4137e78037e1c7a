#pragma once

#include <functional>
#include <memory>

#include "Engine/Core/Errors.h"
#include "Engine/Scene/Component.h"
#include "Runtime/IParameter.h"
#include "Widgets/ToggleStrip.h"

namespace Engine {
class Ui;
}

namespace Kelbo {

// Edits one value. Each change goes through the value's own setter, whose event tells
// the editor; a view saves nothing.
class ParameterUI : public Engine::Component {
 public:
  // Throws CastError for a value that is not of the view's kind, and shows nothing.
  virtual void ShowParameter(std::shared_ptr<IParameter> parameter) = 0;

 protected:
  using Items = std::vector<std::shared_ptr<const IDataProvider>>;
  // Only what the player chooses from then on is told. -1 chooses nothing.
  void Offer(ToggleStrip& strip, const Items& items, int chosen, std::function<void(int)> onChosen);

  template <class T>
  static std::shared_ptr<T> Cast(const auto& object) {
    auto cast = std::dynamic_pointer_cast<T>(object);
    if (!cast && object) throw Engine::CastError("This view is for other values.");
    return cast;
  }
};

template <class TParamVal, class TParam>
class ParameterUIOf : public ParameterUI {
 public:
  std::shared_ptr<TParamVal> parameter;
  std::shared_ptr<TParam> type;

  void ShowParameter(std::shared_ptr<IParameter> param) final {
    auto value = Cast<TParamVal>(param);
    type = Cast<TParam>(value->Type());
    parameter = std::move(value);
    Initialize();
  }

 protected:
  virtual void Initialize() = 0;
};

// Shows each value in the view that its type names.
class ParameterUIFactory final : public Engine::Component {
 public:
  // ---- Set by the scene
  Engine::Ref<Engine::SceneObject> content;
  Engine::Ref<ToggleStrip> headerStrip;

  Engine::Event<int> onHeaderElementSelected;

  void DisplayHeader(const ToggleStrip::Items& items, int initialSelection, const std::string& subject = "");
  void ShowParameterValue(std::shared_ptr<IParameter> value);
  void Clear();

 private:
  Engine::Ref<ParameterUI> _parameterValueUI;
};

}  // namespace Kelbo
