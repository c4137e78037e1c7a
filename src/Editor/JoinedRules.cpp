#include "Editor/JoinedRules.h"

#include <algorithm>

#include "Storage/CloudCollections.h"

namespace Kelbo {

using namespace CloudCollections;
using Engine::Value;
using Engine::Vector2Int;

namespace {

GameCopy::Key KeyOf(Name part, const std::string& guid) { return {std::string(part), guid}; }

template <class T>
const T* Find(const std::vector<T>& records, const std::string& guid) {
  const auto found = std::ranges::find(records, guid, &T::guid);
  return found == records.end() ? nullptr : &*found;
}

bool HasAbility(const EntityData& kind, const std::string& ability) {
  return std::ranges::find(kind.properties, ability, &PropertyData::guid) != kind.properties.end();
}

const EntityData* FindKind(const GameDataStore& content, const std::string& ability) {
  const auto found =
      std::ranges::find_if(content.entities, [&](const auto& kind) { return HasAbility(kind, ability); });
  return found == content.entities.end() ? nullptr : &*found;
}

void Replace(Value& value, const std::map<std::string, std::string>& guids) {
  if (value.GetKind() == Value::Kind::Text) {
    // Some texts hold several.
    for (const auto& [from, to] : guids)
      if (const size_t place = value.AsText().find(from); place != std::string::npos)
        value = std::string(value.AsText()).replace(place, from.size(), to);
  } else if (value.GetKind() == Value::Kind::List) {
    for (Value& item : value.AsList()) Replace(item, guids);
  } else if (value.GetKind() == Value::Kind::Map) {
    for (auto& [field, item] : value.AsMap()) Replace(item, guids);
  }
}

// Beside a world to which it leads already, with as few others around as can be.
Vector2Int FindFreePlace(const std::vector<WorldData>& worlds, Vector2Int taken) {
  const auto distance = [](Vector2Int a, Vector2Int b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y); };
  const auto countNear = [&](Vector2Int place, int most) {
    return std::ranges::count_if(
        worlds, [&](const WorldData& world) { return distance(world.position, place) <= most; });
  };
  Vector2Int best = taken;
  for (int range = 1; best == taken; ++range)
    for (int x = -range; x <= range; ++x)
      for (int y = -range; y <= range; ++y) {
        const Vector2Int place(taken.x + x, taken.y + y);
        const bool isFree = countNear(place, 0) == 0 && countNear(place, 1) > 0;
        if (isFree && (best == taken || countNear(place, 1) < countNear(best, 1))) best = place;
      }
  return best;
}

// "Coin_2", if there are two already.
std::string FindFreeName(const std::vector<EntityData>& kinds, std::string name) {
  const size_t end = name.find_last_not_of("0123456789");
  if (end != name.npos && end + 1 < name.size() && name[end] == '_') name.resize(end);
  for (int number = 1;; ++number) {
    const std::string free = name + "_" + std::to_string(number);
    if (std::ranges::find(kinds, free, &EntityData::name) == kinds.end()) return free;
  }
}

void MoveWorlds(GameDataStore& joined, const GameDataStore& stored) {
  for (WorldData& world : joined.worlds) {
    const Vector2Int place = world.position;
    const auto stands = [&](const WorldData& other) {
      return &other != &world && Vector2Int(other.position) == place;
    };
    const WorldData* known = Find(stored.worlds, world.guid);
    const bool isTheirs = known && Vector2Int(known->position) == place;
    if (!isTheirs && std::ranges::any_of(joined.worlds, stands))
      world.position = FindFreePlace(joined.worlds, place);
  }
}

void GiveNames(GameDataStore& joined, const GameDataStore& stored) {
  for (EntityData& kind : joined.entities) {
    const auto isSame = [&](const EntityData& other) { return &other != &kind && other.name == kind.name; };
    const EntityData* known = Find(stored.entities, kind.guid);
    const bool isTheirs = known && known->name == kind.name;
    if (!isTheirs && std::ranges::any_of(joined.entities, isSame))
      kind.name = FindFreeName(joined.entities, kind.name);
  }
}

// Who has deleted the hero's world has put him elsewhere, but another one may have let that world stay.
void LeaveOneHero(GameDataStore& joined, const std::string& hero, const GameDataStore& here,
                  const GameDataStore& stored) {
  const auto isHero = [&](const InstanceData& thing) { return thing.entityGuid == hero; };
  const auto count = [&](const GameDataStore& content) {
    size_t heroes = 0;
    for (const WorldData& world : content.worlds)
      heroes += size_t(std::ranges::count_if(world.instances, isHero));
    return heroes;
  };
  if (count(joined) < 2 || count(stored) != 1 || count(here) != 1) return;
  for (WorldData& world : joined.worlds) {
    const WorldData* known = Find(stored.worlds, world.guid);
    std::erase_if(world.instances, [&](const InstanceData& thing) {
      return isHero(thing) && !(known && Find(known->instances, thing.guid));
    });
  }
}

}  // namespace

// Who has deleted the old one and made another has no double.
std::map<std::string, std::string> JoinedRules::FindDoubles(const GameCopy& before, const GameCopy& here,
                                                            const GameCopy& stored) const {
  std::map<std::string, std::string> doubles;
  for (const std::string& ability : single) {
    const EntityData *own = FindKind(here.content, ability), *theirs = FindKind(stored.content, ability);
    const bool isNew = own && theirs && !stored.Find(KeyOf(EntityCollection, own->guid)) &&
                       !here.Find(KeyOf(EntityCollection, theirs->guid)) &&
                       !before.Find(KeyOf(EntityCollection, theirs->guid));
    if (isNew) doubles[own->guid] = theirs->guid;
  }
  return doubles;
}

GameCopy JoinedRules::FitBlocks(const GameCopy& game, const std::vector<std::string>& blocks) const {
  GameDataStore content = game.content;
  TranslateBlocks(content.rules, block, game.game.blocks, [&](const std::string& guid) {
    return size_t(std::ranges::find(blocks, guid) - blocks.begin());
  });
  return {game.game, std::move(content)};
}

void TranslateBlocks(std::vector<RuleData>& rules, const std::string& word,
                     const std::vector<std::string>& known,
                     const std::function<size_t(const std::string& block)>& findPlace) {
  const auto translate = [&](Value& place) {
    for (size_t i = 0; i < known.size(); ++i)
      if (place == Value(double(i))) {
        place = double(findPlace(known[i]));
        return;
      }
  };
  for (RuleData& rule : rules)
    for (FunctionData& page : rule.functions)
      for (ExpressionData& line : page.expressions)
        for (TokenData& token : line.tokens)
          if (token.guid == word) translate(token.value);
}

GameCopy Rename(const GameCopy& game, const std::map<std::string, std::string>& guids) {
  GameCopy::Documents documents;
  for (const auto& [key, document] : game.documents) {
    const auto renamed = guids.find(key.second);
    Value& copy = documents[{key.first, renamed == guids.end() ? key.second : renamed->second}] = document;
    Value* things = key.first == ViewCollection ? copy.Find("instances") : nullptr;
    if (things && things->GetKind() == Value::Kind::List)
      std::erase_if(things->AsList(), [&](const Value& thing) {
        const Value* kind = thing.Find("entityGuid");
        return kind && kind->GetKind() == Value::Kind::Text && guids.contains(kind->AsText());
      });
    Replace(copy, guids);
  }
  GameCopy::Keys unread;
  for (const UnreadRecord& record : game.content.unread) unread.insert({record.part, record.guid});
  return {game.game, ReadContent(documents, unread, game.content.levels)};
}

void JoinedRules::Mend(GameDataStore& joined, const GameCopy& here, const GameCopy& stored) const {
  MoveWorlds(joined, stored.content);
  GiveNames(joined, stored.content);
  for (EntityData& kind : joined.entities) {
    const EntityData* own = Find(here.content.entities, kind.guid);
    const auto isLook = [&](const PropertyData& ability) { return looks.contains(ability.guid); };
    if (own && std::ranges::count_if(kind.properties, isLook) > 1)
      std::erase_if(kind.properties,
                    [&](const auto& ability) { return isLook(ability) && !HasAbility(*own, ability.guid); });
  }
  if (const EntityData* hero = FindKind(joined, player))
    LeaveOneHero(joined, hero->guid, here.content, stored.content);
}

}  // namespace Kelbo
