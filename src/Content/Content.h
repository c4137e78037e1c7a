#pragma once

#include <memory>
#include <string>

#include "Engine/Assets/Asset.h"
#include "Tables/EffectsLibrary.h"

namespace Engine {
class App;
}

namespace Kelbo {

// A model or character that libraries list. The name of its template, like
// "model/coin" or "character/knight", is the address that skins and props store.
class ToyItem : public Engine::Asset, public IDataProvider {
 public:
  std::string guid;
  std::string title;
  bool isCharacter = false;
  std::shared_ptr<Engine::Template> skin;

  // Taken when it is first asked for.
  ThumbnailData Icon() const override;
  std::string Title() const override { return title; }

 private:
  mutable std::shared_ptr<Engine::Sprite> _photo;
};

class ToyEffectAsset : public EffectAsset {
 public:
  ThumbnailData Icon() const override;

 private:
  mutable std::shared_ptr<Engine::Sprite> _photo;
};

// Declares all models, characters, clips, effects, sounds, colours and icons that
// games are made of, and fills the libraries with them:
//   Template "model/…", "character/…", "effect/…"; ToyItem of the first two;
//   ToyMoves "Walker", "Hopper", "Floater", "Flapper"; Sprite "icon/…";
//   AudioClip by its name; AudioLibrary, EffectsLibrary, ColorLibrary,
//   IconLibrary.
void RegisterContent(Engine::App& app);

// The GUID under which games store something of ours, "color/red" for one.
std::string ContentGuid(std::string_view address);

}  // namespace Kelbo
