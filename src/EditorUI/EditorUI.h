#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class EditorPage;
class EditorPanel;
class ObjectID;

// The root of the editor's interface: shows its pages by their identifier and knows
// the way back.
//
//   ui->ShowPage(*Scenes::EditorPageId(Scenes::PageName::Writing));
//   ui->Back();  // to the page from which the player came
class EditorUI final : public Engine::Component {
 public:
  // ---- Set by the scene
  std::vector<Engine::Ref<EditorPanel>> panels;

  Engine::Event<> onPageChanged;

  // Pages of one panel leave no trace on the way back.
  void ShowPage(const ObjectID& pageId);
  // Leaves the way back as it is.
  void ShowPageDirect(const ObjectID& pageId);
  // Without a way back nothing happens.
  void Back();
  bool CanGoBack() const { return !_panelStack.empty(); }

  EditorPanel* GetPanel(const ObjectID& pageId) const;
  EditorPage* GetPage(const ObjectID& pageId) const;
  // Null before the first page.
  std::shared_ptr<ObjectID> CurrentPageId() const;
  void RefreshNavigation(const ObjectID* pageId);
  // Hides every panel at once.
  void Clear();

  void OnCreated() override { Clear(); }

 private:
  struct PanelStackElement {
    Engine::Ref<EditorPanel> panel;
    std::shared_ptr<ObjectID> pageId;
  };

  Engine::Ref<EditorPanel> _currentPanel;
  std::vector<PanelStackElement> _panelStack;
};

}  // namespace Kelbo
