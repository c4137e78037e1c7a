/*
 * Turns a grid of typed blocks into a building that can be seen and touched. SetCell writes a
 * block to the level and leads to Rebuild, which solves the slots, shows the blocks and then makes
 * the box colliders. The order matters, as shapes are keyed by the modules that the solver left in
 * _levelStructure. Shapes are cached and shared between cells, and a block that comes out the same
 * keeps its scene object. OnCreated must run first, for it makes the root and the collider
 * builder; Initialize then supplies the level.
 */
#include "Builders/Edifice/EdificeLevelBuilder.h"

#include "Builders/Edifice/BuildingPieces.h"
#include "Builders/Edifice/EdificeLevel.h"
#include "Builders/Edifice/PieceSet.h"
#include "Builders/Edifice/PieceTemplate.h"
#include "Builders/Voxel/GridUtils.h"
#include "Builders/Voxel/VoxelColliderBuilder.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Errors.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/LayerData.h"
#include "Runtime/TranslationManipulator.h"
#include "Runtime/World.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo::EdificeLevelEditor {

using Engine::Vector2;
using Engine::Vector3;

namespace {

// Of a footprint, in blocks: a stored level may name any size.
constexpr int MaxSize = 64;
// How long the shape of a block is kept that stands nowhere any more.
constexpr int KeptRebuilds = 20;

// The new indices move up by the number of vertices already there: with 4 in the list, an added
// index 2 becomes 6.
void Append(Engine::TriangleList& list, const Engine::TriangleList& added, const Engine::Matrix4& transform) {
  const int first = int(list.vertices.size());
  for (const Vector3& vertex : added.vertices) list.vertices.push_back(transform.MultiplyPoint(vertex));
  for (int index : added.indices) list.indices.push_back(first + index);
}

}  // namespace

// What one block looks like, relative to its own corner, so that cells with the same key can share
// it wherever they stand.
struct EdificeLevelBuilder::BlockShape {
  std::shared_ptr<Engine::Mesh> mesh;  // null: nothing shows
  Engine::TriangleList solid, trim;
  int age = 0;  // rebuilds since it was last used
};

EdificeLevelBuilder::EdificeLevelBuilder()
    : moduleCollection(Engine::App::Current().assets.Get<ModuleCollection>()),
      _material(std::make_shared<Engine::Material>()) {
  levelType = Engine::App::Current().assets.Get<LevelType>("Edifice");
}
EdificeLevelBuilder::~EdificeLevelBuilder() = default;

void EdificeLevelBuilder::OnCreated() {
  _pieceSets.assign(moduleCollection->pieceSets.begin(), moduleCollection->pieceSets.end());
  _root = &Object().AddChild("Level");
  Engine::SceneObject& blocks = Object().AddChild("Blocks");
  blocks.SetLayer(LayerData::Terrain);
  // One cell of the collider grid thus spans a whole block, 4 units with the default scale.
  blocks.transform.SetLocalScale(Vector3::One * float(moduleCollection->moduleScale));
  _colliderBuilder = &blocks.AddComponent<VoxelLevelEditor::VoxelColliderBuilder>();
  // Indexed by block type. The ground gets the number after the last kind, 5 if there are 0 to 4,
  // and BuildColliders must use the same one.
  std::vector<bool> solidity;
  for (const auto& set : moduleCollection->pieceSets) solidity.push_back(set->isSolid);
  solidity.push_back(true);  // the ground
  _colliderBuilder->SetSolidityData(std::move(solidity));
}

// ---- The level

void EdificeLevelBuilder::Initialize(World& world) {
  // If the cast below fails, _level is left null; Size is then zero and no cell can be written.
  Clear();
  ForgetRequests();
  _level = std::dynamic_pointer_cast<EdificeLevel>(world.Level());
  if (!_level) throw Engine::CastError("The level of " + world.Guid() + " is no building.");
}

// Removes what is shown but keeps the level and the cached shapes, so a later rebuild can use them
// again. TakePhoto may leave a block without an object, hence the test.
void EdificeLevelBuilder::Clear() {
  for (const auto& [cell, block] : std::exchange(_blocks, {}))
    if (block.object) block.object->Destroy();
  _colliderBuilder->Clear();
  _isOutdated = false;
}

// Without a level nothing is built, yet NotifyRebuild is still called.
void EdificeLevelBuilder::Rebuild() {
  _isOutdated = false;
  if (_level) {
    Solve();
    ShowBlocks();
    BuildColliders();
  }
  NotifyRebuild();
}

// The stored size is flat, so its y is the depth here: 100 x 20 becomes 64 x 8 x 20 with the
// default height.
Vector3Int EdificeLevelBuilder::Size() const {
  if (!_level) return {};
  return {std::min(_level->size.x, MaxSize), maxHeight, std::min(_level->size.y, MaxSize)};
}

// In units. Only the height follows the blocks: 10 x 10 cells with the highest block at y 2 give
// 40 x 12 x 40 at scale 4.
BoundsInt EdificeLevelBuilder::Bounds() const {
  const Vector3Int size = Size();
  int height = 0;
  for (Vector3Int cell : Vector3IntUtils::Range(size))
    if (GetBlock(cell)) height = std::max(height, cell.y + 1);
  return {{}, Vector3Int(size.x, height, size.z) * moduleCollection->moduleScale};
}

// Leaves out the outer ring of cells, so a level of 3 x 3 has just its middle column. Without a
// level nothing is in range, which keeps GetBlock and SetCell from using a null _level.
bool EdificeLevelBuilder::IsWritable(Vector3Int cell) const {
  return Vector3IntUtils::IsInRange({1, 0, 1}, Size() - Vector3Int(2, 2, 2), cell);
}

// Floors to whole units before dividing: at scale 4, an x of 9.7 becomes 9 and then cell 2.
Vector3Int EdificeLevelBuilder::CalculatePaintCell(Vector3 position) const {
  const Vector3Int floor = Vector3Int::Floor(position);
  const int scale = moduleCollection->moduleScale;
  return {floor.x / scale, floor.y / scale, floor.z / scale};
}

// What cannot be there, or what nobody knows, counts as empty: a building always closes.
int EdificeLevelBuilder::GetBlock(Vector3Int cell) const {
  if (!IsWritable(cell)) return 0;
  const int type = _level->blocks.Get(cell);
  return type > 0 && size_t(type) < _pieceSets.size() ? type : 0;
}

// The stored value as it is, even one that GetBlock counts as empty.
int EdificeLevelBuilder::GetCell(Vector3Int cell) const { return _level ? _level->blocks.Get(cell) : 0; }

bool EdificeLevelBuilder::SetCell(Vector3Int cell, int type) {
  if (!IsWritable(cell) || type < 0 || _level->blocks.Get(cell) == type) return false;
  _level->blocks.Set(cell, type);
  // A rule may change many in one frame: the first one shows at once, the others
  // together at its end.
  if (std::exchange(_hasGrown, true))
    _isOutdated = true;
  else
    Rebuild();
  return true;
}

// Lets the next change show at once again. Of three cells set in one frame, the first rebuilds
// directly and the other two share the rebuild here.
void EdificeLevelBuilder::ShowChanges() {
  _hasGrown = false;
  if (_isOutdated) Rebuild();
}

// ---- Growing

void EdificeLevelBuilder::Solve() {
  const Vector3Int size = Size() * slotsPerBlock;
  if (size.x == 0 || size.z == 0) return;  // no ground to build on
  // Slots are kept while the size stays the same. The wave is tied to its structure, so a new one
  // needs a new wave.
  if (!_levelStructure || _levelStructure->Size() != size) {
    _levelStructure = std::make_unique<LevelStructure>(size, moduleCollection->modules);
    _wave = std::make_unique<Wave>(*_levelStructure);
  } else {
    _levelStructure->Reset();
    _wave->Reset();
  }
  // Both need slots that were just reset, and must come before the collapse, which settles the
  // modules.
  ApplyBorderConstraints();
  ApplyVolumeConstraints();
  _wave->Process();
  _wave->Collapse(NoiseFunction(_level->seed));
}

void EdificeLevelBuilder::ApplyBorderConstraints() {
  const Vector3Int size = _levelStructure->Size();
  const IntSet floor(moduleCollection->floorIds), open(moduleCollection->openIds);
  // Slots 1, 4, 7 and so on are the middles of the blocks' undersides.
  for (int x = 1; x < size.x; x += slotsPerBlock)
    for (int z = 1; z < size.z; z += slotsPerBlock) _wave->Constrain({x, 0, z}, floor);
  for (int x = 0; x < size.x; ++x)
    for (int z = 0; z < size.z; ++z) _wave->Constrain({x, size.y - 1, z}, open);
  // Starts at y 1, so the lowest slots at the sides are not held to the open modules.
  for (int y = 1; y < size.y; ++y) {
    for (int x = 0; x < size.x; ++x)
      for (int z : {0, size.z - 1}) _wave->Constrain({x, y, z}, open);
    for (int z = 0; z < size.z; ++z)
      for (int x : {0, size.x - 1}) _wave->Constrain({x, y, z}, open);
  }
}

// The middle slot of a block carries its kind: for block (2, 0, 1) that is slot (7, 1, 4). Empty
// cells are tied down too, to the module of kind 0.
void EdificeLevelBuilder::ApplyVolumeConstraints() {
  for (Vector3Int block : Vector3IntUtils::Range(Size()))
    _wave->Constrain(block * slotsPerBlock + Vector3Int::One,
                     {moduleCollection->pieceSets[size_t(GetBlock(block))]->volumeId});
}

// ---- Showing

EdificeLevelBuilder::BlockKey EdificeLevelBuilder::KeyOf(Vector3Int block) const {
  BlockKey key;
  size_t i = 0;
  for (Vector3Int slot : Vector3IntUtils::Range(Vector3Int::One * slotsPerBlock)) {
    // A module without a shape and an undecided slot both become -1, so blocks that look alike get
    // the same key. Ids fit into 16 bits, as an IntSet ends at 255.
    const Module* module = _levelStructure->GetModule(block * slotsPerBlock + slot);
    key[i++] = module && module->shape ? int16_t(module->id) : int16_t(-1);
  }
  return key;
}

// The reference points into _shapes. A std::map keeps it valid while others are added, until the
// entry itself is erased.
const std::shared_ptr<EdificeLevelBuilder::BlockShape>& EdificeLevelBuilder::ShapeOf(Vector3Int block) {
  const BlockKey key = KeyOf(block);
  auto& shape = _shapes[key];
  if (shape) return shape;
  shape = std::make_shared<BlockShape>();
  std::vector<Engine::Mesh::Part> parts;
  size_t i = 0;
  // Must run in the same order as in KeyOf, since only the place in the key tells which slot an id
  // belongs to.
  for (Vector3Int slot : Vector3IntUtils::Range(Vector3Int::One * slotsPerBlock)) {
    const int id = key[i++];
    if (id < 0) continue;
    const PieceTemplate& piece = *moduleCollection->modules[size_t(id)].shape;
    const Module::Placement place = Module::GetPlacement(slot, moduleCollection->moduleScale);
    const auto transform =
        Engine::Matrix4::TRS(place.position, Engine::Quaternion::Euler({0, place.yaw, 0}), Vector3::One);
    if (!piece.mesh.positions.empty()) parts.push_back({&piece.mesh, 0, transform});
    Append(shape->solid, piece.solid, transform);
    Append(shape->trim, piece.trim, transform);
  }
  // A shape without a mesh stays in the cache as well, so an empty block is not worked out anew
  // each time.
  if (parts.empty()) return shape;
  shape->mesh = std::make_shared<Engine::Mesh>();
  shape->mesh->Combine(parts, true, true);
  return shape;
}

void EdificeLevelBuilder::ShowBlocks() {
  for (auto& [key, shape] : _shapes) ++shape->age;
  auto old = std::exchange(_blocks, {});
  for (Vector3Int cell : Vector3IntUtils::Range(Size())) {
    const auto& shape = ShapeOf(cell);
    shape->age = 0;
    if (!shape->mesh) continue;
    // What stays the same is kept, so that what touches it goes on doing so.
    if (const auto known = old.find(cell); known != old.end() && known->second.shape == shape) {
      // Moving the node out of old also spares its object from the loop that destroys the rest.
      _blocks.insert(old.extract(known));
      continue;
    }
    ShownBlock& block = _blocks[cell];
    block.shape = shape;
    ShowBlock(cell, block);
  }
  for (const auto& [cell, block] : old)
    if (block.object) block.object->Destroy();
  // The ages are settled only now, with every shape in use back at 0. One that goes unused is
  // still kept after 20 rebuilds and dropped at the 21st.
  std::erase_if(_shapes, [](const auto& entry) { return entry.second->age > KeptRebuilds; });
}

// Needs a shape with a mesh, which both callers check. The trim gets a child object because it
// lies on another layer than the solid surface.
void EdificeLevelBuilder::ShowBlock(Vector3Int cell, ShownBlock& block) const {
  Engine::SceneObject& object = _root->AddChild("Block");
  block.object = &object;
  object.SetLayer(LayerData::Terrain);
  object.transform.SetLocalPosition(Vector3(cell * moduleCollection->moduleScale));
  auto& renderer = object.AddComponent<Engine::MeshRenderer>();
  renderer.materials = {_material};
  renderer.mesh = block.shape->mesh;
  const auto addCollider = [](Engine::SceneObject& owner, const Engine::TriangleList& surface) {
    owner.AddComponentWith<Engine::MeshCollider>(
        [&](Engine::MeshCollider& collider) { collider.SetMesh(surface.vertices, surface.indices); });
  };
  if (!block.shape->solid.indices.empty()) addCollider(object, block.shape->solid);
  if (block.shape->trim.indices.empty()) return;
  Engine::SceneObject& trim = object.AddChild("Trim");
  trim.SetLayer(LayerData::Walls);
  addCollider(trim, block.shape->trim);
}

// Solves a level of 3 x 3 with one block in its middle and shows just that cell and the one above.
// The level from Initialize is replaced; PieceSet::Icon uses a builder that it destroys
// afterwards.
std::shared_ptr<Engine::Sprite> EdificeLevelBuilder::TakePhoto(int type) {
  constexpr int PhotoSize = 128;
  const Vector3Int middle(1, 0, 1);
  Clear();
  _level = std::make_shared<EdificeLevel>();
  _level->size = {3, 3};
  _level->blocks.Set(middle, type);
  Solve();
  for (Vector3Int cell : {middle, middle + Vector3Int(0, 1, 0)}) {
    ShownBlock& block = _blocks[cell];
    block.shape = ShapeOf(cell);
    if (block.shape->mesh) ShowBlock(cell, block);
  }
  // Only counts where there is no sun yet.
  Engine::SceneObject& lamp = _root->AddChild("Light");
  lamp.transform.SetEuler({50, -35, 0});
  lamp.AddComponent<Engine::Light>().castsShadows = false;
  Engine::PreviewRenderer camera;
  camera.direction = {-1, -0.7f, 1};
  return std::make_shared<Engine::Sprite>(camera.Render(*_root, PhotoSize));
}

// Whole blocks and the ground: a few large boxes.
void EdificeLevelBuilder::BuildColliders() {
  const Vector3Int size = Size();
  const int ground = int(_pieceSets.size());
  VoxelGrid boxes;
  for (Vector3Int cell : Vector3IntUtils::Range(size))
    if (const int type = GetBlock(cell); _colliderBuilder->IsSolid(type)) boxes.Set(cell, type);
  // One layer below the blocks, so its top lies at height 0. It reaches under the border cells as
  // well.
  for (int x = 0; x < size.x; ++x)
    for (int z = 0; z < size.z; ++z) boxes.Set({x, -1, z}, ground);
  _colliderBuilder->Rebuild(boxes);
}

// ---- Where a touch means

std::optional<Vector3> EdificeLevelBuilder::Raycast(Vector2 point, const WorldRaycaster& raycaster) const {
  return LeaveHouse(raycaster.RaycastFilterLevel(point), point, raycaster);
}

std::optional<Vector3> EdificeLevelBuilder::RaycastGrid(Vector2 point,
                                                        const WorldRaycaster& raycaster) const {
  const auto surface = raycaster.RaycastLevel(point);
  return LeaveHouse(surface ? std::optional(surface->position) : std::nullopt, point, raycaster);
}

std::optional<Vector3> EdificeLevelBuilder::LeaveHouse(std::optional<Vector3> place, Vector2 point,
                                                       const WorldRaycaster& raycaster) const {
  const Vector3 sight = raycaster.GetRay(point).direction, hair = Vector3::Up / 10;
  // Half a unit and level: a sight of (0.6, -0.8, 0) gives (-0.5, 0, 0). Looking straight down it
  // is zero, and the loop below is skipped, as it could not get anywhere.
  const Vector3 step = Vector3(-sight.x, 0, -sight.z).Normalized() / 2;  // towards the camera
  // The type is taken for a BlockKind as it stands, so the kinds in the collection must follow the
  // order of that enum.
  const auto kindAt = [this](Vector3 at) { return BlockKind(GetBlock(CalculatePaintCell(at))); };
  const auto isHidden = [&](Vector3 at) {
    return kindAt(at - step + hair) != BlockKind::Air || kindAt(at - hair) == BlockKind::Cottage;
  };
  // Each turn goes half a unit nearer to the camera and looks down from slightly above for what
  // lies there. Where nothing does, there is no place at all.
  while (place && step != Vector3() && isHidden(*place)) {
    const auto ground = raycaster.RaycastLevel(Engine::Ray(*place + step + hair, Vector3::Down));
    place = ground ? std::optional(ground->position) : std::nullopt;
  }
  return place;
}

std::optional<Vector3> EdificeLevelBuilder::RaycastLevel(Vector2 point,
                                                         const WorldRaycaster& raycaster) const {
  const auto surface = raycaster.RaycastLevel(point);
  if (!surface) return std::nullopt;
  // Piece 0 is the empty one and aims behind the surface, at the block to clear; the others aim
  // before it. On a wall at x 8 that faces +x, at scale 4, this means 7.95 in cell 1 or 8.05 in
  // cell 2.
  return surface->position + surface->normal * (_selectedPieceIndex == 0 ? -wallOffset : wallOffset);
}

std::unique_ptr<ITranslationManipulator> EdificeLevelBuilder::CreateTranslationManipulator(
    const WorldRaycaster& raycaster, Instance& instance, std::vector<Engine::Ref<Instance>> otherInstances,
    bool modifyAll) {
  return std::make_unique<TranslationManipulator>(raycaster, instance, std::move(otherInstances), modifyAll);
}

}  // namespace Kelbo::EdificeLevelEditor
