/*
 * Checks that types which list their members in Describe can be turned into a Value, read back
 * from one, copied, and searched without an instance. ToValue and FromValue go through the
 * described fields, with JSON text in between where the test needs it, and faults carry the path
 * to the field. CopyFields uses the same description but also takes fields marked CopyOnly. Fields
 * that point at sibling parts are joined through the type information in the table.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "Engine/Core/Class.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Ref.h"
#include "Engine/Math/Bounds.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Curve.h"
#include "Engine/Math/Gradient.h"

using namespace Engine;

namespace {

// Wild is 7 and not 1, so that its stored number cannot be mistaken for its position in the list.
enum class Mood { Calm, Wild = 7 };

struct Versioned {
  int version = 3;
  static void Describe(Fields<Versioned>& f) { f.Field("version", &Versioned::version); }
};

// A quest holds quests, so its description refers to itself, and reading and copying have to go
// down through the levels.
struct Quest {
  std::string title = "untitled";
  int price = 1;
  std::vector<Quest> parts;
  static void Describe(Fields<Quest>& f) {
    f.Field("title", &Quest::title).Field("price", &Quest::price).Field("parts", &Quest::parts);
  }
};

// The second base does not lie at the start of the object.
struct Padding {
  int64_t padding = 0;
  virtual ~Padding() = default;
};

struct Game : Padding, Versioned {
  Mood mood = Mood::Calm;
  Mood number = Mood::Calm;
  uint64_t seed = 0;
  uint8_t level = 0;
  float speed = 0;
  std::vector<bool> flags;
  std::vector<Quest> quests;
  OrderedMap<int, float> prices;
  OrderedMap<std::string, Quest> named;
  std::optional<std::string> note;
  std::unique_ptr<Quest> owned;
  std::shared_ptr<Quest> shared;
  DateTime published;
  Value any;
  Vector3 place;
  Color color;
  Bounds box;
  Curve curve;
  Gradient gradient;
  int runtime = 0;

  static void Describe(Fields<Game>& f) {
    // The base comes first and so do its fields in the stored map. An Enum is stored by the names
    // given here, while number, a plain Field of the same type, is stored as an integer.
    f.Base<Versioned>().Enum("mood", &Game::mood, {{"calm", Mood::Calm}, {"wild", Mood::Wild}});
    f.Field("number", &Game::number).Field("seed", &Game::seed).Field("level", &Game::level);
    f.Field("speed", &Game::speed).Field("flags", &Game::flags).Field("quests", &Game::quests);
    f.Field("prices", &Game::prices).Field("named", &Game::named).Field("note", &Game::note);
    f.Field("owned", &Game::owned).Field("shared", &Game::shared).ServerTime("published", &Game::published);
    f.Field("any", &Game::any).Field("place", &Game::place).Field("color", &Game::color);
    f.Field("box", &Game::box).Field("curve", &Game::curve).Field("gradient", &Game::gradient);
    // Copied from object to object, but neither written nor read.
    f.CopyOnly("runtime", &Game::runtime);
  }
};
struct Sequel : Game {};  // has the fields of Game

// Picks values that are easily lost on the way: a seed above the range of int64_t, a float without
// an exact decimal form, a negative key, keys out of alphabetical order, and infinite slopes, for
// which JSON has no number.
void Fill(Game& game) {
  game.version = 9;
  game.mood = game.number = Mood::Wild;
  game.seed = UINT64_MAX - 1;
  game.level = 255;
  game.speed = 0.1f;
  game.flags = {true, false, true};
  game.quests = {{"a", 2, {{"inner", 5, {}}}}, {"b", 3, {}}};
  game.prices = {{7, 1.5f}, {-3, 0}};
  game.named = {{"z", {"last", 1, {}}}, {"a", {}}};
  game.note = "";
  game.owned = std::make_unique<Quest>(Quest{"mine", 4, {}});
  game.shared = std::make_shared<Quest>(Quest{"ours", 5, {}});
  game.published = DateTime::FromUnixSeconds(1);
  game.any = Value::List{1, 2.5, "x"};
  game.place = {1, -2, 1e-7f};
  game.color = {0.2f, 0.4f, 0.6f, 0.8f};
  game.box = {{1, 2, 3}, {4, 5, 6}};
  game.curve = Curve({{0, 1, 0, INFINITY}, {1, 2, INFINITY, 0.5f}});
  game.gradient = Gradient({{Color::Red, 0.25f}}, {{0.5f, 0}, {1, 1}});
  game.runtime = 42;
}

}  // namespace

TEST(Fields, EveryTypeComesBackThroughText) {
  Sequel game, back;
  Fill(game);
  Value stored = ToValue(game);
  FromValue(back, Json::Parse(Json::Write(stored)));
  EXPECT_EQ(ToValue(back), stored);

  // Two equal wrongs would pass above.
  EXPECT_EQ(stored.Find("mood")->AsText(), "wild");
  EXPECT_EQ(stored.Find("number")->AsInt(), 7);
  // Integer keys become text and keep their order of insertion, and the float 0 keeps its decimal
  // point.
  EXPECT_EQ(Json::Write(*stored.Find("prices")), R"({"7":1.5,"-3":0.0})");
  EXPECT_EQ(stored.Find("runtime"), nullptr);
  EXPECT_EQ(stored.AsMap().begin()->first, "version");
  EXPECT_EQ(back.version, 9);
  // Padding is not described. If the offset of the second base were ignored, version would have
  // been written here.
  EXPECT_EQ(back.padding, 0);
  EXPECT_EQ(back.seed, game.seed);
  EXPECT_EQ(back.speed, 0.1f);
  EXPECT_EQ(back.flags, game.flags);
  EXPECT_EQ(back.quests[0].parts[0].title, "inner");
  EXPECT_EQ(back.owned->price, 4);
  EXPECT_EQ(back.place, game.place);
  EXPECT_EQ(back.curve, game.curve);
  EXPECT_EQ(back.gradient.Evaluate(0.5f), game.gradient.Evaluate(0.5f));
}

TEST(Fields, AbsentFieldsKeepTheirDefaultsAndUnknownOnesAreIgnored) {
  Game game;
  // 4.0 is taken for an integer field because it is whole, and 2 for a float. The quest names just
  // its price and keeps its default title.
  FromValue(game, Json::Parse(R"({"unknown": [1], "level": 4.0, "quests": [{"price": 7}], "speed": 2})"));
  EXPECT_EQ(game.version, 3);
  EXPECT_EQ(game.level, 4);
  EXPECT_EQ(game.speed, 2);
  EXPECT_EQ(game.quests.at(0).title, "untitled");
}

TEST(Fields, FaultsNameTheirPath) {
  struct Case {
    const char* text;
    const char* message;
  };
  // Paths grow from the outside in, with indices from 0: the first case fails in the second quest,
  // at its first part. A level of 256 does not fit into uint8_t and is refused, not wrapped round
  // to 0.
  for (Case c : {Case{R"({"quests": [{}, {"parts": [{"price": "much"}]}]})",
                      "quests[1].parts[0].price: expected integer, found text"},
                 Case{R"({"named": {"a": {"title": 5}}})", "named.a.title: expected text, found integer"},
                 Case{R"({"prices": {"1x": 5}})", "prices.1x: \"1x\" is no integer"},
                 Case{R"({"level": 256})", "level: 256 is out of range"},
                 Case{R"({"mood": "sad"})", "mood: \"sad\" is none of calm, wild"},
                 Case{R"({"place": {"x": null}})", "place.x: expected number, found null"}}) {
    Game game;
    try {
      FromValue(game, Json::Parse(c.text));
      ADD_FAILURE() << c.text;
    } catch (const FieldError& error) {
      EXPECT_STREQ(error.what(), c.message);
    }
  }
}

TEST(Fields, CopiesHaveRecordsOfTheirOwn) {
  Game game, copy;
  Fill(game);
  CopyFields(game, copy);
  EXPECT_EQ(ToValue(copy), ToValue(game));
  EXPECT_EQ(copy.runtime, 42);
  game.shared->price = game.owned->price = 100;
  // Both kinds of pointer are copied by making a new record, so the 100 set on the original does
  // not reach the copy.
  EXPECT_EQ(copy.shared->price, 5);
  EXPECT_EQ(copy.owned->price, 4);
  // A null pointer is copied as well and clears the record the copy had.
  CopyFields(Game(), copy);
  EXPECT_EQ(copy.shared, nullptr);
}

namespace {

struct Part : Trackable {};
struct Wheel : Part {};
struct CarHandler {};
struct Car : Part {
  void Join(Part* part) {
    // Offers the part to each reference field. The entry for speed has no handler and is passed
    // over, and joined keeps the answer of the last field asked.
    for (const FieldEntry& entry : FieldTable::Of<Car>().Entries())
      if (entry.handler) joined = entry.type->join(entry.In(this), part);
  }
  bool joined = false;
  static void Describe(Fields<Car>& f) {
    f.CopyOnly("speed", &Car::_speed).Require<CarHandler>(&Car::_wheel).IfPresent<Wheel>(&Car::_other);
  }
  float _speed = 0;
  Ref<Wheel> _wheel;
  Ref<Wheel> _other;
};

}  // namespace

TEST(Fields, SiblingsAreDescribedWithoutAnInstance) {
  const auto& entries = FieldTable::Of<Car>().Entries();
  // Entries stand in the order of Describe: speed, _wheel, _other.
  EXPECT_EQ(entries[0].mark, FieldMark::CopyOnly);
  EXPECT_EQ(entries[0].name, "speed");
  EXPECT_EQ(*entries[1].handler, typeid(CarHandler));
  EXPECT_EQ(*entries[1].type->target, typeid(Wheel));
  EXPECT_EQ(entries[2].mark, FieldMark::IfPresent);

  Car car, copy;
  Part other;
  {
    Wheel wheel;
    car.Join(&wheel);
    EXPECT_TRUE(car.joined);
    EXPECT_EQ(car._wheel.Get(), &wheel);
    EXPECT_EQ(entries[1].type->object(entries[1].In(&car)), &wheel);
    car.Join(&other);
    // A Part that is no Wheel is turned down, and the field keeps the wheel it had.
    EXPECT_FALSE(car.joined);
    EXPECT_EQ(car._wheel.Get(), &wheel);
    CopyFields(car, copy);
    // References to siblings are not copied, or the copy would point at the original's parts.
    EXPECT_FALSE(copy._wheel);
  }
  // The wheel died with its block before the car did, and the reference noticed.
  EXPECT_FALSE(car._wheel);
}
