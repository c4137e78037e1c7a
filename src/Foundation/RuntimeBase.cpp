/*
 * Describes the fields that library entries share, and derives GUIDs for parts of things from an
 * owner's GUID and a key. The derivation uses only these two inputs, no clock or chance, which
 * makes it repeatable.
 */
#include "Foundation/RuntimeBase.h"

#include <openssl/sha.h>

#include "Engine/Core/Fields.h"
#include "Engine/Core/Guid.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/ObjectID.h"

namespace Kelbo {

void RuntimeBase::Describe(Engine::Fields<RuntimeBase>& f) {
  f.Base<Engine::Asset>().Field("guid", &RuntimeBase::guid).Field("isHidden", &RuntimeBase::_isHidden);
}

// Stored games name these GUIDs, so this may never compute anything else.
std::string RuntimeBase::DeriveGuid(std::string_view ownerGuid, std::string_view key) {
  // Without an owner, equal keys of different owners would end in the same GUID.
  if (ownerGuid.empty()) throw Engine::ArgumentError("The owner has no GUID yet.");
  std::string source = std::string(ownerGuid) + "/" + std::string(key);
  uint8_t digest[SHA_DIGEST_LENGTH];
  SHA1(reinterpret_cast<const uint8_t*>(source.data()), source.size(), digest);
  std::array<uint8_t, 16> bytes;
  // SHA-1 yields 20 bytes and a GUID holds 16, so the last four are dropped.
  std::copy_n(digest, bytes.size(), bytes.begin());
  return Engine::FormatGuid(bytes, 5);
}

void RuntimeHandlerBase::Describe(Engine::Fields<RuntimeHandlerBase>& f) {
  f.Base<RuntimeBase>()
      .Field("handlerName", &RuntimeHandlerBase::handlerName)
      .Field("description", &RuntimeHandlerBase::description)
      .Field("icon", &RuntimeHandlerBase::icon)
      .Field("categoryID", &RuntimeHandlerBase::categoryID);
}

}  // namespace Kelbo
