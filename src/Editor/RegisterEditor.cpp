#include "Editor/RegisterEditor.h"

#include <cmath>

#include "Behaviours/SkinKinds.h"
#include "Builders/Edifice/Module.h"
#include "Builders/Edifice/PieceSet.h"
#include "Builders/TopDown/PieceSet.h"
#include "Builders/Voxel/PieceSet.h"
#include "Editor/PaletteData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Theme.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/Sprite.h"
#include "Runtime/Entity.h"
#include "Runtime/LevelBase.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Runtime/WorldTemplate.h"
#include "Tables/AudioLibrary.h"
#include "Tables/MaterialData.h"

namespace Kelbo {
namespace {

// What the templates are built of, by names and by their places in that list.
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

struct Terrain {
  int reach;  // cells from the middle
  Ground (*groundAt)(int x, int z);
  const char* horizon = "horizon/none";
};

std::shared_ptr<LevelTemplate> MakeLevel(Engine::AssetStore& assets, const std::string& name,
                                         const Terrain& terrain) {
  const auto kind =
      assets.Get<LevelTypeCollection>()->GetLevelType(VoxelConversionStatics::VoxelLevelTypeGuid);
  VoxelLevelData level;
  level.typeGuid = kind->guid;
  level.wallsEnabled = true;
  level.horizon.guid = assets.Get<MaterialData>(terrain.horizon)->guid;
  level.horizon.height = -0.3f;
  const auto put = [&](int x, int y, int z, Block block) {
    VoxelData& cell = level.voxels.voxels.emplace_back();
    cell.position = Engine::Vector3Int(x, y, z);
    cell.type = block;
  };
  for (int x = -terrain.reach; x < terrain.reach; ++x)
    for (int z = -terrain.reach; z < terrain.reach; ++z) {
      const Ground ground = terrain.groundAt(x, z);
      for (int y = -2; y < ground.height; ++y) put(x, y, z, ground.block == Water ? Sand : Soil);
      put(x, ground.height, z, ground.block);
    }
  return assets.Declare<LevelTemplate>(name, [&](LevelTemplate& made) {
    made.type = kind;
    made.level = level.ToDocument();
    made.music = "Sunny meadow";
    for (const char* block : Blocks)
      made.blocks.push_back(assets.Get<VoxelLevelEditor::PieceSet>(block)->guid);
  });
}

void RegisterWorlds(Engine::AssetStore& assets) {
  const auto add = [&](const char* name, const char* description, const Terrain& terrain) {
    assets.Get<WorldTemplateCollection>()->templates.push_back(
        assets.Declare<WorldTemplate>(name, [&](WorldTemplate& made) {
          made.title = name;
          made.description = description;
          made.worldPrototype = assets.Get<Entity>("World");
          made.cameraPrototype = assets.Get<Entity>("Camera");
          made.levels = {MakeLevel(assets, name, terrain)};
        }));
  };
  add("Meadow", "Grass with a hill and a pond.", {14, Meadow});
  add("Island", "Sand and grass in the sea.", {14, Island, "horizon/water"});
  add("Plain", "A field for your own ideas.", {10, Plain});
}

// A cross, for what takes things away.
std::shared_ptr<Engine::Sprite> PaintEraser() {
  constexpr int size = 96;
  constexpr float arm = 30, width = 6;
  const auto picture = std::make_shared<Engine::Texture>(size, size);
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      const float right = float(x) - size / 2.0f, up = float(y) - size / 2.0f;
      const float along = std::max(std::abs(right), std::abs(up)) - arm;
      const float beside = std::abs(std::abs(right) - std::abs(up)) * 0.7f - width;
      Engine::Color color = Engine::Theme::Get().danger;
      color.a = Engine::Clamp(0.5f - std::max(along, beside), 0.0f, 1.0f);
      picture->SetPixel(x, y, color.ToColor32());
    }
  return std::make_shared<Engine::Sprite>(picture);
}

// Whatever stands in a world can be placed; elements of the screen have other looks.
void RegisterPalette(Engine::AssetStore& assets) {
  EntityPaletteData& palette = *assets.Get<EntityPaletteData>();
  for (const auto& skin : assets.All<SkinProperty>()) palette.requiredProperties.push_back(skin);
  // One hears that it stands.
  const auto placed = assets.Get<AudioLibrary>()->GetAudio(AudioLibrary::AssetType::Sound, "Land");
  for (const auto& prototype : assets.All<Entity>())
    if (!prototype->spawnClip) prototype->spawnClip = placed;
  // Portals come with the worlds that they join; one placed by hand would lead nowhere.
  assets.Get<Entity>("Portal")->SetHidden(true);
  palette.deleteEntityPlaceholder = assets.Declare<Entity>("Eraser", [&](Entity& eraser) {
    eraser.guid = "4d6e0c1b-6b0e-4a39-8c1f-8d6f0f4f2f11";
    eraser.entityName = "Eraser";
    eraser.SetIcon(PaintEraser());
  });
}

// In all kinds of levels the first piece takes others away.
void RegisterErasers(Engine::AssetStore& assets) {
  const auto eraser = assets.Get<EntityPaletteData>()->deleteEntityPlaceholder->GetIcon();
  assets.Get<VoxelLevelEditor::PieceSet>("Empty")->icon = eraser;
  assets.Get<EdificeLevelEditor::ModuleCollection>()->pieceSets.front()->icon = eraser;
  for (const auto& tiles : assets.All<TopDownLevelEditor::PieceSetCollection>())
    tiles->pieceSets.front()->icon = eraser;
}

}  // namespace

void RegisterEditor(Engine::AssetStore& assets) {
  if (assets.Get<EntityPaletteData>()->deleteEntityPlaceholder) return;
  RegisterWorlds(assets);
  RegisterPalette(assets);
  RegisterErasers(assets);
}

}  // namespace Kelbo
