#include "Engine/Rendering/Renderer.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <chrono>

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/Grading.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Shaders.h"
#include "Engine/Rendering/ShownQuads.h"
#include "Engine/Rendering/Visual.h"
#include "Engine/Rendering/Window.h"
#include "Engine/Rendering/WorldPainter.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

void SetMatrix(int location, Matrix4 matrix) { glUniformMatrix4fv(location, 1, GL_FALSE, matrix.Data()); }

// The pixels that it fills there.
Rect AreaOf(const Camera& camera, const RenderTarget& target) {
  const Vector2 size(float(target.Width()), float(target.Height()));
  return {camera.viewport.x * size.x, camera.viewport.y * size.y, camera.viewport.width * size.x,
          camera.viewport.height * size.y};
}

Vector2Int Scaled(Vector2Int size, float scale) {
  return {std::max(RoundToInt(float(size.x) * scale), 1), std::max(RoundToInt(float(size.y) * scale), 1)};
}

void Fit(RenderTarget& target, Vector2Int size) {
  if (target.Width() != size.x || target.Height() != size.y) target.Resize(size.x, size.y);
}

float SecondsSince(std::chrono::steady_clock::time_point start) {
  return std::chrono::duration<float>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace

// Bring the world's picture to the screen: all of it, all of it while marking edges,
// just the marked edges, smoothed, or all of one that has fewer pixels.
struct FinishPrograms {
  GpuProgram all, marking, edges, stretched;
};

struct Renderer::Gpu {
  Gpu(std::unique_ptr<GlContext> context, int samples)
      : device(std::move(context)),
        painter(device),
        finish{CompileFinish(Shaders::KeepColor), CompileFinish(Shaders::TurnColor),
               CompileFinish(Shaders::LookUpColor)} {
    // Several samples take the processor more time than all else together.
    world.samples = device.IsSoftware() ? 1 : samples;
    isSoftware = device.IsSoftware();
    window.isWindow = device.Context().Size().x > 0;
    glGenTextures(1, &lookup);
    glGenVertexArrays(1, &emptyArray);
  }
  ~Gpu() {
    glDeleteTextures(1, &lookup);
    glDeleteVertexArrays(1, &emptyArray);
  }

  FinishPrograms CompileFinish(const std::string& grading) {
    const auto compile = [&](const std::string& color, const std::string& result) {
      return device.Compile(Shaders::ScreenVertex, Shaders::ScreenInput + color + grading + result);
    };
    return {compile(Shaders::PlainColor, Shaders::ShowColor),
            compile(Shaders::PlainColor, Shaders::MarkEdges),
            compile(Shaders::SmoothColor, Shaders::ShowColor),
            compile(Shaders::StretchedColor, Shaders::ShowColor)};
  }
  const FinishPrograms& CurrentFinish() const { return finish[table.IsNeutral() ? 0 : table.matrix ? 1 : 2]; }

  GpuDevice device;
  WorldPainter painter;
  // What the cameras see, and the finished picture: in the window, to be read, or kept
  // while only little of it changes.
  RenderTarget world{1, 1}, window{1, 1}, screen{1, 1}, kept{1, 1};
  // What they see while there is no time for all pixels, before and after smoothing its edges.
  RenderTarget coarse{1, 1}, smoothed{1, 1};
  RenderTarget* seen = &world;  // the one that counts
  bool isGraded = false;        // it has its last colours already
  bool isSoftware = false;
  bool hasSolids = false;  // in the world's picture
  uint64_t version = 1;    // grows when something below the overlays changes
  bool hadSpeedLines = false;
  ShownQuads overlays;
  uint64_t shownVersion = 0, keptVersion = 0;
  FinishPrograms finish[3];  // keeping colours, turning them by a matrix, looking them up
  GradingTable table;
  uint32_t lookup = 0, emptyArray = 0;
  QuadBatch quads;
};

Renderer::Renderer(const RendererOptions& options) : _world(RenderWorld::Get()), _samples(options.samples) {
  _world.screenSize = options.size;
  if (!options.hasWindow) return;
  auto window = std::make_unique<Window>(options.title, options.size);
  _window = window.get();
  _gpu = std::make_unique<Gpu>(std::move(window), _samples);
  App::Current().frame.Add(FramePhase::Input, [this] {
    _frameStart = Clock::now();
    // A window that is folded away has no size.
    if (const Vector2Int size = _window->Size(); size.x > 0 && size.y > 0) _world.screenSize = size;
  });
  App::Current().frame.Add(FramePhase::Draw, [this] {
    // Nobody would save by waiting longer for a change.
    if (drawEvery > 1 && _stillFrames == 0 && App::Current().clock.FrameCount() % drawEvery) return;
    const auto start = Clock::now();
    // Of what came before, only so much counts: fewer pixels cannot make up for more.
    _frameStart = std::max(_frameStart, start - std::chrono::milliseconds(8));
    Show();
    if (_stillFrames == 0) KeepPace(SecondsSince(start));
  });
}

// Several samples are what a slow machine can best do without.
void Renderer::KeepPace(float seconds) {
  constexpr float TooSlow = 0.03f, Memory = 0.05f;
  _pace = Lerp(_pace, seconds, Memory);
  if (_pace > TooSlow) _gpu->world.samples = 1;
}

Renderer::~Renderer() {
  if (_gpu) _gpu->device.Begin();
}

bool Renderer::CanDraw() {
  if (drawEvery == 0) return false;
  if (_gpu || _hasFailed) return _gpu != nullptr;
  auto context = MakeOffscreenContext();
  _hasFailed = !context;
  if (context) _gpu = std::make_unique<Gpu>(std::move(context), _samples);
  return !_hasFailed;
}

void Renderer::Show() {
  if (!CanDraw()) return;
  Gpu& gpu = *_gpu;
  FitScreen();
  if (sharpness.ComesToRest(DrawWorld(sharpness.Scale()))) DrawWorld(1);
  const Vector2 size(_world.screenSize);
  const Rect changed = gpu.overlays.Change(
      gpu.painter.Overlays(), [&](const Texture* texture) { return gpu.device.StampOf(texture); });
  if (gpu.shownVersion != gpu.version) {
    DrawScreen(gpu.window, {{}, size});
    if (_window && gpu.isSoftware) {
      glFinish();  // showing it may mean to wait for the display
      sharpness.Judge(SecondsSince(_frameStart));
    }
  } else if (changed != Rect() || gpu.device.Context().IsDamaged()) {
    // Above a world that stands still, the rest of the picture is drawn only once.
    const Rect area = gpu.keptVersion == gpu.version ? changed : Rect({}, size);
    if (area != Rect()) DrawScreen(gpu.kept, area);
    gpu.keptVersion = gpu.version;
    gpu.device.Copy(gpu.kept, gpu.window);
  } else {
    ++_stillFrames;
    return;
  }
  gpu.shownVersion = gpu.version;
  _stillFrames = 0;
  gpu.device.Context().Present();
}

void Renderer::DrawFrame() {
  FitScreen();
  DrawWorld(1, true);
  DrawScreen(_gpu->screen, {{}, Vector2(_world.screenSize)});
}

void Renderer::FitScreen() {
  Gpu& gpu = *_gpu;
  gpu.device.Begin();
  for (RenderTarget* target : {&gpu.world, &gpu.window, &gpu.screen, &gpu.kept})
    Fit(*target, _world.screenSize);
}

// All that lies below the overlays, unless it would look as it does.
bool Renderer::DrawWorld(float scale, bool always) {
  Gpu& gpu = *_gpu;
  const bool isCoarse = scale < 1;
  if (isCoarse)
    for (RenderTarget* target : {&gpu.coarse, &gpu.smoothed}) Fit(*target, Scaled(_world.screenSize, scale));
  const bool hasOtherColors = UpdateLookup();
  const bool hasDrawn =
      gpu.device.gl.Repeat([&] { DrawCameras(isCoarse); }, always || (isCoarse && hasOtherColors));
  glFlush();
  gpu.painter.CollectOverlays(_world.Visuals());
  const ScreenPass* lines = _world.FindScreenPass("AnimeSpeedLines");
  const bool hasSpeedLines = lines && lines->enabled;
  if (hasDrawn || hasOtherColors || hasSpeedLines || gpu.hadSpeedLines) ++gpu.version;
  gpu.hadSpeedLines = hasSpeedLines;
  return hasDrawn;
}

void Renderer::DrawCameras(bool isCoarse) {
  Gpu& gpu = *_gpu;
  std::vector<Camera*> cameras;
  for (Camera* camera : _world.Cameras())
    if (camera->IsLive()) cameras.push_back(camera);
  // Pictures within the picture come first.
  std::stable_sort(cameras.begin(), cameras.end(), [](const Camera* a, const Camera* b) {
    return std::pair(!a->target, a->order) < std::pair(!b->target, b->order);
  });
  if (cameras.empty() || cameras.back()->target) {
    gpu.device.DrawInto(gpu.world);
    gpu.device.gl(glClearColor, 0, 0, 0, 1);
    gpu.device.gl(glClear, GL_COLOR_BUFFER_BIT);
  }
  gpu.hasSolids = false;
  gpu.seen = &gpu.world;
  gpu.isGraded = false;
  for (Camera* camera : cameras)
    if (camera->target)
      DrawCamera(*camera, *camera->target);
    else if (isCoarse && camera == cameras.back())
      DrawStretched(*camera);
    else
      gpu.hasSolids |= DrawCamera(*camera, isCoarse ? gpu.coarse : gpu.world);
  if (gpu.world.samples > 1) gpu.device.Copy(gpu.world, gpu.world);
}

// The world with fewer pixels, but what is to be read with all of them.
void Renderer::DrawStretched(Camera& camera) {
  Gpu& gpu = *_gpu;
  const RenderView view(camera);
  gpu.hasSolids |= gpu.painter.DrawCoarse(_world, view, _world.Visuals(), gpu.coarse,
                                          AreaOf(camera, gpu.coarse), {camera.clear, camera.background});
  const bool hasMore = gpu.painter.HasSharpThings(_world, view);
  gpu.seen = &gpu.coarse;
  if (gpu.hasSolids) {
    // Colours are changed last, but here that costs least.
    gpu.isGraded = !hasMore;
    gpu.device.DrawInto(gpu.smoothed);
    Finish(gpu.isGraded ? gpu.CurrentFinish() : gpu.finish[0], gpu.coarse, true);
    gpu.seen = &gpu.smoothed;
  }
  gpu.hasSolids = false;  // whose edges are not smooth
  if (!hasMore) return;
  gpu.device.Copy(*gpu.seen, gpu.world);
  gpu.device.CopyDepth(gpu.coarse, gpu.world);
  gpu.painter.DrawSharp(_world, view, _world.Visuals(), gpu.world, AreaOf(camera, gpu.world));
  gpu.seen = &gpu.world;
}

// Leaves the picture as it is outside the area.
void Renderer::DrawScreen(RenderTarget& picture, const Rect& area) {
  Gpu& gpu = *_gpu;
  gpu.device.DrawInto(picture);
  const int left = FloorToInt(area.x) - 1, bottom = FloorToInt(area.y) - 1;
  glScissor(left, bottom, CeilToInt(area.Max().x) + 1 - left, CeilToInt(area.Max().y) + 1 - bottom);
  glEnable(GL_SCISSOR_TEST);
  Finish(gpu.isGraded ? gpu.finish[0] : gpu.CurrentFinish(), *gpu.seen,
         gpu.hasSolids && gpu.world.samples <= 1);
  if (gpu.hadSpeedLines) DrawSpeedLines(picture);
  gpu.painter.DrawOverlays(picture, area);
  glDisable(GL_SCISSOR_TEST);
}

bool Renderer::DrawCamera(Camera& camera, RenderTarget& target) {
  return _gpu->painter.Draw(_world, RenderView(camera), _world.Visuals(), target, AreaOf(camera, target),
                            {camera.clear, camera.background});
}

void Renderer::Draw(Camera& camera) {
  if (!camera.target) throw ArgumentError("Only a camera with a target draws at once.");
  if (!CanDraw()) return;
  _gpu->device.Begin();
  DrawCamera(camera, *camera.target);
}

// True if colours change in another way than before.
bool Renderer::UpdateLookup() {
  Gpu& gpu = *_gpu;
  if (!gpu.table.Update(_world)) return false;
  if (gpu.table.IsNeutral()) return true;
  glActiveTexture(GL_TEXTURE2);
  glBindTexture(GL_TEXTURE_3D, gpu.lookup);
  constexpr int Size = GradingTable::Size;
  glTexImage3D(GL_TEXTURE_3D, 0, GL_RGBA8, Size, Size, Size, 0, GL_RGBA, GL_UNSIGNED_BYTE,
               gpu.table.colors.data());
  glTexParameteri(GL_TEXTURE_3D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
    glTexParameteri(GL_TEXTURE_3D, side, GL_CLAMP_TO_EDGE);
  return true;
}

// Brings what the cameras saw into the picture, in graded colours. Smoothing its edges
// takes the place of several samples; since few pixels lie there, it costs little.
void Renderer::Finish(const FinishPrograms& programs, const RenderTarget& seen, bool smoothsEdges) {
  GlCommands& gl = _gpu->device.gl;
  if (!smoothsEdges) {
    gl(glDisable, GL_DEPTH_TEST);
    return FillScreen(seen.Width() < _world.screenSize.x ? programs.stretched : programs.all, seen);
  }
  _gpu->device.BindDepth(3, seen);
  gl(glEnable, GL_DEPTH_TEST);
  gl(glDepthMask, GL_TRUE);
  gl(glDepthFunc, GL_ALWAYS);
  FillScreen(programs.marking, seen);
  gl(glDepthMask, GL_FALSE);
  gl(glDepthFunc, GL_LESS);
  FillScreen(programs.edges, seen);
  gl(glDepthFunc, GL_LEQUAL);
}

void Renderer::FillScreen(const GpuProgram& program, const RenderTarget& seen) {
  GlCommands& gl = _gpu->device.gl;
  gl(glUseProgram, program.id);
  if (_gpu->table.matrix) gl(SetMatrix, program.At(Uniform::Matrix), *_gpu->table.matrix);
  gl(glActiveTexture, GL_TEXTURE2);
  gl(glBindTexture, GL_TEXTURE_3D, _gpu->lookup);
  _gpu->device.Bind(0, &seen);
  gl(glDisable, GL_CULL_FACE);
  gl(glDisable, GL_BLEND);
  gl(glBindVertexArray, _gpu->emptyArray);
  gl(glDrawArrays, GL_TRIANGLES, 0, 3);
}

// Thin white wedges that point from the edges to the middle and flicker.
void Renderer::DrawSpeedLines(RenderTarget& picture) {
  constexpr int Count = 130;
  constexpr float PicturesPerSecond = 12;
  Random random(1 + uint64_t(App::Current().clock.UnscaledTime() * PicturesPerSecond));
  const Vector2 middle = Vector2(_world.screenSize) / 2;
  const float reach = middle.Length() * 1.1f;
  QuadBatch& quads = _gpu->quads;
  quads.Begin({});
  for (int i = 0; i < Count; ++i) {
    const float angle = random.Range(0.0f, 2 * Pi), width = random.Range(0.004f, 0.016f);
    const auto at = [&](float turn, float distance) {
      return Vector3(middle + Vector2(std::cos(turn), std::sin(turn)) * distance);
    };
    const Color32 color{255, 255, 255, uint8_t(random.Range(90, 200))};
    quads.AddPolygon(
        std::array<QuadVertex, 3>{{{at(angle, reach * random.Range(0.42f, 0.75f)), {}, {255, 255, 255, 0}},
                                   {at(angle - width, reach), {}, color},
                                   {at(angle + width, reach), {}, color}}});
  }
  _gpu->painter.DrawScreenQuads(quads, {Vector2::Zero, Vector2(_world.screenSize)}, picture);
}

std::shared_ptr<Texture> Renderer::Capture() {
  if (!CanDraw())
    return std::make_shared<Texture>(_world.screenSize.x, _world.screenSize.y, Color32{0, 0, 0, 255});
  DrawFrame();
  return Copy(_gpu->screen);
}

std::shared_ptr<Texture> Renderer::Shown() { return Copy(_gpu->window); }

std::shared_ptr<Texture> Renderer::Copy(RenderTarget& picture) {
  _gpu->device.Begin();
  _gpu->device.Read(picture);
  std::vector<Color32> pixels(picture.Pixels().begin(), picture.Pixels().end());
  // A screen has nothing behind it.
  for (Color32& pixel : pixels) pixel.a = 255;
  return std::make_shared<Texture>(picture.Width(), picture.Height(), std::move(pixels));
}

void Renderer::DrawOnly(const std::vector<Visual*>& visuals, const RenderView& view, RenderTarget& target,
                        const Color& background) {
  if (!CanDraw()) return;
  _gpu->device.Begin();
  _gpu->painter.Draw(_world, view, visuals, target, Rect(0, 0, target.Width(), target.Height()),
                     {Camera::Clear::Color, background});
}

void Renderer::DrawQuads(const std::function<void(QuadBatch&)>& draw, const Rect& area, RenderTarget& target,
                         const Color& background) {
  if (!CanDraw()) return;
  _gpu->device.Begin();
  _gpu->device.DrawInto(target);
  glDisable(GL_SCISSOR_TEST);
  glClearColor(background.r, background.g, background.b, background.a);
  glClear(GL_COLOR_BUFFER_BIT);
  QuadView view;
  view.pixelScale = target.Width() / std::max(area.width, 1e-6f);
  _gpu->quads.Begin(view);
  draw(_gpu->quads);
  _gpu->painter.DrawScreenQuads(_gpu->quads, area, target);
}

void Renderer::Read(RenderTarget& target) {
  if (!CanDraw()) return;
  _gpu->device.Begin();
  _gpu->device.Read(target);
}

void RenderTarget::Read() {
  if (Renderer* renderer = App::Current().FindSystem<Renderer>()) renderer->Read(*this);
}

void SaveScreenshot(const std::string& path) {
  Renderer& renderer = App::Current().System<Renderer>();
  if (!renderer.CanDraw()) throw Error("There is no picture to save: OpenGL ES 3 is missing.");
  ImageFile::SavePng(*renderer.Capture(), path);
}

}  // namespace Engine
