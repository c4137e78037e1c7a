#pragma once

#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Catch/Core/Ids.h"
#include "Catch/Interface/StatePanel.h"
#include "Engine/Interface/Build.h"

namespace Engine {
class App;
}

namespace Kelbo {

class Currency;
class CurrencyBar;
class CurrencyButton;
class CostUI;
class LevelToLevel;

// What the catching game's screens are made of, beside `Engine::Ui` and `Kit`, which
// take its colours as well:
//
//   const auto shop = CatchKit::AddStatePanel<ShopPanel>(
//       canvas, {CatchState::Shop, "gift", "Shop", {bank->softCurrency}});
//   const Ui row = CatchKit::AddItem(shop.content.AddScrollColumn(), "coin", "A bag of coins", "For today");
//   CatchKit::AddPriceButton(row).SetData(cost, true, [] { Buy(); });
namespace CatchKit {

using Engine::Ui;
using Action = Ui::Action;

// Gives the app the game's warm, dark look. Once its data is loaded.
void UseLook(Engine::App& app);

// Marks what is there in one state only; several marks are possible.
void ShowIn(Engine::SceneObject& object, CatchState state);

struct PanelLook {
  CatchState state;
  std::string_view icon;
  std::string title;
  std::vector<std::shared_ptr<Currency>> currencies;  // whose balances it shows
  // Otherwise nothing but what is in it leads out.
  bool canClose = true;
  bool isLow = false;  // little more than half of an upright screen is enough
};
// Shown in its state only. Covers the lower two thirds of an upright screen, the right
// half of others, and leaves the world in sight. Gives its column.
Ui AddPanelFrame(const Ui& canvas, const PanelLook& look);

template <class T>
struct Panel {
  T& component;
  Ui content;
};
template <class T = StatePanel>
Panel<T> AddStatePanel(const Ui& canvas, const PanelLook& look) {
  const Ui content = AddPanelFrame(canvas, look);
  Engine::SceneObject& panel = *content.Object().Parent();
  T& component = panel.AddComponent<T>();
  component.currencyRoot = panel.FindChild("Column/Balances");
  component.currencies = look.currencies;
  return {component, content};
}

// A way to a screen beside this one, once its feature is open.
struct Tab {
  CatchState state;
  Feature feature;
  const char* title;
  bool (*hasNews)() = nullptr;
};
void AddTabs(const Ui& content, CatchState own, std::initializer_list<Tab> tabs);

// For buttons that do nothing else.
void LeadTo(Engine::Button& button, CatchState state);
// On gold: takes what has been earned.
Engine::Button& AddClaimButton(const Ui& parent, std::string text, Action onClick);
// The same at the end of a row.
Engine::SceneObject& AddSmallClaim(const Ui& row, const char* text, Action onClick,
                                   const char* icon = "gift");
// Tells that something waits there. On the corner of a button.
Ui AddDot(const Ui& button);
// Below a round button and a part of it: pictures alone would not explain it. Sideways there
// is no room.
void AddWord(const Ui& button, const char* word);

// A raised row with a picture, a title and a line below it. Buttons can be added at its end.
Ui AddItem(const Ui& parent, std::string_view icon, std::string title, std::string text);
// A picture in a round frame.
Engine::Image& AddPicture(const Ui& parent, float size = 44);
// The head of somebody whose whole picture is shown there, on a light ground.
Engine::Image& AddFace(const Ui& parent, float size);

// For cards of one size, as many beside each other as fit. They fill the width.
Ui AddCards(const Ui& list, const Engine::Vector2& size);

// Fills with gold, and lets touches through.
Engine::Image& AddBar(const Ui& parent);
// "Tier 1 ▬▬▬▭▭ 3/5"
Ui AddLevelRow(const Ui& parent, const char* word, Engine::Ref<Engine::Label>& level,
               Engine::Ref<Engine::Image>& fill, Engine::Ref<Engine::Label>& progress);

// "1 → 2"
LevelToLevel& AddLevelToLevel(const Ui& parent);

// A balance that tells about its currency when it is tapped. Without a currency it
// is hidden until it gets one.
CurrencyBar& AddCurrencyBar(const Ui& parent, const std::shared_ptr<Currency>& currency = nullptr);
// An amount of something, as a price, a reward or a need.
CostUI& AddCost(const Ui& parent);
// So many hidden ones, for lists that are filled by position.
void AddCosts(const Ui& parent, int count);
// What has a price. With several costs there are so many places for them.
CurrencyButton& AddPriceButton(const Ui& parent, int costs = 1);

// Lets each button below it be heard. Once all of them are there.
void AddClickSounds(const Engine::SceneObject& root);

}  // namespace CatchKit
}  // namespace Kelbo
