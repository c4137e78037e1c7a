#include "Behaviours/SpriteNames.h"

#include <algorithm>
#include <set>

#include "Behaviours/EntitySettings.h"
#include "Content/CustomSprite.h"
#include "Content/SpritePlayer.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataLoader.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/ParameterType.h"
#include "Storage/GameData.h"

namespace Kelbo {

// ---- Sprites

std::shared_ptr<CustomSprite> FindSprite(const std::string& guidOrTitle) {
  const auto library = StateOf<CustomSpriteLibrary>();
  if (auto known = library->GetCustomSprite(guidOrTitle)) return known;
  if (guidOrTitle.empty()) return nullptr;
  // Others may call theirs so, too. The one that the game lists first is the same for all who play it.
  if (const auto game = StateOf<CurrentGame>()->GetGameData())
    for (const std::string& guid : game->sprites)
      if (auto listed = library->GetCustomSprite(guid); listed && listed->Title() == guidOrTitle)
        return listed;
  std::shared_ptr<CustomSprite> found;
  for (const auto& [guid, sprite] : library->CustomSprites()) {
    if (sprite->Title() != guidOrTitle) continue;
    if (sprite->data.author == StateOf<CurrentUser>()->user.guid) return sprite;
    if (!found) found = sprite;
  }
  return found;
}

namespace {

// Whatever a rule may take for a name: what stands in its lines, and what is set for it or for things.
class Texts {
 public:
  explicit Texts(const GameDataStore& content) {
    for (const RuleData& rule : content.rules) {
      for (const StatementData& page : rule.statements) {
        AddLines(page.when);
        AddLines(page.actions);
      }
      for (const FunctionData& page : rule.functions) AddLines(page.expressions);
    }
    for (const ParameterTypeData& type : content.paramTypes) Add(type.value);
    for (const EntityData& entity : content.entities)
      for (const PropertyData& property : entity.properties)
        for (const ParameterData& setting : property.parameters) AddSetting(setting);
    for (const WorldData& world : content.worlds) AddOwn(world.instances);
    if (content.view) AddOwn(content.view->instances);
  }

  // Only rules that change a picture name any.
  bool HaveNames() const {
    return std::ranges::any_of(_pictureTypes, [this](auto& type) { return Has(type); });
  }
  // By GUID.
  const std::vector<std::string>& ChosenPictures() const { return _chosenPictures; }
  bool Has(const std::string& text) const { return _texts.contains(text); }
  bool HasStartOf(const std::string& name) const {
    return std::ranges::any_of(
        _texts, [&](const std::string& text) { return !text.empty() && name.starts_with(text); });
  }

 private:
  void AddSetting(const ParameterData& setting) {
    Add(setting.value);
    const bool isPicture = setting.value.GetKind() == Engine::Value::Kind::Text &&
                           std::ranges::count(_pictureTypes, setting.guid) > 0;
    if (isPicture && !setting.value.AsText().empty()) _chosenPictures.push_back(setting.value.AsText());
  }
  void Add(const Engine::Value& value) {
    using Kind = Engine::Value::Kind;
    if (value.GetKind() == Kind::Text) _texts.insert(value.AsText());
    if (value.GetKind() == Kind::List)
      for (const Engine::Value& each : value.AsList()) Add(each);
    if (value.GetKind() == Kind::Map)
      for (const auto& [field, each] : value.AsMap()) Add(each);
  }
  void AddLines(const std::vector<ExpressionData>& lines) {
    for (const ExpressionData& line : lines)
      for (const TokenData& word : line.tokens) Add(word.value);
  }
  void AddOwn(const std::vector<InstanceData>& instances) {
    for (const InstanceData& instance : instances)
      for (const ParameterOverrideData& own : instance.overrides)
        if (own.parameter) AddSetting(*own.parameter);
  }

  const std::vector<std::string> _pictureTypes{EntitySettings::FindType("SkinSprite.sprite")->guid,
                                               EntitySettings::FindType("UISprite.sprite")->guid};
  std::vector<std::string> _chosenPictures;
  std::set<std::string> _texts;
};

}  // namespace

std::vector<std::string> ListSprites(const GameDataStore& content, std::vector<std::string> listed) {
  const Texts texts(content);
  const bool areNamed = texts.HaveNames();
  const auto isShown = [&](const CustomSprite& sprite, bool isClose) {
    const std::string& title = sprite.data.title;
    // A rule may put a name together, such as "Face " and a number.
    const auto isNamed = [&] { return isClose ? texts.HasStartOf(title) : texts.Has(title); };
    return texts.Has(sprite.data.guid) || (areNamed && isNamed() && FindSprite(title).get() == &sprite);
  };
  const auto library = StateOf<CustomSpriteLibrary>();
  std::erase_if(listed, [&](const std::string& guid) {
    const auto known = library->GetCustomSprite(guid);
    return known && !isShown(*known, true);
  });
  const auto add = [&](const std::string& guid) {
    if (std::ranges::count(listed, guid) == 0) listed.push_back(guid);
  };
  for (const std::string& guid : texts.ChosenPictures()) add(guid);
  for (const auto& [guid, sprite] : library->CustomSprites())
    if (isShown(*sprite, sprite->data.author == StateOf<CurrentUser>()->user.guid)) add(guid);
  return listed;
}

// ---- Their animations

std::string FindAnim(const ISpriteData* sprite, const std::string& guid, const std::string& name) {
  const bool isForeign = sprite && !sprite->GetSpriteAnim(guid);
  const SpriteAnimData* same = isForeign ? sprite->GetSpriteAnimByName(name) : nullptr;
  return same ? same->guid : guid;
}

void PlayAnim(SpritePlayer& player, const ISpriteData* sprite, const std::string& guidOrName) {
  player.TryPlayAnim(FindAnim(sprite, guidOrName, guidOrName));
}

}  // namespace Kelbo
