#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Button;
class Label;
class Template;
class TextField;
}  // namespace Engine

// Where games begin: the last draft, the templates, and a friend's code.
namespace Kelbo {

class CurrentUser;
class HorizontalScrollSnap;
class Thumbnail;
struct GameData;

// Makes a draft out of a template.
class CreateUI final : public Engine::Component {
 public:
  std::string loadingHintText = "Setting up your game";
  // A second choice while the first copy is made does nothing.
  void Create(std::shared_ptr<GameData> gameTemplate) { CreateDraft(std::move(gameTemplate)).Detach(); }

 private:
  Engine::Task<> CreateDraft(std::shared_ptr<GameData> gameTemplate);
  bool _isCreatingDraft = false;
};

// ---- Cards

class GameTemplateItem final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> title, description, counter;
  Engine::Ref<Thumbnail> thumbnail;

  // The index counts from 1.
  void Initialize(CreateUI& createUI, std::shared_ptr<GameData> gameTemplate, int index, int count);
  void Create() { _createUI->Create(_template); }

 private:
  Engine::Ref<CreateUI> _createUI;
  std::shared_ptr<GameData> _template;
};

class UserGameItem final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> title, description;
  Engine::Ref<Thumbnail> thumbnail;
  Engine::Ref<Engine::Button> button;

  void Initialize(std::shared_ptr<GameData> game);
  void Edit();

 private:
  std::shared_ptr<GameData> _gameData;
};

// Opens what a friend shared: the code of a draft, or a link.
class GameGuidLoader final : public Engine::Component {
 public:
  Engine::Ref<Engine::TextField> inviteCode;
  Engine::Ref<Engine::Button> button;
  Engine::Ref<Engine::Label> errorText;  // hidden until there is an error
  std::string gameDoesntExistError = "This game is gone. Ask your friend!";
  std::string gameIsPublicError = "This game is finished. Look for it in Play!";
  std::string inviteCodeDoesntExistError = "No game has this code. Check the letters!";
  std::string offlineError = "That did not work. Are you online?";

  void Load();

  void OnStart() override;

 private:
  Engine::Task<> LoadAsync(std::string code);
  void ShowError(const std::string& text);
};

// ---- The carousel

class GameTemplateList final : public Engine::Component {
 public:
  Engine::Ref<CreateUI> createUI;
  Engine::Ref<Engine::SceneObject> viewPort, content;
  Engine::Ref<HorizontalScrollSnap> scrollSnap;
  std::shared_ptr<Engine::Template> templateItem, userGameItem, guidLoader;
  std::shared_ptr<Engine::Template> failedItem;  // in place of the templates; leads to `Show`
  Engine::Ref<Engine::SceneObject> loader;
  int limit = 12;

  void Show();
  void Hide();
  // Only what is missing.
  Engine::Task<> LoadItems();
  void OnLastEditedDraftDeleted(const std::string& guid);

  void OnEnabled() override { Show(); }
  void OnDisabled() override { Hide(); }
  void OnStart() override;

 private:
  Engine::Task<> LoadMissing();
  Engine::Task<> LoadTemplates();
  Engine::Task<> LoadLastEditedDraft();
  void AddGameGuidLoader();

  SharedState<CurrentUser> _currentUser;
  std::vector<std::shared_ptr<GameData>> _templates;
  std::shared_ptr<GameData> _lastEditedDraft;
  Engine::Ref<UserGameItem> _draftItem;
  Engine::Ref<GameGuidLoader> _guidLoader;
  Engine::Ref<Engine::SceneObject> _failed;
  bool _isLoading = false;
};

}  // namespace Kelbo
