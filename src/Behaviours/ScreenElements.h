#pragma once

namespace Engine {
class AssetStore;
}

namespace Kelbo {

// Fills the UILibrary with the elements that games build their interface of, and
// declares the template "Dialogue". The keys of their parts:
//   "joystick"  joystick
//   "button"    button, background, icon, text
//   "bar"       bar, icon
//   "counter"   icon, text
//   "text"      text
//   "icon"      icon
//   "grid"      grid, of ten pictures
//   "sprite"    sprite
void RegisterScreenElements(Engine::AssetStore& assets);

}  // namespace Kelbo
