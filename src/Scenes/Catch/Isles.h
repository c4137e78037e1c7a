#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "Scenes/Catch/Buildings.h"
#include "Scenes/Catch/Ground.h"

// A catch world is described as a few islands, which bridges join.
namespace Kelbo::Scenes {

// What grows: trees along the coast and inland, and what is walked through.
struct Flora {
  Engine::Color grass, path;
  std::span<const Plant> trees, small;
  int coastTrees, inlandTrees, smallOnes;  // so many places are tried
  Engine::Color beach{0.96f, 0.87f, 0.66f};
};

struct Site {
  Engine::Vector2 place;
  BuildingPlace building;
  const char* picture;
};

// Gives the island its character.
struct Landmark {
  Engine::Vector2 place;
  Plant look;
};

// One thing that lies there, as "thorns": what is gone comes back with the next visit.
struct Find {
  const char* made;
  Engine::Vector2 place;
};

// A spyglass, and what one sees out there.
struct Lookout {
  Engine::Vector2 place, shown;
};

// Keeps so many of a template alive around a place, each for so many seconds away.
struct Dweller {
  const char* made;
  Engine::Vector2 place;
  float radius;
  int count;
  float interval;
  const char* weather = nullptr;  // only then
};

// Stands there and has something to tell.
struct Speaker {
  Engine::Vector2 place;
  const char* picture;
  const char* dialogue;
  float scale = 1;
};

// The bridge by which one comes from an earlier island. Islands lie straight to the
// north, east, south or west of each other: 90, 0, 270 or 180 degrees.
struct Crossing {
  size_t from;
  float degrees;
  BuildingPlace bridge;
  const char* chat;  // what the player says on seeing it
};

struct Isle {
  const char* area;
  Island shape;
  uint64_t seed;
  Flora flora;
  std::vector<Outline> paths;
  std::vector<Site> sites;
  std::vector<Dweller> dwellers;
  std::vector<Speaker> speakers;
  std::vector<Landmark> landmarks;
  std::vector<Find> finds;
  std::vector<Lookout> lookouts;
  std::optional<Crossing> crossing;  // none: it is open from the start
};

// With the ship and the player on the first island.
void LayOutWorld(Engine::SceneObject& world, const std::vector<Isle>& isles, const std::string& shipPlace);

}  // namespace Kelbo::Scenes
