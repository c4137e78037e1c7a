#pragma once

#include <string>

#include "RuleSystem/Segment.h"

namespace Kelbo {

class TokenFactory;

// Why a line makes no sense yet, in words for those who write it; empty where it does.
class LineCheck {
 public:
  LineCheck(Parser& parser, TokenFactory& factory) : _parser(parser), _factory(factory) {}
  std::string OfLine(const Tokens& tokens) const;
  // Has to be something that is true or false.
  std::string OfCondition(const Tokens& tokens) const;

 private:
  std::string Find(const Tokens& tokens, RuleType& type) const;
  std::string WhatComesNext(const Tokens& tokens) const;

  Parser& _parser;
  TokenFactory& _factory;
};

}  // namespace Kelbo
