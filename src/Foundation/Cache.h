#pragma once

#include <functional>
#include <memory>
#include <string>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Core/Task.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

// Remembers the last lookups by GUID. All who ask for the same share one lookup,
// also while it runs and after it failed.
template <class T>
class Cache {
 public:
  using GetFunction = std::function<Engine::Task<T>(const std::string&)>;

  // Keeps one lookup less than `maxSize`.
  Cache(GetFunction getFunction, int maxSize) : _getFunction(std::move(getFunction)), _maxSize(maxSize) {}

  Engine::Task<T> GetData(const std::string& guid) {
    const Engine::Task<T>* known = _requests.Find(guid);
    const Engine::Task<T> task = known ? *known : _getFunction(guid);
    _requests.Erase(guid);
    _requests.Set(guid, task);
    if (!known && int(_requests.Size()) >= _maxSize) _requests.Erase(std::string(_requests.begin()->first));
    return task;
  }

  // The one used last stands last.
  const Engine::OrderedMap<std::string, Engine::Task<T>>& Requests() const { return _requests; }

 private:
  GetFunction _getFunction;
  int _maxSize;
  Engine::OrderedMap<std::string, Engine::Task<T>> _requests;
};

class ScriptableCacheBase : public StatefulObject {
 public:
  static void Describe(Engine::Fields<ScriptableCacheBase>& f);
  int maxSize = 50;
};

// A cache that all scenes share.
template <class T>
class ScriptableCache : public ScriptableCacheBase {
 public:
  void OnLoaded() override {
    _cache = std::make_unique<Cache<T>>([this](const std::string& guid) { return Fetch(guid); }, maxSize);
  }
  Engine::Task<T> GetData(const std::string& guid) { return _cache->GetData(guid); }
  Cache<T>& InternalCache() const { return *_cache; }

 protected:
  virtual Engine::Task<T> Fetch(std::string guid) = 0;

 private:
  std::unique_ptr<Cache<T>> _cache;
};

}  // namespace Kelbo
