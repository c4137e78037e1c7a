#include "EditorUI/Rules/RegisterRuleEditor.h"

#include "Editor/PaletteData.h"
#include "Editor/RuleEditorLists.h"
#include "EditorUI/Rules/TokenInputs.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/IconPicture.h"
#include "Engine/Interface/InterfaceTheme.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/ObjectID.h"
#include "RuleSystem/FunctionParser.h"
#include "RuleSystem/RuleLog.h"
#include "Runtime/TagProperties.h"
#include "Vocabulary/ReferenceTokens.h"

namespace Kelbo {
namespace {

// What begins most lines, and what goes on most.
constexpr const char* First[] = {"CurrentInstanceTokenDefinition",
                                 "GameTokenDefinition",
                                 "EntityTokenDefinition",
                                 "HasCollidedWithFunction",
                                 "IsCollidingWithFunction",
                                 "NumberTokenDefinition",
                                 "StringTokenDefinition",
                                 "BooleanTokenDefinition",
                                 "GetVariableTokenDefinition",
                                 "SetVariableActionDefinition",
                                 "IdentifierTokenDefinition",
                                 "GetPropertyTokenDefinition",
                                 "SetParameterTokenDefinition",
                                 "GetParameterTokenDefinition",
                                 "WaitForSecondsTokenDefinition",
                                 "AddEventAction",
                                 "HasEventFunction",
                                 "OnceifyTokenDefinition",
                                 "OpenParenthesisDefinition",
                                 "ConsumableTokenDefinition.CloseParenthesis",
                                 "EqualsTokenDefinition",
                                 "ComparisonTokenDefinition.Less",
                                 "ComparisonTokenDefinition.Greater"};
// For those who look for faults, or know their way.
constexpr const char* Last[] = {"MathTokenDefinition", "HapticsTokenDefinition",
                                "NullInstanceTokenDefinition", "MaterialDataTokenDefinition",
                                "DebugTokenDefinition"};

// The likely ones first; all others stand in the order of the vocabulary.
constexpr const char* Categories[] = {"Things",         "Game",          "Screen",     "Sounds and effects",
                                      "Touching",       "In this world", "Properties", "Values",
                                      "Change objects", "Move objects",  "Operators",  "Variables",
                                      "Time",           "Random",        "Control",    "Waiting"};

// Few children need these.
constexpr const char* LastCategories[] = {"Math", "Vectors", "Rays", "Lists", "Messages"};

template <size_t size>
void DeclareOrder(Engine::AssetStore& assets, const char* name, const char* const (&entries)[size]) {
  assets.Declare<TokenOrderSet>(name, [&](TokenOrderSet& order) {
    for (const char* entry : entries) order.tokens.push_back(assets.Get<TokenDefinition>(entry));
  });
}

void PaintChannel(LogChannelData& channel, std::string_view icon, const Engine::Color& color) {
  channel.color = color;
  channel.icon = Engine::PaintIcon(icon, color, Engine::Color::Clear);
}

// What adds a block has the colour of the block.
void PaintBlocks(Engine::AssetStore& assets) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  for (const char* name : {"If", "While"}) {
    const auto kind = assets.Get<SegmentFactory>(name);
    kind->tokenOutlineColor = look.flowWord;
    kind->segmentBackgroundColor = kind->addButtonColor =
        Engine::Color::Lerp(look.surface, look.flowWord, 0.16f);
  }
  assets.Get<SegmentFactory>("Line")->addButtonColor = look.field;
}

}  // namespace

void RegisterRuleEditor(Engine::AssetStore& assets) {
  DeclareOrder(assets, "Words/first", First);
  DeclareOrder(assets, "Words/last", Last);
  int priority = int(std::size(Categories));
  for (const char* category : Categories) assets.Get<TokenCategoryID>(category)->priority = priority--;
  for (const char* category : LastCategories) assets.Get<TokenCategoryID>(category)->priority = -1;
  auto& things = assets.Get<EntityTokenDefinition>("EntityTokenDefinition")->includeProperties;
  things = assets.Get<EntityPaletteData>()->requiredProperties;
  things.push_back(assets.Get<PropertyTagUI>());
  RegisterTokenInputs(assets);
  PaintBlocks(assets);
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  PaintChannel(*assets.Get<LogChannelData>("Errors"), "warning", look.danger);
  PaintChannel(*assets.Get<LogChannelData>("Messages"), "comment", look.text);
}

}  // namespace Kelbo
