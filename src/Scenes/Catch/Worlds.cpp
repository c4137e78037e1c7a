#include "Scenes/Catch/Worlds.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Scene/Template.h"
#include "Scenes/Catch/Isles.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Color;
using Engine::Vector2;

constexpr Color Sand{0.94f, 0.84f, 0.62f}, Earth{0.86f, 0.72f, 0.5f}, Ice{0.86f, 0.94f, 1},
    Ash{0.44f, 0.36f, 0.38f};
constexpr Plant shoreTrees[] = {{"tree-palm", 1.2f, 1.5f, 0.3f},
                                {"rock", 0.9f, 1.1f, 0.35f},
                                {"tree-palm", 1, 1.3f, 0.3f},
                                {"cactus", 0.9f, 0.9f, 0.3f},
                                {"bush", 0.85f, 1.2f, 0.35f}};
constexpr Plant shoreSmall[] = {
    {"grass", 0.8f, 0, 0}, {"starfish", 0.7f, 0, 0}, {"rock", 0.25f, 0.3f, 0}, {"grass", 0.6f, 0, 0}};
constexpr Plant heightsTrees[] = {{"rock-tall", 1.15f, 1.3f, 0.4f},
                                  {"tree-fir", 1.2f, 1.6f, 0.35f},
                                  {"rock-tall", 0.9f, 1.1f, 0.35f},
                                  {"rock", 1.1f, 1.3f, 0.4f}};
constexpr Plant heightsSmall[] = {
    {"grass", 0.7f, 0, 0}, {"rock", 0.3f, 0.35f, 0}, {"mushroom", 0.4f, 0.4f, 0}, {"grass", 0.9f, 0, 0}};
constexpr Plant woodsTrees[] = {{"tree-fir", 1.35f, 1.8f, 0.35f},
                                {"tree-round", 1.3f, 1.9f, 0.35f},
                                {"tree-fir", 1.1f, 1.5f, 0.3f},
                                {"stump", 0.9f, 1.1f, 0.35f},
                                {"bush", 0.95f, 1.4f, 0.35f}};
constexpr Plant snowTrees[] = {{"snow-fir", 1.3f, 1.7f, 0.35f},
                               {"snow-fir", 1, 1.4f, 0.3f},
                               {"snow-bush", 0.9f, 1.3f, 0.35f},
                               {"snow-rock", 0.9f, 1.1f, 0.35f}};
constexpr Plant snowSmall[] = {
    {"snow-grass", 0.8f, 0, 0}, {"snow-grass", 1, 0, 0}, {"snow-rock", 0.25f, 0.3f, 0}};
constexpr Plant iceTrees[] = {
    {"ice-tall", 1.1f, 1.2f, 0.35f}, {"snow-fir", 1.1f, 1.5f, 0.3f}, {"ice-tall", 0.8f, 0.9f, 0.3f}};
constexpr Plant emberTrees[] = {{"ember-fir", 1.2f, 1.5f, 0.35f},
                                {"ember-rock", 1, 1.2f, 0.4f},
                                {"vent", 0.8f, 1.2f, 0.45f},
                                {"ember-rock", 0.7f, 0.9f, 0.3f}};
constexpr Plant emberSmall[] = {{"ember-grass", 0.8f, 0, 0}, {"ember-rock", 0.25f, 0.3f, 0}};
constexpr Plant grottoTrees[] = {{"dream-tree", 1.2f, 1.8f, 0.35f},
                                 {"dream-rock", 1, 1.2f, 0.35f},
                                 {"glowcaps", 0.8f, 1.1f, 0.35f},
                                 {"dream-tree", 0.95f, 1.5f, 0.3f}};
constexpr Plant grottoSmall[] = {
    {"dream-grass", 0.9f, 0, 0}, {"glowcaps", 0.35f, 0.4f, 0}, {"dream-grass", 0.7f, 0, 0}};

// The ship stands in the middle of the first island of each world.
std::vector<Isle> Meadow() {
  const Isle meadow{
      .area = "landing",
      .shape = {{0, 0}, {14, 11}, 0.6f},
      .seed = 7,
      .flora = {{0.55f, 0.82f, 0.47f}, Sand, trees, small, 150, 60, 420},
      .paths = {{{0, -0.4f}, {-2.5f, -1.6f}, {-5.5f, -2.4f}, {-8.5f, -1.2f}, {-12.4f, 0}},
                {{0, -0.4f}, {2.6f, -1.8f}, {6, -2}, {9, -0.4f}, {14.2f, 0}},
                {{0, -0.4f}, {-0.4f, -3.5f}, {0.6f, -6.5f}, {2.4f, -7.8f}},
                {{3.4f, 1.6f}, {3.6f, 5}, {0, 7.6f}, {0, 10.4f}}},
      .sites = {{{-4.8f, 1.5f}, {"place-sawmill", "Generator/sawmill", {-2.3f, -0.1f}}, "sawmill"},
                {{7.2f, -5.4f}, {"place-burrow", "Raid/burrow"}, "burrow"},
                {{7.4f, 1.6f},
                 {"place-present", "InWorldRewardedAd/present", {2.1f, 0}, Feature::InWorldRewardedAds},
                 "present"},
                {{2.8f, 1}, {"place-picnic", "InWorldQuestNode/picnic", {0.3f, -1.3f}}, "hero-yellow"}},
      .dwellers = {{"slime", {-7, -2.4f}, 2.4f, 5, 8},
                   {"bee", {7.6f, -1.6f}, 2.4f, 4, 10},
                   {"bird", {0.4f, -7}, 2, 3, 12},
                   {"ghost", {-8.8f, 6}, 1.5f, 2, 20},
                   {"logs", {5, 4.2f}, 1.6f, 2, 15},
                   {"logs", {-4, -5.6f}, 1.2f, 1, 15},
                   {"scrap", {9, 3.4f}, 1, 1, 40},
                   {"drip", {3.4f, -4.6f}, 2, 4, 10, "rain"}},
      .lookouts = {{{3, -8.2f}, {3, -15.4f}}}};
  const Isle woods{.area = "woods",
                   .shape = {{0, 22}, {11, 7.5f}, 2.1f},
                   .seed = 11,
                   .flora = {{0.4f, 0.7f, 0.5f}, Sand, woodsTrees, small, 110, 60, 170},
                   .paths = {{{0, 15.2f}, {0.2f, 17.4f}, {-1.6f, 18.6f}, {-3.4f, 19.5f}},
                             {{0.1f, 17}, {1.8f, 18.4f}, {3.6f, 19.1f}},
                             {{0.1f, 17.4f}, {0, 21}, {0.4f, 26.6f}}},
                   .sites = {{{-3.4f, 21.2f}, {"place-machine", "Machine/gardens"}, "machine"},
                             {{3.6f, 20.8f}, {"place-workshop", "ResourceConverter/workshop"}, "workshop"},
                             {{6.4f, 25.2f}, {"place-king", "MiniBossNode/king"}, "king"}},
                   .dwellers = {{"ghost", {-5.5f, 25.6f}, 3, 5, 15},  // away from the machines
                                {"bird", {6, 23}, 2, 3, 12},
                                {"logs", {-6.5f, 20}, 1.5f, 3, 12},
                                {"scrap", {6.6f, 19.6f}, 1.2f, 2, 30}},
                   .speakers = {{{0.4f, 27.6f}, "flower", "gardener", 1.7f}},
                   // Whoever aims well need not step into the thorns.
                   .finds = {{"lost lantern", {-7.7f, 23.4f}},
                             {"thorns", {-7.4f, 21.9f}},
                             {"thorns", {-6.5f, 22.4f}},
                             {"thorns", {-6.1f, 23.4f}},
                             {"thorns", {-6.6f, 24.4f}}},
                   .crossing = Crossing{0, 90, {"place-woods-bridge", "Bridge/woods"}, "chat-bridge"}};
  const Isle shore{.area = "shore",
                   .shape = {{29.4f, 0}, {9.5f, 8}, 4},
                   .seed = 13,
                   .flora = {{0.94f, 0.85f, 0.62f}, Earth, shoreTrees, shoreSmall, 80, 24, 120},
                   .paths = {{{20.6f, 0}, {23.5f, 0.3f}, {26, -0.8f}, {28.5f, 0.2f}},
                             {{26, -0.8f}, {29, -2.6f}, {32.5f, -2.6f}}},
                   .sites = {{{28.5f, 2.1f}, {"place-mint", "Generator/mint"}, "mint"}},
                   .dwellers = {{"crab", {32.6f, -3}, 2.2f, 5, 9},
                                {"crab", {24.6f, -4}, 1.4f, 2, 12},
                                {"prickle", {33, 2.6f}, 2, 3, 14},
                                {"boulder", {27, -5.4f}, 1.2f, 2, 18}},
                   .speakers = {{{24, 3.2f}, "hero-red", "coral"}},
                   .landmarks = {{{25.8f, 3.7f}, {"sandcastle", 1.1f, 2, 0.7f}}},
                   .crossing = Crossing{0, 0, {"place-shore-bridge", "Bridge/shore"}, "chat-shore"}};
  const Isle heights{
      .area = "heights",
      .shape = {{-28.4f, 0}, {10, 8.5f}, 1.3f},
      .seed = 17,
      .flora = {{0.62f, 0.74f, 0.55f}, Sand, heightsTrees, heightsSmall, 90, 30, 120},
      .paths = {{{-18.8f, 0}, {-22, 0.4f}, {-24.5f, -0.8f}, {-26.8f, 0.6f}},
                {{-24.5f, -0.8f}, {-28, -2.4f}, {-31.6f, -2.6f}}},
      .sites = {{{-26.8f, 2.5f}, {"place-quarry", "Generator/quarry"}, "quarry"}},
      .dwellers = {{"turtle", {-32, -2.8f}, 2, 3, 24},
                   {"puff", {-32, 3}, 2.2f, 4, 12},
                   {"boulder", {-24, -5}, 1.3f, 3, 14},
                   {"scrap", {-30, 5.6f}, 1, 2, 30}},
      .speakers = {{{-21.6f, 3.4f}, "wizard", "gneiss"}},
      .landmarks = {{{-23.4f, 3.6f}, {"cairn", 1.2f, 1.3f, 0.45f}},
                    {{-29.6f, 1.6f}, {"cairn", 0.9f, 1, 0.35f}},
                    {{-28.2f, -4.8f}, {"cairn", 1, 1.1f, 0.35f}}},
      .crossing = Crossing{0, 180, {"place-heights-bridge", "Bridge/heights"}, "chat-heights"}};
  return {meadow, woods, shore, heights};
}

std::vector<Isle> Frostfell() {
  const Isle camp{
      .area = "camp",
      .shape = {{0, 0}, {13.5f, 10.5f}, 3.2f},
      .seed = 19,
      .flora = {{0.9f, 0.95f, 1}, {0.8f, 0.86f, 0.94f}, snowTrees, snowSmall, 130, 50, 200, Ice},
      .paths = {{{0, -0.4f}, {-3, -1.8f}, {-7, -1.6f}, {-12.4f, 0}},
                {{0, -0.4f}, {3, -1.6f}, {8, -1.2f}, {13, 0}},
                {{0, -0.4f}, {0.4f, -3.5f}, {-0.6f, -6}},
                {{3.4f, 1.6f}, {3.6f, 5}, {0, 7.4f}, {0, 10}}},
      .sites = {{{-5, 1.7f}, {"frost-icehouse", "Generator/icehouse"}, "igloo"},
                {{-2.4f, -5.4f}, {"frost-cocoa", "InWorldQuestNode/cocoa", {0, -1.1f}}, "hero-frost"}},
      .dwellers = {{"penguin", {7, -3}, 2.4f, 6, 8},
                   {"snowman", {-6.6f, -3.8f}, 2.2f, 4, 11},
                   {"penguin", {0, -6.6f}, 1.8f, 3, 10},
                   {"crystals", {6.4f, 3.6f}, 1.4f, 2, 15},
                   {"logs", {-7.4f, 4.6f}, 1.4f, 2, 15},
                   {"flake", {3, -6.8f}, 2.4f, 5, 10, "snowstorm"}},
      .speakers = {{{4.8f, -4.6f}, "penguin", "waddle"}},
      .landmarks = {{{-4.4f, -4.4f}, {"tent", 1.1f, 2.2f, 0.75f}},
                    {{-3.6f, -5.5f}, {"fire", 0.8f, 0, 0.4f}}}};
  const Isle lake{
      .area = "lake",
      .shape = {{0, 21.8f}, {10.5f, 7.5f}, 0.4f},
      .seed = 23,
      .flora = {{0.72f, 0.88f, 0.97f}, {0.9f, 0.96f, 1}, iceTrees, snowSmall, 80, 22, 60, Ice},
      .paths = {{{0, 15}, {0.2f, 17.4f}, {2, 18.4f}, {3.6f, 19}}, {{0.2f, 17.4f}, {-2, 20}, {-4.6f, 21.4f}}},
      .sites = {{{3.6f, 20.7f}, {"frost-machine", "Machine/maze"}, "machine"}},
      .dwellers = {{"moth", {-4.6f, 22.4f}, 2.6f, 5, 10},
                   {"penguin", {0, 25}, 1.8f, 3, 10},
                   {"crystals", {6.4f, 23.8f}, 1.3f, 3, 12}},
      .speakers = {{{-2.4f, 17.2f}, "hero-candy", "axel"}},
      .landmarks = {{{-1.6f, 22.6f}, {"ice-hole", 1, 0, 0.7f}}, {{4.6f, 25.4f}, {"ice-hole", 0.9f, 0, 0.6f}}},
      .finds = {{"lost runner", {5.8f, 25.9f}}},
      .crossing = Crossing{0, 90, {"frost-lake-bridge", "Bridge/lake"}, "chat-lake"}};
  const Isle embers{
      .area = "embers",
      .shape = {{28.6f, 0}, {9.5f, 8}, 2.2f},
      .seed = 29,
      .flora = {{0.56f, 0.42f, 0.42f}, {0.74f, 0.6f, 0.54f}, emberTrees, emberSmall, 80, 24, 110, Ash},
      .paths = {{{19.6f, 0}, {23, 0.3f}, {25.6f, -0.8f}, {28, 0.4f}},
                {{25.6f, -0.8f}, {28.6f, -2.4f}, {32, -2.4f}}},
      .sites = {{{28, 2.3f}, {"frost-forge", "ResourceConverter/forge"}, "forge"}},
      .dwellers = {{"ember", {32, -2.8f}, 2.4f, 6, 9},
                   {"scrap", {32.6f, 3}, 1.3f, 3, 20},
                   {"boulder", {25.4f, -4.8f}, 1.3f, 2, 15}},
      .speakers = {{{23.6f, 3}, "robot", "clinker"}},
      .landmarks = {{{30.6f, 0.6f}, {"vent", 1.5f, 2.1f, 0.8f}},
                    {{23.4f, -3.4f}, {"vent", 1.2f, 1.7f, 0.6f}}},
      .crossing = Crossing{0, 0, {"frost-embers-bridge", "Bridge/embers"}, "chat-embers"}};
  const Isle grotto{.area = "grotto",
                    .shape = {{-28, 0}, {10, 8}, 5},
                    .seed = 31,
                    .flora = {{0.63f, 0.56f, 0.85f},
                              {0.8f, 0.74f, 0.95f},
                              grottoTrees,
                              grottoSmall,
                              80,
                              26,
                              110,
                              {0.84f, 0.78f, 0.97f}},
                    .paths = {{{-18.8f, 0}, {-22, 0.4f}, {-26, -0.6f}, {-31, 0.4f}}},
                    .dwellers = {{"crystal", {-31, 3.2f}, 2.2f, 4, 14},
                                 {"yeti", {-32, -3}, 1.6f, 2, 45},
                                 {"crystals", {-25, -4.4f}, 1.4f, 4, 10}},
                    .speakers = {{{-22, 3.4f}, "lumi", "lumen"}},
                    .landmarks = {{{-24.2f, 2.6f}, {"glowcaps", 1.6f, 2, 0.6f}},
                                  {{-29, -3.2f}, {"glowcaps", 1.3f, 1.7f, 0.5f}}},
                    .crossing = Crossing{0, 180, {"frost-grotto-bridge", "Bridge/grotto"}, "chat-grotto"}};
  return {camp, lake, embers, grotto};
}

}  // namespace

void DeclareCatchWorlds(Engine::AssetStore& assets) {
  const auto declare = [&](const char* name, std::vector<Isle> (*describe)(), const char* ship) {
    assets.Declare<Engine::Template>(name, [=](Engine::Template& world) {
      world.builder = [=](Engine::SceneObject& object) { LayOutWorld(object, describe(), ship); };
    });
  };
  declare("Catch meadow", Meadow, "place-ship");
  declare("Catch frostfell", Frostfell, "frost-ship");
}

}  // namespace Kelbo::Scenes
