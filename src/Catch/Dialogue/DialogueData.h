#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Interface/InterfaceTheme.h"

namespace Engine {
class AnimationController;
class AudioClip;
class Sprite;
}  // namespace Engine

namespace Kelbo {

class VoidEvent;

struct DialogueEntry {
  static void Describe(Engine::Fields<DialogueEntry>& f);

  std::string characterID;       // empty: the last speaker goes on
  std::string characterEmotion;  // a move of the portrait; empty: as before
  std::string dialogueText;      // may hold the tags of rich labels
};

// What is said, line by line; see `DialogueController`.
class DialogueData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<DialogueData>& f);

  std::vector<DialogueEntry> entries;
  std::shared_ptr<VoidEvent> onFinishEvent;  // may be none
  // Once so many seconds have passed since the beginning, lines go on by themselves. 0: never.
  float timeout = 0;
};

struct DialogueCharacter {
  static void Describe(Engine::Fields<DialogueCharacter>& f);

  std::string id;
  std::string displayName;
  std::shared_ptr<Engine::Sprite> portrait;
  Engine::HtmlColor color = Engine::Color::White;
  std::shared_ptr<Engine::AnimationController> controller;  // moves the portrait
  std::shared_ptr<Engine::AudioClip> audioClip;             // the voice; may be none
};

class DialogueCharacterDatabase : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<DialogueCharacterDatabase>& f);

  std::vector<DialogueCharacter> characters;
  // Null where there is none.
  const DialogueCharacter* GetCharacter(const std::string& id) const;
};

}  // namespace Kelbo
