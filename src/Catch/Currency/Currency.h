#pragma once

#include <memory>
#include <string>

#include "Catch/Core/Ids.h"
#include "Engine/Interface/InterfaceTheme.h"

namespace Engine {
class Sprite;
class Template;
}  // namespace Engine

namespace Kelbo {

class CurrencyInfoPopupData;

// Anything that the game counts. Its balance lies in the `Bank`.
class Currency : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<Currency>& f);

  std::string guid;
  std::string title;
  std::shared_ptr<Engine::Sprite> icon;
  Engine::HtmlColor color = Engine::Color::White;    // of the icon
  float weight = 0;                                  // of one unit in the cargo hold
  std::shared_ptr<Engine::Template> particlePrefab;  // flies to the currency's bar
  std::shared_ptr<CurrencyInfoPopupData> popupData;  // tells about it; may be none
  // One that fills by itself up to a limit, a unit every so many seconds.
  bool isGenerated = false;
  int generationInterval = 0;
  int maxGenerated = 0;
  bool isHidden = false;                    // left out where popups list currencies
  Feature requiredFeature = Feature::None;  // chests hold none before it is open
};

}  // namespace Kelbo
