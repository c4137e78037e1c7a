/*
 * Checks textures in memory and their way through PNG and JPEG files. Pixels are laid out row by
 * row from the bottom left, and encoding followed by decoding has to keep that order. Input that
 * is too large, cut off or no picture at all must end in a FormatError.
 */
#include <gtest/gtest.h>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Ref.h"
#include "Engine/Rendering/ImageFile.h"

namespace Engine {
namespace {

std::vector<Color32> AllPixels(const Texture& texture) {
  return {texture.Pixels().begin(), texture.Pixels().end()};
}

// Values wrap at 256: 26 * 30 = 780 is stored as 12. Alpha is 0 along the left column and the
// bottom row while the colours there are not, so a codec that drops the colour of clear pixels is
// noticed.
std::shared_ptr<Texture> MakePattern(int width, int height) {
  auto texture = std::make_shared<Texture>(width, height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x)
      texture->SetPixel(x, y, {uint8_t(x * 9), uint8_t(y * 7), uint8_t(x ^ y), uint8_t(x * y)});
  return texture;
}

TEST(TextureTest, BlocksStartAtTheBottomLeft) {
  Texture texture(3, 2, {0, 0, 0, 0});
  const std::vector<Color32> block{{1, 0, 0, 1}, {2, 0, 0, 1}};
  texture.SetPixels(1, 0, 2, 1, block);
  EXPECT_EQ(texture.Pixels()[1], block[0]);
  EXPECT_EQ(texture.GetPixel(2, 0), block[1]);
  // A column one pixel wide, read upwards: the written pixel in row 0, then the untouched one in
  // row 1.
  EXPECT_EQ(texture.GetPixels(2, 0, 1, 2), (std::vector<Color32>{{2, 0, 0, 1}, {0, 0, 0, 0}}));
  EXPECT_THROW(texture.SetPixels(2, 0, 2, 1, block), IndexError);
  EXPECT_THROW(texture.GetPixels(-1, 0, 2, 1), IndexError);
  EXPECT_THROW(Texture(0, 4), ArgumentError);
  // The sides multiply to 2^40, which would wrap to 0 in 32 bits.
  EXPECT_THROW(Texture(1 << 20, 1 << 20), ArgumentError);
}

TEST(TextureTest, ReadsAbsentOnceDestroyed) {
  const auto texture = std::make_shared<Texture>(2, 2);
  const Ref<Texture> reference = texture.get();
  EXPECT_EQ(Shown(texture), texture.get());
  // The shared pointer still holds the object, so its memory stays; both ways of asking must call
  // it absent all the same.
  texture->Destroy();
  EXPECT_EQ(Shown(texture), nullptr);
  EXPECT_FALSE(reference);
}

TEST(ImageFileTest, PngKeepsEveryPixelAlsoClearOnes) {
  const auto texture = MakePattern(27, 31);
  const auto decoded = ImageFile::Decode(ImageFile::EncodePng(*texture));
  ASSERT_EQ(decoded->Width(), 27);
  EXPECT_EQ(AllPixels(*decoded), AllPixels(*texture));
}

TEST(ImageFileTest, JpegKeepsThePictureUpright) {
  Texture texture(16, 16, {250, 250, 250, 255});
  texture.SetPixels(0, 0, 16, 8, std::vector<Color32>(128, {20, 20, 20, 255}));
  const auto decoded = ImageFile::Decode(ImageFile::EncodeJpeg(texture));
  // The limits leave room for JPEG's losses around the original 20 and 250.
  EXPECT_LT(decoded->GetPixel(8, 1).g, 60);
  EXPECT_GT(decoded->GetPixel(8, 14).g, 200);
  EXPECT_EQ(decoded->GetPixel(8, 14).a, 255);
}

TEST(ImageFileTest, RefusesWhatStrangersShouldNotSend) {
  const auto texture = MakePattern(40, 20);
  for (const auto& good : {ImageFile::EncodePng(*texture), ImageFile::EncodeJpeg(*texture)}) {
    // The picture is 40 wide, so a limit of 39 refuses it while a limit of 40 still lets it in.
    EXPECT_THROW(ImageFile::Decode(good, 39), FormatError) << "too large";
    EXPECT_THROW(ImageFile::Decode(std::span(good).first(20)), FormatError) << "cut off";
    EXPECT_NO_THROW(ImageFile::Decode(good, 40));
  }
  EXPECT_THROW(ImageFile::Decode(std::vector<uint8_t>{}), FormatError);
  EXPECT_THROW(ImageFile::Decode(std::vector<uint8_t>(100, 0x41)), FormatError);
  // A header that promises a huge picture is refused before memory is taken for it.
  auto bomb = ImageFile::EncodePng(*texture);
  // After 8 bytes of signature and 8 of chunk length and type, byte 16 is the highest byte of the
  // width, which becomes 0x7F000028.
  bomb[16] = 0x7F;
  EXPECT_THROW(ImageFile::Decode(bomb), FormatError);
}

}  // namespace
}  // namespace Engine
