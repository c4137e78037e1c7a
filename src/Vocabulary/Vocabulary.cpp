#include "Vocabulary/Vocabulary.h"

#include "Foundation/ObjectID.h"

namespace Kelbo {

void Vocabulary::Category(std::string_view name) {
  _category = assets.Find<TokenCategoryID>(name);
  if (!_category)
    _category = assets.Declare<TokenCategoryID>(
        name, [&](TokenCategoryID& category) { category.displayName = name; });
}

void Vocabulary::SetUp(TokenDefinition& entry, const Word& word) const {
  entry.guid = word.guid;
  entry.displayName = word.display;
  entry.categoryId = _category;
}

void RegisterVocabulary(Engine::AssetStore& assets) {
  Vocabulary words(assets);
  RegisterControlTokens(words);
  RegisterWaitingTokens(words);
  RegisterLiteralTokens(words);
  RegisterReferenceTokens(words);
  RegisterPropertyTokens(words);
  RegisterOperators(words);
  RegisterMathTokens(words);
  RegisterTextTokens(words);
  RegisterVectorTokens(words);
  RegisterAnimationTokens(words);
  RegisterListTokens(words);
  RegisterStateTokens(words);
  RegisterGameTokens(words);
  RegisterStageTokens(words);
  RegisterInstanceTokens(words);
  RegisterCollisionTokens(words);
  RegisterRayTokens(words);
  RegisterViewTokens(words);
  RegisterMovementTokens(words);
  RegisterInputTokens(words);
  RegisterSpriteTokens(words);
  RegisterPrintTokens(words);
  RegisterLegacyTokens(words);
}

}  // namespace Kelbo
