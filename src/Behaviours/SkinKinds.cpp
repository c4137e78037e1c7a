#include "Behaviours/SkinKinds.h"

#include "Behaviours/InstanceSkinSprite.h"
#include "Content/SimpleSkinController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/WorldText.h"
#include "Runtime/Entity.h"
#include "Storage/ParameterKinds.h"
#include "Storage/PropertyState.h"
#include "Tables/ColorLibrary.h"
#include "Tables/SkinData.h"

namespace Kelbo {
namespace {

const ColorLibrary& Colors() { return *Engine::App::Current().assets.Get<ColorLibrary>(); }

}  // namespace

// ---- Simple

void InstanceSkinSimple::Describe(Engine::Fields<InstanceSkinSimple>& f) {
  f.Base<InstanceSkin>()
      .Bind("skinData", &InstanceSkinSimple::_skinData)
      .Bind("overrideColor", &InstanceSkinSimple::_overrideColor);
}
void SkinPropertySimple::Describe(Engine::Fields<SkinPropertySimple>& f) {
  f.Base<SkinProperty>()
      .Bind("skinData", &SkinPropertySimple::_skinData)
      .Bind("overrideColor", &SkinPropertySimple::_overrideColor);
}

SkinPropertySimple::SkinPropertySimple()
    : SkinPropertySimple("537e9c27-f508-4362-8614-4a8544896bc5", "model/crate") {
  handlerName = "Model";
  description = "Looks like a thing. Choose which one, and paint its parts.";
}

SkinPropertySimple::SkinPropertySimple(std::string kindGuid, const char* firstSkin) {
  guid = std::move(kindGuid);
  _skinData = AddParameter<SimpleSkinDataParameterType>(
      "skinData", "Model", [&](auto& type) { type.defaultValue->prefabAddress = firstSkin; });
  _overrideColor = AddParameter<ColorParameterType>("overrideColor", "Colour",
                                                    [](auto& type) { type.isPerInstance = true; });
  AddVisibility();
}

std::shared_ptr<SimpleSkinData> SkinPropertySimple::GetSkinData(const PropertyState& state) const {
  return state.GetParameter(*_skinData)->Get<std::shared_ptr<SimpleSkinData>>();
}

std::string InstanceSkinSimple::SkinPrefabAddress() const { return _skinData->prefabAddress; }

void InstanceSkinSimple::OnSkinLoaded() {
  _skinController = CurrentSkinInstance()->GetInChildren<SimpleSkinController>(true);
  if (_skinController) _skinController->ApplySubmeshValues(_skinData->submeshData, Colors());
  ApplyOverrideColor();
}

void InstanceSkinSimple::OnParameterUpdated() {
  InstanceSkin::OnParameterUpdated();
  ApplyOverrideColor();
}

void InstanceSkinSimple::OverrideColor(std::shared_ptr<ColorData> color) {
  _overrideColor.SetValue(std::move(color));
}

void InstanceSkinSimple::ApplyOverrideColor() {
  const auto& color = _overrideColor.Value();
  if (_skinController && color && Colors().IsValid(*color)) _skinController->OverrideColor(*color);
}

// ---- With particles

void InstanceSkinParticle::Describe(Engine::Fields<InstanceSkinParticle>& f) {
  f.Base<InstanceSkinSimple>().Bind("particleColor", &InstanceSkinParticle::_particleColor);
}
void PropertyParticleSkin::Describe(Engine::Fields<PropertyParticleSkin>& f) {
  f.Base<SkinPropertySimple>().Bind("particleColor", &PropertyParticleSkin::_particleColor);
}

PropertyParticleSkin::PropertyParticleSkin()
    : PropertyOf("66c19b4a-f8ac-4e9e-8ebe-6d39274901d7", "model/fireball") {
  handlerName = "Glowing model";
  description = "Looks like a thing that burns or sparkles.";
  _particleColor = AddParameter<ColorParameterType>("particleColor", "Colour of the glow",
                                                    [](auto& type) { type.isPerInstance = true; });
}

void InstanceSkinParticle::OnSkinLoaded() {
  _projectileColorController = CurrentSkinInstance()->GetInChildren<ParticleColorController>(true);
  ApplyParticleColor();
  InstanceSkinSimple::OnSkinLoaded();
}

void InstanceSkinParticle::OnParameterUpdated() {
  InstanceSkinSimple::OnParameterUpdated();
  ApplyParticleColor();
}

void InstanceSkinParticle::ApplyParticleColor() {
  const auto& color = _particleColor.Value();
  if (_projectileColorController && color) _projectileColorController->SetColor(color->color);
}

// ---- Characters

void InstanceSkinCharacter::Describe(Engine::Fields<InstanceSkinCharacter>& f) {
  f.Base<InstanceSkin>().Bind("skinData", &InstanceSkinCharacter::_skinData);
}
void SkinPropertyCharacter::Describe(Engine::Fields<SkinPropertyCharacter>& f) {
  f.Base<SkinProperty>().Bind("skinData", &SkinPropertyCharacter::_skinData);
}

SkinPropertyCharacter::SkinPropertyCharacter() {
  guid = "09a1f6be-733d-4880-95bd-ff1ab3d66921";
  handlerName = "Character";
  description = "Looks like somebody who can walk, run and jump.";
  _skinData = AddParameter<CharacterSkinDataParameterType>(
      "skinData", "Character", [](auto& type) { type.defaultValue->prefabAddress = "character/hero-blue"; });
  AddVisibility();
}

std::string InstanceSkinCharacter::SkinPrefabAddress() const { return _skinData->prefabAddress; }
std::string InstanceSkinCharacter::ThumbnailUrl() const { return _skinData ? _skinData->thumbnailUrl : ""; }

// ---- With one template

void InstanceSkinFixed::Describe(Engine::Fields<InstanceSkinFixed>& f) {
  f.Base<InstanceSkin>().Bind("skinPrefabAddress", &InstanceSkinFixed::_skinPrefabAddress);
}
void SkinPropertyFixed::Describe(Engine::Fields<SkinPropertyFixed>& f) {
  f.Base<SkinProperty>().Bind("skinPrefabAddress", &SkinPropertyFixed::_skinPrefabAddress);
}

void SkinPropertyFixed::AddTemplate(const char* address) {
  _skinPrefabAddress = AddParameter<StringParameterType>("skinPrefabAddress", "Template", [&](auto& type) {
    type.defaultValue = address;
    type.SetHidden(true);
  });
  AddVisibility();
}

SkinPropertyImage::SkinPropertyImage() {
  guid = "fc37e93c-bb6b-4b67-b4c4-0204202d96dc";
  handlerName = "Picture board";
  description = "A flat picture in the world.";
  AddTemplate("skin/image");
}

SkinPropertyModel::SkinPropertyModel() {
  guid = "a1c3332c-7e89-46d8-b38d-73d63fdbde3a";
  handlerName = "Model board";
  description = "Room for a model that you built yourself.";
  AddTemplate("skin/model");
}

SkinPropertyText::SkinPropertyText() {
  guid = "e4189b14-959c-4c51-b58c-aacaeff8c131";
  handlerName = "Text board";
  description = "Letters in the world.";
  AddTemplate("skin/text");
}

// ---- Only in the editor

SkinPropertyEditor::SkinPropertyEditor() {
  guid = "d217759a-3e45-4cb1-98ce-410f36a3c018";
  handlerName = "Helper";
  description = "You see it while you make the game. Players do not.";
  AddTemplate("skin/helper");
}

void InstanceSkinEditor::Show(bool shows) {
  if (CurrentSkinInstance()) CurrentSkinInstance()->SetActive(shows);
}
void InstanceSkinEditor::StartProperty(Game& game) {
  InstanceSkinFixed::StartProperty(game);
  Show(false);
}
void InstanceSkinEditor::StopProperty() { Show(true); }
void InstanceSkinEditor::OnSkinLoaded() {
  if (GetInstance().isStarted) Show(false);
}

void InstanceSkinHidden::Describe(Engine::Fields<InstanceSkinHidden>& f) {
  f.Base<InstanceSkinFixed>().Bind("text", &InstanceSkinHidden::_text);
}
void SkinPropertyHidden::Describe(Engine::Fields<SkinPropertyHidden>& f) {
  f.Base<SkinPropertyFixed>().Bind("text", &SkinPropertyHidden::_text);
}

SkinPropertyHidden::SkinPropertyHidden() {
  guid = "83bd3e71-72f2-42f6-90a8-1fb63a254cea";
  handlerName = "Marker";
  description = "Marks a place while you make the game. Players do not see it.";
  _text = AddParameter<StringParameterType>("text", "Label", [](auto& type) { type.isPerInstance = true; });
  AddTemplate("skin/marker");
}

void InstanceSkinHidden::ApplyPropertyState(const PropertyState& state) {
  InstanceSkinFixed::ApplyPropertyState(state);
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
  if (CurrentSkinInstance()) CurrentSkinInstance()->DestroyNow();
}

void InstanceSkinHidden::ShowText() {
  auto* label =
      CurrentSkinInstance() ? CurrentSkinInstance()->GetInChildren<Engine::WorldText>(true) : nullptr;
  if (!label) return;
  const std::string& text = _text.Value();
  label->text = text.empty() ? GetInstance().GetEntity().guid.substr(0, 4) : text;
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
  for (const auto& kind : kinds)
    for (const auto& other : kinds)
      if (other != kind) kind->exclusions.push_back(other);
}

}  // namespace Kelbo
