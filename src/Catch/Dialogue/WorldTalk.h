#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Region/CatchCamera.h"
#include "Engine/Assets/Asset.h"

namespace Kelbo {

class PlayerController;

// What the player says in a bubble, one text after the other.
class CharacterChatData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<CharacterChatData>& f);

  std::vector<std::string> entries;
  float timePerEntry = 2;  // seconds
};

// Lets the player say something on coming here: once, and never again.
class ChatTrigger : public Engine::Component, public Engine::ContactListener2D {
 public:
  std::string guid;
  std::shared_ptr<CharacterChatData> chat;

  void OnCreated() override;
  void OnContactEnter(const Engine::Contact2D& contact) override;
};

// Lets the player say something in the hub when it is time: once, and never again.
class Remark : public Engine::Component {
 public:
  std::string guid;
  std::shared_ptr<CharacterChatData> chat;
  bool (*isTime)(const PlayerController& player) = nullptr;

  void OnCreated() override;
  void OnUpdate() override;
};

// Somebody speaks when the player comes here; once in each visit to the world.
class DialogueTrigger : public CameraControllerBase {
 public:
  void OnCreated() override;
  void OnContactEnter(const Engine::Contact2D& contact) override;
  void OnUpdate() override;

 private:
  Engine::Routine _talk;
  bool _triggered = false;
};

}  // namespace Kelbo
