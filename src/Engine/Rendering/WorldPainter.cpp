#include "Engine/Rendering/WorldPainter.h"

#include <GLES3/gl3.h>

#include <algorithm>

#include "Engine/Core/Errors.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Shaders.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

constexpr Color SkyTop{0.3f, 0.58f, 0.93f}, SkyBottom{0.8f, 0.91f, 0.98f};
// With the usual ambient colours, white in full light is just white.
constexpr float SunShare = 0.5f;

Vector4 ToVector(const Color& color, float w = 1) { return {color.r, color.g, color.b, w}; }

void SetColor(GlCommands& gl, int location, const Color& color) {
  gl(glUniform4f, location, color.r, color.g, color.b, color.a);
}

void SetMatrix(int location, Matrix4 matrix) { glUniformMatrix4fv(location, 1, GL_FALSE, matrix.Data()); }

void SetBlend(GlCommands& gl, BlendMode blend) {
  if (blend == BlendMode::Opaque) return gl(glDisable, GL_BLEND);
  gl(glEnable, GL_BLEND);
  if (blend == BlendMode::Alpha)
    gl(glBlendFuncSeparate, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  else
    gl(glBlendFuncSeparate, GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
}

void Attribute(GlCommands& gl, int index, int size, GLenum type, int stride, size_t offset) {
  gl(glEnableVertexAttribArray, index);
  gl(glVertexAttribPointer, index, size, type, type == GL_UNSIGNED_BYTE, stride,
     reinterpret_cast<void*>(offset));
}

Color SkyColor(const Environment& environment, const char* name, const Color& otherwise) {
  return environment.sky ? environment.sky->GetColor(name) : otherwise;
}

// Room for the view within light space.
struct Box {
  Vector3 low = Vector3::One * 1e30f, high = Vector3::One * -1e30f;
  void Add(const Vector3& point) {
    low = Vector3::Min(low, point);
    high = Vector3::Max(high, point);
  }
  void Add(const Bounds& bounds, const Matrix4& matrix) {
    const Bounds moved = TransformBounds(bounds, matrix);
    Add(moved.Min());
    Add(moved.Max());
  }
};

// Whether the triangle may reach into the area, or into the pixels around it.
bool IsNear(const Rect& area, const std::vector<QuadVertex>& vertices, const uint32_t* corners) {
  constexpr float Margin = 2;
  const Vector3 &a = vertices[corners[0]].position, &b = vertices[corners[1]].position,
                &c = vertices[corners[2]].position;
  return std::max({a.x, b.x, c.x}) >= area.x - Margin && std::min({a.x, b.x, c.x}) <= area.Max().x + Margin &&
         std::max({a.y, b.y, c.y}) >= area.y - Margin && std::min({a.y, b.y, c.y}) <= area.Max().y + Margin;
}

// Of a sphere. First what stands above the horizon, then the rest.
std::shared_ptr<Mesh> MakeDome() {
  std::shared_ptr<Mesh> dome = Mesh::Sphere();
  const std::vector<uint32_t> all = std::move(dome->subMeshes.at(0).indices);
  const size_t corners = dome->subMeshes[0].topology == Topology::Quads ? 4 : 3;
  dome->subMeshes.resize(2, dome->subMeshes[0]);
  for (SubMesh& part : dome->subMeshes) part.indices.clear();
  for (size_t i = 0; i < all.size(); i += corners) {
    const auto face = std::span(all).subspan(i, corners);
    const bool isHigh =
        std::any_of(face.begin(), face.end(), [&](uint32_t at) { return dome->positions[at].y > -0.02f; });
    auto& indices = dome->subMeshes[isHigh ? 0 : 1].indices;
    indices.insert(indices.end(), face.begin(), face.end());
  }
  dome->Apply();
  return dome;
}

}  // namespace

WorldPainter::WorldPainter(GpuDevice& device)
    : _device(device),
      _gl(device.gl),
      _unlit(device.Compile(Shaders::UnlitVertex, Shaders::UnlitFragment)),
      _depth(device.Compile(Shaders::DepthVertex, Shaders::DepthFragment)),
      _quad(device.Compile(Shaders::QuadVertexShader, Shaders::QuadFragment)),
      _lookedQuad(device.Compile(Shaders::QuadVertexShader, Shaders::LookedQuadFragment)),
      _sky(device.Compile(Shaders::SkyVertex, Shaders::SkyFragment)),
      _plain(device.Compile(Shaders::QuadVertexShader, Shaders::PlainFragment)),
      _outline(device.Compile(Shaders::ScreenVertex, Shaders::OutlineFragment)),
      _isSoftware(device.IsSoftware()),
      _shadowSize(_isSoftware ? 1152 : 1664),
      _dome(MakeDome()),
      _white(std::make_shared<Material>(Color::White, Shader::Unlit)) {
  _white->ignoresDepth = true;
  uint32_t buffers[4];
  glGenBuffers(4, buffers);
  _viewBuffer = buffers[0], _instanceBuffer = buffers[1], _quadVertices = buffers[2],
  _quadIndices = buffers[3];
  glGenVertexArrays(1, &_emptyArray);
  glGenVertexArrays(1, &_quadArray);
  glBindVertexArray(_quadArray);
  glBindBuffer(GL_ARRAY_BUFFER, _quadVertices);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _quadIndices);
  Attribute(_gl, 0, 3, GL_FLOAT, sizeof(QuadVertex), offsetof(QuadVertex, position));
  Attribute(_gl, 1, 2, GL_FLOAT, sizeof(QuadVertex), offsetof(QuadVertex, texCoord));
  Attribute(_gl, 2, 4, GL_UNSIGNED_BYTE, sizeof(QuadVertex), offsetof(QuadVertex, color));

  _shadowTarget = MakeShadowTarget(_shadowMap);
  _stillTarget = MakeShadowTarget(_stillMap);
}

uint32_t WorldPainter::MakeShadowTarget(uint32_t& texture) const {
  glGenTextures(1, &texture);
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, _shadowSize, _shadowSize);
  for (auto [name, value] : {std::pair(GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE),
                             {GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL},
                             {GL_TEXTURE_MIN_FILTER, GL_LINEAR},
                             {GL_TEXTURE_MAG_FILTER, GL_LINEAR},
                             {GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE},
                             {GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE}})
    glTexParameteri(GL_TEXTURE_2D, name, value);
  uint32_t target = 0;
  glGenFramebuffers(1, &target);
  glBindFramebuffer(GL_FRAMEBUFFER, target);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, texture, 0);
  const GLenum none = GL_NONE;
  glDrawBuffers(1, &none);
  return target;
}

WorldPainter::~WorldPainter() {
  for (uint32_t buffer : {_viewBuffer, _instanceBuffer, _quadVertices, _quadIndices})
    glDeleteBuffers(1, &buffer);
  for (uint32_t array : {_emptyArray, _quadArray}) glDeleteVertexArrays(1, &array);
  for (uint32_t map : {_shadowMap, _stillMap}) glDeleteTextures(1, &map);
  for (uint32_t target : {_shadowTarget, _stillTarget}) glDeleteFramebuffers(1, &target);
}

bool WorldPainter::Draw(const RenderWorld& world, const RenderView& view, std::span<Visual* const> visuals,
                        RenderTarget& target, const Rect& area, const Backdrop& backdrop) {
  const bool hasSolids = DrawCoarse(world, view, visuals, target, area, backdrop);
  DrawSharp(world, view, visuals, target, area);
  return hasSolids;
}

bool WorldPainter::DrawCoarse(const RenderWorld& world, const RenderView& view,
                              std::span<Visual* const> visuals, RenderTarget& target, const Rect& area,
                              const Backdrop& backdrop) {
  _waitingCorners = 0;
  _list.Collect(world, view, visuals);
  FillView(world, view, visuals);
  Enter(target, area);
  _gl(glEnable, GL_DEPTH_TEST);
  if (backdrop.clear != Camera::Clear::Nothing) {
    const bool hasSky = backdrop.clear == Camera::Clear::Sky;
    const Color color = hasSky ? SkyColor(world.environment, "_Bottom", SkyBottom) : backdrop.color;
    _gl(glClearColor, color.r, color.g, color.b, hasSky ? 1 : color.a);
    _gl(glClear, GL_DEPTH_BUFFER_BIT | GL_COLOR_BUFFER_BIT);
  }
  SendInstances(_list);
  DrawBatches(_list.Opaque());
  if (backdrop.clear == Camera::Clear::Sky) DrawSky(world.environment, view);
  DrawExtraPasses(world, view);
  SendInstances(_list);
  SendQuads(_list.Quads());
  DrawSteps(_list, _list.Steps().first(_list.Steps().size() - _list.SharpSteps().size()));
  _gl(glDisable, GL_SCISSOR_TEST);
  return !_list.Opaque().empty();
}

bool WorldPainter::HasSharpThings(const RenderWorld& world, const RenderView& view) const {
  const uint32_t outlined = world.outlineLayers & view.layers;
  return !_list.SharpSteps().empty() ||
         (outlined && std::ranges::any_of(world.Visuals(), [&](Visual* visual) {
            return visual->IsLive() && (outlined >> (visual->Object().Layer() & 31) & 1);
          }));
}

void WorldPainter::DrawSharp(const RenderWorld& world, const RenderView& view,
                             std::span<Visual* const> visuals, RenderTarget& target, const Rect& area) {
  Enter(target, area);
  DrawSteps(_list, _list.SharpSteps());
  if (world.outlineLayers & view.layers) DrawOutlines(world, view, visuals, target, area);
  _gl(glDisable, GL_SCISSOR_TEST);
}

void WorldPainter::Enter(RenderTarget& target, const Rect& area) {
  _device.DrawInto(target);
  const int x = RoundToInt(area.x), y = RoundToInt(area.y);
  const int width = RoundToInt(area.Max().x) - x, height = RoundToInt(area.Max().y) - y;
  _gl(glViewport, x, y, width, height);
  _gl(glScissor, x, y, width, height);
  _gl(glEnable, GL_SCISSOR_TEST);
  _gl(glDepthMask, GL_TRUE);
}

void WorldPainter::SendView() {
  _gl.Send(GL_UNIFORM_BUFFER, _viewBuffer, &_view, sizeof _view);
  _gl(glBindBufferBase, GL_UNIFORM_BUFFER, 0, _viewBuffer);
}

void WorldPainter::FillView(const RenderWorld& world, const RenderView& view,
                            std::span<Visual* const> visuals) {
  const Environment& environment = world.environment;
  _view = {};
  _view.eye = Vector4(view.quads.position, 1);
  _view.ambientSky = ToVector(environment.ambientSky);
  _view.ambientEquator = ToVector(environment.ambientEquator);
  _view.ambientGround = ToVector(environment.ambientGround);
  _view.fogColor = ToVector(SkyColor(environment, "_Bottom", SkyBottom));
  const float fogLength = environment.fogEnd - environment.fogStart;
  // Without a perspective nothing is further away.
  const bool hasFog = fogLength > 0 && !view.quads.orthographic;
  _view.fogRange = {environment.fogStart, hasFog ? 1 / fogLength : 0, 0, 0};
  // Until there are shadows, every place counts as the one nearest to the sun.
  _view.shadowMatrix = Matrix4::Zero;
  if (const Light* sun = world.Sun()) {
    _view.sunDirection = Vector4(-sun->GetTransform().Forward());
    _view.sunColor = ToVector(sun->color * (sun->intensity * SunShare), 0);
    if (sun->castsShadows) DrawShadows(world, view, visuals);
  }
  _view.viewProjection = view.viewProjection;
  SendView();
}

// Lets the sun look at what the camera sees, as far as shadows reach. True if its view
// has changed.
bool WorldPainter::FitShadows(const RenderWorld& world, const RenderView& view, SunView& sun) const {
  const Quaternion turn = world.Sun()->GetTransform().Rotation();
  const Matrix4 toLight = Matrix4::TRS(Vector3::Zero, turn, Vector3::One).Inverse();
  Box seen, shown;
  float nearest = 1e30f;
  for (const MeshBatch& batch : _list.Opaque())
    for (uint32_t i = 0; i < batch.count; ++i) {
      const float* rows = _list.Instances()[batch.firstInstance + i].rows;
      Matrix4 matrix;
      for (int cell = 0; cell < 12; ++cell) matrix.At(cell / 4, cell % 4) = rows[cell];
      const Bounds bounds = TransformBounds(batch.mesh->GetBounds(), matrix);
      nearest = std::min(nearest, view.DepthOf(bounds.center) - bounds.extents.Length());
      shown.Add(bounds, toLight);
    }
  const Matrix4 back = view.viewProjection.Inverse();
  const float reach = std::max(nearest, 0.0f) + world.environment.shadowDistance;
  for (int corner = 0; corner < 4; ++corner) {
    const float x = corner & 1 ? 1 : -1, y = corner & 2 ? 1 : -1;
    const Vector3 near = back.MultiplyPoint({x, y, -1}), far = back.MultiplyPoint({x, y, 1});
    const float length = Vector3::Distance(near, far);
    seen.Add(toLight.MultiplyPoint(near));
    seen.Add(toLight.MultiplyPoint(view.quads.orthographic ? far : Vector3::Lerp(near, far, reach / length)));
  }
  const Vector3 low = Vector3::Max(seen.low, shown.low), high = Vector3::Min(seen.high, shown.high);
  return sun.Fit(turn, low, high, view.layers, _shadowSize);
}

void WorldPainter::DrawShadows(const RenderWorld& world, const RenderView& view,
                               std::span<Visual* const> visuals) {
  if (_list.Opaque().empty()) return;
  const bool isWorld = visuals.data() == world.Visuals().data();
  SunView once;
  SunView& sun = isWorld ? _sunView : once;
  const bool isNew = FitShadows(world, view, sun);
  const RenderView& light = sun.View();
  if (isWorld) {
    if (_casters.Update(light, visuals, isNew)) DrawCasters(_stillTarget, light, _casters.Still(), true);
    _gl(glBindFramebuffer, GL_READ_FRAMEBUFFER, _stillTarget);
    _gl(glBindFramebuffer, GL_DRAW_FRAMEBUFFER, _shadowTarget);
    _gl(glDisable, GL_SCISSOR_TEST);
    _gl(glBlitFramebuffer, 0, 0, _shadowSize, _shadowSize, 0, 0, _shadowSize, _shadowSize,
        GL_DEPTH_BUFFER_BIT, GL_NEAREST);
  }
  DrawCasters(_shadowTarget, light, isWorld ? _casters.Moving() : visuals, !isWorld);
  // From clip space to texture coordinates.
  const Matrix4 half = Matrix4::TRS({0.5f, 0.5f, 0.5f}, Quaternion::Identity, {0.5f, 0.5f, 0.5f});
  _view.shadowMatrix = half * light.viewProjection;
  _view.sunColor.w = 1;
  _view.fogRange.z = 2 * 1.5f / (light.projection.At(0, 0) * float(_shadowSize));
}

void WorldPainter::DrawCasters(uint32_t target, const RenderView& light, std::span<Visual* const> visuals,
                               bool clears) {
  _extra.CollectCasters(light, visuals);
  if (_extra.Opaque().empty() && !clears) return;
  _view.viewProjection = light.viewProjection;
  SendView();
  _gl(glBindFramebuffer, GL_FRAMEBUFFER, target);
  _gl(glDisable, GL_SCISSOR_TEST);
  _gl(glEnable, GL_DEPTH_TEST);
  _gl(glDepthMask, GL_TRUE);
  _gl(glViewport, 0, 0, _shadowSize, _shadowSize);
  if (clears) _gl(glClear, GL_DEPTH_BUFFER_BIT);
  // The outermost pixels stay empty, so that everything beyond them is lit.
  _gl(glEnable, GL_SCISSOR_TEST);
  _gl(glScissor, 1, 1, _shadowSize - 2, _shadowSize - 2);
  _gl(glEnable, GL_POLYGON_OFFSET_FILL);
  _gl(glPolygonOffset, 1.5f, 2);
  SendInstances(_extra);
  _gl(glUseProgram, _depth.id);
  for (const MeshBatch& batch : _extra.Opaque()) DrawBatch(batch);
  _gl(glDisable, GL_POLYGON_OFFSET_FILL);
}

void WorldPainter::SendInstances(const DrawList& list) {
  _gl.Send(GL_ARRAY_BUFFER, _instanceBuffer, list.Instances().data(),
           list.Instances().size() * sizeof(MeshInstance));
}

// By what the surface needs.
const GpuProgram& WorldPainter::LitProgram(const Material& material, bool hasLook) {
  const bool hasTexture = Shown(material.mainTexture);
  const bool hasShadows = _view.sunColor.w > 0 && material.values.GetFloat("_Shadows", 1) > 0;
  const bool hasHoles = material.values.GetFloat("_Holes") > 0;
  GpuProgram& program = _lit[hasTexture + 2 * hasShadows + 4 * hasLook + 8 * hasHoles];
  if (!program.id)
    program =
        _device.Compile(Shaders::LitVertex, Shaders::Header + (hasTexture ? Shaders::WithTexture : "") +
                                                (hasShadows ? Shaders::WithShadows : "") +
                                                (hasLook ? Shaders::WithLook : "") +
                                                (hasHoles ? Shaders::WithHoles : "") + Shaders::LitFragment);
  return program;
}

void WorldPainter::DrawBatches(std::span<const MeshBatch> batches) {
  _gl(glActiveTexture, GL_TEXTURE1);
  _gl(glBindTexture, GL_TEXTURE_2D, _shadowMap);
  for (const MeshBatch& batch : batches) {
    const Material& material = *batch.material;
    const GpuProgram& program = material.shader == Shader::Lit ? LitProgram(material, batch.hasLook) : _unlit;
    _gl(glUseProgram, program.id);
    SetBlend(_gl, material.blend);
    _gl(glDepthMask, !material.IsTransparent());
    _gl(material.ignoresDepth ? glDisable : glEnable, GL_DEPTH_TEST);
    _gl(glUniform4f, program.At(Uniform::TexturePlace), material.textureOffset.x, material.textureOffset.y,
        material.textureScale.x, material.textureScale.y);
    _device.Bind(0, material.mainTexture.get());
    DrawBatch(batch);
  }
}

void WorldPainter::DrawBatch(const MeshBatch& batch) {
  const GpuMesh& mesh = _device.Upload(*batch.mesh);
  if (size_t(batch.subMesh) >= mesh.parts.size()) return;
  const GpuMesh::Part& part = mesh.parts[batch.subMesh];
  if (part.indexCount == 0) return;
  if (batch.material->doubleSided)
    _gl(glDisable, GL_CULL_FACE);
  else
    _gl(glEnable, GL_CULL_FACE);
  // Faces run clockwise, unless a mirror turned them.
  _gl(glFrontFace, batch.mirrored ? GL_CCW : GL_CW);
  _device.Bind(mesh);
  _gl(glBindBuffer, GL_ARRAY_BUFFER, _instanceBuffer);
  const size_t start = batch.firstInstance * sizeof(MeshInstance);
  constexpr int Stride = sizeof(MeshInstance);
  for (int row = 0; row < 3; ++row)
    Attribute(_gl, 4 + row, 4, GL_FLOAT, Stride, start + row * 4 * sizeof(float));
  Attribute(_gl, 7, 4, GL_UNSIGNED_BYTE, Stride, start + offsetof(MeshInstance, color));
  Attribute(_gl, 8, 4, GL_UNSIGNED_BYTE, Stride, start + offsetof(MeshInstance, grey));
  for (int i = 4; i <= 8; ++i) _gl(glVertexAttribDivisor, i, 1);
  _gl(glDrawElementsInstanced, part.mode, GLsizei(part.indexCount), GL_UNSIGNED_INT,
      reinterpret_cast<void*>(part.firstIndex * sizeof(uint32_t)), GLsizei(batch.count));
  BeginEarly(size_t(part.indexCount) * batch.count);
}

// Where the processor draws, this thread prepares corners and all others fill pixels.
// They begin only when told to, so they get their work in parts.
void WorldPainter::BeginEarly(size_t corners) {
  constexpr size_t Part = 24000;
  _waitingCorners += corners;
  if (!_isSoftware || _waitingCorners < Part) return;
  _gl(glFlush);
  _waitingCorners = 0;
}

void WorldPainter::SendQuads(const QuadBatch& quads) {
  _gl(glBindVertexArray, _quadArray);
  _gl.Send(GL_ARRAY_BUFFER, _quadVertices, quads.Vertices().data(),
           quads.Vertices().size() * sizeof(QuadVertex));
  _gl.Send(GL_ELEMENT_ARRAY_BUFFER, _quadIndices, quads.Indices().data(),
           quads.Indices().size() * sizeof(uint32_t));
}

void WorldPainter::DrawSteps(const DrawList& list, std::span<const DrawList::Step> steps) {
  for (const DrawList::Step& step : steps) {
    if (step.mesh >= 0) {
      DrawBatches({&list.Blended()[step.mesh], 1});
      continue;
    }
    _gl(glEnable, GL_DEPTH_TEST);
    _gl(glBindVertexArray, _quadArray);
    for (size_t i = step.firstRange; i < step.endRange; ++i) DrawRange(list.Quads().Ranges()[i]);
  }
}

void WorldPainter::DrawRange(const QuadBatch::Range& range) {
  const bool hasOwnLook = range.look == QuadBatch::Look();
  const GpuProgram& program = !range.texture ? _plain : hasOwnLook ? _quad : _lookedQuad;
  _gl(glUseProgram, program.id);
  if (!hasOwnLook) {
    _gl(glUniform2f, program.At(Uniform::Look), range.look.grey, range.look.wash);
    SetColor(_gl, program.At(Uniform::Color), range.look.tint);
  }
  SetBlend(_gl, range.blend);
  _gl(glDepthMask, GL_FALSE);
  _gl(glDisable, GL_CULL_FACE);
  if (range.texture) _device.Bind(0, range.texture.get());
  _gl(glDrawElements, GL_TRIANGLES, GLsizei(range.indexCount), GL_UNSIGNED_INT,
      reinterpret_cast<void*>(range.firstIndex * sizeof(uint32_t)));
}

void WorldPainter::DrawSky(const Environment& environment, const RenderView& view) {
  const QuadView& eye = view.quads;
  Matrix4 turn;
  const Vector3 axes[] = {eye.right, eye.up, eye.forward};
  for (int row = 0; row < 3; ++row)
    for (int column = 0; column < 3; ++column) turn.At(row, column) = axes[row][column];
  // Without a perspective the whole sky would be one point.
  const Matrix4& lens = view.projection;
  const Matrix4 projection =
      eye.orthographic ? Matrix4::Perspective(60, lens.At(1, 1) / lens.At(0, 0), 0.1f, 10) : lens;
  const Matrix4 matrix = projection * turn;
  _gl(glUseProgram, _sky.id);
  _gl(SetMatrix, _sky.At(Uniform::Matrix), matrix);
  const Material* material = environment.sky.get();
  const bool isPicture = material && Shown(material->mainTexture);
  SetColor(_gl, _sky.At(Uniform::Top), isPicture ? material->color : SkyColor(environment, "_Top", SkyTop));
  SetColor(_gl, _sky.At(Uniform::Bottom),
           isPicture ? material->color : SkyColor(environment, "_Bottom", SkyBottom));
  const Vector2 offset = isPicture ? material->textureOffset : Vector2::Zero;
  const Vector2 scale = isPicture ? material->textureScale : Vector2::One;
  _gl(glUniform4f, _sky.At(Uniform::TexturePlace), offset.x, offset.y, scale.x, scale.y);
  _device.Bind(0, isPicture ? material->mainTexture.get() : nullptr);
  SetBlend(_gl, BlendMode::Opaque);
  _gl(glEnable, GL_DEPTH_TEST);
  _gl(glDepthFunc, GL_LEQUAL);
  _gl(glDepthMask, GL_FALSE);
  _gl(glDisable, GL_CULL_FACE);
  const GpuMesh& dome = _device.Upload(*_dome);
  _device.Bind(dome);
  // Below the horizon a plain sky has the colour that the picture was cleared to.
  const uint32_t count = dome.parts[0].indexCount + (isPicture ? dome.parts[1].indexCount : 0);
  _gl(glDrawElements, GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_INT, nullptr);
}

void WorldPainter::DrawExtraPasses(const RenderWorld& world, const RenderView& view) {
  std::vector<Visual*> visuals;
  for (const auto& pass : world.extraPasses) {
    if (!pass->enabled || !pass->material) continue;
    visuals.clear();
    for (const auto& visual : pass->visuals)
      if (Visual* listed = visual.Get()) visuals.push_back(listed);
    if (visuals.empty()) continue;
    _extra.CollectWithMaterial(view, visuals, *pass->material, pass->allSubMeshes);
    SendInstances(_extra);
    SendQuads(_extra.Quads());
    // The same surfaces again, at the same depth.
    _gl(glDepthFunc, GL_LEQUAL);
    DrawSteps(_extra, _extra.Steps());
  }
}

void WorldPainter::DrawOutlines(const RenderWorld& world, const RenderView& view,
                                std::span<Visual* const> visuals, RenderTarget& target, const Rect& area) {
  RenderView outlined = view;
  outlined.layers &= world.outlineLayers;
  _extra.CollectWithMaterial(outlined, visuals, *_white, true);
  if (_extra.Steps().empty()) return;
  RenderTarget& mask = MaskFor(target);
  Enter(mask, area);
  _gl(glClearColor, 0, 0, 0, 0);
  _gl(glClear, GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  SendInstances(_extra);
  SendQuads(_extra.Quads());
  DrawSteps(_extra, _extra.Steps());
  Enter(target, area);
  _gl(glUseProgram, _outline.id);
  SetColor(_gl, _outline.At(Uniform::Color), world.outlineColor);
  SetBlend(_gl, BlendMode::Alpha);
  _gl(glDisable, GL_DEPTH_TEST);
  _gl(glDisable, GL_CULL_FACE);
  _gl(glViewport, 0, 0, target.Width(), target.Height());
  _device.Bind(0, &mask);
  _gl(glBindVertexArray, _emptyArray);
  _gl(glDrawArrays, GL_TRIANGLES, 0, 3);
}

// One of the same size. Views of different sizes take turns, and a new mask for each would
// look like a change of the picture.
RenderTarget& WorldPainter::MaskFor(const RenderTarget& target) {
  const auto found = std::ranges::find_if(_masks, [&](const auto& mask) {
    return mask->Width() == target.Width() && mask->Height() == target.Height();
  });
  if (found != _masks.end()) return **found;
  constexpr size_t Most = 4;
  if (_masks.size() == Most) _masks.erase(_masks.begin());
  return *_masks.emplace_back(std::make_unique<RenderTarget>(target.Width(), target.Height()));
}

void WorldPainter::CollectOverlays(std::span<Visual* const> visuals) {
  _overlays.CollectOverlays(QuadView(), visuals);
}

void WorldPainter::DrawOverlays(RenderTarget& target, const Rect& seen) {
  DrawScreenQuads(_overlays.Quads(), Rect(0, 0, target.Width(), target.Height()), target, seen);
}

void WorldPainter::DrawScreenQuads(const QuadBatch& quads, const Rect& area, RenderTarget& target,
                                   const Rect& seen) {
  if (quads.Ranges().empty() || !(area.width > 0 && area.height > 0)) return;
  _device.DrawInto(target);
  _view = {};
  // Every depth counts as the same, so that turned elements stay whole.
  const Vector2 center = area.Center();
  const Vector3 scale(2 / area.width, 2 / area.height, 0);
  _view.viewProjection =
      Matrix4::TRS({-center.x * scale.x, -center.y * scale.y, 0}, Quaternion::Identity, scale);
  SendView();
  SendQuads(quads);
  _gl(glDisable, GL_DEPTH_TEST);
  if (seen == area) {
    for (const QuadBatch::Range& range : quads.Ranges()) DrawRange(range);
    return;
  }
  // Where one button moves on a full page, thousands of triangles don't show.
  std::vector<uint32_t> indices;
  std::vector<QuadBatch::Range> ranges;
  for (const QuadBatch::Range& range : quads.Ranges()) {
    const auto first = uint32_t(indices.size());
    for (uint32_t i = 0; i + 2 < range.indexCount; i += 3) {
      const uint32_t* corners = &quads.Indices()[range.firstIndex + i];
      if (IsNear(seen, quads.Vertices(), corners)) indices.insert(indices.end(), corners, corners + 3);
    }
    if (indices.size() == first) continue;
    ranges.push_back(range);
    ranges.back().firstIndex = first;
    ranges.back().indexCount = uint32_t(indices.size()) - first;
  }
  _gl.Send(GL_ELEMENT_ARRAY_BUFFER, _quadIndices, indices.data(), indices.size() * sizeof(uint32_t));
  for (const QuadBatch::Range& range : ranges) DrawRange(range);
}

}  // namespace Engine
