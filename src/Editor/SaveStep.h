#pragma once

#include <memory>
#include <vector>

#include "Editor/JoinGames.h"
#include "Services/DocumentStore.h"

namespace Kelbo {

struct QuestData;

// A save of the edited game. What it writes is decided on the service's own thread, when nobody else
// can write. So nothing is lost when the window closes at that moment.
struct SaveStep {
  // ---- Set before it runs
  std::shared_ptr<const GameCopy> now;
  std::shared_ptr<const KnownDraft> known;   // null: the store has never had it
  std::shared_ptr<const SaveStep> previous;  // was still on its way when this one began
  std::shared_ptr<const JoinContext> context;
  GameData game;  // with the time of the save
  GameData own;   // the draft that it becomes for who is shut out
  std::vector<QuestData> quests;
  bool isMaker = false;

  // ---- What has become of it
  std::shared_ptr<const KnownDraft> result;
  bool isShutOut = false;
  bool isWritten = false;

  void Run(Services::DocumentTransaction& store);

  // By this a draft is known as the same.
  static Engine::DateTime TimeOf(const Services::DocumentSnapshot& draft);

 private:
  // After it. It may have failed, as may the one before.
  std::shared_ptr<const KnownDraft> FindKnown() const;
  void WriteAll(const GameData& draft, Services::DocumentTransaction& store);
  void Join(const GameData& stored, Services::DocumentTransaction& store);
  void WriteWords(GameData words, Services::DocumentTransaction& store);
};

}  // namespace Kelbo
