#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Vector2Int.h"

namespace Engine {

class Camera;
class Light;
class Material;
class SortingGroup;
class Texture;
class Visual;

// What surrounds a scene. Scene builders set it.
struct Environment {
  // The light that comes from everywhere: from above, from the side, from below.
  Color ambientSky{0.6f, 0.64f, 0.7f};
  Color ambientEquator{0.58f, 0.58f, 0.62f};
  Color ambientGround{0.48f, 0.45f, 0.44f};
  // None: a soft blue gradient.
  std::shared_ptr<Material> sky;
  // Things fade into the horizon between these distances; none if they are equal.
  float fogStart = 60, fogEnd = 260;
  // How far from the camera shadows reach.
  float shadowDistance = 35;
};

// Changes the colours of the finished world picture, but not of overlays.
struct ColorGrading {
  // A strip of n pictures of n x n pixels: red to the right, green upwards, blue
  // from picture to picture.
  std::shared_ptr<Texture> lookup;

  bool adjusts = false;
  float postExposure = 0;  // in stops
  float contrast = 0;      // -100..100, as is saturation
  Color filter = Color::White;
  float hueShift = 0;  // degrees
  float saturation = 0;
};

// Draws listed visuals once more, right after the opaque objects, with one
// material.
struct ExtraPass {
  std::vector<Ref<Visual>> visuals;
  std::shared_ptr<Material> material;
  // Off: only the first sub-mesh of each.
  bool allSubMeshes = true;
  bool enabled = true;
};

// Runs the whole picture through a material, right after the transparent
// objects: its main colour filters, "_Greyscale" (0..1) takes colour away.
struct ScreenPass {
  std::string name;
  std::shared_ptr<Material> material;
  bool enabled = false;
};

// Draws what lies on these layers in grey.
struct GreyscaleOverlay {
  uint32_t layers = 0;
  bool enabled = false;
};

// Everything that is to be drawn. Needs no display; the `Renderer` draws it.
class RenderWorld {
 public:
  RenderWorld();
  RenderWorld(const RenderWorld&) = delete;
  ~RenderWorld();

  // The one of the running app; made when first used.
  static RenderWorld& Get();

  // In pixels.
  Vector2Int screenSize{1280, 720};

  Environment environment;
  ColorGrading grading;

  // Layers that are drawn washed out, and layers whose objects get an outline.
  uint32_t blockoutLayers = 0;
  uint32_t outlineLayers = 0;
  Color outlineColor{1, 0.78f, 0.2f};
  GreyscaleOverlay worldGreyscale;
  GreyscaleOverlay instanceGreyscale;

  // They run in this order, for as long as they are listed.
  std::vector<std::shared_ptr<ExtraPass>> extraPasses;

  // Full-screen effects by name. "AnimeSpeedLines" is there from the start.
  std::vector<std::shared_ptr<ScreenPass>> screenPasses;
  // Null if there is none with that name.
  ScreenPass* FindScreenPass(std::string_view name) const;

  // What particles look like without a picture.
  const std::shared_ptr<Texture>& SoftDot();

  // In the order in which they were made, dead ones and models of templates
  // included.
  const std::vector<Visual*>& Visuals() const { return _visuals; }
  const std::vector<Camera*>& Cameras() const { return _cameras; }
  const std::vector<SortingGroup*>& Groups() const { return _groups; }
  Light* Sun() const;

  // Components enter and leave by themselves.
  void Add(Visual& visual) { _visuals.push_back(&visual); }
  void Add(Camera& camera) { _cameras.push_back(&camera); }
  void Add(Light& light) { _lights.push_back(&light); }
  void Add(SortingGroup& group) { _groups.push_back(&group); }
  void Remove(Visual& visual);
  void Remove(Camera& camera);
  void Remove(Light& light);
  void Remove(SortingGroup& group);

 private:
  std::shared_ptr<Texture> _softDot;
  std::vector<Visual*> _visuals;
  std::vector<Camera*> _cameras;
  std::vector<Light*> _lights;
  std::vector<SortingGroup*> _groups;
};

}  // namespace Engine
