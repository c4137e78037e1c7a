#pragma once

namespace Engine {
class AssetStore;
class Ui;
}  // namespace Engine

namespace Kelbo::Scenes {

void AddCatchShop(const Engine::Ui& canvas);
// What the shop offers to those who cannot pay.
void DeclareShopPacks(Engine::AssetStore& assets);

}  // namespace Kelbo::Scenes
