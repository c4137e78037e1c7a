#pragma once

#include <functional>
#include <initializer_list>

#include "Catch/Core/Ids.h"

namespace Engine {
class AssetStore;
class Ui;
}  // namespace Engine

// The screens on which the player grows and sees what was done.
namespace Kelbo::Scenes {

// A way to a screen beside this one, once its feature is open.
struct CatchTab {
  CatchState state;
  Feature feature;
  const char* title;
  bool (*hasNews)() = nullptr;
};
void AddTabs(const Engine::Ui& content, CatchState own, std::initializer_list<CatchTab> tabs);

// Below a round button and a part of it: pictures alone would not explain it. Sideways there
// is no room.
void AddWord(const Engine::Ui& button, const char* word);

void DeclareSkillLooks(Engine::AssetStore& assets);
void AddSkillsPanel(const Engine::Ui& canvas);

// The day's quests, badges, creatures.
void DeclareTaskLooks(Engine::AssetStore& assets);
void AddTaskPanels(const Engine::Ui& canvas);
bool HasTaskNews();

// The wheel and potions, beside the shop.
void AddShopTabs(const Engine::Ui& content, CatchState own);
void AddBoostPanels(const Engine::Ui& canvas);
void AddBuffButton(const Engine::Ui& hud);

// Heroes, summoning, and the player's own looks.
void DeclareHeroLooks(Engine::AssetStore& assets);
void AddHeroPanels(const Engine::Ui& canvas);

}  // namespace Kelbo::Scenes
