#include "Catch/SaveLoad/SaveLoadController.h"

#include "Catch/Currency/Bank.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/SaveLoad/PlayerCloudSave.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/Settings/SettingsManager.h"
#include "Catch/Util/EndsWithin.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Preferences.h"
#include "Foundation/Collections.h"

namespace Kelbo {

using Engine::Task;
using Engine::Value;

namespace {

std::string KeyOf(const SaveKinds::Kind& kind) {
  return std::string(SaveLoadController::default_save_id) + "_" + kind.name;
}
std::string FileOf(const SaveKinds::Kind& kind) { return KeyOf(kind) + ".json"; }

// One wrong number must not keep all the rest from being saved.
void MakeFinite(Value& value, const std::string& place) {
  if (value.GetKind() == Value::Kind::Double && !std::isfinite(value.AsDouble())) {
    Engine::Log::Error("A number of " + place + " is not finite; 0 is saved.");
    value = 0.0;
  } else if (value.GetKind() == Value::Kind::List) {
    for (Value& item : value.AsList()) MakeFinite(item, place);
  } else if (value.GetKind() == Value::Kind::Map) {
    for (auto& [key, item] : value.AsMap()) MakeFinite(item, place);
  }
}

// What is null is absent: a list without a value must not cost all the others.
Value WithoutNulls(Value value) {
  if (value.GetKind() != Value::Kind::Map) return value;
  Value::Map kept;
  for (const auto& [key, item] : value.AsMap())
    if (!item.IsNull()) kept.Set(key, item);
  return kept;
}

Value Stored(const SaveKinds::Kind& kind, const SaveObject& object) {
  Value stored = kind.write(object);
  MakeFinite(stored, kind.name);
  return stored;
}

std::string TextOf(const SaveKinds::Kind& kind, const SaveObject& object) {
  return Engine::Json::Write(Stored(kind, object), true);
}

PlayerCloudSave* Cloud() { return Engine::App::Current().FindSystem<PlayerCloudSave>(); }

// The game goes on without the cloud; whoever awaits this learns whether it did its part.
template <class T>
Task<bool> Succeeds(Task<T> request) {
  try {
    co_await request;
    co_return true;
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (const Engine::Error& error) {
    Engine::Log::Error(error.what());
  }
  co_return false;
}

// The start must not wait for a service that does not answer.
Task<Value::Map> LoadFromCloud(std::vector<std::string> keys) {
  const Task<Value::Map> loading = Cloud()->Load(std::move(keys));
  const Task<bool> waiting = EndsWithin(loading, 10);
  const bool isDone = co_await waiting;
  if (!isDone) throw Engine::Error("The cloud save does not answer.");
  co_return loading.Result();
}

}  // namespace

SaveKinds& SaveKinds::Get() {
  Engine::App& app = Engine::App::Current();
  SaveKinds* kinds = app.FindSystem<SaveKinds>();
  return kinds ? *kinds : app.AddSystem<SaveKinds>();
}

void SaveLoadController::Initialize() {
  for (const Kind& kind : SaveKinds::Get().All()) _save.push_back({&kind, kind.make()});
}

std::shared_ptr<SaveObject> SaveLoadController::GetObject(Engine::Class type) {
  const SaveLoadController* controller = Instance();
  if (!controller) throw Engine::MissingObjectError("There is no save registry.");
  return controller->Find(type).object;
}

const SaveLoadController::Entry& SaveLoadController::Find(Engine::Class type) const {
  for (const Entry& entry : _save)
    if (entry.kind->type == type) return entry;
  throw Engine::MissingKeyError("Nothing of kind " + type.Name() + " is saved.");
}

const SaveLoadController::Entry& SaveLoadController::Summary() const {
  return Find(Engine::Class::Of<PlayerMetaData>());
}
std::shared_ptr<const PlayerMetaData> SaveLoadController::Meta() const {
  return std::static_pointer_cast<PlayerMetaData>(Summary().object);
}

// ---- Loading

Task<> SaveLoadController::InitializeAsync() {
  _autoSaveEnabled = false;
  InitializeCloud();
  const Task<> loading = LoadDefaultSave();
  co_await loading;
  _initialized = true;
  _autoSaveEnabled = true;
}

void SaveLoadController::InitializeCloud() { _cloudIsReady = Cloud() && Cloud()->IsSignedIn(); }

Task<> SaveLoadController::LoadDefaultSave() {
  // A registry of before an app reload may still be writing.
  const Task<> settled = SaveFiles::Get().Settled();
  co_await settled;
  LoadLocal();
  const Task<> cloud = TakeCloudCopy();
  co_await cloud;
  // What is lost here may be whole there, from whatever time.
  if (!_damaged.empty() && !_isUnwritten) Meta()->Edit()->knownCloudTime = 0;
  for (const Entry& entry : _save) entry.object->Process();
  onSaveRefresh();
}

void SaveLoadController::LoadLocal() {
  SaveFiles::Get().Recover();
  _damaged.clear();
  for (const Entry& entry : _save) {
    const auto stored = ReadLocal(*entry.kind);
    entry.kind->assign(*entry.object, stored ? *stored : *entry.kind->make());
  }
  const bool missesSummary = Contains(_damaged, Summary().kind);
  _isUnwritten = _damaged.size() - missesSummary == _save.size() - 1;
  _lostSummary = missesSummary && !_isUnwritten;
  // What was found is as new as can be, whatever the cloud has.
  if (_lostSummary) Meta()->Edit()->lastSaveTime = TimeUtility::GetTime();
}

std::shared_ptr<SaveObject> SaveLoadController::ReadLocal(const Kind& kind) {
  const std::string file = FileOf(kind);
  _damaged.push_back(&kind);
  try {
    const auto text = SaveFiles::Get().Read(file);
    if (!text || text->empty()) return nullptr;
    auto object = kind.read(WithoutNulls(Engine::Json::Parse(*text)));
    _damaged.pop_back();
    return object;
  } catch (const Engine::FileError&) {
    throw;  // the disk: what is there may be whole
  } catch (const Engine::Error& error) {
    Engine::Log::Error(error.what());
    Engine::Log::Error("Failed to deserialize save object of type: " + kind.name);
  }
  SaveFiles::Get().SetAside(file);
  return nullptr;
}

// ---- The cloud copy

Task<SaveLoadController::Copies> SaveLoadController::ReadCloud(std::vector<const Kind*> kinds) {
  std::vector<std::string> keys;
  for (const Kind* kind : kinds) keys.push_back(KeyOf(*kind));
  const Task<Value::Map> loading = LoadFromCloud(std::move(keys));
  const Value::Map found = co_await loading;
  Copies copies;
  for (const Kind* kind : kinds)
    if (const Value* stored = found.Find(KeyOf(*kind))) copies.Set(kind, kind->read(*stored));
  co_return copies;
}

std::vector<const SaveKinds::Kind*> SaveLoadController::AllKinds() const {
  std::vector<const Kind*> kinds;
  for (const Entry& entry : _save) kinds.push_back(entry.kind);
  return kinds;
}

std::shared_ptr<const PlayerMetaData> SaveLoadController::SummaryOf(const Copies& copies) const {
  const auto* summary = copies.Find(Summary().kind);
  return summary ? std::static_pointer_cast<PlayerMetaData>(*summary) : nullptr;
}

Task<std::shared_ptr<const PlayerMetaData>> SaveLoadController::GetCloudMeta() {
  _missedCloud = false;
  if (!_cloudIsReady) co_return nullptr;
  const Task<Copies> reading = ReadCloud({Summary().kind});
  const Task<bool> trying = Succeeds(reading);
  _missedCloud = !co_await trying;
  co_return _missedCloud ? nullptr : SummaryOf(reading.Result());
}

Task<> SaveLoadController::TakeCloudCopy() {
  _tookCloudCopy = false;
  const auto summary = GetCloudMeta();
  const auto meta = co_await summary;
  // The copy of this very game, which was closed before it could note that.
  if (meta && meta->lastSaveTime == Meta()->lastSaveTime) Meta()->Edit()->knownCloudTime = meta->lastSaveTime;
  const bool isNewer = meta && meta->lastSaveTime > Meta()->lastSaveTime;
  if (!meta || (!isNewer && _damaged.empty())) co_return;
  const Task<Copies> reading = ReadCloud(isNewer ? AllKinds() : _damaged);
  const Task<bool> trying = Succeeds(reading);
  _missedCloud = !co_await trying;
  if (_missedCloud) co_return;
  // Only now that all of it is here.
  const Copies copies = reading.Result();
  for (const Entry& entry : _save)
    if (const auto* copy = copies.Find(entry.kind)) entry.kind->assign(*entry.object, **copy);
  if (SummaryOf(copies)) _lostSummary = false;
  _damaged.clear();
  _tookCloudCopy = isNewer;
  Meta()->Edit()->knownCloudTime = meta->lastSaveTime;
  MarkAll();
  const Task<> writing = Write(DirtyEntries());
  co_await writing;
}

Task<std::shared_ptr<const PlayerMetaData>> SaveLoadController::FindUnknownCloudMeta() {
  if (!_cloudIsReady) throw Engine::Error("Nobody is signed in to the cloud.");
  const Task<Copies> reading = ReadCloud({Summary().kind});
  const Copies copies = co_await reading;
  const auto meta = SummaryOf(copies);
  const bool isUnknown = meta && meta->hasSave && meta->lastSaveTime > Meta()->knownCloudTime;
  co_return isUnknown ? meta : nullptr;
}

Task<> SaveLoadController::SaveToCloud() {
  if (!_cloudIsReady) co_return;
  const double time = Meta()->lastSaveTime;
  Value::Map copies;
  for (const Entry& entry : _save) copies.Set(KeyOf(*entry.kind), Stored(*entry.kind, *entry.object));
  const Task<> saving = Cloud()->Save(std::move(copies));
  co_await saving;
  Meta()->Edit()->knownCloudTime = time;
}

Task<std::shared_ptr<const PlayerMetaData>> SaveLoadController::ReplaceByCloudCopy() {
  const Task<Copies> reading = ReadCloud(AllKinds());
  const Copies copies = co_await reading;
  const auto summary = SummaryOf(copies);
  if (!summary) throw Engine::MissingKeyError("The cloud has no progress.");
  summary->Edit()->knownCloudTime = summary->lastSaveTime;
  SaveFiles::Changes changes;
  for (const Entry& entry : _save) {
    const auto* copy = copies.Find(entry.kind);
    changes.Set(FileOf(*entry.kind), copy ? std::optional(TextOf(*entry.kind, **copy)) : std::nullopt);
  }
  const Task<> writing = SaveFiles::Get().Write(std::move(changes));
  co_await writing;
  co_return summary;
}

// ---- Deleting

Task<> SaveLoadController::DeleteLocalSave() {
  SaveFiles::Changes changes;
  for (const Kind& kind : SaveKinds::Get().All()) changes.Set(FileOf(kind), std::nullopt);
  return SaveFiles::Get().Write(std::move(changes));
}

static Task<> ClearCloud() {
  const auto listing = Cloud()->ListKeys();
  std::vector<std::string> keys = co_await listing;
  std::erase_if(keys, [](const std::string& key) {
    return key.find(SaveLoadController::default_save_id) == std::string::npos;
  });
  const Task<> clearing = Cloud()->Delete(std::move(keys));
  co_await clearing;
}

// A copy that stays is older than what comes now, so it will not be taken. That is
// better than a player who cannot start without a connection.
Task<> SaveLoadController::DeleteCloudSave() {
  if (!_cloudIsReady) co_return;
  if (_missedCloud) {
    // What could not be read at the start may be all that the player has.
    const auto summary = GetCloudMeta();
    const auto meta = co_await summary;
    if (_missedCloud || (meta && meta->hasSave)) co_return;
  }
  const Task<bool> trying = Succeeds(ClearCloud());
  co_await trying;
}

Task<> SaveLoadController::DeleteDefaultSave() {
  const Task<> deleting = DeleteLocalSave();
  co_await deleting;
  const Task<> clearing = DeleteCloudSave();
  co_await clearing;
  SettingsManager::DeleteOtherPreferences();
}

Task<> SaveLoadController::ResetDefaultSave() {
  struct SavingAgain {
    Engine::Ref<SaveLoadController> controller;
    bool wasEnabled;
    bool isComplete = false;
    ~SavingAgain() {
      if (!controller) return;
      // Some files may be gone that the objects still stand for.
      if (!isComplete) controller->MarkAll();
      controller->SetAutoSaveEnabled(wasEnabled);
    }
  } saving{this, _autoSaveEnabled};
  _autoSaveEnabled = false;
  const Task<> deleting = DeleteDefaultSave();
  co_await deleting;
  const Task<> loading = LoadDefaultSave();
  co_await loading;
  saving.isComplete = true;
}

// ---- Saving

void SaveLoadController::MarkAll() {
  for (const Entry& entry : _save) entry.object->SetDirty();
}

std::vector<SaveLoadController::Entry*> SaveLoadController::DirtyEntries() {
  std::vector<Entry*> dirty;
  for (Entry& entry : _save)
    if (entry.object->dirty()) dirty.push_back(&entry);
  return dirty;
}

// Never earlier than before: on a clock that was set back, an old copy in the cloud
// would count as the newer one.
void SaveLoadController::SetSaveTime() {
  // A missing file counts as lost, and would be filled from another save in the cloud.
  if (std::exchange(_isUnwritten, false)) MarkAll();
  Meta()->Edit()->lastSaveTime = std::max(Meta()->lastSaveTime, TimeUtility::GetTime());
}

void SaveLoadController::RefreshSummary() {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  const auto bank = assets.Get<Bank>();
  PlayerMetaData& meta = *Meta()->Edit();
  SetSaveTime();
  if (bank->hardCurrency) meta.hc = bank->Get(bank->hardCurrency);
  if (bank->softCurrency) meta.sc = bank->Get(bank->softCurrency);
  meta.level = assets.Get<LevelManager>()->currentLevel();
}

Task<> SaveLoadController::Write(std::vector<Entry*> entries) {
  SaveFiles::Changes changes;
  for (const Entry* entry : entries) {
    changes.Set(FileOf(*entry->kind), TextOf(*entry->kind, *entry->object));
    entry->object->ClearDirty();
  }
  return SaveFiles::Get().Write(std::move(changes));
}

Task<> SaveLoadController::Autosave(std::vector<Entry*> entries) {
  _isWriting = true;
  try {
    const Task<> writing = Write(entries);
    co_await writing;
    _lastFailure.clear();
  } catch (const Engine::CancelledError&) {
    co_return;  // the registry is gone
  } catch (const std::exception& error) {
    // Tried again at once; a full disk would fill the log, too.
    if (std::exchange(_lastFailure, error.what()) != error.what()) Engine::Log::Exception(error, this);
    for (const Entry* entry : entries) entry->object->SetDirty();
  }
  _isWriting = false;
}

// What changes while files are being written waits for the next turn, so no more
// than that can be lost.
void SaveLoadController::OnLateUpdate() {
  if (!_initialized || !_autoSaveEnabled || _isWriting) return;
  std::vector<Entry*> dirty = DirtyEntries();
  if (dirty.empty()) return;
  if (dirty.size() > size_t(Meta()->dirty())) {  // more than the summary itself
    RefreshSummary();
    dirty = DirtyEntries();
  }
  Autosave(std::move(dirty)).Detach();
}

// The last frame's changes, when the program ends. The files outlive this object.
void SaveLoadController::OnDestroyed() {
  if (!_initialized || !_autoSaveEnabled) return;
  if (_isWriting) MarkAll();  // that write may still fail
  if (DirtyEntries().empty()) return;
  SetSaveTime();
  Write(DirtyEntries()).Detach();
}

}  // namespace Kelbo
