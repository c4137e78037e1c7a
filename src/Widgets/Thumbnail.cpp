#include "Widgets/Thumbnail.h"

#include "Database/ThumbnailCache.h"
#include "Database/ThumbnailUtils.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Sprite.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Task;
using Engine::Vector2;

Thumbnail& Thumbnail::AddTo(const Engine::Ui& parent, const Vector2& size, float radius) {
  const Engine::Ui frame = parent.AddPanel("Thumbnail")
                               .Background(Engine::InterfaceTheme::Get().paleAccent, radius)
                               .Size(size.x, size.y);
  frame.Get<Engine::Image>().catchesPointers = false;
  auto& picture = frame.AddPanel("Picture").Get<Engine::RawImage>();
  picture.catchesPointers = false;
  picture.radius = radius;
  return frame.Object().AddComponentWith<Thumbnail>([&](Thumbnail& made) {
    made.image = &picture;
    made.fixAspect = true;
    made.thumbnailCache = StateOf<ThumbnailCache>();
  });
}

void Thumbnail::OnCreated() {
  _colorDefault = image->color;
  Engine::RectTransform::GetOrAdd(image->Object()).onResized.Add(*this, [this] {
    if (fixAspect && fit == FitType::FillFrame) FixAspectRatio(*image, fit, _part);
  });
  if (!button) return;
  button->onClick.Clear();
  button->onClick.Add(*this, [this] {
    if (onThumbnailClick) onThumbnailClick(*this);
  });
}

void Thumbnail::OnUpdate() {
  if (_type != type || _assetGuid != assetGuid || _gameGuid != gameGuid) ForceUpdateThumbnail();
}

// ---- What is asked for

void Thumbnail::Load(const ThumbnailData& data) {
  if (data.sprite) {
    SetColor(data.color);
    LoadSprite(data.sprite);
  } else if (data.texture) {
    LoadTexture(data.texture, data.type);
  } else if (!data.gameGuid.empty() && !data.assetGuid.empty()) {
    type = data.type;
    gameGuid = data.gameGuid;
    assetGuid = data.assetGuid;
  } else if (!data.url.empty()) {
    LoadUrl(data.url);
  }
}

void Thumbnail::SetData(ThumbnailType kind, const GameData& game) {
  type = kind;
  gameGuid = assetGuid = game.guid;
  const std::string key = ThumbnailCache::KeyOf(kind, game.guid, game.guid);
  if (thumbnailCache && thumbnailCache->ForgetOlder(key, game.publishedAt)) _assetGuid.clear();
}

void Thumbnail::ForceUpdateThumbnail() {
  _type = type;
  _gameGuid = gameGuid;
  _assetGuid = assetGuid;
  UpdateThumbnail().Detach();
}

void Thumbnail::ForgetIds(ThumbnailType kind) {
  type = _type = kind;
  gameGuid = _gameGuid = assetGuid = _assetGuid = "";
}

void Thumbnail::ShowGiven(std::shared_ptr<Engine::Texture> texture, ThumbnailType kind) {
  ForgetIds(kind);
  ++_request;
  SetTexture(std::move(texture));
}

void Thumbnail::SetPart(const Engine::Rect& part) { image->texCoords = _part = part; }

void Thumbnail::LoadTexture(std::shared_ptr<Engine::Texture> texture, ThumbnailType kind) {
  ShowGiven(std::move(texture), kind);
  SetPart(focus);
  OnLoaded();
}

void Thumbnail::LoadSprite(const std::shared_ptr<Engine::Sprite>& sprite) {
  ShowGiven(sprite->texture, ThumbnailType::Entity);
  SetPart(sprite->TexCoords());
  OnLoaded();
}

void Thumbnail::LoadUrl(std::string url) {
  ForgetIds(ThumbnailType::Entity);
  UpdateThumbnailFromUrl(std::move(url)).Detach();
}

// ---- Loading

int Thumbnail::StartLoading() {
  image->color = _colorDefault;
  SetPart(focus);
  SetTexture(nullptr);
  return ++_request;
}

Task<> Thumbnail::UpdateThumbnail() {
  const int request = StartLoading();
  if (_assetGuid.empty() || _gameGuid.empty()) {
    // The picture before this one may still be on its way.
    if (loader) loader->SetActive(false);
    co_return;
  }
  if (loader) loader->SetActive(true);
  const Task<> display = DisplayThumbnail(request);
  co_await display;
  if (request == _request) OnLoaded();
}

Task<> Thumbnail::DisplayThumbnail(int request) {
  const std::string assetId = _assetGuid, key = ThumbnailCache::KeyOf(_type, _gameGuid, _assetGuid);
  try {
    if (const auto known = thumbnailCache ? thumbnailCache->TryGetThumbnail(key) : nullptr) {
      SetTexture(known);
      co_return;
    }
    const Task<std::string> search = ThumbnailUtils::GetUrl(_type, _gameGuid, assetId);
    const std::string url = co_await search;
    if (url.empty() || request != _request) co_return;
    const Task<TexturePointer> download = Texture2DUtils::Download(url);
    const TexturePointer texture = co_await download;
    if (!texture) co_return;
    if (request != _request) {
      texture->Destroy();
      co_return;
    }
    if (thumbnailCache) thumbnailCache->CacheThumbnail(key, texture);
    SetTexture(texture);
  } catch (const Engine::CancelledError&) {
    throw;
  } catch (...) {
    Engine::Log::CurrentException(this);
  }
}

Task<> Thumbnail::UpdateThumbnailFromUrl(std::string url) {
  const int request = StartLoading();
  if (loader) loader->SetActive(true);
  const Task<TexturePointer> download = Texture2DUtils::Download(std::move(url));
  const TexturePointer texture = co_await download;
  if (request != _request) co_return;
  SetTexture(texture);
  OnLoaded();
}

void Thumbnail::OnLoaded() {
  if (!isVideo && loader) loader->SetActive(false);
  const bool isShown = Texture() != nullptr;
  if (isShown) image->color = _color;
  if (fixAspect) FixAspectRatio(*image, fit, _part);
  if (!isShown && onLoadFailed) onLoadFailed();
}

// ---- What shows

std::shared_ptr<Engine::Texture> Thumbnail::Texture() const {
  return Engine::Shown(image->texture) ? image->texture : nullptr;
}

void Thumbnail::SetTexture(std::shared_ptr<Engine::Texture> texture) {
  _texture = std::move(texture);
  if (!_overridden) image->texture = _texture;
}

void Thumbnail::SetOverride(std::shared_ptr<Engine::Texture> texture) {
  _overridden = true;
  image->texture = std::move(texture);
}

void Thumbnail::ClearOverride() {
  _overridden = false;
  image->texture = _texture;
}

void Thumbnail::FixAspectRatio(Engine::RawImage& image, FitType fit, const Engine::Rect& part) {
  const Engine::Texture* texture = Engine::Shown(image.texture);
  auto& rect = *Engine::RectTransform::Of(image.Object());
  const Vector2 frame = rect.Size();
  if (!texture || frame.x <= 0 || frame.y <= 0) return;
  const float aspect =
      float(texture->Width()) * part.width / std::max(float(texture->Height()) * part.height, 1e-6f);
  if (fit == FitType::KeepFrameHeight) {
    const float height = rect.SizeDelta().y;
    return rect.SetSizeDelta({aspect * height, height});
  }
  // Cut off on both sides alike.
  const float wanted = frame.x / frame.y;
  const Vector2 share(std::min(wanted / aspect, 1.0f), std::min(aspect / wanted, 1.0f));
  const Vector2 size = Vector2::Scale(part.Size(), share);
  image.texCoords = {part.Min() + (part.Size() - size) / 2, size};
}

}  // namespace Kelbo
