#include "EditorUI/PaintedOriginals.h"

#include "Builders/CustomBlock.h"
#include "Builders/CustomPieceLibrary.h"
#include "Content/CustomSprite.h"
#include "Content/CustomTextures.h"
#include "EditorUI/EditorUIEvents.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Texture.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Services/FileStore.h"
#include "Services/ServiceError.h"

namespace Kelbo {
namespace {

using Engine::Task;
using TexturePointer = CustomTextureUtils::TexturePointer;

// Whether the store answers; it may say that there is no such file.
Task<bool> CanAsk(std::string path) {
  bool answers = true;
  const Task<std::string> search = Engine::App::Current().System<Services::FileStore>().GetUrl(path);
  try {
    co_await search;
  } catch (const Services::ServiceError& error) {
    answers = error.kind == Services::ServiceError::Kind::NotFound;
  }
  if (!answers) StateOf<EditorUIEvents>()->onNotice("Its picture has not come yet. Is there a connection?");
  co_return answers;
}

}  // namespace

Task<bool> PaintedOriginals::FetchSprite(std::string guid) {
  const auto library = StateOf<CustomSpriteLibrary>();
  const auto sprite = library->GetCustomSprite(guid);
  if (!sprite || Engine::Shown(sprite->spriteSheet)) co_return true;
  const Task<TexturePointer> fetching = CustomTextureUtils::GetTexture(guid, CustomTextureType::Sprite);
  const TexturePointer sheet = co_await fetching;
  if (sheet) library->AddOrUpdateLocalSprite(sprite->data, sheet);
  if (sheet) co_return true;
  const Task<bool> asking = CanAsk(CustomTextureUtils::GetImageReference(guid, CustomTextureType::Sprite));
  const bool isGone = co_await asking;
  co_return isGone;
}

Task<bool> PaintedOriginals::FetchBlock(std::string guid) {
  const auto library = StateOf<CustomPieceLibrary>();
  const auto* block = library->GetCustomBlocks().Find(guid);
  if (!block || (*block)->blockTexture->name != CustomPieceLibrary::standIn) co_return true;
  CustomBlockData data;
  (*block)->WriteTo(data);
  data.author = (*block)->author;
  const Task<TexturePointer> fetching = CustomTextureUtils::GetTexture(guid, CustomTextureType::Block);
  const TexturePointer texture = co_await fetching;
  if (texture) {
    library->AddOrUpdateLocalBlock(data, texture);
    if (LevelBuilderBase* builder = StateOf<RoomManagerReference>()->Reference()->CurrentBuilder())
      builder->UpdateCustomPieceSets();
    co_return true;
  }
  const Task<bool> asking = CanAsk(CustomTextureUtils::GetImageReference(guid, CustomTextureType::Block));
  const bool isGone = co_await asking;
  co_return isGone;
}

}  // namespace Kelbo
