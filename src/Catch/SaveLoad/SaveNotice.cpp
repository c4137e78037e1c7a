/*
 * Switches the notice at each update; it is hidden while there is no controller to ask.
 */
#include "Catch/SaveLoad/SaveNotice.h"

#include "Catch/SaveLoad/SaveLoadController.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void SaveNotice::OnUpdate() {
  const auto* saves = SaveLoadController::Instance();
  notice->SetActive(saves && saves->isFailing());
}

}  // namespace Kelbo
