/*
 * Keeps the progress of one quest and, for persistent conditions, carries it over to the next run
 * through the preferences. Create has the quest's condition add its own kind of checker; Setup
 * then restores stored progress and calls Begin, and InitChecker takes the threshold and calls
 * FindInWorld. After that, progress comes in through SetProgress and AddSubProgress, and
 * conditionMet compares it with the threshold.
 */
#include "Catch/Quests/CatchQuestConditionChecker.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {
namespace {

struct SubProgressData {
  static void Describe(Engine::Fields<SubProgressData>& f) { f.Field("pairs", &SubProgressData::pairs); }
  std::vector<GuidValuePair> pairs;
};

Engine::Preferences& Stored() { return Engine::App::Current().preferences; }

int CountOf(const std::vector<GuidValuePair>& pairs, const std::string& guid) {
  const auto found = std::ranges::find(pairs, guid, &GuidValuePair::guid);
  return found == pairs.end() ? 0 : found->value;
}

}  // namespace

std::string CatchQuestConditionChecker::ProgressKey(std::string_view questGuid) {
  return "questprogress_" + std::string(questGuid);
}
std::string CatchQuestConditionChecker::SubProgressKey(std::string_view questGuid) {
  return "quest_subprogress_" + std::string(questGuid);
}

CatchQuestConditionChecker& CatchQuestConditionChecker::Create(Engine::SceneObject& manager,
                                                               const std::shared_ptr<CatchQuest>& quest) {
  // The condition picks the class of the checker. Setup has to come before InitChecker, which
  // reads the threshold from the quest.
  CatchQuestConditionChecker& checker = quest->condition->AddChecker(manager);
  checker.Setup(quest);
  checker.InitChecker();
  return checker;
}

void CatchQuestConditionChecker::Setup(const std::shared_ptr<CatchQuest>& quest) {
  _quest = quest;
  if (quest->condition->persistent()) {
    _progress = Stored().GetFloat(ProgressKey(quest->guid()));
    ReadSubProgress(Stored().GetText(SubProgressKey(quest->guid())));
  }
  // Runs after the stored values are back, so a kind's Begin can already use them.
  Begin();
}

void CatchQuestConditionChecker::InitChecker() {
  _threshold = _quest->threshold;
  FindInWorld();
}

void CatchQuestConditionChecker::SetProgress(float newProgress) {
  _progress = newProgress;
  if (_quest->condition->persistent()) Stored().SetFloat(ProgressKey(_quest->guid()), newProgress);
}

// ---- Several things

void CatchQuestConditionChecker::ReadSubProgress(const std::string& text) {
  if (text.empty()) return;
  SubProgressData stored;
  try {
    Engine::FromValue(stored, Engine::Json::Parse(text));
  } catch (const Engine::Error& error) {
    Engine::Log::Error("What was brought for a quest cannot be read: " + std::string(error.what()), this);
  }
  _subProgress = std::move(stored.pairs);
}

void CatchQuestConditionChecker::AddSubProgress(const GuidValuePair& pair) {
  auto known = std::ranges::find(_subProgress, pair.guid, &GuidValuePair::guid);
  // A guid met for the first time starts at 0, so the addition below serves both cases: 0 + 2
  // gives 2, and 3 more gives 5.
  if (known == _subProgress.end()) known = _subProgress.insert(known, {pair.guid, 0});
  known->value += pair.value;
  Stored().SetText(SubProgressKey(_quest->guid()),
                   Engine::Json::Write(Engine::ToValue(SubProgressData{_subProgress})));
}

bool CatchQuestConditionChecker::SubProgressMeetsRequirements() const {
  // Each requirement is held against the total for its own guid, so a surplus of one thing does
  // not make up for another. Without requirements the result is true.
  return std::ranges::all_of(_requirements, [this](const GuidValuePair& wanted) {
    return CountOf(_subProgress, wanted.guid) >= wanted.value;
  });
}

std::vector<GuidValuePair> CatchQuestConditionChecker::GetRemainingRequirements() const {
  std::vector<GuidValuePair> remaining = _requirements;
  // Wanting 5 with 2 brought leaves 3, and with 7 brought leaves 0 rather than -2. Met
  // requirements stay in the list with the value 0.
  for (GuidValuePair& wanted : remaining)
    wanted.value = std::max(wanted.value - CountOf(_subProgress, wanted.guid), 0);
  return remaining;
}

}  // namespace Kelbo
