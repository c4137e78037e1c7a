#include "Editor/FirstWorlds.h"

#include <cmath>

#include "Behaviours/EntitySettings.h"
#include "Builders/Edifice/EdificeLevel.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Builders/Voxel/PieceSet.h"
#include "Engine/Assets/AssetStore.h"
#include "Runtime/Entity.h"
#include "Runtime/LevelBase.h"
#include "Runtime/WorldTemplate.h"
#include "Tables/MaterialData.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

// What the worlds of blocks are built of, by names and by their places in that list.
constexpr const char* Blocks[] = {"Empty", "Grass", "Soil", "Stone", "Sand", "Water"};
enum Block { Grass = 1, Soil, Stone, Sand, Water };

// The highest block of a column, and what it is; players start on the ground at 0.
struct Ground {
  int height;
  Block block;
};

// Flat where one begins, with a hill and a pond to try things on.
Ground Meadow(int x, int z) {
  const float hill = std::hypot(float(x) - 7, float(z) - 8), pond = std::hypot(float(x) + 7, float(z) - 5);
  if (hill < 5) return {int((5.5f - hill) * 0.7f) - 1, hill < 1.5f ? Stone : Grass};
  if (pond < 3.5f) return {-1, Water};
  return {-1, pond < 4.7f ? Sand : Grass};
}

Ground Island(int x, int z) {
  const float way = std::hypot(float(x), float(z)) + std::sin(float(x) * 0.7f) + std::cos(float(z) * 0.6f);
  if (way > 10) return {-1, Water};
  return {-1, way > 7.5f ? Sand : Grass};
}

Ground Plain(int, int) { return {-1, Grass}; }

// The others are drawn: a line is a row of cells, the first one the farthest or, from the
// side, the highest. Letters are things; slimes live where they don't see who comes out of a portal.
using Map = std::vector<std::string_view>;

// Flat, with all that is higher in the air: one gets along it without a jump, too.
const Map Road = {"#......................................#",  //
                  "#......................................#",  //
                  "#...........c.c..............c.c.......#",  //
                  "#..........=====.......c....=====......#",  //
                  "#.....c...............c.c..............#",  //
                  "#........p......c......S..p.......c....#",  //
                  "########################################",  //
                  "########################################"};

const Map Maze = {"#####################",  //
                  "#c......#...#.....cl#",  //
                  "#.####..#.#.#..######",  //
                  "#.#.....#.#.#.....#.#",  //
                  "#.#..####.#.####..#.#",  //
                  "#...................#",  //
                  "###.###..###..###.###",  //
                  "#...#.....c.....#...#",  //
                  "#.#.#..#.....#..#.#.#",  //
                  "#.#....#.....#....#.#",  //
                  "#.#.#..#.....#..#.#.#",  //
                  "#...#...........#...#",  //
                  "###.###..###..###.###",  //
                  "#...................#",  //
                  "#.#..####.#.####..#.#",  //
                  "#.#.....#.#.#.....#.#",  //
                  "#.####..#.#.#..####.#",  //
                  "#c......#...#......c#",  //
                  "#####################"};

// Numbers are houses of so many storeys; a block is four steps wide. None stands before a place
// where portals open, which is two steps from the middle of each edge.
const Map Town = {".......l",  //
                  ".11..12.",  //
                  ".2....1.",  //
                  "......c.",  //
                  "........",  //
                  ".c......",  //
                  "........",  //
                  "...c...."};

constexpr std::pair<char, const char*> Things[] = {
    {'c', "Coin"}, {'S', "Spikes"}, {'l', "Slime"}, {'p', "Platform"}};

class FirstWorld {
 public:
  FirstWorld(Engine::AssetStore& assets, const char* name, const char* description)
      : _assets(assets), _made(assets.Declare<WorldTemplate>(name)) {
    _made->title = name;
    _made->description = description;
    _made->worldPrototype = assets.Get<Entity>("World");
    _made->cameraPrototype = assets.Get<Entity>("Camera");
    assets.Get<WorldTemplateCollection>()->templates.push_back(_made);
  }

  // Cells from the middle to the edge.
  void MakeOfBlocks(int reach, Ground (*groundAt)(int x, int z), const char* horizon = "horizon/none") {
    VoxelLevelData level;
    SetSurroundings(level, horizon, -0.3f);
    const auto put = [&](int x, int y, int z, Block block) {
      level.voxels.voxels.push_back({Engine::Vector3Int(x, y, z), block});
    };
    for (int x = -reach; x < reach; ++x)
      for (int z = -reach; z < reach; ++z) {
        const Ground ground = groundAt(x, z);
        for (int y = -2; y < ground.height; ++y) put(x, y, z, ground.block == Water ? Sand : Soil);
        put(x, ground.height, z, ground.block);
      }
    auto& made = AddLevel("Voxel", level);
    for (const char* block : Blocks)
      made.blocks.push_back(_assets.Get<VoxelLevelEditor::PieceSet>(block)->guid);
  }

  void MakeSeenFromSide(const Map& map) {
    constexpr int ground = 2;  // rows
    SideScrollingLevelData level;
    ForEachCell(map, [&](char c, int x, int row) {
      const int y = row - ground;
      if (c == '#')
        level.tiles.tiles.push_back({Engine::Vector2Int(x, y), TypeOf(y == -1 ? "Grass" : "Soil")});
      if (c == '=') level.tiles.tiles.push_back({Engine::Vector2Int(x, y), TypeOf("Wood")});
      Place(c, {float(x), float(y), 0});
    });
    AddLevel("SideScrolling", level);
    SetView(
        {{"CameraConfig.type", "SideScrolling"}, {"CameraFollow.offset", EntitySettings::Vector(2, 1.5f)}});
  }

  void MakeOfTiles(const Map& map) {
    constexpr int floor = 1, hedge = 3;
    TopDownLevelData level;
    SetSurroundings(level, "horizon/water", -1);
    level.theme = "meadow";
    const int middle = int(map.size()) / 2;
    ForEachCell(map, [&](char c, int x, int row) {
      level.tiles.tiles.push_back({Engine::Vector2Int(x, row - middle), c == '#' ? hedge : floor});
      Place(c, {float(x), 0, float(row - middle)});
    });
    AddLevel("TopDown", level);
    SetView({{"CameraConfig.type", "TopDown"}, {"CameraConfig.pitch", -8}});
  }

  void MakeOfBuildings(const Map& map) {
    constexpr int cottage = 1;
    constexpr float size = EdificeLevel::blockSize;
    EdificeLevelData level;
    SetSurroundings(level, "horizon/water", -1);
    level.size = Engine::Vector2Int(int(map[0].size()), int(map.size()));
    ForEachCell(map, [&](char c, int x, int z) {
      x += level.size.x / 2;  // the ground begins at 0
      for (int y = 0; y < c - '0' && c <= '9'; ++y)
        level.blocks.voxels.push_back({Engine::Vector3Int(x, y, z), cottage});
      Place(c, Vector3(float(x) + 0.5f, 0, float(z) + 0.5f) * size);
    });
    AddLevel("Edifice", level);
    SetView({{"CameraConfig.pitch", 10}, {"CameraConfig.distance", 12}});
  }

 private:
  template <class Level>
  void SetSurroundings(Level& level, const char* horizon, float height) {
    level.wallsEnabled = true;
    level.horizon.guid = _assets.Get<MaterialData>(horizon)->guid;
    level.horizon.height = height;
  }

  // Calls with the column, 0 in the middle, and the row from below.
  template <class Call>
  static void ForEachCell(const Map& map, Call call) {
    for (int row = 0; row < int(map.size()); ++row) {
      const std::string_view line = map[map.size() - 1 - size_t(row)];
      for (int x = 0; x < int(line.size()); ++x) call(line[size_t(x)], x - int(line.size()) / 2, row);
    }
  }

  int TypeOf(std::string_view block) const {
    const auto& sets = _assets.Get<VoxelLevelEditor::PieceSetCollection>()->defaultPieceSets;
    return int(std::ranges::find(sets, block, [](const auto& set) { return set->name; }) - sets.begin());
  }

  void Place(char letter, Vector3 place) {
    for (const auto& [c, prototype] : Things) {
      if (c != letter) continue;
      InstanceData& thing = _made->things.emplace_back();
      thing.name = prototype;
      thing.entityGuid = _assets.Get<Entity>(prototype)->guid;
      thing.position = place;
      thing.scale = Vector3::One;
      thing.isVisible = true;
    }
  }

  LevelTemplate& AddLevel(const char* kind, LevelData& level) {
    const auto made = _assets.Declare<LevelTemplate>(_made->title);
    made->type = _assets.Get<LevelType>(kind);
    level.typeGuid = made->type->guid;
    made->level = level.ToDocument();
    made->music = "Sunny meadow";
    _made->levels = {made};
    return *made;
  }

  void SetView(const EntitySettings::Settings& settings) {
    _made->cameraPrototype = _made->cameraPrototype->Clone();
    EntitySettings::Apply(settings, *_made->cameraPrototype);
  }

  Engine::AssetStore& _assets;
  std::shared_ptr<WorldTemplate> _made;
};

}  // namespace

void RegisterFirstWorlds(Engine::AssetStore& assets) {
  const auto add = [&](const char* name, const char* description) {
    return FirstWorld(assets, name, description);
  };
  add("Meadow", "Grass with a hill and a pond.").MakeOfBlocks(14, Meadow);
  add("Island", "Sand and grass in the sea.").MakeOfBlocks(14, Island, "horizon/water");
  add("Plain", "A field for your own ideas.").MakeOfBlocks(10, Plain);
  add("Road", "Seen from the side, to run and jump.").MakeSeenFromSide(Road);
  add("Maze", "Hedges, seen from above.").MakeOfTiles(Maze);
  add("Town", "Houses that grow where you tap.").MakeOfBuildings(Town);
}

}  // namespace Kelbo
