/*
 * Keeps assets under "Kind/name" and loads data in two passes. LoadFolder makes a blank asset for
 * each entry and notes where its fields stand in the JSON; Link reads them once all entries exist,
 * so they may refer to each other in any order. Only then does Announce call OnLoaded. Faults in
 * the data gather in one list, which Link throws as a whole. Lists by class are built when first
 * asked for, and Add extends them.
 */
#include "Engine/Assets/AssetStore.h"

#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"

namespace Engine {

struct AssetStore::DataFile {
  struct Entry {
    std::shared_ptr<Asset> asset;
    // Points into the file's JsonDocument, which has to stay until Link has read it. Moving a
    // DataFile into `_files` moves only the pointer to the document, so this one stays valid.
    const Value* fields;
  };
  std::string path;
  std::unique_ptr<JsonDocument> json;
  std::vector<Entry> entries;

  std::string At(const Value& value) const { return path + ":" + std::to_string(json->LineOf(value)) + ": "; }
};

namespace {

// Field tables count from where the object of its own class starts.
void* Start(Asset& asset) { return dynamic_cast<void*>(&asset); }
const void* Start(const Asset& asset) { return dynamic_cast<const void*>(&asset); }

}  // namespace

AssetStore::AssetStore() = default;

// Assets may refer to each other in a circle, which would keep them for ever.
AssetStore::~AssetStore() {
  // One fresh asset for each kind. Copying its described fields over an asset drops the references
  // held there, which opens the circles, so that the assets can go with the map.
  std::unordered_map<const Kind*, std::shared_ptr<Asset>> blanks;
  for (auto& [reference, asset] : _assets) {
    const Kind* kind = FindKind(Class::Of(*asset));
    auto& blank = blanks[kind];
    if (!blank) blank = Make(*kind);
    kind->fields->Copy(Start(*blank), Start(*asset));
  }
}

void AssetStore::AddKind(Kind kind) {
  const Kind* known = FindKind(kind.name);
  // Code may have asked for its entry before.
  if (known && known->type == kind.type) return;
  // KindOf registers a class under its own name at first use, so a kind with another name has to
  // be registered before code declares or clones one.
  if (known || FindKind(kind.type)) throw ArgumentError("Asset kind " + kind.name + " is registered twice.");
  _kinds.emplace(kind.type, kind);
}

const AssetStore::Kind* AssetStore::FindKind(Class type) const {
  auto found = _kinds.find(type);
  return found == _kinds.end() ? nullptr : &found->second;
}

const AssetStore::Kind* AssetStore::FindKind(std::string_view name) const {
  for (const auto& [type, kind] : _kinds)
    if (kind.name == name) return &kind;
  return nullptr;
}

std::shared_ptr<Asset> AssetStore::Make(const Kind& kind) {
  if (!kind.make) throw ArgumentError("An asset of kind " + kind.name + " cannot be made on demand.");
  return kind.make();
}

void AssetStore::Add(const Kind& kind, std::string_view name, std::shared_ptr<Asset> asset) {
  std::string reference = kind.name + "/" + std::string(name);
  asset->name = name;
  asset->_reference = reference;
  // Comes before the class lists change, so a duplicate never gets into them.
  if (!_assets.Insert(reference, asset)) throw ArgumentError("Asset " + reference + " is declared twice.");
  for (auto& [type, list] : _byClass)
    if (kind.type.IsA(type)) list.push_back(asset);
}

void AssetStore::Announce() {
  // The size is read anew each time, as OnLoaded may declare more assets. The counter moves on
  // before the call, so a nested Announce goes on with the next asset and none is told twice. One
  // that throws is logged and does not hold up the rest.
  while (_announced < _assets.Size()) {
    auto asset = (_assets.begin() + _announced++)->second;
    try {
      asset->OnLoaded();
    } catch (...) {
      Log::CurrentException(asset.get());
    }
  }
}

const std::vector<std::shared_ptr<Asset>>& AssetStore::AllOf(Class type) const {
  auto [found, isNew] = _byClass.try_emplace(type);
  // Later assets are appended to this same list by Add, so nothing may be declared while a caller
  // walks through it.
  if (isNew)
    for (const auto& [reference, asset] : _assets)
      if (Class::Of(*asset).IsA(type)) found->second.push_back(asset);
  return found->second;
}

std::shared_ptr<Asset> AssetStore::FindNamed(Class type, std::string_view name) const {
  // An entry of exactly this class wins; otherwise the first declared one with the name, derived
  // classes included.
  if (const Kind* kind = FindKind(type))
    if (auto* asset = _assets.Find(kind->name + "/" + std::string(name))) return *asset;
  for (const auto& asset : AllOf(type))
    if (asset->name == name) return asset;
  return nullptr;
}

std::shared_ptr<Asset> AssetStore::FindSingle(Class type) const {
  const auto& all = AllOf(type);
  if (all.size() > 1) throw ArgumentError("There are several assets of class " + type.Name() + ".");
  return all.empty() ? nullptr : all[0];
}

std::shared_ptr<Asset> AssetStore::FindAsset(std::string_view reference) const {
  if (auto* asset = _assets.Find(reference)) return *asset;
  throw FormatError("unknown asset " + std::string(reference));
}

std::shared_ptr<Asset> AssetStore::CloneAny(const Asset& asset) {
  const Kind* kind = FindKind(Class::Of(asset));
  if (!kind) throw ArgumentError("No asset kind is registered for " + Class::Of(asset).Name() + ".");
  // The copy is not added to the store: it has a name but no reference. An exception from its
  // OnLoaded reaches the caller, unlike in Announce.
  auto copy = Make(*kind);
  copy->name = asset.name;
  kind->fields->Copy(Start(asset), Start(*copy));
  copy->OnLoaded();
  return copy;
}

// ---- Data files

// A subfolder "Name.product" holds kinds that only one of the products knows; that
// one loads it by its own path.
void AssetStore::LoadFolder(const std::string& path) {
  // From here on, Declare leaves OnLoaded to the next Link.
  _linked = false;
  // The search starts behind the given path, so a product folder loaded by its own path is not
  // skipped itself.
  for (const std::string& file : Files::List(path, ".json", true))
    if (file.find(".product/", path.size()) == std::string::npos) LoadFile(file);
}

void AssetStore::LoadFile(const std::string& path) {
  DataFile file{path};
  try {
    file.json = std::make_unique<JsonDocument>(Files::ReadText(path));
    for (const auto& [reference, fields] : file.json->Root().AsMap()) AddFromData(file, reference, fields);
    _files.push_back(std::move(file));
  } catch (const JsonError& error) {
    _faults.push_back(path + ":" + std::to_string(error.line) + ": " + error.reason);
  } catch (const CastError& error) {
    _faults.push_back(path + ":1: " + error.what());
  } catch (const FileError& error) {
    _faults.push_back(error.what());
  }
}

void AssetStore::AddFromData(DataFile& file, const std::string& reference, const Value& fields) {
  size_t slash = std::min(reference.find('/'), reference.size());
  std::string kindName = reference.substr(0, slash);
  const Kind* kind = FindKind(kindName);
  auto* known = _assets.Find(reference);
  auto fault = [&](const std::string& text) { _faults.push_back(file.At(fields) + text); };
  // Catches a missing slash and an empty name: "Palette/" has its slash at 7 and size 8, and 7 + 1
  // >= 8.
  if (slash + 1 >= reference.size()) return fault("\"" + reference + "\" is not of the form Kind/name");
  if (!kind) return fault("unknown kind " + kindName);
  if (!known && !kind->make) return fault("only code can make a " + kindName);
  if (known && (*known)->_fromData) return fault(reference + " is there twice");
  if (fields.GetKind() != Value::Kind::Map) return fault(reference + " has no map of fields");
  // An entry that code declared is kept and only gets its fields from data. `_fromData` lets data
  // do so once.
  std::shared_ptr<Asset> asset = known ? *known : Make(*kind);
  if (!known) Add(*kind, reference.substr(slash + 1), asset);
  asset->_fromData = true;
  file.entries.push_back({asset, &fields});
}

void AssetStore::FillFromData(const DataFile& file) {
  for (const auto& [asset, fields] : file.entries)
    for (const FieldEntry& field : FindKind(Class::Of(*asset))->fields->Entries()) {
      // Fields that the data leaves out keep what the constructor or code gave them.
      const Value* value = field.IsStored() ? fields->Find(field.name) : nullptr;
      if (value) try {
          field.Read(Start(*asset), *value, *this);
        } catch (const FieldError& error) {
          _faults.push_back(file.At(*error.value) + error.reason + " (" + error.path + ")");
        }
    }
}

void AssetStore::Link() {
  for (const DataFile& file : _files) FillFromData(file);
  // The documents are needed no longer, as the faults already hold their text. A later Link fills
  // only files loaded since.
  _files.clear();
  if (!_faults.empty()) {
    std::string text;
    // Emptied before the throw, so the next Link does not report old faults again.
    for (const std::string& fault : std::exchange(_faults, {})) text += (text.empty() ? "" : "\n") + fault;
    throw FormatError(text);
  }
  Announce();
  _linked = true;
}

}  // namespace Engine
