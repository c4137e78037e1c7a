#include "Services/InviteCode.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

#include "Engine/Core/Errors.h"

namespace Services {

std::string InviteCodeOf(std::string_view game) {
  constexpr size_t codeLength = 7;
  // Without O, which reads like 0.
  constexpr std::string_view validChars = "0123456789ABCDEFGHIJKLMN0PQRSTUVWXYZ";
  unsigned char hash[20];
  const auto* message = reinterpret_cast<const unsigned char*>(game.data());
  if (!HMAC(EVP_sha1(), game.data(), int(game.size()), message, game.size(), hash, nullptr))
    throw Engine::Error("The invite code cannot be computed.");
  std::string code;
  for (size_t i = hash[19] % (sizeof hash - codeLength); code.size() < codeLength; ++i)
    code += validChars[hash[i] % validChars.size()];
  return code;
}

}  // namespace Services
