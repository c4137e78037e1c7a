/*
 * Turns visuals into instances, mesh batches and an ordered list of steps for one view. Each
 * Collect method begins with Clear(), which also resets the flags that steer the later methods, so
 * a list holds one view at a time. Collect() first gathers items, then sorts them: opaque
 * sub-meshes so that equal ones share a batch and near ones tend to come first, transparent
 * sub-meshes and quads by layer, order and then from far to near. Opaque and blended batches both
 * point into the one `_instances` array.
 */
#include "Engine/Rendering/DrawList.h"

#include <algorithm>
#include <tuple>

#include "Engine/Core/Log.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/WorldText.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

// The mask keeps the shift within 32 bits; layer 32 would share the bit of layer 0.
uint32_t BitOf(const Visual& visual) { return 1u << (visual.Object().Layer() & 31); }

// Any number that is the same for the same asset; equal ones of different
// assets only cost a draw call.
uint64_t Short(const void* asset, int bits) {
  // Alignment leaves the lowest bits of an address mostly zero, so they are dropped. The product
  // mixes the others upwards, and the shift keeps its top `bits` bits. `bits` has to be 1 to 64,
  // as a shift by 64 is undefined.
  return (reinterpret_cast<uintptr_t>(asset) >> 4) * 0x9E3779B97F4A7C15u >> (64 - bits);
}

bool IsMirrored(const Matrix4& m) {
  // The sign of the determinant: a scale of (-1, 1, 1) gives -1 and turns the triangles' winding
  // round, while (-1, -1, 1) gives 1, as it is only a rotation.
  return Vector3::Dot(m.Column(0).XYZ(), Vector3::Cross(m.Column(1).XYZ(), m.Column(2).XYZ())) < 0;
}

// A point is inside if -w <= x <= w in clip space, and likewise for y and z. So w + x >= 0 is the
// left plane and w - x >= 0 the right one: the last row of the matrix plus or minus another row.
Plane FrustumPlane(const Matrix4& m, int row, float sign) {
  const Vector4 sum(m.At(3, 0) + sign * m.At(row, 0), m.At(3, 1) + sign * m.At(row, 1),
                    m.At(3, 2) + sign * m.At(row, 2), m.At(3, 3) + sign * m.At(row, 3));
  // Unit normals make the distances world units, which Sees() needs to compare them with the size
  // of a box. The minimum avoids a division by zero.
  const float length = std::max(sum.XYZ().Length(), 1e-20f);
  Plane plane;
  plane.normal = sum.XYZ() / length;
  plane.distance = sum.w / length;
  return plane;
}

// Null if the renderer has fewer materials than sub-meshes, or an empty slot. AddMesh() skips
// those, so the Fill methods can dereference the result.
const Material* MaterialOf(const MeshRenderer& renderer, int subMesh) {
  const auto& materials = renderer.materials;
  return subMesh < int(materials.size()) ? materials[subMesh].get() : nullptr;
}

// Whether two pixels would cover all that the plain mesh leaves out. What it leaves out
// is round edges, so that hardly one pixel changes.
bool LooksPlain(const Mesh& mesh, const Bounds& bounds, float depth, const RenderView& view) {
  // How much larger the object is in the world than its mesh, judged by the diagonals of both
  // boxes.
  const float scale = bounds.extents.Length() / std::max(mesh.GetBounds().extents.Length(), 1e-6f);
  // Becomes 0 when the camera is within the object's reach. Nothing is less than 0 pixels, so the
  // full mesh stays.
  const float nearest = std::max(depth - bounds.extents.Length(), 0.0f);
  constexpr float Pixels = 2;
  return Mesh::FineDetail * scale * view.quads.pixelScale < Pixels * (view.quads.orthographic ? 1 : nearest);
}

// Texts and interface, which lose with each pixel.
bool IsForReading(const Visual& visual) {
  return dynamic_cast<const Canvas*>(&visual) || dynamic_cast<const WorldText*>(&visual);
}

// About where most of a sub-mesh is, from a few of its corners.
Vector3 MiddleOf(const Mesh& mesh, int subMesh) {
  const std::vector<uint32_t>& indices = mesh.subMeshes[subMesh].indices;
  // The corners are spread evenly over the list: of 240 indices, every tenth is taken. An empty
  // sub-mesh divides by 1 below, not by 0.
  const size_t count = std::min<size_t>(indices.size(), 24);
  Vector3 sum;
  for (size_t i = 0; i < count; ++i) sum += mesh.positions[indices[i * indices.size() / count]];
  return sum / float(std::max<size_t>(count, 1));
}

}  // namespace

// The pose must be free of scale, because its columns serve as position, right, up and forward.
RenderView::RenderView(const Matrix4& pose, const Matrix4& lens, float pixelHeight, bool isOrthographic,
                       uint32_t shownLayers)
    : projection(lens), viewProjection(lens * pose.Inverse()), layers(shownLayers) {
  // Rows 0, 0, 1, 1, 2, 2 with the signs +, - in turn give the order that the header promises.
  for (int i = 0; i < 6; ++i) frustum[i] = FrustumPlane(viewProjection, i / 2, i % 2 ? -1 : 1);
  // The last value is the number of pixels that one unit covers, at distance 1 if in perspective:
  // with 60 degrees and 1080 pixels, 1.732 * 540 = 935, so about 94 at distance 10.
  quads = {pose.Column(3).XYZ(), pose.Column(0).XYZ(), pose.Column(1).XYZ(),
           pose.Column(2).XYZ(), isOrthographic,       projection.At(1, 1) * pixelHeight / 2};
}

RenderView::RenderView(const Camera& camera)
    : RenderView(
          Matrix4::TRS(camera.GetTransform().Position(), camera.GetTransform().Rotation(), Vector3::One),
          camera.ProjectionMatrix(), camera.PixelRect().height, camera.orthographic, camera.cullingMask) {}

bool RenderView::Sees(const Bounds& bounds) const {
  for (const Plane& plane : frustum) {
    const Vector3& n = plane.normal;
    // Half the size of the box along the normal. With the normal (1, 0, 0) and extents (2, 1, 1)
    // it is 2: a centre 1.5 outside the plane still counts as seen, one 2.5 outside does not.
    // Boxes near a corner of the frustum may pass although they don't show.
    const float reach = std::abs(n.x) * bounds.extents.x + std::abs(n.y) * bounds.extents.y +
                        std::abs(n.z) * bounds.extents.z;
    if (plane.SignedDistance(bounds.center) < -reach) return false;
  }
  return true;
}

float RenderView::DepthOf(const Vector3& point) const {
  const Vector3 way = point - quads.position;
  // In perspective the true distance counts, not that along the view, so turning the camera on the
  // spot doesn't change the order.
  return quads.orthographic ? Vector3::Dot(way, quads.forward) : way.Length();
}

bool DrawList::SortKey::operator<(const SortKey& other) const {
  // The depths are swapped between the sides, so that the farther one comes first. The serial
  // settles ties, which keeps the order the same from frame to frame.
  return std::tie(layer, order, other.depth, serial) <
         std::tie(other.layer, other.order, depth, other.serial);
}

bool DrawList::BlendedItem::operator<(const BlendedItem& other) const {
  // The members of a group have equal outer keys, so they stay together and only the inner keys
  // order them among themselves.
  if (outer < other.outer) return true;
  if (other.outer < outer) return false;
  return std::tie(inner, subMesh) < std::tie(other.inner, other.subMesh);
}

void DrawList::Clear(const QuadView& view) {
  _opaqueItems.clear();
  _blendedItems.clear();
  _groups.clear();
  _greyLayers = _washedLayers = 0;
  // The material and the shadow flag are reset here, so callers must set them after Clear(), not
  // before.
  _material = nullptr;
  _isShadow = false;
  _instances.clear();
  _opaque.clear();
  _blended.clear();
  _steps.clear();
  _firstSharp = NoStep;
  _quads.Begin(view);
}

void DrawList::Collect(const RenderWorld& world, const RenderView& view, std::span<Visual* const> visuals) {
  Clear(view.quads);
  for (const GreyscaleOverlay& overlay : {world.worldGreyscale, world.instanceGreyscale})
    if (overlay.enabled) _greyLayers |= overlay.layers;
  _washedLayers = world.blockoutLayers;
  for (uint32_t i = 0; i < world.Groups().size(); ++i)
    if (const SortingGroup* group = world.Groups()[i]; group->IsLive())
      _groups.push_back({&group->Object(), group, i});
  // GroupOf() searches by object with a binary search, which needs this order.
  std::sort(_groups.begin(), _groups.end(),
            [](const Group& a, const Group& b) { return a.object < b.object; });

  for (Visual* visual : visuals) {
    if (!visual->IsLive() || !(view.layers & BitOf(*visual))) continue;
    // Meshes are tested against the frustum in AddMesh(), quads here. Overlays are left to
    // CollectOverlays().
    if (visual->GetKind() == Visual::Kind::Mesh)
      AddMesh(static_cast<const MeshRenderer&>(*visual), view);
    else if (!static_cast<QuadVisual*>(visual)->IsOverlay() && view.Sees(visual->WorldBounds()))
      AddBlended(*visual, -1, view);
  }
  FillOpaque();
  FillBlended();
}

void DrawList::AddMesh(const MeshRenderer& renderer, const RenderView& view) {
  const Mesh* mesh = renderer.ShownMesh();
  if (!mesh || !view.Sees(renderer.WorldBounds())) return;
  const Bounds& bounds = renderer.WorldBounds();
  // Materials go by sub-mesh number, and FillBlended() uses the number with ShownMesh() again, so
  // a plain mesh needs the same sub-meshes in the same order.
  if (mesh->plain && (_isShadow || LooksPlain(*mesh, bounds, view.DepthOf(bounds.center), view)))
    mesh = mesh->plain.get();
  const Matrix4& world = renderer.GetTransform().LocalToWorld();
  for (int i = 0, count = int(mesh->subMeshes.size()); i < count; ++i) {
    const Material* material = MaterialOf(renderer, i);
    if (!material) continue;
    if (material->IsTransparent()) {
      AddBlended(const_cast<MeshRenderer&>(renderer), i, view);
      continue;
    }
    // Large things, such as the ground, reach far beyond their middle: they count as far
    // as they are large.
    const Vector3 middle = count == 1 ? bounds.center : world.MultiplyPoint(MiddleOf(*mesh, i));
    // A ground whose extents have a length of 100 counts as 100 away even when the camera stands 3
    // above its middle.
    const float depth = std::max(view.DepthOf(middle), bounds.extents.Length());
    // From the top: 6 bits of distance step, 26 of material, 24 of mesh, 8 of sub-mesh. Different
    // things with the same key are still kept apart by AddInstance().
    _opaqueItems.push_back(
        {StepOf(depth) << 58 | Short(material, 26) << 32 | Short(mesh, 24) << 8 | (i & 255), depth, &renderer,
         mesh, i});
  }
}

// What looks the same comes together if it is about as far away. Shadows have no colours,
// so that their order doesn't matter.
uint64_t DrawList::StepOf(float depth) const {
  constexpr float StepsPerDoubling = 3;
  // Depth 1 gives step 3, depth 7 step 9, depth 100 step 19. The limit of 63 is what fits into the
  // 6 bits of the key. The depth must not be negative; AddMesh() sees to that.
  return _isShadow ? 0 : std::min<uint64_t>(uint64_t(std::log2(1 + depth) * StepsPerDoubling), 63);
}

void DrawList::AddBlended(Visual& visual, int subMesh, const RenderView& view) {
  // The object's position counts here, not the middle of its bounds.
  const auto depthOf = [&](const SceneObject& object) { return view.DepthOf(object.transform.Position()); };
  const SortKey own{visual.sortingLayer, visual.sortingOrder, depthOf(visual.Object()), visual.Serial()};
  SortKey outer = own;
  // All members of a group have the same key, and no other visual has it.
  if (const Group* entry = GroupOf(visual.Object()))
    outer = {entry->group->sortingLayer, entry->group->sortingOrder, depthOf(*entry->object),
             entry->serial | 1u << 31};
  _blendedItems.push_back({outer, own, &visual, subMesh});
}

// The outermost one above the object.
const DrawList::Group* DrawList::GroupOf(const SceneObject& object) const {
  if (_groups.empty()) return nullptr;
  const Group* found = nullptr;
  // The walk goes on to the root after a match, so the last one found is the outermost, and groups
  // inside it don't change the outer key.
  for (const SceneObject* o = &object; o; o = o->Parent()) {
    const auto group =
        std::lower_bound(_groups.begin(), _groups.end(), o,
                         [](const Group& entry, const SceneObject* key) { return entry.object < key; });
    if (group != _groups.end() && group->object == o) found = &*group;
  }
  return found;
}

void DrawList::FillOpaque() {
  std::sort(_opaqueItems.begin(), _opaqueItems.end(), [](const OpaqueItem& a, const OpaqueItem& b) {
    return a.key != b.key ? a.key < b.key : a.renderer->Serial() < b.renderer->Serial();
  });
  // Needs the sort above, since it takes neighbours with equal keys as one run.
  SortByDepth();
  for (const OpaqueItem& item : _opaqueItems)
    AddInstance(_opaque, *item.renderer, *item.mesh, item.subMesh, *MaterialOf(*item.renderer, item.subMesh));
}

// Near things hide far ones, so they come first, and what is drawn together stays together.
void DrawList::SortByDepth() {
  for (auto first = _opaqueItems.begin(); first != _opaqueItems.end();) {
    float sum = 0;
    auto end = first;
    for (; end != _opaqueItems.end() && end->key == first->key; ++end) sum += end->depth;
    const float mean = sum / float(end - first);
    // Depths of 10 and 12 both become 11, so the run goes as a whole behind a single item at 10.5.
    // This loop also moves `first` on to the next run. The sort below has to be stable to keep
    // runs with equal means unmixed.
    for (; first != end; ++first) first->depth = mean;
  }
  std::stable_sort(_opaqueItems.begin(), _opaqueItems.end(),
                   [](const OpaqueItem& a, const OpaqueItem& b) { return a.depth < b.depth; });
}

void DrawList::FillBlended() {
  std::sort(_blendedItems.begin(), _blendedItems.end());
  size_t firstRange = 0;
  const auto endQuads = [&] {
    // Makes one step of the ranges added since the last call, or none if there are none.
    // `endRange` is one past the last.
    if (firstRange < _quads.Ranges().size()) _steps.push_back({firstRange, _quads.Ranges().size()});
    firstRange = _quads.Ranges().size();
    _quads.EndRange();
  };
  for (const BlendedItem& item : _blendedItems) {
    if (item.subMesh < 0) {
      if (_firstSharp == NoStep && IsForReading(*item.visual)) {
        // Closes the quads before it, so that SharpSteps() can begin exactly with this visual. If
        // nothing is for reading, `_firstSharp` stays NoStep and SharpSteps() is empty.
        endQuads();
        _firstSharp = _steps.size();
      }
      DrawQuads(*item.visual);
      continue;
    }
    endQuads();
    const auto& renderer = static_cast<const MeshRenderer&>(*item.visual);
    const size_t before = _blended.size();
    AddInstance(_blended, renderer, *renderer.ShownMesh(), item.subMesh, *MaterialOf(renderer, item.subMesh));
    if (_blended.size() > before) _steps.push_back({0, 0, int(before)});
  }
  endQuads();
}

// Its errors stop nothing else.
void DrawList::DrawQuads(Visual& visual) try {
  _quads.Reset();
  _quads.SetLook(LookOf(visual));
  // Only visuals that are not meshes come here, which the cast relies on.
  static_cast<QuadVisual&>(visual).Draw(_quads);
} catch (...) {
  Log::CurrentException(&visual);
}

QuadBatch::Look DrawList::LookOf(const Visual& visual) const {
  const uint32_t bit = BitOf(visual);
  // The colour is set only during CollectWithMaterial(); otherwise `_material` is null and it
  // stays clear.
  return {_greyLayers & bit ? 1.0f : 0.0f, _washedLayers & bit ? 1.0f : 0.0f,
          _material ? visual.overrides.GetColor(_material->colorName, _material->color) : Color::Clear};
}

void DrawList::AddInstance(std::vector<MeshBatch>& batches, const MeshRenderer& renderer, const Mesh& mesh,
                           int subMesh, const Material& material) {
  const Matrix4& world = renderer.GetTransform().LocalToWorld();
  const bool mirrored = IsMirrored(world);
  const QuadBatch::Look look = LookOf(renderer);
  const bool hasLook = look.grey > 0 || look.wash > 0;
  MeshBatch* last = batches.empty() ? nullptr : &batches.back();
  // An instance can only join the last batch, and only if it directly follows in the shared array:
  // a batch that starts at 5 with 2 instances can take number 7 and no other.
  if (!last || last->mesh != &mesh || last->material != &material || last->subMesh != subMesh ||
      last->mirrored != mirrored || last->hasLook != hasLook ||
      last->firstInstance + last->count != _instances.size())
    batches.push_back({&mesh, &material, subMesh, mirrored, hasLook, uint32_t(_instances.size()), 0});
  ++batches.back().count;

  MeshInstance& instance = _instances.emplace_back();
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 4; ++column) instance.rows[row * 4 + column] = world.At(row, column);
  // Without overrides the material's own colour does, and no name has to be looked up.
  instance.color = renderer.overrides.IsEmpty()
                       ? material.color.ToColor32()
                       : renderer.overrides.GetColor(material.colorName, material.color).ToColor32();
  instance.grey = uint8_t(look.grey * 255);
  instance.wash = uint8_t(look.wash * 255);
}

void DrawList::CollectCasters(const RenderView& light, std::span<Visual* const> visuals) {
  Clear(light.quads);
  _isShadow = true;
  for (Visual* visual : visuals) {
    if (visual->GetKind() != Visual::Kind::Mesh || !visual->IsLive() || !(light.layers & BitOf(*visual)))
      continue;
    const auto& renderer = static_cast<const MeshRenderer&>(*visual);
    if (renderer.castsShadow) AddMesh(renderer, light);
  }
  // Transparent sub-meshes were put with the blended items, which are not filled here, so they
  // throw no shadow.
  FillOpaque();
}

void DrawList::CollectWithMaterial(const RenderView& view, std::span<Visual* const> visuals,
                                   const Material& material, bool allSubMeshes) {
  Clear(view.quads);
  // LookOf() reads it, so it must be set before the first visual is added.
  _material = &material;
  for (Visual* visual : visuals) {
    if (!visual->IsLive() || !(view.layers & BitOf(*visual)) || !view.Sees(visual->WorldBounds())) continue;
    if (visual->GetKind() != Visual::Kind::Mesh) {
      DrawQuads(*visual);
      continue;
    }
    const auto& renderer = static_cast<const MeshRenderer&>(*visual);
    const Mesh* mesh = renderer.ShownMesh();
    const int count = mesh ? int(mesh->subMeshes.size()) : 0;
    // All meshes go to the blended batches, even opaque ones, in the order of the visuals and
    // without sorting.
    for (int i = 0; i < (allSubMeshes ? count : std::min(count, 1)); ++i)
      AddInstance(_blended, renderer, *mesh, i, material);
  }
  // Meshes come first, one step per batch, then all quads in a single step.
  for (size_t i = 0; i < _blended.size(); ++i) _steps.push_back({0, 0, int(i)});
  if (!_quads.Ranges().empty()) _steps.push_back({0, _quads.Ranges().size()});
}

void DrawList::CollectOverlays(const QuadView& screen, std::span<Visual* const> visuals) {
  Clear(screen);
  // Neither layers nor the frustum hide overlays, and groups don't order them. With the depth at
  // 0, their sorting layer, order and serial decide.
  for (Visual* visual : visuals)
    if (visual->GetKind() == Visual::Kind::Quads && visual->IsLive() &&
        static_cast<QuadVisual*>(visual)->IsOverlay())
      _blendedItems.push_back(
          {{visual->sortingLayer, visual->sortingOrder, 0, visual->Serial()}, {}, visual, -1});
  FillBlended();
}

}  // namespace Engine
