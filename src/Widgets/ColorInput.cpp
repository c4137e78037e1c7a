#include "Widgets/ColorInput.h"

#include "Engine/Interface/Build.h"
#include "Engine/Text/Numbers.h"

namespace Kelbo {

void ColorInput::OnCreated() { textA->Object().SetActive(alphaEnabled); }

void ColorInput::SetColor(const Engine::Color& color) {
  customColor = color;
  UpdateCustomColor();
}

std::string ColorInput::ColorToString(const Engine::Color& color) const {
  return (alphaEnabled ? color.ToHtmlWithAlpha() : color.ToHtml()).substr(1);
}

void ColorInput::UpdateCustomColor() {
  onColorUpdated(customColor);
  const auto show = [](Engine::TextField& field, float channel) {
    field.SetTextSilently(std::to_string(Engine::TruncateToInt(channel * 255)));
  };
  show(*textR, customColor.r);
  show(*textG, customColor.g);
  show(*textB, customColor.b);
  show(*textA, customColor.a);
  textHex->SetTextSilently(ColorToString(customColor));
  customPreview->color = customColor;
}

void ColorInput::SetChannel(float Engine::Color::*channel, const std::string& text) {
  const auto value = Engine::ParseInt64(text, Engine::OutOfRange::Clamp);
  if (!value) return;
  customColor.*channel = float(Engine::Clamp(*value, 0, 255)) / 255;
  UpdateCustomColor();
}

void ColorInput::SetValueHex(const std::string& text) {
  const std::string html = text.starts_with("#") ? text : "#" + text;
  const auto color = html.size() == AllowedLength() ? Engine::Color::FromHtml(html) : std::nullopt;
  if (color) SetColor(*color);
}

ColorInput& ColorInput::AddTo(const Engine::Ui& parent, bool alphaEnabled) {
  const Engine::Ui column = parent.AddColumn().Named("Color input");
  return column.Object().AddComponentWith<ColorInput>([&](ColorInput& input) {
    input.alphaEnabled = alphaEnabled;
    const Engine::Ui top = column.AddRow();
    Engine::Image& preview = top.AddImage(nullptr, {56, 44});
    preview.radius = Engine::InterfaceTheme::Get().radius;
    preview.borderWidth = Engine::InterfaceTheme::Get().lineWidth;
    preview.borderColor = Engine::InterfaceTheme::Get().line;
    input.customPreview = &preview;

    // A field and what it does at the end of typing.
    const auto add = [&](const Engine::Ui& place, void (ColorInput::*set)(const std::string&)) {
      Engine::TextField& field = place.AddInput("");
      field.onEndEdit.Add(input, [&input, set](const std::string& text) { (input.*set)(text); });
      return &field;
    };
    input.textHex = add(top, &ColorInput::SetValueHex);
    input.textHex->characterLimit = int(input.AllowedLength());
    const Engine::Ui channels = column.AddRow().Spacing(8);
    const auto addChannel = [&](const char* name, void (ColorInput::*set)(const std::string&)) {
      const Engine::Ui channel = channels.AddColumn().Spacing(4).Grow();
      channel.AddSmallText(name);
      Engine::TextField* field = add(channel, set);
      Engine::Ui(*field).Width(0);
      return field;
    };
    input.textR = addChannel("Red", &ColorInput::SetValueR);
    input.textG = addChannel("Green", &ColorInput::SetValueG);
    input.textB = addChannel("Blue", &ColorInput::SetValueB);
    input.textA = addChannel("Opaque", &ColorInput::SetValueA);
    input.textA->Object().Parent()->SetActive(alphaEnabled);
  });
}

}  // namespace Kelbo
