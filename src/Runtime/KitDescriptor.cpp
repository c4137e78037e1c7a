#include "Runtime/KitDescriptor.h"

#include "Runtime/Entity.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/KitData.h"

namespace Kelbo {
namespace {

// The fields that both have.
void Copy(const auto& from, auto& to) {
  to.userId = from.userId;
  to.name = from.name;
  to.description = from.description;
  to.category = from.category;
  to.isPublic = from.isPublic;
  to.isUI = from.isUI;
  to.icon = from.icon;
}

}  // namespace

void KitDescriptor::Initialize(const KitData& data) { guid = data.guid; }

void KitDescriptor::ReadFrom(const KitData& data, RuntimeLibrary& library) {
  Copy(data, *this);
  iconSprite = icon.empty() ? nullptr : library.GetRuntime<Entity>(icon)->GetIcon();
}

void KitDescriptor::WriteTo(KitData& data) const {
  data.guid = guid;
  Copy(*this, data);
}

}  // namespace Kelbo
