#include "Services/SecretFile.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <vector>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Guid.h"
#include "Engine/Text/Strings.h"

namespace Services {

using Engine::FileError;
using Engine::Files;

std::string ReadSecret(const std::string& path) { return Files::Exists(path) ? Files::ReadText(path) : ""; }

void WriteSecret(const std::string& path, std::string_view text) {
  Files::CreateFolder(std::filesystem::path(path).parent_path());
  // Never readable by others, not even for the moment between writing and renaming.
  std::string newPath = path + "." + Engine::NewGuid();
  int file = open(newPath.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
  bool written =
      file >= 0 && write(file, text.data(), text.size()) == ssize_t(text.size()) && fsync(file) == 0;
  if (file >= 0) close(file);
  if (!written || std::rename(newPath.c_str(), path.c_str()) != 0) {
    unlink(newPath.c_str());
    throw FileError("Cannot write '" + path + "'.");
  }
}

static std::string ToHex(const std::vector<unsigned char>& bytes) {
  constexpr char digits[] = "0123456789abcdef";
  std::string text;
  for (unsigned char byte : bytes) {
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
  std::vector<unsigned char> digest(32);
  if (EVP_Digest(text.data(), text.size(), digest.data(), nullptr, EVP_sha256(), nullptr) != 1)
    throw Engine::Error("The digest failed.");
  return ToHex(digest);
}

}  // namespace Services
