/*
 * Tests what players share through the cloud: comments, invites, kits, blocks, models, pictures
 * and clones of games. A test saves with the library under test and reads back through it, or
 * looks at the stored files directly. Where a document is one that a player could not write, a
 * second host named "server" puts it into the same folder. The last two tests, for resizing and
 * for the picture cache, work in memory and need no saved game.
 */
#include <gmock/gmock.h>

#include "Database/AssetDocuments.h"
#include "Database/CloneUtils.h"
#include "Database/CommentsDb.h"
#include "Database/CurrentGame.h"
#include "Database/KitsDB.h"
#include "Database/QuestDB.h"
#include "Database/ThumbnailCache.h"
#include "Database/UserCaches.h"
#include "Database/UserDataDb.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Foundation/TextUtils.h"
#include "Services/FileStore.h"
#include "tests/Database/TestCloud.h"

namespace Kelbo {
namespace {

using Engine::Texture;
using testing::ElementsAre;
using testing::IsEmpty;

class SharingTest : public CloudTest {
 protected:
  TexturePointer picture = std::make_shared<Texture>(4, 2, Engine::Color32{200, 100, 50, 255});
};

TEST_F(SharingTest, CommentsComeNewestFirstWithTheirAuthors) {
  const GameData game = NewGame();
  Save(game);
  Wait(UserDataDb::CreateUser(user, "Ann"));
  for (std::string text : {"first", "second", "banned"}) {
    CommentData comment;
    comment.guid = Engine::NewGuid();
    comment.userId = user;
    comment.text = text;
    Wait(CommentsDb::AddComment(game.guid, comment));
    // The comment is added like the others and then marked by the server, so the list has to drop
    // it because of its flag.
    if (text == "banned")
      Wait(Open("server", true)
               ->documents.Update({"comments", game.guid, "comments", comment.guid},
                                  Services::Map({{"isBanned", true}})));
  }
  // The service takes none like this from players.
  Wait(Open("server", true)
           ->documents.Set({"comments", game.guid, "comments", "odd"},
                           Services::Map({{"userId", user},
                                          {"text", Engine::Value::List{1}},
                                          {"isBanned", false},
                                          {"publishedAt", Engine::DateTime::UtcNow()}})));
  const auto users = app.assets.Get<UserDataCache>();
  app.assets.Link();
  const auto comments = Wait(CommentsDb::GetComments(game.guid, users));
  // Four documents are stored. The banned one and the one with a list as its text are left out,
  // which leaves two.
  ASSERT_EQ(comments.size(), 2u);
  EXPECT_EQ(comments[0].text, "second");
  EXPECT_EQ(comments[1].text, "first");
  EXPECT_EQ(comments[1].userData->username, "Ann");
  // Both comments are by the same author, whose data is requested once and then shared.
  EXPECT_EQ(users->InternalCache().Requests().Size(), 1u);
  EXPECT_THAT(Wait(CommentsDb::GetComments("none", users)), IsEmpty());

  const auto cache = app.assets.Get<ThumbnailCache>();
  const auto upload = CommentsDb::UploadScreenshot(game.guid, "comment", picture, cache);
  // The picture is in the cache before the upload has been waited for, so it can be shown at once.
  EXPECT_EQ(cache->TryGetThumbnail("comment"), picture);
  Wait(upload);
  EXPECT_TRUE(Wait(ThumbnailUtils::GetThumbnail(ThumbnailType::Comment, game.guid, "comment")));
}

TEST_F(SharingTest, InvitesOpenTheirDraftAndOddCodesOpenNothing) {
  GameData game = NewGame();
  game.isShared = true;
  Save(game);
  const std::string code = CodeGenerator::GenerateInviteCode(game.guid);
  Commit(
      [&](auto& batch) { InviteDatabase::SaveInvite(batch, InviteDatabase::CreateInvite(game.guid), code); });
  const auto invite = Wait(InviteDatabase::RetrieveInviteData(code));
  ASSERT_TRUE(invite);
  EXPECT_EQ(invite->gameGuid, game.guid);
  // The invite is stored under its code, which comes back as its id.
  EXPECT_EQ(invite->id, code);
  // Codes that cannot be a document name, or that point to another place, give an empty result and
  // no exception, just like a well-formed code that nobody has.
  for (std::string odd : {"", "ABC124", "a/b", "../app/app", "."})
    EXPECT_FALSE(Wait(InviteDatabase::RetrieveInviteData(odd))) << odd;
  Commit([&](auto& batch) { InviteDatabase::DeleteInvite(batch, code); });
  EXPECT_FALSE(Wait(InviteDatabase::RetrieveInviteData(code)));
}

TEST_F(SharingTest, KitsKeepTheirContents) {
  // Creates a kit with one entity, one rule and one model. The day is turned into seconds, so a
  // higher day means a newer kit.
  auto create = [&](const std::string& name, bool isPublic, int day) {
    KitData kit;
    kit.guid = kit.name = name;
    kit.userId = user;
    kit.isPublic = isPublic;
    kit.publishedAt = Engine::DateTime::FromUnixSeconds(day * 86400);
    KitContents contents;
    contents.entities.emplace_back().guid = "entity";
    contents.customRules.emplace_back().guid = "rule";
    contents.models.emplace_back().guid = "model";
    Wait(KitsDB::CreateKit(kit, contents));
  };
  create("hidden", true, 0);
  EXPECT_THAT(Wait(KitsDB::GetPublicKits()), IsEmpty()) << "only administrators share";
  // Removed so that it cannot turn up in the lists once the user is an administrator.
  Wait(KitsDB::DeleteKit("hidden"));
  Services::ServiceHost server(app.scheduler, {folder.string(), "server", true});
  // The right to share is a field in the user's own document, set here by the server.
  Wait(server.documents.Set({"users", user}, Services::Map({{"isAdmin", true}})));
  create("old", true, 1);
  create("secret", false, 2);
  create("new", true, 3);
  auto names = [](const std::vector<KitData>& kits) {
    std::vector<std::string> found;
    for (const KitData& kit : kits) found.push_back(kit.name);
    return found;
  };
  UserData me;
  me.guid = user;
  EXPECT_THAT(names(Wait(KitsDB::GetPublicKits())), ElementsAre("new", "old"));
  // Personal lists also show what is not public, in the same order: day 3, day 2, day 1.
  EXPECT_THAT(names(Wait(KitsDB::GetPersonalKits(me))), ElementsAre("new", "secret", "old"));
  // The test never sets a version, so creating the kit has to add it.
  EXPECT_EQ(Wait(KitsDB::GetPublicKits())[0].appVersion, 15);
  const KitContents contents = Wait(KitsDB::GetKitContents("old"));
  EXPECT_EQ(contents.entities.at(0).guid, "entity");
  // One rule, no parameters and one model make two.
  EXPECT_EQ(contents.customRules.size() + contents.customParameters.size() + contents.models.size(), 2u);
  Wait(KitsDB::DeleteKit("old"));
  EXPECT_THAT(names(Wait(KitsDB::GetPublicKits())), ElementsAre("new"));
  // Deleting a kit takes its contents along, and asking for them afterwards gives empty contents
  // instead of an error.
  EXPECT_THAT(Wait(KitsDB::GetKitContents("old")).entities, IsEmpty());
}

TEST_F(SharingTest, GamesFindTheirBlocksSpritesAndModels) {
  GameData game = NewGame();
  // As many as 25, so that a search limited to one short query would not find them all.
  for (int i = 0; i < 25; ++i) {
    CustomBlockData block;
    block.guid = "block" + std::to_string(i);
    block.author = user;
    Wait(BlocksDB::CreateOrUpdateBlockData(block));
    game.blocks.push_back(block.guid);
  }
  game.blocks.push_back("block3");
  game.blocks.push_back("stone");
  // The second argument names blocks to leave out. Of 25 stored blocks "block0" is dropped, the
  // repeated "block3" counts once and "stone" has no document, which gives 24.
  EXPECT_EQ(Wait(BlocksDB::GetBlocksForGame(game, {"stone", "block0"})).size(), 24u);
  EXPECT_EQ(Wait(BlocksDB::GetAllBlocks()).size(), 25u);
  EXPECT_THAT(Wait(SpriteDB::GetSpritesForGame(game)), IsEmpty());

  ModelData model;
  model.guid = "model";
  model.userId = user;
  model.shapes.emplace_back().shape = "cube";
  Wait(ModelDb::SaveModel(model));
  EXPECT_EQ(Wait(ModelDb::GetModel("model"))->shapes.at(0).shape, "cube");
  EXPECT_FALSE(Wait(ModelDb::GetModel("missing")));
  EXPECT_EQ(Wait(ModelDb::GetPublicModels()).size(), 1u);
}

TEST_F(SharingTest, OneMalformedDocumentSpoilsNoLibrary) {
  const auto now = Engine::DateTime::UtcNow();
  Services::ServiceHost server(app.scheduler, {folder.string(), "server", true});
  // Each library gets two documents that differ in the guid alone: a number in one, a text in the
  // other. The list must still come back, with the good one in it.
  for (const char* library : {"models", "blocks", "sprites", "kits"})
    for (bool isBad : {true, false})
      Wait(server.documents.Set({library, isBad ? "bad" : "good"},
                                Services::Map({{"guid", isBad ? Engine::Value(5) : Engine::Value("good")},
                                               {"publishedAt", now},
                                               {"isPublic", true}})));
  EXPECT_EQ(Wait(ModelDb::GetPublicModels()).size(), 1u);
  EXPECT_EQ(Wait(BlocksDB::GetAllBlocks()).size(), 1u);
  EXPECT_EQ(Wait(SpriteDB::GetAllSprites()).size(), 1u);
  EXPECT_EQ(Wait(KitsDB::GetPublicKits()).size(), 1u);
}

TEST_F(SharingTest, ACloneIsADraftOfItsOwn) {
  GameData game = NewGame("Castle");
  // Must not be carried over: the clone is checked to be unpublished.
  game.isPublished = true;
  game.isEditorPick = false;
  game.blocks = {"block"};
  WorldData world;
  world.guid = "world";
  EntityData entity;
  entity.guid = "entity";
  QuestData quest;
  quest.guid = "quest";
  Commit([&](auto& batch) {
    GameDataDbCommon::SaveGameDataToDb(batch, game, "public");
    GameDataDbCommon::SaveWorld(batch, game.guid, world, "public");
    GameDataDbCommon::SaveEntityInGameData(batch, game.guid, entity, "public");
    QuestDB::SaveQuest(batch, game.guid, "public", quest);
  });
  // Stored under the guid of the game and that of its world, so a clone needs a copy under its own
  // guid.
  Wait(ThumbnailUtils::Upload(picture, ThumbnailType::Room, game.guid, "world"));

  bool isEditorOpen = false;
  // The scene does nothing but set the flag, which shows whether cloning got as far as opening the
  // editor.
  app.scenes.Declare(Scenes::Edit, [&](Engine::Scene&) { isEditorOpen = true; });
  const auto current = app.assets.Get<CurrentGame>();
  auto clone = [&] { return CloneUtils::CloneAsync(user, game.guid, "public", types, current, game); };
  host.SetOffline(true);
  // A clone that fails must throw and leave the editor closed, so nobody starts to work on half a
  // copy.
  EXPECT_THROW(Wait(clone()), Services::ServiceError);
  host.SetOffline(false);
  EXPECT_FALSE(isEditorOpen);

  Wait(clone());
  EXPECT_TRUE(isEditorOpen);
  // Cloning makes the copy the current game, and this is how the test learns its new guid.
  const std::string copy = current->Guid();
  EXPECT_NE(copy, game.guid);
  EXPECT_EQ(current->Collection(), "drafts");
  const auto draft = Wait(GameDataDbCommon::GetGameDataByGuid(copy, "drafts"));
  ASSERT_TRUE(draft);
  EXPECT_EQ(draft->title, "Castle");
  EXPECT_EQ(draft->originGuid, game.guid);
  EXPECT_EQ(draft->userId, user);
  EXPECT_FALSE(draft->isPublished);
  EXPECT_THAT(draft->blocks, ElementsAre("block"));
  const auto content = Wait(GameDataLoader::RetrieveData(copy, "drafts", types));
  // World, entity and quest are stored apart from the game document, so each has to be copied as
  // well.
  EXPECT_EQ(content->worlds.size(), 1u);
  EXPECT_EQ(content->entities.size(), 1u);
  EXPECT_EQ(Wait(QuestDB::LoadQuests(copy, "drafts")).size(), 1u);
  // The world keeps its guid in the copy; the guid of the game is what tells the two pictures
  // apart.
  EXPECT_TRUE(Wait(ThumbnailUtils::GetThumbnail(ThumbnailType::Room, copy, "world")));
  // Each has a name of its own.
  for (const char* title : {"Castle 2", "Castle 3"}) {
    Wait(clone());
    EXPECT_EQ(Wait(GameDataDbCommon::GetGameDataByGuid(current->Guid(), "drafts"))->title, title);
  }
}

TEST_F(SharingTest, PicturesLieWhereTheirKindSays) {
  const GameData game = NewGame();
  Save(game);
  Wait(ThumbnailUtils::Upload(picture, ThumbnailType::Draft, game.guid, game.guid));
  Wait(ThumbnailUtils::UploadModelThumbnail(picture, "model"));
  const auto draft = Wait(host.files.Download("thumbnails/drafts/" + game.guid + "/" + game.guid + ".png"));
  EXPECT_EQ(draft.at(0), 0xFF);  // a JPEG file, whatever its name
  const auto model = Wait(host.files.Download("thumbnails/models/model.png"));
  // The second byte of a PNG file is the letter P. Model pictures are kept as PNG, unlike the
  // draft picture above.
  EXPECT_EQ(model.at(1), 'P');
  // Model pictures lie directly in their folder, so the game guid given here makes no difference.
  EXPECT_TRUE(Wait(ThumbnailUtils::GetThumbnail(ThumbnailType::Model, "any", "model")));
  EXPECT_FALSE(Wait(ThumbnailUtils::GetThumbnail(ThumbnailType::Model, "", "other")));
  EXPECT_THROW(Wait(ThumbnailUtils::GetUrl(ThumbnailType::Sprite, "", "model")), Engine::ArgumentError);
  // The game guid becomes a folder in the path. One that would lead elsewhere is refused before a
  // URL is made.
  EXPECT_THROW(Wait(ThumbnailUtils::GetUrl(ThumbnailType::Room, "..", "model")), Engine::ArgumentError);
  EXPECT_THROW(Wait(ThumbnailUtils::GetUrl(ThumbnailType::Room, "a/b", "model")), Engine::ArgumentError);

  // Three bytes that are no picture: reading them gives an empty result, the same as for a missing
  // file.
  Wait(host.files.Upload("thumbnails/models/odd.png", {1, 2, 3}));
  EXPECT_FALSE(Wait(ThumbnailUtils::GetThumbnail(ThumbnailType::Model, "", "odd")));
  Wait(UserPictureLoader::StoreThumbnail(user, Engine::ImageFile::EncodePng(*picture)));
  EXPECT_TRUE(Wait(UserPictureLoader::GetUserThumbnail(user)));
}

TEST_F(SharingTest, ResizingTakesTheNearestPixels) {
  // Makes a row in which the red value of a pixel is its column, so the resized row tells which
  // source column was taken.
  auto line = [](int width) {
    Texture texture(width, 1);
    for (int x = 0; x < width; ++x) texture.SetPixel(x, 0, {uint8_t(x), 0, 0, 255});
    return texture.GetPixels(0, 0, width, 1);
  };
  auto resized = [&](int from, int to, Engine::TextureWrap wrap) {
    Texture texture(from, 1, line(from));
    texture.wrap = wrap;
    std::vector<int> columns;
    const auto copy = Texture2DUtils::ResizeTexture(texture, to, 1);
    for (const auto& pixel : copy->Pixels()) columns.push_back(pixel.r);
    return columns;
  };
  EXPECT_THAT(resized(4, 2, Engine::TextureWrap::Clamp), ElementsAre(0, 2));
  EXPECT_THAT(resized(2, 4, Engine::TextureWrap::Clamp), ElementsAre(0, 0, 1, 1));
  // The last of four target columns lies at 3 * 2 / 4 = 1.5 in the source and is taken from beyond
  // the edge. Repeat wraps it round to column 0, while Clamp above stays at column 1.
  EXPECT_THAT(resized(2, 4, Engine::TextureWrap::Repeat), ElementsAre(0, 0, 1, 0));
}

TEST_F(SharingTest, TheOldestPictureMakesRoom) {
  ThumbnailCache cache;
  cache.maxCount = 2;
  const auto a = std::make_shared<Texture>(), b = std::make_shared<Texture>();
  cache.CacheThumbnail("a", a);
  cache.CacheThumbnail("b", b);
  // Storing "a" again does not make it younger. It is still the oldest when "c" needs room, so it
  // goes and "b" stays.
  cache.CacheThumbnail("a", a);
  cache.CacheThumbnail("c", std::make_shared<Texture>());
  // The cache lets go of the picture but does not destroy it, since others may still hold it.
  EXPECT_FALSE(a->IsDestroyed()) << "it may be on the screen";
  EXPECT_EQ(cache.TryGetThumbnail("a"), nullptr);
  EXPECT_EQ(cache.TryGetThumbnail("b"), b);
  EXPECT_EQ(cache.Count(), 2);
}

}  // namespace
}  // namespace Kelbo
