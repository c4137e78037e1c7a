#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "Editor/GameCopy.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/RoomManager.h"

namespace Services {
class DocumentListener;
}

namespace Kelbo {

class CurrentGame;
class CurrentUser;
class RuntimeLibrary;

// What was made here goes on as a draft of the player's own; see `onParted`.
class PartedDraftError final : public Engine::Error {
 public:
  PartedDraftError() : Error("The draft was changed here and elsewhere; there are two now.") {}
};

// The game in the editor: its things and rules (the library), its worlds (the rooms), and
// what of it the store has. Whoever changes or deletes something does only that: the save
// compares the game with what it was, so that no change needs to be reported, and who
// changes nothing writes nothing.
//
// A friend, or another device of the player, may change the draft at the same time. Nobody's work
// is ever replaced by another one's.
class OpenGame final : public StatefulObject {
 public:
  // Both had changed it. The draft stays as the others saved it, and what was made here is saved,
  // and goes on, as a draft of the player's own. Tells the GUID of the other one; empty where the
  // player may not open that any more.
  Engine::Event<const std::string&> onParted;

  // While it loads: what the store has of the draft.
  void SetStored(GameData game, const GameDataStore& content);
  // Saves are possible from a complete load to the end of the editor: what a failed
  // load left would overwrite the game.
  void Open(RoomManager& rooms);
  void Close();
  bool IsOpen() const { return bool(_rooms); }

  // Writes what has changed since the last save, together or not at all. The game is copied
  // at once and may change again while it travels. Fails with PartedDraftError where that happens.
  Engine::Task<> Save();
  // As it is now, for everybody. Fails as a save does.
  Engine::Task<> Publish();

  // It is saved, and then tried out. Until it is back, saves write what it was.
  void Lend();
  void TakeBack() { _lent = nullptr; }

  bool IsSaving() const { return _saving.IsSet() && !_saving.IsDone(); }
  // The store has a newer draft. Where nothing was changed here, it can be opened anew.
  bool IsOutdated() const { return _newerSince >= 0; }
  // For how long others have saved nothing more.
  double SecondsSinceNewer() const;
  // Whether this visit has changed the draft.
  bool WasSaved() const { return _wasSaved; }
  // Asks the player for what kept the last save from succeeding; empty after one that did.
  const std::string& Problem() const { return _problem; }

 private:
  using CopyPointer = std::shared_ptr<const GameCopy>;

  CopyPointer TakeCopy() const;
  void Watch();
  Engine::Task<> Write(CopyPointer now, CopyPointer stored);
  Engine::Task<> SaveAndPublish();
  Engine::Task<bool> PublishNewest();
  GameData MakeOwnDraft(const GameData& game) const;
  void GoOnAs(const GameData& own);
  Engine::Task<> FindFreeName();
  std::vector<RemovedRecord> FindRemoved(const GameCopy& now);

  SharedState<CurrentGame> _currentGame;
  SharedState<CurrentUser> _player;
  SharedState<RuntimeLibrary> _library;
  Engine::Ref<RoomManager> _rooms;
  // The current game may be another one before the scene has gone.
  std::shared_ptr<GameData> _game;
  std::string _maker;  // the player who opened it

  CopyPointer _last;    // as it was opened, or last given to a save
  CopyPointer _lent;    // null unless it is tried out
  CopyPointer _stored;  // what the store surely has; null while a save is on its way or has failed
  CopyPointer _base;    // as it was here when the store surely had it last
  // All that the game has had since it was opened. What it no longer has is deleted.
  std::set<GameCopy::Key> _known;
  std::vector<Engine::DateTime> _ownTimes;  // by which the store's draft is known as this one
  std::string _ownGuid;                     // of the player's own draft, should there be two
  std::shared_ptr<Services::DocumentListener> _watch;
  Engine::Task<> _saving;
  std::string _problem;
  double _newerSince = -1;  // below 0: the store has no newer one
  bool _wasSaved = false;
};

}  // namespace Kelbo
