#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/Template.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class AssetStore;
class Clip;
}  // namespace Engine

// The catch world is flat: what shows there are photographs of our models and
// characters. They are declared as Sprite "catch/…" and taken by the first scene
// that can draw; until then they are clear.
namespace Kelbo::Scenes {

struct CatchPicture {
  std::shared_ptr<Engine::Sprite> sprite;
  std::shared_ptr<Engine::Template> subject;
  float heading = 0;                         // of the subject, degrees
  float frame = 2;                           // how many of its units the photograph holds
  std::shared_ptr<const Engine::Clip> clip;  // a moment of this, 0 to 1
  float moment = 0;
  std::array<Engine::Vector2, 2> eyes{};  // from its foot, in units; found when it is taken

  // Pixels on each side: as many for each unit, whatever the subject's size.
  int Size() const { return Engine::Clamp(int(frame * 72) / 16 * 16, 96, 320); }
};

class CatchPictureBook : public StatefulObject {
 public:
  std::vector<CatchPicture> pictures;
  bool areTaken = false;

  void TakeAll();
  // Null for a picture from elsewhere.
  const CatchPicture* Find(const Engine::Sprite* sprite) const;
};

class CatchPhotographer : public Engine::Component {
 public:
  void OnStart() override { TakePictures(); }
  // A picture of the game may be asked for at any time.
  void OnLateUpdate() override { TakePictures(); }

 private:
  void TakePictures();
};

void DeclareCatchPictures(Engine::AssetStore& assets);

// How many pictures a character's walk has: "catch/hero/0" and so on. The first
// one is the character at rest, "catch/hero".
inline constexpr int StepPictures = 6;

}  // namespace Kelbo::Scenes
