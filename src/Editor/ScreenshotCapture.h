#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Database/ThumbnailUtils.h"
#include "Editor/ExitEditor.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Camera;
}

namespace Kelbo {

class LevelBase;
class RoomManager;
class ThumbnailCache;
class WorldTemplate;

// Takes the pictures by which players find games and worlds again. They show at once
// wherever they belong, and travel to the file store without anybody waiting.
class ScreenshotCapture final : public Engine::Component {
 public:
  using Models = std::vector<Engine::SceneObject*>;
  static constexpr int thumbnailSize = 256;

  // ---- Set by the scene
  Engine::Ref<Engine::Camera> editModeCamera;
  Engine::Ref<Engine::SceneObject> lightTransform;
  uint32_t screenshotCullingMask = 0;  // layers that no picture of a game shows

  Engine::Event<> onCaptureScreenshotStart;
  Engine::Event<> onCaptureScreenshotEnd;

  // Of these together, without anything around them.
  TexturePointer TakeThumbnail(const Models& models, Engine::Vector3 captureDirection) const;
  void CaptureThumbnail(const Models& models, ThumbnailType type, std::string gameGuid, std::string assetGuid,
                        Engine::Vector3 captureDirection) const;
  // Of the editor's view, without what only makers see.
  Engine::Task<> CaptureScreenshot(std::string gameGuid);
  // Neither kept nor sent.
  Engine::Task<TexturePointer> CaptureScreenshotLocal();

 private:
  // At the end of this frame.
  Engine::Task<TexturePointer> TakeScreenshot();

  SharedState<ThumbnailCache> _thumbnailCache;
};

// Takes the current world's picture, and the draft's when the editor closes.
class CaptureWorldThumbnail final : public Engine::Component, public IEditorPictures {
 public:
  // ---- Set by the scene
  Engine::Vector3 captureDirection{-1, -1.1f, 1};
  Engine::Ref<Engine::SceneObject> stageRoot;
  Engine::Ref<RoomManager> roomManager;
  Engine::Ref<ScreenshotCapture> screenshotCapture;

  void Capture() const;
  // Of its ground alone, where there is no picture yet.
  TexturePointer CaptureLevel(const std::shared_ptr<LevelBase>& level) const;
  // Of what a new world will look like.
  TexturePointer CaptureTemplate(const WorldTemplate& worldTemplate) const;

  void CaptureWorld() override { Capture(); }
  Engine::Task<> CaptureDraft(std::string gameGuid) override {
    return screenshotCapture->CaptureScreenshot(std::move(gameGuid));
  }
};

}  // namespace Kelbo
