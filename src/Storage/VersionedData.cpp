/*
 * Lists the fields of the version base and of the four vector records. Documents such as WorldData
 * take in the version through f.Base<VersionedData>() instead of naming it again, so a change to
 * its key reaches all that do so.
 */
#include "Storage/VersionedData.h"

namespace Kelbo {

void VersionedData::Describe(Engine::Fields<VersionedData>& f) {
  f.Field("version", &VersionedData::version);
}

void Vector2Data::Describe(Engine::Fields<Vector2Data>& f) {
  f.Field("x", &Vector2Data::x).Field("y", &Vector2Data::y);
}

void Vector2IntData::Describe(Engine::Fields<Vector2IntData>& f) {
  f.Field("x", &Vector2IntData::x).Field("y", &Vector2IntData::y);
}

void Vector3Data::Describe(Engine::Fields<Vector3Data>& f) {
  f.Field("x", &Vector3Data::x).Field("y", &Vector3Data::y).Field("z", &Vector3Data::z);
}

void Vector3IntData::Describe(Engine::Fields<Vector3IntData>& f) {
  f.Field("x", &Vector3IntData::x).Field("y", &Vector3IntData::y).Field("z", &Vector3IntData::z);
}

}  // namespace Kelbo
