/*
 * Declares how the portraits of speakers move, and builds the dialogue box into a scene. The
 * widgets are made first and handed to the DialogueController, which from then on fills, shows and
 * hides them. A component on the box places it anew when the screen's shape or the game's state
 * changes. Emotion names tie the parts together: an entry's emotion is set as the trigger of the
 * same name.
 */
#include "Catch/Ads/AdScreens.h"
#include "Catch/CatchScreens.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Interface/CatchKit.h"
#include "Engine/Animation/Clip.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Build.h"
#include "Engine/Scene/Scene.h"
#include "Widgets/Kit.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo::Scenes {

using Engine::Clip;
using Engine::InterfaceTheme;
using Engine::Ui;
using Engine::Vector3;

void DeclareSpeakers(Engine::AssetStore& assets) {
  // This clip, happy and sad end on the key they begin with, so they can repeat without a jump.
  // The surprised one ends at a height of 1.06, slightly stretched.
  const auto idle = std::make_shared<Clip>(2.0f, true);
  idle->Scale("", {{0, Vector3::One}, {1, {1.02f, 0.97f, 1}}, {2, Vector3::One}});
  const auto happy = std::make_shared<Clip>(0.6f, true);
  happy->Rotation("", {{0, {0, 0, -7}}, {0.3f, {0, 0, 7}}, {0.6f, {0, 0, -7}}});
  const auto sad = std::make_shared<Clip>(2.4f, true);
  sad->Scale("", {{0, {1.04f, 0.9f, 1}}, {1.2f, {1.06f, 0.86f, 1}}, {2.4f, {1.04f, 0.9f, 1}}});
  const auto surprised = std::make_shared<Clip>(0.5f);
  surprised->Scale("", {{0, Vector3::One}, {0.15f, {0.85f, 1.3f, 1}}, {0.5f, {1, 1.06f, 1}}});
  assets.Declare<Engine::AnimationController>("Catch speaker", [&](Engine::AnimationController& speaker) {
    speaker.Add({"idle", idle}).Add({"happy", happy}).Add({"sad", sad}).Add({"surprised", surprised});
    // A new emotion needs both a state above and its name in this list, as it is reached through
    // the trigger of that name.
    for (const char* emotion : {"idle", "happy", "sad", "surprised"})
      speaker.Add({"", emotion, {Engine::AnimationCondition::Triggered(emotion)}});
  });
}

namespace {

// At the lower edge. Who walks on meanwhile has the controls there: then beside them, or above the
// player, where they leave too little.
class SpeechPlace final : public Engine::Component {
 public:
  void OnCreated() override {
    Kit::OnShape(Ui(Object()), [this](ScreenShape shape) {
      _shape = shape;
      Place();
    });
    // A change of state brings no shape with it, so Place works from the one stored last.
    CatchFSM::onChangeState().Add(*this, [this](CatchState) { Place(); });
  }

 private:
  void Place() const {
    // Held by reference, so that the test at the end sees the width after placing. At 360 or less
    // it hides the box's first child, the portrait, to leave room for the words.
    const Engine::RectTransform& box = Ui(Object()).Element();
    const float width = Ui(*Object().Parent()).Element().Width();
    const bool isUpright = _shape == ScreenShape::Upright, isWindow = _shape == ScreenShape::Window;
    const float height = isUpright ? 150 : 120;
    // Outside the hub the box keeps to the lower edge, in the middle 60 percent unless upright. In
    // the hub, a window 1000 wide gets the place at the top, where margins of 172 and 284 leave
    // 544; at the lower edge 328 on both sides would leave 344.
    if (CatchFSM::currentState() != CatchState::Hub)
      PlaceAt({isUpright ? 0 : 0.2f, 0}, {isUpright ? 1 : 0.8f, 0}, {12, 16}, {-12, 16 + height});
    else if (isUpright)
      PlaceAt({0, 0.5f}, {1, 0.5f}, {12, 72}, {-12, 72 + height});
    else if (isWindow && width < 1060)
      PlaceAt({0, 1}, {1, 1}, {172, -12 - height}, {-284, -12});
    else
      PlaceAt({0, 0}, {1, 0}, {328, 16}, {isWindow ? -328.0f : -72.0f, 16 + height});
    // The words matter more.
    Object().Children().front()->SetActive(box.Width() > 360);
  }
  void PlaceAt(const Engine::Vector2& anchorMin, const Engine::Vector2& anchorMax,
               const Engine::Vector2& offsetMin, const Engine::Vector2& offsetMax) const {
    Engine::RectTransform& box = Ui(Object()).Element();
    box.SetAnchors(anchorMin, anchorMax);
    box.SetOffsets(offsetMin, offsetMax);
  }

  ScreenShape _shape = ScreenShape::Upright;
};

}  // namespace

void AddDialogueBox(Engine::Scene& scene) {
  const Ui layer = Ui::Screen(scene, "Dialogue", 50);
  // The controller sits on the layer and not on the box, so hiding its root does not switch off
  // the controller itself.
  auto& dialogue = layer.Object().AddComponent<DialogueController>();
  const Ui box = AddAboveBanner(layer).AddRow().Padding({16, 14}).Spacing(14).Named("Speech");
  box.Background(InterfaceTheme::Get().background, 20).Floating(16);
  box.Get<ClickableElement>().onClick.Add([&dialogue] { dialogue.Input(); });
  box.Object().AddComponent<SpeechPlace>();
  dialogue.root = &box.Object();

  // This has to stay the first child, because SpeechPlace hides the front one when room is short.
  Engine::Image& portrait = CatchKit::AddFace(box, 84);
  dialogue.portrait = &portrait;
  dialogue.characterAnimator = &Ui(portrait).Get<Engine::StateMachine>();

  const Ui words = box.AddColumn().Spacing(4).Grow();
  dialogue.characterName = &words.AddText("");
  dialogue.characterName->color = InterfaceTheme::Get().gold;
  dialogue.characterName->SetBold(true);
  Engine::Label& text = words.AddRichText("");
  dialogue.dialogueText = &text;
  // The style is read, changed and set back, which keeps the label's other settings.
  Engine::LabelStyle style = text.Style();
  style.verticalAlign = Engine::VerticalAlign::Top;
  text.SetStyle(style);
  Ui(text).Grow();
  // DialogueController shows this arrow only while a finished line waits for a tap.
  Engine::Icon& more = box.AddIcon("down");
  more.color = InterfaceTheme::Get().gold;
  dialogue.tapToContinue = &Ui(more).At({1, 0}, {-12, 10}).Object();
}

}  // namespace Kelbo::Scenes
