/*
 * Keeps copies of textures, meshes and render targets on one OpenGL context and brings them up to
 * date when they are used. Upload compares versions, sends what changed at once and gives the copy
 * a new stamp; binding then goes through `gl` with that stamp, so that a written picture differs
 * from the last one when its contents do. Targets get their frame buffers in DrawInto, which has
 * to come before their depth is bound or their picture is copied. Names of dropped copies gather
 * in the shared trash, which Begin empties once the context is current.
 */
#include "Engine/Rendering/GpuDevice.h"

#include <GLES3/gl3.h>

#include "Engine/Core/Errors.h"
#include "Engine/Rendering/Mesh.h"
#include "Engine/Rendering/RenderTarget.h"

namespace Engine {
namespace {

// The layout that Attribute describes to OpenGL. The fourth byte of the normal is only padding,
// which no attribute reads.
struct MeshVertex {
  Vector3 position;
  int8_t normal[4];
  Color32 color;
  Vector2 texCoord;
};

// With a buffer bound, OpenGL takes the pointer as an offset into it, hence the cast.
void Attribute(int index, int size, GLenum type, bool normalized, size_t offset) {
  glEnableVertexAttribArray(index);
  glVertexAttribPointer(index, size, type, normalized, sizeof(MeshVertex), reinterpret_cast<void*>(offset));
}

// Fills in what a mesh leaves out: normals point up and colours are white. Lists that are not
// empty need an entry for each position.
std::vector<MeshVertex> Pack(const Mesh& mesh) {
  std::vector<MeshVertex> vertices(mesh.positions.size());
  for (size_t i = 0; i < vertices.size(); ++i) {
    MeshVertex& vertex = vertices[i];
    vertex.position = mesh.positions[i];
    const Vector3 normal = mesh.normals.empty() ? Vector3::Up : mesh.normals[i];
    // Clamped first, since 1.2 * 127 = 152 would not fit into a signed byte; so 1.2 is stored as
    // 127, which the shader reads as 1.
    for (int axis = 0; axis < 3; ++axis)
      vertex.normal[axis] = int8_t(RoundToInt(Clamp(normal[axis], -1, 1) * 127));
    vertex.color = mesh.colors.empty() ? Color32{255, 255, 255, 255} : mesh.colors[i];
    if (!mesh.texCoords[0].empty()) vertex.texCoord = mesh.texCoords[0][i];
  }
  return vertices;
}

// Sub-meshes share one index buffer, and a part is counted in indices, not bytes. If 6 indices are
// there already, a quad 0 1 2 3 becomes 0 1 2 0 2 3 and the part starts at 6 with a count of 6.
// Indices left over after the last full quad are dropped.
GpuMesh::Part AppendIndices(const SubMesh& subMesh, std::vector<uint32_t>& indices) {
  // Looked up by Topology, so the order has to follow that enum; quads are drawn as triangles.
  static constexpr GLenum Modes[] = {GL_TRIANGLES, GL_TRIANGLES, GL_LINES, GL_LINE_STRIP, GL_POINTS};
  const uint32_t first = uint32_t(indices.size());
  if (subMesh.topology != Topology::Quads)
    indices.insert(indices.end(), subMesh.indices.begin(), subMesh.indices.end());
  else
    for (size_t i = 0; i + 4 <= subMesh.indices.size(); i += 4)
      for (int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(subMesh.indices[i + corner]);
  return {Modes[size_t(subMesh.topology)], first, uint32_t(indices.size()) - first};
}

void Delete(std::vector<uint32_t>& names, void (*function)(GLsizei, const GLuint*)) {
  if (!names.empty()) function(GLsizei(names.size()), names.data());
  names.clear();
}

// The caller owns the shader returned. A failed one is deleted before the throw, and its message
// is cut to what fits the buffer.
uint32_t CompileStage(GLenum stage, const std::string& source) {
  const uint32_t shader = glCreateShader(stage);
  const char* text = source.c_str();
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  GLint compiled = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
  if (compiled) return shader;
  char message[1024] = "";
  glGetShaderInfoLog(shader, sizeof message, nullptr, message);
  glDeleteShader(shader);
  throw Error(std::string("A shader does not compile: ") + message);
}

}  // namespace

GpuTexture::GpuTexture(std::weak_ptr<GpuTrash> deviceTrash) : trash(std::move(deviceTrash)) {
  glGenTextures(1, &id);
}

// May run while another context or none is current, so the names are only handed over. If the
// trash is gone, so is the device, and nothing is left to do. Plain textures hand over zeros for
// the frame and render buffers they never had; OpenGL ignores these when deleting.
GpuTexture::~GpuTexture() {
  auto bin = trash.lock();
  if (!bin) return;
  bin->textures.insert(bin->textures.end(), {id, surface.depthTexture});
  bin->frameBuffers.insert(bin->frameBuffers.end(), {frameBuffer, surface.frameBuffer});
  bin->renderBuffers.insert(bin->renderBuffers.end(), {surface.color, surface.depth});
}

GpuMesh::GpuMesh(std::weak_ptr<GpuTrash> deviceTrash) : trash(std::move(deviceTrash)) {
  glGenVertexArrays(1, &vertexArray);
  glGenBuffers(1, &vertices);
  glGenBuffers(1, &indices);
}

GpuMesh::~GpuMesh() {
  auto bin = trash.lock();
  if (!bin) return;
  bin->vertexArrays.push_back(vertexArray);
  bin->buffers.insert(bin->buffers.end(), {vertices, indices});
}

GpuDevice::GpuDevice(std::unique_ptr<GlContext> context)
    : _context(std::move(context)), _trash(std::make_shared<GpuTrash>()) {
  _context->MakeCurrent();
}

// Programs are handed out as plain ids that do not delete themselves, so they last until here.
// Begin makes the context current for that.
GpuDevice::~GpuDevice() {
  Begin();
  for (uint32_t program : _programs) glDeleteProgram(program);
}

void GpuDevice::Begin() {
  _context->MakeCurrent();
  Delete(_trash->textures, glDeleteTextures);
  Delete(_trash->buffers, glDeleteBuffers);
  Delete(_trash->vertexArrays, glDeleteVertexArrays);
  Delete(_trash->frameBuffers, glDeleteFramebuffers);
  Delete(_trash->renderBuffers, glDeleteRenderbuffers);
}

void GpuDevice::Bind(int unit, const Texture* texture) {
  // Comes before the calls below, as it may renew the stamp that they pass on.
  const GpuTexture& gpu = Upload(texture);
  gl(glActiveTexture, GL_TEXTURE0 + unit);
  // OpenGL does not get the stamp; it is there to be written down. New pixels keep the id, so
  // without it the calls would compare equal and the old picture would stay. The plus turns the
  // lambda into the plain function pointer that `gl` takes.
  gl(
      +[](uint32_t id, uint64_t) { glBindTexture(GL_TEXTURE_2D, id); }, gpu.id, gpu.stamp);
}

void GpuDevice::Bind(const GpuMesh& mesh) {
  gl(
      +[](uint32_t id, uint64_t) { glBindVertexArray(id); }, mesh.vertexArray, mesh.stamp);
}

// Uploads nothing: the depth texture exists only after DrawInto has made the target's surface.
void GpuDevice::BindDepth(int unit, const RenderTarget& target) {
  gl(glActiveTexture, GL_TEXTURE0 + unit);
  gl(glBindTexture, GL_TEXTURE_2D, target._gpu->surface.depthTexture);
}

// Goes by the renderer's name: llvmpipe and softpipe are Mesa's drivers that draw on the
// processor. Needs the context to be current.
bool GpuDevice::IsSoftware() const {
  const std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  return name.find("llvmpipe") != name.npos || name.find("softpipe") != name.npos;
}

// None and destroyed textures are replaced by the white pixel. Calls OpenGL directly even while
// `gl` is writing, so the pixels are in place before the written calls are replayed.
GpuTexture& GpuDevice::Upload(const Texture* shown) {
  const Texture& texture = shown && !shown->IsDestroyed() ? *shown : _white;
  auto& slot = texture._gpu;
  // A copy of another context, whose run has ended, is of no use.
  if (!slot || slot->trash.lock() != _trash) slot = std::make_shared<GpuTexture>(_trash);
  GpuTexture& gpu = *slot;
  if (gpu.version == texture._version && gpu.filter == texture.filter && gpu.wrap == texture.wrap) return gpu;
  // A change of filter or wrap alone gets a new stamp as well, as it looks different, but sends no
  // pixels.
  gpu.stamp = ++_lastStamp;
  glBindTexture(GL_TEXTURE_2D, gpu.id);
  if (gpu.version != texture._version) {
    const void* pixels = texture._pixels.data();
    // Storage of the same size is filled again; another size needs new storage.
    if (gpu.width == texture._width && gpu.height == texture._height)
      glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, gpu.width, gpu.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    else
      glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, texture._width, texture._height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                   pixels);
    gpu.width = texture._width;
    gpu.height = texture._height;
    gpu.version = texture._version;
  }
  gpu.filter = texture.filter;
  gpu.wrap = texture.wrap;
  const GLint filter = gpu.filter == TextureFilter::Linear ? GL_LINEAR : GL_NEAREST;
  const GLint wrap = gpu.wrap == TextureWrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  // Only level 0 is filled, so the filter must not be one that uses mipmaps, as OpenGL's default
  // does.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
  return gpu;
}

void GpuDevice::DrawInto(RenderTarget& target) {
  if (target.isWindow) {
    gl(glBindFramebuffer, GL_FRAMEBUFFER, 0);
  } else {
    GpuTexture& gpu = Upload(&target);
    const GpuSurface& surface = gpu.surface;
    // A new surface has 0 samples, so the first use gets here too, as does a target that was
    // resized by Upload.
    if (surface.size != Vector2Int(gpu.width, gpu.height) || surface.samples != target.samples)
      MakeSurface(gpu, target.samples);
    // What is drawn between the frames counts as new pixels for them.
    if (!gl.IsWriting()) gpu.stamp = ++_lastStamp;
    // While writing, the stamp is left as it is; a new one in each frame would make no two frames
    // compare equal.
    gl(
        +[](uint32_t id, uint64_t) { glBindFramebuffer(GL_FRAMEBUFFER, id); },
        surface.samples > 1 ? surface.frameBuffer : gpu.frameBuffer, gpu.stamp);
  }
  gl(glViewport, 0, 0, target._width, target._height);
}

// The first frame buffer draws straight into the texture. With several samples the second one,
// made of render buffers, is drawn into, and Copy brings its colours to the first.
void GpuDevice::MakeSurface(GpuTexture& gpu, int samples) {
  GpuSurface& surface = gpu.surface;
  // The names are made once and kept when size or samples change; only the storage behind them is
  // replaced.
  if (!gpu.frameBuffer) {
    glGenFramebuffers(1, &gpu.frameBuffer);
    glGenFramebuffers(1, &surface.frameBuffer);
    glGenRenderbuffers(1, &surface.color);
    glGenRenderbuffers(1, &surface.depth);
    glGenTextures(1, &surface.depthTexture);
  }
  surface.samples = samples;
  surface.size = {gpu.width, gpu.height};
  glBindFramebuffer(GL_FRAMEBUFFER, gpu.frameBuffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, gpu.id, 0);
  // Takes off a depth texture that may be left from a time with one sample; it is attached again
  // below if needed.
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, 0, 0);
  if (samples > 1) {
    glBindFramebuffer(GL_FRAMEBUFFER, surface.frameBuffer);
    glBindRenderbuffer(GL_RENDERBUFFER, surface.color);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, gpu.width, gpu.height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, surface.color);
    glBindRenderbuffer(GL_RENDERBUFFER, surface.depth);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH_COMPONENT24, gpu.width, gpu.height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, surface.depth);
  } else {
    glBindTexture(GL_TEXTURE_2D, surface.depthTexture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT32F, gpu.width, gpu.height, 0, GL_DEPTH_COMPONENT,
                 GL_FLOAT, nullptr);
    // OpenGL ES 3 cannot read depth through a linear filter unless it compares, and the default
    // filter would ask for mipmaps.
    for (auto [name, value] : {std::pair(GL_TEXTURE_MIN_FILTER, GL_NEAREST),
                               {GL_TEXTURE_MAG_FILTER, GL_NEAREST},
                               {GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE},
                               {GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE}})
      glTexParameteri(GL_TEXTURE_2D, name, value);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, surface.depthTexture, 0);
  }
  // Checks the frame buffer bound last, which is the one that will be drawn into.
  if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
    throw Error("A target of " + std::to_string(gpu.width) + " x " + std::to_string(gpu.height) +
                " pixels cannot be drawn into.");
}

// DrawInto prepares the destination and, outside of writing, renews its stamp. Its binding is then
// replaced: the copy goes into the texture itself, not into the buffers with several samples, so
// DrawInto has to be called again before drawing on.
void GpuDevice::Copy(RenderTarget& from, RenderTarget& to) {
  DrawInto(to);
  const GpuTexture& source = *from._gpu;
  const GpuSurface& surface = source.surface;
  const bool isStretched = from._width != to._width || from._height != to._height;
  gl(glBindFramebuffer, GL_READ_FRAMEBUFFER, surface.samples > 1 ? surface.frameBuffer : source.frameBuffer);
  gl(glBindFramebuffer, GL_DRAW_FRAMEBUFFER, to.isWindow ? 0 : to._gpu->frameBuffer);
  // The scissor rectangle would cut the copy, too. The test stays off afterwards.
  gl(glDisable, GL_SCISSOR_TEST);
  gl(glBlitFramebuffer, 0, 0, from._width, from._height, 0, 0, to._width, to._height, GL_COLOR_BUFFER_BIT,
     isStretched ? GL_LINEAR : GL_NEAREST);
}

void GpuDevice::CopyDepth(RenderTarget& from, RenderTarget& to) {
  DrawInto(to);
  gl(glBindFramebuffer, GL_READ_FRAMEBUFFER, from._gpu->frameBuffer);
  gl(glDisable, GL_SCISSOR_TEST);
  gl(glDepthMask, GL_TRUE);
  // OpenGL copies depth with the nearest filter only, even when stretched.
  gl(glBlitFramebuffer, 0, 0, from._width, from._height, 0, 0, to._width, to._height, GL_DEPTH_BUFFER_BIT,
     GL_NEAREST);
}

// Reads the texture, so a target with several samples gives what was last copied into it. The
// version stays the same, so Upload does not send these pixels back.
void GpuDevice::Read(RenderTarget& target) {
  DrawInto(target);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, target._gpu->frameBuffer);
  glReadPixels(0, 0, target._width, target._height, GL_RGBA, GL_UNSIGNED_BYTE, target._pixels.data());
}

// Any new version sends the whole mesh again, with all sub-meshes in one index buffer.
const GpuMesh& GpuDevice::Upload(const Mesh& mesh) {
  auto& slot = mesh._gpu;
  if (!slot || slot->trash.lock() != _trash) slot = std::make_shared<GpuMesh>(_trash);
  GpuMesh& gpu = *slot;
  if (gpu.version == mesh._version) return gpu;
  gpu.version = mesh._version;
  gpu.stamp = ++_lastStamp;
  const std::vector<MeshVertex> vertices = Pack(mesh);
  std::vector<uint32_t> indices;
  gpu.parts.clear();
  for (const SubMesh& subMesh : mesh.subMeshes) gpu.parts.push_back(AppendIndices(subMesh, indices));
  // Bound first, as it records the index buffer and the attributes set below. Each attribute also
  // remembers the vertex buffer bound at that moment.
  glBindVertexArray(gpu.vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, gpu.vertices);
  glBufferData(GL_ARRAY_BUFFER, vertices.size() * sizeof(MeshVertex), vertices.data(), GL_STATIC_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, gpu.indices);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size() * sizeof(uint32_t), indices.data(), GL_STATIC_DRAW);
  // The locations 0 to 3 have to match the inputs of the vertex shaders. Normalized bytes arrive
  // as fractions: a colour's 255 as 1.
  Attribute(0, 3, GL_FLOAT, false, offsetof(MeshVertex, position));
  Attribute(1, 3, GL_BYTE, true, offsetof(MeshVertex, normal));
  Attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(MeshVertex, color));
  Attribute(3, 2, GL_FLOAT, false, offsetof(MeshVertex, texCoord));
  return gpu;
}

GpuProgram GpuDevice::Compile(const std::string& vertexShader, const std::string& fragmentShader) {
  // In the order of Uniform, by which At looks them up; a new uniform needs its place in both.
  static constexpr const char* Names[] = {"uTexture", "uShadow", "uLookup", "uDepth",  "uTexturePlace",
                                          "uLook",    "uColor",  "uTop",    "uBottom", "uMatrix"};
  GpuProgram program;
  program.id = glCreateProgram();
  // Noted before anything can throw, so that the destructor also deletes a program that failed.
  _programs.push_back(program.id);
  for (auto [stage, source] :
       {std::pair(GL_VERTEX_SHADER, &vertexShader), {GL_FRAGMENT_SHADER, &fragmentShader}}) {
    const uint32_t shader = CompileStage(stage, *source);
    glAttachShader(program.id, shader);
    // Only marks the shader, which lives on as long as it is attached to the program.
    glDeleteShader(shader);
  }
  glLinkProgram(program.id);
  GLint linked = 0;
  glGetProgramiv(program.id, GL_LINK_STATUS, &linked);
  if (!linked) throw Error("A shader's stages do not fit together.");
  // Uniforms are set on the program in use.
  glUseProgram(program.id);
  // A name that the shaders do not use gives -1, and OpenGL ignores values set there.
  for (size_t i = 0; i < program.locations.size(); ++i)
    program.locations[i] = glGetUniformLocation(program.id, Names[i]);
  // Fixes the texture units, so Bind and BindDepth have to be given these same numbers.
  glUniform1i(program.At(Uniform::Texture), 0);
  glUniform1i(program.At(Uniform::Shadow), 1);
  glUniform1i(program.At(Uniform::Lookup), 2);
  glUniform1i(program.At(Uniform::Depth), 3);
  const GLuint block = glGetUniformBlockIndex(program.id, "View");
  // Shaders without the block are left alone; the others read it from binding point 0.
  if (block != GL_INVALID_INDEX) glUniformBlockBinding(program.id, block, 0);
  return program;
}

}  // namespace Engine
