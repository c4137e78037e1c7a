#pragma once

namespace Engine {
class AssetStore;
class Scene;
class Ui;
}  // namespace Engine

// Ads, and what stands in for whoever brings them.
namespace Kelbo::Scenes {

void DeclareAdCard(Engine::AssetStore& assets);
// Once the data is loaded: ads, reminders and the volume that the player has chosen.
void PrepareCatchServices();

void AddRecurringAds(Engine::Scene& scene);
// At the lower left, below the controls of the world.
void AddAdsBanner(const Engine::Ui& canvas);
// For what stands there, and has to make room for it.
Engine::Ui AddAboveBanner(const Engine::Ui& parent);
// For panels, which stand above it upright and beside it otherwise.
Engine::Ui AddBesideBanner(const Engine::Ui& parent);
// What the hub shows of ads.
void AddAdOffers(const Engine::Ui& hud);

}  // namespace Kelbo::Scenes
