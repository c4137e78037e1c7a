#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

bool SaveSubObject::dirty() const {
  bool found = _dirty;
  if (!found) VisitSubObjects([&found](SaveSubObject& record) { found = found || record.dirty(); });
  return found;
}

void SaveSubObject::ClearDirty() {
  _dirty = false;
  VisitSubObjects([](SaveSubObject& record) { record.ClearDirty(); });
}

}  // namespace Kelbo
