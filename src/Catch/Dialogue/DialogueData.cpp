/*
 * Names the fields of dialogues and of the characters who speak them, and finds a character by id.
 * A dialogue's entries hold only such ids, so that name, portrait and voice stand in one place,
 * the database.
 */
#include "Catch/Dialogue/DialogueData.h"

#include "Engine/Animation/StateMachine.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

void DialogueEntry::Describe(Engine::Fields<DialogueEntry>& f) {
  f.Field("characterID", &DialogueEntry::characterID)
      .Field("characterEmotion", &DialogueEntry::characterEmotion)
      .Field("dialogueText", &DialogueEntry::dialogueText);
}
void DialogueData::Describe(Engine::Fields<DialogueData>& f) {
  f.Field("entries", &DialogueData::entries)
      .Field("onFinishEvent", &DialogueData::onFinishEvent)
      .Field("timeout", &DialogueData::timeout);
}
void DialogueCharacter::Describe(Engine::Fields<DialogueCharacter>& f) {
  f.Field("id", &DialogueCharacter::id)
      .Field("displayName", &DialogueCharacter::displayName)
      .Field("portrait", &DialogueCharacter::portrait)
      .Field("color", &DialogueCharacter::color)
      .Field("controller", &DialogueCharacter::controller)
      .Field("audioClip", &DialogueCharacter::audioClip);
}
void DialogueCharacterDatabase::Describe(Engine::Fields<DialogueCharacterDatabase>& f) {
  f.Field("characters", &DialogueCharacterDatabase::characters);
}

// The ids must match exactly, case included, and the first of two equal ones wins. The pointer
// leads into the vector, so it must not be kept past a change to `characters` or the end of the
// database.
const DialogueCharacter* DialogueCharacterDatabase::GetCharacter(const std::string& id) const {
  for (const DialogueCharacter& character : characters)
    if (character.id == id) return &character;
  return nullptr;
}

}  // namespace Kelbo
