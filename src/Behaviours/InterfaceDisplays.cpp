#include "Behaviours/InterfaceDisplays.h"

#include <algorithm>

#include "Behaviours/InstancePropertyUISprite.h"
#include "Behaviours/ParameterSetup.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Runtime/Entity.h"
#include "Runtime/Game.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/Stage.h"
#include "Tables/IconLibrary.h"

namespace Kelbo {
namespace {

using Color = std::shared_ptr<ColorData>;
using Engine::Ref;
using Engine::Vector3;

// Shows its values anew whenever one of them changes.
template <class T>
class Display : public InstanceUIProperty<T> {
 public:
  void OnInstanceReloaded() override {
    InstanceUIProperty<T>::OnInstanceReloaded();
    OnParameterUpdated();
  }
  void ApplyPropertyState(const PropertyState& state) override {
    InstanceUIProperty<T>::ApplyPropertyState(state);
    OnParameterUpdated();
  }
  void OnParameterUpdated() override {
    if (this->_primaryComponent) Refresh(*this->_primaryComponent);
  }

 protected:
  virtual void Refresh(T& part) = 0;
};

constexpr auto FullSize = [](VectorParameterType& type) {
  type.defaultValue = Vector3::One;
  type.isPerInstance = true;
};

// ---- Bar

class InstancePropertyUIBar final : public Display<Engine::Image> {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIBar>& f) {
    f.Base<InstanceUIPropertyBase>()
        .Bind("value", &InstancePropertyUIBar::_value)
        .Bind("color", &InstancePropertyUIBar::_color);
  }

 private:
  void Refresh(Engine::Image& bar) override {
    bar.fillAmount = _value.Value();
    bar.color = ColorOf(_color.Value());
  }
  InstanceParameter<Number> _value;
  InstanceParameter<Color> _color;
};
class PropertyUIBar final : public PropertyOf<PropertyUIBar, InstancePropertyUIBar, UIProperty> {
 public:
  static void Describe(Engine::Fields<PropertyUIBar>& f) {
    f.Base<UIProperty>().Bind("value", &PropertyUIBar::_value).Bind("color", &PropertyUIBar::_color);
  }
  PropertyUIBar() {
    guid = "f18690e1-344c-4cd7-b8ea-d868437054db";
    handlerName = "Bar";
    description = "Fills up from 0 to 1.";
    AddUIKey("bar");
    _value = AddParameter<NumberParameterType>("value", "Full", NumberBetween(0, 1, 1));
    _color = AddParameter<ColorParameterType>("color", "Colour", ColorNamed("green"));
  }

 private:
  std::shared_ptr<NumberParameterType> _value;
  std::shared_ptr<ColorParameterType> _color;
};

// ---- Health bar

class InstancePropertyUIHealthBar final : public Display<Engine::Image> {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIHealthBar>& f) {
    f.Base<InstanceUIPropertyBase>()
        .Bind("targetEntity", &InstancePropertyUIHealthBar::_targetEntity)
        .Bind("color", &InstancePropertyUIHealthBar::_color);
  }
  // Without a target it stays as it was.
  void UpdateProperty(Game& game) override {
    Instance* target = _targetEntity ? game.GetStage()->FindFirst(*_targetEntity) : nullptr;
    if (target && !(_target == target)) {
      _target = target;
      _targetHealth = target->GetProperty<IHealth>();
    }
    if (_primaryComponent && _targetHealth && _targetHealth->MaxHealth() > 0)
      _primaryComponent->fillAmount = _targetHealth->Health() / _targetHealth->MaxHealth();
  }

 private:
  void Refresh(Engine::Image& bar) override { bar.color = ColorOf(_color.Value()); }
  Ref<Entity> _targetEntity;
  InstanceParameter<Color> _color;
  Ref<Instance> _target;
  Ref<IHealth> _targetHealth;
};
class PropertyUIHealthBar final
    : public PropertyOf<PropertyUIHealthBar, InstancePropertyUIHealthBar, UIProperty> {
 public:
  static void Describe(Engine::Fields<PropertyUIHealthBar>& f) {
    f.Base<UIProperty>()
        .Bind("targetEntity", &PropertyUIHealthBar::_targetEntity)
        .Bind("color", &PropertyUIHealthBar::_color);
  }
  PropertyUIHealthBar() {
    guid = "def116bd-30de-4dd4-98ef-1eb7225b5ce1";
    handlerName = "Health bar";
    description = "Shows how much health somebody has left.";
    AddUIKey("bar");
    _targetEntity = AddParameter<EntityParameterType>("targetEntity", "Whose");
    _color = AddParameter<ColorParameterType>("color", "Colour", ColorNamed("red"));
  }

 private:
  std::shared_ptr<EntityParameterType> _targetEntity;
  std::shared_ptr<ColorParameterType> _color;
};

// ---- Row of pictures

class InstancePropertyUIImageBar final : public Display<Engine::GridLayout> {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIImageBar>& f) {
    f.Base<InstanceUIPropertyBase>()
        .Bind("columns", &InstancePropertyUIImageBar::_columns)
        .Bind("value", &InstancePropertyUIImageBar::_value)
        .Bind("entity", &InstancePropertyUIImageBar::_entity);
  }

 private:
  void Refresh(Engine::GridLayout& grid) override {
    grid.columns = std::clamp(_columns.ToInt(), 1, 100);
    grid.MarkChanged();
    const auto icon = _entity ? _entity->GetIcon() : nullptr;
    int place = 0;
    for (Engine::Image* image : grid.Object().AllInChildren<Engine::Image>(true)) {
      image->Object().SetActive(Number(++place) <= _value.Value());
      image->sprite = icon;
    }
  }
  Number _columns;
  InstanceParameter<Number> _value;
  Ref<Entity> _entity;
};
class PropertyUIImageBar final
    : public PropertyOf<PropertyUIImageBar, InstancePropertyUIImageBar, UIProperty> {
 public:
  static void Describe(Engine::Fields<PropertyUIImageBar>& f) {
    f.Base<UIProperty>()
        .Bind("columns", &PropertyUIImageBar::_columns)
        .Bind("value", &PropertyUIImageBar::_value)
        .Bind("entity", &PropertyUIImageBar::_entity);
  }
  PropertyUIImageBar() {
    guid = "04c30e0d-9804-4712-a38a-093f93c9b757";
    handlerName = "Row of pictures";
    description = "Shows a number as so many pictures, like three lives.";
    AddUIKey("grid");
    _value = AddParameter<NumberParameterType>("value", "How many", NumberBetween(0, 10, 3));
    _entity = AddParameter<EntityParameterType>("entity", "Picture of");
    _columns = AddParameter<NumberParameterType>("columns", "In one line", [](auto& type) {
      type.minValue = 1;
      type.maxValue = 10;
      type.defaultValue = 5;
    });
  }

 private:
  std::shared_ptr<NumberParameterType> _columns, _value;
  std::shared_ptr<EntityParameterType> _entity;
};

// ---- Number and text

void ShowText(Engine::Label& label, std::string text, const Color& color, Number fontSize) {
  label.SetText(std::move(text));
  label.color = ColorOf(color);
  if (fontSize != 0) label.SetSize(fontSize);
}

class InstancePropertyUINumber final : public Display<Engine::RichLabel> {
 public:
  static void Describe(Engine::Fields<InstancePropertyUINumber>& f) {
    f.Base<InstanceUIPropertyBase>()
        .Bind("number", &InstancePropertyUINumber::_number)
        .Bind("color", &InstancePropertyUINumber::_color)
        .Bind("fontSize", &InstancePropertyUINumber::_fontSize);
  }

 private:
  void Refresh(Engine::RichLabel& label) override {
    ShowText(label, _number.Value().ToText("0.##"), _color.Value(), _fontSize.Value());
  }
  InstanceParameter<Number> _number, _fontSize;
  InstanceParameter<Color> _color;
};
class PropertyUINumber final : public PropertyOf<PropertyUINumber, InstancePropertyUINumber, UIProperty> {
 public:
  static void Describe(Engine::Fields<PropertyUINumber>& f) {
    f.Base<UIProperty>()
        .Bind("number", &PropertyUINumber::_number)
        .Bind("color", &PropertyUINumber::_color)
        .Bind("fontSize", &PropertyUINumber::_fontSize);
  }
  PropertyUINumber() {
    guid = "05e95501-a1ae-4bb4-a047-51f77c32bbb5";
    handlerName = "Number";
    description = "Shows a number that rules can change.";
    AddUIKey("text");
    _number = AddParameter<NumberParameterType>("number", "Number", PerInstance);
    _color = AddParameter<ColorParameterType>("color", "Colour", ColorNamed("white"));
    _fontSize = AddParameter<NumberParameterType>("fontSize", "Size of letters", NumberBetween(0, 100, 0));
  }

 private:
  std::shared_ptr<NumberParameterType> _number, _fontSize;
  std::shared_ptr<ColorParameterType> _color;
};

class InstancePropertyUIText final : public Display<Engine::RichLabel> {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIText>& f) {
    f.Base<InstanceUIPropertyBase>()
        .Bind("text", &InstancePropertyUIText::_text)
        .Bind("color", &InstancePropertyUIText::_color)
        .Bind("fontSize", &InstancePropertyUIText::_fontSize);
  }

 private:
  void Refresh(Engine::RichLabel& label) override {
    ShowText(label, _text.Value(), _color.Value(), _fontSize.Value());
  }
  InstanceParameter<std::string> _text;
  InstanceParameter<Number> _fontSize;
  InstanceParameter<Color> _color;
};
class PropertyUIText final : public PropertyOf<PropertyUIText, InstancePropertyUIText, UIProperty> {
 public:
  static void Describe(Engine::Fields<PropertyUIText>& f) {
    f.Base<UIProperty>()
        .Bind("text", &PropertyUIText::_text)
        .Bind("color", &PropertyUIText::_color)
        .Bind("fontSize", &PropertyUIText::_fontSize);
  }
  PropertyUIText() {
    guid = "ab620b68-ce38-4c56-80d6-a85675628a21";
    handlerName = "Screen text";
    description = "Shows a text that rules can change.";
    AddUIKey("text");
    _text = AddParameter<StringParameterType>("text", "Text", PerInstance);
    _color = AddParameter<ColorParameterType>("color", "Colour", ColorNamed("white"));
    _fontSize = AddParameter<NumberParameterType>("fontSize", "Size of letters", NumberBetween(0, 100, 0));
  }

 private:
  std::shared_ptr<StringParameterType> _text;
  std::shared_ptr<ColorParameterType> _color;
  std::shared_ptr<NumberParameterType> _fontSize;
};

// ---- Of the run

class InstancePropertyUIGameScore final : public InstanceUIProperty<Engine::RichLabel> {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIGameScore>& f) { f.Base<InstanceUIPropertyBase>(); }
  void UpdateProperty(Game& game) override {
    if (_primaryComponent) _primaryComponent->SetText(std::to_string(game.score));
  }
};
class PropertyUIGameScore final
    : public PropertyOf<PropertyUIGameScore, InstancePropertyUIGameScore, UIProperty> {
 public:
  static void Describe(Engine::Fields<PropertyUIGameScore>& f) { f.Base<UIProperty>(); }
  PropertyUIGameScore() {
    guid = "1882140f-1813-4835-8752-2c8e53336a78";
    handlerName = "Score";
    description = "Shows the player's points.";
    AddUIKey("text");
  }
};

class InstancePropertyUIGameTimer final : public InstanceUIProperty<Engine::RichLabel> {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIGameTimer>& f) { f.Base<InstanceUIPropertyBase>(); }
  void UpdateProperty(Game& game) override {
    if (_primaryComponent) _primaryComponent->SetText(Number(game.GetTimer()).ToText());
  }
};
class PropertyUIGameTimer final
    : public PropertyOf<PropertyUIGameTimer, InstancePropertyUIGameTimer, UIProperty> {
 public:
  static void Describe(Engine::Fields<PropertyUIGameTimer>& f) { f.Base<UIProperty>(); }
  PropertyUIGameTimer() {
    guid = "05fb8a6d-5c2e-4270-9671-5cd8ae705033";
    handlerName = "Screen clock";
    description = "Shows the game's time in seconds.";
    AddUIKey("text");
  }
};

// ---- Pictures

class InstancePropertyUIIcon final : public Display<Engine::Image> {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIIcon>& f) {
    f.Base<InstanceUIPropertyBase>()
        .Bind("iconGuid", &InstancePropertyUIIcon::_iconGuid)
        .Bind("color", &InstancePropertyUIIcon::_color)
        .Bind("scale", &InstancePropertyUIIcon::_scale);
  }

 private:
  void Refresh(Engine::Image& image) override {
    image.color = ColorOf(_color.Value());
    image.sprite = Engine::App::Current().assets.Get<IconLibrary>()->GetIcon(_iconGuid);
    image.GetTransform().SetLocalScale(_scale.Value());
  }
  std::string _iconGuid;
  InstanceParameter<Color> _color;
  InstanceParameter<Vector3> _scale;
};
class PropertyUIIcon final : public PropertyOf<PropertyUIIcon, InstancePropertyUIIcon, UIProperty> {
 public:
  static void Describe(Engine::Fields<PropertyUIIcon>& f) {
    f.Base<UIProperty>()
        .Bind("iconGuid", &PropertyUIIcon::_iconGuid)
        .Bind("color", &PropertyUIIcon::_color)
        .Bind("scale", &PropertyUIIcon::_scale);
  }
  PropertyUIIcon() {
    guid = "a4877281-760c-4e0d-98fe-5dc27322c54c";
    handlerName = "Icon";
    description = "Shows a small picture.";
    AddUIKey("icon");
    _iconGuid = AddParameter<StringParameterType>("iconGuid", "Picture", [](auto& type) {
      if (const auto star = Engine::App::Current().assets.template Find<IconAsset>("star"))
        type.defaultValue = star->guid;
    });
    _color = AddParameter<ColorParameterType>("color", "Colour", ColorNamed("white"));
    _scale = AddParameter<VectorParameterType>("scale", "Size", FullSize);
  }

 private:
  std::shared_ptr<StringParameterType> _iconGuid;
  std::shared_ptr<ColorParameterType> _color;
  std::shared_ptr<VectorParameterType> _scale;
};

class InstancePropertyUIEntityIcon final : public Display<Engine::Image> {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIEntityIcon>& f) {
    f.Base<InstanceUIPropertyBase>()
        .Bind("entity", &InstancePropertyUIEntityIcon::_entity)
        .Bind("scale", &InstancePropertyUIEntityIcon::_scale);
  }

 private:
  void Refresh(Engine::Image& image) override {
    image.color = _entity ? Engine::Color::White : Engine::Color::Clear;
    image.sprite = _entity ? _entity->GetIcon() : nullptr;
    image.GetTransform().SetLocalScale(_scale.Value());
  }
  Ref<Entity> _entity;
  InstanceParameter<Vector3> _scale;
};
class PropertyUIEntityIcon final
    : public PropertyOf<PropertyUIEntityIcon, InstancePropertyUIEntityIcon, UIProperty> {
 public:
  static void Describe(Engine::Fields<PropertyUIEntityIcon>& f) {
    f.Base<UIProperty>()
        .Bind("entity", &PropertyUIEntityIcon::_entity)
        .Bind("scale", &PropertyUIEntityIcon::_scale);
  }
  PropertyUIEntityIcon() {
    guid = "85ab9a85-ff83-472f-b2bd-dbd63f29ee7b";
    handlerName = "Picture of a thing";
    description = "Shows one of the game's things.";
    AddUIKey("icon");
    _entity = AddParameter<EntityParameterType>("entity", "Thing");
    _scale = AddParameter<VectorParameterType>("scale", "Size", FullSize);
  }

 private:
  std::shared_ptr<EntityParameterType> _entity;
  std::shared_ptr<VectorParameterType> _scale;
};

}  // namespace

void RegisterInterfaceDisplays(Engine::AssetStore& assets) {
  assets.Declare<PropertyUIBar>("UIBar");
  assets.Declare<PropertyUIHealthBar>("UIHealthBar");
  assets.Declare<PropertyUIImageBar>("UIImageBar");
  assets.Declare<PropertyUINumber>("UINumber");
  assets.Declare<PropertyUIText>("UIText");
  assets.Declare<PropertyUIGameScore>("UIGameScore");
  assets.Declare<PropertyUIGameTimer>("UIGameTimer");
  assets.Declare<PropertyUIIcon>("UIIcon");
  assets.Declare<PropertyUIEntityIcon>("UIEntityIcon");
  assets.Declare<PropertyUISprite>("UISprite");
}

}  // namespace Kelbo
