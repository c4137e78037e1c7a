#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Behaviours/EntitySettings.h"
#include "Database/GameDataLoader.h"
#include "Runtime/GameLibrary.h"
#include "Storage/GameData.h"
#include "Storage/UserData.h"
#include "tools/SampleGames/PixelArt.h"

namespace Kelbo {

// What stands under one character of a map: a block, and how high its top is.
struct Ground {
  const char* block;
  int height = 0;
  const char* below = "Soil";
};
using GroundLegend = std::map<char, Ground>;

// What stands on it.
struct Placed {
  std::string entity;
  float yaw = 0;
  float size = 1;
  // Turned and sized by chance, as things that grow are.
  bool isWild = false;
  Engine::Vector3 offset;
};
using PlacedLegend = std::map<char, Placed>;

// A part of a model: a shape of the workshop ("Ball") in a colour ("red").
struct ModelPart {
  const char* shape;
  const char* color;
  Engine::Vector3 at, size, turn;
};

// A kit's contents are stored as those of a game.
struct PackedKit {
  KitData data;
  PackedGame contents;
};

class GameMaker;

// One world of a game. Maps are drawn as the player sees the world: a line is a row
// of cells from left to right, the first one the farthest; or, from the side, the
// highest.
class WorldMaker {
 public:
  WorldMaker(GameMaker& game, WorldData& world, LevelData& level)
      : _game(game), _world(world), _level(level) {}

  WorldMaker& Terrain(const GroundLegend& legend, const std::string& map);
  // Of a top-down level, by the types of its theme.
  WorldMaker& Tiles(const std::map<char, int>& types, const std::string& map);
  // On what was drawn before.
  WorldMaker& Things(const PlacedLegend& legend, const std::string& map);
  // A cut through the world: blocks run from `back` to `front` of the middle row, and
  // things stand in it. Levels of tiles have only that one.
  WorldMaker& Side(const std::map<char, const char*>& blocks, const PlacedLegend& things,
                   const std::string& map, int front = 2, int back = 2);

  // Of a level of buildings: a map for each storey, the lowest first, as large as the
  // level; the seed decides how they look. Things stand on top, on a map with two cells
  // for each block and axis.
  WorldMaker& Town(int seed, const std::map<char, int>& blocks, const std::vector<std::string>& storeys);
  WorldMaker& ThingsInTown(const PlacedLegend& legend, const std::string& map);

  // Played beside its ambience.
  WorldMaker& Music(const char* name);
  // Levels are the worlds of row 0.
  void KeepFromLevels() { _world.position.y = -1; }

  void Fill(Engine::Vector3Int from, Engine::Vector3Int to, std::string_view block);
  void Place(const Placed& thing, Engine::Vector3 position);

 private:
  int TopAt(int x, int z) const;
  // Of what stands on a cell; blocks begin at a corner, tiles around a point.
  Engine::Vector3 MiddleOf(int x, int y, int z) const;
  template <class T>
  T& Level() const {
    return dynamic_cast<T&>(_level);
  }
  bool HasBlocks() const { return dynamic_cast<VoxelLevelData*>(&_level); }

  GameMaker& _game;
  WorldData& _world;
  LevelData& _level;
  std::map<std::pair<int, int>, int> _tops;
};

// Puts a game together in the form in which games are stored. Things are found by
// their names, from which their GUIDs come: nothing changes as long as these stay.
class GameMaker {
 public:
  using Settings = EntitySettings::Settings;

  GameMaker(std::string guid, std::string title, std::string teaser);

  // Of an entity, a world or anything else with a name.
  std::string Guid(const std::string& name) const;
  // As a list of entities is stored.
  std::string List(const std::vector<std::string>& names) const;

  // In a kit: what the game in which it is used has made from the prototype.
  void Mean(const std::string& prototype);
  // Makes an entity out of a prototype. Elements of the screen are there at once.
  void Add(const std::string& name, std::string_view prototype, const Settings& settings = {});
  void Change(const std::string& entity, const Settings& settings) {
    EntitySettings::Apply(settings, Find(entity));
  }
  // The entity that holds a world's settings.
  EntityData& SettingsOf(const WorldData& world);
  // Named after their models; maybe everyone can walk through them.
  void AddScenery(const std::vector<std::string>& models, bool isGhost = false);
  // Gives the entity a rule; `RuleText` says how they are written. One of a world's entity
  // ("Hills world") runs only there: makers put other worlds beside it.
  void AddRule(const std::string& entity, const std::string& name, const std::string& page);
  // Looks for entities: a picture, which shows its first move, or a model.
  Settings Paint(const std::string& name, const std::vector<std::string>& drawings,
                 const std::vector<PixelMove>& moves);
  Settings Build(const std::string& name, const std::vector<ModelPart>& parts);

  // ---- What many games have
  // Each one gives 10 points.
  void AddTreasure(const std::string& name, std::string_view model);
  // Touching it is a goal.
  void AddTarget(const std::string& name, std::string_view model);
  // Slimes that run after the "Hero" when they see it.
  void AddHunters(float sight, float speed);
  // Whoever falls below the height begins again where he came into the world, for a heart.
  void AddRescue(float height, const std::string& sound = "Splash");
  // The same, but at the flag that was touched last. Each gives a heart back.
  void AddFlags(float height);
  // Whoever lands on it is not hurt; from the side it bites.
  void MakeSquashable(const std::string& entity);
  // Whoever it hurts is rid of it.
  void MakeStingOnce(const std::string& entity);
  // It throws the "Hero" up, with a sound.
  void MakeSpringy(const std::string& entity, const std::string& sound);
  // Shows on the screen how many of an entity are there.
  void AddCount(const std::string& name, const std::string& entity);
  // Cameras that follow the "Hero".
  Settings SideView() const;
  Settings TopView() const;
  // What games need around their "Hero": a joystick, a health bar, a red flash where
  // it hurts, and maybe a jump button.
  void AddControls(bool canJump);
  // The first one is where the game starts. The settings are of its world and its camera.
  // The level's kind decides what can be drawn in its maps.
  WorldMaker AddWorld(const std::string& name, const Settings& world, const Settings& camera,
                      std::string_view kindOfLevel = "Voxel");
  // From the first of these portals in one world to that in the other, and back.
  void Link(const std::string& portal, const std::string& entryWorld, const std::string& exitWorld);

  // Of its card, as "#RRGGBB".
  void SetColor(const std::string& color) { _game->color = color; }
  // Names with the points that they ask for.
  void AddQuests(const std::vector<std::pair<std::string, int>>& quests);

  int BlockType(std::string_view name) const;
  // The maker is of no use afterwards.
  PackedGame Finish();
  // The game's title and teaser are those of the kit.
  PackedKit FinishKit(const std::string& entity, const std::string& category);

 private:
  EntityData& Find(const std::string& entity);

  std::shared_ptr<GameData> _game = std::make_shared<GameData>();
  std::shared_ptr<GameDataStore> _content = std::make_shared<GameDataStore>();
  PackedGame _packed;
  std::map<std::string, std::string> _known;  // GUIDs that do not come from names
};

}  // namespace Kelbo
