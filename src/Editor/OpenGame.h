#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "Database/GameDataLoader.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/RoomManager.h"
#include "Storage/GameData.h"

namespace Kelbo {

class CurrentGame;
class CurrentUser;
class RuntimeLibrary;

// Somebody else has saved the draft since it was opened here.
class NewerDraftError final : public Engine::Error {
 public:
  NewerDraftError() : Error("Somebody else has saved this draft meanwhile.") {}
};

// The game in the editor: its things and rules (the library), its worlds (the rooms), and
// what of it the store has. Whoever changes or deletes something does only that: the save
// compares the game with what it was, so that no change needs to be reported, and who
// changes nothing writes nothing.
class OpenGame final : public StatefulObject {
 public:
  // The store has a newer draft, which no save overwrites before `OverwriteNewer`.
  Engine::Event<> onNewerFound;

  // While it loads: what the store has of the draft.
  void SetStored(GameData game, const GameDataStore& content);
  // Saves are possible from a complete load to the end of the editor: what a failed
  // load left would overwrite the game.
  void Open(RoomManager& rooms);
  void Close();
  bool IsOpen() const { return bool(_rooms); }

  // Writes what has changed since the last save, together or not at all. The game is copied
  // at once and may change again while it travels. Fails with NewerDraftError for a draft
  // that is not the one that was opened.
  Engine::Task<> Save();
  // As it is now, for everybody. Fails as a save does.
  Engine::Task<> Publish();
  // The player's own game takes the place of the newer one.
  Engine::Task<> OverwriteNewer();

  // It is saved, and then tried out. Until it is back, saves write what it was.
  void Lend();
  void TakeBack() { _lent = nullptr; }

  bool IsSaving() const { return _saving.IsSet() && !_saving.IsDone(); }
  bool HasNewer() const { return _hasNewer; }
  // Whether this visit has changed the draft.
  bool WasSaved() const { return _wasSaved; }
  // Asks the player for what kept the last save from succeeding; empty after one that did.
  const std::string& Problem() const { return _problem; }

 private:
  // The part of the game and its GUID.
  using Key = std::pair<std::string, std::string>;
  struct Copy {
    Copy(GameData ofGame, GameDataStore ofContent);

    GameData game;
    GameDataStore content;
    // By which two copies are compared. Those of levels lack the cells, which are many.
    std::map<Key, Engine::Value> documents;
  };
  using CopyPointer = std::shared_ptr<const Copy>;

  CopyPointer TakeCopy() const;
  Engine::Task<> Write(CopyPointer now, CopyPointer stored);
  Engine::Task<> SaveAndPublish();
  static bool AreSame(const Copy& a, const Copy& b);
  static GameDataStore FindChanges(const Copy& now, const Copy& before);
  std::vector<RemovedRecord> FindRemoved(const Copy& now);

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
  // All that the game has had since it was opened. What it no longer has is deleted.
  std::set<Key> _known;
  std::vector<Engine::DateTime> _ownTimes;  // by which the store's draft is known as this one
  Engine::Task<> _saving;
  std::string _problem;
  bool _hasNewer = false;
  bool _wasSaved = false;
};

}  // namespace Kelbo
