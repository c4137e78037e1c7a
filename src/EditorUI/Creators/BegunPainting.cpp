#include "EditorUI/Creators/BegunPainting.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/ImageFile.h"
#include "Foundation/RuntimeBase.h"

namespace Kelbo {

using Engine::Files;

// One file, so that document and picture always belong together: a line of JSON, then a PNG.
static std::string PathOf(const std::string& name) {
  return (Engine::App::Current().options.dataFolder / "begun" / Files::SafeName(name)).string();
}

bool BegunPainting::operator==(const BegunPainting& other) const {
  return document == other.document && picture->Width() == other.picture->Width() &&
         std::ranges::equal(picture->Pixels(), other.picture->Pixels());
}

std::string BegunPainting::NameOf(std::string kind, const std::string& original, const std::string& painted) {
  if (original.empty()) return kind;
  return RuntimeBase::DeriveGuid(original, original == painted ? "begun" : "copied");
}

std::optional<BegunPainting> BegunPainting::Find(const std::string& name) {
  if (!Files::Exists(PathOf(name))) return {};
  try {
    const auto bytes = Files::ReadBytes(PathOf(name));
    const auto end = std::ranges::find(bytes, '\n');
    const std::string document(bytes.begin(), end);
    return BegunPainting{Engine::Json::Parse(document),
                         Engine::ImageFile::Decode({end + (end != bytes.end()), bytes.end()})};
  } catch (const Engine::Error& error) {
    Engine::Log::Error(error.what());
    return {};
  }
}

void BegunPainting::Keep(const std::string& name) const {
  const std::string text = Engine::Json::Write(document) + "\n";
  std::vector<uint8_t> bytes(text.begin(), text.end());
  const auto png = Engine::ImageFile::EncodePng(*picture);
  bytes.insert(bytes.end(), png.begin(), png.end());
  Files::WriteBytes(PathOf(name), bytes);
}

void BegunPainting::Forget(const std::string& name) { Files::Delete(PathOf(name)); }

}  // namespace Kelbo
