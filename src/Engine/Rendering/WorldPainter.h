#pragma once

#include <array>
#include <memory>
#include <span>

#include "Engine/Math/Vector4.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/DrawList.h"
#include "Engine/Rendering/GpuDevice.h"
#include "Engine/Rendering/RenderTarget.h"
#include "Engine/Rendering/Shadows.h"

namespace Engine {

struct Environment;

// Draws the world as one view sees it, with OpenGL.
class WorldPainter {
 public:
  explicit WorldPainter(GpuDevice& device);
  WorldPainter(const WorldPainter&) = delete;
  ~WorldPainter();

  struct Backdrop {
    Camera::Clear clear = Camera::Clear::Sky;
    Color color;
  };
  // `area`: the target's pixels that the view fills. True if solid things show.
  bool Draw(const RenderWorld& world, const RenderView& view, std::span<Visual* const> visuals,
            RenderTarget& target, const Rect& area, const Backdrop& backdrop);
  // The same in two parts, between which the picture may be brought into another target: what
  // may do with few pixels, then texts, all that stands before them, and outlines.
  bool DrawCoarse(const RenderWorld& world, const RenderView& view, std::span<Visual* const> visuals,
                  RenderTarget& target, const Rect& area, const Backdrop& backdrop);
  void DrawSharp(const RenderWorld& world, const RenderView& view, std::span<Visual* const> visuals,
                 RenderTarget& target, const Rect& area);
  // Whether there is anything in the second part.
  bool HasSharpThings(const RenderWorld& world, const RenderView& view) const;
  // Lays what was collected, quads in screen pixels, over the target. Collecting needs no
  // device, so that it can go on while the world's pixels are filled.
  void CollectOverlays(std::span<Visual* const> visuals);
  const QuadBatch& Overlays() const { return _overlays.Quads(); }
  void DrawOverlays(RenderTarget& target, const Rect& seen);
  // `area` is what fills the target.
  void DrawScreenQuads(const QuadBatch& quads, const Rect& area, RenderTarget& target) {
    DrawScreenQuads(quads, area, target, area);
  }

 private:
  // As the shaders see it.
  struct ViewBlock {
    Matrix4 viewProjection, shadowMatrix;
    Vector4 eye, sunDirection, sunColor, ambientSky, ambientEquator, ambientGround, fogColor, fogRange;
  };

  void FillView(const RenderWorld& world, const RenderView& view, std::span<Visual* const> visuals);
  void DrawShadows(const RenderWorld& world, const RenderView& view, std::span<Visual* const> visuals);
  bool FitShadows(const RenderWorld& world, const RenderView& view, SunView& sun) const;
  void DrawCasters(uint32_t target, const RenderView& light, std::span<Visual* const> visuals, bool clears);
  uint32_t MakeShadowTarget(uint32_t& texture) const;
  void SendView();
  void Enter(RenderTarget& target, const Rect& area);
  void DrawSky(const Environment& environment, const RenderView& view);
  void DrawExtraPasses(const RenderWorld& world, const RenderView& view);
  void DrawOutlines(const RenderWorld& world, const RenderView& view, std::span<Visual* const> visuals,
                    RenderTarget& target, const Rect& area);
  RenderTarget& MaskFor(const RenderTarget& target);

  void SendInstances(const DrawList& list);
  // No shadows fall on a material whose "_Shadows" is 0. Where "_Holes" is 1, one looks through
  // what is clear in its texture.
  const GpuProgram& LitProgram(const Material& material, bool hasLook);
  void DrawBatches(std::span<const MeshBatch> batches);
  void DrawBatch(const MeshBatch& batch);
  void BeginEarly(size_t corners);
  void DrawSteps(const DrawList& list, std::span<const DrawList::Step> steps);
  // Leaves out what lies beside the part that is seen.
  void DrawScreenQuads(const QuadBatch& quads, const Rect& area, RenderTarget& target, const Rect& seen);
  void SendQuads(const QuadBatch& quads);
  void DrawRange(const QuadBatch::Range& range);

  GpuDevice& _device;
  GlCommands& _gl;
  std::array<GpuProgram, 16> _lit;
  GpuProgram _unlit, _depth, _quad, _lookedQuad, _sky, _plain, _outline;
  const bool _isSoftware;
  const int _shadowSize;
  size_t _waitingCorners = 0;
  uint32_t _viewBuffer = 0, _instanceBuffer = 0, _quadArray = 0, _quadVertices = 0, _quadIndices = 0;
  // Shadows of everything, and of what stands still.
  uint32_t _shadowMap = 0, _shadowTarget = 0, _stillMap = 0, _stillTarget = 0, _emptyArray = 0;
  SunView _sunView;
  StillCasters _casters;
  ViewBlock _view;
  // Of the view in hand, and of what is drawn beside it.
  DrawList _list, _extra, _overlays;
  std::shared_ptr<Mesh> _dome;
  std::shared_ptr<Material> _white;
  std::vector<std::unique_ptr<RenderTarget>> _masks;
};

}  // namespace Engine
