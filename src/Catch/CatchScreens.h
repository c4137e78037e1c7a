#pragma once

#include "Catch/Core/Ids.h"

namespace Engine {
class AssetStore;
class Scene;
class Ui;
}  // namespace Engine

namespace Kelbo {
class ClaimReward;
}

// The catching game's screens, each shown in its state. They are built beside the classes
// that they fill: `Shop/ShopScreens.cpp` makes what `Shop/ShopPanels.h` moves. Templates are
// declared before the data is loaded. `Scenes/Catch/Hub.cpp` puts all of it together.
namespace Kelbo::Scenes {

// ---- Player
void DeclareSkillLooks(Engine::AssetStore& assets);
void AddSkillsPanel(const Engine::Ui& canvas);

// ---- Quests: the day's, badges, creatures
void DeclareTaskLooks(Engine::AssetStore& assets);
void AddTaskPanels(const Engine::Ui& canvas);
bool HasTaskNews();
// Where somebody in the world offers quests.
void AddSideQuestPanels(const Engine::Ui& canvas);

// ---- Heroes, summoning, and the player's own looks
void DeclareHeroLooks(Engine::AssetStore& assets);
void AddHeroPanels(const Engine::Ui& canvas);

// ---- Shop
void DeclareShopPopups(Engine::AssetStore& assets);
void AddCatchShop(const Engine::Ui& canvas);

// ---- Buffs: the wheel and potions, beside the shop
void AddShopTabs(const Engine::Ui& content, CatchState own);
void AddBoostPanels(const Engine::Ui& canvas);
void AddBuffButton(const Engine::Ui& hud);

// ---- Buildings
void AddBuildingPanels(const Engine::Ui& canvas);
void AddMachinePanel(const Engine::Ui& canvas);

// ---- Ship, and the worlds to which she leads
void DeclareShipPanel(Engine::AssetStore& assets);
void AddShipPanel(const Engine::Ui& canvas);
void AddWorldPanel(const Engine::Ui& canvas);

// ---- Weather
void AddWeatherHud(const Engine::Ui& hud);
void AddWeatherPanels(const Engine::Ui& canvas);

// ---- Chests
void DeclareCatchChest(Engine::AssetStore& assets);  // how they move
void AddCatchChest(const Engine::Ui& canvas);
// The same for a screen of its own.
ClaimReward& AddRewardChest(const Engine::Ui& content);

// ---- Settings
void AddCatchSettings(const Engine::Ui& canvas);
void AddEmailForm(const Engine::Ui& canvas);

// ---- Start: where this device and the cloud have a save each
void DeclareSaveChoice(Engine::AssetStore& assets);

// ---- Dialogue: the box at the lower edge in which people speak, in every scene
void DeclareSpeakers(Engine::AssetStore& assets);  // how their portraits move
void AddDialogueBox(Engine::Scene& scene);

// ---- Interface: popups, which the data refers to, and the layer for them over every scene
void DeclareCatchPopups(Engine::AssetStore& assets);
void AddCatchPopupLayer(Engine::Scene& scene);

}  // namespace Kelbo::Scenes
