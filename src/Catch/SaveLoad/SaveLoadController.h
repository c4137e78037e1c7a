#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "Catch/SaveLoad/SaveFiles.h"
#include "Catch/SaveLoad/SaveKinds.h"
#include "Engine/Core/Event.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

class PlayerCloudSave;
class PlayerMetaData;

// All of the player's progress. Whoever needs a kind gets its object here, and changes
// it through `Edit`; the end of the frame writes what has changed:
//
//   auto heroes = SaveLoadController::Get<HeroCollection>();
//   heroes->GetData(hero)->Edit()->level++;
//
// The objects and the records in them stay the same through later loads.
class SaveLoadController : public Singleton<SaveLoadController> {
 public:
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::Autosave;
  static constexpr const char* default_save_id = "default";

  // Throws a MissingObjectError before the first load.
  template <class T>
  static std::shared_ptr<const T> Get() {
    return std::static_pointer_cast<const T>(GetObject(Engine::Class::Of<T>()));
  }

  bool destroyOnReload() const override { return true; }
  bool initialized() const { return _initialized; }
  Engine::Event<> onSaveRefresh;  // after each load

  // The load at the start.
  Engine::Task<> InitializeAsync();
  // The player may be another one now.
  void InitializeCloud();
  Engine::Task<> LoadDefaultSave();
  // Deletes everything, here and in the cloud, and starts afresh. Nothing is saved
  // in between; after a failure the old progress stands.
  Engine::Task<> ResetDefaultSave();

  // The cloud copy's summary; null where there is none or it cannot be read.
  Engine::Task<std::shared_ptr<const PlayerMetaData>> GetCloudMeta();
  // The same where it is of a game that this one did not go on from; fails where it cannot be read.
  Engine::Task<std::shared_ptr<const PlayerMetaData>> FindUnknownCloudMeta();
  Engine::Task<> SaveToCloud();
  // Puts the cloud copy in the place of the local files; after a failure these stand.
  // The app has to reload then. Gives the summary.
  Engine::Task<std::shared_ptr<const PlayerMetaData>> ReplaceByCloudCopy();
  // For a player who leaves. The app has to reload then.
  static Engine::Task<> DeleteLocalSave();

  // Off while other files take the place of the present ones. Whoever switches it off
  // switches it on again, also after a failure.
  void SetAutoSaveEnabled(bool isEnabled) { _autoSaveEnabled = isEnabled; }

  // The summary was lost or damaged while other progress was found.
  bool lostSummary() const { return _lostSummary; }
  // The last attempt to save failed; it is made again at once.
  bool isFailing() const { return !_lastFailure.empty(); }
  // The last load found newer progress there, from another device or run.
  bool tookCloudCopy() const { return _tookCloudCopy; }
  // The cloud could not tell whether it has a newer copy.
  bool missedCloud() const { return _missedCloud; }

  void OnLateUpdate() override;
  void OnDestroyed() override;

 protected:
  void Initialize() override;

 private:
  using Kind = SaveKinds::Kind;
  struct Entry {
    const Kind* kind;
    std::shared_ptr<SaveObject> object;
  };

  // What the cloud has of some kinds.
  using Copies = Engine::OrderedMap<const Kind*, std::shared_ptr<SaveObject>>;

  static std::shared_ptr<SaveObject> GetObject(Engine::Class type);
  const Entry& Find(Engine::Class type) const;
  const Entry& Summary() const;
  std::shared_ptr<const PlayerMetaData> Meta() const;

  void LoadLocal();
  std::shared_ptr<SaveObject> ReadLocal(const Kind& kind);
  // All of it if it is newer than what is here; otherwise only what was damaged here.
  Engine::Task<> TakeCloudCopy();
  // Fails where any of them is damaged.
  static Engine::Task<Copies> ReadCloud(std::vector<const Kind*> kinds);
  std::vector<const Kind*> AllKinds() const;
  std::shared_ptr<const PlayerMetaData> SummaryOf(const Copies& copies) const;
  Engine::Task<> DeleteDefaultSave();
  Engine::Task<> DeleteCloudSave();

  std::vector<Entry*> DirtyEntries();
  void SetSaveTime();
  void RefreshSummary();
  // The entries count as saved until the write fails.
  Engine::Task<> Write(std::vector<Entry*> entries);
  Engine::Task<> Autosave(std::vector<Entry*> entries);
  void MarkAll();

  std::vector<Entry> _save;
  std::vector<const Kind*> _damaged;  // or missing, and not taken from the cloud
  bool _initialized = false;
  bool _autoSaveEnabled = false;
  bool _isWriting = false;
  bool _lostSummary = false;
  bool _isUnwritten = false;  // a new save, of which there is at most the summary
  bool _missedCloud = false;
  bool _tookCloudCopy = false;
  bool _cloudIsReady = false;
  std::string _lastFailure;
};

}  // namespace Kelbo
