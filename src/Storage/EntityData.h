#pragma once

#include <string>
#include <vector>

#include "Storage/VersionedData.h"

namespace Kelbo {

struct ParameterData : VersionedData {
  static void Describe(Engine::Fields<ParameterData>& f);
  std::string guid;     // of the parameter type
  Engine::Value value;  // in the form of its kind
};

struct PropertyData : VersionedData {
  static void Describe(Engine::Fields<PropertyData>& f);
  std::string guid;  // of the property
  std::vector<ParameterData> parameters;
};

struct EntityData : VersionedData {
  static void Describe(Engine::Fields<EntityData>& f);
  std::string baseGuid;  // of the prototype
  std::string guid;
  std::string name;
  std::vector<PropertyData> properties;
};

// A parameter type that a game made.
struct ParameterTypeData : VersionedData {
  static void Describe(Engine::Fields<ParameterTypeData>& f);
  std::string displayName;
  std::string prototypeGuid;
  std::string guid;
  bool isHidden = false;
  Engine::Value value;  // the default, in the form of its kind
  bool isOverridenByDefault = false;
};

struct ParameterOverrideData : VersionedData {
  static void Describe(Engine::Fields<ParameterOverrideData>& f);
  std::string propertyGuid;
  std::optional<ParameterData> parameter;
};

// What a run finds again when its world comes back or a checkpoint is loaded, beside the
// instance's place and its own values. It lives in memory and is never stored.
struct InstanceRunData {
  bool isHidden = false;   // by a switch; the editor's eye is another thing
  bool isSpawned = false;  // made by the run
  float timeStarted = 0;   // in the game's time
  // GUIDs of behaviours that are over, and of rules that were switched off.
  std::vector<std::string> ended;
  std::string painting;  // see `Instance`
  // If any, this is no instance: it stands for so many of its entity that a limit took.
  int missing = 0;
};

struct InstanceData : VersionedData {
  static void Describe(Engine::Fields<InstanceData>& f);
  std::string guid;
  std::string entityGuid;
  std::string name;
  Vector3Data position;
  Vector3Data rotation;
  Vector3Data scale;
  float height = 0;  // of older documents: added to the position on reading
  bool isVisible = false;
  std::vector<ParameterOverrideData> overrides;
  std::optional<InstanceRunData> run;
  // All of one that cannot be read; it is stored again as it was.
  std::optional<Engine::Value> unread;
};

}  // namespace Kelbo

// A bad instance does not take its world along.
template <>
struct Engine::FieldCodec<Kelbo::InstanceData> {
  static Value Write(const Kelbo::InstanceData& instance);
  static void Read(Kelbo::InstanceData& instance, const Value& stored, const FieldContext& context);
};
