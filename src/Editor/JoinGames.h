#pragma once

#include <memory>
#include <string>

#include "Editor/GameCopy.h"
#include "Editor/JoinedRules.h"

namespace Kelbo {

// What is known of a draft since it was opened, saved or looked at last.
struct KnownDraft {
  using Copy = std::shared_ptr<const GameCopy>;

  Copy here;                 // as it was in the editor
  Copy stored;               // as the store had it
  Engine::DateTime savedAt;  // by which that is known again
  // Others build in it, too. From then on the editor may hold less than the store.
  bool isShared = false;
  // What others have changed, and what is still older here.
  GameCopy::Keys news;
  bool hasNewWords = false;
  PageNames lineNames;  // of lines that have got another id there, until the editor takes them in

  bool HasNews() const { return hasNewWords || !news.empty(); }
};

struct JoinContext {
  std::shared_ptr<const ILevelDocumentConverterProvider> levelTypes;
  JoinedRules rules = {};
};

// Friends build in one draft, each in a copy of his own. What was changed here since the draft was
// known is put into what the others have saved.
//
// Each thing, setting, cell or line of a rule is joined by itself. Of what both have changed, the later
// one stands, and that is what was made here; of a line, both stay. What one has deleted and the other
// one has changed stays, and so does what belongs to it.
KnownDraft JoinGames(const KnownDraft& known, KnownDraft::Copy here, KnownDraft::Copy stored,
                     const JoinContext& context);

// The game as it is here, with the news.
GameCopy TakeNews(const KnownDraft& known);
// The same draft when the editor has shown them, as far as it could.
KnownDraft AfterNews(const KnownDraft& known, KnownDraft::Copy here, const GameCopy& joined);

}  // namespace Kelbo
