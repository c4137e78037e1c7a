#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Database/GameDataLoader.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/RoomManager.h"
#include "Storage/GameData.h"

namespace Services {
class DocumentListener;
}

namespace Kelbo {

class CurrentGame;
class CurrentUser;
struct GameCopy;
struct JoinContext;
struct KnownDraft;
class RuntimeLibrary;
struct SaveStep;

// What was made here goes on as a draft of the player's own; see `onShutOut`.
class ShutOutError final : public Engine::Error {
 public:
  ShutOutError() : Error("The player may change the draft no longer, and goes on with one of his own.") {}
};

// The game in the editor: its things and rules (the library), its worlds (the rooms), and
// what of it the store has. Whoever changes or deletes something does only that: the save
// compares the game with what it was, so that no change needs to be reported, and who
// changes nothing writes nothing.
//
// A friend, or another device of the player, may change the draft at the same time. Each save joins
// what was made here with what the others have saved (`JoinGames`).
class OpenGame final : public StatefulObject {
 public:
  // Others have built something. Whoever shows the game brings it from the first copy, which is what
  // is open here, to the second one. What can't be changed now may stay: it is told again.
  Engine::Event<const GameCopy&, const GameCopy&> onJoined;
  // That is done. What the editor sees to in each game it may see to now.
  Engine::Event<> onNewsShown;
  // The player may save the draft no longer: its maker has shared it with everybody, deleted it, or
  // makes it alone now. What was made here is saved, and goes on, as a draft of the player's own.
  Engine::Event<> onShutOut;

  // While it loads: what the store has of the draft.
  void SetStored(GameData game, const GameDataStore& content);
  // Saves are possible from a complete load to the end of the editor: what a failed
  // load left would overwrite the game.
  void Open(RoomManager& rooms);
  void Close();
  bool IsOpen() const { return bool(_rooms); }

  // Writes what has changed since the last save, together or not at all. The game is copied
  // at once and may change again while it travels. Fails with ShutOutError where that happens.
  Engine::Task<> Save();
  // As it is now, for everybody. Fails as a save does.
  Engine::Task<> Publish();

  // It is saved, and then tried out. Until it is back, saves write what it was.
  void Lend();
  void TakeBack() { _lent = nullptr; }

  bool IsSaving() const { return _saving.IsSet() && !_saving.IsDone(); }
  // Others have saved something that the next save will look at, also where nothing was changed here.
  bool IsOutdated() const;
  // Shows what others have built, as far as it doesn't yet.
  void ShowNews();
  // Some of it may wait, such as a rule that is open for writing here.
  bool HasNews() const;
  // Whether this visit has changed the draft.
  bool WasSaved() const { return _wasSaved; }
  // Asks the player for what kept the last save from succeeding; empty after one that did.
  const std::string& Problem() const { return _problem; }

 private:
  using CopyPointer = std::shared_ptr<const GameCopy>;
  using DraftPointer = std::shared_ptr<const KnownDraft>;

  CopyPointer TakeCopy() const;
  void Watch();
  bool HasSeen(Engine::DateTime time) const;
  Engine::Task<> Write(CopyPointer now);
  std::shared_ptr<SaveStep> PrepareStep(CopyPointer now);
  Engine::Task<> SaveAndPublish();
  Engine::Task<bool> PublishNewest();
  GameData MakeOwnDraft(const GameData& game) const;
  Engine::Task<> GiveFreeName(std::shared_ptr<GameData> own);
  void GoOnAs(const GameData& own, const GameCopy& copy);

  SharedState<CurrentGame> _currentGame;
  SharedState<CurrentUser> _player;
  SharedState<RuntimeLibrary> _library;
  Engine::Ref<RoomManager> _rooms;
  // The current game may be another one before the scene has gone.
  std::shared_ptr<GameData> _game;
  std::string _maker;  // the player who opened it

  CopyPointer _last;  // as it was opened, or last given to a save
  CopyPointer _lent;  // null unless it is tried out
  std::shared_ptr<const JoinContext> _context;
  DraftPointer _known;                  // null before the first save of a new game
  std::shared_ptr<SaveStep> _step;      // the last one
  bool _isStored = false;               // nothing has failed since
  std::vector<Engine::DateTime> _seen;  // when what is known here was saved
  Engine::DateTime _heard;              // when the draft was saved last, as the store tells
  std::string _ownGuid;                 // of the player's own draft, should he need one
  std::shared_ptr<Services::DocumentListener> _watch;
  Engine::Task<> _saving;
  std::string _problem;
  bool _wasSaved = false;
};

}  // namespace Kelbo
