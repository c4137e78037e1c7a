#include "Engine/Rendering/ImageFile.h"

#include <jpeglib.h>
#include <png.h>

#include <csetjmp>
#include <cstdio>
#include <cstdlib>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Files.h"

namespace Engine {
namespace {

void CheckSize(int64_t width, int64_t height, int maxSide) {
  if (width < 1 || height < 1 || width > maxSide || height > maxSide)
    throw FormatError("A picture of " + std::to_string(width) + " x " + std::to_string(height) +
                      " pixels is not accepted; the limit is " + std::to_string(maxSide) + " on a side.");
}

std::shared_ptr<Texture> DecodePng(std::span<const uint8_t> bytes, int maxSide) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  const std::unique_ptr<png_image, void (*)(png_image*)> cleaner(&image, png_image_free);
  if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()))
    throw FormatError(std::string("This is no PNG picture: ") + image.message);
  CheckSize(image.width, image.height, maxSide);
  image.format = PNG_FORMAT_RGBA;
  std::vector<Color32> pixels(size_t(image.width) * image.height);
  // A negative row length puts the last row first.
  if (!png_image_finish_read(&image, nullptr, pixels.data(), -int(image.width * 4), nullptr))
    throw FormatError(std::string("The PNG picture is damaged: ") + image.message);
  return std::make_shared<Texture>(int(image.width), int(image.height), std::move(pixels));
}

// The library reports errors by leaving its functions.
struct JpegErrors {
  jpeg_error_mgr manager;
  std::jmp_buf leave;
  char message[JMSG_LENGTH_MAX];
};

void LeaveJpeg(j_common_ptr info) {
  auto* errors = reinterpret_cast<JpegErrors*>(info->err);
  info->err->format_message(info, errors->message);
  std::longjmp(errors->leave, 1);
}

void Prepare(JpegErrors& errors) {
  jpeg_std_error(&errors.manager);
  errors.manager.error_exit = LeaveJpeg;
  errors.manager.output_message = [](j_common_ptr) {};
}

// A small file can ask for endless passes over the same picture.
void LimitPasses(j_common_ptr info) {
  constexpr int MaxPasses = 100;
  if (reinterpret_cast<j_decompress_ptr>(info)->input_scan_number > MaxPasses) LeaveJpeg(info);
}

class JpegReader {
 public:
  JpegReader() { Prepare(_errors); }
  ~JpegReader() { jpeg_destroy_decompress(&_info); }

  // No object with a destructor may live in these two: errors jump out of them.
  bool Start(std::span<const uint8_t> bytes) {
    _info.err = &_errors.manager;
    if (setjmp(_errors.leave)) return false;
    jpeg_create_decompress(&_info);
    _progress.progress_monitor = LimitPasses;
    _info.progress = &_progress;
    jpeg_mem_src(&_info, bytes.data(), bytes.size());
    jpeg_read_header(&_info, TRUE);
    return true;
  }
  bool Finish(Color32* pixels) {
    if (setjmp(_errors.leave)) return false;
    _info.out_color_space = JCS_EXT_RGBA;
    jpeg_start_decompress(&_info);
    while (_info.output_scanline < _info.output_height) {
      auto* row = reinterpret_cast<JSAMPROW>(pixels + size_t(Height() - 1 - _info.output_scanline) * Width());
      jpeg_read_scanlines(&_info, &row, 1);
    }
    return true;
  }
  int Width() const { return int(_info.image_width); }
  int Height() const { return int(_info.image_height); }
  std::string Message() const { return _errors.message; }

 private:
  jpeg_decompress_struct _info{};
  jpeg_progress_mgr _progress{};
  JpegErrors _errors{};
};

std::shared_ptr<Texture> DecodeJpeg(std::span<const uint8_t> bytes, int maxSide) {
  JpegReader reader;
  if (!reader.Start(bytes)) throw FormatError("This is no JPEG picture: " + reader.Message());
  CheckSize(reader.Width(), reader.Height(), maxSide);
  std::vector<Color32> pixels(size_t(reader.Width()) * reader.Height());
  if (!reader.Finish(pixels.data())) throw FormatError("The JPEG picture is damaged: " + reader.Message());
  return std::make_shared<Texture>(reader.Width(), reader.Height(), std::move(pixels));
}

// As above, errors jump out of it.
bool WriteJpeg(const Texture& texture, int quality, JpegErrors& errors, jpeg_compress_struct& info,
               unsigned char*& data, unsigned long& size) {
  Prepare(errors);
  info.err = &errors.manager;
  if (setjmp(errors.leave)) return false;
  jpeg_create_compress(&info);
  jpeg_mem_dest(&info, &data, &size);
  info.image_width = texture.Width();
  info.image_height = texture.Height();
  info.input_components = 4;
  info.in_color_space = JCS_EXT_RGBX;
  jpeg_set_defaults(&info);
  jpeg_set_quality(&info, quality, TRUE);
  jpeg_start_compress(&info, TRUE);
  while (info.next_scanline < info.image_height) {
    const Color32* start =
        &texture.Pixels()[size_t(texture.Height() - 1 - info.next_scanline) * texture.Width()];
    auto* row = reinterpret_cast<JSAMPROW>(const_cast<Color32*>(start));
    jpeg_write_scanlines(&info, &row, 1);
  }
  jpeg_finish_compress(&info);
  return true;
}

}  // namespace

std::shared_ptr<Texture> ImageFile::Decode(std::span<const uint8_t> bytes, int maxSide) {
  const bool isJpeg = bytes.size() > 2 && bytes[0] == 0xFF && bytes[1] == 0xD8;
  return isJpeg ? DecodeJpeg(bytes, maxSide) : DecodePng(bytes, maxSide);
}

std::shared_ptr<Texture> ImageFile::Load(const std::string& path) { return Decode(Files::ReadBytes(path)); }

std::vector<uint8_t> ImageFile::EncodePng(const Texture& texture) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = texture.Width();
  image.height = texture.Height();
  image.format = PNG_FORMAT_RGBA;
  const int row = -texture.Width() * 4;
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  std::vector<uint8_t> bytes(size);
  if (!png_image_write_to_memory(&image, bytes.data(), &size, 0, texture.Pixels().data(), row, nullptr))
    throw Error(std::string("The picture cannot be packed: ") + image.message);
  bytes.resize(size);
  return bytes;
}

std::vector<uint8_t> ImageFile::EncodeJpeg(const Texture& texture, int quality) {
  JpegErrors errors{};
  jpeg_compress_struct info{};
  unsigned char* data = nullptr;
  unsigned long size = 0;
  const bool written = WriteJpeg(texture, quality, errors, info, data, size);
  std::vector<uint8_t> bytes;
  if (written) bytes.assign(data, data + size);
  jpeg_destroy_compress(&info);
  std::free(data);
  if (!written) throw Error(std::string("The picture cannot be packed: ") + errors.message);
  return bytes;
}

void ImageFile::SavePng(const Texture& texture, const std::string& path) {
  Files::WriteBytes(path, EncodePng(texture));
}

}  // namespace Engine
