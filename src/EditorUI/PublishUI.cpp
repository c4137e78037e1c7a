/*
 * Runs the dialog that shares a game, from sliding in to leaving the editor. Show fills the
 * fields, waits for the picture, slides the card in and sets the colour a little later; until then
 * _isColorShown holds sharing back. _filled remembers what the fields were given, so closing
 * writes back only what was changed. A confirmed share runs Publish while clickBlocker keeps the
 * dialog from closing, and a failure gives the dialog back with a reason.
 */
#include "EditorUI/PublishUI.h"

#include <algorithm>

#include "Behaviours/SpriteNames.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataLoader.h"
#include "Database/ThumbnailUtils.h"
#include "Editor/Autosave.h"
#include "Editor/OpenGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/RectTweens.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Strings.h"
#include "Foundation/Scenes.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/SaveManager.h"
#include "Storage/GameData.h"
#include "Tables/ColorLibrary.h"
#include "Tables/MenuButtonLibrary.h"
#include "Widgets/MenuButton.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/ToggleStrip.h"

namespace Kelbo {
namespace {

template <class T>
std::shared_ptr<T> Asset() {
  return Engine::App::Current().assets.Get<T>();
}

std::string Trimmed(const Engine::Ref<Engine::TextField>& field) {
  return std::string(Engine::Trim(field->Text()));
}

}  // namespace

PublishUI::PublishUI()
    : _currentGame(StateOf<CurrentGame>()),
      _currentUser(StateOf<CurrentUser>()),
      _colorLibrary(Asset<ColorLibrary>()) {}

GameData& PublishUI::Game() const { return *_currentGame->GetGameData(); }

// ---- Coming and going

void PublishUI::OnEnabled() { Show().Detach(); }

Engine::Task<> PublishUI::Show() {
  // The dialog may be closed or destroyed during a wait, so self and the active state are checked
  // after each one before anything is touched.
  const Engine::Ref<PublishUI> self = this;
  // A slide left over from Hide would go on moving the card and switch the dialog off at its end.
  _slide.Kill();
  _isColorShown = false;
  publishButtonCanvas->SetInteractable(false);
  const Engine::Vector2 away{Engine::Ui(*Object().Parent()).Element().Width(), 0};
  rect->SetAnchoredPosition(_displayPosition + away);
  confetti->SetActive(false);
  // Closing it stores what they say, at any time.
  FillFields();
  // The picture of the game is taken while the dialog is out of sight. Without one the game can
  // be shared all the same.
  const bool takesPicture = pictures && !std::exchange(hasPicture, false);
  // hasPicture counts for one opening: it is reset as it is read, so the next opening takes a
  // fresh picture.
  const Engine::Task<> taking =
      takesPicture ? pictures->CaptureDraft(_currentGame->Guid()) : Engine::FinishedTask();
  // Waits for the end of the task, not for its result, so a failed picture does not stop the
  // dialog.
  const Engine::TaskEnd end{taking.State()};
  co_await end;
  if (!self || !Object().IsActive()) co_return;
  _slide = Engine::RectTweens::Move(*rect, _displayPosition, showDuration);
  FillColors();
  GenerateMenuButtonGrid();
  signupButton->SetActive(_currentUser->isAnonymous);
  publishButtonCanvas->Object().SetActive(!_currentUser->isAnonymous);
  co_await Engine::Wait::RealSeconds(0.5);
  if (!self || !Object().IsActive()) co_return;
  // A stored #FFFFFF becomes FFFFFF, which is not valid, and #F80 is too short; in both cases the
  // first colour of the library takes its place. The library must therefore have at least one.
  std::string color = _filled.color;
  std::erase(color, '#');
  // Nobody has to choose one.
  if (!IsValidColor(color)) color = _colorLibrary->colors.at(0)->color.ToHtml().substr(1);
  gameColor->SetText(color);
  // The default counts as filled in, so KeepFields does not store a colour that nobody chose.
  _filled.color = "#" + color;
  const auto& colors = _colorLibrary->colors;
  for (size_t i = 0; i < colors.size(); ++i)
    if (colors[i]->color.ToHtml().substr(1) == color) colorGrid->Select(int(i));
  _isColorShown = true;
  thumbnail->gameGuid = thumbnail->assetGuid = _currentGame->Guid();
  thumbnail->ForceUpdateThumbnail();
  scroll->SetVerticalPosition(1);
  OnInputChanged();
}

void PublishUI::Hide() {
  // The game is on its way out.
  if (clickBlocker->IsActive()) return;
  const Engine::Vector2 away{Engine::Ui(*Object().Parent()).Element().Width(), 0};
  _slide.Kill();
  // Moves by a distance, not to a place, so it can also start in the middle of sliding in.
  _slide = Engine::RectTweens::MoveBy(*rect, away, hideDuration);
  _slide.OnComplete([this] { Object().SetActive(false); });
  KeepFields();
}

// A friend may have changed the others meanwhile.
void PublishUI::KeepFields() {
  // Compares with what was filled in, not with the game. If the title was filled in as Maze and
  // has since become Big Maze elsewhere, an untouched field still says Maze and Big Maze stays. A
  // changed word goes into both, so a second call writes nothing.
  const auto keep = [this](std::string GameData::*word, const std::string& typed) {
    if (typed != _filled.*word) Game().*word = _filled.*word = typed;
  };
  keep(&GameData::title, Trimmed(gameTitle));
  keep(&GameData::description, Trimmed(gameDescription));
  keep(&GameData::teaser, Trimmed(teaserText));
  // Before Show has set the colour, the field does not hold that of this game.
  if (_isColorShown) keep(&GameData::color, "#" + Trimmed(gameColor));
}

void PublishUI::FillFields() {
  _filled = Game();
  gameTitle->SetTextSilently(_filled.title);
  gameDescription->SetTextSilently(_filled.description);
  teaserText->SetTextSilently(_filled.teaser);
  publishButtonText->SetText(_filled.isPublished ? updateText : publishText);
}

void PublishUI::FillColors() {
  // The listener is away while the grid is filled, so Init can't choose a colour, and opening the
  // dialog again does not add a second listener.
  colorGrid->onSelectionChanged.Remove(*this);
  std::vector<ColorDataProvider> items;
  for (const auto& color : _colorLibrary->colors) items.emplace_back(color->displayName, color->color);
  // Pointers are taken only once items is complete, since a growing vector moves its elements.
  // They hold until this method returns.
  colorGrid->Init(std::vector<const ColorDataProvider*>([&] {
    std::vector<const ColorDataProvider*> pointers;
    for (const auto& item : items) pointers.push_back(&item);
    return pointers;
  }()));
  colorGrid->onSelectionChanged.Add(*this, [this](int index) { OnColorSelected(index); });
}

void PublishUI::OnColorSelected(int index) {
  gameColor->SetText(_colorLibrary->colors.at(size_t(index))->color.ToHtml().substr(1));
}

// ---- The game's own menu buttons

void PublishUI::GenerateMenuButtonGrid() {
  menuButtonRoot->DestroyChildren();
  const auto& chosen = Game().menuButtons;
  const auto& buttons = Asset<MenuButtonLibrary>()->buttons;
  menuButtonRoot->Parent()->SetActive(!buttons.empty());
  for (const auto& data : buttons) {
    auto& option = menuButtonPrefab->Instantiate<MenuButtonOption>(menuButtonRoot.Get());
    // The state is set before this dialog listens, so showing it does not count as a choice.
    option.Initialize(data, std::ranges::find(chosen, data->guid) != chosen.end());
    option.onToggled.Add(*this,
                         [this](const std::string& guid, bool isOn) { OnMenuOptionToggled(guid, isOn); });
  }
}

void PublishUI::OnMenuOptionToggled(const std::string& guid, bool isOn) {
  auto& chosen = Game().menuButtons;
  // Removing first keeps a guid from standing there twice. The choice goes into the game at once,
  // while typed words wait for KeepFields.
  std::erase(chosen, guid);
  if (isOn) chosen.push_back(guid);
}

// ---- When it can be shared

bool PublishUI::IsValidColor(std::string_view colorHex) {
  // Expects the digits without #: FF880 is too short and #FF8800 too long. Only length and white
  // are judged here; the field's filter sees to the digits.
  return Engine::Trim(colorHex).size() == 6 && colorHex != "FFFFFF";
}

std::string PublishUI::WhatIsMissing() const {
  if (Trimmed(gameTitle).empty()) return "Your game needs a name.";
  if (!_currentUser->user.isAdmin && Game().userId != _currentUser->user.guid)
    return "Only its author can share this game.";
  if (Trimmed(gameDescription).empty()) return "Say in a few words what one does in it.";
  // White is tested first because IsValidColor refuses it too, and the maker would get the less
  // helpful answer.
  if (gameColor->Text() == "FFFFFF") return "White can't be seen. Choose another colour.";
  if (!IsValidColor(gameColor->Text())) return "Choose a colour for it.";
  return {};
}

void PublishUI::OnInputChanged() {
  const std::string missing = WhatIsMissing();
  hint->SetText(_currentUser->isAnonymous ? "" : missing);
  publishButtonCanvas->SetInteractable(_isColorShown && missing.empty());
}

// ---- Sharing

Engine::Task<> PublishUI::OnPublishConfirmedAsync() {
  if (!_isColorShown || !WhatIsMissing().empty()) co_return;
  GameData& game = Game();
  game.title = gameTitle->Text();
  game.description = gameDescription->Text();
  game.teaser = teaserText->Text();
  game.color = "#" + gameColor->Text();
  _filled = game;
  clickBlocker->SetActive(true);
  PlayConfetti();
  const Engine::Ref<PublishUI> self = this;
  const Engine::Task<> publishing = Publish();
  // Waiting for the end alone lets a failure be shown here first. On success the blocker stays up,
  // since the editor is being left.
  const Engine::TaskEnd end{publishing.State()};
  co_await end;
  if (!publishing.HasFailed() || !self) co_return;
  clickBlocker->SetActive(false);
  confetti->SetActive(false);
  const auto open = StateOf<OpenGame>();
  const std::string why = open->Problem().empty() ? "Is there a connection?" : open->Problem();
  hint->SetText("That did not work. " + why + " Try again.");
  // The task has failed by now; awaiting it passes the failure on to whoever awaits this one.
  co_await publishing;
}

Engine::Task<> PublishUI::Publish() {
  const std::shared_ptr<GameData> game = _currentGame->GetGameData();
  // The picture's address has to be in the game before OpenGame::Publish runs. Each awaited step
  // needs the one before to succeed, so a failure leaves out the rest, including onPublish and the
  // change of scene.
  const Engine::Task<std::string> finding =
      ThumbnailUtils::GetUrl(ThumbnailType::Draft, game->guid, game->guid);
  game->thumbnailUrl = co_await finding;
  const Engine::Task<> publishing = StateOf<OpenGame>()->Publish();
  co_await publishing;
  // Everybody sees it only now.
  if (const auto picture = thumbnail->Texture())
    ThumbnailUtils::Upload(picture, ThumbnailType::Game, game->guid, game->guid).Detach();
  const Engine::Task<> quests = SaveManager::PublishQuests(_currentGame->Guid(), _currentGame->Quests());
  co_await quests;
  onPublish(*game);
  const Engine::Task<> leaving = Engine::App::Current().scenes.Load(Scenes::EditorTitle);
  co_await leaving;
}

// The texts come by value because a coroutine's references could dangle after its first wait.
// WhatIsMissing is not asked here, and the game keeps the colour it has.
Engine::Task<> PublishUI::PublishToCustomCollection(std::string title, std::string collection) {
  const std::shared_ptr<GameData> game = _currentGame->GetGameData();
  game->title = title;
  game->description = gameDescription->Text();
  game->teaser = teaserText->Text();
  const std::string what = "'" + title + "' (" + _currentGame->Guid() + ") to " + collection;
  Engine::Log::Info("Publishing " + what + "...");
  StateOf<AutosaveData>()->OnSaved();
  const GameDataStore content = SaveManager::CopyContent(*StateOf<RuntimeLibrary>(), *roomManager);
  // The list is drawn from the copied content and has to be in the game before both are saved.
  game->sprites = ListSprites(content, game->sprites);
  const Engine::Task<> saving = SaveManager::SaveEverything(game, content, collection);
  co_await saving;
  Engine::Log::Info("Published " + what);
  const Engine::Task<> leaving = Engine::App::Current().scenes.Load(Scenes::EditorTitle);
  co_await leaving;
}

void PublishUI::PlayConfetti() {
  // Switching on what is already on changes nothing, so it goes off first to start anew.
  confetti->SetActive(false);
  confetti->SetActive(true);
}

}  // namespace Kelbo
