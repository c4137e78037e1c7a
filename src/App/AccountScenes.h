#pragma once

namespace Engine {
class Scene;
}

namespace Kelbo::Scenes {

// Accounts with an e-mail address: a new one, one's own, a forgotten password.
void BuildEmailLogin(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
