/*
 * Puts a copy of a template below the instance and decides whether it can be seen. LoadSkin starts
 * ShowTemplate, which swaps the old copy for the new one, has a complete instance reload itself
 * and then calls OnSkinLoaded. SetVisibility joins the property's own state, the player's switch
 * and the hiding from itself, and runs again whenever one of them may have changed.
 */
#include "Behaviours/InstanceSkin.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Visual.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

// ---- The model

// No model has so long a name, and a stranger's game may hold megabytes in its place.
constexpr size_t longestAddress = 500;

void InstanceSkin::LoadSkin() {
  const std::string address = SkinPrefabAddress().substr(0, longestAddress);
  // The same template is not copied twice: only OnSkinLoaded runs again, so that a kind can apply
  // its settings to the copy that is there.
  if (_currentSkinInstance && _currentSkinAddress == address) return OnSkinLoaded();
  _reloadTask = ShowTemplate(address);
  _reloadTask.Detach();
}

// A coroutine so that whoever waits for the instance gets the failure.
Engine::Task<> InstanceSkin::ShowTemplate(std::string address) {
  const Engine::AssetStore& assets = Engine::App::Current().assets;
  const auto skin = assets.Find<Engine::Template>(address);
  if (!skin && !_currentSkinInstance && !_loader)
    if (const auto placeholder = assets.Find<Engine::Template>("skin/placeholder"))
      _loader = &placeholder->Instantiate(&Object());
  // Thrown before anything is destroyed, so an unknown address leaves the earlier skin and its
  // stored address as they were.
  if (!skin) throw Engine::MissingKeyError("There is no skin \"" + address + "\".");
  if (_loader) _loader->DestroyNow();
  if (_currentSkinInstance) _currentSkinInstance->DestroyNow();
  _currentSkinInstance = &skin->Instantiate(&Object(), [](Engine::SceneObject& object) {
    object.transform.SetLocalPosition({});
    object.transform.SetLocalEuler({});
  });
  _currentSkinAddress = address;
  const Engine::Transform& transform = _currentSkinInstance->transform;
  initialSkinPosition = transform.LocalPosition();
  initialSkinScale = transform.LocalScale();
  initialSkinRotation = transform.LocalEuler();
  // Whoever makes the instance does it after the last behaviour.
  if (_isInstanceComplete) GetInstance().ReloadInstance();
  // The visuals of the new copy have not been told yet what was hidden on the old one.
  if (GetInstance().isStarted) SetVisibility(_isVisibleSelf);
  OnSkinLoaded();
  co_return;
}

void InstanceSkin::SetVisibility(bool visible) {
  if (!_currentSkinInstance) return;
  _isVisibleSelf = visible;
  for (auto* visual : _currentSkinInstance->AllInChildren<Engine::Visual>())
    visual->SetEnabled(visible && isVisible.Value() && !_isHiddenFromItself);
}

void InstanceSkin::HideFromItself(bool isHidden) {
  _isHiddenFromItself = isHidden;
  // Passes the stored state on, so that ending this does not show a skin that is off for another
  // reason.
  SetVisibility(_isVisibleSelf);
}

void InstanceSkin::MeanToBeSeen() {
  if (!IsMeantToBeSeen()) isVisible.SetValue(true);
}

// ---- The behaviour

void InstanceSkin::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  LoadSkin();
}

void InstanceSkin::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  // From now on ShowTemplate makes the instance reload itself when it swaps the skin.
  _isInstanceComplete = true;
  // New parts of a model come visible.
  if (GetInstance().isStarted) SetVisibility(_isVisibleSelf);
}

void InstanceSkin::StartProperty(Game&) { SetVisibility(_isVisibleSelf); }
void InstanceSkin::TogglePropertyEnabled(bool enabled) { SetVisibility(enabled); }
void InstanceSkin::OnParameterUpdated() { SetVisibility(_isVisibleSelf); }
void InstanceSkin::RemoveProperty() {
  if (_loader) _loader->Destroy();
  if (_currentSkinInstance) _currentSkinInstance->Destroy();
}

}  // namespace Kelbo
