/*
 * Looks, while the game is in the hub, for unlocked areas that the save does not list yet, notes
 * them there and opens a yes-or-no popup. A yes marks the player as done for good and goes on to
 * the store; a no or a dismissal just leads back, so the next new area brings the question again.
 * The save has to be loaded before the first update, since `Get` throws until then.
 */
#include "Catch/Settings/InAppReviewHandler.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/PopupHandler.h"
#include "Catch/Interface/Popups.h"
#include "Catch/Region/AreaData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Foundation/Collections.h"
#include "Services/StoreReview.h"

namespace Kelbo {

void ReviewConfig::Describe(Engine::Fields<ReviewConfig>& f) {
  f.Field("promptAreas", &ReviewConfig::promptAreas).Field("reviewPrompt", &ReviewConfig::reviewPrompt);
}

void InAppReviewHandler::OnCreated() { _config = Engine::App::Current().assets.Get<ReviewConfig>(); }

void InAppReviewHandler::OnUpdate() {
  const auto save = SaveLoadController::Get<PlayerMetaData>();
  if (save->hasReviewed || CatchFSM::currentState() != CatchState::Hub) return;
  bool isNew = false;
  // There is no break here: if two areas are new at once, both are noted and a single question
  // covers them.
  for (const auto& area : _config->promptAreas)
    if (area->isUnlocked() && !Contains(save->reviewPromptsPresesnted, area->guid)) {
      save->Edit()->reviewPromptsPresesnted.push_back(area->guid);
      isNew = true;
    }
  if (!isNew) return;
  Ask();
}

static void BackToHub() { CatchFSM::ChangeState(CatchState::Hub); }

void InAppReviewHandler::Ask() const {
  CatchFSM::ChangeState(CatchState::InAppReview);
  auto& popup = PopupHandler::Instance()->RequestPopup<YesNoPopup>(_config->reviewPrompt);
  popup.onConfirm.Add([] { TryShowReview().Detach(); });
  popup.onCancel.Add(BackToHub);
  popup.onDismiss.Add(BackToHub);
}

// Whatever the store says, the player was asked.
Engine::Task<> InAppReviewHandler::TryShowReview() {
  const auto save = SaveLoadController::Get<PlayerMetaData>();
  save->Edit()->hasReviewed = true;
  if (auto* store = Engine::App::Current().FindSystem<Services::StoreReview>()) {
    const Engine::Task<> asking = store->Ask();
    // Waits for the end of the task, whichever it is, so that a failure is logged here and does
    // not skip the way back to the hub.
    const Engine::TaskEnd end{asking.State()};
    co_await end;
    if (asking.HasFailed()) Engine::Log::Error("The store could not ask for a review.");
  }
  BackToHub();
}

}  // namespace Kelbo
