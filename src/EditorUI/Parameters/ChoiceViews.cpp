#include "EditorUI/Parameters/ChoiceViews.h"

#include <algorithm>

#include "Behaviours/InstanceSkin.h"
#include "Behaviours/InstanceSkinSprite.h"
#include "Behaviours/InstanceSkinUI.h"
#include "Content/Content.h"
#include "Content/CustomSprite.h"
#include "Editor/SelectedInstanceData.h"
#include "EditorUI/EditorUIEvents.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/InterfaceTheme.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Compare.h"
#include "RuleSystem/EasingData.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/CameraManager.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceInterfaces.h"
#include "Tables/ColorLibrary.h"
#include "Tables/EffectsLibrary.h"
#include "Tables/IconLibrary.h"
#include "Tables/MaterialData.h"
#include "Tables/Theme.h"

namespace Kelbo {
namespace {

using Engine::Ref;
using Items = std::vector<std::shared_ptr<const IDataProvider>>;

template <class T>
std::shared_ptr<T> Asset() {
  return Engine::App::Current().assets.Get<T>();
}

// Ends with the first that fits; -1 for none.
template <class List, class Test>
int IndexIf(const List& list, Test test) {
  const auto found = std::ranges::find_if(list, test);
  return found == list.end() ? -1 : int(found - list.begin());
}

std::shared_ptr<const IDataProvider> Item(std::string title, std::shared_ptr<Engine::Sprite> icon = nullptr) {
  return std::make_shared<ToggleData>(std::move(title), std::move(icon));
}

// Icons are white, so that games can give them any colour.
class IconItem final : public IDataProvider {
 public:
  explicit IconItem(const IconAsset& icon) : _icon(icon) {}
  std::string Title() const override { return _icon.title; }
  ThumbnailData Icon() const override {
    return ThumbnailData(_icon.icon, Engine::InterfaceTheme::Get().accent);
  }

 private:
  const IconAsset& _icon;
};

}  // namespace

void SortForChoice(std::vector<std::shared_ptr<Entity>>& entities) {
  std::ranges::stable_sort(entities, [](const auto& a, const auto& b) {
    const auto guidOf = [](const Entity& entity) {
      return entity.Prototype() ? entity.Prototype()->guid : std::string();
    };
    const int order = Engine::CompareAlphabetical(guidOf(*a), guidOf(*b));
    return order ? order < 0 : Engine::CompareAlphabetical(a->entityName, b->entityName) < 0;
  });
}

// ---- Sounds

ParameterUI::Items AudioParameterUI::MakeItems() {
  _clips = Asset<AudioLibrary>()->GetClips(type->audioType);
  Items items;
  for (const auto& clip : _clips) items.push_back(Item(clip->name));
  return items;
}

int AudioParameterUI::FindChosen() const {
  return IndexIf(_clips, [&](const auto& clip) { return clip == parameter->Get(); });
}

void AudioParameterUI::SelectItem(int index) { parameter->Set(_clips.at(size_t(index))); }

void SFXAudioParameterUI::SelectItem(int index) {
  AudioParameterUI::SelectItem(index);
  // What sounds all the time is heard from the world.
  if (type->audioType != AudioLibrary::AssetType::Sound) return;
  sfxAudioSource->clip = parameter->Get();
  sfxAudioSource->Play();
}

// ---- Switches

ParameterUI::Items BoolParameterUI::MakeItems() {
  return {Item(type->trueDisplayText), Item(type->falseDisplayText)};
}

void BoolInstanceParameterUI::Initialize() {
  applyToAllToggle->onChanged.Remove(*this);
  ChoiceParameterUI::Initialize();
  applyToAllToggle->onChanged.Add(*this, [this](bool apply) { ToggleApplyToAll(apply); });
}

ParameterUI::Items BoolInstanceParameterUI::MakeItems() {
  Items items;
  for (const ToggleInfo& info : toggleInfo) items.push_back(Item(info.title));
  return items;
}

int BoolInstanceParameterUI::FindChosen() const {
  return IndexIf(toggleInfo, [&](const ToggleInfo& info) { return info.value == parameter->Get(); });
}

// ---- From the app's libraries

ParameterUI::Items CameraFilterParameterUI::MakeItems() {
  Items items{Item("None")};
  _filters = {""};
  for (const CameraFilterPreset& preset : Asset<CameraFilterPresetSO>()->presets) {
    items.push_back(Item(preset.name, preset.icon));
    _filters.push_back(preset.guid);
  }
  return items;
}

int CameraFilterParameterUI::FindChosen() const {
  return std::max(IndexIf(_filters, [&](const auto& guid) { return guid == parameter->Get(); }), 0);
}

ParameterUI::Items EasingParameterUI::MakeItems() {
  _eases = Asset<EasingLibrary>()->eases;
  return {_eases.begin(), _eases.end()};
}

int EasingParameterUI::FindChosen() const {
  return IndexIf(_eases, [&](const auto& ease) { return ease == parameter->Get(); });
}

ParameterUI::Items EffectParameterUI::MakeItems() {
  _effects = Asset<EffectsLibrary>()->effects;
  return {_effects.begin(), _effects.end()};
}

int EffectParameterUI::FindChosen() const {
  const auto current = parameter->Get();
  return IndexIf(_effects, [&](const auto& effect) { return current && effect->guid == current->guid; });
}

ParameterUI::Items IconParameterUI::MakeItems() {
  _iconLibrary = Asset<IconLibrary>();
  Items items;
  for (const auto& icon : _iconLibrary->icons) items.push_back(std::make_shared<IconItem>(*icon));
  return items;
}

int IconParameterUI::FindChosen() const {
  return IndexIf(_iconLibrary->icons, [&](const auto& icon) { return icon->guid == parameter->Get(); });
}

void IconParameterUI::SelectItem(int index) { parameter->Set(_iconLibrary->icons.at(size_t(index))->guid); }

// ---- From what the type offers

ParameterUI::Items EnumParameterUI::MakeItems() {
  _names = type->GetEnumNames();
  Items items;
  for (const auto& value : type->possibleValues) items.push_back(Item(value->displayName));
  return items;
}

int EnumParameterUI::FindChosen() const {
  return IndexIf(_names, [&](const auto& name) { return name == parameter->EnumName(); });
}

ParameterUI::Items MaterialParameterUI::MakeItems() {
  return {type->materials.begin(), type->materials.end()};
}

int MaterialParameterUI::FindChosen() const {
  return parameter->Get() ? type->GetMaterialIndex(parameter->Get()->guid) : -1;
}

ParameterUI::Items ThemeParameterUI::MakeItems() {
  Items items;
  for (const auto& theme : type->themes) items.push_back(Item(theme->displayName));
  return items;
}

int ThemeParameterUI::FindChosen() const {
  return IndexIf(type->themes, [&](const auto& theme) { return theme == parameter->Get(); });
}

// ---- Things of the game

// Nobody can touch, collect or follow a world or a game.
std::vector<std::shared_ptr<Entity>> EntitiesToChoose(const EntityFilter& filter,
                                                      const std::vector<Ref<Entity>>& chosen) {
  auto offered = filter.PossibleEntities();
  std::erase_if(offered, [&](const auto& entity) {
    const bool isSeen =
        entity->template HasProperty<SkinProperty>() || entity->template HasProperty<SkinPropertyUI>();
    return !isSeen && std::ranges::find(chosen, Ref<Entity>(entity.get())) == chosen.end();
  });
  for (const Ref<Entity>& entity : chosen)
    if (entity && IndexIf(offered, [&](const auto& each) { return each.get() == entity.Get(); }) < 0)
      offered.push_back(std::static_pointer_cast<Entity>(entity->shared_from_this()));
  SortForChoice(offered);
  // Buttons and the like are seldom meant.
  std::ranges::stable_partition(
      offered, [](const auto& entity) { return !entity->template HasProperty<SkinPropertyUI>(); });
  return offered;
}

ParameterUI::Items EntityParameterUI::MakeItems() {
  _entities = EntitiesToChoose(*type, {parameter->Get()});
  std::erase_if(_entities, [this](const auto& entity) {
    return offeredWith && !entity->HasProperty(*offeredWith) && parameter->Get() != entity.get();
  });
  Items items{Item("None", noneIcon)};
  items.insert(items.end(), _entities.begin(), _entities.end());
  return items;
}

int EntityParameterUI::FindChosen() const {
  return IndexIf(_entities, [&](const auto& entity) { return entity.get() == parameter->Get().Get(); }) + 1;
}

void EntityParameterUI::SelectItem(int index) {
  parameter->Set(index > 0 ? Ref<Entity>(_entities.at(size_t(index) - 1).get()) : Ref<Entity>());
}

void EntityListParameterUI::Initialize() {
  std::vector<Ref<Entity>>& chosen = parameter->Get()->items;
  _entities = EntitiesToChoose(*type, chosen);
  strip->onSelectionChanged.Remove(*this);
  strip->onToggleDeselected.Remove(*this);
  strip->Init(_entities);
  for (size_t i = 0; i < _entities.size(); ++i)
    if (std::ranges::find(chosen, Ref<Entity>(_entities[i].get())) != chosen.end()) strip->Select(int(i));
  strip->onSelectionChanged.Add(*this, [this](int index) { SelectItem(index); });
  strip->onToggleDeselected.Add(*this, [this](int index) { DeselectItem(index); });
}

void EntityListParameterUI::SelectItem(int index) {
  const Ref<Entity> entity = _entities.at(size_t(index)).get();
  std::vector<Ref<Entity>>& chosen = parameter->Get()->items;
  if (std::ranges::find(chosen, entity) != chosen.end()) return;
  chosen.push_back(entity);
  parameter->onValueChanged();
}

void EntityListParameterUI::DeselectItem(int index) {
  if (std::erase(parameter->Get()->items, Ref<Entity>(_entities.at(size_t(index)).get())))
    parameter->onValueChanged();
}

// ---- What players painted

ParameterUI::Items SpriteAnimParameterUI::MakeItems() {
  Items items{Item("None")};
  _animGuids = {""};
  const Instance* instance = StateOf<SelectedInstanceData>()->GetInstance();
  const auto* painted = instance ? instance->GetProperty<ISpriteInstanceProperty>() : nullptr;
  if (const auto sprite = painted ? painted->SpriteData() : nullptr)
    for (const SpriteAnimData& anim : sprite->Anims()) {
      items.push_back(Item(anim.name));
      _animGuids.push_back(anim.guid);
    }
  return items;
}

int SpriteAnimParameterUI::FindChosen() const {
  return std::max(IndexIf(_animGuids, [&](const auto& guid) { return guid == parameter->Get(); }), 0);
}

// ---- Looks

template <class TData, class TParam>
ParameterUI::Items SkinParameterUI<TData, TParam>::MakeItems() {
  _looks = Engine::App::Current().assets.All<ToyItem>();
  std::erase_if(
      _looks, [](const auto& look) { return look->isCharacter != std::is_same_v<TData, CharacterSkinData>; });
  Items items{Asset<SkinPropertySprite>()};
  items.insert(items.end(), _looks.begin(), _looks.end());
  return items;
}

template <class TData, class TParam>
int SkinParameterUI<TData, TParam>::FindChosen() const {
  const auto worn = this->parameter->Get();
  const int found =
      IndexIf(_looks, [&](const auto& look) { return worn && look->skin->name == worn->prefabAddress; });
  return found < 0 ? -1 : found + 1;
}

template <class TData, class TParam>
void SkinParameterUI<TData, TParam>::SelectItem(int index) {
  if (index == 0) return StateOf<EditorUIEvents>()->onChooseSprite();
  auto worn = std::make_shared<TData>();
  worn->prefabAddress = _looks.at(size_t(index) - 1)->skin->name;
  this->parameter->Set(std::move(worn));
}

template class SkinParameterUI<SimpleSkinData, SimpleSkinDataParameterType>;
template class SkinParameterUI<CharacterSkinData, CharacterSkinDataParameterType>;

void SubmeshParameterUI::Initialize() {
  _colorLibrary = Asset<ColorLibrary>();
  Items items;
  for (const SubmeshMaterial& material : parameter->submesh.availableMaterials)
    items.push_back(Item(material.name, material.icon));
  const int worn = parameter->submesh.GetSubmeshMaterialIndex(parameter->Get().materialGuid);
  Offer(*materialsStrip, items, worn, [this](int index) { SelectMaterial(index); });
  if (worn >= 0) SelectMaterial(worn);
}

void SubmeshParameterUI::SelectMaterial(int index) {
  _material = parameter->submesh.availableMaterials.at(size_t(index));
  const SubmeshData worn = parameter->Get();
  const bool isWorn = _material.guid == worn.materialGuid;
  colorsStrip->Clear();
  if (_material.HasColors()) {
    const int known =
        IndexIf(_colorLibrary->colors, [&](const auto& color) { return color->guid == worn.colorGuid; });
    OfferColors(isWorn ? std::max(known, 0) : -1);
    // A colour that is gone becomes the first one.
    if (isWorn && known < 0) SelectColor(0);
    if (isWorn) return;
  }
  if (!isWorn || !worn.colorGuid.empty()) parameter->Set({_material.name, _material.guid, ""});
}

void SubmeshParameterUI::OfferColors(int chosen) {
  Items items;
  for (const auto& color : _colorLibrary->colors)
    items.push_back(std::make_shared<ColorDataProvider>(color->displayName, color->color));
  Offer(*colorsStrip, items, chosen, [this](int index) { SelectColor(index); });
}

void SubmeshParameterUI::SelectColor(int index) {
  parameter->Set({_material.name, _material.guid, _colorLibrary->colors.at(size_t(index))->guid});
}

}  // namespace Kelbo
