#include "App/Cards/Plome.h"

#include <algorithm>

#include "App/Cards/ApplyGameColor.h"
#include "Database/CurrentGame.h"
#include "Database/PlayedGames.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Build.h"
#include "Engine/Math/Random.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Text/Format.h"
#include "Runtime/GameLibrary.h"
#include "Storage/GameData.h"
#include "Tables/TierLibrary.h"
#include "Widgets/Thumbnail.h"

namespace Kelbo {

using Engine::Color;
using Engine::InterfaceTheme;
using Engine::Ui;

int CountCompletedQuests() {
  const auto played = StateOf<PlayedGames>()->GetOrCreatePlayedGame(StateOf<CurrentGame>()->Guid());
  return int(std::ranges::count_if(played->progress, [](const auto& quest) { return quest->completed; }));
}

// ---- A card

Plome::Plome() : _tierLibrary(Assets().Get<TierLibrary>()) {}

Plome& Plome::AddTo(const Ui& parent, float width) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui place = parent.AddPanel("Game card").Size(width, width * 1.5f);
  const Ui skin = place.AddPanel("Skin").Background(look.accent, 20).Floating(10);
  const Ui stripe = skin.AddPanel("Stripe").Fill({10, 10, 10, width * 1.2f}).Background(look.paleAccent, 12);
  stripe.Get<Engine::Image>().catchesPointers = false;
  const float side = width - 20;
  Thumbnail& picture = Thumbnail::AddTo(skin, {side, width * 1.16f}, 12);
  picture.focus = Thumbnail::CloseUp;
  Ui(picture).At({0.5f, 0}, {0, 10});

  // In any game's colour it has to be seen.
  const Ui seat = skin.AddPanel("Seat").Background(look.surface, width * 0.13f);
  seat.Size(width * 0.26f, width * 0.26f).At({0.5f, 1}, {0, -width * 0.03f});
  seat.Get<Engine::Image>().catchesPointers = false;
  Engine::Image& emblem = seat.AddImage(nullptr, {width * 0.18f, width * 0.18f});
  emblem.catchesPointers = false;
  Ui(emblem).At({0.5f, 0.5f});
  Engine::Icon& lock = skin.AddIcon("lock");
  lock.size = width * 0.14f;
  lock.color = look.text;
  Ui(lock).Size(lock.size, lock.size).At({1, 1}, {-18, -width * 0.09f}).Hidden();

  const Ui overlay = skin.AddPanel("Message").Fill(10).Background(look.glass, 12).Hidden();
  overlay.Get<Engine::Image>().catchesPointers = false;
  Engine::Label& message = overlay.AddText("");
  message.color = look.onGlass;
  message.SetAlign(Engine::TextAlign::Center);

  auto& stripeColor = stripe.Get<ApplyGameColor>();
  stripeColor.shade = ApplyGameColor::Shade::Gradient;
  stripeColor.image = &stripe.Get<Engine::Image>();
  auto& skinColor = skin.Get<ApplyGameColor>();
  skinColor.image = &emblem;
  skinColor.shade = ApplyGameColor::Shade::Darker;

  Plome& card = place.Get<Plome>();
  card.skin = &skin.Object();
  card.frame = &skin.Get<Engine::Image>();
  card.skinImage = &emblem;
  card.skinColor = &skinColor;
  card.stripeColor = &stripeColor;
  card.boxArt = &picture;
  card.button = &skin.Get<Engine::Button>();
  card.frame->catchesPointers = false;
  card.smallLock = &lock.Object();
  card.messageOverlay = &overlay.Object();
  card.messageOverlayText = &message;
  return card;
}

std::shared_ptr<Engine::Texture> Plome::TryLoadLocalBoxart(const std::string& gameGuid) {
  try {
    return Assets().Get<GameLibrary>()->GetBoxArt(gameGuid);
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error);
    return nullptr;
  }
}

void Plome::Initialize(const std::string& gameGuid, const std::string& color) {
  if (const auto local = TryLoadLocalBoxart(gameGuid)) {
    boxArt->LoadTexture(local, ThumbnailType::BoxArt);
  } else {
    boxArt->type = ThumbnailType::Game;
    boxArt->gameGuid = boxArt->assetGuid = gameGuid;
    // Without a connection.
    boxArt->onLoadFailed = [this, gameGuid] {
      if (const auto packed = Assets().Get<GameLibrary>()->GetPicture(gameGuid))
        boxArt->LoadTexture(packed, ThumbnailType::Game);
    };
  }
  ApplyColor(color);
}

void Plome::ApplyColor(const std::string& color) {
  const auto parsed = ApplyGameColor::Parse(color);
  if (parsed) frame->color = gameColor = *parsed;
}

void Plome::SetTierSkin(std::string_view tierGuid, const GameData& game) {
  const TierData& tier = *_tierLibrary->GetTier(tierGuid);
  skinImage->sprite = tier.skin;
  skinImage->color = tier.color;
  if (tier.appliesGameColor) skinColor->ApplyColor(game);
  stripeColor->ApplyColor(game);
}

void Plome::AddTapCallback(std::function<void()> callback) {
  frame->catchesPointers = true;
  button->onClick.Add(std::move(callback));
}

void Plome::Tilt() {
  const float angle = Engine::App::Current().random.Range(-_maxTiltDegrees, _maxTiltDegrees);
  skin->transform.SetLocalRotation(Engine::Quaternion::Euler({0, 0, angle}));
}

void Plome::ShowSmallLock() { smallLock->SetActive(true); }

void Plome::ShowMessageOverlay(const std::string& message) {
  messageOverlay->SetActive(true);
  messageOverlayText->SetText(message);
}

// ---- Quests

ProgressBarUI& ProgressBarUI::AddTo(const Ui& parent) {
  constexpr int most = 8;
  const Ui row = parent.AddRow().Spacing(6).Aligned(Engine::Align::Center);
  auto& bar = row.Get<ProgressBarUI>();
  bar.iconFull = Assets().Find<Engine::Sprite>("icon/star");
  bar.iconEmpty = Assets().Find<Engine::Sprite>("icon/star");
  for (int i = 0; i < most; ++i) bar.items.push_back(&row.AddImage(bar.iconEmpty, {26, 26}));
  return bar;
}

void ProgressBarUI::Show(int full, int total) {
  for (int i = 0; i < int(items.size()); ++i) {
    Engine::Image& item = *items[size_t(i)];
    item.Object().SetActive(i < total);
    item.sprite = i < full ? iconFull : iconEmpty;
    item.color = i < full ? InterfaceTheme::Get().gold : InterfaceTheme::Get().line;
  }
}

void PlomeLocked::ShowProgress(int questsCompleted, int questsTotal, bool showsLockOverlay) {
  questProgressBar->Show(questsCompleted, questsTotal);
  if (!showsLockOverlay) return;
  lockedOverlay->SetActive(true);
  lockedText->SetText(Engine::Format(lockedTextTemplate, questsTotal - questsCompleted));
}

// ---- A tier was reached

GameCollectedScreen::GameCollectedScreen()
    : _currentGame(StateOf<CurrentGame>()),
      _playedGames(StateOf<PlayedGames>()),
      _tierLibrary(Assets().Get<TierLibrary>()) {}

GameCollectedScreen& GameCollectedScreen::AddTo(const Ui& screen) {
  const Ui root = screen.AddPanel("Game collected").Background(InterfaceTheme::Get().shade).Hidden();
  auto& made = root.Get<GameCollectedScreen>();
  const auto addPage = [&](const char* text) {
    const Ui page = root.AddColumn().Spacing(18).Aligned(Engine::Align::Center, Engine::Align::Center);
    page.Get<Engine::ColumnLayout>().stretches = false;
    Engine::Label& caption = page.AddHeading(text);
    caption.color = InterfaceTheme::Get().onGlass;
    caption.SetAlign(Engine::TextAlign::Center);
    Plome& card = Plome::AddTo(page, 150);
    return Page{&page.Object(), &ProgressBarUI::AddTo(page), &card, &caption};
  };
  made.unlockedTier = addPage("It is yours!");
  made.nextTier = addPage("");
  return made;
}

const GameData& GameCollectedScreen::Open(const Page& page, const std::string& tierGuid) {
  Object().SetActive(true);
  unlockedTier.page->SetActive(page.page == unlockedTier.page);
  nextTier.page->SetActive(page.page == nextTier.page);
  const GameData& game = *_currentGame->GetGameData();
  page.plome->Initialize(game.guid, game.color);
  page.plome->SetTierSkin(tierGuid, game);
  return game;
}

void GameCollectedScreen::ShowUnlockedTier(const std::string& tierGuid) {
  Open(unlockedTier, tierGuid);
  const int needed = _tierLibrary->GetQuestsToUnlock(tierGuid, int(_currentGame->Quests().size()));
  unlockedTier.progressBar->Show(needed, needed);
}

void GameCollectedScreen::ShowNextTier(const std::string& tierGuid) {
  Open(nextTier, tierGuid);
  nextTier.plome->ShowSmallLock();
  const int completed = CountCompletedQuests();
  const int needed = _tierLibrary->GetQuestsToUnlock(tierGuid, int(_currentGame->Quests().size()));
  nextTier.progressBar->Show(completed, needed);
  nextTier.caption->SetText(
      Engine::Format(nextCaptionText, needed - completed, _tierLibrary->GetTier(tierGuid)->name));
}

void GameCollectedScreen::Hide() { Object().SetActive(false); }

}  // namespace Kelbo
