#include "Editor/SaveStep.h"

#include "Database/PlayedGame.h"
#include "Database/TrafficStats.h"
#include "Services/ServiceError.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Services::DocumentSnapshot;
using Services::DocumentTransaction;

static const std::string Drafts(CloudCollections::DraftCollection);
static const std::string PublicGames(CloudCollections::PublicCollection);

Engine::DateTime SaveStep::TimeOf(const DocumentSnapshot& draft) {
  const Engine::Value* time = draft.Find(GameData::publishedAtFieldName);
  return time && time->GetKind() == Engine::Value::Kind::Time ? time->AsTime() : Engine::DateTime();
}

// None where the player may not read it: who was invited is so no longer.
static std::optional<DocumentSnapshot> Find(const std::string& guid, DocumentTransaction& store) {
  try {
    return store.Get({Drafts, guid});
  } catch (const Services::ServiceError& error) {
    if (error.kind != Services::ServiceError::Kind::Denied) throw;
    return std::nullopt;
  }
}

std::shared_ptr<const KnownDraft> SaveStep::FindKnown() const {
  if (isWritten) return result;
  return previous ? previous->FindKnown() : known;
}

void SaveStep::Run(DocumentTransaction& store) {
  known = FindKnown();
  previous = nullptr;
  store.onCommitted = [this] { isWritten = true; };
  const auto draft = Find(game.guid, store);
  const bool isThere = draft && draft->Exists();
  const GameData stored = isThere ? GameData::ReadSound(draft->Data(), game.guid) : GameData();
  // A newer program has saved it: this one would spoil what it doesn't know.
  const bool isNewer = stored.version > GameData::currentVersion;
  isShutOut = !draft || (!isThere && !isMaker) || isNewer;
  if (isShutOut) return WriteAll(own, store);
  if (isThere) return Join(stored, store);
  // A new one; or its maker has deleted it elsewhere, and goes on with it here.
  game.isShared = false;
  game.isPublished = store.Get({PublicGames, game.guid}).Exists();
  WriteAll(game, store);
}

void SaveStep::WriteAll(const GameData& draft, DocumentTransaction& store) {
  now->WriteAs(draft, store);
  for (const QuestData& quest : quests)
    store.Set({Drafts, draft.guid, CloudCollections::QuestsCollection, quest.guid}, ToDocument(quest));
  result = std::make_shared<const KnownDraft>(KnownDraft{now, now, draft.publishedAt});
}

void SaveStep::Join(const GameData& stored, DocumentTransaction& store) {
  // Whose the draft is, who may change it and whether it is out: another window or device may have
  // decided that anew since it was opened.
  game.userId = stored.userId;
  game.isShared = stored.isShared;
  game.isPublished = stored.isPublished;
  // Its maker would no longer find it, should his program be older.
  game.version = isMaker ? GameData::currentVersion : stored.version;

  if (!known)
    known = std::make_shared<const KnownDraft>(KnownDraft{GameCopy::Nothing(), GameCopy::Nothing()});
  const bool isNews = stored.publishedAt != known->savedAt;
  // Who builds alone writes what has changed here.
  if (!isNews && !known->isShared) {
    WriteWords(now->game, store);
    now->Write(game.guid, *known->stored, store);
    result = std::make_shared<const KnownDraft>(KnownDraft{now, now, game.publishedAt});
    return;
  }
  auto theirs = known->stored;
  if (isNews) theirs = std::make_shared<const GameCopy>(GameCopy::Read(stored, *context->levelTypes, store));
  KnownDraft joined = JoinGames(*known, now, theirs, *context);
  joined.savedAt = stored.publishedAt;
  // Else friends would answer each other for ever.
  if (!joined.stored->IsSame(*theirs)) {
    joined.savedAt = game.publishedAt;
    WriteWords(joined.stored->game, store);
    joined.stored->Write(game.guid, *theirs, store);
  }
  result = std::make_shared<const KnownDraft>(std::move(joined));
}

void SaveStep::WriteWords(GameData words, DocumentTransaction& store) {
  words.publishedAt = game.publishedAt;
  words.userId = game.userId;
  words.isShared = game.isShared;
  words.isPublished = game.isPublished;
  words.version = game.version;
  store.Set({Drafts, game.guid}, ToDocument(words));
}

}  // namespace Kelbo
