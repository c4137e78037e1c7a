#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "Engine/Rendering/GlCommands.h"
#include "Engine/Rendering/GlContext.h"
#include "Engine/Rendering/Texture.h"

namespace Engine {

class Mesh;
class RenderTarget;

// Names of OpenGL objects whose owners are gone. They are deleted when the
// device is used next, since that needs its context.
struct GpuTrash {
  std::vector<uint32_t> textures, buffers, vertexArrays, frameBuffers, renderBuffers;
};

// What a target is drawn on: a depth buffer, and with several samples for each
// pixel a colour buffer, too, which has to be copied into the texture. With one
// sample the depth is a texture, so that it can be read.
struct GpuSurface {
  uint32_t frameBuffer = 0, color = 0, depth = 0, depthTexture = 0;
  int samples = 0;
  Vector2Int size;
};

// A texture's copy on the device.
class GpuTexture {
 public:
  explicit GpuTexture(std::weak_ptr<GpuTrash> trash);
  ~GpuTexture();

  uint32_t id = 0;
  uint32_t version = 0;
  // No other picture on the device has or had the same.
  uint64_t stamp = 0;
  int width = 0, height = 0;
  TextureFilter filter = TextureFilter::Point;
  TextureWrap wrap = TextureWrap::Clamp;
  // Of render targets only.
  uint32_t frameBuffer = 0;
  GpuSurface surface;
  std::weak_ptr<GpuTrash> trash;
};

// A mesh's copy on the device.
class GpuMesh {
 public:
  struct Part {
    uint32_t mode, firstIndex, indexCount;
  };

  explicit GpuMesh(std::weak_ptr<GpuTrash> trash);
  ~GpuMesh();

  uint32_t vertexArray = 0, vertices = 0, indices = 0;
  uint32_t version = 0;
  uint64_t stamp = 0;       // as of textures
  std::vector<Part> parts;  // by sub-mesh
  std::weak_ptr<GpuTrash> trash;
};

enum class Uniform : uint8_t {
  Texture,
  Shadow,
  Lookup,
  Depth,
  TexturePlace,
  Look,
  Color,
  Top,
  Bottom,
  Matrix,
  Count
};

struct GpuProgram {
  uint32_t id = 0;
  std::array<int, size_t(Uniform::Count)> locations;
  int At(Uniform uniform) const { return locations[size_t(uniform)]; }
};

// What one OpenGL context holds. Pixels and geometry go up when first needed.
class GpuDevice {
 public:
  explicit GpuDevice(std::unique_ptr<GlContext> context);
  GpuDevice(const GpuDevice&) = delete;
  ~GpuDevice();

  GlContext& Context() { return *_context; }
  // Must come before any drawing.
  void Begin();
  // The processor draws, without a graphics card.
  bool IsSoftware() const;

  // All drawing goes through it.
  GlCommands gl;

  // Another number whenever the texture looks different.
  uint64_t StampOf(const Texture* texture) { return Upload(texture).stamp; }
  // A white pixel stands for none.
  void Bind(int unit, const Texture* texture);
  // Of a target with one sample.
  void BindDepth(int unit, const RenderTarget& target);
  // Everything drawn from here on goes into the target.
  void DrawInto(RenderTarget& target);
  // Copies what was drawn, stretched to the other's size. A target with several samples must
  // be copied, if only into itself, before its picture can be used.
  void Copy(RenderTarget& from, RenderTarget& to);
  // The same with the depth; between targets with one sample.
  void CopyDepth(RenderTarget& from, RenderTarget& to);
  // Fills the target's readable pixels.
  void Read(RenderTarget& target);
  const GpuMesh& Upload(const Mesh& mesh);
  void Bind(const GpuMesh& mesh);

  // Throws with the compiler's words.
  GpuProgram Compile(const std::string& vertexShader, const std::string& fragmentShader);

 private:
  GpuTexture& Upload(const Texture* texture);
  void MakeSurface(GpuTexture& gpu, int samples);

  std::unique_ptr<GlContext> _context;
  std::shared_ptr<GpuTrash> _trash;
  std::vector<uint32_t> _programs;
  uint64_t _lastStamp = 0;
  Texture _white{1, 1};
};

}  // namespace Engine
