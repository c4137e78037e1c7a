/*
 * Paints the pictures of chests and cards, declares the chest's animation and builds the screen in
 * which ChestPanel works. DeclareCatchChest fills the asset store; AddCatchChest makes one view
 * for currencies and one for heroes, both through AddView and AddChestView, and gives them to the
 * panel. The widgets hold no state of their own: their clicks call OpenChest, Skip and
 * ClaimRewards on the view. Cards are built hidden, and the views fill them when a chest comes.
 */
#include "Catch/CatchScreens.h"
#include "Catch/Chests/ChestPanel.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Content/ToyPicture.h"
#include "Engine/Animation/Clip.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"
#include "Widgets/Kit.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo::Scenes {
namespace {

using Engine::ButtonLook;
using Engine::InterfaceTheme;
using Engine::Ui;
using Engine::Vector3;

// Flies out of a chest that opens.
void AddGlitter(const Ui& chest, Engine::Button& open) {
  auto& glitter = chest.Object().AddChild("Glitter").AddComponent<Engine::ParticleSystem>();
  // With both off, stars come from the Emit call on the open button alone.
  glitter.playsOnEnable = glitter.emits = false;
  glitter.shape = Engine::ParticleShape::Circle;
  glitter.sprite = Engine::App::Current().assets.Get<Engine::Sprite>("icon/star");
  glitter.startColor = InterfaceTheme::Get().gold;
  glitter.startLifetime = {0.5f, 1.1f};
  // These are in units of the canvas.
  glitter.startSpeed = {90, 330};
  glitter.startSize = {10, 24};
  glitter.drag = 1.5f;
  glitter.sortingOrder = 110;
  open.onClick.Add(glitter, [&glitter] { glitter.Emit(28); });
}

// From top to bottom: the chest, what was in it, and one button for the next step.
// Gives the row for what was in it.
Ui AddChestView(const Ui& content, ClaimView& view) {
  Engine::Image& chest = content.AddPanel("Top").Grow().AddImage(nullptr, {120, 120});
  // Lets a tap on the chest reach the view behind it, where it hurries the opening.
  chest.catchesPointers = false;
  Ui(chest).At({0.5f, 0.5f}).Named("Chest");
  view.chest = &chest;
  view.chestAnim = &Ui(chest).Get<Engine::StateMachine>();
  // Its row moves by itself, so it is not laid out.
  const Ui row = content.AddPanel("Middle").Height(106).AddRow().Spacing(8).Named("Rewards");
  // The panel's height of 106 is also that of a currency card, so a row of these fits it exactly.
  row.FitContents(true, true).At({0.5f, 0.5f});
  // Open shows this row and lets it fly out of the chest, growing from nothing.
  view.rewardUIRoot = &row.Object();

  const Ui bottom = content.AddPanel("Bottom").Height(56);
  Engine::Button& open = Kit::AddNextStep(
      bottom, "unlock", "Open it", [&view] { view.OpenChest(); }, ButtonLook::Primary);
  AddGlitter(Ui(chest), open);
  view.openButton = &Ui(open).Width(200).At({0.5f, 0.5f}).Named("Open").Object();
  Engine::Button& claim = CatchKit::AddClaimButton(bottom, "Take it", [&view] { view.ClaimRewards(); });
  // Lies on the same spot as the open button. The view shows at most one of them, and neither
  // while the chest is opening.
  view.claimButton = &Ui(claim).Width(200).At({0.5f, 0.5f}).Named("Claim").Object();
  return row;
}

// View has to derive from ClaimView, whose Skip is called here and which AddChestView takes by
// reference.
template <class View>
View& AddView(const Ui& content, const char* name) {
  const Ui face = content.AddColumn().Spacing(8).Background(Engine::Color::Clear).Grow().Named(name);
  View& view = face.Get<View>();
  // The whole face reacts to taps, which is harmless at other times, as Skip returns at once
  // unless the chest is opening.
  face.Get<ClickableElement>().onClick.Add([&view] { view.Skip(); });
  return view;
}

// A large picture with texts below it.
Ui AddRewardCard(const Ui& row, Engine::Ref<Engine::Image>& icon) {
  const Ui card = row.AddColumn().Padding(6).Spacing(2).Background(InterfaceTheme::Get().surface,
                                                                   InterfaceTheme::Get().radius);
  // Taps go through the card to the view behind. AddCurrencyCard turns this on again, because its
  // cards have a click of their own.
  card.Size(74, 84).Aligned(Engine::Align::Center).Hidden().Get<Engine::Image>().catchesPointers = false;
  icon = &card.AddImage(nullptr, {36, 36});
  icon->catchesPointers = false;
  return card;
}

Engine::Ref<Engine::Label> AddCentred(Engine::Label& label) {
  label.SetAlign(Engine::TextAlign::Center);
  return &label;
}

void AddCurrencyCard(const Ui& row) {
  Engine::Ref<Engine::Image> icon;
  const Ui card = AddRewardCard(row, icon);
  auto& cost = card.Get<CostUI>();
  cost.icon = icon;
  cost.text = AddCentred(card.AddText("0"));
  cost.text->SetBold(true);
  cost.title = AddCentred(card.AddSmallText(""));
  cost.sufficientColor = InterfaceTheme::Get().text;
  // "Uncommon" is a long word.
  card.Padding({1, 6}).Size(82, 106).Named("Reward").Get<Engine::Image>().catchesPointers = true;
  card.Get<ClickableElement>().onClick.Add([&cost] { cost.Explain(); });
}

}  // namespace

// White, for any colour.
static std::shared_ptr<Engine::Sprite> Paint(Engine::AssetStore& assets, const char* name,
                                             const std::vector<ToyStamp>& stamps) {
  const auto picture = PaintToyPicture(stamps, 128);
  // Wraps the painted texture in a sprite that the store keeps under this name.
  return assets.Declare<Engine::Sprite>(name, [&](Engine::Sprite& sprite) {
    sprite.texture = picture->texture;
    sprite.rect = picture->rect;
  });
}

static std::shared_ptr<Engine::Sprite> PaintChest(Engine::AssetStore& assets, const char* name, bool isOpen) {
  const ToyOutline lid = SquareOutline(0.16f, 0.4f), box = SquareOutline(0.06f, 0.1f),
                   dot = CircleOutline(24);
  // The lid reaches down to 0.02 and the box up to 0.01, so a thin line stays open between them.
  // The first dot is wider than the one on top of it, 0.28 against 0.19, which leaves a rim of
  // 0.045 around the lock.
  const std::vector<ToyStamp> closed = {{lid, {0, 0.2f}, {0.92f, 0.36f}},
                                        {box, {0, -0.19f}, {0.92f, 0.4f}},
                                        {dot, {0, 0}, {0.28f, 0.28f}, 0, true},
                                        {dot, {0, 0}, {0.19f, 0.19f}}};
  // The lower box has the same place and size as in the closed picture, so it does not jump when
  // the sprites are swapped.
  const std::vector<ToyStamp> open = {{lid, {0, 0.19f}, {1, 0.34f}},
                                      {box, {0, 0.11f}, {0.84f, 0.14f}, 0, true},
                                      {box, {0, -0.19f}, {0.92f, 0.4f}},
                                      {dot, {0, -0.02f}, {0.19f, 0.19f}, 0, true}};
  return Paint(assets, name, isOpen ? open : closed);
}

// One of a hero, and two that stand for any: the front one has a star.
static void PaintCards(Engine::AssetStore& assets) {
  const ToyOutline card = SquareOutline(0.14f, 0.1f);
  Paint(assets, "catch/card",
        {{card, {}, {0.7f, 0.96f}},
         {CircleOutline(24), {0, 0.15f}, {0.3f, 0.3f}, 0, true},
         {{{-0.22f, -0.28f},
           {0.22f, -0.28f},
           {0.19f, -0.1f},
           {0.09f, -0.04f},
           {-0.09f, -0.04f},
           {-0.19f, -0.1f}},
          {},
          {1, 1},
          0,
          true}});
  // The order counts: the back card comes first, then the front one twice at the same place and
  // angle. The larger stamp of 0.62 by 0.86 leaves an even border of 0.045 around the smaller one
  // of 0.53 by 0.77, which sets it off from the card behind.
  Paint(assets, "catch/cards",
        {{card, {-0.14f, 0.05f}, {0.5f, 0.74f}, 14},
         {card, {0.14f, -0.03f}, {0.62f, 0.86f}, -10, true},
         {card, {0.14f, -0.03f}, {0.53f, 0.77f}, -10},
         {StarOutline(), {0.14f, -0.03f}, {0.36f, 0.36f}, -10, true}});
}

void DeclareCatchChest(Engine::AssetStore& assets) {
  PaintCards(assets);
  PaintChest(assets, "catch/chest", false);
  // Kept at hand because the opening clip swaps to this picture.
  const auto opened = PaintChest(assets, "catch/chest open", true);
  // Rests for 1.2 of its 1.6 seconds, then rocks by 6, -6 and 3 degrees. It ends in the pose it
  // began with, so it can repeat without a jump.
  const auto waiting = std::make_shared<Engine::Clip>(1.6f, true);
  waiting->Rotation(
      "", {{0, {}}, {1.2f, {}}, {1.3f, {0, 0, 6}}, {1.4f, {0, 0, -6}}, {1.5f, {0, 0, 3}}, {1.6f, {}}});
  // Its 0.6 seconds match the default of waitForChestOpen in ClaimView, so the rewards come out as
  // the clip ends. Change both together.
  const auto opening = std::make_shared<Engine::Clip>(0.6f);
  opening->Scale(
      "", {{0, Vector3::One}, {0.2f, {1.15f, 0.8f, 1}}, {0.4f, {0.9f, 1.25f, 1}}, {0.6f, Vector3::One}});
  // The picture changes at 0.2 seconds, when the chest is squashed flattest, which hides the swap.
  opening->Steps("", &Engine::Image::sprite, {{0.2f, opened}});
  assets.Declare<Engine::AnimationController>("Catch chest", [&](Engine::AnimationController& chest) {
    chest.Add({"closed", waiting}).Add({"opened", opening});
    // "open" is the flag that ClaimView sets. The way back is needed as well, since Prepare closes
    // the same chest again for the next reward.
    chest.Add({"closed", "opened", {Engine::AnimationCondition::Is("open")}});
    chest.Add({"opened", "closed", {Engine::AnimationCondition::IsNot("open")}});
  });
}

ClaimReward& AddRewardChest(const Ui& content) {
  auto& view = AddView<ClaimReward>(content, "Reward chest");
  const Ui rewards = AddChestView(Ui(view), view);
  // Hidden at first; ClaimReward::Init fills them with the rewards through FillRows.
  for (int i = 0; i < 4; ++i) AddCurrencyCard(rewards);
  return view;
}

void AddCatchChest(const Ui& canvas) {
  const auto [panel, content] =
      CatchKit::AddStatePanel<ChestPanel>(canvas, {CatchState::Chest, "gift", "This is yours", {}, false});
  // Both views lie in the same content, and the panel activates one of them according to the
  // chest's type.
  panel.claimReward = &AddRewardChest(content);
  panel.claimHero = &AddView<ClaimHero>(content, "Hero chest");
  const Ui heroes = AddChestView(Ui(*panel.claimHero), *panel.claimHero);
  // The template has to be in the store before this runs, as it is used without a check.
  const auto card = Engine::App::Current().assets.Get<Engine::Template>("Catch summoned hero");
  // Placed in the hero view's row, where ClaimHero::Init fills them with the heroes it grants.
  for (int i = 0; i < 2; ++i) Ui(card->Instantiate(&heroes.Object())).Size(162, 94).Hidden();
}

}  // namespace Kelbo::Scenes
