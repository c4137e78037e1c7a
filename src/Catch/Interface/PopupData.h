#pragma once

#include <memory>
#include <string>

#include "Engine/Interface/InterfaceTheme.h"

namespace Engine {
class SceneObject;
class Sprite;
class Template;
}  // namespace Engine

namespace Kelbo {

class Currency;

// What a popup says, and the template that shows it. Each kind fills in its own view;
// see `PopupHandler`.
class SimplePopupData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<SimplePopupData>& f);

  std::shared_ptr<Engine::Template> prefab;
  std::string header;
  std::string body;  // may hold {0}, for `FormatBody`
  std::shared_ptr<Engine::Sprite> icon;
  std::string confirmButton;

  virtual void InitialisePopup(Engine::SceneObject& popup) const;
};

class CancellablePopupData : public SimplePopupData {};

class YesNoPopupData : public SimplePopupData {
 public:
  static void Describe(Engine::Fields<YesNoPopupData>& f);
  std::string cancelText;
  void InitialisePopup(Engine::SceneObject& popup) const override;
};

class CurrencyInfoPopupData : public SimplePopupData {
 public:
  static void Describe(Engine::Fields<CurrencyInfoPopupData>& f);
  Engine::HtmlColor titleColor = Engine::Color::White;
  std::string howToGet;
  std::string usedFor;
  void InitialisePopup(Engine::SceneObject& popup) const override;
};

class WildcardInfoPopupData : public CurrencyInfoPopupData {
 public:
  void InitialisePopup(Engine::SceneObject& popup) const override;
};

// The caller fills in what was won.
class EnhanceAllSummaryPopupData : public SimplePopupData {
 public:
  void InitialisePopup(Engine::SceneObject&) const override {}
};

class PurchaseConfirmPopupData : public CancellablePopupData {};

class SaveConflictPopupData : public SimplePopupData {};

}  // namespace Kelbo
