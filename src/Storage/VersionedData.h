/*
 * The base of documents with a version, and four plain counterparts of the engine's vectors for
 * use as document members. Each vector record converts implicitly from and to its engine type, so
 * code can assign one to the other without a cast.
 */
#pragma once

#include "Engine/Core/Fields.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Math/Vector2Int.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Math/Vector3Int.h"

namespace Kelbo {

// Most documents carry the version that they were written with; a new one has
// that of its class.
struct VersionedData {
  static void Describe(Engine::Fields<VersionedData>& f);
  // A class whose format has moved on sets this in its constructor, as WorldData does with 7.
  int version = 1;
};

// Vectors in documents.
struct Vector2Data {
  static void Describe(Engine::Fields<Vector2Data>& f);
  float x = 0, y = 0;
  Vector2Data() = default;
  Vector2Data(Engine::Vector2 v) : x(v.x), y(v.y) {}
  operator Engine::Vector2() const { return {x, y}; }
};
struct Vector2IntData {
  static void Describe(Engine::Fields<Vector2IntData>& f);
  int x = 0, y = 0;
  // The converting constructor suppresses the implicit default one, which members without an
  // initialiser, such as WorldData::position, need.
  Vector2IntData() = default;
  Vector2IntData(Engine::Vector2Int v) : x(v.x), y(v.y) {}
  operator Engine::Vector2Int() const { return {x, y}; }
};
struct Vector3Data {
  static void Describe(Engine::Fields<Vector3Data>& f);
  float x = 0, y = 0, z = 0;
  Vector3Data() = default;
  Vector3Data(Engine::Vector3 v) : x(v.x), y(v.y), z(v.z) {}
  operator Engine::Vector3() const { return {x, y, z}; }
};
struct Vector3IntData {
  static void Describe(Engine::Fields<Vector3IntData>& f);
  int x = 0, y = 0, z = 0;
  Vector3IntData() = default;
  // Not explicit, so that an engine vector can be assigned straight to a member of this type.
  Vector3IntData(Engine::Vector3Int v) : x(v.x), y(v.y), z(v.z) {}
  operator Engine::Vector3Int() const { return {x, y, z}; }
};

}  // namespace Kelbo
