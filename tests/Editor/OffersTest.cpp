#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>

#include "Editor/Kits/KitManager.h"
#include "EditorUI/Rules/LineCheck.h"
#include "EditorUI/Rules/RuleEditing.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Paths.h"
#include "Engine/Scene/SceneManager.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/CloudCollections.h"
#include "tests/Editor/EditorGame.h"

// What the rule editor offers is enough for every line that comes with the app.
namespace Kelbo {
namespace {

std::string TextOf(const Tokens& line) {
  std::string text;
  for (const auto& word : line) text += word->ValueString().empty() ? word->Name() : word->ValueString();
  for (const auto& word : line) text += " | " + word->Name();
  return text;
}

bool IsOffered(const Tokens& offered, const Token& wanted) {
  return std::ranges::any_of(offered, [&](const auto& word) {
    return dynamic_cast<const UserValueTokenBase*>(&wanted) ? &word->Definition() == &wanted.Definition()
                                                            : word->Equals(wanted);
  });
}

// The editor opens a rule for a thing; some stand in worlds that are not loaded.
Instance& MakeThing(EditorGame& game, const std::shared_ptr<Entity>& entity) {
  auto& instance = game.app.scenes.Active().Create("Edited").AddComponent<Instance>();
  instance.Initialize({"edited", entity->guid, "Edited", {}, {}, Engine::Vector3::One, true}, entity);
  return instance;
}

// Writes each line of a rule anew, from nothing, and counts the words.
int WriteAnew(const std::shared_ptr<Rule>& rule, Instance& thing) {
  RuleEditing editing(rule, &thing);
  int count = 0;
  for (size_t page = 0; page < rule->Functions().size(); ++page) {
    editing.factory.SelectPage(int(page));
    const Function& lines = *rule->Functions()[page];
    const auto results = lines.GetResults();
    const std::function<void(const SegmentList&)> write = [&](const SegmentList& list) {
      for (const SegmentPtr& segment : list.list) {
        const Expression* wanted = segment->Condition();
        if (!wanted) wanted = &dynamic_cast<const LineSegment&>(*segment).expression;
        const auto before = std::ranges::count_if(
            results, [&](const LineSegment* result) { return result->index < segment->index; });
        Tokens line;
        for (const auto& word : wanted->tokens) {
          editing.factory.SetCurrentExpression(SegmentList::group, int(before), *editing.parser, line);
          if (!IsOffered(editing.Offer(line, *segment), *word)) {
            ADD_FAILURE() << "Nobody offers " << word->Name() << " after " << TextOf(line);
            break;
          }
          line = editing.autocompleter.Append(line, RuleEditing::GoalOf(*segment), word);
          ++count;
        }
        EXPECT_EQ(line, wanted->tokens) << TextOf(wanted->tokens);
        EXPECT_EQ(LineCheck(editing).Find(line, RuleEditing::GoalOf(*segment)).text, "") << TextOf(line);
        for (const SegmentList* branch : segment->Blocks()) write(*branch);
      }
    };
    write(lines.segments);
  }
  return count;
}

int WriteAllAnew(EditorGame& game) {
  const auto library = game.app.assets.Get<RuntimeLibrary>();
  int count = 0;
  for (const auto& rule : library->GetRuntimes<Rule>()) {
    const auto entities = library->entities.GetWithAnyProperty({rule});
    if (rule == library->rulePrototype || entities.empty()) continue;
    SCOPED_TRACE(entities[0]->entityName + ": " + rule->handlerName);
    count += WriteAnew(rule, MakeThing(game, entities[0]));
  }
  return count;
}

std::vector<std::string> Listed(const char* library) {
  std::ifstream file(Engine::Paths::DataFolder() + library + "/Order.txt");
  std::vector<std::string> guids;
  for (std::string guid; file >> guid;) guids.push_back(guid);
  return guids;
}

TEST(OffersTest, AreEnoughForTheGames) {
  int count = 0;
  for (const std::string& guid : Listed("/GameLibrary")) {
    SCOPED_TRACE(guid);
    EditorGame game({}, guid);
    count += WriteAllAnew(game);
  }
  EXPECT_GT(count, 1000);
}

TEST(OffersTest, AreEnoughForTheTemplates) {
  for (const std::string& guid : Listed("/TemplateLibrary")) {
    SCOPED_TRACE(guid);
    EditorGame game({}, guid, std::string(CloudCollections::TemplateCollection));
    EXPECT_GT(WriteAllAnew(game), 0);
  }
}

TEST(OffersTest, AreEnoughForTheKits) {
  EditorGame game;
  for (const std::string& guid : Listed("/KitLibrary")) {
    game.app.scenes.FindFirst<KitManager>()->ApplyKit(guid).Detach();
    game.Run(1);
  }
  EXPECT_GT(WriteAllAnew(game), 50);
}

}  // namespace
}  // namespace Kelbo
