/*
 * Keeps secrets in files and makes new ones with OpenSSL. ReadSecret gives an empty text both for
 * a missing file and for content that IsSound refuses, so a caller can treat either as having no
 * secret. NewSecret and DigestOf both return lower-case hexadecimal text, which passes IsSound up
 * to 50 bytes.
 */
#include "Services/SecretFile.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <cctype>
#include <vector>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Log.h"
#include "Engine/Text/Strings.h"

namespace Services {

using Engine::Files;

// All of ours are hexadecimal numbers or GUIDs.
static bool IsSound(const std::string& secret) {
  constexpr size_t longest = 100;
  // The cast matters: isxdigit is undefined for negative values, which a plain char may have.
  return secret.size() <= longest && std::all_of(secret.begin(), secret.end(), [](char c) {
           return std::isxdigit(uint8_t(c)) || c == '-';
         });
}

std::string ReadSecret(const std::string& path) {
  if (!Files::Exists(path)) return "";
  try {
    const std::string secret = Files::ReadText(path);
    if (IsSound(secret)) return secret;
  } catch (const Engine::FormatError&) {
  }
  Engine::Log::Error("What " + path + " holds is damaged and counts as lost.");
  return "";
}

// Never readable by others, not even for the moment between writing and renaming.
void WriteSecret(const std::string& path, std::string_view text) { Files::WriteText(path, text); }

static std::string ToHex(const std::vector<unsigned char>& bytes) {
  constexpr char digits[] = "0123456789abcdef";
  std::string text;
  for (unsigned char byte : bytes) {
    // The upper four bits come first: 0x3f gives "3f".
    text += digits[byte >> 4];
    text += digits[byte & 15];
  }
  return text;
}

std::string NewSecret(int count) {
  std::vector<unsigned char> bytes(count);
  if (RAND_bytes(bytes.data(), count) != 1) throw Engine::Error("The system gave no random numbers.");
  return ToHex(bytes);
}

std::string DigestOf(std::string_view text) {
  // SHA-256 gives 32 bytes, so the text has 64 characters.
  std::vector<unsigned char> digest(32);
  if (EVP_Digest(text.data(), text.size(), digest.data(), nullptr, EVP_sha256(), nullptr) != 1)
    throw Engine::Error("The digest failed.");
  return ToHex(digest);
}

}  // namespace Services
