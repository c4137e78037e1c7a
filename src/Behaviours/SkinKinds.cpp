/*
 * Gives each kind of look its name and default model, and puts the chosen colours and texts onto a
 * skin once it is there. The instance names an address through SkinPrefabAddress; when the skin
 * has loaded, OnSkinLoaded looks inside it for the controllers and paints them, and later changes
 * of settings go through OnParameterUpdated to the same helpers. The helpers do nothing while the
 * skin or its controller is missing, so they can be called at any time. RegisterSkinKinds declares
 * the kinds and makes them exclude one another.
 */
#include "Behaviours/SkinKinds.h"

#include "Behaviours/InstanceSkinSprite.h"
#include "Content/SimpleSkinController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/WorldText.h"
#include "Runtime/Entity.h"
#include "Tables/ColorLibrary.h"
#include "Tables/SkinData.h"

namespace Kelbo {
namespace {

// Looked up anew at each call in the current app, which must hold a ColorLibrary by then.
const ColorLibrary& Colors() { return *Engine::App::Current().assets.Get<ColorLibrary>(); }

}  // namespace

// ---- Simple

SkinPropertySimple::SkinPropertySimple()
    : PropertyFor("537e9c27-f508-4362-8614-4a8544896bc5", "Model",
                  "Looks like a thing. Choose which one, and paint its parts.") {
  // Changes one field of the default that the setting already holds; its other fields stay as they
  // are.
  skinData.Type().defaultValue->prefabAddress = "model/crate";
}

std::string InstanceSkinSimple::SkinPrefabAddress() const { return skinData.Value()->prefabAddress; }

void InstanceSkinSimple::OnSkinLoaded() {
  _skinController = CurrentSkinInstance()->GetInChildren<SimpleSkinController>(true);
  // The parts come first and the override after them, because the override goes over all parts.
  // The other way round, the parts' own colours would cover it.
  if (_skinController) _skinController->ApplySubmeshValues(skinData.Value()->submeshData, Colors());
  ApplyOverrideColor();
}

void InstanceSkinSimple::OnParameterUpdated() {
  InstanceSkin::OnParameterUpdated();
  // Only the override is put on again here; the values of the single parts are applied in
  // OnSkinLoaded.
  ApplyOverrideColor();
}

void InstanceSkinSimple::ApplyOverrideColor() {
  const auto& color = overrideColor.Value();
  // A colour that the library does not accept is passed over, and the model keeps the look it has.
  if (_skinController && color && Colors().IsValid(*color)) _skinController->OverrideColor(*color);
}

// ---- With particles

PropertyParticleSkin::PropertyParticleSkin()
    : PropertyFor("66c19b4a-f8ac-4e9e-8ebe-6d39274901d7", "Glowing model",
                  "Looks like a thing that burns or sparkles.") {
  // skinData is inherited from the simple kind, but this kind starts with a fireball and not with
  // the crate.
  skinData.Type().defaultValue->prefabAddress = "model/fireball";
}

void InstanceSkinParticle::OnSkinLoaded() {
  _projectileColorController = CurrentSkinInstance()->GetInChildren<ParticleColorController>(true);
  ApplyParticleColor();
  // The base still has to run: it finds the model's own controller and paints the parts. The glow
  // has a separate controller and does not depend on it.
  InstanceSkinSimple::OnSkinLoaded();
}

void InstanceSkinParticle::OnParameterUpdated() {
  InstanceSkinSimple::OnParameterUpdated();
  ApplyParticleColor();
}

void InstanceSkinParticle::ApplyParticleColor() {
  const auto& color = particleColor.Value();
  if (_projectileColorController && color) _projectileColorController->SetColor(color->color);
}

// ---- Characters

SkinPropertyCharacter::SkinPropertyCharacter()
    : PropertyFor("09a1f6be-733d-4880-95bd-ff1ab3d66921", "Character",
                  "Looks like somebody who can walk, run and jump.") {
  skinData.Type().defaultValue->prefabAddress = "character/hero-blue";
}

std::string InstanceSkinCharacter::SkinPrefabAddress() const { return skinData.Value()->prefabAddress; }
// Empty when no character is set.
std::string InstanceSkinCharacter::ThumbnailUrl() const {
  return skinData.Value() ? skinData.Value()->thumbnailUrl : "";
}

// ---- With one template

SkinPropertyImage::SkinPropertyImage()
    : PropertyFor("fc37e93c-bb6b-4b67-b4c4-0204202d96dc", "Picture board", "A flat picture in the world.") {
  // Here the default is the address itself, not an object that holds one. As the setting is
  // hidden, this line decides which template a new board gets.
  skinPrefabAddress.Type().defaultValue = "skin/image";
}

SkinPropertyModel::SkinPropertyModel()
    : PropertyFor("a1c3332c-7e89-46d8-b38d-73d63fdbde3a", "Model board",
                  "Room for a model that you built yourself.") {
  skinPrefabAddress.Type().defaultValue = "skin/model";
}

SkinPropertyText::SkinPropertyText()
    : PropertyFor("e4189b14-959c-4c51-b58c-aacaeff8c131", "Text board", "Letters in the world.") {
  skinPrefabAddress.Type().defaultValue = "skin/text";
}

// ---- Only in the editor

SkinPropertyEditor::SkinPropertyEditor()
    : PropertyFor("d217759a-3e45-4cb1-98ce-410f36a3c018", "Helper",
                  "You see it while you make the game. Players do not.") {
  skinPrefabAddress.Type().defaultValue = "skin/helper";
}

void InstanceSkinEditor::Show(bool shows) {
  // Without a skin there is nothing to switch. OnSkinLoaded makes up for that when the skin
  // arrives during a game.
  if (CurrentSkinInstance()) CurrentSkinInstance()->SetActive(shows);
}
void InstanceSkinEditor::StartProperty(Game& game) {
  InstanceSkinFixed::StartProperty(game);
  Show(false);
}
void InstanceSkinEditor::StopProperty() { Show(true); }
void InstanceSkinEditor::OnSkinLoaded() {
  // A skin that loads after the start has missed StartProperty, so it would stay in view without
  // this.
  if (GetInstance().isStarted) Show(false);
}

SkinPropertyHidden::SkinPropertyHidden()
    : PropertyFor("83bd3e71-72f2-42f6-90a8-1fb63a254cea", "Marker",
                  "Marks a place while you make the game. Players do not see it.") {
  skinPrefabAddress.Type().defaultValue = "skin/marker";
}

void InstanceSkinHidden::ApplyPropertyState(const PropertyState& state) {
  InstanceSkinFixed::ApplyPropertyState(state);
  // The label is written after the base has done its part, here and in the two methods below, so
  // that it lands on the skin that is current by then.
  ShowText();
}
void InstanceSkinHidden::OnInstanceReloaded() {
  InstanceSkinFixed::OnInstanceReloaded();
  ShowText();
}
void InstanceSkinHidden::OnParameterUpdated() {
  InstanceSkinFixed::OnParameterUpdated();
  ShowText();
}
void InstanceSkinHidden::StartProperty(Game&) {
  // The helper above is switched off and on again, but this skin is destroyed, so StopProperty has
  // nothing to bring back.
  if (CurrentSkinInstance()) CurrentSkinInstance()->DestroyNow();
}

void InstanceSkinHidden::ShowText() {
  auto* label =
      CurrentSkinInstance() ? CurrentSkinInstance()->GetInChildren<Engine::WorldText>(true) : nullptr;
  if (!label) return;
  // Without a text, the start of the entity's guid tells markers apart: one that begins with
  // "83bd3e71" shows "83bd". A guid shorter than four letters would be shown whole.
  label->text = text.Value().empty() ? GetInstance().GetEntity().guid.substr(0, 4) : text.Value();
}

// ---- The kinds

void RegisterSkinKinds(Engine::AssetStore& assets) {
  const std::vector<std::shared_ptr<Property>> kinds = {
      assets.Declare<SkinPropertySimple>("SkinSimple"),
      assets.Declare<PropertyParticleSkin>("SkinParticle"),
      assets.Declare<SkinPropertyCharacter>("SkinCharacter"),
      assets.Declare<SkinPropertySprite>("SkinSprite"),
      assets.Declare<SkinPropertyImage>("SkinImage"),
      assets.Declare<SkinPropertyModel>("SkinModel"),
      assets.Declare<SkinPropertyText>("SkinText"),
      assets.Declare<SkinPropertyEditor>("SkinEditor"),
      assets.Declare<SkinPropertyHidden>("SkinHidden")};
  // Each of the nine kinds gets the other eight, so the ban holds from whichever side it is asked.
  // A new look has to join the list above, or it could be combined with these.
  for (const auto& kind : kinds)
    for (const auto& other : kinds)
      if (other != kind) kind->exclusions.push_back(other);
}

}  // namespace Kelbo
