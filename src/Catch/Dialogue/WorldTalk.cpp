/*
 * Lets the player make remarks and lets others speak, set off by contact or by a condition. What
 * the player says is noted by guid in the saved data, and a trigger or remark that finds its guid
 * there on creation removes itself. Dialogues are not noted: their trigger remembers them in a
 * flag of its own, and holds the routine so that it can break off the talk.
 */
#include "Catch/Dialogue/WorldTalk.h"

#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/GeneralPlayerData.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void CharacterChatData::Describe(Engine::Fields<CharacterChatData>& f) {
  f.Field("entries", &CharacterChatData::entries).Field("timePerEntry", &CharacterChatData::timePerEntry);
}

static bool IsSaid(const std::string& guid) {
  return Contains(SaveLoadController::Get<GeneralPlayerData>()->triggeredChats, guid);
}
static void Say(PlayerController& player, const std::shared_ptr<CharacterChatData>& chat,
                const std::string& guid) {
  player.ShowChatBubble(chat);
  // A guid is listed once even if several triggers share it, and then one of them speaks for all
  // those created later.
  AddUnique(SaveLoadController::Get<GeneralPlayerData>()->Edit()->triggeredChats, guid);
}

void ChatTrigger::OnCreated() {
  if (IsSaid(guid)) Object().Destroy();
}

void ChatTrigger::OnContactEnter(const Engine::Contact2D& contact) {
  auto* player = contact.other.Object().GetComponent<PlayerController>();
  // A destroyed trigger may still meet another contact before it is gone, and would then speak
  // twice.
  if (!player || IsDying()) return;
  Say(*player, chat, guid);
  Object().Destroy();
}

void Remark::OnCreated() {
  if (IsSaid(guid)) Destroy();
}

void Remark::OnUpdate() {
  // The remark must sit on the player's own object, and isTime must be set before the first update
  // in the hub.
  auto& player = Object().Require<PlayerController>();
  if (CatchFSM::currentState() != CatchState::Hub || !isTime(player)) return;
  Say(player, chat, guid);
  Destroy();
}

// Nobody talks on over a player who lies there.
void DialogueTrigger::OnCreated() {
  CameraControllerBase::OnCreated();
  CatchFSM::onChangeState().Add(*this, [this](CatchState state) {
    // Stopping the routine also hides the box, through the Closing in RunDialogue.
    if (state == CatchState::Dead) StopRoutines();
  });
}

// The box holds one dialogue at a time.
void DialogueTrigger::OnContactEnter(const Engine::Contact2D& contact) {
  auto* speakers = DialogueController::Instance();
  // A contact while another dialogue runs leaves the flag unset, so a later contact can still
  // start this one.
  if (_triggered || !IsPlayer(contact.other) || !speakers || speakers->isRunning()) return;
  _triggered = true;
  if (dialogue) _talk = StartRoutine(speakers->RunDialogue(dialogue));
}

// Nor to one who has walked away. Who comes back hears it from the beginning.
void DialogueTrigger::OnUpdate() {
  constexpr float earshot = 5;
  const Engine::Vector3 way = StateOf<AIBlackboard>()->playerPosition - GetTransform().Position();
  // A talk heard to its end returns here with the flag still set, so it does not start again. Only
  // one broken off at a distance of 5 or more clears it.
  if (_talk.IsDone() || way.XY().Length() < earshot) return;
  _talk.Stop();
  _triggered = false;
}

}  // namespace Kelbo
