#include "Database/ThumbnailCache.h"
#include "Database/ThumbnailUtils.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/SceneManager.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/UserPictures.h"
#include "tests/Database/TestCloud.h"

namespace Kelbo {
namespace {

using Engine::Color32;
using Engine::Texture;
using Engine::Ui;

constexpr Color32 Red{255, 0, 0, 255}, Blue{0, 0, 255, 255};

class ThumbnailTest : public CloudTest {
 protected:
  ThumbnailTest() {
    Wait(ThumbnailUtils::UploadModelThumbnail(std::make_shared<Texture>(600, 600, Red), "red"));
    Wait(ThumbnailUtils::UploadModelThumbnail(std::make_shared<Texture>(20, 10, Blue), "blue"));
    view.onLoadFailed = [this] { ++failures; };
    app.RunFrame();
  }
  bool Shows(Color32 color) { return view.Texture() && view.Texture()->GetPixel(0, 0) == color; }
  static ThumbnailData Model(const char* guid) { return {guid, "Model", ThumbnailType::Model}; }

  Thumbnail& view = Thumbnail::AddTo(Ui::Screen(app.scenes.Active(), "Screen"), {50, 50});
  ThumbnailCache& cache = *app.assets.Get<ThumbnailCache>();
  int failures = 0;
};

TEST_F(ThumbnailTest, OnlyTheLastItemEverShows) {
  // At each moment of the first one's way.
  for (int frames = 1; frames < 12; ++frames) {
    cache.Clear();
    view.Load(Model("red"));
    app.RunFrames(frames);
    if (view.Texture()) break;
    view.Load(Model("blue"));
    app.RunFrame();
    EXPECT_TRUE(RunUntil([&] { return Shows(Blue) || Shows(Red); }));
    EXPECT_TRUE(Shows(Blue));
    EXPECT_TRUE(RunUntil([&, left = 30]() mutable { return Shows(Red) || --left < 0; }));
    EXPECT_TRUE(Shows(Blue));
    EXPECT_FALSE(cache.TryGetThumbnail("red"));
  }
  EXPECT_EQ(failures, 0) << "a load that was given up is no failure";

  view.Load(Model("red"));
  app.RunFrame();
  view.LoadTexture(std::make_shared<Texture>(1, 1, Blue), ThumbnailType::Sprite);
  EXPECT_TRUE(RunUntil([&, left = 60]() mutable { return Shows(Red) || --left < 0; }));
  EXPECT_TRUE(Shows(Blue));
}

TEST_F(ThumbnailTest, PicturesComeFromWhereTheItemSays) {
  view.Load(Model("none"));
  EXPECT_TRUE(RunUntil([&] { return failures == 1; }));
  EXPECT_FALSE(view.Texture());

  view.Load(Model("blue"));
  EXPECT_TRUE(RunUntil([&] { return Shows(Blue); }));
  EXPECT_EQ(view.image->texCoords, Engine::Rect(0.25f, 0, 0.5f, 1)) << "cropped to a square";
  view.Load({});
  app.RunFrame();
  EXPECT_TRUE(Shows(Blue)) << "an item without a picture changes nothing";
  cache.Clear();
  EXPECT_TRUE(Shows(Blue)) << "what shows stays, though others come from the cloud again";

  const auto sheet = std::make_shared<Texture>(4, 2, Red);
  view.Load(
      ThumbnailData(std::make_shared<Engine::Sprite>(sheet, Engine::Rect(2, 0, 2, 2)), Engine::Color::Black));
  EXPECT_EQ(view.image->texCoords, Engine::Rect(0.5f, 0, 0.5f, 1));
  EXPECT_EQ(view.image->color, Engine::Color::Black);
  view.SetOverride(std::make_shared<Texture>(1, 1, Blue));
  EXPECT_TRUE(Shows(Blue));
  view.ClearOverride();
  EXPECT_TRUE(Shows(Red));

  EXPECT_EQ(Wait(ThumbnailUtils::GetPNGBytesAsync(Model("red"))).at(1), 'P');
  EXPECT_THROW(Wait(ThumbnailUtils::GetPNGBytesAsync(Model("none"))), Engine::Error);
}

TEST(UserPicturesTest, WalletsAreShortened) {
  const std::string wallet = "0x" + std::string(36, '7') + "abcd";
  EXPECT_EQ(UserProfileThumbnail::TruncateWalletAddress(wallet), "0x7777..abcd");
  EXPECT_EQ(UserProfileThumbnail::TruncateWalletAddress(wallet.substr(0, 41)), wallet.substr(0, 41));
}

}  // namespace
}  // namespace Kelbo
