#include "Editor/JoinGames.h"

#include <algorithm>
#include <optional>
#include <sstream>
#include <unordered_map>
#include <unordered_set>

#include "Editor/JoinedOrder.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::Value;

namespace {

using Names = std::unordered_set<std::string>;

// ---- What a part is called among its neighbours

const std::string* FindText(const Value& item, std::string_view field) {
  const Value* text = item.Find(field);
  return text && text->GetKind() == Value::Kind::Text && !text->AsText().empty() ? &text->AsText() : nullptr;
}

std::string NameOf(const Value& item) {
  if (item.GetKind() == Value::Kind::Text) return item.AsText();
  for (const char* field : {"id", "guid"})
    if (const std::string* name = FindText(item, field)) return *name;
  // A value that a thing has for itself.
  const std::string* ability = FindText(item, "propertyGuid");
  const Value* setting = item.Find("parameter");
  return ability && setting ? *ability + " " + NameOf(*setting) : "";
}

// The items of a list by their names. Those without one, or with that of another, go by their places.
struct Items {
  explicit Items(const Value* list) {
    if (!list || list->GetKind() != Value::Kind::List) return;
    for (const Value& item : list->AsList()) {
      std::string name = NameOf(item);
      areNamed = areNamed || !name.empty() || item.Find("id");
      if (name.empty() || byName.contains(name)) name += "#" + std::to_string(order.size());
      byName.emplace(name, &item);
      order.push_back(std::move(name));
    }
  }
  const Value* Find(const std::string& name) const {
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
  }

  std::vector<std::string> order;
  std::unordered_map<std::string, const Value*> byName;
  bool areNamed = false;
};

// ---- A part as both know it

// Null where it is missing.
struct Part {
  const Value *before, *here;   // what was changed here
  const Value *known, *stored;  // what others have changed

  bool IsChangedHere() const { return !before || *here != *before; }
  bool IsChangedThere() const { return !known || *stored != *known; }
  Part Find(const std::string& field) const {
    const auto find = [&](const Value* whole) { return whole ? whole->Find(field) : nullptr; };
    return {find(before), find(here), find(known), find(stored)};
  }
};

struct PartItems {
  explicit PartItems(const Part& list)
      : before(list.before), here(list.here), known(list.known), stored(list.stored) {}
  Part Find(const std::string& name) const {
    return {before.Find(name), here.Find(name), known.Find(name), stored.Find(name)};
  }
  std::vector<std::string> Order() const { return JoinOrders(before.order, here.order, stored.order); }
  Items before, here, known, stored;
};

bool IsMap(const Value* value) { return value && value->GetKind() == Value::Kind::Map; }
bool IsNamedList(const Part& part) {
  const auto isList = [](const Value* value) { return value && value->GetKind() == Value::Kind::List; };
  return isList(part.here) && isList(part.stored) &&
         (Items(part.here).areNamed || Items(part.stored).areNamed);
}

// ---- What is not lost with something else

// A world goes with its level, its portals and the ways to it. If one has deleted it and another
// one has built there meanwhile, all of that must stay.
class Survivors {
 public:
  void Look(const std::string& name, const Part& part, bool isWhole) {
    if (part.here && part.stored) return LookInto(part);
    const Value& left = part.here ? *part.here : *part.stored;
    const bool wasInBoth = part.here ? part.known : part.before;
    const bool isNews = part.here ? part.IsChangedHere() : part.IsChangedThere();
    if (isNews && wasInBoth && isWhole)
      Keep(name, left);
    else if (isNews || (part.stored && !part.before))
      Speak(left);
    else if (isWhole)
      _lost.emplace_back(name, &left);
  }

  // What the survivors speak of, and what speaks of them.
  Names Find() {
    const auto survives = [this](const auto& lost) {
      const auto& [name, value] = lost;
      if (!_spokenOf.contains(name) && !SpeaksOfKept(*value)) return false;
      Keep(name, *value);
      return true;
    };
    while (std::erase_if(_lost, survives) > 0) continue;
    return std::move(_kept);
  }

 private:
  void LookInto(const Part& part) {
    if (!part.IsChangedHere() && !part.IsChangedThere()) return;
    if (IsNamedList(part)) {
      const PartItems items(part);
      // Abilities and settings are called alike in many things.
      const auto isWhole = [](const Value* item) {
        return item && (item->Find("entityGuid") || item->Find("entryRoomGuid"));
      };
      for (const std::string& name : items.Order()) {
        const Part item = items.Find(name);
        Look(name, item, isWhole(item.here) || isWhole(item.stored));
      }
    } else if (IsMap(part.here) && IsMap(part.stored) && !part.here->Find("tokens")) {
      for (const auto& [field, value] : part.here->AsMap())
        if (const Part inner = part.Find(field); inner.stored) LookInto(inner);
    } else {
      // Of a line that both have changed, both stay.
      if (part.IsChangedHere()) Speak(*part.here);
      if (part.IsChangedThere()) Speak(*part.stored);
    }
  }

  void Keep(const std::string& name, const Value& value) {
    _kept.insert(name);
    Speak(value);
  }

  void Speak(const Value& value) {
    ForEachText(value, [this](const std::string& text) {
      _spokenOf.insert(text);
      return false;
    });
  }
  bool SpeaksOfKept(const Value& value) const {
    return ForEachText(value, [this](const std::string& text) { return _kept.contains(text); });
  }
  // Ends where one is found.
  template <class Test>
  static bool ForEachText(const Value& value, const Test& test) {
    if (value.GetKind() == Value::Kind::Text) {
      std::istringstream guids(value.AsText());  // of a list of kinds, say
      for (std::string guid; std::getline(guids, guid, '|');)
        if (test(guid)) return true;
      return false;
    }
    if (value.GetKind() == Value::Kind::List)
      return std::ranges::any_of(value.AsList(), [&](const Value& item) { return ForEachText(item, test); });
    return IsMap(&value) && std::ranges::any_of(value.AsMap(), [&](const auto& entry) {
             return ForEachText(entry.second, test);
           });
  }

  std::vector<std::pair<std::string, const Value*>> _lost;
  Names _kept, _spokenOf;
};

// ---- Joining

class Joining {
 public:
  Joining(Names keptHere, Names keptThere, const PageWords& words, PageNames& lineNames)
      : _keptHere(std::move(keptHere)),
        _keptThere(std::move(keptThere)),
        _words(words),
        _lineNames(lineNames) {}

  // None where it is deleted.
  std::optional<Value> JoinItem(const std::string& name, const Part& part, bool isWhole = false,
                                const std::string& owner = "") const {
    if (!isWhole && IsMap(part.here) && IsMap(part.stored)) return JoinFields(part, owner + name);
    if (part.here && part.stored) return part.IsChangedHere() ? *part.here : *part.stored;
    if (part.here)
      return part.IsChangedHere() || _keptHere.contains(name) ? std::optional(*part.here) : std::nullopt;
    const bool stays = !part.before || part.IsChangedThere() || _keptThere.contains(name);
    return stays ? std::optional(*part.stored) : std::nullopt;
  }

  Value JoinFields(const Part& part, const std::string& name = "") const {
    Value joined = *part.stored;
    for (const auto& [field, value] : part.here->AsMap()) {
      const Part inner = part.Find(field);
      const bool isChanged = inner.IsChangedHere();
      const bool areAnyKept = !_keptHere.empty() || !_keptThere.empty();
      if (inner.stored && field == "expressions") {
        if (isChanged) joined[field] = JoinPage(inner, _lineNames[name]);
      } else if (inner.stored && (isChanged || areAnyKept) && IsNamedList(inner)) {
        joined[field] = JoinLists(inner, name);
      } else if (isChanged || !inner.stored) {
        joined[field] = value;
      }
    }
    return joined;
  }

 private:
  Value JoinLists(const Part& part, const std::string& owner) const {
    const PartItems items(part);
    Value::List joined;
    for (const std::string& name : items.Order())
      if (auto made = JoinItem(name, items.Find(name), false, owner)) joined.push_back(std::move(*made));
    return joined;
  }

  Value JoinPage(const Part& part, LineNames& names) const {
    if (part.before && *part.stored == *part.before) return *part.here;
    const auto read = [](const Value* lines) {
      FunctionData page;
      if (lines) try {
          Engine::FromValue(page, Value::Map{{"expressions", *lines}});
        } catch (const Engine::FormatError&) {
          page.expressions.clear();  // it was damaged before
        }
      return page.expressions;
    };
    FunctionData joined;
    joined.expressions = JoinLines(read(part.before), read(part.here), read(part.stored), _words, names);
    return *Engine::ToValue(joined).Find("expressions");
  }

  Names _keptHere, _keptThere;  // though the other one has deleted them
  const PageWords& _words;
  PageNames& _lineNames;
};

// ---- Cells

int64_t PlaceOf(const VoxelData& cell) {
  const auto& at = cell.position;
  return (int64_t(at.x) << 42) ^ (int64_t(at.y & 0x1fffff) << 21) ^ int64_t(at.z & 0x1fffff);
}
int64_t PlaceOf(const TileData& cell) { return (int64_t(cell.position.x) << 32) ^ uint32_t(cell.position.y); }

// What was changed here is put into what others have saved.
template <class Cell, class Translate>
std::vector<Cell> JoinCells(const std::vector<Cell>& before, const std::vector<Cell>& here,
                            std::vector<Cell> stored, const Translate& translate) {
  std::unordered_map<int64_t, const Cell*> changes;  // null: taken away
  size_t same = 0;                                   // most levels grow at their end
  const auto isSame = [](const Cell& a, const Cell& b) {
    return PlaceOf(a) == PlaceOf(b) && a.type == b.type;
  };
  while (same < before.size() && same < here.size() && isSame(before[same], here[same])) ++same;
  std::unordered_map<int64_t, int> old;
  for (size_t i = same; i < before.size(); ++i)
    if (!before[i].unread) old[PlaceOf(before[i])] = before[i].type;
  for (size_t i = same; i < here.size(); ++i) {
    if (here[i].unread) continue;
    const auto known = old.find(PlaceOf(here[i]));
    if (known == old.end() || known->second != here[i].type) changes[PlaceOf(here[i])] = &here[i];
    if (known != old.end()) old.erase(known);
  }
  for (const auto& [place, type] : old) changes[place] = nullptr;

  std::erase_if(stored, [&](Cell& cell) {
    const auto change = cell.unread ? changes.end() : changes.find(PlaceOf(cell));
    if (change == changes.end()) return false;
    const Cell* made = change->second;
    changes.erase(change);
    if (made) cell.type = translate(made->type);
    return !made;
  });
  for (size_t i = same; i < here.size(); ++i)
    if (!here[i].unread && changes.contains(PlaceOf(here[i]))) {
      stored.push_back(here[i]);
      stored.back().type = translate(here[i].type);
    }
  return stored;
}

// ---- The whole game

// Cells name blocks by their places in this list, so it only grows.
std::vector<std::string> AddNew(std::vector<std::string> list, const std::vector<std::string>& others) {
  std::unordered_set<std::string> known(list.begin(), list.end());
  for (const std::string& item : others)
    if (known.insert(item).second) list.push_back(item);
  return list;
}

GameCopy::Keys AllKeys(const GameCopy& one, const GameCopy& other) {
  GameCopy::Keys keys;
  for (const GameCopy* copy : {&one, &other})
    for (const auto& [key, document] : copy->documents) keys.insert(key);
  return keys;
}

GameCopy::Keys UnreadKeys(const GameCopy& one, const GameCopy& other) {
  GameCopy::Keys keys;
  for (const GameCopy* copy : {&one, &other})
    for (const UnreadRecord& record : copy->content.unread) keys.insert({record.part, record.guid});
  return keys;
}

class GameJoining {
 public:
  GameJoining(const GameCopy& before, const GameCopy& here, const KnownDraft& known, const GameCopy& stored,
              const JoinContext& context, PageNames& lineNames)
      : _before(before),
        _here(here),
        _known(*known.stored),
        _stored(stored),
        _unseen(known.news),
        _context(context),
        _lineNames(lineNames) {}

  GameCopy Join() {
    GameData game = JoinWords();
    const Names survivors = FindSurvivors();
    const Joining joining(WithRules(survivors, &Part::IsChangedHere),
                          WithRules(survivors, &Part::IsChangedThere), _context.rules.page, _lineNames);
    GameCopy::Documents documents;
    std::vector<std::shared_ptr<LevelData>> levels;
    // Of what can't be read, nobody knows the parts.
    const GameCopy::Keys unread = UnreadKeys(_here, _stored);
    for (const GameCopy::Key& key : AllKeys(_here, _stored)) {
      auto document = joining.JoinItem(key.second, PartOf(key), unread.contains(key));
      if (!document) continue;
      if (auto level = JoinLevel(key, *document, game.blocks)) levels.push_back(std::move(level));
      documents.emplace(key, std::move(*document));
    }
    GameDataStore content = ReadContent(documents, unread, std::move(levels));
    _context.rules.Mend(content, _here, _stored);
    return {std::move(game), std::move(content)};
  }

 private:
  // Where only cells have changed, the documents of a level are the same.
  Part PartOf(const GameCopy::Key& key) const {
    Part part{_before.Find(key), _here.Find(key), _known.Find(key), _stored.Find(key)};
    // What others have changed before, and the editor hasn't shown yet, is as new as if they did it now.
    if (_unseen.contains(key)) part.known = part.before;
    if (part.here && !part.stored && part.before && !_here.HasSame(key, _before)) part.before = &_changed;
    if (part.stored && !part.here && part.known && !_stored.HasSame(key, _known)) part.known = &_changed;
    // A newer version may have stored it in another form, in which it was here before.
    if (part.stored && _stored.HasSame(key, _before)) part.known = part.stored;
    return part;
  }

  Names FindSurvivors() const {
    Survivors survivors;
    for (const GameCopy::Key& key : AllKeys(_here, _stored)) survivors.Look(key.second, PartOf(key), true);
    return survivors.Find();
  }

  // Whoever writes in a rule keeps it where it is, though another one takes it from its thing.
  Names WithRules(Names kept, bool (Part::*isWritten)() const) const {
    for (const GameCopy::Key& key : AllKeys(_here, _stored)) {
      const Part part = PartOf(key);
      if (key.first == CloudCollections::RulesCollection && part.here && part.stored && (part.*isWritten)())
        kept.insert(key.second);
    }
    return kept;
  }

  GameData JoinWords() const {
    const Part words{&_before.words, &_here.words, &_known.words, &_stored.words};
    GameData game = _stored.game;
    Engine::FromValue(game, Joining({}, {}, _context.rules.page, _lineNames).JoinFields(words));
    game.blocks = AddNew(_stored.game.blocks, _here.game.blocks);
    // A name means the first one that has it: what was painted here goes before the others.
    const auto& sprites = _here.game.sprites;
    const auto known = std::ranges::find_first_of(sprites, _before.game.sprites);
    game.sprites = AddNew(AddNew({sprites.begin(), known}, _stored.game.sprites), sprites);
    return game;
  }

  // Null for one of an unknown kind.
  std::shared_ptr<LevelData> JoinLevel(const GameCopy::Key& key, const Value& document,
                                       const std::vector<std::string>& blocks) const {
    const auto before = _before.FindLevel(key), here = _here.FindLevel(key), stored = _stored.FindLevel(key);
    if (!here) return stored;
    if (stored && before && _here.HasSame(key, _before)) return stored;
    std::shared_ptr<LevelData> joined = ConvertLevel(document, *_context.levelTypes);
    if (!joined) return here;
    const bool hasOwnBlocks = dynamic_cast<const VoxelLevelData*>(here.get());
    const auto translate = [&](int type) {
      const auto& names = _here.game.blocks;
      if (!hasOwnBlocks || type < 0 || size_t(type) >= names.size()) return type;
      return int(std::ranges::find(blocks, names[size_t(type)]) - blocks.begin());
    };
    const auto join = [&]<class Cells>(Cells* cells) {
      const Cells none;
      const auto cellsOf = [&](const auto& level) -> const Cells& {
        const auto found = level ? level->GetCells() : LevelData::Cells();
        const auto* same = std::get_if<Cells*>(&found);
        return same && *same ? **same : none;
      };
      *cells = JoinCells(stored ? cellsOf(before) : none, cellsOf(here), cellsOf(stored), translate);
    };
    std::visit(join, joined->GetCells());
    return joined;
  }

  const Value _changed;
  const GameCopy &_before, &_here, &_known, &_stored;
  const GameCopy::Keys& _unseen;
  const JoinContext& _context;
  PageNames& _lineNames;
};

}  // namespace

KnownDraft JoinGames(const KnownDraft& known, KnownDraft::Copy here, KnownDraft::Copy stored,
                     const JoinContext& context) {
  KnownDraft joined{here, stored, known.savedAt, true, known.news, known.hasNewWords, known.lineNames};
  // The editor may have made some when the game opened, as did those of the others.
  const auto doubles = context.rules.FindDoubles(*known.here, *here, *stored);
  if (!doubles.empty() || !here->IsSame(*known.here)) {
    // Rules and cells name blocks by their places in this list.
    const auto blocks = AddNew(stored->game.blocks, here->game.blocks);
    const auto translate = [&](KnownDraft::Copy copy) {
      if (!doubles.empty()) copy = std::make_shared<const GameCopy>(Rename(*copy, doubles));
      if (std::ranges::mismatch(copy->game.blocks, blocks).in1 == copy->game.blocks.end()) return copy;
      return std::make_shared<const GameCopy>(context.rules.FitBlocks(*copy, blocks));
    };
    const auto before = translate(known.here), own = translate(here);
    GameJoining joining(*before, *own, known, *stored, context, joined.lineNames);
    joined.stored = std::make_shared<const GameCopy>(joining.Join());
    joined.news.merge(own->FindDifferences(*here));
    joined.news.merge(here->FindDifferences(*known.here));  // something else may have become of it
  }
  const GameCopy& all = *joined.stored;
  joined.news.merge(stored->FindDifferences(*known.stored));
  joined.hasNewWords = known.hasNewWords || stored->words != known.stored->words;
  if (all.game.blocks != here->game.blocks)
    for (const auto& level : all.content.levels)
      joined.news.insert({std::string(CloudCollections::LevelCollection), level->guid});
  std::erase_if(joined.news, [&](const GameCopy::Key& key) { return all.HasSame(key, *here); });
  return joined;
}

GameCopy TakeNews(const KnownDraft& known) {
  GameCopy::Documents documents;
  std::vector<std::shared_ptr<LevelData>> levels;
  for (const GameCopy::Key& key : AllKeys(*known.here, *known.stored)) {
    const GameCopy& source = known.news.contains(key) ? *known.stored : *known.here;
    const Value* document = source.Find(key);
    if (!document) continue;
    documents.emplace(key, *document);
    if (auto level = source.FindLevel(key)) levels.push_back(std::move(level));
  }
  return {known.stored->game,
          ReadContent(documents, UnreadKeys(*known.here, *known.stored), std::move(levels))};
}

KnownDraft AfterNews(const KnownDraft& known, KnownDraft::Copy here, const GameCopy& joined) {
  KnownDraft after = known;
  std::erase_if(after.news, [&](const GameCopy::Key& key) {
    return here->HasSame(key, joined) || !here->HasSame(key, *known.here);
  });
  // What others have damaged can't be shown.
  for (const UnreadRecord& record : joined.content.unread) after.news.erase({record.part, record.guid});
  // The editor has all other lines as they are called now.
  std::erase_if(after.lineNames, [&](const auto& page) {
    return std::ranges::none_of(after.news,
                                [&](const GameCopy::Key& key) { return page.first.starts_with(key.second); });
  });
  // Sprites are listed anew with each copy.
  const auto isNew = [](const auto& word) { return word.first != "sprites"; };
  after.hasNewWords = known.hasNewWords && here->words == known.here->words &&
                      std::ranges::any_of(joined.FindNewWords(*here).AsMap(), isNew);
  after.here = std::move(here);
  return after;
}

}  // namespace Kelbo
