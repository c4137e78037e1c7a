#pragma once

#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Foundation/IDataProvider.h"

// Entries that designers refer to by name, compared by identity.
namespace Kelbo {

class ObjectID : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<ObjectID>& f);
  std::string displayName;
};

// A heading of the entity library.
class LibraryCategoryID : public ObjectID, public IDataProvider {
 public:
  std::string Title() const override { return displayName; }
};

// A heading of the rule vocabulary; higher priorities come first.
class TokenCategoryID : public ObjectID, public IDataProvider {
 public:
  static void Describe(Engine::Fields<TokenCategoryID>& f);
  int priority = 0;
  std::string Title() const override { return displayName; }
};

// The game of an app that has only one.
class SingleGameGuid : public Engine::Asset {
 public:
  using StartsEmpty = void;
  static void Describe(Engine::Fields<SingleGameGuid>& f);
  std::string guid;
  std::string worldGuid;
};

struct SingleGame {
  static void Describe(Engine::Fields<SingleGame>& f);
  std::string title;
  std::string guid;
  std::string worldGuid;
};

class SingleGameGuidList : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<SingleGameGuidList>& f);
  std::vector<SingleGame> guids;
};

}  // namespace Kelbo
