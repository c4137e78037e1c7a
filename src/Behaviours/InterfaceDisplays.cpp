/*
 * Puts settings and the state of the game into the images, labels and grids of screen elements.
 * Most kinds derive from Display, which calls Refresh after a reload, a new state or a changed
 * parameter, so they do no work between changes. Health, score and time change without a setting
 * being touched, so those kinds read them in UpdateProperty instead. All write to the component
 * that InstanceUIProperty finds on reload, and do nothing where the look lacks it.
 */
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

using Engine::Ref;
using Engine::Vector3;

// Shows its values anew whenever one of them changes.
template <class T>
class Display : public InstanceUIProperty<T> {
 public:
  // The base finds the component first; refreshing at once then replaces whatever the template
  // showed with the current values.
  void OnInstanceReloaded() override {
    InstanceUIProperty<T>::OnInstanceReloaded();
    OnParameterUpdated();
  }
  // The state goes into the settings before Refresh reads them; the other way round, the element
  // would show the state before.
  void ApplyPropertyState(const PropertyState& state) override {
    InstanceUIProperty<T>::ApplyPropertyState(state);
    OnParameterUpdated();
  }
  // The one way to Refresh, with the only test for a missing part. The "this->" is needed because
  // the base depends on T, so the compiler does not look there for a plain name.
  void OnParameterUpdated() override {
    if (this->_primaryComponent) Refresh(*this->_primaryComponent);
  }

 protected:
  // Gets a part that exists. It may run many times for one part, so it sets values outright and
  // does not add to what is there.
  virtual void Refresh(T& part) = 0;
};

// ---- Bar

struct UIBarSettings {
  Setting<Number> value{"value", "Full", NumberBetween(0, 1, 1)};
  Setting<ColorData> color{"color", "Colour", ColorNamed("green")};
};
class InstancePropertyUIBar final : public Display<Engine::Image>, public UIBarSettings {
  void Refresh(Engine::Image& bar) override {
    // The value is already a fraction: 0.25 is passed on as 0.25.
    bar.fillAmount = value.Value();
    bar.color = ColorOf(color.Value());
  }
};
class PropertyUIBar final : public PropertyFor<InstancePropertyUIBar, UIPartSettings, UIBarSettings> {
 public:
  PropertyUIBar() : PropertyFor("f18690e1-344c-4cd7-b8ea-d868437054db", "Bar", "Fills up from 0 to 1.") {
    uiKey.Type().defaultValue = "bar";
  }
};

// ---- Health bar

struct UIHealthBarSettings {
  SharedSetting<Entity> targetEntity{"targetEntity", "Whose"};
  Setting<ColorData> color{"color", "Colour", ColorNamed("red")};
};
// Splits its work: Refresh sets only the colour, when a setting changes, and UpdateProperty sets
// only the fill.
class InstancePropertyUIHealthBar final : public Display<Engine::Image>, public UIHealthBarSettings {
 public:
  // Without a target it stays as it was.
  void UpdateProperty(Game& game) override {
    const Ref<Entity>& entity = targetEntity.Value();
    Instance* target = entity ? game.GetStage()->FindFirst(*entity) : nullptr;
    // Looks up the health only when the first instance of the entity is another one than before,
    // not in each frame. A target without health leaves _targetHealth null, and the bar is not
    // touched.
    if (target && !(_target == target)) {
      _target = target;
      _targetHealth = target->GetProperty<IHealth>();
    }
    // The test for a maximum above zero guards the division. With 30 of 120 left, the bar is
    // filled to 0.25.
    if (_primaryComponent && _targetHealth && _targetHealth->MaxHealth() > 0)
      _primaryComponent->fillAmount = _targetHealth->Health() / _targetHealth->MaxHealth();
  }

 private:
  // Leaves the fill alone, so that a change of colour does not reset the bar.
  void Refresh(Engine::Image& bar) override { bar.color = ColorOf(color.Value()); }
  Ref<Instance> _target;
  Ref<IHealth> _targetHealth;
};
class PropertyUIHealthBar final
    : public PropertyFor<InstancePropertyUIHealthBar, UIPartSettings, UIHealthBarSettings> {
 public:
  PropertyUIHealthBar()
      : PropertyFor("def116bd-30de-4dd4-98ef-1eb7225b5ce1", "Health bar",
                    "Shows how much health somebody has left.") {
    uiKey.Type().defaultValue = "bar";
  }
};

// ---- Row of pictures

struct UIImageBarSettings {
  Setting<Number> value{"value", "How many", NumberBetween(0, 10, 3)};
  SharedSetting<Entity> entity{"entity", "Picture of"};
  SharedSetting<Number> columns{"columns", "In one line", NumberBetween(1, 10, 5)};
};
class InstancePropertyUIImageBar final : public Display<Engine::GridLayout>, public UIImageBarSettings {
  void Refresh(Engine::GridLayout& grid) override {
    // A grid needs at least one column, so 0 or less becomes 1. The upper bound of 100 is wider
    // than the 10 of the setting.
    grid.columns = std::clamp(columns.Value().ToInt(), 1, 100);
    grid.MarkChanged();
    // One picture serves the whole row; without an entity it is null.
    const auto icon = entity.Value() ? entity.Value()->GetIcon() : nullptr;
    int place = 0;
    // The argument true includes inactive children. Without them, pictures hidden by a low value
    // could not come back when it rises.
    for (Engine::Image* image : grid.Object().AllInChildren<Engine::Image>(true)) {
      // Places count from 1. A value of 3 shows the first three, 2.5 shows two, and 0 hides them
      // all. No pictures are made here, so a value above their number just shows all there are.
      image->Object().SetActive(Number(++place) <= value.Value());
      image->sprite = icon;
    }
  }
};
class PropertyUIImageBar final
    : public PropertyFor<InstancePropertyUIImageBar, UIPartSettings, UIImageBarSettings> {
 public:
  PropertyUIImageBar()
      : PropertyFor("04c30e0d-9804-4712-a38a-093f93c9b757", "Row of pictures",
                    "Shows a number as so many pictures, like three lives.") {
    uiKey.Type().defaultValue = "grid";
  }
};

// ---- Number and text

struct LetterSettings {
  Setting<ColorData> color{"color", "Colour", ColorNamed("white")};
  // Zero stands for no size of its own; see ShowText.
  Setting<Number> fontSize{"fontSize", "Size of letters"};
};

// Shared by the number and the text. It takes the text by value, so that a freshly made string is
// moved into the label and not copied.
void ShowText(Engine::Label& label, std::string text, const LetterSettings& letters) {
  label.SetText(std::move(text));
  label.color = ColorOf(letters.color.Value());
  // At zero the label's size is not touched, so the look's own size stays in force.
  if (letters.fontSize.Value() != 0) label.SetSize(letters.fontSize.Value());
}

struct UINumberSettings {
  Setting<Number> number{"number", "Number"};
};
class InstancePropertyUINumber final : public Display<Engine::RichLabel>,
                                       public UINumberSettings,
                                       public LetterSettings {
  // The format gives at most two decimals and drops those not needed: 3 becomes "3" and 2.5
  // becomes "2.5". The object passes itself as its LetterSettings.
  void Refresh(Engine::RichLabel& label) override { ShowText(label, number.Value().ToText("0.##"), *this); }
};
class PropertyUINumber final
    : public PropertyFor<InstancePropertyUINumber, UIPartSettings, UINumberSettings, LetterSettings> {
 public:
  PropertyUINumber()
      : PropertyFor("05e95501-a1ae-4bb4-a047-51f77c32bbb5", "Number",
                    "Shows a number that rules can change.") {
    uiKey.Type().defaultValue = "text";
  }
};

struct UITextSettings {
  Setting<std::string> text{"text", "Text"};
};
// Takes its letters from the same LetterSettings as the number, so both kinds offer the same
// colour and size.
class InstancePropertyUIText final : public Display<Engine::RichLabel>,
                                     public UITextSettings,
                                     public LetterSettings {
  void Refresh(Engine::RichLabel& label) override { ShowText(label, text.Value(), *this); }
};
class PropertyUIText final
    : public PropertyFor<InstancePropertyUIText, UIPartSettings, UITextSettings, LetterSettings> {
 public:
  PropertyUIText()
      : PropertyFor("ab620b68-ce38-4c56-80d6-a85675628a21", "Screen text",
                    "Shows a text that rules can change.") {
    uiKey.Type().defaultValue = "text";
  }
};

// ---- Of the run

class InstancePropertyUIGameScore final : public InstanceUIProperty<Engine::RichLabel> {
  // Not a Display, since it has no value of its own: the score lives in the game and is read anew
  // each time.
  void UpdateProperty(Game& game) override {
    if (_primaryComponent) _primaryComponent->SetText(std::to_string(game.score));
  }
};
class PropertyUIGameScore final : public PropertyFor<InstancePropertyUIGameScore, UIPartSettings> {
 public:
  PropertyUIGameScore()
      : PropertyFor("1882140f-1813-4835-8752-2c8e53336a78", "Score", "Shows the player's points.") {
    uiKey.Type().defaultValue = "text";
  }
};

class InstancePropertyUIGameTimer final : public InstanceUIProperty<Engine::RichLabel> {
  void UpdateProperty(Game& game) override {
    // Goes through Number to get its way of writing numbers, here without a format.
    if (_primaryComponent) _primaryComponent->SetText(Number(game.GetTimer()).ToText());
  }
};
class PropertyUIGameTimer final : public PropertyFor<InstancePropertyUIGameTimer, UIPartSettings> {
 public:
  PropertyUIGameTimer()
      : PropertyFor("05fb8a6d-5c2e-4270-9671-5cd8ae705033", "Screen clock",
                    "Shows the game's time in seconds.") {
    uiKey.Type().defaultValue = "text";
  }
};

// ---- Pictures

void StarIcon(StringParameterType& type) {
  // Sets the default only if the store already holds the star when this runs; otherwise the
  // default stays as it was. What is kept is the guid, not the asset.
  if (const auto star = Engine::App::Current().assets.Find<IconAsset>("star")) type.defaultValue = star->guid;
}

struct UIIconSettings {
  SharedSetting<std::string> iconGuid{"iconGuid", "Picture", StarIcon};
  Setting<ColorData> color{"color", "Colour", ColorNamed("white")};
  Setting<Vector3> scale{"scale", "Size", FullSize};
};
class InstancePropertyUIIcon final : public Display<Engine::Image>, public UIIconSettings {
  void Refresh(Engine::Image& image) override {
    image.color = ColorOf(color.Value());
    // The setting holds only a guid, so the library turns it into a picture on each refresh.
    image.sprite = Engine::App::Current().assets.Get<IconLibrary>()->GetIcon(iconGuid.Value());
    image.GetTransform().SetLocalScale(scale.Value());
  }
};
class PropertyUIIcon final : public PropertyFor<InstancePropertyUIIcon, UIPartSettings, UIIconSettings> {
 public:
  PropertyUIIcon() : PropertyFor("a4877281-760c-4e0d-98fe-5dc27322c54c", "Icon", "Shows a small picture.") {
    uiKey.Type().defaultValue = "icon";
  }
};

struct UIEntityIconSettings {
  SharedSetting<Entity> entity{"entity", "Thing"};
  Setting<Vector3> scale{"scale", "Size", FullSize};
};
class InstancePropertyUIEntityIcon final : public Display<Engine::Image>, public UIEntityIconSettings {
  void Refresh(Engine::Image& image) override {
    const Ref<Entity>& thing = entity.Value();
    // Without a thing the image turns transparent and loses its picture, so the element shows
    // nothing. White takes the place of a colour setting, which this kind does not offer.
    image.color = thing ? Engine::Color::White : Engine::Color::Clear;
    image.sprite = thing ? thing->GetIcon() : nullptr;
    image.GetTransform().SetLocalScale(scale.Value());
  }
};
class PropertyUIEntityIcon final
    : public PropertyFor<InstancePropertyUIEntityIcon, UIPartSettings, UIEntityIconSettings> {
 public:
  PropertyUIEntityIcon()
      : PropertyFor("85ab9a85-ff83-472f-b2bd-dbd63f29ee7b", "Picture of a thing",
                    "Shows one of the game's things.") {
    uiKey.Type().defaultValue = "icon";
  }
};

}  // namespace

// All but the last of these kinds are in the unnamed namespace above; PropertyUISprite comes from
// its own header.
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
