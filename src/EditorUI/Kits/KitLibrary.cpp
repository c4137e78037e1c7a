#include "EditorUI/Kits/KitLibrary.h"

#include "Database/CurrentUser.h"
#include "Editor/Kits/KitManager.h"
#include "Editor/ViewControllers.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Icon.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Strings.h"
#include "Runtime/Instance.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/StorageHelper.h"
#include "Widgets/Effects.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {

// ---- One kit

void KitLibraryElement::Initialize(KitDescriptor kit, Callback onClicked, Callback onDeleteClicked,
                                   bool isApplicable, bool canBeDeleted) {
  _data = std::move(kit);
  _onClicked = std::move(onClicked);
  _onDeleteClicked = std::move(onDeleteClicked);
  textName->SetText(_data.name);
  textDescription->SetText(_data.description);
  deleteButton->SetActive(canBeDeleted);
  // Some have a picture of their own; the others show what they were made from.
  icon->onLoadFailed = [this] {
    if (_data.iconSprite) icon->LoadSprite(_data.iconSprite);
  };
  icon->type = ThumbnailType::Entity;
  icon->gameGuid = icon->assetGuid = _data.guid;
  SetApplicable(isApplicable);
}

void KitLibraryElement::SetApplicable(bool isApplicable) { button->SetInteractable(isApplicable); }

void KitLibraryElement::OnClicked() {
  if (_onClicked) _onClicked(_data, *this);
}
void KitLibraryElement::OnDeleteYesClicked() {
  if (_onDeleteClicked) _onDeleteClicked(_data, *this);
}

// ---- A category

void KitCategory::SetCategory(const std::string& name) {
  textName->SetText(name.empty() ? defaultCategoryName : name);
}

void KitCategory::Toggle() {
  _isShowing = !_isShowing;
  sign->Show(_isShowing ? "down" : "forward");
  for (const auto& row : _objects)
    if (row) row->SetActive(_isShowing);
}

// ---- The list

Engine::Task<> KitLibrary::Reload(bool arePublic) {
  // The panel may be shown again before the first answer is here.
  const int reload = ++_reload;
  content->DestroyChildren();
  emptyNotification->SetActive(false);
  const LoadingBlock block = loadingUI->CreateLoadingBlock("Loading");
  const auto reading = arePublic ? KitsDB::GetPublicKits() : KitsDB::GetPersonalKits(_currentUser->user);
  const Engine::TaskEnd end{reading.State()};
  co_await end;
  if (reload != _reload) co_return;
  if (reading.HasFailed()) flashText->Show("The kits did not come. Is there a connection?", 4);
  std::vector<KitData> found = co_await reading;
  std::erase_if(found, [this](const KitData& kit) { return kit.isUI != allowUIKits; });
  StorageHelper::Initialize(_kits, found);
  StorageHelper::ReadFromData(_kits, found, *_library);
  ShowContents();
}

void KitLibrary::ShowContents() {
  Engine::OrderedMap<std::string, std::vector<const KitDescriptor*>> categories;
  for (const KitDescriptor& kit : _kits) categories[kit.category].push_back(&kit);
  for (const auto& [name, kits] : categories) {
    auto& header = headerTemplate->Instantiate<KitCategory>(content.Get());
    header.SetCategory(name);
    for (const KitDescriptor* kit : kits) {
      auto& row = rowTemplate->Instantiate<KitLibraryElement>(content.Get());
      row.Initialize(
          *kit,
          [this](const KitDescriptor& chosen, KitLibraryElement& from) { ApplyKit(chosen, &from).Detach(); },
          [this](const KitDescriptor& chosen, KitLibraryElement& from) {
            OnKitDeleteConfirmed(chosen.guid, &from).Detach();
          },
          kitManager->IsKitApplicable(*kit), kitManager->CanDeleteKit(*kit));
      header.RegisterObject(row.Object());
    }
  }
  emptyNotification->SetActive(_kits.empty());
}

Engine::Task<> KitLibrary::ApplyKit(KitDescriptor kit, Engine::Ref<KitLibraryElement> row) {
  row->SetApplicable(false);
  const LoadingBlock block = loadingUI->CreateLoadingBlock("Loading");
  const Engine::Task<ApplyKitResult> applying = kitManager->ApplyKit(kit.guid);
  const Engine::TaskEnd end{applying.State()};
  co_await end;
  if (row) row->SetApplicable(true);
  if (applying.HasFailed()) flashText->Show("The kit did not come. Is there a connection? Try again.", 4);
  const ApplyKitResult result = co_await applying;
  if (result.guid.empty()) co_return;
  if (result.uiInstance) viewSelectionController->PutInCurrentView(*result.uiInstance);
  flashText->Show(Engine::Replace(kitAddedNotification, "_KITNAME_", kit.name), 2);
  afterKitApplied(result.guid);
}

Engine::Task<> KitLibrary::OnKitDeleteConfirmed(std::string guid, Engine::Ref<KitLibraryElement> row) {
  row->Object().SetActive(false);
  const Engine::Task<> deleting = KitsDB::DeleteKit(std::move(guid));
  const Engine::TaskEnd end{deleting.State()};
  co_await end;
  if (row && deleting.HasFailed()) row->Object().SetActive(true);
  if (row && !deleting.HasFailed()) row->Object().Destroy();
  if (deleting.HasFailed()) flashText->Show("The kit is still there. Is there a connection?", 4);
  co_await deleting;
}

}  // namespace Kelbo
