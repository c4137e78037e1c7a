#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Math/Rect.h"
#include "Engine/Math/Vector2Int.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Rendering/Sharpness.h"

namespace Engine {

class Camera;
class GpuDevice;
class RenderTarget;
class RenderWorld;
class Texture;
class Visual;
class Window;

struct RendererOptions {
  Vector2Int size{1280, 720};
  // No window: frames are drawn only when someone asks for a picture.
  bool hasWindow = false;
  std::string title = "Kelbo";
  // For each pixel of the world; more make smoother edges. With 1 they are
  // smoothed afterwards, which looks a little coarser.
  int samples = 4;
};

// Draws the `RenderWorld` of the running app, in a window or for pictures.
// Without a usable OpenGL everything else runs on; pictures then stay empty.
class Renderer {
 public:
  explicit Renderer(const RendererOptions& options = {});
  Renderer(const Renderer&) = delete;
  ~Renderer();

  // To save energy the window may show only every nth frame. With 0 nothing is drawn at all, as
  // where nothing can be.
  int drawEvery = 1;

  // Of what `Show` leaves on the screen; pictures have all pixels.
  Sharpness sharpness;

  // False where nothing can be drawn. Starts OpenGL if that has not happened yet.
  bool CanDraw();

  // Brings the window up to date, which costs as much as has changed since the last time.
  // Runs by itself in each frame if there is a window; else only `Shown` tells what it did.
  void Show();
  // How many calls of `Show` in a row found nothing to draw.
  int StillFrames() const { return _stillFrames; }
  // What `Show` left on the screen; for runs without a window.
  std::shared_ptr<Texture> Shown();

  // Draws all that the screen would show, without showing it.
  void DrawFrame();
  // The frame as it shows, or would show, on the screen.
  std::shared_ptr<Texture> Capture();
  // Draws one camera's picture now, into its target.
  void Draw(Camera& camera);
  // Draws these, and nothing else, into the target.
  void DrawOnly(const std::vector<Visual*>& visuals, const class RenderView& view, RenderTarget& target,
                const Color& background);
  // Draws quads by themselves. `area`, in their coordinates, fills the target.
  void DrawQuads(const std::function<void(QuadBatch&)>& draw, const Rect& area, RenderTarget& target,
                 const Color& background);
  void Read(RenderTarget& target);

 private:
  struct Gpu;
  using Clock = std::chrono::steady_clock;

  void FitScreen();
  // True if it looks different from before.
  bool DrawWorld(float scale, bool always = false);
  void DrawCameras(bool isCoarse);
  void DrawStretched(Camera& camera);
  void DrawScreen(RenderTarget& picture, const Rect& area);
  std::shared_ptr<Texture> Copy(RenderTarget& picture);
  // True if solid things show.
  bool DrawCamera(Camera& camera, RenderTarget& target);
  bool UpdateLookup();
  void Finish(const struct FinishPrograms& programs, const RenderTarget& seen, bool smoothsEdges);
  void FillScreen(const struct GpuProgram& program, const RenderTarget& seen);
  void DrawSpeedLines(RenderTarget& picture);
  void KeepPace(float seconds);

  RenderWorld& _world;
  Window* _window = nullptr;
  int _samples;
  Clock::time_point _frameStart;
  float _pace = 0;  // seconds for a frame, lately
  int _stillFrames = 0;
  bool _hasFailed = false;
  std::unique_ptr<Gpu> _gpu;
};

// Writes the last frame as a PNG file. Throws if there is no picture or no file.
void SaveScreenshot(const std::string& path);

}  // namespace Engine
