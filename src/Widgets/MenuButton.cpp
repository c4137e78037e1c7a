/*
 * Connects a shared data record to a menu button or to its option switch. `Initialize` must come
 * first, because the other methods read that record.
 */
#include "Widgets/MenuButton.h"

#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneObject.h"
#include "Tables/MenuButtonLibrary.h"

namespace Kelbo {

void MenuButton::Initialize(std::shared_ptr<const MenuButtonData> data) {
  _data = std::move(data);
  label->SetText(_data->title);
  icon->sprite = _data->thumbnail;
}

void MenuButton::Click() { onClicked(_data->eventID); }

// One common flag is enough: contexts 6 shows it for 2 or 4 and hides it for 1.
void MenuButton::ApplyContext(int context) { Object().SetActive((context & _data->contexts) != 0); }

void MenuButtonOption::Initialize(std::shared_ptr<const MenuButtonData> data, bool isSelected) {
  _data = std::move(data);
  label->SetText(_data->title);
  toggle->SetOnSilently(isSelected);
}

void MenuButtonOption::Toggle(bool isOn) { onToggled(_data->guid, isOn); }

}  // namespace Kelbo
