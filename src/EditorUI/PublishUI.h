#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Editor/ExitEditor.h"
#include "Engine/Animation/Tween.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/Task.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"
#include "Storage/GameData.h"

namespace Engine {
class Button;
class Label;
class OpacityGroup;
class RectTransform;
class ScrollView;
class Template;
class TextField;
}  // namespace Engine

namespace Kelbo {

class ColorLibrary;
class CurrentGame;
class CurrentUser;
class RoomManager;
class Thumbnail;
class ToggleStrip;

// Gives the game its face and shows it to everybody. Closed, it keeps what was typed.
class PublishUI final : public Engine::Component {
 public:
  PublishUI();

  // ---- Set by the scene
  Engine::Ref<RoomManager> roomManager;
  Engine::Ref<IEditorPictures> pictures;  // may be absent
  // Who comes back from signing up keeps the picture that he saw: the editor's view begins anew.
  bool hasPicture = false;
  Engine::Ref<Engine::TextField> gameTitle, gameDescription, teaserText, gameColor;
  Engine::Ref<ToggleStrip> colorGrid;
  Engine::Ref<Thumbnail> thumbnail;
  Engine::Ref<Engine::SceneObject> signupButton, clickBlocker, confetti;
  Engine::Ref<Engine::RectTransform> rect;
  float showDuration = 0.2f, hideDuration = 0.2f;
  Engine::Ref<Engine::ScrollView> scroll;
  Engine::Ref<Engine::SceneObject> menuButtonRoot;     // its parent goes where there are none
  std::shared_ptr<Engine::Template> menuButtonPrefab;  // a `MenuButtonOption`
  Engine::Ref<Engine::OpacityGroup> publishButtonCanvas;
  Engine::Ref<Engine::Label> publishButtonText;
  std::string publishText = "Share it", updateText = "Share it again";
  Engine::Ref<Engine::Label> hint;  // what is still missing, or went wrong

  Engine::Event<const GameData&> onPublish;

  Engine::Task<> Show();
  void Hide();
  // What was typed becomes the game's, shared or not.
  void KeepFields();
  // The button works once the game has a title, a description and a colour, for its
  // author and for administrators.
  void OnInputChanged();
  static bool IsValidColor(std::string_view colorHex);
  void OnColorSelected(int index);
  void OnPublishConfirmed() { OnPublishConfirmedAsync().Detach(); }
  Engine::Task<> OnPublishConfirmedAsync();
  Engine::Task<> PublishToCustomCollection(std::string title, std::string collection);

  void OnEnabled() override;

 private:
  GameData& Game() const;
  void FillFields();
  void FillColors();
  void GenerateMenuButtonGrid();
  void OnMenuOptionToggled(const std::string& guid, bool isOn);
  std::string WhatIsMissing() const;
  void PlayConfetti();
  Engine::Task<> Publish();

  std::shared_ptr<CurrentGame> _currentGame;
  std::shared_ptr<CurrentUser> _currentUser;
  std::shared_ptr<ColorLibrary> _colorLibrary;
  Engine::Vector2 _displayPosition;
  Engine::Tween _slide;
  GameData _filled;  // with what the game said then
  // The field shows the game's colour: before that there is nothing to keep.
  bool _isColorShown = false;
};

}  // namespace Kelbo
