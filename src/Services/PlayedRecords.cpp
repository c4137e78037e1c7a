/*
 * Joins two records of one game into a single one. The record with the higher tier supplies all
 * fields but "progress"; that list is rebuilt from the quests of both, matched by their "guid".
 * AddQuests runs first for `one`, so where both know a quest, its remaining fields come from
 * there.
 */
#include "Services/PlayedRecords.h"

#include <algorithm>

namespace Services {

using Engine::Value;

namespace {

int TierOf(const Value& record, const Value::List& tiers) {
  const Value* tier = record.Find("tier");
  const auto found = tier ? std::ranges::find(tiers, *tier) : tiers.end();
  // A missing or unknown tier gives -1 and so ranks below every known one.
  return found == tiers.end() ? -1 : int(found - tiers.begin());
}

bool IsCompleted(const Value& quest) {
  const Value* completed = quest.Find("completed");
  return completed && *completed == Value(true);
}

double ProgressOf(const Value& quest) {
  const Value* progress = quest.Find("progress");
  const bool isNumber =
      progress && (progress->GetKind() == Value::Kind::Int || progress->GetKind() == Value::Kind::Double);
  return isNumber ? progress->AsDouble() : 0;
}

void AddQuests(const Value& record, Value::Map& quests) {
  const Value* list = record.Find("progress");
  if (!list || list->GetKind() != Value::Kind::List) return;
  for (const Value& quest : list->AsList()) {
    const Value* guid = quest.Find("guid");
    // A quest without a text as "guid" cannot be matched and is left out of the joined list.
    if (!guid || guid->GetKind() != Value::Kind::Text) continue;
    if (quests.Insert(guid->AsText(), quest)) continue;
    Value& known = quests.At(guid->AsText());
    // Both are raised separately and never lowered: completed with 3 points and open with 5 points
    // join to completed with 5.
    if (IsCompleted(quest)) known["completed"] = true;
    if (ProgressOf(quest) > ProgressOf(known)) known["progress"] = ProgressOf(quest);
  }
}

}  // namespace

Value JoinPlayedGames(const Value& one, const Value& other, const Value::List& tiers) {
  // On equal tiers `one` stays. The result is null only if both are.
  Value joined = one.IsNull() || TierOf(other, tiers) > TierOf(one, tiers) ? other : one;
  if (joined.IsNull()) return joined;
  Value::Map quests;
  AddQuests(one, quests);
  AddQuests(other, quests);
  Value::List progress;
  for (auto& [guid, quest] : quests) progress.push_back(quest);
  joined["progress"] = std::move(progress);
  return joined;
}

}  // namespace Services
