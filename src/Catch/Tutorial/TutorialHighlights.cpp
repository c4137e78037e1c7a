/*
 * Raises a control above its screen by giving it a canvas with its own order, if wanted with a
 * pointer, and completes the step when the player uses it. The child and tag steps look for their
 * target a moment after activation, by way of HighlightSoon, Delay and FindTarget; the tap lock
 * highlights its own object at once. Deactivate takes away the canvas, the pointer and the
 * listeners. TutorialBackdrop stands apart from this and switches the speaking characters and the
 * tap blocker.
 */
#include "Catch/Tutorial/TutorialHighlights.h"

#include "Engine/Core/Log.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Collections.h"

namespace Kelbo {

using Engine::Button;
using Engine::RectTransform;
using Engine::SceneObject;
using Engine::Toggle;

static constexpr int sortingOrder = 10;  // above the screen

void TutorialHighlight::Highlight(SceneObject& target) {
  // A target that already has a canvas keeps it as it is. _tutorialCanvas is not set then, so
  // Deactivate does not destroy a canvas that belongs to the screen.
  if (!target.GetComponent<Engine::Canvas>()) {
    // Looked up before the target gets its own canvas, so that this is the one it was drawn on. If
    // that has order 5 the target gets 15; without one it gets 10.
    const auto* screen = RectTransform::GetOrAdd(target).GetCanvas();
    _tutorialCanvas = &target.AddComponentWith<Engine::Canvas>([&](Engine::Canvas& canvas) {
      canvas.ownOrder = true;
      canvas.sortingOrder = sortingOrder + (screen ? screen->sortingOrder : 0);
    });
  }
  if (!showPointer || !pointerPrefab) return;
  _pointer = &pointerPrefab->Instantiate(&target);
  RectTransform& place = RectTransform::GetOrAdd(*_pointer);
  // The offset is added to the position that the prefab brings along.
  place.SetAnchoredPosition(place.AnchoredPosition() + pointerOffset);
}

void TutorialHighlight::Deactivate() {
  TutorialItemBase::Deactivate();
  // The canvas has to be gone at once: the next step is activated right after this and may
  // highlight the same target, where a leftover canvas would keep Highlight from adding a new one.
  if (_tutorialCanvas) _tutorialCanvas->DestroyNow();
  if (_pointer) _pointer->Destroy();
}

void TutorialHighlight::HighlightSoon() {
  // The step must be active before the routine starts, since Delay asks for that after its wait.
  TutorialItemBase::Activate();
  StartRoutine(Delay());
}

Engine::Routine TutorialHighlight::Delay() {
  co_await Engine::Wait::Seconds(0.1);
  // A step deactivated during the wait must not highlight any more, as its Deactivate has already
  // run and would not clean up.
  if (_isActive) FindTarget();
}

// ---- Its own object

void TutorialItemTapLock::Activate() {
  TutorialItemBase::Activate();
  Highlight(Object());
}

// ---- A child

void TutorialItemChild::Activate() { HighlightSoon(); }

void TutorialItemChild::FindTarget() {
  const bool isThere = parent && HasIndex(parent->Children(), childIndex);
  SceneObject* target = isThere ? parent->Children()[size_t(childIndex)] : nullptr;
  // Only the kind that isToggle names is looked for, so at most one of the two is set. A missing
  // parent, a bad index and a child without the control all end in the error below.
  auto* toggle = target && isToggle ? target->GetInChildren<Toggle>(true) : nullptr;
  auto* button = target && !isToggle ? target->GetInChildren<Button>(true) : nullptr;
  if (!toggle && !button) {
    Engine::Log::Error("The tutorial has nothing to highlight.", this);
    // Completing lets the tutorial go on instead of waiting for a control that is not there.
    return Complete();
  }
  Highlight(*target);
  if (toggle) {
    _control = toggle;
    toggle->onChanged.Add(*this, [this](bool isOn) {
      // Switching the toggle off does not complete the step.
      if (isOn) Complete();
    });
  } else {
    _control = button;
    button->onClick.Add(*this, [this] { Complete(); });
  }
}

void TutorialItemChild::Deactivate() {
  TutorialHighlight::Deactivate();
  // _control holds either kind, and the casts tell which. If no target was found both give null
  // and nothing is removed.
  if (auto* toggle = dynamic_cast<Toggle*>(_control.Get())) toggle->onChanged.Remove(*this);
  if (auto* button = dynamic_cast<Button*>(_control.Get())) button->onClick.Remove(*this);
}

// ---- One with a tag

void TutorialItemFindWithTag::Activate() { HighlightSoon(); }

// Who cannot go on here would lose all progress with the next start.
void TutorialItemFindWithTag::FindTarget() {
  const auto found = TutorialTag::FindAll(tag);
  auto* button = found.empty() ? nullptr : found.back()->GetInChildren<Button>(true);
  if (!button) {
    Engine::Log::Error("didnt find any with " + tag, this);
    return Complete();
  }
  _button = button;
  // The whole tagged object is raised, though only the button found inside it completes the step.
  Highlight(*found.back());
  button->onClick.Add(*this, [this] { Complete(); });
}

void TutorialItemFindWithTag::Deactivate() {
  TutorialHighlight::Deactivate();
  if (auto* button = dynamic_cast<Button*>(_button.Get())) button->onClick.Remove(*this);
}

// ---- The backdrop

void TutorialBackdrop::HideCharacters() const {
  characterLeft->SetActive(false);
  characterRight->SetActive(false);
}

void TutorialBackdrop::ShowLeftCharacter(const std::string& text) const {
  // Both go first, so that only one character at a time speaks.
  HideCharacters();
  textLeft->SetText(text);
  characterLeft->SetActive(true);
}

void TutorialBackdrop::ShowRightCharacter(const std::string& text) const {
  HideCharacters();
  textRight->SetText(text);
  characterRight->SetActive(true);
}

void TutorialBackdrop::ShowTapBlocker(bool isShown) const { tapBlocker->Object().SetActive(isShown); }
// Changes the colour alone; the blocker's object stays active or inactive as ShowTapBlocker left
// it.
void TutorialBackdrop::MakeTransparent(bool isTransparent) const {
  tapBlocker->color = isTransparent ? transparentColor : bgColor;
}

}  // namespace Kelbo
