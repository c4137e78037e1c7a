#include "Catch/Dialogue/WorldTalk.h"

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

void ChatTrigger::OnCreated() {
  if (Contains(SaveLoadController::Get<GeneralPlayerData>()->triggeredChats, guid)) Object().Destroy();
}

void ChatTrigger::OnContactEnter(const Engine::Contact2D& contact) {
  auto* player = contact.other.Object().GetComponent<PlayerController>();
  if (!player || IsDying()) return;
  player->ShowChatBubble(chat);
  AddUnique(SaveLoadController::Get<GeneralPlayerData>()->Edit()->triggeredChats, guid);
  Object().Destroy();
}

// The box holds one dialogue at a time.
void DialogueTrigger::OnContactEnter(const Engine::Contact2D& contact) {
  auto* speakers = DialogueController::Instance();
  if (_triggered || !IsPlayer(contact.other) || !speakers || speakers->isRunning()) return;
  _triggered = true;
  Speak();
}

}  // namespace Kelbo
