/*
 * Fills both sides of the choice between two saves from their metadata, and passes the player's
 * pick to CatchAuth as the action with which the popup closes.
 */
#include "Catch/Start/SaveConflictPopup.h"

#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/Start/CatchAuth.h"
#include "Engine/Core/DateTime.h"
#include "Engine/Interface/Label.h"

namespace Kelbo {

void SaveConflictSummary::Init(const PlayerMetaData& metadata) {
  // lastSaveTime counts seconds from a default DateTime; it becomes local time only for display.
  const Engine::DateTime saved = Engine::DateTime() + Engine::TimeSpan::Seconds(metadata.lastSaveTime);
  const Engine::DateParts moment = saved.LocalParts();
  timestamp->SetText(Engine::DateTime::LongDate(moment) + Engine::DateTime::Format(moment, ", HH:mm"));
  level->SetText(std::to_string(metadata.level));
  hc->SetText(metadata.hc.ToString());
  sc->SetText(metadata.sc.ToString());
}

void SaveConflictPopup::SetData(const PlayerMetaData& localData, const PlayerMetaData& cloudData) {
  local->Init(localData);
  cloud->Init(cloudData);
}

void SaveConflictPopup::Choose(void (CatchAuth::*choice)()) {
  Engine::Event<> action;
  // CatchAuth is looked up when the action runs, so it has to exist at that moment.
  action.Add([choice] { (CatchAuth::Instance()->*choice)(); });
  Close(&action);
}

void SaveConflictPopup::ChooseLocal() { Choose(&CatchAuth::ChooseLocal); }
void SaveConflictPopup::ChooseCloud() { Choose(&CatchAuth::ChooseCloud); }

}  // namespace Kelbo
