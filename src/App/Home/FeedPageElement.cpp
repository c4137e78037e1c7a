#include "App/Home/FeedPageElement.h"

#include "App/Home/Home.h"
#include "App/Home/ShareSheet.h"
#include "Database/CommentsDb.h"
#include "Database/CurrentUser.h"
#include "Database/DeepLink.h"
#include "Database/GameDataDbCommon.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/TextUtils.h"
#include "Widgets/Effects.h"

namespace Kelbo {

using Engine::Task;

void FeedPageElement::SetData(std::shared_ptr<GameData> data) {
  _gameData = std::move(data);
  OnDataSet();
}

// ---- Counts

void PlayButton::OnDataSet() {
  const GameData& game = *Game();
  title->SetText(game.playCount == 0 ? defaultText : std::to_string(game.playCount + game.replayCount));
}

void CommentButton::OnDataSet() {
  const int count = Game()->commentsCount;
  title->SetText(count == 0 ? defaultText : std::to_string(count));
}

// ---- A link

void ShareButton::OnShareDeepLink() { OnShareDeepLinkAsync().Detach(); }

Task<> ShareButton::OnShareDeepLinkAsync() {
  const std::shared_ptr<GameData> game = Game();
  if (!game) co_return;
  const auto search = DeepLink::GetShortLink(DeepLink::CreateShareGameDynamicLink(
      game->guid, game->title, _currentUser->user.guid, game->thumbnailUrl));
  const auto link = co_await search;
  if (!link) {
    Home::Of(*this).Say("There is no link right now. Are you online?");
    co_return;
  }
  ShareSheet::Share(*this, "Kelbo", "Play " + game->title + " on Kelbo! " + link->url,
                    [guid = game->guid](ShareSheet::Result result, const std::string&) {
                      if (result == ShareSheet::Result::Shared)
                        GameDataDbCommon::IncrementGameDataIntegerField(
                            guid, "public", std::string(GameData::sharesCountFieldName))
                            .Detach();
                    });
}

// ---- A copy

void CloneButton::OnClone() {
  if (Game())
    Home::Of(*this).MakeDraft(*Game(), GetCollection(Game()->isPublished), loadingHintText).Detach();
}

// ---- Friends

void CollabButton::SetData(std::shared_ptr<GameData> game) {
  _gameData = std::move(game);
  SetToggleState(_gameData->isShared && !_gameData->isPublished);
}

void CollabButton::SetToggleState(bool isOn) {
  toggle->SetOnSilently(isOn);
  if (toggleIcon) toggleIcon->ToggleIcon(isOn);
  if (isOn)
    ShowInviteCode();
  else
    HideInviteCode();
}

void CollabButton::ShowInviteCode() {
  inviteCodePanel->SetActive(true);
  _inviteCode = CodeGenerator::GenerateInviteCode(_gameData->guid);
  inviteCodeText->SetText(_inviteCode);
}

void CollabButton::HideInviteCode() { inviteCodePanel->SetActive(false); }

void CollabButton::OnShareGame(bool isOn) {
  if (isOn)
    ShowInviteCode();
  else
    HideInviteCode();
  if (toggleIcon) toggleIcon->ToggleIcon(isOn);
  Store(isOn);
}

void CollabButton::Store(bool isShared) {
  _gameData->isShared = isShared;
  WriteOnlyTransaction batch;
  if (isShared)
    InviteDatabase::SaveInvite(batch, InviteDatabase::CreateInvite(_gameData->guid), _inviteCode);
  else
    InviteDatabase::DeleteInvite(batch, _inviteCode);
  // Only this field: the listed copy of the game may be older than the draft.
  batch.Merge({"drafts", _gameData->guid}, Engine::Value::Map({{"isShared", isShared}}));
  batch.CommitAsync().Detach();
}

}  // namespace Kelbo
