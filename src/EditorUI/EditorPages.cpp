#include "EditorUI/EditorPages.h"

#include <algorithm>

#include "Builders/Voxel/PieceSet.h"
#include "Database/CurrentUser.h"
#include "Editor/GameEditor.h"
#include "Editor/Kits/KitManager.h"
#include "EditorUI/EditorUIEvents.h"
#include "EditorUI/PaintedOriginals.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/CreationState.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Instance.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuleBase.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {
void EditorPageBehaviour::StopListening() {
  ToggleStrip& strip = Strip();
  strip.onSelectionChanged.Remove(*this);
  strip.onToggleDeselected.Remove(*this);
  strip.onToggleDeleted.Remove(*this);
  strip.onLongPress.Remove(*this);
}

// ---- Things

void ObjectsPage::OnCreated() {
  _entityPalette->Deselect();
  Strip().Deselect();
}

void ObjectsPage::OnEnabled() {
  // Who comes back wants to open a thing, not to lose it.
  if (_entityPalette->IsEraserSelected()) _entityPalette->Deselect();
  // What was edited gets its new picture first.
  _editorState->SetState(GameEditorStateType::Objects);
  _editorState->SetFocusState(EntityFocusMode::Objects, EntityHighlightMode::None);
  Reload();
}

void ObjectsPage::Reload() {
  StopListening();
  // A thing may have lost its looks, and with them its place here.
  _entityPalette->Refresh();
  editorPage->LoadList(_entityPalette->PossibleEntities(), _entityPalette->SelectedEntityIndex());
  Strip().onSelectionChanged.Add(*this, [this](int index) { _entityPalette->SelectEntity(index); });
  Strip().onToggleDeselected.Add(*this, [this](int) { _entityPalette->Deselect(); });
  Strip().onLongPress.Add(*this, [this](int index) {
    if (index > 0) _entityPalette->EditEntity(index);
  });
}

// ---- Blocks

void WorldPage::OnCreated() {
  _worldPalette->Deselect();
  Strip().Deselect();
  _worldPalette->onPaletteUpdated.Add(*this, [this] {
    if (IsLive()) Reload();
  });
}

void WorldPage::OnEnabled() {
  if (_worldPalette->CurrentPieceSetIndex() == 0) _worldPalette->Deselect();
  _editorState->SetState(GameEditorStateType::World);
  _editorState->SetFocusState(EntityFocusMode::World, EntityHighlightMode::None);
  Reload();
}

void WorldPage::Reload() {
  StopListening();
  // None while a friend's deletion of the one that was open is taken in.
  const auto& world = StateOf<RoomManagerReference>()->Reference()->CurrentWorld();
  editorPage->LoadList(_worldPalette->PieceSets(), _worldPalette->CurrentPieceSetIndex(),
                       world ? world->Guid() : "");
  Strip().onSelectionChanged.Add(*this, [this](int index) {
    _worldPalette->SetPieceIndex(index);
    UpdateButtonVisibility();
    // They take their room from the end of the strip, where painted blocks are.
    if (cloneButton->IsActive()) editorPage->ShowSelection();
  });
  Strip().onToggleDeselected.Add(*this, [this](int) {
    _worldPalette->Deselect();
    UpdateButtonVisibility();
  });
  UpdateButtonVisibility();
  libraryButton->SetActive(_worldPalette->HasOwnBlocks());
}

void WorldPage::UpdateButtonVisibility() {
  const bool canBePainted = _worldPalette->HasOwnBlocks() && _worldPalette->IsPieceSelected();
  const auto piece = canBePainted ? _worldPalette->CurrentPieceSet() : nullptr;
  const bool isPainted = piece && piece->IsCustom();
  cloneButton->SetActive(isPainted);
  editButton->SetActive(isPainted && piece->Author() == StateOf<CurrentUser>()->user.guid);
}

Engine::Task<> WorldPage::OpenPiece(bool clone) {
  const Engine::Ref<WorldPage> self = this;
  const std::string guid = _worldPalette->CurrentPieceSet()->Guid();
  const Engine::Task<bool> fetching = PaintedOriginals::FetchBlock(guid);
  const bool isThere = co_await fetching;
  if (!isThere || !self || !IsLive()) co_return;
  StateOf<CurrentCustomBlock>()->SetCurrentBlockGuid(guid, clone);
  StateOf<EditorUIEvents>()->onGoToBlockCreator();
}

// ---- The selected thing

void RulesPage::OnCreated() {
  _selectedInstance->onRenewed.Add(*this, [this] {
    if (IsLive()) Reload();
  });
}

void RulesPage::OnEnabled() {
  if (!_selectedInstance->GetInstance()) return;
  _editorState->SetState(_selectedInstance->EditState());
  _editorState->SetFocusState(_selectedInstance->GetInstance(), _selectedInstance->FocusMode(),
                              EntityHighlightMode::Instance);
  Reload();
}

void RulesPage::Reload() {
  StopListening();
  const auto& abilities = _selectedInstance->Abilities();
  const Instance& selected = *_selectedInstance->GetInstance();
  editorPage->LoadList(abilities, _selectedInstance->SelectedAbilityIndex(), selected.Guid());
  Strip().onSelectionChanged.Add(*this, [this](int index) { _selectedInstance->SelectRule(index, true); });
  Strip().onToggleDeleted.Add(*this, [this](int index) { DeleteRule(index); });
  editorPage->icon = _selectedInstance->GetEntity().GetIcon();
  deleteButton->SetActive(_selectedInstance->IsDeletable() && gameEditor->CanDelete(selected));
  kitButton->SetActive(!_selectedInstance->IsManipulationAllowed() && kits->IsKittable(selected));
  if (title) title->SetText(_selectedInstance->GetEntity().Title());
  if (hint) hint->SetActive(abilities.empty());
}

void RulesPage::DeleteRule(int index) {
  const auto ability =
      std::dynamic_pointer_cast<EntityRule>(_selectedInstance->Abilities().at(size_t(index)));
  if (!ability) return;
  const auto& entities = gameEditor->library->entities;
  const auto entity = entities.GetByGuid(_selectedInstance->GetEntity().guid);
  gameEditor->ForgetAbility(entity, ability->State());
  _selectedInstance->Reload(true, false);
}

void RulesPage::DeleteInstance() {
  Instance* selected = _selectedInstance->GetInstance();
  // A friend may have deleted the other hero since.
  if (selected && deleteButton->IsActive() && gameEditor->CanDelete(*selected))
    gameEditor->DeleteAnyInstance(*selected);
}

// ---- The others

void CustomRulePage::OnEnabled() {
  _editorState->SetState(_selectedInstance->EditState());
  _editorState->SetFocusState(EntityFocusMode::Popup, EntityHighlightMode::Instance);
  const auto ability = std::dynamic_pointer_cast<EntityRule>(_selectedInstance->SelectedAbility());
  ruleUI->LoadRule(StateOf<SelectedCustomRule>()->SelectedRule(), _selectedInstance->GetInstance(),
                   ability ? ability->State() : nullptr, _selectedInstance->IsOverrideAllowed());
}

void CustomRulePage::OnDisabled() { StateOf<SelectedCustomRule>()->Deselect(); }

void PlayPage::OnEnabled() {
  stopButton->SetInteractable(false);
  _editorState->SetState(GameEditorStateType::Play);
  _editorState->SetFocusState(EntityFocusMode::None, EntityHighlightMode::None);
}

void PlayPage::OnDisabled() { _editorState->SetState(GameEditorStateType::World); }

void PlayPage::OnPlay() { stopButton->SetInteractable(true); }

void ViewPage::OnEnabled() {
  _editorState->SetState(GameEditorStateType::View);
  _editorState->SetFocusState(EntityFocusMode::View, EntityHighlightMode::None);
}

void FocusDependantUI::SetFocus(const EditorFocusState& state) {
  const auto contains = [](const auto& list, auto value) {
    return std::ranges::find(list, value) != list.end();
  };
  const bool fitsThing = !state.instance || entityProperties.empty() ||
                         state.instance->GetEntity().HasAnyProperties(entityProperties);
  Object().SetActive(fitsThing && contains(focusMode, state.entityFocusMode) &&
                     contains(highlightMode, state.entityHighlightMode));
}

}  // namespace Kelbo
