#include "tools/SampleGames/GameMaker.h"

#include <algorithm>
#include <sstream>

#include "Builders/Edifice/EdificeLevel.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Content/Content.h"
#include "Content/ToyModels.h"
#include "Database/KitsDB.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Rendering/Texture.h"
#include "Foundation/Squirrel3.h"
#include "Foundation/StatefulObject.h"
#include "RuleSystem/Rule.h"
#include "Runtime/Entity.h"
#include "Runtime/LevelBase.h"
#include "Runtime/PortalLinks.h"
#include "Runtime/Shape.h"
#include "Runtime/TagProperties.h"
#include "tools/SampleGames/RuleText.h"

namespace Kelbo {

using Engine::Vector3;
using Engine::Vector3Int;

namespace {

const auto& Blocks() { return Assets().Get<VoxelLevelEditor::PieceSetCollection>()->defaultPieceSets; }

// Without the empty ones at both ends, which only make maps easier to read.
std::vector<std::string> ReadRows(const std::string& map) {
  std::vector<std::string> rows;
  std::istringstream lines(map);
  for (std::string line; std::getline(lines, line);)
    if (!line.empty()) rows.push_back(line);
  return rows;
}

// Calls with the character, its column and its row from below; the middle is 0.
template <class Call>
void ForEachCell(const std::string& map, Call call) {
  const auto rows = ReadRows(map);
  size_t width = 0;
  for (const std::string& row : rows) width = std::max(width, row.size());
  for (size_t i = 0; i < rows.size(); ++i)
    for (size_t x = 0; x < rows[i].size(); ++x)
      if (rows[i][x] != ' ') call(rows[i][x], int(x) - int(width) / 2, int(rows.size() - 1 - i));
}

int RowCount(const std::string& map) { return int(ReadRows(map).size()); }

float Chance(Vector3 place, int salt) {
  const auto hash = Squirrel3::ComputeHash(int(place.x * 2), int(place.z * 2), salt, 1);
  return float(hash % 1000) / 1000;
}

// Levels know some of their world's settings, too, so that these need not change after
// the start. Each kind takes those that it has.
std::shared_ptr<LevelData> MakeLevel(const LevelType& kind, const GameMaker::Settings& world) {
  Engine::Value level =
      Engine::Value::Map{{"typeGuid", kind.guid},
                         {"horizon", Engine::Value::Map{{"guid", VoxelConversionStatics::NoHorizonGuid}}}};
  for (const EntitySetting& setting : world) {
    if (setting.name == "WorldWalls.wallsEnabled") level["wallsEnabled"] = setting.value;
    if (setting.name == "WorldTheme.theme") level["theme"] = setting.value;
  }
  return kind.documentConverter(level);
}

}  // namespace

// ---- Worlds

Vector3 WorldMaker::MiddleOf(int x, int y, int z) const {
  const float corner = HasBlocks() ? 0.5f : 0;
  return {float(x) + corner, float(y), float(z) + corner};
}

void WorldMaker::Fill(Vector3Int from, Vector3Int to, std::string_view block) {
  const int type = _game.BlockType(block);
  auto& voxels = Level<VoxelLevelData>().voxels.voxels;
  for (int x = from.x; x <= to.x; ++x)
    for (int z = from.z; z <= to.z; ++z) {
      for (int y = from.y; y <= to.y; ++y) voxels.push_back({Vector3Int(x, y, z), type});
      int& top = _tops.try_emplace({x, z}, to.y + 1).first->second;
      top = std::max(top, to.y + 1);
    }
}

int WorldMaker::TopAt(int x, int z) const {
  const auto found = _tops.find({x, z});
  return found == _tops.end() ? 0 : found->second;
}

WorldMaker& WorldMaker::Terrain(const GroundLegend& legend, const std::string& map) {
  constexpr int bottom = -3;
  const int middle = RowCount(map) / 2;
  ForEachCell(map, [&](char c, int x, int row) {
    const Ground& ground = legend.at(c);
    const int z = row - middle, top = ground.height - 1;
    Fill({x, top, z}, {x, top, z}, ground.block);
    if (top > bottom) Fill({x, bottom, z}, {x, top - 1, z}, ground.below);
  });
  return *this;
}

WorldMaker& WorldMaker::Tiles(const std::map<char, int>& types, const std::string& map) {
  constexpr int tops[] = {0, 0, -1, 1, 2};
  const int middle = RowCount(map) / 2;
  ForEachCell(map, [&](char c, int x, int row) {
    const int type = types.at(c), z = row - middle;
    if (type == 0) return;
    Level<TopDownLevelData>().tiles.tiles.push_back({Engine::Vector2Int(x, z), type});
    _tops[{x, z}] = tops[type];
  });
  return *this;
}

WorldMaker& WorldMaker::Things(const PlacedLegend& legend, const std::string& map) {
  const int middle = RowCount(map) / 2;
  ForEachCell(map, [&](char c, int x, int row) {
    const int z = row - middle;
    if (c != '.') Place(legend.at(c), MiddleOf(x, TopAt(x, z), z));
  });
  return *this;
}

WorldMaker& WorldMaker::Side(const std::map<char, const char*>& blocks, const PlacedLegend& things,
                             const std::string& map, int front, int back) {
  ForEachCell(map, [&](char c, int x, int y) {
    if (c == '.') return;
    const auto block = blocks.find(c);
    if (block == blocks.end())
      Place(things.at(c), MiddleOf(x, y, 0));
    else if (HasBlocks())
      Fill({x, y, -front}, {x, y, back}, block->second);
    else
      Level<SideScrollingLevelData>().tiles.tiles.push_back(
          {Engine::Vector2Int(x, y), _game.BlockType(block->second)});
  });
  return *this;
}

WorldMaker& WorldMaker::Town(int seed, const std::map<char, int>& blocks,
                             const std::vector<std::string>& storeys) {
  auto& level = Level<EdificeLevelData>();
  level.seed = seed;
  for (int y = 0; y < int(storeys.size()); ++y) {
    const auto rows = ReadRows(storeys[size_t(y)]);
    level.size = Engine::Vector2Int(int(rows[0].size()), int(rows.size()));
    for (int z = 0; z < int(rows.size()); ++z)
      for (int x = 0; x < int(rows[0].size()); ++x) {
        const char c = rows[rows.size() - 1 - size_t(z)][size_t(x)];
        if (c == '.') continue;
        level.blocks.voxels.push_back({Vector3Int(x, y, z), blocks.at(c)});
        _tops[{x, z}] = (y + 1) * EdificeLevel::blockSize;
      }
  }
  return *this;
}

WorldMaker& WorldMaker::ThingsInTown(const PlacedLegend& legend, const std::string& map) {
  const auto rows = ReadRows(map);
  for (int z = 0; z < int(rows.size()); ++z)
    for (int x = 0; x < int(rows[0].size()); ++x)
      if (const char c = rows[rows.size() - 1 - size_t(z)][size_t(x)]; c != '.')
        Place(legend.at(c), {float(x) * 2 + 1, float(TopAt(x / 2, z / 2)), float(z) * 2 + 1});
  return *this;
}

WorldMaker& WorldMaker::Music(const char* name) {
  _world.music = name;
  EntitySettings::Apply({{"WorldAudio.music", name}}, _game.SettingsOf(_world));
  return *this;
}

void WorldMaker::Place(const Placed& thing, Vector3 position) {
  InstanceData data;
  data.name = thing.entity + " " + std::to_string(_world.instances.size());
  data.guid = _game.Guid(_world.guid + data.name);
  data.entityGuid = _game.Guid(thing.entity);
  data.position = position + thing.offset;
  data.rotation = Vector3(0, thing.isWild ? Chance(position, 1) * 360 : thing.yaw, 0);
  data.scale = Vector3::One * (thing.size * (thing.isWild ? 0.85f + 0.35f * Chance(position, 2) : 1));
  data.isVisible = true;
  _world.instances.push_back(data);
}

// ---- The game

GameMaker::GameMaker(std::string guid, std::string title, std::string teaser) {
  _game->guid = std::move(guid);
  _game->title = std::move(title);
  _game->teaser = std::move(teaser);
  _game->isPublished = true;
  for (const auto& block : Blocks()) _game->blocks.push_back(block->guid);
  _content->view.emplace();
}

std::string GameMaker::Guid(const std::string& name) const {
  const auto known = _known.find(name);
  return known == _known.end() ? RuntimeBase::DeriveGuid(_game->guid, name) : known->second;
}

std::string GameMaker::List(const std::vector<std::string>& names) const {
  std::string list;
  for (const std::string& name : names) list += (list.empty() ? "" : "|") + Guid(name);
  return list;
}

int GameMaker::BlockType(std::string_view name) const {
  const auto found = std::ranges::find(Blocks(), name, [](const auto& block) { return block->name; });
  if (found == Blocks().end()) Engine::ThrowMissingKey(name);
  return int(found - Blocks().begin());
}

EntityData& GameMaker::Find(const std::string& entity) {
  const auto found = std::ranges::find(_content->entities, Guid(entity), &EntityData::guid);
  if (found == _content->entities.end()) Engine::ThrowMissingKey(entity);
  return *found;
}

EntityData& GameMaker::SettingsOf(const WorldData& world) {
  return *std::ranges::find(_content->entities, world.entityGuid, &EntityData::guid);
}

void GameMaker::Mean(const std::string& prototype) {
  _known[prototype] = Assets().Get<Entity>(prototype)->guid;
}

void GameMaker::Add(const std::string& name, std::string_view prototype, const Settings& settings) {
  const auto copy = Assets().Get<Entity>(prototype)->Clone(name);
  copy->guid = Guid(name);
  EntityData& data = _content->entities.emplace_back();
  copy->WriteTo(data);
  EntitySettings::Apply(settings, data);
  if (!copy->HasProperty<PropertyTagUI>()) return;
  InstanceData& shown = _content->view->instances.emplace_back();
  shown.guid = Guid(name + " on the screen");
  shown.entityGuid = copy->guid;
  shown.name = name;
  shown.scale = Vector3::One;
  shown.isVisible = true;
}

// As players know the model.
static std::string TitleOf(const std::string& model) {
  static const std::vector<ToyModel> models = DescribeToyModels();
  return std::ranges::find(models, model, &ToyModel::key)->title;
}

void GameMaker::AddScenery(const std::vector<std::string>& models, bool isGhost) {
  for (const std::string& model : models) {
    Settings settings = {{"SkinSimple.skinData", EntitySettings::ModelSkin(model)}};
    if (isGhost) settings.push_back({"Collisions.isTrigger", true});
    Add(model, "Scenery", settings);
    Find(model).name = TitleOf(model);
  }
}

void GameMaker::AddRule(const std::string& entity, const std::string& name, const std::string& page) {
  RuleData& rule = _content->rules.emplace_back();
  rule.name = name;
  rule.guid = Guid("rule " + name);
  for (const auto& type : Assets().Get<Rule>("Rule")->ParameterTypes())
    rule.parameterTypes.push_back(type->guid);
  rule.functions.push_back(RuleText::Parse(page, [this](const std::string& text) { return Guid(text); }));
  Find(entity).properties.emplace_back().guid = rule.guid;
}

// ---- Looks that players could have made

GameMaker::Settings GameMaker::Paint(const std::string& name, const std::vector<std::string>& drawings,
                                     const std::vector<PixelMove>& moves) {
  const auto sprite = PaintPixels(drawings);
  sprite->SetMetadata(name, "");
  sprite->data.guid = Guid("Picture " + name);
  for (const PixelMove& move : moves) {
    SpriteAnimData& anim = sprite->AddAnim();
    anim.guid = Guid("Picture " + name + move.name);
    anim.name = move.name;
    anim.shouldLoop = true;
    anim.fps = move.picturesPerSecond;
    anim.frames = move.pictures;
  }
  sprite->spriteSheet->name = sprite->data.guid;
  _game->sprites.push_back(sprite->data.guid);
  _packed.sprites.push_back(sprite->data);
  _packed.spriteTextures.push_back(sprite->spriteSheet);
  return {{"SkinSprite.sprite", sprite->data.guid},
          {"SkinSprite.anim", moves.empty() ? "" : sprite->data.anims[0].guid}};
}

GameMaker::Settings GameMaker::Build(const std::string& name, const std::vector<ModelPart>& parts) {
  ModelData& model = _content->models.emplace_back();
  model.guid = Guid("Model " + name);
  for (const ModelPart& part : parts) {
    ShapeData& shape = model.shapes.emplace_back();
    shape.guid = Guid("Model " + name + std::to_string(model.shapes.size()));
    shape.shape = Assets().Get<ShapeType>(part.shape)->guid;
    shape.color = ContentGuid(std::string("color/") + part.color);
    shape.position = part.at;
    shape.size = part.size;
    shape.scale = Vector3::One;
    shape.rotation = part.turn;
  }
  return {{"Model.model", model.guid}, {"Model.bounds", "Box"}};
}

// ---- What many games have

void GameMaker::AddTreasure(const std::string& name, std::string_view model) {
  Add(name, "Coin",
      {{"SkinSimple.skinData", EntitySettings::ModelSkin(model)},
       {"Collectable.score", 10},
       {"Collectable.sound", "Gem"}});
}

void GameMaker::AddTarget(const std::string& name, std::string_view model) {
  Add(name, "Scenery",
      {{"SkinSimple.skinData", EntitySettings::ModelSkin(model)}, {"Collisions.isTrigger", true}});
}

void GameMaker::AddHunters(float sight, float speed) {
  Add("Slime", "Slime",
      {{"Damager.canDamage", List({"Hero"})},
       {"Wander.speed", 2},
       {"RelativeMovement.entity", Guid("Hero")},
       {"RelativeMovement.distance", sight},
       {"RelativeMovement.speed", speed}});
  // Else several would bite before one can get away.
  AddRule("Slime", "Let go after a bite",
          R"(
    if on_event event:hurt
      this property:RelativeMovement change_setting:RelativeMovement.distance 0
      wait 2
      this property:RelativeMovement change_setting:RelativeMovement.distance )" +
              std::to_string(sight) + "\nend");
}

void GameMaker::AddRescue(float height, const std::string& sound) {
  std::ostringstream rule;
  rule << R"(
    set begins ( ( game time ) > 0 ) once
    set arrives this_world changed
    if begins or arrives
      game set_game_value 'safe x' ( ( this position ) element:X )
      game set_game_value 'safe y' ( ( this position ) element:Y )
      game set_game_value 'safe z' ( ( this position ) element:Z )
    end
    if ( ( this position ) element:Y ) < )"
       << height << R"(
      game play sound:)"
       << sound << R"(
      set health ( this property:Health ) setting:Health.healthPoints
      ( this property:Health ) change_setting:Health.healthPoints ( health - 1 )
      set x game game_value 'safe x'
      set y ( game game_value 'safe y' ) + 0.3
      this move_to ( math make_vector x y ( game game_value 'safe z' ) )
    end
  )";
  AddRule("Hero", "Back to safe ground", rule.str());
}

void GameMaker::AddFlags(float height) {
  AddTarget("Flag", "flag");
  AddRule("Flag", "Remember the place", R"(
    if ( this property:Collisions ) has_touched object:Hero
      set place this position
      if ( place element:X ) ≠ ( game game_value 'safe x' )
        set hero game first object:Hero
        set health ( hero property:Health ) setting:Health.healthPoints
        ( hero property:Health ) change_setting:Health.healthPoints ( math min ( health + 1 ) 5 )
        game play sound:Checkpoint
        game show_effect_at place effect:heal
      end
      game set_game_value 'safe x' ( place element:X )
      game set_game_value 'safe y' ( place element:Y )
    end
  )");
  AddRescue(height, "Hurt");
}

void GameMaker::AddCount(const std::string& name, const std::string& entity) {
  Add(name, "Number");
  std::string word = entity;
  std::ranges::replace(word, ' ', '_');
  AddRule(name, "Count them",
          "this property:UINumber change_setting:UINumber.number ( game number_of object:" + word + " )");
}

void GameMaker::MakeSquashable(const std::string& entity) {
  AddRule(entity, "Squash or bite", R"(
    set plays ( game time ) changed
    if ( ( this property:Collisions ) has_touched object:Hero ) and plays
      set hero game first object:Hero
      if ( ( ( hero position ) element:Y ) - ( ( this position ) element:Y ) ) > 0.4
        ( hero property:Controllable ) jump_up 1.5
        game play sound:Slime
        game show_effect_at ( this position ) effect:dust
        this destroy
      else
        set health ( hero property:Health ) setting:Health.healthPoints
        ( hero property:Health ) change_setting:Health.healthPoints ( health - 1 )
        game play sound:Hurt
        game show_effect_at ( hero position ) effect:hit
      end
    end
  )");
}

void GameMaker::MakeStingOnce(const std::string& entity) {
  AddRule(entity, "Sting once", R"(
    if ( this property:Collisions ) has_touched object:Hero
      game show_effect_at ( this position ) effect:smoke
      this destroy
    end
  )");
}

void GameMaker::MakeSpringy(const std::string& entity, const std::string& sound) {
  AddRule(entity, "Throw the hero up", R"(
    if ( this property:Collisions ) has_touched object:Hero
      ( ( game first object:Hero ) property:Controllable ) jump_up 5
      game play sound:)" + sound + R"(
    end
  )");
}

GameMaker::Settings GameMaker::SideView() const {
  return {{"CameraConfig.type", "SideScrolling"},
          {"CameraFollow.followTarget", Guid("Hero")},
          {"CameraFollow.offset", EntitySettings::Vector(2, 1.5f)}};
}

GameMaker::Settings GameMaker::TopView() const {
  return {{"CameraConfig.type", "TopDown"},
          {"CameraConfig.pitch", -8},
          {"CameraFollow.followTarget", Guid("Hero")}};
}

void GameMaker::AddControls(bool canJump) {
  Add("Joystick", "Joystick", {{"UIJoystickControl.controlTargetTypes", List({"Hero"})}});
  if (canJump) Add("Jump", "Jump button", {{"UIJumpButton.targetEntities", List({"Hero"})}});
  Add("Health", "Health bar", {{"UIHealthBar.targetEntity", Guid("Hero")}});
  AddRule("Hero", "Show that it hurts", R"(
    set health ( this property:Health ) setting:Health.healthPoints
    if health < ( game game_value 'health' )
      game show_screen_effect screen_effect:hurt
      send_event event:hurt
    end
    game set_game_value 'health' health
    if ( health < 1 ) once
      game say_for 'No hearts left!' 3
    end
  )");
}

WorldMaker GameMaker::AddWorld(const std::string& name, const Settings& world, const Settings& camera,
                               std::string_view kindOfLevel) {
  Add(name + " world", "World", world);
  Add(name + " camera", "Camera", camera);
  const auto level = MakeLevel(*Assets().Get<LevelType>(kindOfLevel), world);
  level->guid = Guid(name + " level");
  _content->levels.push_back(level);

  // Those who make worlds keep a reference.
  _content->worlds.reserve(10);
  WorldData& data = _content->worlds.emplace_back();
  data.guid = Guid(name);
  data.entityGuid = Guid(name + " world");
  data.cameraGuid = Guid(name + " camera");
  data.levelGuid = level->guid;
  data.position.x = int(_content->worlds.size()) - 1;
  for (const EntitySetting& setting : world)
    if (setting.name == "WorldAudio.audioClip") data.ambientSound = setting.value.AsText();
  return WorldMaker(*this, data, *level);
}

void GameMaker::Link(const std::string& portal, const std::string& entryWorld, const std::string& exitWorld) {
  const auto portalIn = [&](const std::string& name) {
    for (const WorldData& world : _content->worlds)
      if (world.guid == Guid(name))
        for (const InstanceData& instance : world.instances)
          if (instance.entityGuid == Guid(portal)) return instance.guid;
    Engine::ThrowMissingKey(name);
  };
  const Engine::Value link = Engine::Value::Map{
      {"guid", Guid("link " + entryWorld + exitWorld)}, {"entryRoomGuid", Guid(entryWorld)},
      {"entryPortalGuid", portalIn(entryWorld)},        {"exitRoomGuid", Guid(exitWorld)},
      {"exitPortalGuid", portalIn(exitWorld)},          {"twoWay", true}};
  EntitySettings::Apply({{"Portal.portalLinks", Engine::Value::List{link}}}, Find(portal));
}

void GameMaker::AddQuests(const std::vector<std::pair<std::string, int>>& quests) {
  for (const auto& [name, points] : quests) {
    QuestData quest;
    quest.guid = Guid("Quest " + name);
    quest.name = name;
    quest.target = float(points);
    quest.suffix = " points";
    quest.condition = QuestCondition::GreaterThanOrEqual;
    _packed.quests.push_back(std::move(quest));
  }
}

PackedKit GameMaker::FinishKit(const std::string& entity, const std::string& category) {
  KitData kit;
  kit.guid = Guid(entity);
  kit.name = _game->title;
  kit.description = _game->teaser;
  kit.category = category;
  kit.isPublic = true;
  kit.isUI = !_content->view->instances.empty();
  kit.icon = Find(entity).baseGuid;
  kit.appVersion = KitsDB::appVersion;
  _content->view.reset();
  _game->guid = kit.guid;
  return {kit, Finish()};
}

PackedGame GameMaker::Finish() {
  _packed.game = _game;
  _packed.content = _content;
  return std::move(_packed);
}

}  // namespace Kelbo
