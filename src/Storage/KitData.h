#pragma once

#include <string>
#include <vector>

#include "Storage/VersionedData.h"

namespace Kelbo {

// A bundle of entities, rules, parameter types and models that players share.
struct KitData : VersionedData {
  static void Describe(Engine::Fields<KitData>& f);
  std::string guid;
  std::string userId;
  Engine::DateTime publishedAt;
  std::string name;
  std::string description;
  std::string category;
  bool isPublic = false;
  bool isUI = false;
  int numUses = 0;
  std::string icon;  // GUID of an entity
  int appVersion = 0;
  std::vector<std::string> blocks;   // of the game from which it comes: rules name them by their places there
  std::vector<std::string> sprites;  // that it may show
};

struct ShapeData : VersionedData {
  static void Describe(Engine::Fields<ShapeData>& f);
  std::string guid;
  std::string shape;
  std::string color;
  Vector3Data position;
  Vector3Data size;
  Vector3Data scale;
  Vector3Data rotation;
};

struct ModelData : VersionedData {
  static void Describe(Engine::Fields<ModelData>& f);
  std::string guid;
  Engine::DateTime publishedAt;
  std::string userId;
  std::string description;
  bool isBanned = false;
  std::vector<ShapeData> shapes;
};

struct CustomBlockData : VersionedData {
  static void Describe(Engine::Fields<CustomBlockData>& f);
  std::string guid;
  std::string author;
  std::string title;
  std::string category;
  std::string subcategory;
  Engine::DateTime paintedAt;  // by this its picture is known as the same
};

struct SpriteAnimData : VersionedData {
  static void Describe(Engine::Fields<SpriteAnimData>& f);
  std::string guid;
  std::string name;
  bool shouldLoop = false;
  int fps = 0;
  std::vector<int> frames;
};

struct CustomSpriteData : VersionedData {
  static void Describe(Engine::Fields<CustomSpriteData>& f);
  std::string guid;
  std::string author;
  std::string title;
  std::string category;
  int frameCount = 0;
  std::vector<SpriteAnimData> anims;
  Engine::DateTime paintedAt;  // see `CustomBlockData`
};

}  // namespace Kelbo
