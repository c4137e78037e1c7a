#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/KitDescriptor.h"

namespace Engine {
class Button;
class Icon;
class Label;
class Template;
}  // namespace Engine

namespace Kelbo {

class CurrentUser;
class FlashText;
class KitManager;
class LoadingUI;
class RuntimeLibrary;
class Thumbnail;
class ViewSelectionController;

// One kit in the list.
class KitLibraryElement final : public Engine::Component {
 public:
  using Callback = std::function<void(const KitDescriptor&, KitLibraryElement&)>;

  // ---- Set by the template
  Engine::Ref<Engine::Label> textName, textDescription;
  Engine::Ref<Engine::Button> button;
  Engine::Ref<Engine::SceneObject> deleteButton;
  Engine::Ref<Thumbnail> icon;

  void Initialize(KitDescriptor kit, Callback onClicked, Callback onDeleteClicked, bool isApplicable,
                  bool canBeDeleted);
  void SetApplicable(bool isApplicable);
  void OnClicked();
  void OnDeleteYesClicked();

 private:
  KitDescriptor _data;
  Callback _onClicked, _onDeleteClicked;
};

// The title above the kits of one category; a tap folds them.
class KitCategory final : public Engine::Component {
 public:
  // ---- Set by the template
  std::string defaultCategoryName = "Other";
  Engine::Ref<Engine::Label> textName;
  Engine::Ref<Engine::Icon> sign;  // says whether its rows show

  void SetCategory(const std::string& name);
  void RegisterObject(Engine::SceneObject& row) { _objects.emplace_back(&row); }
  void Toggle();

 private:
  std::vector<Engine::Ref<Engine::SceneObject>> _objects;
  bool _isShowing = true;
};

// The kits that all share, or the player's own. A tap puts one into the game.
class KitLibrary final : public Engine::Component {
 public:
  // ---- Set by the scene
  bool areKitsPublic = true;
  bool allowUIKits = false;  // only elements of the screen, or only the others
  Engine::Ref<Engine::SceneObject> content;
  std::shared_ptr<Engine::Template> rowTemplate, headerTemplate;
  Engine::Ref<LoadingUI> loadingUI;
  Engine::Ref<KitManager> kitManager;
  Engine::Ref<FlashText> flashText;
  std::string kitAddedNotification = "\"_KITNAME_\" is in your game now";
  Engine::Ref<Engine::SceneObject> emptyNotification;
  // A new element shows in the view at which the player looks.
  Engine::Ref<ViewSelectionController> viewSelectionController;

  // With the GUID of the kit's entity in this game.
  Engine::Event<const std::string&> afterKitApplied;

  void OnEnabled() override { Reload(areKitsPublic).Detach(); }

 private:
  Engine::Task<> Reload(bool arePublic);
  void ShowContents();
  Engine::Task<> ApplyKit(KitDescriptor kit, Engine::Ref<KitLibraryElement> row);
  Engine::Task<> OnKitDeleteConfirmed(std::string guid, Engine::Ref<KitLibraryElement> row);

  SharedState<CurrentUser> _currentUser;
  SharedState<RuntimeLibrary> _library;
  std::vector<KitDescriptor> _kits;
  int _reload = 0;  // the newest one
};

}  // namespace Kelbo
