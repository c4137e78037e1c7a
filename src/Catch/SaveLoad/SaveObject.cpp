/*
 * Finds and clears the marks of changed records, going down through `VisitSubObjects`; a record
 * left out there goes unnoticed by its owner.
 */
#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

bool SaveSubObject::dirty() const {
  bool found = _dirty;
  if (!found) VisitSubObjects([&found](const SaveSubObject& record) { found = found || record.dirty(); });
  return found;
}

void SaveSubObject::ClearDirty() const {
  _dirty = false;
  VisitSubObjects([](const SaveSubObject& record) { record.ClearDirty(); });
}

}  // namespace Kelbo
