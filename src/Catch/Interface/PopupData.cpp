/*
 * Connects each kind of popup data with the view that shows it. After the template is
 * instantiated, the virtual InitialisePopup finds the view in the new object and passes the data
 * to it. Kinds that do not override it are shown through SimplePopup.
 */
#include "Catch/Interface/PopupData.h"

#include "Catch/Interface/Popups.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

// Throws if the template was built with another view. PopupHandler::Open then destroys the popup
// and passes the error on.
template <class View>
static View& ViewOf(const Engine::SceneObject& popup) {
  if (auto* view = popup.GetInChildren<View>(true)) return *view;
  throw Engine::MissingObjectError("The popup \"" + popup.name + "\" has no view for its data.");
}

void SimplePopupData::Describe(Engine::Fields<SimplePopupData>& f) {
  f.Field("prefab", &SimplePopupData::prefab)
      .Field("header", &SimplePopupData::header)
      .Field("body", &SimplePopupData::body)
      .Field("icon", &SimplePopupData::icon)
      .Field("confirmButton", &SimplePopupData::confirmButton);
}
void YesNoPopupData::Describe(Engine::Fields<YesNoPopupData>& f) {
  // Base brings in the parent's fields, so only the added ones are listed here.
  f.Base<SimplePopupData>().Field("cancelText", &YesNoPopupData::cancelText);
}
void CurrencyInfoPopupData::Describe(Engine::Fields<CurrencyInfoPopupData>& f) {
  f.Base<SimplePopupData>()
      .Field("titleColor", &CurrencyInfoPopupData::titleColor)
      .Field("howToGet", &CurrencyInfoPopupData::howToGet)
      .Field("usedFor", &CurrencyInfoPopupData::usedFor);
}

void SimplePopupData::InitialisePopup(Engine::SceneObject& popup) const {
  ViewOf<SimplePopup>(popup).Init(*this);
}
void YesNoPopupData::InitialisePopup(Engine::SceneObject& popup) const {
  ViewOf<YesNoPopup>(popup).Init(*this);
}
void CurrencyInfoPopupData::InitialisePopup(Engine::SceneObject& popup) const {
  ViewOf<CurrencyInfoPopup>(popup).Init(*this);
}
void WildcardInfoPopupData::InitialisePopup(Engine::SceneObject& popup) const {
  // Passes on none of the data's texts: the template's builder has already written them.
  ViewOf<WildcardInfoPopup>(popup).ShowBalances();
}

}  // namespace Kelbo
