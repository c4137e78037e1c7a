#include "Widgets/ColorCreator.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Sprite.h"
#include "Tables/ColorLibrary.h"
#include "Widgets/ColorInput.h"
#include "Widgets/StripItems.h"
#include "Widgets/ToggleStrip.h"
#include "Widgets/ZuboButton.h"

namespace Kelbo {

void ColorCreator::Initialize(const std::shared_ptr<const ColorData>& chosen) {
  // What is shown here is no choice of the player's.
  strip->onSelectionChanged.Remove(*this);
  colorInput->onColorUpdated.Remove(*this);
  SetCustomInputVisible(false);

  std::vector<std::shared_ptr<IDataProvider>> items;
  for (const auto& color : colorLibrary->colors)
    items.push_back(std::make_shared<ColorDataProvider>(color->displayName, color->color));
  items.push_back(std::make_shared<ToggleData>("", addIcon));
  strip->Init(items);
  Engine::Image& sign = Engine::Ui(*strip->Buttons().back()).AddImage(addIcon, {22, 22});
  sign.catchesPointers = false;
  sign.color = Engine::InterfaceTheme::Get().accent;

  _chosen = chosen;
  if (!SelectInPalette() && chosen) ShowMixer();
  strip->onSelectionChanged.Add(*this, [this](int index) { OnColorSelected(index); });
  colorInput->onColorUpdated.Add(*this, [this](const Engine::Color& color) { CustomColorUpdated(color); });
}

bool ColorCreator::SelectInPalette() {
  const auto& colors = colorLibrary->colors;
  const auto known = std::ranges::find_if(
      colors, [&](const auto& color) { return _chosen && color->guid == _chosen->guid; });
  if (known == colors.end()) return false;
  strip->Select(int(known - colors.begin()));
  return true;
}

void ColorCreator::Choose(const std::shared_ptr<ColorData>& color) {
  _chosen = color;
  onColorChanged(color);
}

void ColorCreator::OnColorSelected(int index) {
  const auto& colors = colorLibrary->colors;
  if (index >= 0 && index < int(colors.size())) return Choose(colors[size_t(index)]);
  if (index == int(colors.size())) ShowMixer();
}

void ColorCreator::ShowMixer() {
  colorInput->customColor = _chosen ? _chosen->color : Engine::Color::White;
  SetCustomInputVisible(true);
  colorInput->UpdateCustomColor();
}

// Whoever only opens the mixer has chosen nothing else.
void ColorCreator::CustomColorUpdated(const Engine::Color& color) {
  if (!_chosen || _chosen->color != color) Choose(std::make_shared<ColorData>(color));
}

void ColorCreator::SetCustomInputVisible(bool visible) {
  colorGrid->SetActive(!visible);
  customInput->SetActive(visible);
  closeCustomInputButton->SetActive(visible);
}

void ColorCreator::CloseCustomInput() {
  SetCustomInputVisible(false);
  SelectInPalette();
}

ColorCreator& ColorCreator::AddTo(const Engine::Ui& parent, bool alphaEnabled) {
  const Engine::Ui column = parent.AddColumn().Named("Colours");
  return column.Object().AddComponentWith<ColorCreator>([&](ColorCreator& made) {
    Engine::AssetStore& assets = Engine::App::Current().assets;
    made.colorLibrary = assets.Get<ColorLibrary>();
    made.addIcon = assets.Find<Engine::Sprite>("icon/plus");
    const Engine::Ui grid = column.AddGrid({44, 44}).Spacing(8).Aligned(Engine::Align::Center);
    made.colorGrid = &grid.Object();
    made.strip = &ToggleStrip::In(grid, StripItems::Swatch({.isReselectable = true}));

    const Engine::Ui custom = column.AddColumn().Hidden();
    made.customInput = &custom.Object();
    made.colorInput = &ColorInput::AddTo(custom, alphaEnabled);
    made.closeCustomInputButton =
        &column.AddButton("back", "All colours", [&made] { made.CloseCustomInput(); }).Object();
    made.closeCustomInputButton->SetActive(false);
  });
}

}  // namespace Kelbo
