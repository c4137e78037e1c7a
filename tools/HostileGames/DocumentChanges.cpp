#include "tools/HostileGames/DocumentChanges.h"

#include <functional>

#include "Engine/Core/Fields.h"
#include "Engine/Core/Guid.h"
#include "Runtime/Property.h"
#include "Runtime/RuntimeLibrary.h"
#include "tools/HostileGames/GreedyRules.h"

namespace Kelbo {

using Engine::Random;
using Engine::Value;
using Kind = Value::Kind;

namespace {

template <class List>
auto& Any(Random& random, List& list) {
  return list[size_t(random.Range(0, int(std::size(list))))];
}

bool IsOneIn(int count, Random& random) { return random.Range(0, count) == 0; }

void ForEach(const Value& value, const std::function<void(const Value&)>& visit) {
  visit(value);
  if (value.GetKind() == Kind::List)
    for (const Value& item : value.AsList()) ForEach(item, visit);
  if (value.GetKind() == Kind::Map)
    for (const auto& [key, item] : value.AsMap()) ForEach(item, visit);
}

bool IsGuid(const Value& value) { return value.GetKind() == Kind::Text && Engine::IsGuid(value.AsText()); }

std::vector<std::string> CollectGuids(const std::vector<Value>& contents) {
  std::vector<std::string> guids;
  for (const Value& content : contents)
    ForEach(content, [&](const Value& value) {
      if (IsGuid(value)) guids.push_back(value.AsText());
    });
  return guids;
}

RandomRules::StoredValues CollectTokens(const std::vector<Value>& contents) {
  RandomRules::StoredValues values;
  for (const Value& content : contents)
    ForEach(content, [&](const Value& value) {
      if (const Value* tokens = value.Find("tokens"))
        for (const Value& token : tokens->AsList())
          values[token.Find("guid")->AsText()].push_back(*token.Find("value"));
    });
  return values;
}

std::vector<Value> CollectParameters(const std::vector<Value>& contents) {
  std::vector<Value> values;
  for (const Value& content : contents)
    ForEach(content, [&](const Value& value) {
      if (const Value* parameters = value.Find("parameters"))
        for (const Value& parameter : parameters->AsList()) values.push_back(*parameter.Find("value"));
    });
  return values;
}

size_t CountOf(const Value& value) {
  if (value.GetKind() == Kind::List) return value.AsList().size();
  return value.GetKind() == Kind::Map ? value.AsMap().Size() : 0;
}

std::string KeyAt(const Value& map, int index) { return (map.AsMap().begin() + index)->first; }

Value& ChildOf(Value& value, int index) {
  if (value.GetKind() == Kind::List) return value.AsList()[size_t(index)];
  return value[KeyAt(value, index)];
}

// Where a change begins to look. Few hit worlds and levels as a whole: without them
// nothing can be played.
Value& AnyPart(Value& content, Random& random) {
  static constexpr const char* parts[] = {"entities", "entities", "entities", "rules",
                                          "rules",    "view",     "worlds",   "worlds"};
  if (IsOneIn(20, random)) return content;
  const std::string_view name = Any(random, parts);
  Value* part = content.Find(name);
  if (part && name == "worlds" && CountOf(*part) > 0) {
    Value& world = ChildOf(*part, random.Range(0, int(CountOf(*part))));
    if (Value* instances = world.Find("instances")) return *instances;
  }
  return part ? *part : content;
}

// Some value of the content that fits; null where chance finds none.
Value* FindAny(Value& content, Random& random, const std::function<bool(const Value&)>& fits) {
  for (int tries = 0; tries < 20; ++tries) {
    Value& root = AnyPart(content, random);
    Value* found = &root;
    while (CountOf(*found) > 0) {
      found = &ChildOf(*found, random.Range(0, int(CountOf(*found))));
      if (fits(*found) && !IsOneIn(3, random)) return found;
    }
    if (found != &root && fits(*found)) return found;
  }
  return nullptr;
}

Value::List* FindList(Value& content, Random& random) {
  Value* list = FindAny(content, random, [](const Value& value) {
    return value.GetKind() == Kind::List && !value.AsList().empty();
  });
  return list ? &list->AsList() : nullptr;
}

std::string AnyEntity(const Value& content, Random& random) {
  const Value* entities = content.Find("entities");
  if (!entities || CountOf(*entities) == 0 || entities->GetKind() != Kind::List) return "";
  const Value* guid = Any(random, entities->AsList()).Find("guid");
  return guid && guid->GetKind() == Kind::Text ? guid->AsText() : "";
}

std::string NewGuid(Random& random) {
  return RuntimeBase::DeriveGuid("random", std::to_string(random.Next()));
}

// The records of one kind; null where an earlier change took them away.
Value::List* RecordsOf(Value& content, const char* part) {
  Value* records = content.Find(part);
  return records && records->GetKind() == Kind::List ? &records->AsList() : nullptr;
}

Value::List* ListIn(Value::List* records, const char* field, Random& random) {
  if (!records || records->empty()) return nullptr;
  return RecordsOf(Any(random, *records), field);
}

}  // namespace

DocumentChanges::DocumentChanges(const RuntimeLibrary& library, const std::vector<Value>& contents)
    : _guids(CollectGuids(contents)),
      _kinds(library.GetRuntimes<Property>()),
      _parameters(CollectParameters(contents)),
      _rules(library, CollectTokens(contents)) {}

void DocumentChanges::Apply(Value& content, Random& random) const {
  static constexpr std::pair<Change, int> changes[] = {
      {&DocumentChanges::ReplaceValue, 4}, {&DocumentChanges::ChangeNumber, 5},
      {&DocumentChanges::RemoveField, 2},  {&DocumentChanges::SwapGuid, 4},
      {&DocumentChanges::CopyRecord, 2},   {&DocumentChanges::Multiply, 1},
      {&DocumentChanges::Shuffle, 1},      {&DocumentChanges::AddKinds, 4},
      {&DocumentChanges::AddRule, 6},      {&DocumentChanges::CrowdInstances, 1}};
  int all = 0;
  for (const auto& [change, weight] : changes) all += weight;
  // Mostly few: a game that is broken all over shows only its first fault.
  for (int count = IsOneIn(4, random) ? random.Range(5, 30) : random.Range(1, 5); count > 0; --count) {
    int drawn = random.Range(0, all);
    for (const auto& [change, weight] : changes)
      if ((drawn -= weight) < 0) {
        (this->*change)(content, random);
        break;
      }
  }
}

// ---- Any part

Value DocumentChanges::OddValue(Random& random) const {
  const auto nested = [](int depth) {
    Value value;
    for (int i = 0; i < depth; ++i)
      value = i % 2 ? Value(Value::List{value}) : Value(Value::Map{{"x", value}});
    return value;
  };
  switch (random.Range(0, 12)) {
    case 0:
      return {};
    case 1:
      return true;
    case 2:
      return -1;
    case 3:
      return int64_t(1) << random.Range(20, 63);
    case 4:
      return 1e300;
    case 5:
      return random.Value();
    case 6:
      return "";
    case 7:
      return std::string(size_t(1) << random.Range(5, 21), 'x');
    case 8:
      return Value::List{};
    case 9:
      return Value::Map{};
    case 10:
      return nested(random.Range(2, 60));
    default:
      return Any(random, _guids);
  }
}

void DocumentChanges::ReplaceValue(Value& content, Random& random) const {
  if (Value* value = FindAny(content, random, [](const Value&) { return true; })) *value = OddValue(random);
}

void DocumentChanges::ChangeNumber(Value& content, Random& random) const {
  Value* value = FindAny(content, random, [](const Value& found) {
    return found.GetKind() == Kind::Int || found.GetKind() == Kind::Double;
  });
  if (!value) return;
  const double number = value->AsDouble();
  const double choices[] = {0,          -number, -1,   number * 1000, number * 1e-6,
                            number + 1, 1e9,     -1e9, 1e38,          2147483648.0};
  *value = Any(random, choices);
}

void DocumentChanges::RemoveField(Value& content, Random& random) const {
  Value* record = FindAny(content, random, [](const Value& value) { return value.GetKind() == Kind::Map; });
  if (!record || CountOf(*record) == 0) return;
  record->AsMap().Erase(KeyAt(*record, random.Range(0, int(CountOf(*record)))));
}

// Two records with one name, references to the wrong kind of record, circles.
void DocumentChanges::SwapGuid(Value& content, Random& random) const {
  Value* from = FindAny(content, random, IsGuid);
  Value* to = FindAny(content, random, IsGuid);
  if (from && to) *to = IsOneIn(4, random) ? Value(Any(random, _guids)) : *from;
}

void DocumentChanges::CopyRecord(Value& content, Random& random) const {
  Value::List* from = FindList(content, random);
  if (!from) return;
  const Value copy = Any(random, *from);
  Value::List* to = IsOneIn(4, random) ? FindList(content, random) : from;
  if (to) to->insert(to->begin() + random.Range(0, int(to->size())), copy);
}

void DocumentChanges::Multiply(Value& content, Random& random) const {
  Value::List* list = FindList(content, random);
  if (!list) return;
  const Value copy = Any(random, *list);
  // Large ones only a few times.
  const int most = copy.FitsIn(1000) ? 5000 : copy.FitsIn(10000) ? 500 : 20;
  list->insert(list->end(), size_t(random.Range(1, most)), copy);
}

void DocumentChanges::Shuffle(Value& content, Random& random) const {
  if (Value::List* list = FindList(content, random)) random.Shuffle(*list);
}

// ---- What games are made of

Value DocumentChanges::StoredKind(const Property& kind, Random& random) const {
  Value::List parameters;
  for (const auto& type : kind.ParameterTypes())
    if (IsOneIn(2, random))
      parameters.push_back(
          Value::Map{{"version", 1},
                     {"guid", type->guid},
                     {"value", IsOneIn(3, random) ? OddValue(random) : Any(random, _parameters)}});
  return Value::Map{{"version", 1}, {"guid", kind.guid}, {"parameters", std::move(parameters)}};
}

// Also such as exclude each other.
void DocumentChanges::AddKinds(Value& content, Random& random) const {
  for (int count = random.Range(1, 8); count > 0; --count)
    if (Value::List* kinds = ListIn(RecordsOf(content, "entities"), "properties", random))
      kinds->push_back(StoredKind(*Any(random, _kinds), random));
}

void DocumentChanges::AddRule(Value& content, Random& random) const {
  Value::List* rules = RecordsOf(content, "rules");
  if (!rules) return;
  RuleData rule;
  rule.guid = NewGuid(random);
  rule.name = "Random";
  for (int pages = random.Range(1, 4); pages > 0; --pages)
    rule.functions.push_back(IsOneIn(4, random) ? GreedyPage(random, AnyEntity(content, random))
                                                : _rules.Page(random));
  rules->push_back(Engine::ToValue(rule));
  for (int count = random.Range(1, 4); count > 0; --count)
    if (Value::List* kinds = ListIn(RecordsOf(content, "entities"), "properties", random))
      kinds->push_back(Value::Map{{"version", 1}, {"guid", rule.guid}, {"parameters", Value::List{}}});
}

// Many of one thing, in one place or nearly so.
void DocumentChanges::CrowdInstances(Value& content, Random& random) const {
  Value::List* instances = ListIn(RecordsOf(content, "worlds"), "instances", random);
  if (!instances || instances->empty()) return;
  Value copy = Any(random, *instances);
  if (copy.GetKind() != Kind::Map) return;
  const float spread = IsOneIn(2, random) ? 0 : random.Range(0.0f, 20.0f);
  for (int count = random.Range(1, 1500); count > 0; --count) {
    copy["guid"] = NewGuid(random);
    copy["position"] =
        Value::Map{{"x", random.Range(-spread, spread)}, {"y", 1.0}, {"z", random.Range(-spread, spread)}};
    instances->push_back(copy);
  }
}

}  // namespace Kelbo
