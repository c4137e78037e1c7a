/*
 * Derives a seven-character invite code from a game's text, and lists the codes that a person may
 * have meant when typing one.
 */
#include "Services/InviteCode.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <algorithm>

#include "Engine/Core/Errors.h"

namespace Services {

static constexpr size_t codeLength = 7;
// Without O, which reads like 0.
static constexpr std::string_view validChars = "0123456789ABCDEFGHIJKLMN0PQRSTUVWXYZ";

std::string InviteCodeOf(std::string_view game) {
  unsigned char hash[20];
  const auto* message = reinterpret_cast<const unsigned char*>(game.data());
  if (!HMAC(EVP_sha1(), game.data(), int(game.size()), message, game.size(), hash, nullptr))
    throw Engine::Error("The invite code cannot be computed.");
  std::string code;
  // The last hash byte picks one of 20 - 7 = 13 starts, 0 to 12, so i reaches 18 at most. A last
  // byte of 30 starts at 4.
  for (size_t i = hash[19] % (sizeof hash - codeLength); code.size() < codeLength; ++i)
    code += validChars[hash[i] % validChars.size()];
  return code;
}

std::vector<std::string> CodesThatLookLike(std::string typed) {
  std::ranges::replace(typed, 'O', '0');
  // Lower-case letters are not among the valid characters, so they give an empty list.
  if (typed.size() != codeLength || typed.find_first_not_of(validChars) != typed.npos) return {};
  std::vector<std::string> codes{typed};
  for (size_t place = 0; place < codeLength; ++place) {
    constexpr std::string_view alike = "1IL";
    if (alike.find(typed[place]) == alike.npos) continue;
    for (size_t i = 0, known = codes.size(); i < known; ++i)
      for (const char other : alike) {
        if (other == typed[place]) continue;
        codes.push_back(codes[i]);
        codes.back()[place] = other;
      }
  }
  return codes;
}

}  // namespace Services
