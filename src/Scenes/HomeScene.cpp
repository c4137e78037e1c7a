#include "Scenes/HomeScene.h"

#include "Engine/Scene/Scene.h"
#include "Runtime/PlayMode.h"

namespace Kelbo::Scenes {
namespace {

constexpr const char* StarGarden = "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01";

class FirstGame final : public Engine::Component {
 public:
  void OnStart() override { PlaymodeController::PlayGame(StarGarden, "public", nullptr).Detach(); }
};

}  // namespace

void BuildHome(Engine::Scene& scene) { scene.Create("First game").AddComponent<FirstGame>(); }

}  // namespace Kelbo::Scenes
