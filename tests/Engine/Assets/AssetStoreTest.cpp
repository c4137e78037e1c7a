#include <gmock/gmock.h>
#include <stdlib.h>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/TemporaryFolder.h"

using namespace Engine;
using testing::ElementsAre;

namespace {

std::vector<std::string> loaded;

struct Tint : Asset {
  int shade = 1;
  std::shared_ptr<Tint> opposite;
  static void Describe(Fields<Tint>& f) { f.Field("shade", &Tint::shade).Field("opposite", &Tint::opposite); }
  void OnLoaded() override { loaded.push_back(name + (opposite ? "+" + opposite->name : "")); }
};
struct GlowingTint : Tint {
  float glow = 0;
  int uses = 0;
  static void Describe(Fields<GlowingTint>& f) {
    f.Base<Tint>().Field("glow", &GlowingTint::glow).CopyOnly("uses", &GlowingTint::uses);
  }
};
struct Palette : Asset {
  std::vector<std::shared_ptr<Tint>> tints;
  static void Describe(Fields<Palette>& f) { f.Field("tints", &Palette::tints); }
};
struct Channel : Asset {
  using StartsEmpty = void;
  int listeners = 0;
};

class AssetStoreTest : public testing::Test {
 protected:
  void SetUp() override {
    loaded.clear();
    store.RegisterKind<Tint>("Tint");
    store.RegisterKind<GlowingTint>("Glow");
    store.RegisterKind<Palette>("Palette");
  }
  void Load() {
    store.LoadFolder(folder);
    store.Link();
  }

  const TemporaryFolder temporary;
  const std::string folder = temporary.path;
  AssetStore store;
};

}  // namespace

TEST_F(AssetStoreTest, JoinsReferencesInCirclesAndAcrossFiles) {
  auto declared = store.Declare<Tint>("black", [](Tint& tint) { tint.shade = 100; });
  Files::WriteText(folder + "/a.json", R"({
    "Palette/all": {"tints": ["Glow/sun", "Tint/black", "Tint/moon", null]},
    "Tint/moon": {"opposite": "Glow/sun", "shade": 3}})");
  Files::WriteText(folder + "/deep/b.json", R"({"Glow/sun": {"opposite": "Tint/moon", "glow": 0.5},
    "Tint/black": {"opposite": "Tint/black"}})");
  Load();

  auto palette = store.Get<Palette>();
  auto sun = store.Get<GlowingTint>("sun");
  auto moon = store.Get<Tint>("moon");
  EXPECT_THAT(palette->tints, ElementsAre(sun, declared, moon, nullptr));
  EXPECT_EQ(sun->opposite, moon);
  EXPECT_EQ(moon->opposite, sun);
  EXPECT_EQ(sun->glow, 0.5f);
  EXPECT_EQ(declared->shade, 100);
  EXPECT_EQ(declared->opposite, declared);
  EXPECT_THAT(loaded, ElementsAre("black+black", "moon+sun", "sun+moon"));
  EXPECT_THAT(store.All<Tint>(), ElementsAre(declared, moon, sun));
  EXPECT_EQ(store.Get<Tint>("sun"), sun);
  EXPECT_THROW(store.Get<GlowingTint>("moon"), MissingKeyError);
  EXPECT_THROW(store.Get<Tint>(), ArgumentError);
}

TEST_F(AssetStoreTest, ReportsAllFaultsWithFileAndLine) {
  Files::WriteText(folder + "/a.json", R"({
    "Tint/a": {"shade": "dark",
      "opposite": "Tint/red"},
    "Colour/b": {},
    "Tint/c": {"opposite": "Palette/d"},
    "Palette/d": {"tints": ["Tint/a",
      "Tint/e"]},
    "Tint": {}
  })");
  Files::WriteText(folder + "/b.json", "{\n\n\"Tint/f\" {}}");
  Files::WriteText(folder + "/c.json", "{\n\"Tint/a\": {}}");
  try {
    Load();
    ADD_FAILURE();
  } catch (const FormatError& error) {
    std::string text = error.what();
    for (const char* line :
         {"/a.json:2: expected integer, found text (shade)\n",
          "/a.json:3: unknown asset Tint/red (opposite)\n", "/a.json:4: unknown kind Colour\n",
          "/a.json:5: Palette/d is no Tint (opposite)\n", "/a.json:7: unknown asset Tint/e (tints[1])",
          "/a.json:8: \"Tint\" is not of the form Kind/name\n",
          "/b.json:3: ", "/c.json:2: Tint/a is there twice\n"})
      EXPECT_THAT(text, testing::HasSubstr(folder + line));
    EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), 7);
  }
  EXPECT_TRUE(loaded.empty());
}

TEST_F(AssetStoreTest, CopiesKeepTheirClassAndShareAssets) {
  auto sun = store.Declare<GlowingTint>("sun", [](GlowingTint& tint) { tint.uses = 4; });
  sun->opposite = sun;
  store.Link();
  auto copy = store.Clone<Tint>(*sun);
  auto glowing = std::dynamic_pointer_cast<GlowingTint>(copy);
  ASSERT_TRUE(glowing);
  EXPECT_EQ(glowing->uses, 4);
  EXPECT_EQ(glowing->opposite, sun);
  EXPECT_EQ(store.All<Tint>().size(), 1u);

  // Nothing can refer to a copy, and data must not say that it does.
  Palette palette;
  palette.tints = {copy};
  EXPECT_THROW(ToValue(palette), FormatError);
}

TEST_F(AssetStoreTest, OnlyWhatStartsEmptyAppearsOnFirstUse) {
  EXPECT_THROW(store.Get<Palette>(), MissingKeyError) << "nobody has filled it";
  auto channel = store.Get<Channel>();
  EXPECT_EQ(channel, store.Get<Channel>());
  EXPECT_EQ(channel->Reference(), "Channel/Channel");
  store.Link();
  store.Declare<Tint>("late");
  EXPECT_THAT(loaded, ElementsAre("late"));
  EXPECT_THROW(store.Declare<Tint>("late"), ArgumentError);
}
