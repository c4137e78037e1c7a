#include "Editor/ScreenshotCapture.h"

#include "Behaviours/SkinKinds.h"
#include "Database/CurrentGame.h"
#include "Database/ThumbnailCache.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/PreviewRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBase.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/World.h"
#include "Runtime/WorldTemplate.h"

namespace Kelbo {
namespace {

// Puts things back as they were, however the picture went.
template <class Restore>
class Finally {
 public:
  explicit Finally(Restore restore) : _restore(std::move(restore)) {}
  Finally(const Finally&) = delete;
  ~Finally() { _restore(); }

 private:
  Restore _restore;
};

// Greys and outlines are for whoever edits.
struct EditorColors {
  uint32_t blockoutLayers, outlineLayers;
  Engine::GreyscaleOverlay worldGreyscale, instanceGreyscale;

  static EditorColors Replace(const EditorColors& wanted) {
    auto& world = Engine::RenderWorld::Get();
    return {std::exchange(world.blockoutLayers, wanted.blockoutLayers),
            std::exchange(world.outlineLayers, wanted.outlineLayers),
            std::exchange(world.worldGreyscale, wanted.worldGreyscale),
            std::exchange(world.instanceGreyscale, wanted.instanceGreyscale)};
  }
};

// The same light from everywhere, and a sun that shows all shapes alike.
class PictureLight {
 public:
  explicit PictureLight(Engine::SceneObject* sun) : _sun(sun) {
    if (sun) _rotation = sun->transform.Rotation();
    auto& environment = Engine::RenderWorld::Get().environment;
    environment.ambientSky = environment.ambientEquator = environment.ambientGround =
        Engine::Environment().ambientSky;
    if (sun) sun->transform.SetEuler({50, -140, 0});
  }
  PictureLight(const PictureLight&) = delete;
  ~PictureLight() {
    Engine::RenderWorld::Get().environment = _environment;
    if (_sun) _sun->transform.SetRotation(_rotation);
  }

 private:
  Engine::Environment _environment = Engine::RenderWorld::Get().environment;
  Engine::SceneObject* _sun;
  Engine::Quaternion _rotation;
};

// What players do not see when the game begins.
class HiddenLooks {
 public:
  HiddenLooks() {
    for (const auto* skin : Engine::App::Current().scenes.FindAll<InstanceSkin>()) {
      const bool isForMakers =
          dynamic_cast<const InstanceSkinEditor*>(skin) || dynamic_cast<const InstanceSkinHidden*>(skin);
      const bool isSeen = !isForMakers && skin->IsMeantToBeSeen() && skin->GetInstance().IsInstanceEnabled();
      Engine::SceneObject* look = skin->CurrentSkinInstance();
      if (isSeen || !look || !look->IsActive()) continue;
      look->SetActive(false);
      _hidden.emplace_back(look);
    }
  }
  HiddenLooks(const HiddenLooks&) = delete;
  ~HiddenLooks() {
    for (const auto& look : _hidden)
      if (look) look->SetActive(true);
  }

 private:
  std::vector<Engine::Ref<Engine::SceneObject>> _hidden;
};

void Upload(const TexturePointer& picture, ThumbnailType type, const std::string& gameGuid,
            const std::string& assetGuid) {
  ThumbnailUtils::Upload(picture, type, gameGuid, assetGuid).Detach();
}

}  // namespace

// ---- Of models

TexturePointer ScreenshotCapture::TakeThumbnail(const Models& models,
                                                Engine::Vector3 captureDirection) const {
  auto& renderer = Engine::PreviewRenderer::Get();
  const Engine::PreviewRenderer settings = renderer;
  const EditorColors colors = EditorColors::Replace({});
  const Finally restore([&] {
    renderer = settings;
    EditorColors::Replace(colors);
  });
  renderer.background = Engine::Color::Clear;
  renderer.orthographic = true;
  renderer.direction = captureDirection;
  renderer.daylight = false;
  const PictureLight light(lightTransform.Get());
  const HiddenLooks hidden;
  return renderer.Render(models, thumbnailSize);
}

void ScreenshotCapture::CaptureThumbnail(const Models& models, ThumbnailType type, std::string gameGuid,
                                         std::string assetGuid, Engine::Vector3 captureDirection) const {
  const TexturePointer picture = TakeThumbnail(models, captureDirection);
  _thumbnailCache->CacheThumbnail(ThumbnailCache::KeyOf(type, gameGuid, assetGuid), picture);
  Upload(picture, type, gameGuid, assetGuid);
}

// ---- Of the screen

Engine::Task<TexturePointer> ScreenshotCapture::TakeScreenshot() {
  co_await Engine::Wait::EndOfFrame();
  auto* renderer = Engine::App::Current().FindSystem<Engine::Renderer>();
  if (!renderer || !renderer->CanDraw()) throw Engine::Error("There is no screen to take a picture of.");
  const TexturePointer shown = renderer->Capture();
  auto picture = std::make_shared<Engine::Texture>(shown->Width(), shown->Height());
  std::vector<Engine::Color32> pixels(shown->Pixels().begin(), shown->Pixels().end());
  for (Engine::Color32& pixel : pixels) pixel.a = 255;
  picture->SetPixels(pixels);
  picture->Apply();
  co_return picture;
}

Engine::Task<> ScreenshotCapture::CaptureScreenshot(std::string gameGuid) {
  const Engine::Ref<Engine::Camera> camera = editModeCamera;
  const uint32_t originalCameraMask = camera ? camera->cullingMask : 0;
  const EditorColors colors = EditorColors::Replace({});
  const Engine::Ref<ScreenshotCapture> self = this;
  const Finally restore([&] {
    if (camera) camera->cullingMask = originalCameraMask;
    if (!self) return;
    EditorColors::Replace(colors);
    self->onCaptureScreenshotEnd();
  });
  onCaptureScreenshotStart();
  if (camera) camera->cullingMask &= ~screenshotCullingMask;
  const HiddenLooks hidden;

  const Engine::Task<TexturePointer> taking = TakeScreenshot();
  const TexturePointer picture = co_await taking;
  _thumbnailCache->CacheThumbnail(gameGuid, picture);
  Upload(picture, ThumbnailType::Draft, gameGuid, gameGuid);
}

Engine::Task<TexturePointer> ScreenshotCapture::CaptureScreenshotLocal() {
  onCaptureScreenshotStart();
  const Engine::Ref<ScreenshotCapture> self = this;
  const Finally restore([&] {
    if (self) self->onCaptureScreenshotEnd();
  });
  const Engine::Task<TexturePointer> taking = TakeScreenshot();
  const TexturePointer picture = co_await taking;
  co_return picture;
}

// ---- CaptureWorldThumbnail

void CaptureWorldThumbnail::Capture() const {
  const auto& world = roomManager->CurrentWorld();
  if (!world || !roomManager->CurrentBuilder()) return;
  screenshotCapture->CaptureThumbnail({&roomManager->CurrentBuilder()->Object(), stageRoot.Get()},
                                      ThumbnailType::Room, StateOf<CurrentGame>()->Guid(), world->Guid(),
                                      captureDirection);
}

TexturePointer CaptureWorldThumbnail::CaptureTemplate(const WorldTemplate& worldTemplate) const {
  return CaptureLevel(worldTemplate.levels.front()->CreateLevel(*StateOf<RuntimeLibrary>()));
}

// The editor's own builders may show the open world.
TexturePointer CaptureWorldThumbnail::CaptureLevel(const std::shared_ptr<LevelBase>& level) const {
  RuntimeLibrary library;
  library.AddCustomRuntime(level);
  WorldData data;
  data.levelGuid = level->guid;
  World world;
  world.ReadFrom(data, library);

  Engine::SceneObject& model = GetScene().Create("Model");
  const Engine::Ref<Engine::SceneObject> owned = &model;
  const Finally restore([&] { owned->DestroyNow(); });
  LevelBuilderBase& builder = level->type->addBuilder(model);
  builder.Initialize(world);
  for (builder.Rebuild(); builder.IsComing();) builder.OnLateUpdate();
  return screenshotCapture->TakeThumbnail({&model}, captureDirection);
}

}  // namespace Kelbo
