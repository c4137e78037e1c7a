#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Label;
class SceneObject;
class Sprite;
}  // namespace Engine

// What popups show; see `PopupHandler`. Areas have kinds of their own. Each closes once: whatever ends it
// first counts, and a second tap does nothing.
namespace Kelbo {

class Currency;
class CurrencyInfoPopupData;
class SimplePopupData;
class YesNoPopupData;

class SimplePopup : public Engine::Component {
 public:
  // Nobody answers sooner: that is the second half of a double tap on what opened it.
  static constexpr double shortestTime = 0.3;  // seconds
  SimplePopup();

  // Any of these may be none. Picture and body leave no gap where there is nothing to show.
  Engine::Ref<Engine::SceneObject> picture;  // holds the icon
  Engine::Ref<Engine::Image> icon;
  Engine::Ref<Engine::Label> header, body, confirmButtonText;
  Engine::Event<> onConfirm;

  void Init(const SimplePopupData& data);
  // Puts texts in the place of {0}, {1}, … in the body.
  void FormatBody(const std::vector<std::string>& texts);
  void Confirm() { Close(&onConfirm); }
  // By Escape. What asks nothing has been read.
  virtual void Leave() { Confirm(); }

 protected:
  void ShowIcon(const std::shared_ptr<Engine::Sprite>& sprite);
  void ShowBody(const std::string& text);
  void Close(const Engine::Event<>* action);

 private:
  std::string _bodyFormat;
  double _openTime;
  bool _isClosed = false;
};

class CancellablePopup : public SimplePopup {
 public:
  Engine::Event<> onCancel;
  void Cancel() { Close(&onCancel); }
  void Leave() override { Cancel(); }
};

// Can also be left without an answer.
class YesNoPopup : public SimplePopup {
 public:
  Engine::Ref<Engine::Label> cancelText;
  Engine::Event<> onCancel, onDismiss;

  void Init(const YesNoPopupData& data);
  void Cancel() { Close(&onCancel); }
  void Dismiss() { Close(&onDismiss); }
  void Leave() override { Dismiss(); }
};

class CurrencyInfoPopup : public SimplePopup {
 public:
  Engine::Ref<Engine::Label> howToGetTitle, usedForTitle, howToGet, usedFor;
  void Init(const CurrencyInfoPopupData& data);
};

// Its texts are its own; below them stand balances.
class WildcardInfoPopup : public CurrencyInfoPopup {
 public:
  std::vector<std::shared_ptr<Currency>> currencies;
  void ShowBalances();
};

}  // namespace Kelbo
