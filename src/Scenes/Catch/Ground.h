#pragma once

#include <span>
#include <string>
#include <vector>

#include "Engine/Math/Color.h"
#include "Engine/Math/Random.h"
#include "Engine/Math/Vector3.h"

namespace Engine {
class SceneObject;
class SpriteRenderer;
}  // namespace Engine

namespace Kelbo {
class CatchArea;
class ObjectSpawner;
}  // namespace Kelbo

// Of which the catch worlds, and the arenas below them, are laid out.
namespace Kelbo::Scenes {

using Outline = std::vector<Engine::Vector2>;

// A coast with bays, the same each time.
struct Island {
  Engine::Vector2 middle, size;
  float phase;

  Engine::Vector2 At(float degrees, float share = 1) const;
  Outline Coast(float share) const;
  // 0 in the middle, 1 at the coast.
  float ShareOf(const Engine::Vector2& point) const;
};

// One colour within a line that the middle can see.
void AddPatch(Engine::SceneObject& world, const Engine::Vector2& middle, Outline outline,
              const Engine::Color& color, int order);
void AddIsland(Engine::SceneObject& world, const Island& island, const Engine::Color& grass,
               const Engine::Color& beach = {0.96f, 0.87f, 0.66f});
void AddPath(Engine::SceneObject& world, const Outline& way, const Engine::Color& color);
void AddWall(Engine::SceneObject& parent, const Engine::Vector2& from, const Engine::Vector2& to);
// Around the island, but for the straits that bridges may cross.
void AddCoastWalls(Engine::SceneObject& world, const Island& island,
                   const std::vector<float>& gapDegrees = {});

// ---- What grows there

struct Plant {
  const char* sprite;
  float scale, shadow;
  float trunk;  // 0: one walks through
};
inline constexpr Plant trees[] = {{"tree-round", 1.25f, 1.9f, 0.35f}, {"tree-fir", 1.3f, 1.7f, 0.35f},
                                  {"tree-round", 1.05f, 1.6f, 0.3f},  {"bush", 0.95f, 1.4f, 0.35f},
                                  {"rock", 0.9f, 1.1f, 0.35f},        {"rock-tall", 0.8f, 1, 0.3f}};
inline constexpr Plant small[] = {
    {"flower", 0.62f, 0, 0},      {"grass", 1, 0, 0},    {"grass", 0.8f, 0, 0},
    {"mushroom", 0.45f, 0.4f, 0}, {"grass", 0.9f, 0, 0}, {"flower", 0.5f, 0, 0},
    {"grass", 1.1f, 0, 0},        {"grass", 0.7f, 0, 0}, {"grass", 0.95f, 0, 0}};

Engine::SpriteRenderer& AddPlant(Engine::SceneObject& world, const Plant& plant, const Engine::Vector2& place,
                                 bool isMirrored);

// Keeps apart what must not stand in each other.
class Garden {
 public:
  Garden(Engine::SceneObject& world, const Island& island, uint64_t seed)
      : _world(world), _island(island), _random(seed) {}

  void KeepFree(const Engine::Vector2& place, float radius) { _taken.push_back({place, radius}); }
  void KeepFree(const Outline& way);

  void Plant(std::span<const Scenes::Plant> plants, int count, float innerShare, float outerShare,
             float room);

 private:
  struct Spot {
    Engine::Vector2 place;
    float radius;
  };
  bool IsFree(const Engine::Vector2& place, float room) const;

  Engine::SceneObject& _world;
  const Island& _island;
  Engine::Random _random;
  std::vector<Spot> _taken;
};

// ---- Who lives there

// For what happens when the player comes here.
Engine::SceneObject& AddZone(Engine::SceneObject& world, const std::string& name,
                             const Engine::Vector2& place, float radius);
// `made` is a template, as "slime".
ObjectSpawner& AddSpawner(Engine::SceneObject& area, const char* made, const Engine::Vector2& place,
                          float radius, int count, float interval);
CatchArea& AddArea(Engine::SceneObject& world, const char* data);
// So that creatures and heroes find their way.
void AddNavigation(Engine::SceneObject& world, const Engine::Vector2& middle, const Engine::Vector2& size);

}  // namespace Kelbo::Scenes
