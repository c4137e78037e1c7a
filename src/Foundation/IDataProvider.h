#pragma once

#include <memory>
#include <string>

#include "Engine/Math/Color.h"

namespace Engine {
class Sprite;
class Texture;
}  // namespace Engine

namespace Kelbo {

// The kind of a picture in the cloud's file store.
enum class ThumbnailType { Entity, Room, Game, Draft, Comment, Model, BoxArt, Sprite };

// Says where an item's picture comes from: a tinted sprite, a texture, a picture
// in the file store, or a web address. Empty where there is no picture.
struct ThumbnailData {
  std::string assetGuid;
  std::string gameGuid;
  ThumbnailType type = ThumbnailType::Entity;
  std::shared_ptr<Engine::Sprite> sprite;
  Engine::Color color = Engine::Color(0, 0, 0, 0);
  std::shared_ptr<Engine::Texture> texture;
  std::string url;

  ThumbnailData() = default;
  explicit ThumbnailData(std::shared_ptr<Engine::Sprite> picture, Engine::Color tint = Engine::Color::White)
      : type(ThumbnailType::Draft), sprite(std::move(picture)), color(tint) {}
  ThumbnailData(std::shared_ptr<Engine::Texture> picture, ThumbnailType kind)
      : type(kind), color(Engine::Color::White), texture(std::move(picture)) {}
  ThumbnailData(std::string asset, std::string game, ThumbnailType kind)
      : assetGuid(std::move(asset)), gameGuid(std::move(game)), type(kind), color(Engine::Color::White) {}
};

// What every strip, grid and library row can show.
class IDataProvider {
 public:
  virtual ~IDataProvider() = default;
  virtual ThumbnailData Icon() const { return {}; }
  virtual std::string Title() const = 0;
};

// What some rows show besides; an item has these beside its IDataProvider.
class IDeletableDataProvider {
 public:
  virtual ~IDeletableDataProvider() = default;
  virtual bool CanDelete() const = 0;
};

class IColorDataProvider {
 public:
  virtual ~IColorDataProvider() = default;
  virtual Engine::Color ItemColor() const = 0;
};

class IDescriptionDataProvider {
 public:
  virtual ~IDescriptionDataProvider() = default;
  virtual std::string Description() const = 0;
};

class IOverrideDataProvider {
 public:
  virtual ~IOverrideDataProvider() = default;
  virtual bool IsOverriden() const = 0;
};

}  // namespace Kelbo
