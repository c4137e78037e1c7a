#pragma once

#include <string>
#include <vector>

#include "Storage/VersionedData.h"

namespace Kelbo {

struct TokenData : VersionedData {
  static void Describe(Engine::Fields<TokenData>& f);
  std::string guid;  // of the vocabulary's entry
  Engine::Value value;
};

struct ExpressionData : VersionedData {
  static void Describe(Engine::Fields<ExpressionData>& f);
  std::vector<TokenData> tokens;
  std::string id;  // among the lines of its page; words that divide or close a block have none
};
// Lines that an older version has stored are called by their words, so that all who open them call them
// alike. As long as they read so, that is not stored: whoever opens a game changes nothing in it.
void AddIds(std::vector<ExpressionData>& lines);
void DropIds(std::vector<ExpressionData>& lines);

// A page in the old format.
struct StatementData : VersionedData {
  static void Describe(Engine::Fields<StatementData>& f);
  std::vector<ExpressionData> when;
  std::vector<ExpressionData> actions;
};

struct FunctionData : VersionedData {
  static void Describe(Engine::Fields<FunctionData>& f);
  std::string id;    // among the pages of its rule
  std::string guid;  // of one that others call
  std::string name;
  std::string returnType;
  std::vector<ExpressionData> expressions;
};

struct RuleData : VersionedData {
  static void Describe(Engine::Fields<RuleData>& f);
  std::string name;
  std::string guid;
  std::string category;
  std::vector<std::string> parameterTypes;
  std::vector<StatementData> statements;
  std::vector<FunctionData> functions;
};

// A whole rule in one text, as the earliest games had it.
struct RuleDataOld : VersionedData {
  static void Describe(Engine::Fields<RuleDataOld>& f);
  std::string guid;
  std::string data;
};

}  // namespace Kelbo
