#include "Widgets/ButtonMenu.h"

#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

Engine::Task<int> ButtonMenu::SelectOption() {
  Object().SetActive(true);
  _taskSource = {};
  return _taskSource.GetTask();
}

void ButtonMenu::OnButtonClicked(int index) {
  Object().SetActive(false);
  _taskSource.Set(index);
}

}  // namespace Kelbo
