#pragma once

#include <memory>
#include <string>

#include "EditorUI/Creators/CreatorScreen.h"
#include "Engine/Core/Task.h"
#include "Storage/KitData.h"

namespace Kelbo {

class CurrentCustomSprite;
class CurrentUser;
class CustomSprite;
class CustomSpriteLibrary;
class SpritePlayerUI;
class ToggleStrip;

// Paints the sprite that `CurrentCustomSprite` names, picture by picture, with its
// animations; a new one where that is empty. It works on a copy, so whoever leaves in
// the middle changes nothing, and can go on later.
class SpriteCreator final : public Engine::Component {
 public:
  SpriteCreator();
  static SpriteCreator& AddTo(const Engine::Ui& screen);

  // The player left without publishing.
  Engine::Event<> onLeft;
  // It is in the cloud and in the library.
  Engine::Event<const CustomSpriteData&, const std::shared_ptr<Engine::Texture>&> onPublished;

  const std::shared_ptr<CustomSprite>& Sprite() const { return _sprite; }
  int CurrentFrame() const { return _currentFrame; }

  void NextFrame() { ChangeFrame(1); }
  void PrevFrame() { ChangeFrame(-1); }
  void AddFrame(bool copyPrevious);
  void SizeUp() { ResizeFrames(true); }
  void SizeDown() { ResizeFrames(false); }
  // Other pictures in the place of all; one that does not fit the count becomes clear.
  void OverrideSpriteSheet(std::shared_ptr<Engine::Texture> texture, int frameCount);
  void Publish();
  void Exit();

  void OnStart() override;

 private:
  static constexpr int maxFrames = 64;

  void Build(const Engine::Ui& screen);
  void AddFrameBar(const Engine::Ui& head);
  void Open();
  std::shared_ptr<const CustomSprite> ChosenSprite() const;
  void Show(const CustomSprite& chosen);
  BegunPainting Work();
  void StorePainter();
  void LoadFrame(int index);
  void ChangeFrame(int step);
  void ResizeFrames(bool isUp);
  Engine::Task<> DoPublish();

  // ---- Animations
  void RefreshAnims();
  void AddAnimRow(const std::string& guid);
  void AddAnim();
  SpriteAnimData& Anim(const std::string& guid);
  void AddFrameTile(const Engine::Ui& row, int frame, std::function<void()> onTapped);
  // The pictures of one animation, as they follow each other.
  void ShowOrder(const Engine::Ui& row, const std::string& guid);

  // ---- The preview
  void ShowPreview();
  void OnAnimSelected(int index);

  void ShowForm();

  std::shared_ptr<CurrentCustomSprite> _currentSprite;
  std::shared_ptr<CustomSpriteLibrary> _customSpriteLibrary;
  std::shared_ptr<CurrentUser> _currentUser;
  std::shared_ptr<CustomSprite> _sprite;
  int _currentFrame = 0;

  Engine::Ref<CreatorScreen> _screen;
  Engine::Ref<GridPainter> _painter;
  Engine::Ref<Engine::Label> _currentFrameText;
  Engine::Ref<Engine::Button> _addButton, _copyButton;
  Engine::Ref<Engine::SceneObject> _animRoot, _noAnims;
  Engine::Ref<SpritePlayerUI> _spritePlayer;
  Engine::Ref<ToggleStrip> _animSelection;
  PublishForm _form;
};

}  // namespace Kelbo
