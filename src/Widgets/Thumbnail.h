#pragma once

#include <functional>
#include <memory>
#include <string>

#include "Engine/Core/Task.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Rect.h"
#include "Engine/Scene/Component.h"
#include "Foundation/IDataProvider.h"

namespace Engine {
class Button;
class RawImage;
class Ui;
}  // namespace Engine

namespace Kelbo {

struct GameData;
class ThumbnailCache;

// Shows the picture of a game, an entity, a model …, which it loads by itself. Only
// what was asked for last is ever shown.
class Thumbnail final : public Engine::Component {
 public:
  enum class FitType { FillFrame, KeepFrameHeight };

  // A rounded picture of this size on a quiet ground, with the shared cache.
  static Thumbnail& AddTo(const Engine::Ui& parent, const Engine::Vector2& size, float radius = 12);

  // ---- What to show. A change is noticed in the next frame.
  ThumbnailType type = ThumbnailType::Entity;
  std::string gameGuid, assetGuid;

  // ---- Set by the scene
  Engine::Ref<Engine::RawImage> image;
  Engine::Ref<Engine::SceneObject> loader;  // shown while a picture is on its way
  bool fixAspect = false;
  FitType fit = FitType::FillFrame;
  // The part of a loaded picture that shows at most.
  Engine::Rect focus{0, 0, 1, 1};
  // Of a game: its middle, without what lies below the ground.
  static constexpr Engine::Rect CloseUp{0.13f, 0.24f, 0.74f, 0.74f};
  std::shared_ptr<ThumbnailCache> thumbnailCache;
  bool isVideo = false;  // its loader stays until the film runs
  std::function<void(Thumbnail&)> onThumbnailClick;
  std::function<void()> onLoadFailed;
  Engine::Ref<Engine::Button> button;

  // An item without a picture leaves what is there.
  void Load(const ThumbnailData& data);
  // A game's own picture.
  void SetData(ThumbnailType kind, const GameData& game);
  // Loads the same once more, as after an upload.
  void ForceUpdateThumbnail();
  void LoadTexture(std::shared_ptr<Engine::Texture> texture, ThumbnailType kind);
  void LoadSprite(const std::shared_ptr<Engine::Sprite>& sprite);
  void LoadUrl(std::string url);

  // Null where nothing shows.
  std::shared_ptr<Engine::Texture> Texture() const;
  void SetTexture(std::shared_ptr<Engine::Texture> texture);
  // Lies over the loaded picture until it is cleared.
  void SetOverride(std::shared_ptr<Engine::Texture> texture);
  void ClearOverride();
  // Of loaded pictures.
  void SetColor(const Engine::Color& color) { _color = color; }

  // Of a picture that is this part of its texture.
  static void FixAspectRatio(Engine::RawImage& image, FitType fit, const Engine::Rect& part = {0, 0, 1, 1});

  void OnCreated() override;
  void OnUpdate() override;

 private:
  int StartLoading();
  void ShowGiven(std::shared_ptr<Engine::Texture> texture, ThumbnailType kind);
  void ForgetIds(ThumbnailType kind);
  void SetPart(const Engine::Rect& part);
  Engine::Task<> UpdateThumbnail();
  Engine::Task<> UpdateThumbnailFromUrl(std::string url);
  Engine::Task<> DisplayThumbnail(int request);
  void OnLoaded();

  Engine::Color _colorDefault, _color = Engine::Color::White;
  // What the last load was started for.
  ThumbnailType _type = ThumbnailType::Entity;
  std::string _gameGuid, _assetGuid;
  std::shared_ptr<Engine::Texture> _texture;
  Engine::Rect _part{0, 0, 1, 1};
  bool _overridden = false;
  // Counts the loads: an older one that ends late changes nothing.
  int _request = 0;
};

}  // namespace Kelbo
