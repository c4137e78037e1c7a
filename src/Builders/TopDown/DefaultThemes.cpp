/*
 * Declares the built-in looks of top-down levels: meadow, castle and winter. Each is written as
 * five tiles, to which `Tiles` gives their heights; `AddTheme` then paints textures, makes
 * materials and pieces, and declares the sets, their collection and the theme. The place of a tile
 * in the list is the cell type it is shown for, so the order must stay the same in all themes.
 */
#include "Builders/TopDown/DefaultThemes.h"

#include "Builders/TopDown/TilePieces.h"
#include "Builders/Voxel/BlockPatterns.h"
#include "Content/ToyShape.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Texture.h"
#include "Tables/AudioLibrary.h"

namespace Kelbo::TopDownLevelEditor {
namespace {

using VoxelLevelEditor::BlockFace;
using VoxelLevelEditor::BlockPattern;
namespace Look = VoxelLevelEditor::BlockPatterns;

using Ornaments = std::vector<std::vector<ToyShape>>;

// `surface` is the pattern of a liquid, null if there is none, while the height of the liquid is
// in `shape`. Both must be given together, or the materials no longer fit the sub-meshes.
struct Tile {
  const char* name;
  BlockPattern top, side;
  TileShape shape;
  BlockPattern surface = nullptr;
  const char* sound = "Pop";
};

// A pattern repeats after two cells. A tile shows all of it, and so fits to the next.
std::shared_ptr<Engine::Texture> Paint(BlockPattern pattern, std::initializer_list<BlockFace> faces) {
  constexpr int size = 64;
  // The faces lie one after the other along y. For a side that makes 64 by 128 pixels, with `Side`
  // in rows 0 to 63 and `Rim` in rows 64 to 127. The mesh of the ground relies on these halves:
  // the highest cell of a side takes its texture coordinates from 0.5 up.
  auto texture = std::make_shared<Engine::Texture>(size, size * int(faces.size()));
  texture->wrap = Engine::TextureWrap::Repeat;
  int y = 0;
  for (BlockFace face : faces)
    for (int row = 0; row < size; ++row, ++y)
      for (int x = 0; x < size; ++x) {
        // Sides show one cell from the bottom up.
        const float height = face == BlockFace::Top ? 2 : 0.999f;
        // Samples the middles of the pixels. Across, 64 pixels cover two cells, so x runs from
        // about 0.016 to 1.984 and never hits the seam. The height of a side stays below 1, so
        // that its last row does not count as the next cell.
        const Engine::Vector2 point((float(x) + 0.5f) / size * 2, (float(row) + 0.5f) / size * height);
        texture->SetPixel(x, y, pattern(face, point).ToColor32());
      }
  texture->Apply();
  return texture;
}

std::shared_ptr<Engine::Material> MakeMaterial(const std::string& name,
                                               std::shared_ptr<Engine::Texture> texture) {
  auto material = std::make_shared<Engine::Material>();
  material->name = name;
  material->mainTexture = std::move(texture);
  return material;
}

// In the order of `TilePart`.
std::vector<std::shared_ptr<Engine::Material>> MakeMaterials(const std::string& name, const Tile& tile) {
  std::vector materials{
      MakeMaterial(name + " 1", Paint(tile.top, {BlockFace::Top})),
      MakeMaterial(name + " 2", Paint(tile.side, {BlockFace::Side, BlockFace::Rim})),
      MakeMaterial(name + " 3", tile.surface ? Paint(tile.surface, {BlockFace::Top}) : nullptr),
      MakeMaterial("Ornaments", nullptr)};
  // Must come before the erasing below, while index 2 is still the surface. The patterns
  // themselves are compared, so another liquid would get neither of these settings.
  if (tile.surface == Look::Water) materials[2]->blend = Engine::BlendMode::Alpha;
  if (tile.surface == Look::Lava) materials[2]->shader = Engine::Shader::Unlit;
  // Without a liquid the ground has two sub-meshes, and an ornament is added as the third.
  // Ornaments must then move up to index 2.
  if (!tile.surface) materials.erase(materials.begin() + 2);
  return materials;
}

// Names are built as "TopDown/meadow/Grass", so that tiles called "Empty" in several themes stay
// apart.
void AddTheme(Engine::AssetStore& assets, const char* identifier, const char* title,
              const std::vector<Tile>& tiles) {
  const auto sounds = assets.Get<AudioLibrary>();
  const std::string family = std::string("TopDown/") + identifier;
  auto collection = assets.Declare<PieceSetCollection>(family);
  for (const Tile& tile : tiles)
    collection->pieceSets.push_back(assets.Declare<PieceSet>(family + "/" + tile.name, [&](PieceSet& set) {
      set.name = tile.name;
      set.pieces = MakeTilePieces(tile.shape);
      set.materials = MakeMaterials(family + "/" + tile.name, tile);
      set.audioClip = sounds->GetAudio(AudioLibrary::AssetType::Sound, tile.sound);
    }));
  // The first set belongs to type 0, which stands for no tile, so it is what erasing offers.
  assets.Get<ErasingPieces>()->pieces.push_back(collection->pieceSets.front());
  assets.Declare<Theme>(identifier, [&](Theme& theme) {
    theme.identifier = identifier;
    theme.displayName = title;
    theme.pieceSetCollection = collection;
  });
}

// Each entry of the outer list is one more look for whole tiles, and its inner list holds the
// shapes of that look. Places count from the middle of the piece and from the height of its top.
// Whole grass has one plain look, three with soft spots and these four, all equally likely, so
// about half of it has something growing.
Ornaments Flowers() {
  const auto flower = [](const char* color, float x, float z) {
    return std::vector{Tube("#58B56B", {x, .06f, z}, {.03f, .14f, .03f}, 0, 4),
                       Ball(color, {x, .15f, z}, {.13f, .07f, .13f}, 6),
                       Ball("#FFE58A", {x, .18f, z}, {.06f, .05f, .06f}, 5)};
  };
  const auto tuft = [](float x, float z) {
    return std::vector{
        Tube("#58B56B", {x - .05f, .08f, z}, {.06f, .2f, .06f}, 0, 4).Top(.1f).Turn(0, 0, 18),
        Tube("#6CC364", {x, .1f, z + .02f}, {.06f, .24f, .06f}, 0, 4).Top(.1f),
        Tube("#58B56B", {x + .05f, .08f, z}, {.06f, .2f, .06f}, 0, 4).Top(.1f).Turn(0, 0, -18)};
  };
  return {tuft(.12f, -.1f), flower("#FFF8EC", -.15f, .1f), tuft(-.2f, .15f), flower("#FF8FB8", .1f, .18f)};
}

Ornaments Berries() {
  return {{Ball("#F4645F", {.1f, .02f, .1f}, {.14f, .14f, .14f}, 6),
           Ball("#F4645F", {-.2f, .02f, -.1f}, {.14f, .14f, .14f}, 6)},
          {Ball("#5DBB63", {0, -.06f, 0}, {.8f, .4f, .8f}, 8)}};
}

// One look of two stones, not two looks. Whole snow thus has five, and about one in five shows
// stones.
Ornaments Stones(const char* color) {
  return {{Ball(color, {.1f, .02f, .1f}, {.26f, .16f, .2f}, 6),
           Ball(color, {-.12f, .01f, 0}, {.14f, .1f, .14f}, 6)}};
}

// By cell type: the slope around the level, ground, what lies lower, and two
// heights of what is in the way.
std::vector<Tile> Tiles(Tile shore, Tile ground, Tile basin, Tile low, Tile high) {
  // A shore gets a slope without a collision mesh, and nothing at all where no tile is near.
  shore.shape.isShore = true;
  basin.shape.top = -1;
  // Between the ground and the bottom at -1. No other tile gets a surface height, so a liquid's
  // pattern belongs in the third place.
  basin.shape.surface = -0.3f;
  low.shape.top = 1;
  high.shape.top = 2;
  return {shore, ground, basin, low, high};
}

}  // namespace

void RegisterThemes(Engine::AssetStore& assets) {
  // Blocks have classes with the same names.
  assets.RegisterKind<PieceSet>("TopDownPieceSet");
  assets.RegisterKind<PieceSetCollection>("TopDownPieceSetCollection");
  AddTheme(assets, "meadow", "Meadow",
           Tiles({"Empty", Look::Sand, Look::Sand, {}},
                 {"Grass", Look::Grass, Look::Grass, {.ornaments = Flowers()}},
                 {"Pond", Look::Sand, Look::Sand, {}, Look::Water, "Splash"},
                 {"Hedge", Look::Leaves, Look::Leaves, {.ornaments = Berries()}},
                 {"Cliff", Look::Grass, Look::Rock, {.ornaments = Stones("#A9B2C6")}}));
  AddTheme(assets, "castle", "Castle",
           Tiles({"Empty", Look::DarkRock, Look::DarkRock, {}}, {"Floor", Look::Path, Look::Brick, {}},
                 {"Lava", Look::DarkRock, Look::DarkRock, {}, Look::Lava, "Fire"},
                 {"Wall", Look::Rock, Look::Brick, {}}, {"Tower", Look::Tiles, Look::Rock, {}}));
  AddTheme(assets, "winter", "Winter",
           Tiles({"Empty", Look::Ice, Look::Ice, {}},
                 {"Snow", Look::Snow, Look::Snow, {.ornaments = Stones("#D3DBEA")}},
                 {"Lake", Look::Ice, Look::Ice, {}, Look::Water, "Splash"}, {"Ice", Look::Ice, Look::Ice, {}},
                 {"Peak", Look::Snow, Look::Rock, {}}));
}

}  // namespace Kelbo::TopDownLevelEditor
