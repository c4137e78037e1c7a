/*
 * Lists, for each stored record of entities, parameter types and placed instances, which members
 * go into a document and under which key. The records nest: an entity holds properties, a property
 * holds parameters, and an instance holds overrides with a parameter each. Instances also pass
 * through a codec of their own, which keeps the raw value of one that fails to read and writes
 * that value back.
 */
#include "Storage/EntityData.h"

namespace Kelbo {

void ParameterData::Describe(Engine::Fields<ParameterData>& f) {
  f.Base<VersionedData>().Field("guid", &ParameterData::guid).Field("value", &ParameterData::value);
}

void PropertyData::Describe(Engine::Fields<PropertyData>& f) {
  f.Base<VersionedData>().Field("guid", &PropertyData::guid).Field("parameters", &PropertyData::parameters);
}

void EntityData::Describe(Engine::Fields<EntityData>& f) {
  f.Base<VersionedData>()
      .Field("baseGuid", &EntityData::baseGuid)
      .Field("guid", &EntityData::guid)
      .Field("name", &EntityData::name)
      .Field("properties", &EntityData::properties);
}

// The keys are part of the stored form, the spelling of isOverridenByDefault included: a changed
// key no longer finds what older documents hold.
void ParameterTypeData::Describe(Engine::Fields<ParameterTypeData>& f) {
  f.Base<VersionedData>()
      .Field("displayName", &ParameterTypeData::displayName)
      .Field("prototypeGuid", &ParameterTypeData::prototypeGuid)
      .Field("guid", &ParameterTypeData::guid)
      .Field("isHidden", &ParameterTypeData::isHidden)
      .Field("value", &ParameterTypeData::value)
      .Field("isOverridenByDefault", &ParameterTypeData::isOverridenByDefault);
}

void ParameterOverrideData::Describe(Engine::Fields<ParameterOverrideData>& f) {
  f.Base<VersionedData>()
      .Field("propertyGuid", &ParameterOverrideData::propertyGuid)
      .Field("parameter", &ParameterOverrideData::parameter);
}

// The member unread is left out here because the codec below handles it in place of the whole
// record.
void InstanceData::Describe(Engine::Fields<InstanceData>& f) {
  f.Base<VersionedData>()
      .Field("guid", &InstanceData::guid)
      .Field("entityGuid", &InstanceData::entityGuid)
      .Field("name", &InstanceData::name)
      .Field("position", &InstanceData::position)
      .Field("rotation", &InstanceData::rotation)
      .Field("scale", &InstanceData::scale)
      .Field("height", &InstanceData::height)
      .Field("isVisible", &InstanceData::isVisible)
      .Field("overrides", &InstanceData::overrides);
}

}  // namespace Kelbo

namespace Engine {

using Kelbo::InstanceData;

Value FieldCodec<InstanceData>::Write(const InstanceData& instance) {
  return instance.unread ? *instance.unread : ToValue(instance);
}

void FieldCodec<InstanceData>::Read(InstanceData& instance, const Value& stored,
                                    const FieldContext& context) {
  try {
    FromValue(instance, stored, context);
  } catch (const Error&) {
    // FromValue may have filled some members before it threw, so they are reset. This has to come
    // before unread is set, since it would clear that as well.
    instance = {};
    instance.unread = stored;
  }
}

}  // namespace Engine
