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

namespace {

// Players may call theirs alike. The one that the game lists first is the same for all who play it.
std::shared_ptr<CustomSprite> FindListed(const std::string& title, const std::vector<std::string>& listed) {
  const auto library = StateOf<CustomSpriteLibrary>();
  for (const std::string& guid : listed)
    if (auto sprite = library->GetCustomSprite(guid); sprite && sprite->Title() == title) return sprite;
  return nullptr;
}

// Else it is the player's own, and the newest of these.
std::shared_ptr<CustomSprite> FindByTitle(const std::string& title, const std::vector<std::string>& listed) {
  auto found = FindListed(title, listed);
  if (found) return found;
  const auto rank = [&me = StateOf<CurrentUser>()->user.guid](const CustomSprite& sprite) {
    return std::pair(sprite.data.author == me, sprite.data.paintedAt);
  };
  for (const auto& [guid, sprite] : StateOf<CustomSpriteLibrary>()->CustomSprites())
    if (sprite->Title() == title && (!found || rank(*sprite) > rank(*found))) found = sprite;
  return found;
}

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
  // A rule may put a name together, such as "Face" and a number, or show a score by painted digits.
  bool MayLeadTo(const std::string& name) const {
    const bool isNumber = !name.empty() && name.find_first_not_of("0123456789") == std::string::npos;
    return isNumber || std::ranges::any_of(_texts, [&](const std::string& text) {
             return !text.empty() && name.starts_with(text);
           });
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

std::shared_ptr<CustomSprite> FindSprite(const std::string& guidOrTitle, std::string& own) {
  if (guidOrTitle.empty()) return nullptr;
  if (auto chosen = StateOf<CustomSpriteLibrary>()->GetCustomSprite(guidOrTitle)) {
    own = guidOrTitle;
    return chosen;
  }
  if (auto worn = FindListed(guidOrTitle, {own})) return worn;
  static const std::vector<std::string> none;
  const auto game = StateOf<CurrentGame>()->GetGameData();
  return FindByTitle(guidOrTitle, game ? game->sprites : none);
}

void GiveTitle(const CustomSpriteData& painted) {
  const auto game = StateOf<CurrentGame>()->GetGameData();
  const auto known = StateOf<CustomSpriteLibrary>()->GetCustomSprite(painted.guid);
  const auto meant = game ? FindListed(painted.title, game->sprites) : nullptr;
  if (!meant || (known && known->Title() == painted.title)) return;
  const std::string& author = meant->data.author;
  if (author == painted.author || author == game->userId) return;
  std::erase(game->sprites, painted.guid);
  game->sprites.insert(game->sprites.begin(), painted.guid);
}

std::vector<std::string> ListSprites(const GameDataStore& content, const std::vector<std::string>& listed) {
  const Texts texts(content);
  const bool areNamed = texts.HaveNames();
  const auto isShown = [&](const CustomSprite& sprite, bool isClose) {
    const std::string& title = sprite.data.title;
    const auto isNamed = [&] { return isClose ? texts.MayLeadTo(title) : texts.Has(title); };
    return texts.Has(sprite.data.guid) ||
           (areNamed && isNamed() && FindByTitle(title, listed).get() == &sprite);
  };
  const auto library = StateOf<CustomSpriteLibrary>();
  std::vector<std::string> shown;
  std::ranges::copy_if(listed, std::back_inserter(shown), [&](const std::string& guid) {
    const auto known = library->GetCustomSprite(guid);
    return !known || isShown(*known, true);
  });
  const auto add = [&](const std::string& guid) {
    if (std::ranges::count(shown, guid) == 0) shown.push_back(guid);
  };
  for (const std::string& guid : texts.ChosenPictures()) add(guid);
  for (const auto& [guid, sprite] : library->CustomSprites())
    if (isShown(*sprite, sprite->data.author == StateOf<CurrentUser>()->user.guid)) add(guid);
  return shown;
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
